#pragma once

#include <functional>

#include "ui/controls/rows/list_box_item.h"

// A row of a list that stands for something of the project's: its check box is that thing's switch.
class YCheckedRow final : public YListBoxItem {
public:
    YCheckedRow(std::function<YString()> text, std::function<bool()> is_on, std::function<void(bool)> switch_to)
        : text_(std::move(text)), is_on_(std::move(is_on)), switch_to_(std::move(switch_to)) {}

    YContent GetContent() const override { return YLineOfText(text_()); }
    YString GetText() const override { return text_(); }
    uint8_t GetCheck() const override { return is_on_(); }
    void SetCheck(uint8_t state) override { switch_to_(state != YItemFeatures::kUnchecked); }
    bool OwnsCheck() const override { return false; }

private:
    std::function<YString()> text_;
    std::function<bool()> is_on_;
    std::function<void(bool)> switch_to_;
};
