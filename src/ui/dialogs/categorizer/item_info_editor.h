#pragma once

#include "base/streams/files/category_cache.h"
#include "ui/controls/basic/panel.h"

class YEdit;

// Four edits for what the user writes about a preset. Typing changes the editor's own record, or an owner's that
// outlives it.
class YCategorizerItemInfoEditor : public YContainer {
public:
    explicit YCategorizerItemInfoEditor(YControl* parent, const YString& id = {});

    void SetItemInfo(YCategorizerItemInfo* record);       // null: back to its own
    void SetItemInfo(const YCategorizerItemInfo& value);  // into the record in use

private:
    struct Field {
        YEdit* edit;
        YString YCategorizerItemInfo::*text;
    };

    void AddField(YEdit& edit, YString YCategorizerItemInfo::*text);
    void ShowItemInfo();
    void OnTextChanged();

    YCategorizerItemInfo own_;
    YCategorizerItemInfo* info_ = &own_;
    std::vector<Field> fields_;
};
