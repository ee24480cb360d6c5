#pragma once

#include <string>
#include <vector>

#include "ui/gui/names.h"

// A plug-in whose editor is one coloured pad that uses all that a window system offers. The wheel changes its colour
// and its parameter; a double click opens a dialog with another pad, the right button a menu with one, the middle
// button a progress window. A drag puts the pointer back after each move. It takes all characters but the space.

// What all pads have seen. The GUI thread's.
struct Probe {
    static constexpr uint32_t kColors[] = {0x2060C0, 0xC06020};

    int color = 0;
    int presses = 0, focus_losses = 0, dragged = 0, key_ups = 0, updates = 0, builds = 0, paints = 0;
    int open_runs = 0;
    std::vector<YModalValue> answers;
    std::vector<int32_t> keys;
    std::u16string typed;
    std::vector<std::string> dropped;
};
extern Probe probe;
