#include "support/screen/wiring.h"

#include "editor/analyzer/spectrum_graph.h"
#include "editor/product/editor_test.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/text/edit.h"

// Each control of the product's windows changes its own setting and no other, and each setting is seen.

namespace {

class Controls : public ProductEditorTest {
protected:
    std::string WiringOf(YControl& root, const std::string& element = {}) {
        Wiring wiring(*this, changes, [this] { return Save(); });
        wiring.element = element;
        return wiring.Of(root);
    }
    // The rows of one panel among several that are alike: "@" stands for its ID, "#" for its element in the project.
    static std::string Rows(const std::string& pattern, const std::string& id, const std::string& element) {
        std::string rows;
        for (const char c : pattern) rows += c == '@' ? id : c == '#' ? element : std::string{c};
        return rows;
    }
};

TEST_F(Controls, OfTheAnalyzersWindowChangeTheirOwnSettings) {
    const std::string main_and_analysis = R"(
View_freeze: Freeze
View_Normalize: Normalize
View_ViewType: ViewType
View_Opacity: Alpha
View_Resolution: ResolutiondB
Analysis_ChannelMode: AnalyzerChannelMode
Analysis_Decay: Decay
Analysis_SuperResolution: SuperResolution
Analysis_EnableWhenHidden: EnableWhenHidden
Basic_Slope: Slope
Basic_Gain: Gain
Basic_TimeResolution: TimeResolution
Basic_Deharmonize: Deharmonize
PeakDetection_PeakDetection: PeakDetection
PeakDetection_PeakDetectionThreshold: PeakDetectionThreshold
Scientific_Overlap: OverlapPow
Scientific_FFTSize: FFTSizePow
Scientific_WindowType: WindowType
Scientific_MaximizedSmoothing: MaximizedSmoothing
)";
    const std::string style = R"(@_ShowPeaks: #/Peaks
@_ShowColorValues: #/ShowColorValues
@_ShowColorValuesFill: #/ShowColorValuesFill
@_Thick: #/Thick
@_FillInterior: #/Fill
@_OverrideColor: #/Color #/OverrideColor
)";
    std::string graphs;
    for (const auto& [panel, element] : {std::pair{"Average", "Processor0"},
                                         {"Average (infinite)", "Processor1"},
                                         {"Maximum", "Processor2"},
                                         {"Maximum (infinite)", "Processor3"}}) {
        graphs += Rows("@_Enable: #/Enabled\n" + style, panel, element);
    }
    // A project without a comparison lacks this element, so the switch adds all of it.
    graphs += Rows("@_Enable: #/ #/Color #/OverrideColor #Enable\n" + style, "Comparison", "Comparison");
    const std::string others = R"(Sonogram_Opacity: Sonogram/Alpha
Prefiltering_Depth: Prefiltering/Depth
)";
    Click("Graph_Settings");
    EXPECT_EQ(WiringOf(*TopWindow(), "Analyzer/"), main_and_analysis + graphs + others);
}

TEST_F(Controls, OfABandsWindowChangeTheirOwnSettings) {
    Click(Handle(6), YKeyFlag::RightButton);
    EXPECT_EQ(WiringOf(*TopWindow(), "graph/point6/"), R"(
settings_freq: X
settings_Q: q
settings_Gain: Y
settings_Order: Order
Harmonics_Linear: Harmonics.Linear
Harmonics_Depth: Harmonics.Depth
Harmonics_Semitones: Harmonics.Semitones
Harmonics_maxcount: Harmonics.MaxCount
)");
    const double gain = Band(6).Y;
    ASSERT_NE(gain, 0);
    ClickInCaption("EqBandSettings_settings", "InvertGain");
    EXPECT_EQ(Band(6).Y, -gain);

    const YControl& harmonics = Find("Harmonics_Harmonics");
    const YPoint third{harmonics.GetSize().width * 5 / 32, harmonics.GetSize().height / 2};
    for (const bool on : {false, true}) {
        Click(At(harmonics, third));
        Tick();
        for (int i = 0; i < BandPoint::kMaxHarmonics; ++i) EXPECT_EQ(Band(6).HarmonicsOn[i], i != 2 || on) << i;
    }
}

TEST_F(Controls, OfTheListOfBandsChangeTheirOwnBand) {
    std::string bands = "\n";
    for (int number = 1; number <= 10; ++number) {
        bands += Rows(R"(container_enable@: point#/Enabled
container_freq@: point#/X
container_q@: point#/q
container_gain@: point#/Y
container_harmonics@: point#/Harmonics.Depth
)",
                      std::to_string(number), number > 1 ? std::to_string(number) : "");
    }
    EXPECT_EQ(WiringOf(Find("eq"), "graph/"), bands);
}

TEST_F(Controls, OfTheMatchingsWindowChangeTheirOwnSettings) {
    Then([this] {
        EXPECT_EQ(WiringOf(*TopWindow()), R"(
VeltrimSettings_bottomfreq: AdaptionFrequencyMin/value
VeltrimSettings_topfreq: AdaptionFrequencyMax/value
VeltrimSettings_maxbands: MaxAdaptionBars
VeltrimSettings_SpaceInMixLimit: SpaceInMixLimit/value
VeltrimSettings_Algorithm: AdaptionAlgorithm
VeltrimSettings_neveramplify: NeverAmplify
VeltrimSettings_disablepassnotch: DisablePassNotch
)");
        Click("cancelbutton");
    });
    Click("veltrim_settings");
}

TEST_F(Controls, OfTheAreasWindowChangeTheirOwnSettings) {
    Then([this] {
        auto& menu = dynamic_cast<YMenu&>(*TopWindow());
        Click(At(menu, menu.GetItemRect(menu.Count() - 2).Center()));  // Edit
    });
    Then([this] {
        Click("Add");
        Tick(2);
        EXPECT_EQ(WiringOf(*TopWindow(), "Areas/"), R"(
Globals_RowHeight: RowHeight
Globals_Opacity: Alpha
Globals_MaximizeRows: MaximizeRows
Globals_FromTop: FromTop
Globals_InvertRows: InvertRows
Properties_Min: Item/Min/value
Properties_Max: Item/Max/value
Properties_Row: Item/Row
Properties_Height: Item/Height
)");
        Then([this] {
            Find("hex").SetFocus();
            Find<YEdit>("hex").SelectAll();
            Type("12345678");
            Click("buttonok");
        });
        Click("Properties_Color");
        Click("Add");
        auto& list = Find<YListBox>("ListBox");
        Click(At(list, list.GetCheckBoxRect(1).Center()));
        Tick();
        Wheel(At("Properties_Row"), 1);  // which leaves the check mark alone
        Tick(2);
        const auto areas = effect.CopySettings().areas.areas;
        EXPECT_EQ(areas[0].color.ToText().UTF8(), "12345678");
        EXPECT_TRUE(areas[0].state != 0 && areas[1].state == 0);
        Key(YKey::Escape);
    });
    Click("Areas");
}

TEST_F(Controls, AboveTheCurvesChangeTheirOwnSettings) {
    EXPECT_EQ(WiringOf(Viewer(), "Analyzer/"), R"(
Graph_AutoListen:
Graph_Analyzer: Enabled
Graph_Fill: Enabled Processor0/ShowColorValuesFill
Graph_Sonogram: Sonogram/Enabled
Graph_Pause: Freeze
Graph_Normalize: Normalize
)");
}

class Pictures : public ProductEditorTest {
protected:
    using Change = std::function<void(YEditedSettings&)>;

    YBitmap After(const Change& change) {
        const auto before = effect.CopySettings();
        YEditedSettings settings = before;
        change(settings);
        effect.ChangeSettings(before, settings);
        Tick(2);
        return Picture(*window);
    }
    // Each changes the picture, and taking it back does, too. The host stands still, so that nothing else moves.
    void ExpectSeen(const std::vector<std::pair<const char*, Change>>& changes) {
        const YEditedSettings usual = effect.CopySettings();
        const YBitmap before = After([](YEditedSettings&) {});
        const auto looks_as_before = [&](const Change& change) {
            return std::ranges::equal(After(change).Pixels(), before.Pixels());
        };
        for (const auto& [name, change] : changes) {
            EXPECT_FALSE(looks_as_before(change)) << name << " does nothing";
            if (&name == &changes.back().first) return;
            EXPECT_TRUE(looks_as_before([&](YEditedSettings& settings) { settings = usual; })) << name << " stays";
        }
    }
};

// "Thick" isn't here, since the software drawer has one width.
TEST_F(Pictures, FollowEachSettingOfTheAnalyzersLook) {
    const auto analyzer = [](auto change) { return [=](YEditedSettings& settings) { change(settings.analyzer); }; };
    const auto average = [](auto change) {
        return [=](YEditedSettings& settings) { change(settings.analyzer.Processors[0].style); };
    };
    After(analyzer([](auto& settings) { settings.Normalize = false; }));  // or it would hide the gain
    Play(PinkNoise(kRate, 1));
    Play(std::vector<float>(effect.GetLatency()));
    ExpectSeen({
        {"Normalize", analyzer([](auto& settings) { settings.Normalize = true; })},
        {"View type", analyzer([](auto& settings) { settings.ViewType = 1; })},
        {"Opacity", analyzer([](auto& settings) { settings.Alpha = 0.9; })},
        {"Resolution", analyzer([](auto& settings) { settings.ResolutiondB = -90; })},
        {"Slope", analyzer([](auto& settings) { settings.Slope = 0; })},
        {"Gain", analyzer([](auto& settings) { settings.Gain = 12; })},
        {"Deharmonize", analyzer([](auto& settings) { settings.Deharmonize = 1; })},
        {"Analytical smoothing", analyzer([](auto& settings) { settings.MaximizedSmoothing = true; })},
        {"Prefiltering", analyzer([](auto& settings) { settings.Prefiltering.points[0].y = 12; })},
        {"Track peaks", average([](auto& style) { style.Peaks ^= true; })},
        {"Micro-sonogram", average([](auto& style) { style.ShowColorValues ^= true; })},
        {"Sonogram fill", average([](auto& style) { style.ShowColorValuesFill ^= true; })},
        {"Fill area", average([](auto& style) { style.Fill ^= true; })},
        {"Color", average([](auto& style) { style.Color = kYWhite; })},
        {"Enable", analyzer([](auto& settings) { settings.Processors[0].Enabled = false; })},  // forgets the spectrum
    });
}

TEST_F(Pictures, FollowEachSettingOfTheAreas) {
    const auto areas = [](auto change) { return [=](YEditedSettings& settings) { change(settings.areas); }; };
    const auto first = [](auto change) { return [=](YEditedSettings& settings) { change(settings.areas.areas[0]); }; };
    After(areas([](auto& settings) {
        settings.areas = {{.name = "Bass", .minimum = 2, .maximum = 2.5},
                          {.name = "Air", .minimum = 3, .maximum = 4, .row = 2}};
        settings.MaximizeRows = false;
    }));
    ExpectSeen({
        {"Row height", areas([](auto& settings) { settings.RowHeight = 40; })},
        {"Opacity", areas([](auto& settings) { settings.Alpha = 0.9; })},
        {"Maximize rows", areas([](auto& settings) { settings.MaximizeRows = true; })},
        {"Start on the top", areas([](auto& settings) { settings.FromTop = true; })},
        {"Invert rows", areas([](auto& settings) { settings.InvertRows = true; })},
        {"The check mark", first([](auto& area) { area.state = 0; })},
        {"Name", first([](auto& area) { area.name = "Low"; })},
        {"Color", first([](auto& area) { area.color = YColor::FromRGB(0, 255, 0, 100); })},
        {"Min", first([](auto& area) { area.minimum = 1.8; })},
        {"Max", first([](auto& area) { area.maximum = 2.7; })},
        {"Row", first([](auto& area) { area.row = 1; })},
        {"Height", first([](auto& area) { area.height = 2; })},
    });
}

TEST_F(Pictures, ResetForgetsTheSpectra) {
    const auto has_spectrum = [&] { return effect.Analyzer().MainState().HasFrames(ProcessorKind::Average); };
    for (const char* button : {"Graph_Reset", "View_Reset"}) {
        Play(PinkNoise(kRate, 1));
        ASSERT_TRUE(has_spectrum());
        Click(YString::Widen(button));
        EXPECT_FALSE(has_spectrum()) << button;
        Click("Graph_Settings");  // which covers the first button
    }
}

TEST_F(Pictures, ShowTheRightChannelBesideTheLeft) {
    After([](YEditedSettings& settings) {
        settings.analyzer.AnalyzerChannelMode = YSpectralAnalyzerChannelMode::LeftAndRight;
    });
    std::vector<float> left = Tone(500), right = Tone(5000);
    for (size_t done = 0; done + kSamplesPerTick <= left.size(); done += kSamplesPerTick) {
        float* channels[kYMaxChannels] = {&left[done], &right[done]};
        plugin.ProcessBlock(channels, channels, kSamplesPerTick, true);
    }
    Tick();
    const auto peaks_at = [&](double frequency, double not_at) {
        return std::ranges::any_of(Viewer().Graphs(), [&](YGraph* graph) {
            auto* curve = dynamic_cast<YSpectrumGraph*>(graph);
            const auto level = [&](double at) { return curve->Evaluate(kYAudibleLogRange.FractionOf(std::log10(at))); };
            return curve && curve->visible && level(frequency) > level(not_at) + 0.3;
        });
    };
    EXPECT_TRUE(peaks_at(500, 5000));
    EXPECT_TRUE(peaks_at(5000, 500));
}

}  // namespace
