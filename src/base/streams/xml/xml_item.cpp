/*
 * Holds a tree in which an item owns its subitems, and these know their parent and their index in
 * it, so stepping to a neighbour or deleting needs no search. Attributes stay sorted by name for
 * lookup. HasAttribute and HasSubItem remember what they found for the matching Get functions, and
 * changes to the lists correct that memory. Copies are built by CopyFrom, while Take moves a whole
 * content and redirects the parent pointers.
 */
#include "base/streams/xml/xml_item.h"

#include <algorithm>

#include "base/core/text/case_folding.h"
#include "base/core/text/format.h"

void YXMLItem::Clear() {
    attributes_.Clear();
    cached_attribute_ = -1;
    subitems_.Clear();
    cached_subitem_ = nullptr;
    text_.Clear();
}

void YXMLItem::Delete() {
    if (parent_) {
        // Destroys this item, so no member may be used after the call.
        parent_->RemoveSubItemAt(index_);
    } else {
        Clear();
    }
}

void YXMLItem::SetAttribute(const YString& name, YString value) {
    if (const int32_t index = FindAttributeIndex(name); index >= 0) {
        attributes_[index].value = std::move(value);
        return;
    }
    const int32_t index = attributes_.InsertSorted({name, std::move(value)}, &YAttribute::name);
    // An entry inserted at or before the remembered one pushes it up: with 2 remembered and an
    // insertion at 1, it is now at 3.
    if (cached_attribute_ >= index) ++cached_attribute_;
}

void YXMLItem::SetAttributeInt(const YString& name, int32_t value) { SetAttribute(name, YString::FromInt(value)); }
void YXMLItem::SetAttributeInt64(const YString& name, int64_t value) { SetAttribute(name, YString::FromInt(value)); }
void YXMLItem::SetAttributeUInt64(const YString& name, uint64_t value) { SetAttribute(name, YString::FromUInt(value)); }
void YXMLItem::SetAttributeDouble(const YString& name, double value) {
    SetAttribute(name, YString::FromDouble(value, 12));
}
void YXMLItem::SetAttributeFloat(const YString& name, float value) {
    SetAttribute(name, YString::FromDouble(value, 6));
}

void YXMLItem::RemoveAttribute(const YString& name) {
    const int32_t index = FindAttributeIndex(name);
    if (index >= 0) RemoveAttributeAt(index);
}

void YXMLItem::RemoveAttributeAt(int32_t index) {
    attributes_.RemoveAt(index);
    // Removing the remembered attribute forgets it; removing one before it moves it down, from 3
    // to 2 when 1 goes.
    if (cached_attribute_ == index) {
        cached_attribute_ = -1;
    } else if (cached_attribute_ > index) {
        --cached_attribute_;
    }
}

bool YXMLItem::HasAttribute(const YString& name) {
    // A failed search stores -1, so an earlier hit cannot be mistaken for this one.
    cached_attribute_ = FindAttributeIndex(name);
    return cached_attribute_ >= 0;
}

const YString& YXMLItem::GetCachedAttribute() const {
    if (cached_attribute_ < 0) {
        throw YException("There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.");
    }
    return attributes_[cached_attribute_].value;
}

YString YXMLItem::GetAttributeWithDefault(const YString& name, YString value) const {
    const int32_t index = FindAttributeIndex(name);
    return index < 0 ? std::move(value) : attributes_[index].value;
}

const YString& YXMLItem::GetRequiredAttribute(const YString& name) const {
    const int32_t index = FindAttributeIndex(name);
    if (index < 0) throw YException(YFormat(YTranslate("Could not find required attribute ({0})."), name));
    return attributes_[index].value;
}

YXMLItem* YXMLItem::Adopt(std::unique_ptr<YXMLItem> item) {
    item->parent_ = this;
    item->index_ = subitems_.Count();
    return subitems_.Append(std::move(item));
}

// Restores subitems_[i]->index_ == i from the first place that changed; Delete, Next and Previous
// rely on it.
void YXMLItem::Renumber(int32_t from) {
    for (int32_t i = std::max(from, 0); i < subitems_.Count(); ++i) subitems_[i]->index_ = i;
}

YXMLItem* YXMLItem::AddSubItem(YString name) { return Adopt(std::make_unique<YXMLItem>(std::move(name))); }

YXMLItem* YXMLItem::GetOrAddSubItem(const YString& name) {
    YXMLItem* item = FindSubItem(name);
    return item ? item : AddSubItem(name);
}

YXMLItem* YXMLItem::FindSubItem(const YString& name) const {
    const int32_t index = subitems_.FindNoCase(name, &YXMLItem::name_);
    return index < 0 ? nullptr : subitems_[index];
}

YXMLItem* YXMLItem::FindSubItemWithAttribute(const YString& name, const YString& attribute,
                                             const YString& value) const {
    for (const auto& item : subitems_) {
        // HasAttribute fills the cache that GetCachedAttribute reads, so this search, though
        // const, replaces what the candidate remembered before.
        if (YCompareNoCase(item->name_, name) == 0 && item->HasAttribute(attribute) &&
            YCompareNoCase(item->GetCachedAttribute(), value) == 0) {
            return item.get();
        }
    }
    return nullptr;
}

YXMLItem* YXMLItem::GetRequiredSubItem(const YString& name) const {
    YXMLItem* item = FindSubItem(name);
    if (!item) throw YException(YFormat(YTranslate("Could not find required subitem ({0})."), name));
    return item;
}

bool YXMLItem::HasSubItem(const YString& name) {
    cached_subitem_ = FindSubItem(name);
    return cached_subitem_ != nullptr;
}

YXMLItem* YXMLItem::GetCachedSubItem() const {
    if (!cached_subitem_) {
        throw YException("There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
    }
    return cached_subitem_;
}

void YXMLItem::RemoveSubItemAt(int32_t index) {
    // Keeps the subitem alive until the end of the function, after the cache and the numbers are
    // in order.
    const auto removed = subitems_.Detach(index);
    if (cached_subitem_ == removed.get()) cached_subitem_ = nullptr;
    Renumber(index);
}

void YXMLItem::MoveSubItem(int32_t from, int32_t to) {
    subitems_.Move(from, to);
    // A move from 5 to 2 shifts everything from 2 to 5, so numbering starts at the smaller index.
    Renumber(std::min(from, to));
}

YXMLItem* YXMLItem::Next() const {
    return parent_ && index_ + 1 < parent_->subitems_.Count() ? parent_->subitems_[index_ + 1] : nullptr;
}

YXMLItem* YXMLItem::Previous() const { return parent_ && index_ > 0 ? parent_->subitems_[index_ - 1] : nullptr; }

int32_t YXMLItem::Depth() const {
    int32_t depth = 0;
    for (const YXMLItem* item = parent_; item; item = item->parent_) ++depth;
    return depth;
}

YXMLSize YXMLItem::Measure() const {
    YXMLSize size{.elements = 1, .attributes = attributes_.Count(), .characters = name_.Length() + text_.Length()};
    for (const auto& [name, value] : attributes_) size.characters += name.Length() + value.Length();
    for (const auto& item : subitems_) {
        const YXMLSize inner = item->Measure();
        // Takes the deepest branch, not a sum; with the item's own level added below, a root with
        // two leaves has 2 levels and 3 elements.
        size.levels = std::max(size.levels, inner.levels);
        size.elements += inner.elements;
        size.attributes += inner.attributes;
        size.characters += inner.characters;
    }
    ++size.levels;
    return size;
}

void YXMLItem::Assign(const YXMLItem& source) {
    YXMLItem copy(source.name_);  // the source may stand below this item
    copy.text_ = source.text_;
    copy.attributes_ = source.attributes_;
    copy.CopyFrom(source);
    // Only here does this item change, so a copy that fails leaves it as it was.
    Take(copy);
}

void YXMLItem::CopyFrom(const YXMLItem& source) {
    const int32_t count = source.subitems_.Count();  // when the source is this item, its copies aren't copied again
    // Walks by index because Adopt lengthens this very list when the source is this item.
    for (int32_t i = 0; i < count; ++i) {
        const YXMLItem& item = *source.subitems_[i];
        auto copy = std::make_unique<YXMLItem>(item.name_);
        copy->text_ = item.text_;
        copy->attributes_ = item.attributes_;
        copy->CopyFrom(item);
        Adopt(std::move(copy));
    }
}

// A name that both have gets the source's value, but subitems are not matched: a Band merged into
// an item with a Band makes two.
void YXMLItem::MergeAttributes(const YXMLItem& source) {
    for (const YAttribute& attribute : source.attributes_) SetAttribute(attribute.name, attribute.value);
    CopyFrom(source);
}

// This item must not stand below the source, or it would end up inside itself.
void YXMLItem::Take(YXMLItem& source) {
    if (&source == this) return;
    YString name = source.name_;
    YString text = std::move(source.text_);
    auto attributes = std::move(source.attributes_);
    auto subitems = std::move(source.subitems_);
    // Also resets the source's caches, which would refer to what has been moved out.
    source.Clear();

    Clear();  // with it goes the source, when that stood below this item
    name_ = std::move(name);
    text_ = std::move(text);
    attributes_ = std::move(attributes);
    subitems_ = std::move(subitems);
    // Indices stay right because the order is kept, and deeper items still point to the same
    // parents.
    for (const auto& item : subitems_) item->parent_ = this;
}
