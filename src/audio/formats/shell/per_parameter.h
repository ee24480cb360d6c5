#pragma once

#include <algorithm>
#include <vector>

#include "audio/formats/shell/host_messages.h"

// A record for each parameter of the host's, and one for the bypass switch, by their ids in YHostMessages.
template <typename Record>
class YPerParameter {
public:
    explicit YPerParameter(int32_t count) : records_(static_cast<size_t>(count) + 1) {}

    Record& operator[](uint32_t id) { return records_[std::min<size_t>(id, records_.size() - 1)]; }
    const Record& operator[](uint32_t id) const { return records_[std::min<size_t>(id, records_.size() - 1)]; }

    template <typename Visit>
    void ForEach(Visit&& visit) {  // visit(id, record)
        for (uint32_t i = 0; i < records_.size(); ++i) {
            visit(i + 1 < records_.size() ? i : YHostMessages::kBypass, records_[i]);
        }
    }

private:
    std::vector<Record> records_;
};
