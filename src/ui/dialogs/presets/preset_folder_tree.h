#pragma once

#include "ui/controls/rows/tree_control.h"

// The folders of a presets document, sorted by name and without the randomizer's. Its rows point into the document.
class YPresetFolderTree : public YTreeControl {
public:
    using YTreeControl::YTreeControl;

    void FillTree(YXMLItem& root);  // all open, and the root selected
    // With a later reading of the same file, while the earlier one still lives. What is selected, closed and scrolled
    // stays so, as far as it is still there.
    void Follow(YXMLItem& root);

    const YXMLItem& SelectedFolder();
    bool SelectFolder(const YXMLItem& folder);  // and scrolls to it, without an event. False when it has no row
};
