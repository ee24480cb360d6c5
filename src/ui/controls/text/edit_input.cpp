// How an edit answers mouse and keys, and the two windows that it opens.

#include <utility>

#include "ui/controls/basic/button.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/text/keyboard_control.h"

namespace {

enum MenuCommand { kCopy, kPaste, kCut, kClear };

// An edit takes these although only the character that follows does anything: else they would go on to the host.
// Dead keys and many letters of other languages have no code.
bool YieldsCharacter(int32_t key) {
    return key == 0 || key == YKey::Space || (key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z') ||
           (key >= YKey::Numpad0 && key <= YKey::Divide) || key >= YKey::Semicolon;
}

}  // namespace

bool YEdit::OnMessage(const YSystemEvent& event) {
    menu_.Observe(event);
    keyboard_window_.Observe(event);
    if (event.kind == YSystemEvent::FocusLost || event.IsWithdrawal()) {
        ShowCaret(false);
    } else if (HasFocus() && (event.kind == YSystemEvent::FocusGained || event.IsButtonDown() || event.IsKeyboard())) {
        ShowCaret(true);
    }

    switch (event.kind) {
        case YSystemEvent::KeyDown: return OnKeyDown(event) || YControl::OnMessage(event);
        case YSystemEvent::KeyUp: return ClaimsKeyUp(event) || YControl::OnMessage(event);
        case YSystemEvent::Character: OnCharacter(event.character); return true;
        default: return OnMouse(event) || YControl::OnMessage(event);
    }
}

bool YEdit::OnMouse(const YSystemEvent& event) {
    const YPoint point = ToControl(event.position);
    const auto pointed = [&] { return PositionFromPoint(point); };
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown: MoveCaret(pointed(), event.Shift()); return true;
        case YSystemEvent::LeftDoubleClick: {
            MoveCaret(pointed(), false);
            const YTextRange word = buffer_.WordAround(buffer_.Caret());
            SetSelection(word.begin, word.end);
            return true;
        }
        case YSystemEvent::MouseMove:
            if (!mouse.left_pressed) return false;
            // a hand that trembles after a double click keeps the word
            if (pointed() != buffer_.Caret()) MoveCaret(pointed(), true);
            if (!GetTextRect().Contains(point)) EnsureCaretVisible();
            return true;
        case YSystemEvent::RightButtonDown: return true;
        case YSystemEvent::RightButtonUp: ShowContextMenu(); return true;
        case YSystemEvent::MouseWheel: return multi_line_ && vertical_bar_.OnMessage(event);
        default: return false;
    }
}

// Doesn't scroll: a line that is pressed stays under the pointer.
void YEdit::MoveCaret(int position, bool selecting) {
    SetCursorPos(position);
    if (selecting) {
        ExtendSelectionToCaret();
    } else {
        ClearSelection();
    }
}

bool YEdit::OnKeyDown(const YSystemEvent& event) {
    if (const std::optional<int> target = CaretTarget(event)) {
        MoveCaret(*target, event.Shift());
        EnsureCaretVisible();
    } else if (event.Ctrl() && event.key_code == 'A') {
        SelectAll();
    } else if (event.Ctrl() && event.key_code == 'C') {
        CopySelection();
    } else {
        return !read_only_ && OnEditingKey(event);
    }
    return true;
}

// None for a key that doesn't move the caret.
std::optional<int> YEdit::CaretTarget(const YSystemEvent& key) {
    const int caret = buffer_.Caret(), line = GetCaretLine();
    const YTextRange selection = GetSelection();
    const bool leaves_selection = !key.Shift() && !selection.IsEmpty();
    const auto lines_away = [&](int count) -> std::optional<int> {
        if (!multi_line_) return {};
        const int target = std::clamp(line + count, 0, lines_.Count() - 1);
        return target == line ? caret : PositionInLine(target, CaretOffsetInLine());
    };
    switch (key.key_code) {
        case YKey::Left:
            if (leaves_selection) return selection.begin;
            return key.Ctrl() ? buffer_.RunStart(buffer_.Before(caret)) : buffer_.Before(caret);
        case YKey::Right:
            if (leaves_selection) return selection.end;
            return key.Ctrl() ? buffer_.RunEnd(buffer_.After(caret)) : buffer_.After(caret);
        case YKey::Home: return multi_line_ ? lines_[line].begin : 0;
        case YKey::End: return multi_line_ ? lines_[line].end : buffer_.Length();
        case YKey::Up: return lines_away(-1);
        case YKey::Down: return lines_away(1);
        case YKey::PageUp: return lines_away(-visible_lines_);
        case YKey::PageDown: return lines_away(visible_lines_);
        default: return {};
    }
}

bool YEdit::OnEditingKey(const YSystemEvent& event) {
    const auto erase_selection_or = [&](YTextRange range) {
        buffer_.Erase(GetSelection().IsEmpty() ? range : GetSelection());
        UserChangedText();
        return true;
    };
    const int caret = buffer_.Caret();
    switch (event.key_code) {
        case YKey::Backspace: return erase_selection_or({buffer_.Before(caret), caret});
        case YKey::Delete: return erase_selection_or({caret, buffer_.After(caret)});
        case YKey::Tab:
            if (event.Ctrl()) InsertChar(u'\t');
            return event.Ctrl();
        case YKey::Return:
            if (multi_line_) InsertChar(u'\n');
            return multi_line_ || OnEnter.Post({.sender = this});
        case 'V':
            if (event.Ctrl()) Paste();
            return true;
        default: return YieldsCharacter(event.key_code) && !event.Ctrl();
    }
}

bool YEdit::ClaimsKeyUp(const YSystemEvent& event) const {
    if (read_only_) return false;
    switch (event.key_code) {
        case YKey::Backspace:
        case YKey::Delete:
        case YKey::Home:
        case YKey::End:
        case YKey::Left:
        case YKey::Right: return true;
        case YKey::Up:
        case YKey::Down: return multi_line_;
        case YKey::Return: return multi_line_ || OnEnter.HasHandlerFor({});
        default: return YieldsCharacter(event.key_code);
    }
}

void YEdit::OnCharacter(char16_t character) {
    const char16_t waiting = std::exchange(high_surrogate_, YTextBuffer::IsHighSurrogate(character) ? character : 0);
    const bool second_half = YTextBuffer::IsLowSurrogate(character);
    if (high_surrogate_ != 0 || (second_half && waiting == 0)) return;

    const std::u16string typed = second_half ? std::u16string{waiting, character} : std::u16string{AsTyped(character)};
    if (!read_only_ && character >= u' ' && filter_->Accept(typed.back()) && std::ssize(typed) <= buffer_.Room()) {
        Insert(typed);
    }
}

void YEdit::ShowContextMenu() {
    const bool selected = !GetSelection().IsEmpty();
    YMenu& menu = menu_.Open<YMenu>();
    const auto add = [&](const YString& text, YStdIcon icon, MenuCommand command, bool enabled) {
        menu.AddItem(YTranslate(text), icon, command).features.enabled = enabled;
    };
    add("Copy", YStdIcon::ClipboardCopy, kCopy, selected && !IsMasked());
    add("Paste", YStdIcon::ClipboardPaste, kPaste, !read_only_);
    add("Cut", YStdIcon::Delete, kCut, !read_only_ && selected);
    add("Clear", YStdIcon::Eraser, kClear, !read_only_ && buffer_.Length() > 0);
    menu.OnCloseNotify.AddHandler(*this, [this, &menu] { RunMenuCommand(menu.ChosenId()); });
    menu.ShowModeless(this);
}

void YEdit::RunMenuCommand(int64_t command) {
    ShowCaret(HasFocus() && WindowHasFocus());
    switch (command) {
        case kCopy: return CopySelection();
        case kPaste: return Paste();
        case kCut:
            if (TryCopySelection()) Insert({});
            return;
        case kClear: buffer_.SetText({}); return UserChangedText();
    }
}

// The user types into a copy, which lies over this edit and comes back when the window closes.
void YEdit::ShowKeyboardWindow() {
    YKeyboardControl& window =
        keyboard_window_.Open<YKeyboardControl>(nullptr, YString("Keyboard"), filter_, multi_line_);
    YEdit& copy = window.TopLayout().Add(window.Add<YEdit>("Edit"));
    copy.CopyFrom(*this);
    window.target = &copy;
    window.BottomLayout().Add(window.Add<YButton>("Close", YStdButton::Close)).flags.tab_stop = false;
    window.OnCloseNotify.AddHandler(*this, [this, &copy] {
        CopyFrom(copy);
        PostNotify();
    });

    window.SetControlType(YControlType::Window);
    window.InitializeWindow(this, YTranslate("Keyboard"));
    window.SetCaptionType(YCaptionType::None);
    window.flags.auto_save_state = window.flags.move_to_screen_center = false;
    window.ApplyStyleDefaultSizesRecursive();
    window.ComputeMinimalSizes();

    const YPoint corner = GetScreenOrigin() + YPoint{GetSize().width / 2 - window.GetSize().width / 2, 0};
    window.SetWindowPosition(YRect::At(corner, window.GetSize()).MovedInto(GetWorkArea()).TopLeft());
    copy.SetFocus();
    window.ShowModeless(this);
}
