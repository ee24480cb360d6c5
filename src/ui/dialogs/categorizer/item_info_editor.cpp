/*
 * Edits the four texts of a preset's description in a record, either the editor's own or one that
 * an owner supplies. AddField pairs each edit with a member of the record. ShowItemInfo carries
 * the texts from the record to the edits, and OnTextChanged carries them back.
 */
#include "ui/dialogs/categorizer/item_info_editor.h"

#include "ui/controls/text/edit.h"
#include "ui/controls/values/labelled_controls.h"

namespace {

struct Line {
    const char *id, *label;
    YString YCategorizerItemInfo::*text;
};

constexpr Line kLines[] = {
    {"Author", "Author", &YCategorizerItemInfo::author},
    {"WWW", "WWW", &YCategorizerItemInfo::www},
    {"EMail", "E-mail", &YCategorizerItemInfo::email},
};

constexpr int kLineWidth = 150;

}  // namespace

YCategorizerItemInfoEditor::YCategorizerItemInfoEditor(YControl* parent, const YString& id) : YContainer(parent, id) {
    flags.use_parent_help = true;
    for (const Line& line : kLines) {
        YEdit& edit = Add<YEdit>(YString::Widen(line.id));
        edit.minimal_client_size.width = kLineWidth;
        AddWithLabel(*this, YTranslate(YString::Widen(line.label)), edit);
        AddField(edit, line.text);
    }
    YEdit& info = Add<YMultiLineEdit>("Info");
    SetClientControl(&info);
    AddField(info, &YCategorizerItemInfo::info);
}

void YCategorizerItemInfoEditor::AddField(YEdit& edit, YString YCategorizerItemInfo::*text) {
    edit.flags.enable_save_state = false;  // the texts are the record's
    edit.OnNotify.AddHandler<&YCategorizerItemInfoEditor::OnTextChanged>(*this);
    fields_.push_back({&edit, text});
}

void YCategorizerItemInfoEditor::SetItemInfo(YCategorizerItemInfo* record) {
    // The texts of the record left behind stay in it; none move to the new one.
    info_ = record ? record : &own_;
    ShowItemInfo();
}

void YCategorizerItemInfoEditor::SetItemInfo(const YCategorizerItemInfo& value) {
    *info_ = value;
    ShowItemInfo();
}

void YCategorizerItemInfoEditor::ShowItemInfo() {
    for (const Field& field : fields_) field.edit->SetText(info_->*field.text);
}

void YCategorizerItemInfoEditor::OnTextChanged() {
    // Whichever edit has changed, all fields are copied. An owner that alters its record directly
    // must therefore call SetItemInfo again, or the next change in one edit writes the old texts
    // of the others back.
    for (const Field& field : fields_) info_->*field.text = field.edit->GetText();
}
