/*
 * Teaches a multiparameter two bands by dragging them, then checks that it moves both in a
 * reloaded project, and that its windows vanish when the host loads a project or deletes the
 * instance under them. The fixture opens the editor and unfolds the right panel, where the button
 * is; the button's text tells whether it is learning.
 */
#include "controls/basic/control_content.h"
#include "controls/menus/menu.h"
#include "journeys/journey.h"

namespace {

class MultiParameterJourney : public Journey {
protected:
    MultiParameterJourney() {
        Open();
        Click("RightPanel_Collapse");
        // ASSERT_TRUE returns from the function, which a constructor doesn't allow.
        EXPECT_TRUE(Soon([&] { return IsThere("multiparam0"); }));
    }

    bool Reads(const YString& text) {
        return Ask("multiparam0", [&](YControl& button) {
            return static_cast<YControlContent&>(button).GetContent().GetText() == text;
        });
    }
    void ClickName() {
        // A spot near the button's top left corner, where its name is.
        Click(At("multiparam0", [](YControl&) { return YPoint{20, 8}; }));
    }
    // Pulls the band up by 40 pixels in four steps. It hides the Raise that opens windows in other
    // journeys.
    void Raise(int band) {
        const YPixelPoint from = Handle(band);
        Press(from);
        for (int step = 1; step <= 4; ++step) User(XDesktop::MoveTo({from.x, from.y - 10 * step}) + "sleep 0.06");
        User("mouseup 1");
    }
};

TEST_F(MultiParameterJourney, TwoLearnedBandsFollowItAlsoInTheReloadedProject) {
    // A band needs to be on before its handle can be dragged.
    Set("Enable 3", 1);
    const double dry_wet = plugin->GetParameter(0);
    Click("multiparam0_Menu");
    Click(AtItem("LearnMenu", 0));
    ASSERT_TRUE(Soon([&] { return Reads("REC"); }));
    Raise(3);
    Raise(6);
    // Ends the learning, after which "M 1" replaces "REC".
    ClickName();
    ASSERT_TRUE(Soon([&] { return Reads("M 1"); }));
    Photograph("multiparameters");
    const double top3 = Value("Gain 3"), top6 = Value("Gain 6");

    const std::vector<uint8_t> project = plugin->Save();
    NewInstance();
    ASSERT_TRUE(plugin->Load(project));
    Open();
    Press(At("multiparam0_value"));
    // 400 pixels down in all, relative to the pointer. The "--" keeps a negative number from being
    // read as an option.
    for (int step = 0; step < 10; ++step) User("mousemove_relative -- 0 40 sleep 0.03");
    User("mouseup 1");
    EXPECT_TRUE(Soon([&] { return Value("Gain 3") < top3 - 0.03 && Value("Gain 6") < top6 - 0.03; }));
    // A parameter that wasn't learned must not move.
    EXPECT_EQ(plugin->GetParameter(0), dry_wet);
}

TEST_F(MultiParameterJourney, TheHostLoadsAndDeletesUnderAnOpenSelector) {
    const std::vector<uint8_t> project = plugin->Save();
    ClickName();
    Click("ParameterList_add");
    ASSERT_TRUE(Soon([&] { return IsThere("ParameterSelector"); }));
    ASSERT_TRUE(plugin->Load(project));
    ASSERT_TRUE(Soon([&] { return !IsThere("ParameterSelector") && !IsThere("ParameterList"); }));

    ClickName();
    Click("ParameterList_add");
    ASSERT_TRUE(Soon([&] { return IsThere("ParameterSelector"); }));
    DeleteInstance();
    // No instance is left to be asked about its controls, so the desktop is searched for the
    // windows' titles.
    EXPECT_TRUE(Soon([&] { return !desktop.Shown("Select parameter") && !desktop.Shown("Multiparameter 1"); }));
}

}  // namespace
