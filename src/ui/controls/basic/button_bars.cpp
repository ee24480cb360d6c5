#include "ui/controls/basic/button_bars.h"

#include "ui/controls/basic/button.h"
#include "ui/gui/layout/stack_layouts.h"

YOkCancelButtonBar::YOkCancelButtonBar(YControl& dialog, bool with_cancel)
    : layout(dialog.AddLayout<YLayoutBottom>()), ok(layout.Add(dialog.Add<YButton>("okbutton", YStdButton::Ok))) {
    ok.SetDefault();
    if (with_cancel) cancel = &layout.Add(dialog.Add<YButton>("cancelbutton", YStdButton::Cancel));
}

void YOkCancelButtonBar::UndoOnCancel(std::function<void()> undo) const {
    cancel->modal_value = YModalValue::None;
    cancel->OnButtonClick.AddHandler(*cancel, [button = YWeak(cancel), undo = std::move(undo)] {
        undo();
        if (button) button->Window().EndModal(YModalValue::Cancel);
    });
}

YCloseButtonBar::YCloseButtonBar(YControl& dialog)
    : layout(dialog.AddLayout<YLayoutBottom>()),
      close(layout.Add(dialog.Add<YButton>("closebutton", YStdButton::Close))) {
    close.SetDefault();
}

YButton& AddDialogButton(YControl& dialog, YLayout& row, const YString& id, YContent content, YModalValue answer) {
    YButton& button = row.Add(dialog.Add<YButton>(id, std::move(content)));
    button.modal_value = answer;
    if (answer == YModalValue::Ok) button.usage = YGetUsage(YStdButton::Ok);
    if (answer == YModalValue::Cancel) button.usage = YGetUsage(YStdButton::Cancel);
    button.minimal_client_size.height = YButton::kDialogHeight;
    return button;
}

void AddOkCancelButtons(YControl& dialog) {
    YLayout& row = dialog.AddLayout<YLayoutBottom>();
    AddDialogButton(dialog, row, "buttonok", YStdIcon::Ok, YModalValue::Ok).SetDefault();
    AddDialogButton(dialog, row, "buttoncancel", YStdIcon::Cancel, YModalValue::Cancel);
}
