#include <thread>

#include "editor/analyzer/spectrum_graph.h"
#include "editor/equalizer/band_point_graph.h"
#include "editor/product/shell/shell_test.h"
#include "recordings/noise.h"
#include "support/allocations.h"
#include "ui/graphs/graph_editor.h"

// What an open editor costs the sound and the machine.

namespace {

class Looking : public ShellTest {
protected:
    Looking() { Begin(); }

    void PlayNoise() {
        const size_t start = blocks_ * kSamplesPerTick % noise_.size();
        for (auto& channel : block_) std::copy_n(&noise_[start], kSamplesPerTick, channel.begin());
        float* channels[kYMaxChannels] = {block_[0].data(), block_[1].data()};
        const int before = allocations;
        plugin->ProcessBlock(channels, channels, kSamplesPerTick, true);
        allocated += allocations - before;
        silent_blocks += std::ranges::count(block_[0], 0.f) == kSamplesPerTick;
        ++blocks_;
    }
    void WaitForABlock() {
        const size_t wanted = blocks_ + 2;
        while (blocks_ < wanted) std::this_thread::yield();
    }
    void ShowAllGraphs() {
        for (int analysis = 0; analysis < 2; ++analysis) {
            const auto recording = static_cast<VeltrimAudioEffectPlugin::Recording>(analysis);
            Effect().ToggleAnalysis(recording);
            for (int block = 0; block < 40; ++block) PlayNoise();
            Effect().ToggleAnalysis(recording);
        }
        const auto before = Effect().CopySettings();
        YEditedSettings all = before;
        for (auto& processor : all.analyzer.Processors) processor.Enabled = true;
        all.analyzer.Sonogram.Enabled = all.analyzer.ComparisonEnable = true;
        all.analyzer.AnalyzerChannelMode = YSpectralAnalyzerChannelMode::LeftAndRight;
        Effect().ChangeSettings(before, all);
        Click("RightPanel_Collapse");  // the meters
    }
    void DragBand6() {
        auto& viewer = Find<YGraphEditor>("user_Graph");
        YGraphMapping mapping;
        mapping.Update(kYEqualizerRanges, viewer.View(), viewer.Plot());
        const BandPoint band = Effect().Equalizer().TakeSnapshot().bands[5];
        Wait(500);
        MoveTo(At(viewer, mapping.ToPixel({band.X, band.Y})));
        Press();
        for (int step = 0; step < 20; ++step) {
            MoveBy({2, -1});
            WaitForABlock();
            Tick();
        }
        Release();
    }
    static std::jthread Repeat(std::function<void()> work) {
        return std::jthread([work](std::stop_token stop) {
            for (; !stop.stop_requested(); std::this_thread::sleep_for(std::chrono::milliseconds(2))) work();
        });
    }

    std::atomic<int> allocated = 0, silent_blocks = 0;

private:
    const std::vector<float> noise_ = PinkNoise(100 * kSamplesPerTick, 1);
    std::array<std::array<float, kSamplesPerTick>, 2> block_{};
    std::atomic<size_t> blocks_ = 0;
};

// Its second half is for the thread sanitizer. As every format does, the host leaves a load to the GUI thread.
TEST_F(Looking, NoBlockIsSilentOrAllocatesWhileTheUserDragsAndAnalysesAndTheHostSaves) {
    ShowAllGraphs();
    allocated = silent_blocks = 0;
    std::atomic<bool> loading = true;  // so none begins
    const std::jthread audio = Repeat([this] { PlayNoise(); });
    std::jthread host = Repeat([&] {
        std::vector<uint8_t> chunk;
        EXPECT_TRUE(plugin->StoreToChunk(chunk));
        if (!loading.exchange(true)) {
            YGuiThread::Post([&, chunk] {
                EXPECT_TRUE(plugin->LoadFromChunk(chunk.data(), chunk.size()));
                loading = false;
            });
        }
    });
    DragBand6();
    EXPECT_GT(plugin->GetParameter(IndexOf("Gain 6")), 0.55);
    for (int click = 0; click < 2; ++click) {
        Effect().ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target);
        WaitForABlock();
        Tick();
    }
    EXPECT_EQ(silent_blocks, 0);
    EXPECT_EQ(allocated, 0);

    loading = false;
    DragBand6();
    host = {};
    Tick();
}

TEST_F(Looking, TheSpectraMoveWithEveryTickAndNothingIsPaintedAtRestOrClosed) {
    const auto frames_in_a_second = [this](bool plays) {
        int frames = 0;
        for (int tick = 0; tick < 40; ++tick) {
            if (plays) PlayNoise();
            Native(Editor()).presented.clear();
            Tick();
            frames += !Native(Editor()).presented.empty();
        }
        return frames;
    };
    frames_in_a_second(false);
    EXPECT_EQ(frames_in_a_second(false), 0);
    for (int second = 0; second < 3; ++second) frames_in_a_second(true);  // beyond any latency
    EXPECT_EQ(frames_in_a_second(true), 40);

    struct Spy : YGraph {
        Spy() : YGraph(kYEqualizerRanges) {}
        void Paint(YGraphEditor&, YDrawer&) override { ++paints; }
        int paints = 0;
    } spy;
    auto& viewer = Find<YGraphEditor>("user_Graph");
    viewer.AddGraph(spy);
    const auto shown = [&] {
        std::vector<double> levels;
        for (YGraph* graph : viewer.Graphs()) {
            if (auto* curve = dynamic_cast<YSpectrumGraph*>(graph)) levels.push_back(curve->Evaluate(0.5));
        }
        return levels;
    };
    plugin->EditorHost()->Close();
    const std::vector<double> before = shown();
    for (int tick = 0; tick < 40; ++tick) PlayNoise(), Tick();
    EXPECT_EQ(spy.paints, 0);
    EXPECT_EQ(shown(), before);
}

TEST_F(Looking, AClosedEditorIsFedOnlyWithEnableWhenHidden) {
    const auto is_fed = [this](bool enabled) {
        const auto before = Effect().CopySettings();
        YEditedSettings settings = before;
        settings.analyzer.EnableWhenHidden = enabled;
        Effect().ChangeSettings(before, settings);
        Effect().Analyzer().ResetAll();
        for (int block = 0; block < 60; ++block) PlayNoise();
        YSpectrum spectrum;
        Effect().Analyzer().GetSpectrum(Effect().OutputAnalysis(), spectrum, ProcessorKind::Average);
        return *std::ranges::max_element(spectrum) > 1e-6;
    };
    plugin->EditorHost()->Close();
    EXPECT_TRUE(is_fed(true));
    EXPECT_FALSE(is_fed(false));
    plugin->EditorHost()->DestroyEditor();
    EXPECT_FALSE(is_fed(true)) << "there is nobody left who could look";
}

}  // namespace
