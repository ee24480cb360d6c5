#pragma once

#include <memory>
#include <vector>

#include "plugin/automation.h"

// The host's flat list of parameters: which adapter serves which index. Changed only while all three locks of the
// plug-in are held; looked up from any thread.
class YAutomationTable {
public:
    void Add(std::unique_ptr<YAutomationAdapter> adapter);
    void AddForeign(YAutomationAdapter& adapter);  // stays its owner's

    void Rebuild();  // orders the adapters and gives them their indices
    void DestroyTemporary();
    void Clear();

    int32_t HostCount() const { return host_count_; }    // what the host sees
    int32_t TotalCount() const { return total_count_; }  // with the temporary ones

    // The adapter that owns the index; throws "Undefined automation adapter." when none does.
    YAutomationAdapter& Find(int32_t index) const;
    const std::vector<YAutomationAdapter*>& Adapters() const { return adapters_; }
    const std::vector<int32_t>& InterpolatedIndices() const { return interpolated_; }

    const YString& GetId(int32_t index) const;  // of the adapter, its group and the parameter's own name
    // A name that was stored by this or an older version; -1 when nothing fits. `id` receives today's name.
    int32_t FindByName(const YString& name, YString* id = nullptr) const;

private:
    std::vector<YAutomationAdapter*> adapters_;
    std::vector<std::unique_ptr<YAutomationAdapter>> owned_;
    std::vector<int32_t> interpolated_;
    std::vector<YString> ids_;  // by index
    int32_t host_count_ = 0;
    int32_t total_count_ = 0;
};
