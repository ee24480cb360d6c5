#include <gtest/gtest.h>
#include <pthread.h>

#include <array>
#include <atomic>
#include <functional>
#include <thread>

#include "support/host/vst2_host.h"
#include "support/host/vst3_host.h"
#include "support/paths.h"

// JACK cancels the audio thread of a host whose block is late, at any instruction. Of this the host dies, or it hangs on
// a lock that the thread has held.

namespace {

// The thread has nothing of its own to clean up, so that it can be left anywhere.
void CancelWhileItRepeats(const std::function<void()>& call) {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    GTEST_SKIP() << "The sanitizers give every function something to clean up.";
#endif
    struct Work {
        const std::function<void()>& call;
        std::atomic<int> done = 0;
    };
    const auto run = [](void* argument) -> void* {
        auto& work = *static_cast<Work*>(argument);
        pthread_setcanceltype(PTHREAD_CANCEL_ASYNCHRONOUS, nullptr);
        for (;; ++work.done) work.call();
    };
    for (int i = 0; i < 500; ++i) {
        Work work{call};
        pthread_t thread;
        ASSERT_EQ(pthread_create(&thread, nullptr, run, &work), 0);
        while (work.done < 3) std::this_thread::yield();
        pthread_cancel(thread);
        pthread_join(thread, nullptr);  // it ends only if it has got its own setting back
    }
}

struct Block {
    std::array<float, 512> samples = {};
    std::array<float*, 2> channels = {samples.data(), samples.data()};
};

}  // namespace

TEST(Libraries, VST2SurvivesACancelledAudioThreadInEachOfItsCalls) {
    const auto host = VST2Host::FromFile(PLUGINS "/Veltrim.so");
    host->Start(48000, 512);
    Vst2::AEffect& effect = host->Effect();
    Block block;
    float** channels = block.channels.data();
    CancelWhileItRepeats([&] { effect.processReplacing(&effect, channels, channels, 512); });
    Vst2::VstMidiEvent note{.midiData = {0x90, 60, 100}};
    intptr_t events[] = {1, 0, reinterpret_cast<intptr_t>(&note)};
    CancelWhileItRepeats([&] { effect.dispatcher(&effect, Vst2::effProcessEvents, 0, 0, events, 0); });
    float value = 0;
    CancelWhileItRepeats([&] { effect.setParameter(&effect, 0, value = 1 - value); });
    CancelWhileItRepeats([&] { value = effect.getParameter(&effect, 0); });
}

TEST(Libraries, VST3SurvivesACancelledAudioThread) {
    const auto host = VST3Host::FromFile(PLUGINS "/Veltrim.vst3");
    host->Start(48000, 512);
    Block block;
    Vst3::AudioBusBuffers bus{2, 0, block.channels.data()};
    Vst3::ProcessData data{.numSamples = 512, .numInputs = 1, .numOutputs = 1, .inputs = &bus, .outputs = &bus};
    CancelWhileItRepeats([&] { host->processor->process(data); });
}
