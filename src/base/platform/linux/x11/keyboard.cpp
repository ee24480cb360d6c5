/*
 * Looks up key codes and text with libxkbcommon. The constructor merely asks for XKB's events;
 * Translate loads the keymap when state_ is null, sets the state to the modifiers of the event and
 * then calls KeyCodeOf and, for a press, TextOf. Notice drops state_ at a change of layout, so
 * that the next key loads it anew. compose_ outlives this and remembers a dead key from one press
 * to the next, so presses must be translated once each and in order. Without XKB, Translate
 * returns before it fills in anything.
 */
#include "base/platform/linux/x11/keyboard.h"

#include <xkbcommon/xkbcommon-compose.h>
#include <xkbcommon/xkbcommon-x11.h>

#include <bit>

// The header uses this keyword as the name of a field.
#ifdef __clang__
#pragma clang diagnostic ignored "-Wkeyword-macro"
#endif
#define explicit explicit_
#include <xcb/xkb.h>
#undef explicit

namespace X11 {

namespace {

// Keysyms from `first` to `last` have the codes from `code` on.
struct KeyRange {
    xkb_keysym_t first;
    int32_t code;
    xkb_keysym_t last = first;
};

// A range needs YKey codes that follow each other just as the keysyms do: from XKB_KEY_Home to
// XKB_KEY_Down these are Home, Left, Up, Right, Down. Small and capital letters share the
// capital's code.
constexpr KeyRange kKeys[] = {
    {XKB_KEY_a, 'A', XKB_KEY_z},
    {XKB_KEY_A, 'A', XKB_KEY_Z},
    {XKB_KEY_0, '0', XKB_KEY_9},
    {XKB_KEY_F1, YKey::F1, XKB_KEY_F24},
    {XKB_KEY_BackSpace, YKey::Backspace},
    {XKB_KEY_Tab, YKey::Tab},
    {XKB_KEY_Clear, YKey::Clear},
    {XKB_KEY_Return, YKey::Return},
    {XKB_KEY_Shift_L, YKey::Shift},
    {XKB_KEY_Shift_R, YKey::Shift},
    {XKB_KEY_Control_L, YKey::Control},
    {XKB_KEY_Control_R, YKey::Control},
    {XKB_KEY_Alt_L, YKey::Alt},
    {XKB_KEY_Alt_R, YKey::Alt},
    {XKB_KEY_Pause, YKey::Pause},
    {XKB_KEY_Caps_Lock, YKey::CapsLock},
    {XKB_KEY_Escape, YKey::Escape},
    {XKB_KEY_space, YKey::Space},
    {XKB_KEY_Page_Up, YKey::PageUp, XKB_KEY_End},
    {XKB_KEY_Home, YKey::Home, XKB_KEY_Down},
    {XKB_KEY_Select, YKey::Select},
    {XKB_KEY_Execute, YKey::Execute},
    {XKB_KEY_Print, YKey::PrintScreen},
    {XKB_KEY_Insert, YKey::Insert},
    {XKB_KEY_Delete, YKey::Delete},
    {XKB_KEY_Help, YKey::Help},
    {XKB_KEY_Super_L, YKey::LeftSystem, XKB_KEY_Super_R},
    {XKB_KEY_Menu, YKey::Menu},
    {XKB_KEY_Num_Lock, YKey::NumLock},
    {XKB_KEY_Scroll_Lock, YKey::ScrollLock},
    {XKB_KEY_KP_0, YKey::Numpad0, XKB_KEY_KP_9},
    {XKB_KEY_KP_Multiply, YKey::Multiply, XKB_KEY_KP_Divide},
    {XKB_KEY_KP_Enter, YKey::Return},
    {XKB_KEY_KP_Home, YKey::Home, XKB_KEY_KP_Down},
    {XKB_KEY_KP_Page_Up, YKey::PageUp, XKB_KEY_KP_End},
    {XKB_KEY_KP_Begin, YKey::Clear},
    {XKB_KEY_KP_Insert, YKey::Insert, XKB_KEY_KP_Delete},
    {XKB_KEY_semicolon, YKey::Semicolon},
    {XKB_KEY_equal, YKey::Plus},
    {XKB_KEY_plus, YKey::Plus},
    {XKB_KEY_comma, YKey::Comma, XKB_KEY_slash},
    {XKB_KEY_grave, YKey::Grave},
    {XKB_KEY_bracketleft, YKey::LeftBracket, XKB_KEY_bracketright},
    {XKB_KEY_apostrophe, YKey::Apostrophe},
    {XKB_KEY_less, YKey::Less},
};

int32_t CodeOfKeysym(xkb_keysym_t keysym) {
    for (const KeyRange& range : kKeys) {
        if (keysym >= range.first && keysym <= range.last) {
            // c is two after a, so it gets 'A' + 2, which is 'C'.
            return range.code + static_cast<int32_t>(keysym - range.first);
        }
    }
    // Means no code; KeyCodeOf then looks into the other layouts.
    return 0;
}

const char* UsersLocale() {
    // The C library's own order of precedence, in which an empty variable counts as unset.
    for (const char* name : {"LC_ALL", "LC_CTYPE", "LANG"}) {
        if (const char* value = std::getenv(name); value && *value) return value;
    }
    return "C";
}

// Of valid UTF-8.
std::u32string Decode(std::string_view bytes) {
    std::u32string text;
    for (const char c : bytes) {
        const auto byte = static_cast<uint8_t>(c);
        // None: a character of its own. One: the byte continues a character. More: the length of the one that it begins.
        const int leading_ones = std::countl_one(byte);
        // In hex, é is C3 A9. C3 has two leading ones and keeps 3 under the mask 1F; A9 has one
        // and keeps 29 under 3F. Shifted by six bits the 3 becomes C0, and C0 | 29 is E9, the code
        // of é.
        const auto bits = static_cast<char32_t>(byte & (0x7F >> leading_ones));
        if (leading_ones == 1 && !text.empty()) {
            text.back() = text.back() << 6 | bits;
        } else {
            text += bits;
        }
    }
    return text;
}

}  // namespace

Keyboard::Keyboard(const Connection& x)
    : x_(x),
      context_(xkb_context_new(XKB_CONTEXT_NO_DEFAULT_INCLUDES), xkb_context_unref),
      keymap_(nullptr, xkb_keymap_unref),
      state_(nullptr, xkb_state_unref),
      compose_(nullptr, xkb_compose_state_unref) {
    if (!context_ ||
        !xkb_x11_setup_xkb_extension(x_, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
                                     XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, &xkb_event_, nullptr)) {
        // Set when just the context is missing, too: LoadKeymap then gives up before it would use
        // it.
        xkb_event_ = 0;
        return;
    }
    xkb_context_set_log_level(context_.get(), XKB_LOG_LEVEL_CRITICAL);
    constexpr uint16_t kChanges = XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
    constexpr uint16_t kAllOfTheMap = 0xFF;
    xcb_xkb_select_events(x_, XCB_XKB_ID_USE_CORE_KBD, kChanges, 0, kChanges, kAllOfTheMap, kAllOfTheMap, nullptr);
    constexpr uint32_t kRepeat = XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT;  // a held key only goes down
    // Otherwise each repetition would come as a release and a press.
    xcb_discard_reply(x_, xcb_xkb_per_client_flags(x_, XCB_XKB_ID_USE_CORE_KBD, kRepeat, kRepeat, 0, 0, 0).sequence);
}

void Keyboard::Notice(const xcb_generic_event_t& event) {
    // XKB has one event number for the whole extension, of which the constructor selects just the
    // changes of keyboard and map.
    if (xkb_event_ != 0 && event.response_type == xkb_event_) state_.reset();
}

bool Keyboard::LoadKeymap() {
    if (xkb_event_ == 0) return false;
    const int32_t device = xkb_x11_get_core_keyboard_device_id(x_);
    if (device < 0) return false;
    keymap_.reset(xkb_x11_keymap_new_from_device(context_.get(), x_, device, XKB_KEYMAP_COMPILE_NO_FLAGS));
    // If the server gives no keymap, state_ stays null: this key goes without a code, and the next
    // one tries again.
    if (keymap_) state_.reset(xkb_state_new(keymap_.get()));
    if (!compose_) LoadComposeTable();
    return state_ != nullptr;
}

void Keyboard::LoadComposeTable() {
    // The second is for locales without a table of their own.
    for (const char* locale : {UsersLocale(), "en_US.UTF-8"}) {
        const Owned<xkb_compose_table> table(
            xkb_compose_table_new_from_locale(context_.get(), locale, XKB_COMPOSE_COMPILE_NO_FLAGS),
            xkb_compose_table_unref);
        // The compose state holds its own reference, so the table may go at the end of the scope.
        if (table) return compose_.reset(xkb_compose_state_new(table.get(), XKB_COMPOSE_STATE_NO_FLAGS));
    }
}

void Keyboard::Translate(YDisplayEvent& key) {
    if (!state_ && !LoadKeymap()) return;
    // The low eight bits are the modifiers, bits 13 and 14 the layout: a state of 0x2004 is
    // Control in layout 1. The server has already worked out what is latched or locked, so the
    // modifiers all go in as held.
    xkb_state_update_mask(state_.get(), key.scan_state & 0xFF, 0, 0, 0, 0, key.scan_state >> 13 & 3);
    key.key_code = KeyCodeOf(key.scan_code);
    // A release would feed the compose state a second time.
    if (key.kind == YDisplayEvent::Kind::KeyDown) key.text = TextOf(key.scan_code);
}

// A key has its code whatever is held, but for the number pad. One without a code in the present layout takes that
// of the first layout in which it has one, so that Ctrl+C copies in Greek too.
int32_t Keyboard::KeyCodeOf(uint32_t scan_code) const {
    const xkb_keysym_t typed = xkb_state_key_get_one_sym(state_.get(), scan_code);
    // Num Lock decides between XKB_KEY_KP_7 and XKB_KEY_KP_Home, so the pad needs the keysym that
    // the modifiers lead to.
    if (typed >= XKB_KEY_KP_Space && typed <= XKB_KEY_KP_9) return CodeOfKeysym(typed);

    const auto code_in = [&](xkb_layout_index_t layout, xkb_level_index_t level) {
        const xkb_keysym_t* keysyms = nullptr;
        const int count = xkb_keymap_key_get_syms_by_level(keymap_.get(), scan_code, layout, level, &keysyms);
        return count > 0 ? CodeOfKeysym(keysyms[0]) : 0;
    };
    const xkb_layout_index_t present = xkb_state_key_get_layout(state_.get(), scan_code);
    // The French key has & on level 0 and 1 on level 1, so the digit is taken from there. On a US
    // key level 1 is an exclamation mark, which has no code, and level 0 gives the 1.
    if (const int32_t digit = code_in(present, 1); digit >= '0' && digit <= '9') return digit;  // as in France
    int32_t code = code_in(present, 0);
    for (xkb_layout_index_t layout = 0; code == 0 && layout < xkb_keymap_num_layouts(keymap_.get()); ++layout) {
        code = code_in(layout, 0);
    }
    return code;
}

std::u32string Keyboard::TextOf(uint32_t scan_code) {
    const xkb_keysym_t keysym = xkb_state_key_get_one_sym(state_.get(), scan_code);
    // The feed ignores Shift and other modifiers, so they can be pressed between a dead key and
    // its letter.
    if (compose_ && xkb_compose_state_feed(compose_.get(), keysym) == XKB_COMPOSE_FEED_ACCEPTED) {
        const xkb_compose_status status = xkb_compose_state_get_status(compose_.get());
        if (status == XKB_COMPOSE_COMPOSED) {
            char bytes[64] = {};
            xkb_compose_state_get_utf8(compose_.get(), bytes, sizeof bytes);
            return Decode(bytes);
        }
        // A dead key types nothing, nor does a key that breaks off its sequence. With a dead acute
        // and then e, the first press returns here and the second above, with é.
        if (status != XKB_COMPOSE_NOTHING) return {};
    }
    constexpr char32_t kDelete = 127;
    const char32_t character = xkb_state_key_get_utf32(state_.get(), scan_code);
    // 0 stands for keys without a character, such as the arrows. The Delete key would give 127.
    return character == 0 || character == kDelete ? std::u32string() : std::u32string(1, character);
}

}  // namespace X11
