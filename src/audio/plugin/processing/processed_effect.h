#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

#include "audio/plugin/effect/sound_report.h"

// What does the work on the sound, as the processing around it sees it. Called under the processing lock.
class YProcessedEffect {
public:
    virtual void PrepareEffect(int32_t /*channels*/, double /*sample_rate*/) {}  // the latency may change here
    virtual int32_t GetEffectLatency() { return 0; }                             // at the processing rate
    virtual int32_t GetEffectTailLength() { return -1; }                         // likewise; -1: without end or unknown
    // All settings may have been replaced: from the next block on the old sound fades into the new one.
    virtual void FadeToNewSettings() {}
    // For the gain compensation, after each block: its output gain, a report, and by how much the rest of the effect changes
    // the power of each frequency
    virtual double GetOutputGain() { return 1; }
    virtual YSoundReport ReportSound() { return {}; }
    virtual void GetPowers(std::span<const double> /*frequencies*/, std::span<double> powers) {
        std::ranges::fill(powers, 1.0);
    }
    // Once a block, before it is cut into pieces
    virtual void PrepareForProcessingOnce(int32_t /*count*/) {}
    virtual bool MovesParameters() { return false; }  // then it gets pieces as short as those of a glide
    // Separate buffers, which it may change. Inputs are null for a plug-in without any.
    virtual void Process(float** inputs, float** outputs, int32_t count) = 0;
    // Once a block, still at the processing rate: the channels as the host will get them
    virtual void FeedFinalOutputMeters(const float* const* /*outputs*/, int32_t /*channels*/, int32_t /*count*/) {}
    virtual bool NeedsDownsamplingFilter() { return true; }  // in normal quality an effect may see to that itself
    virtual void OnParameterUpdate() {}                      // after quiet changes of parameters

protected:
    ~YProcessedEffect() = default;
};
