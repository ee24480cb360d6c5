/*
 * Times whole frames of live displays against fixed goals, in a window that exists only in memory:
 * a graph editor with four curves, and a panel of five meters drawn as bars or as time graphs.
 * Stage supplies the screen, the window and repeatable noise. A benchmark adds its content to the
 * window, calls Show and then times a function that renews the content and updates the window.
 */
#include <random>

#include "base/core/threads/lock.h"
#include "bench.h"
#include "support/screen/screen.h"
#include "ui/graphs/function_graph.h"
#include "ui/graphs/graph_editor.h"
#include "ui/graphs/meters/meters_panel.h"
#include "ui/gui/windows.h"
#include "ui/styles/textured/textured_style.h"

namespace {

// The base class is complete before the constructor body runs, so the screen is there when the
// YWindows instance is created.
struct SkinnedScreen : Screen {
    SkinnedScreen() { YWindows::CreateInstance({.make_style = YCreateStyle}); }
};

// A window of 1000 by 600 pixels in memory, in the real skin.
struct Stage {
    void Show(YControl& content) {
        window.SetClientControl(&content);
        window.Show();
        window.SetWindowSize({1000, 600});
        screen.Tick();
    }
    float Noise() { return std::uniform_real_distribution<float>(-1, 1)(random); }

    // Declared before the window, so that the screen and the skin exist when the window is built
    // and are still there when it is destroyed.
    SkinnedScreen screen;
    YWindow window{nullptr, "Bench", "Bench"};
    std::minstd_rand random;
};

const Benchmark curves("graphs: a frame of four noisy curves, 1000 x 600", [](const std::string& name) {
    Stage stage;
    const YAxisRendererFrequencyLog frequencies;
    const YAxisRendererVolumedBValues decibels(-24, 24, 6, "dB");
    auto& editor = stage.window.Add<YGraphEditor>("Graph");
    YArrayGraph graphs[4];
    for (YArrayGraph& graph : graphs) {
        // Each curve falls from 0.7 to about 0.3 across its 1000 points, with noise of up to 0.03
        // either way.
        for (int x = 0; x < 1000; ++x) graph.points.push_back(0.7f - x / 2500.f + 0.03f * stage.Noise());
        editor.AddGraph(graph);
    }
    editor.x_axis.renderer = &frequencies;
    editor.y_axis.renderer = &decibels;
    stage.Show(editor);
    const auto frame = [&] {
        // Nothing in the graphs changes between frames, so the repaint has to be asked for.
        editor.RequestPaint();
        stage.window.UpdateWindow();
    };
    Report(name, {BestSeconds(frame), 0.003}, "the goal", "ms", 1e-3);
});

// Every frame follows 25 ms of noise at another level, so that all bars move.
void MeasureMeters(const std::string& name, bool time_graphs) {
    using YMeters::YViewType;
    // 25 ms at 48000 samples a second: 48000 * 0.025 = 1200.
    constexpr int kBlock = 1200;
    constexpr YViewType kTypes[] = {YViewType::Peak, YViewType::Peak, YViewType::Waveform, YViewType::Waveform,
                                    YViewType::Stereo};
    Stage stage;
    YLock lock;
    YMeters::YTap taps[std::size(kTypes)];
    auto& host = stage.window.Add<YControl>("Meters");
    YMeters::Panel panel(host, lock);
    panel.settings.time_graph_mode = time_graphs;
    panel.AddAxisPeak();
    for (size_t i = 0; i < std::size(kTypes); ++i) {
        panel.AddView(taps[i],
                      {.type = kTypes[i], .name = "Meter", .graph = {.visible = kTypes[i] == YViewType::Waveform}});
    }
    panel.SetFormat(2, 48000, kBlock);
    panel.FinishGUI();
    stage.Show(host);

    float noise[2][2 * kBlock];
    // Row 0 holds noise of up to 0.5 and row 1 the same noise 20 dB lower. Each row has two
    // blocks, one for each channel.
    for (int i = 0; i < 2 * kBlock; ++i) noise[1][i] = 0.1f * (noise[0][i] = stage.Noise() / 2);
    int frames = 0;
    const auto frame = [&] {
        // The comparison serves as the row index: seven quiet frames take row 1, then every eighth
        // frame takes the loud row 0.
        const float* level = noise[++frames % 8 != 0];
        const float* channels[] = {level, level + kBlock};
        for (const YMeters::YTap& tap : taps) tap.FeedChannels(channels, kBlock, 2);
        panel.UpdateDisplay();
        stage.window.UpdateWindow();
    };
    // 200 frames of 25 ms feed 5 seconds of signal before the timing starts, so the meters aren't
    // measured from empty.
    for (int i = 0; i < 200; ++i) frame();
    Report(name, {BestSeconds(frame, 20, 0.02), 0.002}, "the goal", "ms", 1e-3);
}

const Benchmark bars("meters: a frame of bars, 1000 x 600",
                     [](const std::string& name) { MeasureMeters(name, false); });
const Benchmark graphs("meters: a frame of time graphs, 1000 x 600",
                       [](const std::string& name) { MeasureMeters(name, true); });

}  // namespace
