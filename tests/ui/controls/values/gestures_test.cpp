// One table of gestures over every control that drags a value, each with every kind of value.

#include "base/values/choice.h"
#include "base/values/frequency.h"
#include "base/values/unit_values.h"
#include "ui/controls/basic/repeater_button.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/values/tracker.h"
#include "ui/controls/window_test.h"
#include "ui/gui/window_data.h"

namespace {

constexpr YEnumNameIndex kShapes("Bell", "Shelf", "Notch", "Cut", "Tilt");

template <typename Control>
YControlValue& Make(YControl& parent, std::unique_ptr<YValue> value) {
    return parent.Add<Control>("Value", std::move(value));
}

struct ControlKind {
    const char* name;
    YControlValue& (*make)(YControl&, std::unique_ptr<YValue>);
};
constexpr ControlKind kControls[] = {{"Tracker", Make<YTracker>},
                                     {"Knob", Make<YKnob>},
                                     {"Rotator", Make<YRotator>},
                                     {"ValueButton", Make<YValueButton>}};

struct ValueKind {
    const char* name;
    std::function<std::unique_ptr<YValue>()> make;
};
const ValueKind kValues[] = {
    {"Gain", [] { return std::make_unique<YValueGain>(0.0, -24, 24); }},
    {"Frequency", [] { return std::make_unique<YValueFrequency>(632.0, 20, 20000); }},
    {"Integer", [] { return std::make_unique<YValueNumber<int32_t>>(500, 0, 1000); }},
    {"List", [] { return std::make_unique<YValueEnum>(2, kShapes); }},
};

class Gestures : public WindowTest, public testing::WithParamInterface<std::tuple<ControlKind, ValueKind>> {
public:
    Gestures() {
        control.minimal_client_size.height = 30;
        Open(*window);
        Click(Grip(), YKeyFlag::MiddleButton);  // for the focus
    }
    ~Gestures() override { YWindows::TabletMode = false; }

    YPoint Grip() const { return At(control, {10, 15}); }  // on a knob's dial
    double Position() const { return control.GetValue()->GetNormalized(); }
    // Where so many steps take such a value from the start.
    double After(int steps) const {
        const auto value = std::get<ValueKind>(GetParam()).make();
        value->StepBy(steps);
        return value->GetNormalized();
    }
    bool IsTracker() const { return control.GetControlType() == YControlType::Tracker; }
    int StepsFor(int pixels, int steps_per_pixel) const {
        const bool few_items = control.GetValue()->GetItemCount() == 5 && !IsTracker();
        return few_items ? pixels / 9 : pixels * steps_per_pixel;
    }

    YControlValue& control =
        Place(std::get<ControlKind>(GetParam()).make(*window, std::get<ValueKind>(GetParam()).make()));
    const int& changes = Count(control.OnNotify);
    const double start = Position();
};

TEST_P(Gestures, KeysAndWheelStepAndTheRightButtonResets) {
    const struct {
        std::function<void()> gesture;
        double position;
    } cases[] = {
        {[&] { Key(YKey::Up); }, After(10)},     {[&] { Key(YKey::Right, YKeyFlag::Ctrl); }, After(1)},
        {[&] { Key(YKey::Left); }, After(-10)},  {[&] { Key(YKey::Down, YKeyFlag::Ctrl); }, After(-1)},
        {[&] { Key(YKey::Home); }, 0},           {[&] { Key(YKey::End); }, 1},
        {[&] { Wheel(Grip(), -1); }, After(-1)},
    };
    for (int done = 0; const auto& test : cases) {
        test.gesture();
        EXPECT_NEAR(Position(), test.position, 1e-9) << done;
        EXPECT_TRUE(IsFullyPainted(*window));
        Click(Grip(), YKeyFlag::RightButton);
        EXPECT_NEAR(Position(), start, 1e-9);
        EXPECT_EQ(changes, 2 * ++done);
    }
}

TEST_P(Gestures, ADragCountsEveryPixelAndEndsWhereItBegan) {
    for (const auto& [with_pen, tablet] : {std::pair{false, false}, {true, false}, {false, true}}) {
        pen = with_pen;
        YWindows::TabletMode = tablet;
        for (const auto& [modifiers, button] : {std::pair<YKeyFlags, YKeyFlags>{0, YKeyFlag::LeftButton},
                                                {YKeyFlag::Ctrl, YKeyFlag::LeftButton},
                                                {0, YKeyFlag::MiddleButton}}) {
            const bool coarse = !modifiers && button == YKeyFlag::LeftButton;
            if (coarse && IsTracker()) continue;
            const int pixels = control.GetValue()->GetItemCount() == 5 ? 16 : 112;
            control.SetDefaultValues();
            Hold(modifiers);
            Drag(Grip(), {0, -pixels}, button);
            Hold(0);
            EXPECT_NEAR(Position(), After(StepsFor(pixels, coarse ? 4 : 1)), 1e-9)
                << int{modifiers} << int{button} << pen;
            EXPECT_EQ(Pointer(), Grip() - (YPoint{0, tablet ? pixels : 0}));
        }
    }
}

TEST_P(Gestures, AShiftClickAndADoubleClickLetTheUserEnterAValue) {
    for (const bool with_shift : {true, false}) {
        Hold(with_shift ? YKeyFlag::Shift : 0);
        with_shift ? Click(Grip()) : DoubleClick(Grip());
        Hold(0);
        EXPECT_NE(TopWindow(), window.get()) << (with_shift ? "Shift" : "twice");
        Key(YKey::Escape);
        Tick(2);
    }
}

TEST_P(Gestures, EscapeRestoresTheStartOfAnyDrag) {
    for (const YKeyFlags button : {YKeyFlag::LeftButton, YKeyFlag::MiddleButton}) {
        control.SetNormalizedValue(button == YKeyFlag::LeftButton ? 0.75 : 0.25);
        const double before = Position();
        Wait(1000);
        MoveTo(Grip());
        Press(button);
        MoveBy({0, -20});
        EXPECT_NE(Position(), before);
        Key(YKey::Escape);
        MoveBy({1, -9});
        EXPECT_NEAR(Position(), before, 1e-9);
        Release(button);
    }
}

TEST_P(Gestures, ADoubleClickOpensThePromptWithTheValueThatWasThere) {
    MoveTo(Grip());
    for (const int trembling : {-2, 0}) {
        Press();
        MoveBy({0, trembling});
        Release();
    }
    EXPECT_NE(control.GetPopup(), nullptr);
    EXPECT_NEAR(Position(), start, 1e-9);
}

TEST_P(Gestures, ADoubleClickTakesNothingBackThatTheHostHasSetMeanwhile) {
    if (IsTracker()) return;  // whose press is a change of its own
    MoveTo(Grip());
    Press();
    Release();
    control.GetValue()->SetNormalized(0.75);
    Press();
    Release();
    EXPECT_NEAR(Position(), 0.75, 1e-3);
}

TEST_F(WindowTest, AKnobsTextOpensThePromptForOneClickAndForTwo) {
    YWindows::CloseOnDeactivate = true;
    YKnob& knob = Place(window->Add<YKnob>("Knob", std::make_unique<YValueGain>(0.0, -24, 24)));
    knob.minimal_client_size = {1500, 30};  // so that the prompt opens beside the pointer
    Open(*window);
    for (const int clicks : {1, 2}) {
        MoveTo(At(knob, {60, 15}));
        for (int i = 0; i < clicks; ++i) {
            Press();
            Release();
            Wait(100);
        }
        EXPECT_NE(TopWindow(), window.get()) << clicks;
        Key(YKey::Escape);
        Wait(1000);
    }
}

TEST_P(Gestures, NoDragOutlivesItsCapture) {
    const std::function<void()> interruptions[] = {
        [&] { window->OnCaptureLost(); },
        [&] { control.SetEnabled(false), control.SetEnabled(true); },
        [&] { control.SetVisible(false), control.SetVisible(true); },
        [&] { window->ProcessMessage({.kind = YSystemEvent::Focus}), window->WindowData().has_focus = true; },
        [&] { control.SetValue(std::get<ValueKind>(GetParam()).make()); },
    };
    for (const auto& interrupt : interruptions) {
        Wait(1000);
        MoveTo(Grip());
        Press(YKeyFlag::MiddleButton);
        EXPECT_EQ(Cursor(control), YStdCursor::Hollow);
        interrupt();
        EXPECT_NE(Cursor(control), YStdCursor::Hollow);
        MoveBy({0, -10});
        EXPECT_EQ(Pointer(), Grip() - (YPoint{0, 10}));
        EXPECT_EQ(Position(), start);
        Release(YKeyFlag::MiddleButton);
    }
}

INSTANTIATE_TEST_SUITE_P(All, Gestures, testing::Combine(testing::ValuesIn(kControls), testing::ValuesIn(kValues)),
                         [](const auto& info) {
                             return std::string(std::get<ControlKind>(info.param).name) +
                                    std::get<ValueKind>(info.param).name;
                         });

using Drags = WindowTest;

TEST_F(Drags, AHundredPixelsAreAFifthOfAKnobsGainAndWithCtrlATwentieth) {
    double gain = -24;
    YKnob& knob = Place(window->Add<YKnob>("Gain", std::make_unique<YValueGain>(&gain, -24, 24)));
    Open(*window);
    const YPoint dial = At(knob, {5, 5});
    Drag(dial, {0, -100});
    EXPECT_NEAR(gain, -24 + 48.0 / 5, 1e-9);

    gain = 0;
    Wait(1000);
    Hold(YKeyFlag::Ctrl);
    Press();
    for (int burst = 0; burst < 20; ++burst) MoveBy({burst % 3 - 1, -5});
    Release();
    EXPECT_NEAR(gain, 48.0 / 20, 1e-9);
}

TEST_F(Drags, AMouseGoesOnWhereTheWindowOrTheScreenEnds) {
    double gain = -24;
    YKnob& knob = Place(window->Add<YKnob>("Gain", std::make_unique<YValueGain>(&gain, -24, 24)));
    knob.minimal_client_size.height = 200;
    Open(*window);
    const auto move_on_screen = [&](int y) { MoveTo(YRect::Of({1920, 1080}).Clamp(Pointer() + YPoint{0, y})); };
    for (const int top : {500, 900, -50}) {
        window->SetWindowPosition({500, top});
        const YPoint start = At(knob, {5, 100});
        MoveTo(start);
        Press(YKeyFlag::MiddleButton);
        for (int i = 0; i < 300; ++i) move_on_screen(-5);
        EXPECT_NEAR(gain, -24 + 48 * 0.75, 1e-9) << top;
        for (int i = 0; i < 300; ++i) move_on_screen(5);
        EXPECT_NEAR(gain, -24, 1e-9) << top;
        Release(YKeyFlag::MiddleButton);
        EXPECT_EQ(Pointer(), start);
    }
}

TEST_F(Drags, OneLimitOfAnIntervalPushesTheOtherAndEscapeRestoresBoth) {
    double low = 20, high = 60;
    YTracker& tracker = Place(window->Add<YTracker>("Range", std::make_unique<YValueNumber<double>>(&low, 0, 100)));
    tracker.SetMaximumValue(std::make_unique<YValueNumber<double>>(&high, 0, 100));
    Open(*window);
    const auto at = [&](double percent) {
        return At(tracker,
                  {tracker.GetRectangle().left + static_cast<int>(tracker.GetRectangle().Width() * percent / 100), 5});
    };

    Click(at(50), YKeyFlag::RightButton);
    EXPECT_NEAR(high, 50, 0.5);
    Key(YKey::Up, YKeyFlag::Alt);
    EXPECT_NEAR(high, 50.5, 0.5);
    EXPECT_EQ(low, 20);

    const double high_before = high;
    MoveTo(at(30));
    Press();
    for (const double percent : {70, 90, 150}) MoveTo(at(percent));
    EXPECT_EQ(high, 100);
    EXPECT_NEAR(low, 90, 0.5);
    Key(YKey::Escape);
    Release();
    EXPECT_NEAR(low, 20, 1e-9);
    EXPECT_NEAR(high, high_before, 1e-9);
}

TEST_F(Drags, TheTextForALimitOfAnIntervalSetsThatLimit) {
    double low = 20, high = 60;
    YTracker& tracker = Place(window->Add<YTracker>("Range", std::make_unique<YValueNumber<double>>(&low, 0, 100)));
    tracker.SetMaximumValue(std::make_unique<YValueNumber<double>>(&high, 0, 100));
    Open(*window);
    for (const auto& [button, text] : {std::pair{YKeyFlag::LeftButton, "30"}, {YKeyFlag::RightButton, "70"}}) {
        Hold(YKeyFlag::Shift);
        Click(tracker, button);
        Hold(0);
        Type(YString::Widen(text));
        Key(YKey::Return);
        Tick(2);
    }
    EXPECT_EQ(std::pair(low, high), std::pair(30.0, 70.0));
}

TEST_F(Drags, NoRepeatOutlivesItsCapture) {
    YButton& button = Place(window->Add<YRepeaterButton>("More", "More"));
    const int& clicks = Count(button.OnButtonClick);
    Open(*window);
    const std::function<void()> interruptions[] = {
        [&] { window->OnCaptureLost(); },
        [&] { button.SetEnabled(false), button.SetEnabled(true); },
        [&] { button.SetVisible(false), button.SetVisible(true); },
    };
    for (int presses = 0; const auto& interrupt : interruptions) {
        MoveTo(At(button));
        Press();
        interrupt();
        Wait(1000);
        EXPECT_FALSE(button.GetDrawState().pressed);
        Release();
        EXPECT_EQ(clicks, ++presses);
    }
}

}  // namespace
