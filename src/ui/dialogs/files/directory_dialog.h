#pragma once

#include "ui/controls/basic/panel.h"

class YDirectoryTreeControl;
class YEdit;

// Asks for a folder below a root; the empty root is the whole computer. Each name has a state file of its own.
class YDirectoryDialog : public YWindow {
public:
    YDirectoryDialog(const YString& name, const YString& title, const YString& root_path);

    YString GetSelectedPath() const;

    YDirectoryTreeControl& tree;
    YPanel& custom;  // above OK and Cancel, for the caller's own controls
};

// A field for a folder's path from a root, with a button that opens the dialog. OnNotify tells of every change,
// OnAuxiliaryNotify that its state was loaded.
class YDirectoryEdit : public YPanel {
public:
    YDirectoryEdit(YControl* parent, const YString& id, const YString& root_path);

    YEdit& edit;

    void LoadState(YXMLItem& state) override;

private:
    void OnSelectClick();

    YString root_path_;
};
