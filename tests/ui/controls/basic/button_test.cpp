/*
 * Drives buttons and check boxes with the mouse and keyboard of the simulated screen, and checks
 * what their owners see of it. A test places its controls in the fixture's window, opens that,
 * makes its gestures and then reads the bound variables or the counters. Count gives a reference
 * that goes on counting, so one counter serves before and after each gesture.
 */
#include "ui/controls/basic/button.h"

#include <gmock/gmock.h>

#include "ui/controls/basic/button_bars.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/repeater_button.h"
#include "ui/controls/window_test.h"

namespace {

using Button = WindowTest;
using CheckBox = WindowTest;

TEST_F(Button, ClicksOnTheReleaseOfItsOwnPress) {
    YButton& button = Place(window->Add<YButton>("Go", "Go"));
    const int& clicks = Count(button.OnButtonClick);
    Open(*window);

    // The press is on the button but the release 100 pixels below it, so there is no click, and
    // the pressed look must not stay behind.
    Drag(At(button), {0, 100});
    EXPECT_EQ(clicks, 0);
    EXPECT_FALSE(button.GetDrawState().pressed);
    Click(button);
    EXPECT_EQ(clicks, 1);

    KeyUp(YKey::Return);  // as when Enter has chosen a menu's row
    // Neither the lone release of Enter nor a whole stroke of Space clicks. It takes Enter going
    // down and up again, and the count rises only after that.
    Key(YKey::Space);
    EXPECT_EQ(clicks, 1);
    KeyDown(YKey::Return);
    EXPECT_TRUE(button.GetDrawState().pressed);
    KeyUp(YKey::Return);
    Tick();
    EXPECT_EQ(clicks, 2);
    EXPECT_TRUE(IsFullyPainted(*window));
}

TEST_F(Button, EndsItsDialogAndAsDefaultGetsTheEnter) {
    Open(*window);
    YWindow dialog(window.get(), "Dialog", "Dialog");
    const YOkCancelButtonBar bar(dialog);
    // Without tab stops the buttons aren't reached by way of the focus, so Enter has to find OK as
    // the dialog's default.
    bar.ok.flags.tab_stop = bar.cancel->flags.tab_stop = false;

    Then([&] { Click("cancelbutton"); });
    EXPECT_EQ(dialog.ShowModal(), YModalValue::Cancel);
    Then([&] { Key(YKey::Return); });
    EXPECT_EQ(dialog.ShowModal(), YModalValue::Ok);

    bar.ok.SetEnabled(false);
    // Enter must leave the dialog open while OK is disabled. If it closed the dialog, the step
    // with Escape would be left over and fail the test.
    Then([&] { Key(YKey::Return); });
    Then([&] { Key(YKey::Escape); });
    EXPECT_EQ(dialog.ShowModal(), YModalValue::Cancel);
}

TEST_F(Button, SwitchesItsOwnersVariableAndShowsThat) {
    bool muted = false;
    YButton& button = Place(window->Add<YButton>("Mute", "Mute"));
    button.switchable = true;
    button.SetSwitchedVariable(&muted);
    button.SetSwitchedContent("Muted");
    const int& changes = Count(button.OnNotify);
    Open(*window);

    Click(button);
    EXPECT_TRUE(muted);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(button.GetContent().GetText(), u"Muted");
    // Letting go of the variable switches the button off, but the owner's value stays as it was.
    button.SetSwitchedVariable(nullptr);
    EXPECT_FALSE(button.IsSwitched());
    EXPECT_TRUE(muted);
}

TEST_F(Button, TakesTheQuickPressesOfAnEagerHandAsOneClick) {
    YButton& button = Place(window->Add<YButton>("Record", "Record"));
    button.switchable = button.double_click_is_one = true;
    const int& clicks = Count(button.OnButtonClick);
    Open(*window);

    MoveTo(At(button));
    // The presses come at 0, 150, 300, 450 and 600 ms. Moving by 6 pixels after the first rules
    // out a double click, so the button itself has to take the five as one.
    for (int press = 0; press < 5; ++press) {
        Press();
        Release();
        Wait(150);
        if (press == 0) MoveBy({6, 0});  // too far for a double click
    }
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(button.IsSwitched());
    // With the 150 ms at the end of the loop, this makes 450 ms of rest since the last press,
    // after which a click counts anew.
    Wait(300);
    Click(button);
    EXPECT_EQ(clicks, 2);
}

TEST_F(Button, OfAGroupSelectsItsValueAlsoFromAState) {
    enum class Side { None = -1, Left, Right } side = Side::Left;
    YButton& right = Place(window->Add<YButton>("Right", "Right"));
    right.switchable = true;
    right.SetGroupVariable(&side);
    right.SetSwitchedValue(1);
    Open(*window);

    // The second click finds the button already on. Until it is unswitchable, that changes
    // nothing.
    for (int i = 0; i < 2; ++i) Click(right);
    EXPECT_EQ(side, Side::Right);
    right.unswitchable = true;
    YXMLItem state;
    right.SaveState(state);
    // Loading the state while the button is on must not switch it off as a click would. Loaded
    // again after the click that gave None, it brings Right back.
    right.LoadState(state);
    EXPECT_EQ(side, Side::Right);
    Click(right);
    EXPECT_EQ(side, Side::None);
    right.LoadState(state);
    EXPECT_EQ(side, Side::Right);
}

TEST_F(Button, RepeatsEverFasterWhileItIsHeld) {
    YButton& button = Place(window->Add<YRepeaterButton>("More", "More"));
    const int& clicks = Count(button.OnButtonClick);
    Open(*window);

    MoveTo(At(button));
    Press();
    Wait(1000);
    // Each gap is about nine tenths of the one before: 200, 180, 162, 145, 130, 117. The next
    // would be some 105 ms, so the eighth click would come at about 1039 ms, after the release.
    EXPECT_EQ(clicks, 7);  // at 0, 200, 380, 542, 687, 817 and 934 ms
    Release();
    Wait(1000);
    EXPECT_EQ(clicks, 7);
}

TEST_F(CheckBox, TogglesOnThePressThroughTwoOrThreeStates) {
    bool on = false;
    uint8_t level = 200;
    YCheckBox& two = Place(window->Add<YCheckBox>("Two", "Two", &on));
    YCheckBox& three = Place(window->Add<YCheckBox>("Three", "Three", &level));
    three.three_state = true;
    Open(*window);

    MoveTo(At(two));
    // The variable has changed before the button is released, unlike with a push button.
    Press();
    EXPECT_TRUE(on);
    Release();
    Key(YKey::Return);
    EXPECT_FALSE(on);

    // The 200 that the variable began with is beyond the last state and has become 2 by now. From
    // there the clicks go round through 0 and 1 back to 2.
    std::vector<int> levels{level};
    for (int i = 0; i < 3; ++i) Click(three), levels.push_back(level);
    EXPECT_THAT(levels, testing::ElementsAre(2, 0, 1, 2));
    // A stored number below the first state ends up as 0, and a reset returns to the 2 of the
    // beginning.
    three.LoadState(*Element({{"check", "-7"}}));
    EXPECT_EQ(level, 0);
    three.ResetState();
    EXPECT_EQ(level, 2);
}

TEST_F(CheckBox, InAGroupExactlyOneIsOn) {
    YCheckBoxGroup group;
    YCheckBox& first = Place(window->Add<YCheckBox>("First", "First", YCheckBoxState::On));
    YCheckBox& second = Place(window->Add<YCheckBox>("Second", "Second", YCheckBoxState::On));
    group.Add(first);
    group.Add(second);
    // Both boxes were on when they joined; the one that was there first keeps its state.
    EXPECT_FALSE(second.IsChecked());
    const int& changes = Count(second.OnNotify);
    Open(*window);

    // The first click moves the choice to this box, and the second can't take it away, as that
    // would leave none on.
    for (int i = 0; i < 2; ++i) Click(second);
    EXPECT_TRUE(second.IsChecked() && !first.IsChecked());
    EXPECT_EQ(changes, 2);

    YXMLItem state;
    window->SaveState(state);
    Click(first);
    window->LoadState(state);
    EXPECT_EQ(group.Current(), &second);
    EXPECT_FALSE(first.IsChecked());

    // The group's current box is deleted here, so the group has to manage the next click without
    // it.
    window->DeleteChild(second);
    Click(first);
    EXPECT_EQ(group.Current(), &first);
}

}  // namespace
