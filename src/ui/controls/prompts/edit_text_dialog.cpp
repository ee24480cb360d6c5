/*
 * Asks for one or two texts and hands them back in one of two ways. The constructor builds the
 * window: prompt, editors, on-screen keyboard and buttons, with the arrangement left to one method
 * for a single line and another for the taller kinds. A modal caller goes through Ask, which
 * copies the text out only after OK. A modeless caller goes through ShowFor, which ties the
 * handler to OnTextEntered; OnClosed raises that event after OK.
 */
#include "ui/controls/prompts/edit_text_dialog.h"

#include "ui/controls/basic/button.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/text/keyboard_control.h"
#include "ui/gui/layout/stack_layouts.h"
#include "ui/gui/windows.h"

namespace {

constexpr YSize kEditorBorder{5, 5};
constexpr YSize kNameSize{20, 20}, kMultiLineSize{200, 200};

// Decides where the prompt goes. Plain text can be the editor's caption; mark-up, an object, an
// image or a paint callback needs a control of its own.
bool IsPlainText(const YContent& content) {
    const YContentData& data = content.Data();
    return !data.markup && !data.object && !data.paint_callback && std::holds_alternative<std::monostate>(data.image);
}

template <typename Edit>
YEdit& AddEditor(YControl& dialog, const YString& text, const YCharFilter& filter, YSize least = {}) {
    YEdit& editor = dialog.Add<Edit>("Editor", text);
    // The editor is given the filter's address, so pass a filter that outlives the dialog, as
    // AllFilter does, and not a temporary.
    editor.SetFilter(&filter);
    editor.layout_border = kEditorBorder;
    editor.minimal_client_size = least;
    return editor;
}

}  // namespace

YEditTextDialog::YEditTextDialog(YControl* parent, const YContent& prompt, const YString& text, const YString& title,
                                 const YCharFilter& filter, Kind kind)
    : YPromptWindow(parent, kind == Kind::SingleLine ? YString("EditDialog") : YString("EditDialogMultiLine"), title) {
    flags.auto_detect_minimal_size = true;  // its keyboard unfolds
    flags.save_sub_control_state = false;
    if (kind != Kind::SingleLine) flags.close_on_deactivate = false;  // a longer text would be lost
    flags.save_window_size = kind != Kind::SingleLine;  // it always fits its content, also after a larger zoom
    SetHelp(YTranslate("<name>Input window</name> asks for a text or a value. Type it, or click the keys on the screen "
                       "if your host keeps the keyboard to itself."));
    if (title.IsEmpty()) SetCaptionType(YCaptionType::None);
    // The bottom layouts are added in order: the buttons first, then for a single line the
    // keyboard and the editor. Changing the order of the calls rearranges the window.
    YLayout& buttons = AddLayout<YLayoutBottom>();

    // Null for a plain prompt. The methods that add the editors get it either way.
    YControl* info = IsPlainText(prompt) ? nullptr : &Add<YStatic>("Info", prompt);
    if (info) info->layout_border = {5, 10};
    if (kind == Kind::SingleLine) {
        AddSingleLineEditor(info, text, filter);
    } else {
        AddStackedEditors(info, text, filter, kind);
    }
    // Has to follow the calls above, since they set editor_.
    if (!info && !prompt.IsEmpty()) editor_->SetCaption(prompt.GetText(), YCaptionType::Small);
    // Typing then replaces the suggested text at once.
    editor_->SelectAll();

    AddDialogButton(*this, buttons, "Ok", YStdIcon::Ok, YModalValue::Ok).SetDefault();
    AddDialogButton(*this, buttons, "Cancel", YStdIcon::Cancel, YModalValue::Cancel);
    editor_->SetFocus();
}

void YEditTextDialog::AddSingleLineEditor(YControl* info, const YString& text, const YCharFilter& filter) {
    SetClientControl(info);
    editor_ = &AddEditor<YEdit>(*this, text, filter);
    AddLayout<YLayoutBottom>().Add(editor_->CreateKeyboard(*this));
    AddLayout<YLayoutBottom>().Add(*editor_);
}

void YEditTextDialog::AddStackedEditors(YControl* info, const YString& text, const YCharFilter& filter, Kind kind) {
    YLayout& column = AddLayout<YLayoutVertical>();
    // Ratio 0 keeps the prompt at its own height, like the name and the keyboard below. The
    // multi-line editor takes the height that is left when the window is enlarged.
    if (info) column.Add(*info).layout_ratio.height = 0;
    if (kind == Kind::MultiLine) {
        editor_ = &column.Add(AddEditor<YMultiLineEdit>(*this, text, filter, kMultiLineSize));
    } else {
        editor_ = &column.Add(AddEditor<YEdit>(*this, text, filter, kNameSize));
        editor_->layout_ratio.height = 0;
        // Starts empty; EditNameAndInfo fills it before the dialog is shown. In the other kinds
        // information_editor_ stays null.
        information_editor_ = &column.Add(AddEditor<YMultiLineEdit>(*this, {}, filter, kMultiLineSize));
    }
    column.Add(editor_->CreateKeyboard(*this)).layout_ratio.height = 0;
}

// --- modal ---

bool YEditTextDialog::Ask(YString& text) {
    // Lasts until the return, so it covers the whole time that the dialog waits for the user.
    const YOverrideCursor no_busy_cursor({});
    if (ShowModal() != YModalValue::Ok) return false;
    // The window has closed by now, but the dialog object and its editor still exist.
    text = editor_->GetText();
    return true;
}

bool YEditTextDialog::EditText(const YContent& prompt, YString& text, YControl* parent, const YString& title) {
    // The temporary dialog lives until the end of this statement, so Ask can still read the
    // editor.
    return YEditTextDialog(parent, prompt, text, title).Ask(text);
}

bool YEditTextDialog::EditNameAndInfo(const YContent& prompt, YString& name, const YString& information_label,
                                      YString& information, YControl* parent, const YString& title) {
    YEditTextDialog dialog(parent, prompt, name, title, YCharFilter::AllFilter, Kind::NameAndInformation);
    dialog.information_editor_->SetCaption(information_label, YCaptionType::Small);
    dialog.information_editor_->SetText(information);
    // The name is replaced inside Ask and the information just after it, so a cancelled dialog
    // changes neither.
    if (!dialog.Ask(name)) return false;
    information = dialog.information_editor_->GetText();
    return true;
}

// --- modeless ---

void YEditTextDialog::ShowModeless(YControl* owner) {
    // Unlike in Ask, this ends as soon as the window is shown and not when it is closed.
    const YOverrideCursor no_busy_cursor({});
    YPromptWindow::ShowModeless(owner);
}

void YEditTextDialog::OnClosed() {
    YPromptWindow::OnClosed();
    // Any other result raises nothing, so a handler isn't told of a cancellation. The event comes
    // last, after the base class has dealt with the closing, and no member is used after it.
    if (GetModalValue() == YModalValue::Ok) OnTextEntered.Raise({.sender = this, .text = editor_->GetText()});
}

void YEditTextDialog::ShowFor(YEventTarget& target, Handler handler) {
    // Attached before the window is shown, so that no answer can come too early. The lambda keeps
    // its own copy of the handler, because the parameter is gone when the user answers.
    OnTextEntered.AddHandler(target, [handler](const YOnStringParams& entered) { handler(entered.text); });
    ShowModeless();
}

std::unique_ptr<YEditTextDialog> YEditTextDialog::EditTextModeless(const YContent& prompt, const YString& text,
                                                                   YEventTarget& target, Handler handler,
                                                                   YControl* parent, const YString& title,
                                                                   const YCharFilter& filter) {
    // The parent and the target are separate: the first is for the window, the second receives the
    // text. The caller owns the dialog, and dropping the returned pointer destroys it while it is
    // still open.
    auto dialog = std::make_unique<YEditTextDialog>(parent, prompt, text, title, filter);
    dialog->ShowFor(target, std::move(handler));
    return dialog;
}

std::unique_ptr<YEditTextDialog> YEditTextDialog::EditMultiLineTextModeless(const YContent& prompt, const YString& text,
                                                                            YEventTarget& target, Handler handler,
                                                                            const YString& title) {
    // There is no parent to pass here. The filter is spelled out only because the kind comes after
    // it.
    auto dialog =
        std::make_unique<YEditTextDialog>(nullptr, prompt, text, title, YCharFilter::AllFilter, Kind::MultiLine);
    dialog->ShowFor(target, std::move(handler));
    return dialog;
}
