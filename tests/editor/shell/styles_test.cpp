#include <gmock/gmock.h>

#include "base/streams/files/data_paths.h"
#include "editor/shell/services_test.h"
#include "support/screen/help_check.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/values/selector.h"
#include "ui/dialogs/styles/style_configuration.h"
#include "ui/dialogs/styles/style_wizard.h"
#include "ui/dialogs/styles/zoom_steps.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/style.h"
#include "ui/windowing/pixel_geometry.h"

namespace {

using testing::HasSubstr;

class StyleDialogs : public ServicesTest {
protected:
    StyleDialogs() { Open(editor); }

    void Choose(const YString& id, int index) {
        auto& selector = Find<YSelector>(id);
        Click(At(selector, selector.GetItemRect(index).Center()));
    }
    static std::string Saved(bool per_product) { return Contents(YGetStyleSettingsPath(per_product).UTF8()); }

    YWindow editor{nullptr, "Editor", "Editor"};
};

TEST(ZoomSteps, AZoomTakesTheFirstStepThatIsNoSmaller) {
    const std::pair<double, int> kCases[] = {{1, 2}, {1.004, 2}, {1.1, 3}, {0.5, 0}, {2.5, 8}, {3, 2}};
    for (const auto& [zoom, index] : kCases) EXPECT_EQ(YGetSizeIndex(zoom), index) << zoom;
}

TEST_F(StyleDialogs, TheFirstStartOffersTheWizardOnceAndItsChoicesSurviveARestart) {
    YWindows::OfferStyleWizard = true;
    const std::string first_background = Setting("MainColor0");
    Then([&] {
        Screenshot("wizard0");
        EXPECT_FALSE(Find("Previous").IsEnabled());
        Click("Next");
        Screenshot("wizard1");
        EXPECT_EQ(Find<YSelector>("ColorSchemeSelector").GetItemCount(), 8);
        EXPECT_EQ(Find<YSelector>("ColorSchemeSelector").GetSelection(), 1);
        Choose("ColorSchemeSelector", 5);
        Click("Next");
        Choose("ResizeSelector", 3);
        Screenshot("wizard2");
        Click("Next");
        Choose("EditorModeSelector", 1);
        Drag(At("EditorMode2_Percents"), {0, -60});
        EXPECT_GT(Find<YControlValue>("EditorMode0_Percents").GetValue()->GetNormalized(), 0);
        EXPECT_TRUE(IsFullyPainted(*TopWindow()));
        Screenshot("wizard3");
        Click("Previous");
        EXPECT_TRUE(Look("ResizeSelector"));
        Click("Next");
        Click("Next");
        Screenshot("wizard4");
        EXPECT_EQ(Find<YButton>("Next").GetContent().GetText().UTF8(), "Finish");
        Click("Next");
    });
    EXPECT_TRUE(YOfferStyleWizard(editor));
    EXPECT_FALSE(YOfferStyleWizard(editor));
    EXPECT_THAT(Saved(false), HasSubstr("ResizeX=\"1.2\""));
    const std::string background = Setting("MainColor0");
    EXPECT_NE(background, first_background);

    YWindows::EditorMode = YEditorMode::Buttons;
    YApplyStyleConfiguration(YWindows::Get(), YDefaultStyleSettings());
    YLoadStyle(YWindows::Get(), &YDefaultStyleSettings());
    EXPECT_EQ(Setting("ResizeY"), "1.2");
    EXPECT_EQ(Setting("EditorMode"), "Knobs");
    EXPECT_EQ(Setting("MainColor0"), background);
}

TEST_F(StyleDialogs, EnterGoesOnInTheWizardAlsoAfterAClickOnAColour) {
    Then([&] {
        Key(YKey::Return);
        Choose("ColorSchemeSelector", 5);
        Key(YKey::Return);
        EXPECT_TRUE(Look("ResizeSelector"));
        Key(YKey::Escape);
    });
    YStyleWizard::Run(YWindows::Get(), &editor);
}

TEST_F(StyleDialogs, AClickOnTheWizardsChosenSchemeBringsItsColoursBack) {
    const std::string background = Setting("MainColor0");
    YXMLItem own;
    own.SetAttribute("ColorScheme", "1");
    own.SetAttribute("MainColor0", "203040FF");
    YApplyStyleConfiguration(YWindows::Get(), own);
    Then([&] {
        Click("Next");
        Choose("ColorSchemeSelector", 1);
        EXPECT_EQ(Setting("MainColor0"), background);
        Key(YKey::Escape);
    });
    YStyleWizard::Run(YWindows::Get(), &editor);
}

TEST_F(StyleDialogs, NoPageOfTheWizardHasAHelpButtonWithoutHelp) {
    Then([&] {
        for (int page = 1; page < 5; ++page) {
            Click("Next");
            EXPECT_TRUE(IsExplained(*TopWindow())) << page;
        }
        Key(YKey::Escape);
    });
    YStyleWizard::Run(YWindows::Get(), &editor);
}

TEST_F(StyleDialogs, TheWizardsColourSchemesGrowWithTheSizeThatIsChosen) {
    Then([&] {
        const auto width = [this] { return Find<YSelector>("ColorSchemeSelector").GetMinimalSize().width; };
        Click("Next");
        const int32_t usual = width();
        Click("Next");
        Choose("ResizeSelector", 4);
        Click("Previous");
        EXPECT_GT(width(), 1.3 * usual);
        Key(YKey::Escape);
    });
    YStyleWizard::Run(YWindows::Get(), &editor);
}

TEST_F(StyleDialogs, ADoubleClickOnASizeReachesNothingThatComesUnderThePointer) {
    desktop.monitors = {{0, 0, 1920, 1080}};
    const auto choose_twice = [&](const YString& id, int from, int to) {
        const YControl* const window = TopWindow();
        Choose(id, from);
        Wait(500);
        Choose(id, to);
        Wait(120);
        Press();
        Release();
        Tick();
        EXPECT_EQ(YGetSizeIndex(std::stod(Setting("ResizeX"))), to) << id.UTF8();
        EXPECT_EQ(TopWindow(), window) << id.UTF8();
        Key(YKey::Escape);
    };
    Then([&] { choose_twice("resizex", 4, 3); });  // there, it is a button that opens a window
    YShowStyleConfiguration(&editor);
    Then([&] {
        Click("Next");
        Click("Next");
        choose_twice("ResizeSelector", 4, 8);  // and here another size
    });
    YStyleWizard::Run(YWindows::Get(), &editor);
}

TEST_F(StyleDialogs, OnASmallScreenTheWizardStaysWithinReachAndKeepsTheUsersColours) {
    constexpr YRect kScreen{0, 0, 1365, 767};
    desktop.monitors = {YToPixels(kScreen)};
    YXMLItem own;
    own.SetAttribute("MainColor0", "203040FF");
    own.SetAttribute("ResizeY", "1.4");
    YApplyStyleConfiguration(YWindows::Get(), own);
    Then([&] {
        for (int page = 0; page < 5; ++page) {
            const auto& next = Find("Next");
            EXPECT_TRUE(kScreen.Contains(YRect::At(At(next, {}), next.GetSize()))) << page;
            Click(next);
        }
    });
    EXPECT_TRUE(YStyleWizard::Run(YWindows::Get(), &editor));
    EXPECT_EQ(Setting("MainColor0"), "203040FF");
}

TEST_F(StyleDialogs, ACancelledWizardKeepsWhatItAppliedAndSavesNothing) {
    Then([&] {
        Click("Next");
        Click("Next");
        Choose("ResizeSelector", 0);
        Key(YKey::Escape);
    });
    EXPECT_FALSE(YStyleWizard::Run(YWindows::Get(), &editor));
    EXPECT_EQ(Setting("ResizeX"), "0.8");
    EXPECT_EQ(Saved(false) + Saved(true), "");
}

TEST_F(StyleDialogs, AFinishedWizardKeepsAllThatItShowsWhateverAnotherEditionHasSavedMeanwhile) {
    Then([&] {
        std::ofstream(YGetStyleSettingsPath(true).UTF8()) << R"(<StyleConfiguration ResizeX="1.4" ColorScheme="3"/>)";
        for (int page = 0; page < 5; ++page) Click("Next");
    });
    EXPECT_TRUE(YStyleWizard::Run(YWindows::Get(), &editor));
    EXPECT_EQ(Saved(true), Saved(false));
    YLoadStyle(YWindows::Get(), nullptr);
    EXPECT_EQ(Setting("ResizeX") + Setting("ColorScheme"), "11");
}

TEST_F(StyleDialogs, TheConfigurationAppliesAtOnceAndCancelTakesAllBack) {
    const std::string background = Setting("MainColor0");
    Then([&] {
        Screenshot("configuration");
        Choose("resizey", 4);
        EXPECT_EQ(Setting("ResizeX") + " " + Setting("ResizeY"), "1.4 1.4");
        Click("Link");
        Choose("resizex", 3);
        EXPECT_EQ(Setting("ResizeX") + " " + Setting("ResizeY"), "1.2 1.4");
        ClickInCaption("colors", "PresetNext");
        EXPECT_NE(Setting("MainColor0"), background);
        ClickInCaption("colors", "InvertColors");
        EXPECT_EQ(Setting("InvertColors"), "1");
        Screenshot("configuration_changed");
        Click("cancel");
    });
    EXPECT_TRUE(YShowStyleConfiguration(&editor));
    EXPECT_EQ(Setting("ResizeY") + Setting("InvertColors") + Setting("MainColor0"), "10" + background);

    Then([&] { Key(YKey::Return); });
    EXPECT_FALSE(YShowStyleConfiguration(&editor));
    EXPECT_EQ(Setting("ResizeY") + Setting("InvertColors"), "10") << "its state file holds no choices";
}

TEST_F(StyleDialogs, TheLargestConfigurationStaysWithinReachAndEscapeTakesItBack) {
    constexpr YRect kScreen{0, 0, 1599, 999};
    desktop.monitors = {YToPixels(kScreen)};
    Then([&] {
        for (const int zoom : {7, 8}) {
            Choose("resizex", zoom);
            Screenshot("configuration_" + std::to_string(zoom));
            for (const char* id : {"ok", "cancel", "resizex", "resizey"}) {
                const auto& control = Find(YString::Widen(id));
                EXPECT_EQ(control.GetVisibleRect().Size(), control.GetSize()) << id << ", " << zoom;
                EXPECT_TRUE(kScreen.Contains(YRect::At(At(control, {}), control.GetSize()))) << id << ", " << zoom;
            }
        }
        Key(YKey::Escape);
    });
    YShowStyleConfiguration(&editor);
    EXPECT_EQ(Setting("ResizeX"), "1");
}

TEST_F(StyleDialogs, ASecondStyleIsChosenFromTheList) {
    const YString folder = YGetUserDataPath("MoreStyles");
    YMemoryStream package;
    editor.GetStyle().SaveResources(package);
    std::ofstream(folder.UTF8() + "/Second.ystyle") << std::string(package.Bytes().begin(), package.Bytes().end());
    editor.GetStyle().SetStylesFolder(folder);

    for (const auto& [button, kept] : {std::pair{"cancel", "Minimalistic"}, {"ok", "Second"}}) {
        Then([this, id = YString::Widen(button)] {
            auto& list = Find<YListBox>("styles");
            Click(At(list, list.GetItemRect(1).Center()));
            EXPECT_EQ(Setting("Style"), "Second");
            Click(id);
        });
        EXPECT_TRUE(YShowStyleConfiguration(&editor));
        EXPECT_EQ(Setting("Style"), kept);
    }
}

TEST_F(StyleDialogs, ARandomStyleIsTheProductsOwnUntilItIsReset) {
    YWindows::EditorMode = YEditorMode::Buttons;
    YXMLItem large;
    for (const char* axis : {"ResizeX", "ResizeY"}) large.SetAttribute(YString::Widen(axis), "2.5");
    YApplyStyleConfiguration(YWindows::Get(), large);
    YApplyStyleAtRandom();
    EXPECT_EQ(Setting("EditorMode") + Setting("ResizeX") + Setting("ResizeY"), "Sliders2.52.5");
    EXPECT_THAT(Saved(true), HasSubstr("Style=\"Minimalistic\""));

    YResetStyleSettings();
    EXPECT_EQ(Saved(true), "");
    EXPECT_EQ(Setting("EditorMode") + Setting("ColorScheme"), "Buttons1");
}

}  // namespace
