#include <gmock/gmock.h>

#include "base/core/text/format.h"
#include "base/values/choice.h"
#include "base/values/frequency.h"
#include "base/values/unit_values.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/controls/values/selector.h"
#include "ui/controls/values/switcher.h"
#include "ui/controls/values/value_menu.h"
#include "ui/controls/window_test.h"

namespace {

constexpr YEnumNameIndex kShapes("Bell", "Shelf", "Notch");

class ValueControl : public WindowTest {
public:
    std::unique_ptr<YValue> Shape() { return std::make_unique<YValueEnum>(&shape, kShapes); }
    void ChooseRow(int index) {
        auto& menu = dynamic_cast<YMenu&>(*TopWindow());
        Click(At(menu, menu.GetItemRect(index).Center()));
        Tick();
    }

    int32_t shape = 0;
};

TEST_F(ValueControl, TakesATypedTextButNeitherTheUnchangedNorAnEmptyOne) {
    double hertz = 1234.57;
    auto& control = Place(window->Add<YValueButton>("Hz", std::make_unique<YValueFrequency>(&hertz, 20, 20000)));
    const int& changes = Count(control.OnNotify);
    Open(*window);
    const auto enter = [&](const std::function<void()>& typing, int32_t last_key) {
        DoubleClick(At(control));
        ASSERT_NE(TopWindow(), window.get());
        typing();
        Key(last_key);
        Tick();
        EXPECT_EQ(TopWindow(), window.get());
    };

    enter([] {}, YKey::Return);
    enter([&] { Key(YKey::Backspace); }, YKey::Return);
    enter([&] { Type("50"); }, YKey::Escape);
    enter([&] { Type("-"); }, YKey::Return);
    enter([&] { Type("."); }, YKey::Return);
    enter([&] { Type("k"); }, YKey::Return);
    EXPECT_EQ(hertz, 1234.57);
    EXPECT_EQ(changes, 0);
    enter([&] { Type("440"); }, YKey::Return);
    EXPECT_EQ(hertz, 440);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(control.GetContent().GetText(), u"440 Hz");
}

TEST_F(ValueControl, AKnobsTextOpensTheMenuOfFewItems) {
    YKnob& knob = Place(window->Add<YKnob>("Shape", Shape()));
    Open(*window);
    Click(knob);
    ChooseRow(2);
    EXPECT_EQ(shape, 2);
}

TEST_F(ValueControl, AnAnswerNeverLandsInAnotherValue) {
    auto& control = Place(window->Add<YValueButton>("Shape", Shape()));
    control.click_shows_menu = true;
    Open(*window);
    int32_t other = 0;
    const std::function<void()> changes_of_mind[] = {
        [&] { control.SetVisible(false), control.SetVisible(true); },
        [&] { control.SetEnabled(false), control.SetEnabled(true); },
        [&] { control.SetValue(std::make_unique<YValueEnum>(&other, kShapes)); },
    };
    for (const auto& change : changes_of_mind) {
        Click(control);
        KeyDown(YKey::End);
        KeyDown(YKey::Return);  // chosen, but not yet delivered
        KeyUp(YKey::Return);
        change();
        Tick(2);
        EXPECT_EQ(shape + other, 0);
        EXPECT_EQ(TopWindow(), window.get());
    }
}

TEST_F(ValueControl, ItemsGoRoundAndTooManyGetNoMenu) {
    auto& control = Place(window->Add<YValueButton>("Shape", Shape()));
    control.click_steps_items = true;
    Open(*window);
    Click(control, YKeyFlag::RightButton);
    EXPECT_EQ(shape, 2);
    Click(control);
    EXPECT_EQ(shape, 0);

    int32_t number = 0;
    control.SetValue(std::make_unique<YValueNumber<int32_t>>(&number, 0, INT32_MAX - 1));
    control.StepItem(-1);
    EXPECT_EQ(number, INT32_MAX - 1);
    control.ShowValueMenu();
    EXPECT_EQ(control.GetPopup(), nullptr);
}

std::vector<YString> Items(std::initializer_list<std::pair<const char*, int>> runs) {
    std::vector<YString> items;
    for (const auto& [word, count] : runs) {
        for (int i = 0; i < count; ++i) items.push_back(YFormat("{0} {1}", word, i));
    }
    return items;
}

TEST(ValueMenu, GivesEachRunOfAFirstWordItsColumn) {
    using testing::ElementsAre;
    EXPECT_THAT(YFindValueMenuColumns(Items({{"Low", 19}})), ElementsAre());
    EXPECT_THAT(YFindValueMenuColumns(Items({{"1", 20}})), ElementsAre());
    EXPECT_THAT(YFindValueMenuColumns(Items({{"A", 4}, {"B", 4}, {"C", 4}, {"D", 4}, {"E", 4}})), ElementsAre());
    EXPECT_THAT(YFindValueMenuColumns(Items({{"Low", 10}, {"LOW", 10}})), ElementsAre(0));
    EXPECT_THAT(YFindValueMenuColumns(Items({{"Off", 1}, {"On", 1}, {"Low", 9}, {"X", 1}, {"Y", 1}, {"High", 9}})),
                ElementsAre(0, 1, 2, 11, 13));
}

TEST_F(ValueControl, AGroupedMenuAnswersWithItsButtonAndGoesOnAClickElsewhere) {
    const std::vector<YString> names = Items({{"Low", 10}, {"High", 10}});
    YSwitcher& switcher = Place(window->Add<YSwitcher>("Type", std::make_unique<YValueList>(&shape, names)));
    Open(*window);
    Click(switcher);
    EXPECT_GT(At("TypeMenu_10").x, At("TypeMenu_9").x);
    Click("TypeMenu_13");
    Tick();
    EXPECT_EQ(shape, 13);

    Click(switcher);
    ClickOtherProgram();
    EXPECT_EQ(TopWindow(), window.get());
    EXPECT_EQ(desktop.grab, nullptr);
    EXPECT_EQ(shape, 13);
    window.reset();
}

TEST_F(ValueControl, EnterInItsMenuKeepsWhatIsCurrent) {
    desktop.monitors = {{0, 0, 400, 300}};
    auto& control = Place(window->Add<YValueButton>("Value"));
    control.click_shows_menu = true;
    Open(*window);
    const std::pair<const char*, std::vector<YString>> menus[] = {
        {"plain", Items({{"Low", 3}})},
        {"scrolls", Items({{"1", 500}})},
        {"grouped", Items({{"Low", 10}, {"High", 10}})},
    };
    for (const auto& [kind, names] : menus) {
        const auto last = static_cast<int32_t>(names.size()) - 1;
        shape = last;
        control.SetValue(std::make_unique<YValueList>(&shape, names));
        Click(control);
        if (auto* menu = dynamic_cast<YMenu*>(TopWindow())) {
            EXPECT_FALSE(menu->GetItemRect(last).IsEmpty()) << kind;
        }
        Key(YKey::Return);
        Tick();
        EXPECT_EQ(TopWindow(), window.get()) << kind;
        EXPECT_EQ(shape, last) << kind;
    }
}

TEST_F(ValueControl, ASwitchersArrowsStepWithoutAMenu) {
    Place(window->Add<YSwitcher>("Shape", Shape()));
    Open(*window);
    EXPECT_LT(At("Left").x, At("Right").x);
    for (int i = 0; i < 3; ++i) Click("Right");
    EXPECT_EQ(shape, 2);
    Click("Left");
    EXPECT_EQ(shape, 1);
    EXPECT_EQ(TopWindow(), window.get());
    Wheel(At("Shape"), -1);
    EXPECT_EQ(shape, 0);
}

TEST_F(ValueControl, ASelectorDrivesAndFollowsItsValue) {
    YSelector& selector = Place(window->Add<YSelector>("Shape", Shape()));
    selector.multi_row = true;
    selector.column_count = 2;
    const int& changes = Count(selector.OnNotify);
    Open(*window);

    const YRect last = selector.GetItemRect(2);
    EXPECT_EQ(last.BottomLeft(), selector.GetRectangle().BottomLeft());
    Click(At(selector, last.Center()));
    Click(At(selector, last.TopRight() + YPoint{5, 1}));  // the empty cell
    Key(YKey::Right);
    EXPECT_EQ(shape, 2);
    EXPECT_EQ(changes, 1);

    shape = 1;
    selector.Invalidate();
    EXPECT_EQ(selector.GetSelection(), 1);
    selector.LoadState(*Element({{"selected", "99"}}));
    EXPECT_EQ(shape, 2);
    EXPECT_TRUE(IsFullyPainted(*window));
}

TEST_F(ValueControl, ADoubleClickOnASelectorChoosesOnlyTheItemThatWasPressed) {
    YSelector& selector = Place(window->Add<YSelector>("Shape", Shape()));
    selector.OnNotify.AddHandler(selector, [&] { selector.column_count = 1; });  // another one lies there now
    selector.multi_row = true;
    selector.column_count = 3;
    Open(*window);
    Click(At(selector, selector.GetItemRect(2).Center()));
    Wait(150);
    Press();
    Release();
    EXPECT_EQ(shape, 2);
}

TEST_F(ValueControl, ADoubleClickOnASelectorChoosesAlsoWhenItsFirstPressHasClosedAMenu) {
    YSelector& selector = Place(window->Add<YSelector>("Shape", Shape()));
    Open(*window);
    YMenu menu;
    menu.AddItem(YContent(YString("Copy")), 1);
    Then([&] { Click(At(selector, selector.GetItemRect(2).Center())); });
    menu.ShowModal(window.get());
    EXPECT_EQ(shape, 0);
    Wait(150);
    Press();
    Release();
    EXPECT_EQ(shape, 2);
}

TEST_F(ValueControl, AKeyOnASelectorChoosesNothingWhereThereIsNoItem) {
    YSelector& selector = Place(window->Add<YSelector>("Preset"));
    selector.unclamped_selection = true;
    for (const YString& name : {YString("Loud"), YString("Soft")}) selector.AddItem(YLineOfText(name));
    selector.SetSelectionVariable(-1);
    const int& changes = Count(selector.OnNotify);
    Open(*window);
    selector.SetFocus();
    for (const auto& [key, selected] : {std::pair{YKey::Left, -1}, {YKey::Right, 0}, {YKey::Left, 0}}) {
        Key(key);
        EXPECT_EQ(selector.GetSelection(), selected);
    }
    EXPECT_EQ(changes, 1);
}

TEST_F(ValueControl, ItsStateIsItsValueUnlessThatBelongsToAProject) {
    double low = -6, high = 6;
    auto& control = Place(window->Add<YValueButton>("Range", std::make_unique<YValueGain>(&low, -24, 24)));
    control.SetMaximumValue(std::make_unique<YValueGain>(&high, -24, 24));
    const int& loads = Count(control.OnAuxiliaryNotify);
    low = 1, high = 2;
    YXMLItem state;
    ASSERT_TRUE(control.SaveState(state));

    control.ResetState();
    EXPECT_EQ(std::pair(low, high), std::pair(-6.0, 6.0));
    control.LoadState(state);
    EXPECT_EQ(std::pair(low, high), std::pair(1.0, 2.0));
    EXPECT_EQ(loads, 2);

    window->flags.save_values = false;
    low = 0;
    control.LoadState(state);
    control.ResetState();
    EXPECT_EQ(low, 0);
    EXPECT_FALSE(control.SaveState(*Element({})));
}

TEST_F(ValueControl, RowsShareAGridAndLabelsFollowTheirControls) {
    window->DeleteLayouts();
    YControl& slider = AddValueControl(*window, YEditorMode::Sliders, "Long label", "A", Shape());
    YControl& button = AddValueControlDefault(*window, YEditorMode::Knobs, "B", "B", Shape());
    YControl& knob = AddValueControl(*window, YEditorMode::Knobs, "C", "C", Shape());
    Open(*window);
    EXPECT_EQ(button.GetControlType(), YControlType::Edit);
    EXPECT_EQ(slider.GetRect().left, button.GetRect().left);
    EXPECT_EQ(knob.GetRect().left, Find("ALabel").GetRect().left);
    EXPECT_EQ(knob.GetRect().right, slider.GetRect().right);
    slider.SetEnabled(false);
    EXPECT_FALSE(Find("ALabel").IsEnabled());
}

}  // namespace
