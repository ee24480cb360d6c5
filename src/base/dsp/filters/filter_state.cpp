/*
 * Keeps the running memory of an IIR section in step with its design. Both update methods go
 * through Load, which compares version numbers and then creates the state, exchanges its taps or
 * does nothing. YVectorStage is the usual round for one block: update, filter, add the guard.
 */
#include "base/dsp/filters/filter_state.h"

#include <new>

#include "base/dsp/denormal_guard.h"
#include "base/primitives/vector/vector.h"

namespace YAudioFilters {

namespace {

// Loads the taps of a newer design into the state, or creates it.
template <typename State, typename T>
void Load(State& state, uint32_t& version, const Filter<T>& filter,
          int32_t (*create)(YSignal_IIRState**, const T*, int32_t, const T*),
          int32_t (*set)(const T*, YSignal_IIRState*)) {
    // The pointer is tested as well because Release drops the state but leaves the version, and a
    // new state is needed even for an unchanged design.
    if (state && version == filter.version) return;
    // In the order b0, b1, b2, a0, a1, a2. a0 is 1 after the division, and the feedback taps get
    // their usual sign back.
    const T taps[] = {filter.b0, filter.b1, filter.b2, 1, -filter.minus_a1, -filter.minus_a2};
    if (state) {
        set(taps, state.get());
    } else {
        YSignal_IIRState* created = nullptr;
        create(&created, taps, 1, nullptr);
        if (!created) throw std::bad_alloc();
        state.reset(created);
    }
    version = filter.version;
}

}  // namespace

void FilterState::Update(const Filter<double>& filter) {
    Load(double_, double_version_, filter, YSignal_IIRCreateBiquadDoubleTaps_F32, YSignal_IIRSetDoubleTaps_F32);
}

void FilterState::UpdateFloat(const Filter<float>& filter) {
    Load(float_, float_version_, filter, YSignal_IIRCreateBiquad_F32, YSignal_IIRSetTaps_F32);
}

void FilterState::Release() {
    double_.reset();
    float_.reset();
}

void FilterState::Reset() {
    if (double_) YSignal_IIRResetDoubleTaps_F32(double_.get());
    double_version_ = 0;  // designed sections start at 1
}

// The version is copied along with the taps, so the next Update with the same design finds nothing
// to load.
void FilterState::Imitate(const FilterState& other) {
    YSignal_IIRCopyDoubleTaps_F32(other.Double(), Double());
    double_version_ = other.double_version_;
}

}  // namespace YAudioFilters

void YVectorStage(const YAudioFilters::Filter<double>& filter, YAudioFilters::FilterState& state, const float* source,
                  float* destination, int32_t count) {
    state.Update(filter);
    YSignal_IIRFilterDoubleTaps_F32(source, destination, count, state.Double());
    YSignal_AddConstantInPlace_F32(kYDenormalGuard, destination, count);
}
