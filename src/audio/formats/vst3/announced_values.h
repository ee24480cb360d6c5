#pragma once

#include <cmath>

#include "audio/formats/shell/per_parameter.h"
#include "base/core/threads/shared.h"

// Hosts say a value on their user-interface thread before a block brings it. They expect to read it back until then, or
// until the parameter gets another one. `id` as in YHostMessages.
class YAnnouncedValues {
public:
    explicit YAnnouncedValues(int32_t count) : values_(count) {}

    void Announce(uint32_t id, double value, double current) {
        values_[id].value = value;
        values_[id].replaced = current;
        values_[id].block = block_;
    }
    void Withdraw(uint32_t id) { values_[id].replaced = NAN; }
    void WithdrawAll() {
        values_.ForEach([](uint32_t, Announced& its) { its.replaced = NAN; });
    }
    double Read(uint32_t id, double current) const {
        return current == values_[id].replaced ? values_[id].value.Get() : current;
    }

    void BeginBlock() { block_ = block_ + 1; }
    // Those that no block could bring yet: hosts may be done with processing, and look at what they have set.
    template <typename Take>
    void TakeNew(Take&& take) {  // take(id, value)
        values_.ForEach([&](uint32_t id, Announced& its) {
            if (std::isnan(its.replaced) || its.block != block_) return;
            its.replaced = NAN;
            take(id, its.value);
        });
    }

private:
    struct Announced {
        YSharedValue value = 0, replaced = NAN;
        YShared<uint32_t> block = 0;  // the last that had begun by then
    };

    YPerParameter<Announced> values_;
    YShared<uint32_t> block_ = 0;
};
