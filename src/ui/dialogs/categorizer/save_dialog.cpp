/*
 * Extends the file dialog with the category buttons and the description editor in one row, each
 * working directly on the caller's records.
 */
#include "ui/dialogs/categorizer/save_dialog.h"

#include "ui/dialogs/categorizer/item_info_editor.h"
#include "ui/dialogs/categorizer/state_editor.h"
#include "ui/gui/layout/layouts.h"

YCategorizerSaveDialog::YCategorizerSaveDialog(const YString& name, const YString& title, YCategoryCache* set,
                                               YCategoryCache::Masks* state, YCategorizerItemInfo* info)
    : YFileDialog(name, true, title, &set->filters, set->folder) {
    YControl& area = CustomArea();
    YLayout& row = area.AddLayout<YLayoutTop>();
    row.Add(area.Add<YCategorizerStateEditor>("State", set, state));
    // With a null info the editor keeps to its own record, and those texts end with the dialog.
    row.Add(area.Add<YCategorizerItemInfoEditor>("Info")).SetItemInfo(info);
}
