#pragma once

#include "base/platform/linux/x11/connection.h"

struct xkb_compose_state;
struct xkb_context;
struct xkb_keymap;
struct xkb_state;

namespace X11 {

// Turns the server's keys into key codes and text, by the server's layout and the user's table of dead keys. It uses no
// input method, since those need the process's locale.
class Keyboard {
public:
    explicit Keyboard(const Connection& x);

    void Notice(const xcb_generic_event_t& event);  // of a new layout
    void Translate(YDisplayEvent& key);             // from its scan code and state

private:
    template <typename T>
    using Owned = std::unique_ptr<T, void (*)(T*)>;

    bool LoadKeymap();
    void LoadComposeTable();
    int32_t KeyCodeOf(uint32_t scan_code) const;
    std::u32string TextOf(uint32_t scan_code);

    const Connection& x_;
    uint8_t xkb_event_ = 0;  // 0: the server has no XKB
    Owned<xkb_context> context_;
    Owned<xkb_keymap> keymap_;  // these are loaded at the first key, to keep opening quick
    Owned<xkb_state> state_;
    Owned<xkb_compose_state> compose_;
};

}  // namespace X11
