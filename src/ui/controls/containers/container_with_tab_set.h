#pragma once

#include "ui/controls/basic/panel.h"
#include "ui/controls/containers/tab_set.h"

// A tab set above its pages. OnNotify follows the tab set's.
//
//     YContainer& page = tabs.GetContainer().Add<YContainer>("Filter");
//     tabs.AddPage("Filter", &page);
class YContainerWithTabSet : public YControl {
public:
    explicit YContainerWithTabSet(YControl* parent, const YString& id = "TabSet");

    YTabSet& GetTabSet() const { return tab_set_; }
    YContainer& GetContainer() const { return container_; }  // the parent of the pages
    YTabSet::Button& AddPage(YContent caption, YControl* page);

private:
    YTabSet& tab_set_;
    YContainer& container_;
};
