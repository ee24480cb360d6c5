#include "plugin/automation_table.h"

#include <algorithm>

#include "core/case_folding.h"
#include "core/exception.h"
#include "plugin/parameter_info.h"

void YAutomationTable::Add(std::unique_ptr<YAutomationAdapter> adapter) {
    AddForeign(*adapter);
    owned_.push_back(std::move(adapter));
}

void YAutomationTable::AddForeign(YAutomationAdapter& adapter) { adapters_.push_back(&adapter); }

void YAutomationTable::Rebuild() {
    std::stable_sort(adapters_.begin(), adapters_.end(), [](const auto* a, const auto* b) {
        return std::pair(a->IsTemporary(), a->OrderKey()) < std::pair(b->IsTemporary(), b->OrderKey());
    });
    interpolated_.clear();
    ids_.clear();
    host_count_ = total_count_ = 0;
    for (YAutomationAdapter* adapter : adapters_) {
        adapter->first_index_ = total_count_;
        for (int32_t i = 0; i < adapter->Count(); ++i) {
            if (adapter->IsParameterInterpolated(i)) interpolated_.push_back(total_count_ + i);
            ids_.push_back(
                YJoinWithDash(YJoinWithDash(adapter->Identifier(), adapter->GetName(i)), adapter->GetParameterName(i)));
        }
        total_count_ += adapter->Count();
        if (!adapter->IsTemporary()) host_count_ = total_count_;
    }
}

void YAutomationTable::DestroyTemporary() {
    std::erase_if(adapters_, [](const auto* adapter) { return adapter->IsTemporary(); });
    std::erase_if(owned_, [](const auto& adapter) { return adapter->IsTemporary(); });
    Rebuild();
}

void YAutomationTable::Clear() {
    adapters_.clear();
    owned_.clear();
    Rebuild();
}

YAutomationAdapter& YAutomationTable::Find(int32_t index) const {
    const auto next = std::upper_bound(adapters_.begin(), adapters_.end(), index,
                                       [](int32_t i, const auto* adapter) { return i < adapter->FirstIndex(); });
    if (next == adapters_.begin() || index >= total_count_) throw YException("Undefined automation adapter.");
    return **std::prev(next);
}

const YString& YAutomationTable::GetId(int32_t index) const {
    if (index < 0 || index >= total_count_) throw YException("Undefined automation adapter.");
    return ids_[index];
}

namespace {

// The spelling in which names of all versions meet: "Attack (Left)" was once what is "Left Attack" today.
YString NormaliseName(YString name) {
    name.Replace("- Shape - Shape", "Shape");
    name.Replace(" - ", " ");
    for (int32_t open; (open = name.Find("(")) > 0;) {
        const int32_t length = name.Mid(open).Find(")");
        if (length < 0) break;
        const YString inner = name.Mid(open + 1, length - 1);
        name.Delete(open - 1, length + 2);
        int32_t word = open - 2;  // the start of the last word with a capital letter
        while (word > 0 && !(name[word - 1] == u' ' && name[word] >= u'A' && name[word] <= u'Z')) --word;
        name.Insert(std::max(word, 0), inner + " ");
    }
    return name;
}

}  // namespace

int32_t YAutomationTable::FindByName(const YString& name, YString* id) const {
    if (name.IsEmpty()) return 0;
    const auto find = [this](const YString& wanted, auto&& spelling) {
        for (int32_t i = 0; i < total_count_; ++i) {
            if (YCompareNoCase(spelling(ids_[i]), wanted) == 0) return i;
        }
        return -1;
    };
    const auto as_it_is = [](const YString& text) -> const YString& { return text; };
    const YString first_band = "Band 1 ";  // before there were several
    for (const YString& wanted : {name, first_band + name}) {
        if (const int32_t index = find(wanted, as_it_is); index >= 0) return index;
    }
    const YString normalised = NormaliseName(name);
    int32_t index = find(normalised, NormaliseName);
    if (index < 0) index = find(first_band + normalised, NormaliseName);
    for (int32_t i = 0; index < 0 && i < total_count_; ++i) {
        if (ids_[i].FindNoCase(normalised) >= 0) index = i;
    }
    if (index >= 0 && id) *id = ids_[index];
    return index;
}
