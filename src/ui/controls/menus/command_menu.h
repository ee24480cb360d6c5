#pragma once

#include <functional>

#include "ui/controls/menus/menu.h"
#include "ui/controls/prompts/run_command.h"

// A menu whose rows explain and run themselves. A command may destroy the menu; its failure is shown over the owner.
class YCommandMenu : public YMenu {
public:
    YCommandMenu(YControl& owner, const YString& id) : YMenu(&owner, id), owner_(owner) {}

    static YStdIcon CheckIcon(bool on) { return on ? YStdIcon::CheckBoxOn : YStdIcon::CheckBoxOff; }

    YMenuItem& AddCommand(const YString& title, const YString& description, YStdIcon icon,
                          std::function<void()> command) {
        YMenuItem& item = AddItem(title, description, icon, next_id_++);
        item.OnActivate.AddHandler(*this,
                                   [&owner = owner_, command = std::move(command)] { YRunCommand(owner, command); });
        return item;
    }

private:
    YControl& owner_;
    int64_t next_id_ = 0;
};
