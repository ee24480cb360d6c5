#pragma once

#include "base/core/text/char_filter.h"
#include "base/core/threads/timer.h"
#include "ui/controls/popup.h"
#include "ui/controls/text/text_lines.h"

class YButton;
class YKeyboardControl;
class YScrollBar;

// A text that the user types: one line, or several. Each change of theirs posts OnNotify; the setters don't. Only what
// is typed or pasted is held to the filter and the maximum length.
//
//     YEdit& name = panel.Add<YEdit>("Name", preset.name);
//     name.OnEnter.AddHandler(*this, [this, &name] { Rename(name.GetText()); });
//
// Positions lie between characters: 0 to the text's length.
class YEdit : public YControl {
public:
    // The Key button opens a keyboard on the screen.
    explicit YEdit(YControl* parent, const YString& id = {}, const YString& text = {}, bool key_button = false);

    YEvent<YOnNotifyParams> OnEnter;  // of a single line, posted. Without a handler the key goes to the default button
    bool show_scroll_bar = true;      // of several lines

    YString GetText() const { return YString(buffer_.Text()); }
    void SetText(const YString& text);
    void SetMaxLength(int32_t length);          // cuts the text
    void SetFilter(const YCharFilter* filter);  // one of its constants
    const YCharFilter& GetFilter() const { return *filter_; }

    int32_t GetCursorPos() const { return buffer_.Caret(); }
    void SetCursorPos(int32_t position);
    YTextRange GetSelection() const { return buffer_.Selection(); }
    void SetSelection(int32_t anchor, int32_t end);  // an end of -1 selects nothing
    void SelectAll();                                // with the caret at the end
    void ExtendSelectionToCaret();
    void ClearSelection();
    void DeleteSelection();

    // The first two replace the selection and post OnNotify. The last two show a failure of the clipboard in a box,
    // after which any control may be gone.
    void InsertChar(char16_t character) { Insert({&character, 1}); }
    void Paste();
    void CopySelection();

    void SetReadOnly(bool read_only);  // for the user
    bool IsMultiLine() const { return multi_line_; }
    void SetMultiLine(bool multi_line);
    void SetWrapLines(bool wrap);
    void SetCenterText(bool center);
    void SetMaskCharacter(char16_t mask);  // shown for each character of a single line, which is never copied or saved
    void SetMinimalLines(int32_t count) { minimal_lines_ = count; }
    void CopyFrom(const YEdit& source);  // text, caret, selection and settings

    YKeyboardControl& CreateKeyboard(YControl& parent);  // a child of that control, which types into this one

    // What is seen.
    YRect GetTextRect() const { return GetRectangle(); }
    YString GetDisplayText() const { return YString(DisplayText()); }
    const YTextLines& Lines() const { return lines_; }  // of a multi-line edit
    int32_t GetCaretLine() const { return lines_.LineOf(buffer_.Caret()); }
    int32_t PositionFromPoint(YPoint point);
    void EnsureCaretVisible();

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override { return {0, LineHeight() * minimal_lines_}; }
    YAdaptSizeFlags GetAdaptSizeFlags() override { return multi_line_ ? kYAdaptBoth : kYAdaptWidth; }
    void RecalculateLayout() override;
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint, YCursor*&) override { return YStdCursor::IBeam; }
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;

private:
    bool IsMasked() const { return mask_ != 0 && !multi_line_; }
    char16_t AsTyped(char16_t character) const;
    void Insert(std::u16string_view text);
    void TextChanged();
    void UserChangedText();
    bool TryCopySelection();

    // edit_view.cpp
    std::u16string DisplayText() const;
    int LineHeight();
    void ActualiseLines();
    void UpdateScrollBars();
    void OnScroll();
    int CaretOffsetInLine();
    void ScrollSingleLine(YFont& text_font, std::u16string_view text);
    void PaintLine(YDrawer& drawer, const YRect& rect, std::u16string_view text, YTextRange line, bool has_caret);
    void ShowCaret(bool blinking);

    // edit_input.cpp
    bool OnMouse(const YSystemEvent& event);
    bool OnKeyDown(const YSystemEvent& event);
    bool OnEditingKey(const YSystemEvent& event);
    bool ClaimsKeyUp(const YSystemEvent& event) const;
    void OnCharacter(char16_t character);
    std::optional<int> CaretTarget(const YSystemEvent& key);
    int PositionInLine(int index, int x);
    void MoveCaret(int position, bool selecting);
    void ShowContextMenu();
    void RunMenuCommand(int64_t command);
    void ShowKeyboardWindow();

    YTextBuffer buffer_;
    const YCharFilter* filter_ = &YCharFilter::AllFilter;
    char16_t high_surrogate_ = 0;  // typed, and waiting for the other half
    char16_t mask_ = 0;
    int32_t minimal_lines_ = 1;
    bool read_only_ = false;
    bool multi_line_ = false;
    bool wrap_lines_ = true;
    bool center_text_ = false;

    YTextLines lines_;
    int first_character_ = 0;  // that a single line shows
    int first_line_ = 0;
    int visible_lines_ = 1;
    int scroll_x_ = 0;  // pixels, of several lines that don't wrap
    bool caret_blinks_ = false;
    bool caret_shown_ = false;
    YTimer caret_timer_;

    YScrollBar& vertical_bar_;
    YScrollBar& horizontal_bar_;
    YButton* key_button_ = nullptr;
    YPopup menu_, keyboard_window_;
};

// Takes the height that its layout offers.
class YMultiLineEdit : public YEdit {
public:
    explicit YMultiLineEdit(YControl* parent, const YString& id = {}, const YString& text = {}, bool key_button = false)
        : YEdit(parent, id, text, key_button) {
        SetMultiLine(true);
        layout_ratio.height = 100;
    }
};
