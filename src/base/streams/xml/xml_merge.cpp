/*
 * Crosses two item trees by chance and changes this one in place. Subitems are paired by name, and
 * each partner is deleted once it has been used, so the merge uses up the other tree and the
 * second loop is left with those that found no match.
 */
#include "base/core/random.h"
#include "base/core/text/case_folding.h"
#include "base/streams/xml/xml_item.h"

namespace {

bool FlipCoin() { return (YRandomGenerator::Next() & 1) != 0; }

}  // namespace

void YXMLItem::MergeRandomly(YXMLItem& other) {
    if (FlipCoin()) text_ = other.text_;

    for (int32_t i = 0; i < subitems_.Count(); ++i) {
        YXMLItem* const item = subitems_[i];
        YXMLItem* const partner = other.FindSubItem(item->name_);
        if (!partner) continue;
        // An item that belongs to a series, such as the bands, may also leave it or get company.
        const YXMLItem* const next = item->Next();
        const bool in_series = next && YCompareNoCase(next->name_, item->name_) == 0;
        // Of eight equal chances, 0 keeps the item as it is, 1 replaces it and 2 changes the
        // length of a series; the rest merge one level down.
        const uint32_t choice = YRandomGenerator::Next() & 7;
        if (choice == 1) {
            item->Assign(*partner);
        } else if (choice == 2 && in_series) {
            if (FlipCoin()) {
                // Makes up for ++i, or the item that moves up would be skipped.
                RemoveSubItemAt(i--);
            } else {
                AddSubItem(item->name_)->Assign(*partner);
            }
        } else if (choice != 0) {
            item->MergeRandomly(*partner);
        }
        partner->Delete();
    }

    for (const auto& item : other.subitems_) {
        if (!FlipCoin()) continue;
        YXMLItem* const adopted = AddSubItem(item->name_);
        adopted->text_ = item->text_;
        adopted->attributes_ = item->attributes_;
    }
    for (const YAttribute& attribute : other.attributes_) {
        if (YRandomGenerator::Next() % 3 == 0) SetAttribute(attribute.name, attribute.value);
    }
}
