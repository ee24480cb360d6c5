#pragma once

#include "ui/controls/basic/check_box.h"

class YCharFilter;
class YEdit;

// A keyboard on the screen, for typing with the mouse. It has the blocks of keys that the filter has a use for, and
// hands each key straight to its target.
class YKeyboardControl : public YControl {
public:
    YKeyboardControl(YControl* parent, const YString& id, const YCharFilter* filter, bool tab_key);  // null: no filter

    YWeak<YEdit> target;

    // For what its maker puts above and below the keys.
    YLayout& TopLayout() const { return top_layout_; }
    YLayout& BottomLayout() const { return bottom_layout_; }

private:
    YControl& AddBlock(YControl& parent, const YString& id, int32_t ratio);
    void AddSpacer();
    void AddLetters();
    void AddNumbers(bool alone);
    void AddSpecialKeys(bool tab_key);
    void AddRightPanel(bool capitals, bool punctuation);
    void AddCapitalModes(YControl& block);
    void AddButtonLine(YControl& block, std::u16string_view characters, int32_t left_indent = 0,
                       int32_t right_indent = 0);

    bool TypesCapitals() const;
    YSystemEvent MakeEvent(YSystemEvent::Kind kind) const;
    void OnCharacterKey(char16_t character);
    void OnSpecialKey(int32_t key_code);

    const YCharFilter& filter_;
    YLayout& top_layout_;
    YLayout& bottom_layout_;
    bool auto_caps_ = true;  // a capital begins each sentence
    bool caps_lock_ = false;
    YCheckBoxGroup capital_modes_;
};
