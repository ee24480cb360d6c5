/*
 * Runs a chain of two filter sections over each channel; SetFormat has to come before Process,
 * since it designs them and sets the number of channels.
 */
#include "base/dsp/meters/k_weighting.h"

#include "base/dsp/denormal_guard.h"
#include "base/dsp/filters/filter_cascade.h"

void YKWeighting::SetFormat(int channels, double sample_rate) {
    channels_ = channels;
    YAudioFilters::FilterCascade<kSections> design;
    DesignKWeighting(design, sample_rate);
    // The states lie channel by channel: channel 1 has entries 2 and 3. More than kMaxChannels
    // channels would run past the array.
    for (int i = 0; i < kSections * channels_; ++i) {
        states_[i].Reset();
        states_[i].Update(design.sections[i % kSections]);
    }
}

void YKWeighting::Reset() {
    for (int i = 0; i < kSections * channels_; ++i) YSignal_IIRResetDoubleTaps_F32(states_[i].Double());
}

void YKWeighting::Process(const float* const* sources, float* const* destinations, int count) {
    YSignal_IIRState* chains[kSections * kMaxChannels];
    for (int i = 0; i < kSections * channels_; ++i) chains[i] = states_[i].Double();
    YSignal_IIRFilterChainDoubleTaps_F32(sources, destinations, count, channels_, chains, kSections, kYDenormalGuard);
}
