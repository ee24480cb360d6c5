/*
 * Walks an item's subitems by name, or everything below a root. Both iterators keep an index into
 * the list instead of a pointer to what comes next, so the current item can be deleted on the way:
 * DeleteCurrent sets the index back by one, and the next step lands on what moved into the gap.
 * GetCurrent and DeleteCurrent throw when there is no current item.
 */
#include "base/core/text/case_folding.h"
#include "base/streams/xml/xml_item.h"

namespace {

YXMLItem* RequireCurrent(YXMLItem* current) {
    if (!current) throw YException("XML item iterator has not been initialized.");
    return current;
}

}  // namespace

YXMLItem* YXMLItemIterator::Step(int32_t compared) {
    const auto& items = item_->SubItems();
    current_ = nullptr;
    for (++index_; index_ < items.Count(); ++index_) {
        if (YCompareNoCase(items[index_]->GetName(), name_, compared) != 0) continue;
        current_ = items[index_];
        break;
    }
    return current_;
}

// No name is longer than this, so whole names are compared.
YXMLItem* YXMLItemIterator::Next() { return Step(INT32_MAX); }
YXMLItem* YXMLItemIterator::NextWithPrefix() { return Step(name_.Length()); }
YXMLItem* YXMLItemIterator::GetCurrent() const { return RequireCurrent(current_); }

void YXMLItemIterator::DeleteCurrent() {
    GetCurrent()->Delete();
    current_ = nullptr;
    --index_;  // another subitem has moved into its place
}

void YXMLItem::RemoveSubItems(const YString& name) {
    // With matches at 0 and 1, deleting the first sets the index to -1, and the next step finds
    // the second at 0.
    for (YXMLItemIterator items(*this, name); items.Next();) items.DeleteCurrent();
}

void YXMLTreeIterator::Reset(YXMLItem& root) {
    levels_ = {{&root, -1}};
    current_ = &root;
}

YXMLItem* YXMLTreeIterator::Next() {
    while (!levels_.empty()) {
        Level& level = levels_.back();
        if (++level.index < level.item->SubItems().Count()) {
            current_ = level.item->SubItems()[level.index];
            // The level reference must not be used after this, since push_back may move the
            // levels.
            if (!current_->IsEmpty()) levels_.push_back({current_, -1});
            return current_;
        }
        levels_.pop_back();
    }
    current_ = nullptr;
    return nullptr;
}

YXMLItem* YXMLTreeIterator::GetCurrent() const { return RequireCurrent(current_); }

void YXMLTreeIterator::DeleteCurrent() {
    GetCurrent()->Delete();
    current_ = nullptr;
    // The last level belongs to the deleted item or, when that had none, to its parent. The root's always stays.
    if (levels_.size() > 1) levels_.pop_back();
    --levels_.back().index;
}
