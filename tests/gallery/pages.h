#pragma once

#include <span>

#include "ui/gui/control/control.h"

// Every kind of control there is, by pages. The program `gallery` shows them, and the tests beside it work them.

struct Exhibit {
    const char* name;
    YControl& (*make)(YControl& parent, const YString& text);  // the text goes wherever the control shows one
};

struct Page {
    const char* name;
    std::span<const Exhibit> exhibits;
};

std::span<const Page> GalleryPages();
