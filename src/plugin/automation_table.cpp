/*
 * Maps the host's flat parameter indices to adapters; Find relies on the first indices that
 * Rebuild assigned last.
 */
#include "plugin/automation_table.h"

#include <algorithm>

#include "core/exception.h"

void YAutomationTable::Add(std::unique_ptr<YAutomationAdapter> adapter) {
    AddForeign(*adapter);
    owned_.push_back(std::move(adapter));
}

void YAutomationTable::Rebuild() {
    // Adapters with equal keys keep the order in which they were added, and so their indices.
    std::ranges::stable_sort(adapters_, {}, &YAutomationAdapter::order_key_);
    count_ = 0;
    for (YAutomationAdapter* adapter : adapters_) {
        adapter->first_index_ = count_;
        count_ += adapter->count_;
    }
}

YAutomationAdapter& YAutomationTable::Find(int32_t index) const {
    if (index < 0 || index >= count_) throw YException("Undefined automation adapter.");
    // With first indices 0, 1 and 71, index 5 stops at 71 and steps back to the adapter at 1.
    return **std::prev(std::ranges::upper_bound(adapters_, index, {}, &YAutomationAdapter::first_index_));
}
