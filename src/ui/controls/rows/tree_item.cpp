#include "ui/controls/rows/tree_item.h"

#include "ui/controls/rows/text_index.h"
#include "ui/controls/rows/tree_control.h"
#include "ui/gui/xml_attributes.h"

YTreeControlItem::YTreeControlItem(YContent content) : YRowItem(std::move(content)) { features.open = true; }

YTreeControl* YTreeControlItem::Tree() const { return parent_ ? parent_->Tree() : tree_; }

int32_t YTreeControlItem::Level() const { return parent_ ? parent_->Level() + 1 : 0; }

bool YTreeControlItem::Contains(const YTreeControlItem* item) const {
    while (item && item != this) item = item->parent_;
    return item != nullptr;
}

YTreeControlItem::Children YTreeControlItem::GetChildren() {
    if (loading_ == Loading::NotYet) {
        loading_ = Loading::Running;
        LoadChildren();
        loading_ = Loading::Done;
    }
    return children_;
}

YTreeControlItem* YTreeControlItem::FindChild(const YString& text) {
    const int32_t index = YFindRow(GetChildren(), text);
    return index < 0 ? nullptr : children_[index].get();
}

YTreeControlItem& YTreeControlItem::InsertChild(size_t index, std::unique_ptr<YTreeControlItem> child) {
    child->parent_ = this;
    YTreeControlItem& inserted =
        **children_.insert(children_.begin() + std::min(index, children_.size()), std::move(child));
    // What is being loaded has been there all along, and may be asked for in the middle of a paint.
    if (YTreeControl* tree = Tree(); tree && loading_ != Loading::Running) tree->Invalidate();
    return inserted;
}

void YTreeControlItem::RemoveChild(YTreeControlItem& child) {
    const auto place = std::ranges::find(children_, &child, [](const auto& own) { return own.get(); });
    if (place == children_.end()) return;
    if (YTreeControl* tree = Tree()) {
        YTreeControlItem* above = place == children_.begin() ? this : place[-1].get();
        while (above != this && above->features.open && !above->GetChildren().empty()) {
            above = above->children_.back().get();
        }
        tree->Forget(child, false, above);
    }
    children_.erase(place);
}

void YTreeControlItem::ClearChildren() {
    if (YTreeControl* tree = Tree()) tree->Forget(*this, true, this);
    children_.clear();
    loading_ = Loading::NotYet;
}

YTreeControlItem* YTreeControlItem::LoadFromXml(const YXMLItem& element) {
    LoadContentAndFeatures(element);
    YReadAttribute(element, "open", features.open);
    YTreeControlItem* selected = YSwitchAttribute(element, "selected").value_or(false) ? this : nullptr;
    for (YXMLItemIterator items(element, "item"); const YXMLItem* its_element = items.Next();) {
        YTreeControlItem& child = AddChild(std::make_unique<YTreeControlItem>());
        if (YTreeControlItem* below = child.LoadFromXml(*its_element)) selected = below;
    }
    return selected;
}
