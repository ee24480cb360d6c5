#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

#include "base/core/threads/shared.h"

// Hosts say a value on their user-interface thread before a block brings it. They expect to read it back until then, or
// until the parameter gets another one.
class YAnnouncedValues {
public:
    void Resize(size_t count) { values_.resize(count); }

    void Announce(size_t index, double value, double current) {
        values_[index].value = value;
        values_[index].replaced = current;
        values_[index].block = block_;
    }
    void Withdraw(size_t index) { values_[index].replaced = NAN; }
    void WithdrawAll() { std::ranges::fill(values_, Announced()); }
    double Read(size_t index, double current) const {
        return current == values_[index].replaced ? values_[index].value.Get() : current;
    }

    void BeginBlock() { block_ = block_ + 1; }
    // Those that no block could bring yet: hosts may be done with processing, and look at what they have set.
    template <typename Take>
    void TakeNew(Take&& take) {
        for (size_t index = 0; index < values_.size(); ++index) {
            if (std::isnan(values_[index].replaced) || values_[index].block != block_) continue;
            Withdraw(index);
            take(index, values_[index].value);
        }
    }

private:
    struct Announced {
        YSharedValue value = 0, replaced = NAN;
        YShared<uint32_t> block = 0;  // the last that had begun by then
    };

    std::vector<Announced> values_;
    YShared<uint32_t> block_ = 0;
};
