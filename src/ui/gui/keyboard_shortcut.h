#pragma once

#include "base/core/events/event.h"
#include "base/platform/keys.h"
#include "ui/graphics/geometry.h"

// When a control's shortcuts are tried: after the focused control has left the key alone, or before it sees it.
enum class YShortcutScope : uint8_t { Unhandled, Preview };

struct YOnKeyboardShortcutParams {
    YEventProcessor* processor = nullptr;
    YEventTarget* sender = nullptr;
    int32_t key_code = 0;
    YKeyFlags modifiers = 0;
    YPoint position{};  // of the mouse
    YShortcutScope scope = YShortcutScope::Unhandled;
    bool character = false;  // the code is a typed character's, not a key's
};

struct YKeyboardShortcut {
    int32_t key_code = 0;
    YKeyFlags modifiers = 0;
    bool subset_match = false;  // further modifiers may be held
    YShortcutScope scope = YShortcutScope::Unhandled;
    bool character = false;

    bool Matches(const YOnKeyboardShortcutParams& key) const {
        const YKeyFlags held = subset_match ? key.modifiers & modifiers : key.modifiers;
        return key.scope == scope && key.character == character && key.key_code == key_code && held == modifiers;
    }
};

// The keys that a control answers to while the focus is inside it. Handlers run in the next tick:
//
//     window.OnKeyboardShortcut.AddHandler(*this, [this] { Copy(); }, {'C', YKeyFlag::Ctrl});
class YOnKeyboardShortcut : public YEvent<YOnKeyboardShortcutParams, YKeyboardShortcut> {
public:
    // True when the key is somebody's shortcut. Mouse buttons that are held don't matter.
    bool Raise(YOnKeyboardShortcutParams key) {
        key.modifiers &= ~YKeyFlag::Buttons;
        return Post(key);
    }
    bool MatchesKey(int32_t key_code, YKeyFlags modifiers) const {
        return HasHandlerFor({.key_code = key_code, .modifiers = modifiers});
    }
    bool MatchesCharacter(char16_t character, YKeyFlags modifiers) const {
        return HasHandlerFor({.key_code = character, .modifiers = modifiers, .character = true});
    }
};
