/*
 * Puts a directory tree into a modal window, and offers the same choice through an edit field that
 * holds a path. A click on the field's button opens the window at the folder in the field, and
 * only OK carries the selection back. The field's own text changes and a finished choice both
 * reach the listeners of the panel.
 */
#include "ui/dialogs/files/directory_dialog.h"

#include "base/core/path.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/text/edit.h"
#include "ui/dialogs/files/directory_tree.h"
#include "ui/gui/layout/stack_layouts.h"

YDirectoryDialog::YDirectoryDialog(const YString& name, const YString& title, const YString& root_path)
    : YWindow(nullptr, "Directory_" + name, title),
      tree(Add<YDirectoryTreeControl>("tree", root_path)),
      custom(Add<YPanel>("custom")) {
    SetHelp(YTranslate("<name>Folder selection window</name> asks for a folder. Select one in the tree, or create a "
                       "new one with the buttons below it."));
    tree.minimal_client_size = {300, 300};
    tree.CreateButtons();
    SetClientControl(&tree);
    YOkCancelButtonBar{*this};
    AddLayout<YLayoutBottom>().Add(custom);
}

YString YDirectoryDialog::GetSelectedPath() const { return tree.GetSelectedPath(); }

YDirectoryEdit::YDirectoryEdit(YControl* parent, const YString& id, const YString& root_path)
    : YPanel(parent, id), edit(Add<YEdit>("path", YString(), true)), root_path_(YFile::GetAbsolutePath(root_path)) {
    SetClientControl(&edit);
    edit.OnNotify.AddHandler<&YControl::RaiseNotify>(*this);

    YButton& select = AddLayout<YLayoutRight>().Add(Add<YButton>("select", YLineOfText("...")));
    select.layout_ratio.width = 0;
    select.usage =
        YTranslate("<name>Browse button</name> lets you choose the folder in a tree instead of typing its path.");
    select.OnButtonClick.AddHandler<&YDirectoryEdit::OnSelectClick>(*this);
}

void YDirectoryEdit::OnSelectClick() {
    // The modal dialog runs a message loop in which this control may be destroyed, so its members
    // are off limits afterwards until `alive` has been checked.
    const YWeak alive(this);
    YDirectoryDialog dialog(GetID(), YTranslate("Select path"), root_path_);
    dialog.tree.flags.enable_save_state = false;  // it starts at the edit's folder
    if (!edit.GetText().IsEmpty()) dialog.tree.SelectAbsolutePath(edit.GetText());
    if (dialog.ShowModal(this) != YModalValue::Ok || !alive) return;
    // The dialog gives a whole path, the field keeps it from the root: under "/data", "/data/a/b"
    // becomes "a/b".
    edit.SetText(YFile::GetRelativePath(dialog.GetSelectedPath(), root_path_));
    PostNotify();
}

void YDirectoryEdit::LoadState(YXMLItem& state) {
    // Loading may run handlers that destroy this panel, so it notifies only if it is still there.
    const YWeak alive(this);
    YPanel::LoadState(state);
    if (alive) OnAuxiliaryNotify.Raise({.sender = this});
}
