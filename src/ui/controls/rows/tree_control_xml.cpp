// A tree's description, its stored state and its help. Items are stored by their texts, level by level.

#include "ui/controls/control_doc.h"
#include "ui/controls/rows/text_index.h"
#include "ui/controls/rows/tree_control.h"
#include "ui/gui/xml_attributes.h"

namespace {

// The root has no place in a path.
void AppendPath(const YTreeControlItem& item, YXMLItem& path) {
    if (!item.Parent()) return;
    AppendPath(*item.Parent(), path);
    if (!item.GetText().IsEmpty()) path.AddSubItem("item")->SetAttribute("id", item.GetText());
}

bool SaveItemPath(const YTreeControlItem* item, YXMLItem& state, const YString& name) {
    if (!item) return false;
    YXMLItem& path = *state.AddSubItem(name);
    AppendPath(*item, path);
    return !path.IsEmpty();
}

}  // namespace

void YTreeControl::LoadTreeAttributes(YXMLItem& element) {
    YListBoxBase::LoadFromXml(element);
    ReadLowestBit(element, "showroot", show_root);
    Invalidate();
}

void YTreeControl::LoadFromXml(YXMLItem& element) {
    LoadTreeAttributes(element);
    SetSelected(CreateRoot().LoadFromXml(*element.GetOrAddSubItem("item")));
    ReadLowestBit(element, "checkboxes", item_checks);
    if (const auto open = YSwitchAttribute(element, "open")) SetOpenAll(root_.get(), *open);
}

// --- saving ---

bool YTreeControl::SaveState(YXMLItem& state) {
    state.Clear();
    bool written = YControl::SaveState(state);
    if (!root_ || !SavesValues()) return written;
    written |= SaveItemPath(GetSelected(), state, "selected");
    written |= SaveItemPath(GetFirstVisibleItem(), state, "firstvisible");
    root_->features.open |= !show_root;
    return SaveItemState(*root_, state) || written;
}

bool YTreeControl::SaveItemState(const Item& item, YXMLItem& element) {
    const bool checked = item_checks && item.features.check_state != YItemFeatures::kUnchecked;
    if (checked) element.SetAttribute("check", "1");
    if (item.features.open) element.SetAttribute("open", "1");
    if (!item.features.open && !item_checks) return false;

    bool written = checked || item.features.open;
    for (const auto& child : item.LoadedChildren()) {
        if (child->GetText().IsEmpty()) continue;
        YXMLItem* its_element = element.AddSubItem("item");
        if (SaveItemState(*child, *its_element)) {
            its_element->SetAttribute("id", child->GetText());
            written = true;
        } else {
            its_element->Delete();
        }
    }
    return written;
}

// --- loading ---

void YTreeControl::LoadState(YXMLItem& state) {
    const YWeak alive(this);
    YControl::LoadState(state);
    if (!alive || !root_ || !SavesValues()) return;
    ResetItemStates(*root_);
    LoadItemState(*root_, state);
    selected_ = nullptr;
    SetSelected(LoadItemPath(state, "selected"), true);
    top_ = LoadItemPath(state, "firstvisible");
    Invalidate();
}

void YTreeControl::LoadItemState(Item& item, const YXMLItem& element) {
    if (item_checks) item.features.check_state = YIntegerAttribute(element, "check").value_or(0) & 3;
    item.features.open = YSwitchAttribute(element, "open").value_or(false);
    if (!element.FindSubItem("item")) return;  // its children needn't be loaded

    const auto children = item.GetChildren();
    const YTextIndex texts(children);
    for (YXMLItemIterator items(element, "item"); const YXMLItem* its_element = items.Next();) {
        const int32_t index = texts.Find(its_element->GetAttribute("id"));
        if (index >= 0) LoadItemState(*children[index], *its_element);
    }
}

// As far as it still exists.
YTreeControlItem* YTreeControl::LoadItemPath(const YXMLItem& state, const YString& name) {
    Item* item = root_.get();
    const YXMLItem* path = state.FindSubItem(name);
    if (!path) return item;
    for (YXMLItemIterator steps(*path, "item"); const YXMLItem* step = steps.Next();) {
        Item* child = item->FindChild(step->GetAttribute("id"));
        if (!child) break;
        item = child;
    }
    return item;
}

void YTreeControl::GenerateDoc(YXMLItem& doc) {
    YControl::GenerateDoc(doc);
    YDescribeControl(doc, "Tree-control", {},
                     {"<control>Left mouse button</control> selects an item. If you click on a check-box, the item "
                      "will be checked/unchecked.",
                      "<control>Mouse-wheel</control>, <control>up</control> and <control>down</control> arrow keys, "
                      "<control>page-up</control> and <control>page-down</control> move the selection.",
                      "<control>Enter</control> opens/closes selected item.",
                      "<control>Space</control> checks or unchecks selected item.",
                      "<control>Home</control> key selects the topmost item, <control>End</control> selects the last "
                      "one."});
}
