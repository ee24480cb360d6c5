/*
 * Hosts a plug-in's editor in a window while a second thread feeds the plug-in blocks of audio at
 * the pace of real time. The main thread serves the window until a close is requested; leaving its
 * scope then stops the audio. Both threads use the same plug-in, and the recording is only read.
 */
#include <algorithm>
#include <cstdio>
#include <thread>

#include "base/core/exception.h"
#include "base/core/system_path.h"
#include "base/dsp/audio_files/sample_buffer.h"
#include "recordings/noise.h"
#include "support/host/host_window.h"

// Shows a plug-in's editor without a workstation, and plays a recording through it in a loop, unheard.
//   show_editor PLUGIN [RECORDING]
// Without a recording it plays pink noise.

namespace {

using Clock = std::chrono::steady_clock;

constexpr int kBlock = 512;

struct Recording {
    Audio channels;
    double sample_rate = 48000;
};

// Ten seconds at the default rate of 48000; different seeds keep the two channels from being
// equal.
Recording Noise() { return {{PinkNoise(10 * 48000, 1), PinkNoise(10 * 48000, 2)}}; }

Recording Load(const char* path) {
    YAudioSampleBuffer audio;
    audio.LoadAudioFile(YFromSystemPath(path));
    Recording stereo{{}, static_cast<double>(audio.sample_rate)};
    // A mono file gives its only channel twice, as min(1, 0) is 0, because playing reads two
    // channels.
    for (const int32_t channel : {0, std::min(1, audio.Channels() - 1)}) {
        stereo.channels.emplace_back(audio.Channel(channel), audio.Channel(channel) + audio.Length());
    }
    return stereo;
}

void Play(std::stop_token stop, Host& plugin, const Recording& recording) {
    const std::chrono::duration<double> block_time(kBlock / recording.sample_rate);
    Audio block(2, std::vector<float>(kBlock));
    size_t position = 0;
    for (auto next = Clock::now(); !stop.stop_requested(); std::this_thread::sleep_until(next)) {
        // The position wraps within a block, so the loop has no gap and a recording may be shorter
        // than a block.
        for (int i = 0; i < kBlock; ++i, position = (position + 1) % recording.channels[0].size()) {
            for (size_t channel = 0; channel < 2; ++channel) block[channel][i] = recording.channels[channel][position];
        }
        plugin.Render(block, {kBlock});
        // Adding to the planned time keeps sleep errors from piling up: at 48000 a block is due
        // every 10.67 ms. After a delay the present time wins, so missed blocks aren't rushed
        // through afterwards.
        next = std::max(next + std::chrono::duration_cast<Clock::duration>(block_time), Clock::now());
    }
}

void Show(const char* library, const Recording& recording) {
    const std::unique_ptr<Host> plugin = LoadPlugin(library);
    plugin->Start(recording.sample_rate, kBlock);
    HostWindow window(*plugin, plugin->Name());
    // Declared last so that it is destroyed first: its destructor requests the stop and joins,
    // before the window and the plug-in go.
    const std::jthread audio(Play, std::ref(*plugin), std::cref(recording));
    while (!window.close_requested) {
        window.Serve();
        std::this_thread::sleep_for(std::chrono::milliseconds(15));
    }
    plugin->CloseEditor();
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2 && count != 3) {
        std::fprintf(stderr, "show_editor PLUGIN [RECORDING]\n");
        return 2;
    }
    try {
        // The temporary recording lives until Show returns, by which time the thread that refers
        // to it has been joined.
        Show(arguments[1], count == 3 ? Load(arguments[2]) : Noise());
        return 0;
    } catch (const YException& error) {
        std::fprintf(stderr, "%s\n", error.Message().UTF8().c_str());
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    return 1;
}
