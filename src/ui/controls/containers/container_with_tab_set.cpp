/*
 * Joins a tab set and a container for pages in one column. AddPage places the page in the
 * container's layout and hands it to the tab set, which from then on shows or hides it with the
 * selection.
 */
#include "ui/controls/containers/container_with_tab_set.h"

#include "ui/gui/documentation/documentation_context.h"
#include "ui/gui/layout/area_layouts.h"
#include "ui/gui/layout/stack_layouts.h"

namespace {

// Shows the manual each of its pages in turn.
class PageContainer : public YContainer {
public:
    PageContainer(YControl* parent, const YString& id, YTabSet& tabs) : YContainer(parent, id), tabs_(tabs) {
        flags.documented_inline = false;
        AddLayout<YLayoutSwitch>();
    }

    void GenerateDocCallback(YDocumentationContext& context) override {
        for (int i = 0; i < tabs_.GetItemCount(); ++i) {
            // Selecting the page first makes it visible while it is documented.
            tabs_.SetSelectionVariable(i, true);
            if (YControl* page = tabs_.GetItem(i).page) context.GenerateSubWindowDocumentation(*page, "#", 0);
        }
    }

private:
    YTabSet& tabs_;
};

}  // namespace

// Members are built in the order of their declaration, and the page container takes a reference to
// tab_set_, so that must stay declared first.
YContainerWithTabSet::YContainerWithTabSet(YControl* parent, const YString& id)
    : YControl(parent, id), tab_set_(Add<YTabSet>("TabSet")), container_(Add<PageContainer>(id + "Panel", tab_set_)) {
    flags.tab_stop = false;
    SetControlType(YControlType::Empty);
    auto& column = AddLayout<YLayoutVertical>();
    column.Add(tab_set_);
    column.Add(container_);
    tab_set_.SetHelp(YTranslate("<name>Tab selector</name> switches between subsections."));
    tab_set_.OnNotify.AddHandler<&YControl::RaiseNotify>(*this);
}

YTabSet::Button& YContainerWithTabSet::AddPage(YContent caption, YControl* page) {
    // Without a page there is still a tab that can be selected.
    if (page) container_.LastLayout()->Add(*page);
    return tab_set_.AddItem(std::move(caption), page);
}
