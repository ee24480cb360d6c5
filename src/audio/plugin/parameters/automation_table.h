#pragma once

#include <memory>
#include <vector>

#include "audio/plugin/parameters/automation.h"

// The plug-in's flat list of parameters: which adapter serves which index. First come the host's, complete before the
// plug-in is handed out, since the host looks them up on any thread. Behind them may stand temporary ones, which the
// host doesn't see and which change under the plug-in's three locks.
class YAutomationTable {
public:
    explicit YAutomationTable(YHostParameters& plugin) : plugin_(plugin) {}

    // In the order of their keys; those of one key in the order in which they were added.
    void Add(std::unique_ptr<YAutomationAdapter> adapter, bool temporary = false);
    void AddForeign(YAutomationAdapter& adapter, bool temporary = false);  // stays its owner's
    void DestroyTemporary();

    int32_t Count() const { return host_.count; }
    int32_t TotalCount() const { return host_.count + temporary_.count; }
    // The adapter that owns the index; throws "Undefined automation adapter." when none does.
    YAutomationAdapter& Find(int32_t index) const;
    template <typename Work>
    void ForEach(Work&& work) const {  // adapter, in the order of the indices
        for (const Run* run : {&host_, &temporary_}) {
            for (YAutomationAdapter* adapter : run->adapters) work(*adapter);
        }
    }
    void UpdateEditor() const;  // of those that asked for it

private:
    struct Run {
        std::vector<YAutomationAdapter*> adapters;
        std::vector<std::unique_ptr<YAutomationAdapter>> owned;
        int32_t count = 0;  // of parameters
    };

    YHostParameters& plugin_;
    Run host_, temporary_;
};
