// Handlers may destroy anything. These tests mean most under the address sanitizer.

#include <random>

#include "controls/basic/check_box.h"
#include "controls/basic/panel_gradient.h"
#include "controls/basic/repeater_button.h"
#include "controls/containers/collapsable_container.h"
#include "controls/containers/container_with_tab_set.h"
#include "controls/containers/splitter.h"
#include "controls/scrolling/viewer.h"
#include "controls/scrolling/zoomer.h"
#include "controls/values/knob.h"
#include "controls/values/selector.h"
#include "controls/values/switcher.h"
#include "controls/values/tracker.h"
#include "controls/window_test.h"
#include "values/choice.h"
#include "values/unit_values.h"

namespace {

// Both factories below make a new value at each call and hand it over as a unique_ptr, so the
// control that takes it owns it and no value is shared between rounds.
constexpr YEnumNameIndex kShapes("Bell", "Shelf", "Notch");

auto Gain() { return std::make_unique<YValueGain>(0.0, -24, 24); }
auto Shape() { return std::make_unique<YValueEnum>(1, kShapes); }

// Gives a tab set of three pages, each with one value button as its client control. The flag
// decides whether the buttons are all fitted; kKinds lists the two cases as FittedTabs and
// ScrollingTabs.
YControl& MakeTabs(YControl& parent, bool fit_all) {
    auto& tabs = parent.Add<YContainerWithTabSet>();
    tabs.GetTabSet().SetFitAllButtons(fit_all);
    tabs.GetTabSet().minimal_client_size.height = 30;
    for (const char16_t* name : {u"First", u"Second", u"Third"}) {
        // A page is created inside the tab set's own container first and registered as a page
        // afterwards, both times under the same name.
        YContainer& page = tabs.GetContainer().Add<YContainer>(name);
        page.SetClientControl(&page.Add<YValueButton>("Gain", Gain()));
        tabs.AddPage(YString(name), &page);
    }
    return tabs;
}

YControl& MakeSplitter(YControl& parent) {
    auto& splitter = parent.Add<YSplitter>("Splitter");
    splitter.bar_margin = 40;
    splitter.SetDimensions({2, 1});
    // Two columns and one row, so the cells are {0, 0} and {1, 0}, holding check boxes named "0"
    // and "1". Each box is a child of the splitter before it is assigned to its cell.
    for (int x = 0; x < 2; ++x) splitter.SetControl({x, 0}, &splitter.Add<YCheckBox>(YString::FromInt(x), "Cell"));
    return splitter;
}

// One row for each control under test. The lambdas capture nothing and so convert to plain
// function pointers; the name ends up in the name of the test, so it must be unique and a valid
// identifier.
const struct Kind {
    const char* name;
    YControl& (*make)(YControl& parent);
} kKinds[] = {
    {"Button", [](YControl& p) -> YControl& { return p.Add<YButton>("It", "Go"); }},
    {"Repeater", [](YControl& p) -> YControl& { return p.Add<YRepeaterButton>("It", "Go"); }},
    {"CheckBox", [](YControl& p) -> YControl& { return p.Add<YCheckBox>("It", "On"); }},
    {"Banner", [](YControl& p) -> YControl& { return p.Add<YPanelGradient>("It", "Title"); }},
    {"Tracker", [](YControl& p) -> YControl& { return p.Add<YTracker>("It", Gain()); }},
    {"Knob", [](YControl& p) -> YControl& { return p.Add<YKnob>("It", Shape()); }},
    {"ValueButton", [](YControl& p) -> YControl& { return p.Add<YValueButton>("It", Gain()); }},
    {"Switcher", [](YControl& p) -> YControl& { return p.Add<YSwitcher>("It", Shape()); }},
    {"Selector", [](YControl& p) -> YControl& { return p.Add<YSelector>("It", Shape()); }},
    {"ScrollBar", [](YControl& p) -> YControl& { return p.Add<YScrollBar>("It", YDirection::Horizontal); }},
    {"Zoomer", [](YControl& p) -> YControl& { return p.Add<YZoomer>("It", YDirection::Horizontal, 0, 1); }},
    {"Viewer", [](YControl& p) -> YControl& { return p.Add<YViewer>("It", "Text"); }},
    {"Collapsable",
     [](YControl& p) -> YControl& { return p.Add<YCollapsableContainer>("It", YSide::Top, YDirection::Vertical); }},
    {"FittedTabs", [](YControl& p) -> YControl& { return MakeTabs(p, true); }},
    {"ScrollingTabs", [](YControl& p) -> YControl& { return MakeTabs(p, false); }},
    {"Splitter", MakeSplitter},
};

class EveryControl : public WindowTest, public testing::WithParamInterface<Kind> {
public:
    // Can be called repeatedly within one test: it starts from a new window each time and points
    // the two weak references at the new controls.
    void Build() {
        NewWindow();
        panel = &Place(window->Add<YPanel>("Panel", true));
        control = &GetParam().make(*panel);
        control->layout_ratio = {100, 100};
        panel->SetClientControl(control);
        Open(*window);
        Wait(500);
    }

    // A single event of a hasty user, mostly aimed at the control or at the window that it has opened.
    void Fidget() {
        // Once the window is gone, both sides of the comparison are null and the weak control
        // yields null as well, which is why the moves below check aim.
        const YControl* aim = TopWindow() == window.get() ? control.Get() : TopWindow();
        // The left button is listed twice and so comes up half of the time.
        const YKeyFlags button =
            Any<YKeyFlags>({YKeyFlag::LeftButton, YKeyFlag::LeftButton, YKeyFlag::RightButton, YKeyFlag::MiddleButton});
        // Of eight outcomes two move the mouse, three toggle a button, and a key, a change of
        // modifiers and a wait have one each.
        switch (random() % 8) {
            case 0:
            case 1:
                if (aim) MoveTo(At(*aim, {Below(aim->GetSize().width), Below(aim->GetSize().height)}));
                return;
            case 2:
            case 3:
            // The XOR flips the button's bit, and the bit's new state decides the event. From held
            // = 0 the first left pick sets it and presses, the next clears it and releases, so
            // presses and releases stay paired.
            case 4: return (held ^= button) & button ? Press(button) : Release(button);
            case 5:
                return Key(
                    Any<int32_t>({YKey::Return, YKey::Escape, YKey::Right, YKey::Down, YKey::Home, YKey::Tab, '7'}));
            case 6: return Hold(Any<YKeyFlags>({0, 0, YKeyFlag::Ctrl, YKeyFlag::Shift}));
            default: return Wait(Any({25, 250, 500}));
        }
    }
    // Releases just the buttons whose bits are still set, then clears the modifiers. Without this
    // the next Build would start with bits in held that toggle the wrong way.
    void LetGo() {
        for (const YKeyFlags button : {YKeyFlag::LeftButton, YKeyFlag::RightButton, YKeyFlag::MiddleButton}) {
            if (held & button) Release(button);
        }
        Hold(held = 0);
        Tick(2);
    }

    // The victim is looked up when the function runs, not when it is made. A second call after the
    // destruction therefore deletes null or resets an empty pointer, which does nothing.
    std::function<void()> Destroyer(int victim) {
        return [this, victim] {
            if (victim == 0) delete control.Get();
            if (victim == 1) delete panel.Get();
            if (victim == 2) window.reset();
        };
    }

    YWeak<YControl> panel, control;

private:
    // A limit of 10 gives 0 to 9. Limits below 1 count as 1 and give 0, so a control without any
    // size causes no division by zero.
    int Below(int limit) { return static_cast<int>(random() % std::max(limit, 1)); }
    template <typename T>
    T Any(std::initializer_list<T> choices) {
        return choices.begin()[random() % choices.size()];
    }

    // The fixed seed repeats the same gestures in each run, so a failure can be reproduced. The
    // sequence goes on across the Builds of one test.
    std::minstd_rand random{1};
    YKeyFlags held = 0;
};

TEST_P(EveryControl, MayBeDestroyedByEachOfItsHandlers) {
    for (int victim = 0; victim < 3; ++victim) {
        for (int event = 0; event < 4; ++event) {
            Build();
            const auto destroy = Destroyer(victim);
            if (event == 0) control->OnNotify.AddHandler(*this, destroy);
            if (event == 1) control->OnAuxiliaryNotify.AddHandler(*this, destroy);
            if (event == 2) control->OnClick.AddHandler(*this, destroy);
            if (auto* button = dynamic_cast<YButton*>(control.Get())) button->OnButtonClick.AddHandler(*this, destroy);
            if (event == 3) control->OnDoubleClick.AddHandler(*this, destroy);
            YXMLItem state;
            window->SaveState(state);
            window->LoadState(state);
            // Ends early once the control has been destroyed, and after 150 events if the handler
            // was never reached.
            for (int i = 0; i < 150 && control; ++i) Fidget();
            LetGo();
        }
    }
}

// Here the destruction comes from a posted call and not from a handler of the control. Rounds 0, 1
// and 2 take the control, the panel and the window, and so on in turn; the gestures before it grow
// from 5 to 34 events.
TEST_P(EveryControl, MayBeDestroyedByATickDuringAnyGestureOrMenu) {
    for (int round = 0; round < 30; ++round) {
        Build();
        for (int i = 0; i < 5 + round; ++i) Fidget();
        YGuiThread::Post(Destroyer(round % 3));
        Tick();
        // Whatever the gesture had opened must be gone along with its owner. With the window as
        // victim, both sides are null.
        EXPECT_EQ(TopWindow(), window.get());
        EXPECT_EQ(desktop.grab, nullptr);
        // What is left has to cope with further input, even with a button still held from before.
        for (int i = 0; i < 5; ++i) Fidget();
        LetGo();
    }
}

TEST_P(EveryControl, InvalidatesAllThatItChangesAndRestoresItsState) {
    Build();
    for (int round = 0; round < 10; ++round) {
        for (int i = 0; i < 30; ++i) Fidget();
        ASSERT_TRUE(IsFullyPainted(*window)) << round;
    }
    LetGo();
    // The state goes through a fresh control: saved from the used one, loaded into a new one and
    // saved again. The attributes of the control's own item are compared, not those of nested
    // items.
    YXMLItem saved, saved_again;
    control->SaveState(saved);
    Build();
    control->LoadState(saved);
    control->SaveState(saved_again);
    for (const YAttribute& attribute : saved.Attributes())
        EXPECT_EQ(saved_again.GetAttribute(attribute.name), attribute.value);
}

INSTANTIATE_TEST_SUITE_P(All, EveryControl, testing::ValuesIn(kKinds),
                         [](const auto& info) { return info.param.name; });

}  // namespace
