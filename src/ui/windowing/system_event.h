#pragma once

#include <cstdint>

#include "base/platform/keys.h"
#include "ui/graphics/geometry.h"

class YControl;

// Input, or a notification, on its way through a tree of controls. What a kind doesn't use is 0.
struct YSystemEvent {
    enum Kind : int32_t {
        LeftButtonDown,
        RightButtonDown,
        MiddleButtonDown,
        LeftButtonUp,
        RightButtonUp,
        MiddleButtonUp,
        LeftDoubleClick,
        RightDoubleClick,
        MiddleDoubleClick,
        MouseMove,
        MouseWheel,
        MouseEnter,
        MouseLeave,

        KeyDown,
        KeyUp,
        Character,

        FocusGained,  // a control became its window's focused one
        FocusLost,
        Focus,  // the window gained or lost the keyboard
        CollapsedChanged,
        Hidden,
        MenuEnded,
        Disabled,  // the control, or one of its ancestors
    };
    static constexpr int32_t kWheelNotch = 120;

    Kind kind = LeftButtonDown;
    YPoint position{};  // of the mouse, in the window
    YKeyFlags key_flags = 0;
    uint32_t time = 0;       // of a press or double click: ms; wraps around
    int32_t key_code = 0;    // a YKey, a capital or a digit
    bool repeated = false;   // KeyDown: the key is held. MouseWheel: the control has taken the notch before, too
    char16_t character = 0;  // a surrogate pair comes as two events
    int32_t wheel_delta = 0;
    bool focus_gained = false;
    YControl* control = nullptr;  // Focus, when lost: the window of ours that gets it. MenuEnded: the menu.
    uint32_t value = 0;           // MenuEnded: its modal value

    bool IsMouse() const { return kind <= MouseLeave; }
    bool IsKeyboard() const { return kind >= KeyDown && kind <= Character; }
    bool IsKey(int32_t code) const { return (kind == KeyDown || kind == KeyUp) && key_code == code; }
    bool IsNotification() const { return kind >= FocusGained; }
    bool IsWithdrawal() const { return kind == Hidden || kind == Disabled; }  // the control is out of the user's reach
    // A drag or a repeat ends here, since its release may never come. A control that has captured the mouse gets
    // MouseLeave only when it loses the capture.
    bool EndsGestures() const { return IsWithdrawal() || kind == MouseLeave || kind == FocusLost; }
    bool IsButtonDown() const { return kind <= MiddleButtonDown; }
    bool IsButtonUp() const { return kind >= LeftButtonUp && kind <= MiddleButtonUp; }
    bool IsDoubleClick() const { return kind >= LeftDoubleClick && kind <= MiddleDoubleClick; }
    int32_t Button() const { return kind % 3; }  // of a press, release or double click: 0 left, 1 right, 2 middle

    bool Ctrl() const { return key_flags & YKeyFlag::Ctrl; }
    bool Alt() const { return key_flags & YKeyFlag::Alt; }
    bool Shift() const { return key_flags & YKeyFlag::Shift; }

    // Whole notches; less than one counts as one.
    int32_t GetWheelSteps() const {
        const int32_t notches = wheel_delta / kWheelNotch;
        return notches != 0 ? notches : (wheel_delta > 0) - (wheel_delta < 0);
    }
};
