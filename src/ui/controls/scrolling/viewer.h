#pragma once

#include "ui/controls/basic/button_bars.h"
#include "ui/controls/scrolling/scroller.h"
#include "ui/gui/content.h"

// A long text in a scroller. It starts out shaped like the screen, and at most half as wide and as high.
class YViewer : public YScroller {
public:
    YViewer(YControl* parent, const YString& id, const YContent& content);
};

// A viewer above an OK button.
class YViewerWindow : public YWindow {
public:
    YViewerWindow(YControl* owner, const YString& id, const YContent& content, const YString& title = {});

    YViewer& viewer;
    YOkCancelButtonBar buttons;
};
