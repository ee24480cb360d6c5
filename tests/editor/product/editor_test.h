#pragma once

#include <set>

#include "audio/adapter/effect_adapter.h"
#include "audio/formats/shell/create_plugin.h"
#include "editor/product/product_editor.h"
#include "recordings/noise.h"
#include "support/screen/screen_test.h"
#include "ui/controls/containers/container_with_tab_set.h"
#include "ui/graphs/graph_editor.h"
#include "ui/styles/textured/textured_style.h"

// A plug-in with the product's own controls in a window in memory, in the real skin, and a host that notes what it is
// told.
class ProductEditorTest : public ScreenTest, private YAudioPluginAdapter {
protected:
    using Recording = VeltrimAudioEffectPlugin::Recording;
    static constexpr int kRate = 44100, kSamplesPerTick = kRate / 40;

    ProductEditorTest() : ScreenTest({.make_style = YCreateStyle}) {
        plugin.SetHostAdapter(this);
        plugin.HostSetup().longest_block = kSamplesPerTick;
        plugin.InitProcessing();
        effect.SetEditorFactory(YCreateProductEditor);
        Tick();
        OpenEditor();
    }
    ~ProductEditorTest() override { CloseEditor(); }

    void OpenEditor() {
        window = std::make_unique<YWindow>(nullptr, YString("Editor"), YString("Editor"));
        window->flags.auto_save_state = false;
        window->SetClientControl(&window->Add<YControl>("user"));
        window->GetClientControl()->SetControlType(YControlType::Empty);
        YEffectContainers containers{*window->GetClientControl()};
        plugin.EffectHost().Send(YOperation::OpenEditor, &containers);
        Module()->OnTick.AddHandler(*window, [this] { plugin.EffectHost().Send(YOperation::ProcessUpdate); });
        Open(*window);
        window->SetWindowSize({800, 560});
        Tick();
    }
    void CloseEditor() {
        plugin.EffectHost().Send(YOperation::EditorClosed);
        window.reset();
    }

    // What comes out, while the editor's time passes.
    std::vector<float> Play(std::vector<float> samples) {
        for (size_t done = 0; done < samples.size(); done += kSamplesPerTick) {
            const auto count = static_cast<int32_t>(std::min<size_t>(kSamplesPerTick, samples.size() - done));
            std::vector<float> right(&samples[done], &samples[done] + count);
            float* channels[kYMaxChannels] = {&samples[done], right.data()};
            plugin.ProcessBlock(channels, channels, count, true);
            if (done % (20 * kSamplesPerTick) == 0) Tick();
        }
        Tick();
        return samples;
    }
    static std::vector<float> Tone(double frequency, double seconds = 1.6) {
        std::vector<float> samples(static_cast<size_t>(seconds * kRate));
        for (size_t i = 0; i < samples.size(); ++i) {
            samples[i] = static_cast<float>(0.1 * std::sin(2 * M_PI * frequency / kRate * static_cast<double>(i)));
        }
        return samples;
    }
    double HeardDb(double frequency) {
        const std::vector<float> played = Play(Tone(frequency));
        return 20 * std::log10(*std::max_element(played.end() - 4410, played.end()) / 0.1);
    }

    void ShowPage(int index) {  // of the open settings window
        YTabSet& tabs = Find<YContainerWithTabSet>("Header").GetTabSet();
        Click(At(tabs, tabs.GetItemRect(index).Center()));
    }

    YGraphEditor& Viewer() { return Find<YGraphEditor>("Graph"); }
    YPoint Place(double frequency, double gain) {  // on the screen
        YGraphMapping mapping;
        mapping.Update(kYEqualizerRanges, Viewer().View(), Viewer().Plot());
        return At(Viewer(), mapping.ToPixel({std::log10(frequency), gain}));
    }
    BandPoint& Band(int number) { return effect.Equalizer().Bands()[number - 1]; }
    YPoint Handle(int number) { return Place(std::pow(10, Band(number).X), Band(number).Y); }
    std::vector<uint8_t> Save() {
        std::vector<uint8_t> chunk;
        EXPECT_TRUE(plugin.StoreToChunk(chunk));
        return chunk;
    }

    std::unique_ptr<YAudioPlugin> instance = CreatePluginObject();
    YAudioEffectPluginToAudioPluginAdapter& plugin = static_cast<YAudioEffectPluginToAudioPluginAdapter&>(*instance);
    VeltrimAudioEffectPlugin& effect = static_cast<VeltrimAudioEffectPlugin&>(plugin.EffectHost().Effect());
    std::unique_ptr<YWindow> window;

    std::set<std::string> automated;  // the last words of the parameters' names: "Gain 6"
    int values_changed = 0;
    int changes = 0;  // of either kind that the host was told of

private:
    void SendAutomation(int32_t index, double) override {
        const std::string name = plugin.GetParameterName(index).UTF8();
        automated.insert(name.substr(name.find(" - ") + 3));
        ++changes;
    }
    void ReportValuesChanged() override {
        ++values_changed;
        ++changes;
    }
    void SendAllAutomation() override {}
    void SendBypassAutomation(bool) override {}
    void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return false; }
};
