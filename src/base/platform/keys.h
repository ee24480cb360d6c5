#pragma once

#include <cstdint>

// The codes of keys. A letter's code is its capital ('A'), a digit's its character ('7').
struct YKey {
    // clang-format off
    enum : int32_t {
        Backspace = 8, Tab = 9, Clear = 12, Return = 13,
        Shift = 16, Control = 17, Alt = 18, Pause = 19, CapsLock = 20, Escape = 27, Space = 32,
        PageUp = 33, PageDown = 34, End = 35, Home = 36, Left = 37, Up = 38, Right = 39, Down = 40,
        Select = 41, Print = 42, Execute = 43, PrintScreen = 44, Insert = 45, Delete = 46, Help = 47,
        LeftSystem = 91, RightSystem = 92, Menu = 93,
        Numpad0 = 96,  // to Numpad0 + 9
        Multiply = 106, Add = 107, Separator = 108, Subtract = 109, Decimal = 110, Divide = 111,
        F1 = 112, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,  // to F1 + 23
        NumLock = 144, ScrollLock = 145,
        Semicolon = 186, Plus = 187, Comma = 188, Minus = 189, Period = 190, Slash = 191, Grave = 192,
        LeftBracket = 219, Backslash = 220, RightBracket = 221, Apostrophe = 222, Less = 226,
    };
    // clang-format on
};

// The buttons and modifiers that are held: a sum of YKeyFlag.
using YKeyFlags = uint8_t;

struct YKeyFlag {
    static constexpr YKeyFlags LeftButton = 1;
    static constexpr YKeyFlags MiddleButton = 2;
    static constexpr YKeyFlags RightButton = 4;
    static constexpr YKeyFlags Ctrl = 16;
    static constexpr YKeyFlags Alt = 32;
    static constexpr YKeyFlags Shift = 64;

    static constexpr YKeyFlags Buttons = LeftButton | MiddleButton | RightButton;
    static constexpr YKeyFlags Modifiers = Ctrl | Alt | Shift;
};
