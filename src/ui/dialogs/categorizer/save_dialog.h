#pragma once

#include "base/streams/files/category_cache.h"
#include "ui/dialogs/files/file_dialog.h"

// Asks for the name of a preset in a set's folder, with its categories and what the user has to say about it. Both go
// into the caller's records at once, and Cancel doesn't undo that. The info may be null.
class YCategorizerSaveDialog : public YFileDialog {
public:
    YCategorizerSaveDialog(const YString& name, const YString& title, YCategoryCache* set, YCategoryCache::Masks* state,
                           YCategorizerItemInfo* info);
};
