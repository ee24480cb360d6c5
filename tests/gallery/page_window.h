#pragma once

#include "gallery/pages.h"

class YStatic;

// A page of the gallery: each control plain, disabled and with awkward texts, and a line that names the last event.
class PageWindow : public YWindow {
public:
    explicit PageWindow(const Page& page);

    static void UseZoom(double zoom);  // for all windows

private:
    void Watch(YControl& control, const YString& name);

    YStatic& last_event_;
};
