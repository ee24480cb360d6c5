// The product's own owners of presets, each worked through its editor.

#include "editor/product/editor_test.h"
#include "editor/product/shell/shell_test.h"
#include "ui/dialogs/presets/preset_user.h"
#include "ui/graphs/envelope/envelope_graph.h"

namespace {

using PluginAsPresetOwner = ShellTest;

TEST_F(PluginAsPresetOwner, HasTheStripInTheEditorsCaption) {
    Begin();
    const int32_t gain = IndexOf("Gain 6");
    const auto change = [&](double fraction) { plugin->SetParameter(gain, fraction, false); };
    PresetUser(*this, Editor(),
               {YString::Widen(kYProductName), "S", [&] { return plugin->GetParameter(gain); }, {}, change})
        .TryAll();
}

class PresetOwners : public ProductEditorTest {
protected:
    YEditedSettings Settings() { return effect.CopySettings(); }
    void Try(const YString& editor, PresetOffer offer) { PresetUser(*this, Find(editor), std::move(offer)).TryAll(); }
    void OpenAnalyzerPage(int index) {
        Click("Graph_Settings");
        ShowPage(index);
    }
    // Of a graph whose curve has only its two ends.
    std::function<void(double)> DraggingFirstPoint(const YString& id) {
        return [this, id](double fraction) {
            auto& editor = Find<YGraphEditor>(id);
            auto& graph = static_cast<YEnvelopeGraph&>(*editor.Graphs()[0]);
            const YEnvelope& curve = graph.GetEnvelope();
            YGraphMapping mapping;
            mapping.Update(graph.ranges, editor.View(), editor.Plot());
            const YPoint from = mapping.ToPixel({curve.points[0].x, curve.points[0].y});
            const YPoint to = mapping.ToPixel({curve.points[0].x, std::lerp(curve.MinY, curve.MaxY, fraction)});
            Drag(At(editor, from), to - from);
        };
    }
};

TEST_F(PresetOwners, TheAnalyzer) {
    OpenAnalyzerPage(0);
    Try("AnalyzerSettings", {"YSpectralAnalyzer", "S", [&] { return Settings().analyzer.ResolutiondB; }, "Resolution"});
}

TEST_F(PresetOwners, ThePrefilter) {
    OpenAnalyzerPage(4);
    const YString id = "Prefiltering_Prefiltering";
    const auto start = [&] { return Settings().analyzer.Prefiltering.points[0].y; };
    Try(id, {"YSpectralAnalyzerPrefilter", "M", start, {}, DraggingFirstPoint(id)});
}

TEST_F(PresetOwners, TheSonogramsGradient) {
    OpenAnalyzerPage(3);
    const auto change = [&](double fraction) {
        Then([&, fraction] {
            Find<YControlValue>("Red").SetNormalizedValue(fraction);
            Tick(2);
            Click("buttonok");
        });
        Click("Colors_2");
    };
    const auto red = [&] { return Settings().analyzer.Sonogram.Colors.colors[2].r; };
    Try("Header_Sonogram", {"YValueToColor5", "M", red, {}, change, {200, 24}});
}

TEST_F(PresetOwners, TheAreas) {
    Then([&] {
        auto& menu = dynamic_cast<YMenu&>(*TopWindow());
        Click(At(menu, menu.GetItemRect(menu.Count() - 2).Center()));  // Edit
    });
    Then([&] {
        Try("YEqualizerAreasEditor", {"YAreas", "S", [&] { return Settings().areas.Alpha; }, "Opacity"});
        TopWindow()->Close();
    });
    Click("Areas");
}

TEST_F(PresetOwners, TheMatchingsEnvelope) {
    Then([&] {
        const auto start = [&] { return Settings().transformation.points[0].y; };
        Try("envelope", {"yenvelope", "S", start, {}, DraggingFirstPoint("EnvelopeEditorGraph"), {48, 48}});
        Click("okbutton");
    });
    Click("veltrim_settings");
}

}  // namespace
