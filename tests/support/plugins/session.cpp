/*
 * Puts the test plug-in into a host of the wanted format and drives both on a stopped clock that
 * Pass moves forward. The user's actions in the editor are run through the GUI thread, those of
 * the host on the test's own thread. Go repeats blocks or idle steps and listens now and then;
 * either way the time goes through Pass, which waits until the plug-in's timer has done its work.
 */
#include "support/plugins/session.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <thread>

#include "audio/formats/mock_editor.h"
#include "audio/formats/vst2/adapter.h"
#include "audio/formats/vst3/factory.h"
#include "base/core/module.h"
#include "base/core/threads/gui_thread.h"
#include "base/platform/clock.h"
#include "support/host/aax_host.h"
#include "support/host/vst2_host.h"
#include "support/host/vst3_host.h"

namespace {

constexpr double kSampleRate = 48000;
constexpr int kLongestBlock = 2048;

// Not owned: Make leaves the address here for the session's constructor, as the host doesn't hand
// out the plug-in it has made.
TestPlugin* newest = nullptr;

std::unique_ptr<YAudioPlugin> Make() {
    auto editor = MakeMockEditor();
    // The flag is read at each call, so a test can change it while the editor is open.
    ON_CALL(*editor, HoldsMouse).WillByDefault([] { return Session::holds_mouse.load(); });
    auto plugin = std::make_unique<TestPlugin>();
    plugin->SetEditorHost(std::move(editor));
    newest = plugin.get();
    return plugin;
}

std::unique_ptr<Host> MakeHost(Format format) {
    static Vst3::PluginFactory factory("Test plug-in", 0, Make);
    const auto enter = [](Vst2::audioMasterCallback host) { return Vst2::CreateVST2Instance(host, Make, 0); };
    switch (format) {
        case Format::VST2: return std::make_unique<VST2Host>(enter);
        case Format::VST3: return std::make_unique<VST3Host>(factory);
        case Format::VST3Repeating: {
            auto host = std::make_unique<VST3Host>(factory);
            host->TakeUp({.repeats = true});
            return host;
        }
        default: return std::make_unique<AAXHost>(2, 2, Make);
    }
}

}  // namespace

std::string ToString(Format format) {
    // The names stand in the order of the enum, so a new format needs its name at the same
    // position.
    return std::array{"VST2", "VST3", "VST3Repeating", "AAX"}[static_cast<int>(format)];
}

// The host is declared before the plug-in reference and so is initialized first. Making it sets
// the pointer that is dereferenced next.
Session::Session(Format format)
    : host(MakeHost(format)),
      plugin(*newest),
      repeats_(format == Format::VST3Repeating),
      next_tick_(YSystemClock::Milliseconds() + YModule::kTickPeriod) {
    host->Start(kSampleRate, kLongestBlock);
}

// --- the user ---

void Session::Turn(int index, double value) {
    YGuiThread::Call([&] {
        plugin.SetParameter(index, value, false);
        plugin.SendAutomationToHost(index, value);
    });
}

// Unlike a turn, this tells the host neither an index nor a value, just that something has
// changed.
void Session::Command(int index, double value) {
    YGuiThread::Call([&] {
        plugin.SetParameter(index, value, false);
        plugin.ReportValuesChanged();
    });
}

void Session::LoadPreset(double gain, double other) {
    YGuiThread::Call([&] {
        plugin.SetParameter(kGain, gain, false);
        plugin.SetParameter(kSwitch, other, false);
        plugin.SendAllAutomationToHost();
    });
}

// Both calls are made on the caller's thread and not on the GUI thread.
void Session::TurnKnob(int index, double value) {
    plugin.DriveParameter(index, value);
    plugin.NoteMIDIMove();
}

// --- the host ---

void Session::LoadState(double gain, double other) {
    // A second plug-in writes the chunk, so it has the very layout that the loading one checks.
    TestPlugin source;
    source.SetParameter(kGain, gain, false);
    source.SetParameter(kSwitch, other, false);
    std::vector<uint8_t> state;
    source.StoreToChunk(state);
    host->Load(state);
    if (!repeats_) host->ReadValues();
}

// A block of 64 samples at 48 kHz takes 1000 * 64 / 48000 = 1.33 ms. With ones as input, the
// result is the gain at the end of the first channel. The block needs at least one sample, or
// there is no last one.
float Session::Play() {
    const std::vector<float> ones(block, 1);
    const float last = host->Render({ones, ones}, {block})[0].back();
    Pass(1000 * block / kSampleRate);
    return last;
}

void Session::Listen() {
    host->Idle();
    host->GetParameter(kGain);  // the moment for VST 3, which has no idle call without an editor
}

void Session::Run(bool runs) {
    if (runs == runs_) return;
    runs_ = runs;
    if (runs) {
        for (auto& [index, lane] : host->automation_lanes) lane.last_word.reset();  // there was no block to read it for
        host->Start(kSampleRate, kLongestBlock);
    } else {
        host->Stop();
    }
}

void Session::Go(double milliseconds) {
    constexpr double kStep = 5;  // ms, while it stands still
    for (const double end = now_ + milliseconds; now_ < end;) {
        // The block is played in the initializer of the condition, so it runs without a callback,
        // too. As whole blocks are played, Go(10) with 64 samples takes eight of them, 10.67 ms.
        if (!runs_) {
            Pass(kStep);
        } else if (const float last = Play(); on_block) {
            on_block(last);
        }
        if (now_ < next_listening_) continue;
        // Counted from now and not from the time that was due, so missed moments aren't made up
        // for.
        next_listening_ = now_ + listens_every;
        Listen();
    }
}

// The timer runs on a thread of its own, and for VST 2 it may begin another one, which tells a silent host what has
// changed. Here all that happens at once, so that nothing depends on how busy the machine is.
void Session::Pass(double milliseconds) {
    AddMilliseconds(milliseconds);
    now_ += milliseconds;
    const int64_t now = YSystemClock::Milliseconds();
    if (now < next_tick_) return;
    next_tick_ += YModule::kTickPeriod;
    // With a period of 10, a tick due at 10 and the clock at 35, the sum of 20 is past already, so
    // the next one is due at 45.
    if (next_tick_ <= now) next_tick_ = now + YModule::kTickPeriod;  // a late one runs once
    YGuiThread::Post([] {});
    YGuiThread::Post([this] { served_.release(); });  // a timer that is due comes before the second
    // Blocks until the GUI thread has run the second message, so what came before it is done.
    served_.acquire();
    while (true) {
        // On Linux the link count of this directory grows with the number of threads. The smallest
        // count seen so far is taken for rest: if that is 7 and a helper makes it 8, the loop
        // yields until the helper has ended. The first call takes the count it finds.
        const auto threads = std::filesystem::hard_link_count("/proc/self/task");
        threads_at_rest_ = std::min(threads_at_rest_, threads);
        if (threads == threads_at_rest_) return;
        std::this_thread::yield();
    }
}
