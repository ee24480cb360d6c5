#include "base/streams/clipboard.h"
#include "editor/product/editor_test.h"
#include "support/desktop/x_desktop.h"

namespace {

// The windows are in memory, but the clipboard is a real one.
class EditorClipboard : public ProductEditorTest {
protected:
    EditorClipboard() { XDesktop::Get(); }
};

TEST_F(EditorClipboard, CarriesAllBandsOrOne) {
    effect.Equalizer().EditBand(5, [](BandPoint& band) {
        band.Y = 6;
        band.HarmonicsOn[3] = false;
    });
    Tick();
    ClickInCaption("eq", "copy");
    ClickInCaption("eq", "Invert");
    EXPECT_EQ(Band(6).Y, -6);
    ClickInCaption("eq", "reset");
    EXPECT_EQ(Band(6).Y, 0);
    ClickInCaption("eq", "paste");
    EXPECT_EQ(Band(6).Y, 6);
    EXPECT_EQ(values_changed, 3);

    Click(Handle(6), YKeyFlag::RightButton);
    ClickInCaption("EqBandSettings", "copy");
    Key(YKey::Escape);
    Click(Handle(2), YKeyFlag::RightButton);
    ClickInCaption("EqBandSettings", "paste");
    EXPECT_EQ(Band(2).Y, 6);
    EXPECT_FALSE(Band(2).HarmonicsOn[3]);
}

TEST_F(EditorClipboard, APastedSpectrumBecomesTheComparison) {
    Play(Tone(1000, 2));
    Click("Graph_Copy");
    Click("Graph_Paste");
    const YAnalyzerSettings settings = effect.CopySettings().analyzer;
    EXPECT_TRUE(settings.ComparisonEnable);
    EXPECT_NEAR(*std::ranges::max_element(settings.comparison), 0.05, 0.01);
}

TEST_F(EditorClipboard, EachGraphCopiesItsOwnSpectrum) {
    const auto before = effect.CopySettings();
    YEditedSettings all = before;
    for (auto& processor : all.analyzer.Processors) processor.Enabled = true;
    effect.ChangeSettings(before, all);
    Tick();
    Play(Tone(1000, 2));
    Play(std::vector<float>(3 * kRate));  // which the maximum outlives
    Click("Graph_Settings");
    ShowPage(2);
    for (const auto& [graph, remembers] : {std::pair{"Graphs_Average", false}, {"Graphs_Maximum (infinite)", true}}) {
        ClickInCaption(YString::Widen(graph), "Copy");
        ClickInCaption("Graphs_Comparison", "Paste");
        Tick();
        const YSpectrum pasted = effect.CopySettings().analyzer.comparison;
        EXPECT_EQ(*std::ranges::max_element(pasted) > 0.03, remembers) << graph;
    }
}

TEST_F(EditorClipboard, AGraphThatIsOffSaysThatThereIsNothingToCopy) {
    Click("Graph_Settings");
    ShowPage(2);
    Then([&] { Click("Button0"); });
    ClickInCaption("Graphs_Maximum", "Copy");
}

TEST_F(EditorClipboard, WhoeverPastesATextIsToldThatItFitsNowhere) {
    YClipboard::PutText("text");
    const std::vector<uint8_t> before = Save();
    const auto refuses = [&](const std::function<void()>& paste) {
        Then([&] {
            Screenshot("refused-paste");
            Click("Button0");
        });
        paste();
        EXPECT_EQ(Save(), before);
    };
    refuses([&] { ClickInCaption("eq", "paste"); });
    refuses([&] { Click("Graph_Paste"); });
    Click(Handle(2), YKeyFlag::RightButton);
    refuses([&] { ClickInCaption("EqBandSettings", "paste"); });
}

}  // namespace
