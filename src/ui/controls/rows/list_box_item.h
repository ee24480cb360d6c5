#pragma once

#include "ui/controls/rows/row_item.h"

// One row of a list box.
class YListBoxItem : public YRowItem {
public:
    using YRowItem::YRowItem;

    virtual uint8_t GetCheck() const { return features.check_state; }
    virtual void SetCheck(uint8_t state) { features.check_state = state & 3; }
    // False where the check switches something of the project's: state files then leave it alone.
    virtual bool OwnsCheck() const { return true; }

    virtual int GetHeight(YDrawer& drawer, int width) const;  // in a list whose rows are as tall as their content

    void LoadFromXml(const YXMLItem& element);
};

// A row of plain text, for long lists.
class YStringListBoxItem : public YListBoxItem {
public:
    explicit YStringListBoxItem(YString text, int64_t value = 0) : text(std::move(text)), value(value) {}

    YContent GetContent() const override { return YLineOfText(text); }
    YString GetText() const override { return text; }

    YString text;
    int64_t value;  // for the list's user
};
