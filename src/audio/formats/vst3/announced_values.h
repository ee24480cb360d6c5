#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

#include "base/core/threads/shared.h"

namespace Vst3 {

// A host tells the controller a new value at once, and the processor with a later block. In between it expects to read
// back what it has told. `index` is the parameter's in the host's list. Any thread.
class AnnouncedValues {
public:
    explicit AnnouncedValues(int32_t count) : values_(static_cast<size_t>(count), NAN) {}

    void Announce(int32_t index, double value) { values_[index] = value; }
    void Forget(int32_t index) { values_[index] = NAN; }  // the plug-in knows better from now on
    void ForgetAll() {
        for (YSharedValue& value : values_) value = NAN;
    }
    double Get(int32_t index, double otherwise) const {
        const double value = values_[index];
        return std::isnan(value) ? otherwise : value;
    }

private:
    std::vector<YSharedValue> values_;
};

}  // namespace Vst3
