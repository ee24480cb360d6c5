#pragma once

#include <cstdint>
#include <memory>

#include "base/dsp/filters/filter.h"
#include "base/primitives/iir/iir.h"

namespace YAudioFilters {

// The memory of one section in one channel. Update gives it the section's coefficients when they are new; the first
// time it allocates, so call it while processing is prepared. New coefficients keep the memory: the sound goes on.
class FilterState {
public:
    void Update(const Filter<double>& filter);      // for what is heard
    void UpdateFloat(const Filter<float>& filter);  // for what is only measured
    void Release();
    void Reset();  // silence; the next Update loads the coefficients, whatever section they belong to
    void Imitate(const FilterState& other);  // takes its coefficients and memory, once both have had an Update

    YSignal_IIRState* Double() const { return double_.get(); }
    YSignal_IIRState* Float() const { return float_.get(); }

private:
    struct DoubleDeleter {
        void operator()(YSignal_IIRState* state) const { YSignal_IIRFreeDoubleTaps_F32(state); }
    };
    struct FloatDeleter {
        void operator()(YSignal_IIRState* state) const { YSignal_IIRFree_F32(state); }
    };

    std::unique_ptr<YSignal_IIRState, DoubleDeleter> double_;
    std::unique_ptr<YSignal_IIRState, FloatDeleter> float_;
    uint32_t double_version_ = 0, float_version_ = 0;
};

}  // namespace YAudioFilters

// One section over a block; `destination` may be `source`.
void YVectorStage(const YAudioFilters::Filter<double>& filter, YAudioFilters::FilterState& state, const float* source,
                  float* destination, int32_t count);
