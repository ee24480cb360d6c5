/*
 * Keeps an index within a list of names and turns it into a text or a position from 0 to 1 and
 * back. Changes made here go through SetIndex, which limits the index and reports whether it
 * moved.
 */
#include "base/values/choice.h"

#include <algorithm>

#include "base/core/text/case_folding.h"

YValueList::YValueList(YValueBinding<int32_t> index, std::span<const YString> names) : names_(names), index_(index) {
    YValueList::Validate();
    default_index = index_.Get();
}

bool YValueList::SetIndex(int64_t index) {
    // In 64 bits, so a large step cannot overflow. The lower limit comes last, so an empty list
    // gives 0 and not -1.
    const auto limited = static_cast<int32_t>(std::max<int64_t>(std::min<int64_t>(index, GetItemCount() - 1), 0));
    if (limited == index_.Get()) return false;
    index_.Set(limited);
    return true;
}

bool YValueList::FromText(const YString& text) {
    const auto found = std::find_if(names_.begin(), names_.end(),
                                    [&](const YString& name) { return YCompareNoCase(name, text) == 0; });
    if (found != names_.end()) return SetIndex(found - names_.begin());
    return unknown_index_ >= 0 && SetIndex(unknown_index_);
}

double YValueList::GetNormalized() const {
    // A single name would divide by 0.
    return GetItemCount() < 2 ? 0 : LimitPosition(static_cast<double>(index_.Get()) / (GetItemCount() - 1));
}

int32_t YValueList::GetIndexAt(double position) const {
    // Rounds to the nearest: with three names, 0.3 gives 2 * 0.3 + 0.5 = 1.1, so index 1.
    return static_cast<int32_t>((GetItemCount() - 1) * LimitPosition(position) + 0.5);
}

YString YValueList::GetNameOf(int32_t index) const {
    return index >= 0 && index < GetItemCount() ? names_[index] : YString();
}

YValueContent YValueContentList::GetContentOf(int32_t index) const {
    return index >= 0 && index < std::ssize(contents_) ? contents_[index] : ToContent({});
}

void YValueEnum::LoadDefinition(YXMLItem& item) {
    YValueList::LoadDefinition(item);
    const bool has_default = item.HasAttribute("default");
    if (has_default) {
        FromText(item.GetCachedAttribute());
        default_index = GetIndex();
    }
    if (item.HasAttribute("value")) {
        FromText(item.GetCachedAttribute());
        // A value without a default serves as the default too.
        if (!has_default) default_index = GetIndex();
    }
}
