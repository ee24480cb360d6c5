/*
 * Times the editor's ticks while noise plays through the plugin, all on one thread. Each pass
 * processes one block of audio and then times only the tick that follows it. The plugin has to be
 * initialised and the window system created before the editor opens, and the sorted times give one
 * median to report.
 */
#include <algorithm>

#include "audio/formats/shell/create_plugin.h"
#include "audio/plugin/audio_plugin.h"
#include "bench.h"
#include "recordings/noise.h"
#include "support/screen/screen.h"
#include "ui/gui/style_settings.h"
#include "ui/styles/textured/textured_style.h"

namespace {

// Integer division makes this 1102 samples, about 25 ms of sound.
constexpr int kSamplesPerTick = 44100 / 40, kFrames = 200;

// The median, since only a tick that follows new audio has something to paint.
const Benchmark frame("editor: a frame with moving spectra, in software", [](const std::string& name) {
    Screen screen;
    const auto plugin = CreatePluginObject();
    plugin->HostSetup().longest_block = kSamplesPerTick;
    plugin->InitProcessing();
    YWindows::CreateInstance({.make_style = YCreateStyle});
    YSaveStyleSettings(YWindows::Get());  // or the wizard would ask
    plugin->EditorHost()->Open(0);

    std::vector<float> left = PinkNoise(kFrames * kSamplesPerTick, 1), right = left;
    std::vector<double> seconds;
    for (size_t done = 0; done < left.size(); done += kSamplesPerTick) {
        float* channels[kYMaxChannels] = {&left[done], &right[done]};
        plugin->ProcessBlock(channels, channels, kSamplesPerTick, true);
        const auto start = std::chrono::steady_clock::now();
        screen.Tick();
        seconds.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    std::ranges::sort(seconds);
    // Index 100 of the sorted times is the upper median of 200. A median of 4 ms against the goal
    // of 8 ms prints the ratio 2.00.
    Report(name, {seconds[kFrames / 2], 0.008}, "the goal", "ms", 1e-3);
});

}  // namespace
