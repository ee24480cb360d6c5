#pragma once

#include <memory>
#include <vector>

#include "plugin/automation.h"

// The host's flat list of parameters: which adapter serves which index. Complete before the plug-in is handed out.
class YAutomationTable {
public:
    void Add(std::unique_ptr<YAutomationAdapter> adapter);
    void AddForeign(YAutomationAdapter& adapter) { adapters_.push_back(&adapter); }  // stays its owner's
    void Rebuild();  // orders the adapters and gives them their indices

    int32_t Count() const { return count_; }
    const std::vector<YAutomationAdapter*>& Adapters() const { return adapters_; }
    // The adapter that owns the index; throws "Undefined automation adapter." when none does.
    YAutomationAdapter& Find(int32_t index) const;

private:
    std::vector<YAutomationAdapter*> adapters_;
    std::vector<std::unique_ptr<YAutomationAdapter>> owned_;
    int32_t count_ = 0;
};
