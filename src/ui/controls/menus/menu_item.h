#pragma once

#include "base/core/events/event.h"
#include "base/core/weak.h"
#include "ui/controls/rows/list_box_item.h"

class YMenu;

inline constexpr YStdIcon kYNoIcon{-1};

// One row of a menu. Its texts are mark-up: names from outside go through YEscapeMarkup, or into a plain content. They
// begin at the same place whether or not the row has an icon.
class YMenuItem : public YListBoxItem, public YEventTarget, public YWeakTarget {
public:
    YMenuItem(YContent content, int64_t id);
    YMenuItem(const YString& text, YStdIcon icon, int64_t id);
    YMenuItem(const YString& title, const YString& description, YStdIcon icon, int64_t id);
    YMenuItem(const YString& text, std::shared_ptr<const YBitmap> picture, int64_t id);
    ~YMenuItem() override;

    int64_t id;                          // what the menu answers when this item is chosen
    YEvent<YOnNotifyParams> OnActivate;  // posted then

    int64_t Activate();  // posts the event, and answers the id

    // Opens beside the row, which then can't be chosen itself.
    YMenu* GetSubMenu() const;
    YMenu& SetSubMenu(std::unique_ptr<YMenu> menu);
    void SetSubMenu(YMenu* menu);  // somebody else's

    int GetHeight(YDrawer& drawer, int) const override { return content.GetHeight(drawer); }

private:
    YWeak<YMenu> sub_menu_;
    std::unique_ptr<YMenu> owned_sub_menu_;
};

// A line between two groups of items. It can't be chosen.
class YMenuSeparator final : public YMenuItem {
public:
    YMenuSeparator();
};
