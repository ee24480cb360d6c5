#include "audio/plugin/parameters/automation_table.h"

#include <algorithm>

#include "base/core/exception.h"

void YAutomationTable::Add(std::unique_ptr<YAutomationAdapter> adapter, bool temporary) {
    AddForeign(*adapter, temporary);
    (temporary ? temporary_ : host_).owned.push_back(std::move(adapter));
}

void YAutomationTable::AddForeign(YAutomationAdapter& adapter, bool temporary) {
    Run& run = temporary ? temporary_ : host_;
    adapter.plugin_ = &plugin_;
    run.adapters.insert(std::ranges::upper_bound(run.adapters, adapter.order_key_, {}, &YAutomationAdapter::order_key_),
                        &adapter);
    run.count = 0;
    for (YAutomationAdapter* each : run.adapters) {
        each->first_index_ = (temporary ? host_.count : 0) + run.count;
        run.count += each->count_;
    }
}

void YAutomationTable::DestroyTemporary() { temporary_ = {}; }

YAutomationAdapter& YAutomationTable::Find(int32_t index) const {
    if (index < 0 || index >= TotalCount()) throw YException("Undefined automation adapter.");
    const auto& adapters = (index < host_.count ? host_ : temporary_).adapters;
    return **std::prev(std::ranges::upper_bound(adapters, index, {}, &YAutomationAdapter::first_index_));
}

void YAutomationTable::UpdateEditor() const {
    ForEach([](YAutomationAdapter& adapter) {
        if (adapter.editor_update_needed_.exchange(false)) adapter.UpdateEditor();
    });
}
