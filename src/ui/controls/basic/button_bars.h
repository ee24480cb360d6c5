#pragma once

#include "ui/gui/content.h"

class YButton;
class YControl;
class YLayout;

// The rows of buttons that end a dialog, along its bottom. The dialog owns them; the records only point to them.

struct YOkCancelButtonBar {
    explicit YOkCancelButtonBar(YControl& dialog, bool with_cancel = true);

    // Cancel runs this before it ends the dialog, which may be destroyed before any posted click is heard.
    void UndoOnCancel(std::function<void()> undo) const;

    YLayout& layout;
    YButton& ok;  // the default button
    YButton* cancel = nullptr;
};

struct YCloseButtonBar {
    explicit YCloseButtonBar(YControl& dialog);

    YLayout& layout;
    YButton& close;  // the default button
};

// With icons alone. OK is the default button.
void AddOkCancelButtons(YControl& dialog);

YButton& AddDialogButton(YControl& dialog, YLayout& row, const YString& id, YContent content, YModalValue answer);
