#pragma once

#include <array>

#include "audio/plugin/parameters/parameter_info.h"
#include "base/streams/xml/storable.h"

// A modulator's settings that the host can automate, in the order in which it gets them.
// clang-format off
enum class YLFOValue : int32_t {
    Enabled, Frequency, SideChain, Automated,

    FollowerModulation, Attack, Release, Hold, RMSLength, FollowerPhase, FollowerInterval, FollowerThreshold,
    LevelMin, LevelMax, BandPassMin, BandPassMax, BandPassQ,

    EnvelopeModulation, ThresholdOn, ThresholdOff, GateRMSLength, EnvelopePhase, EnvelopeInterval,

    RandomModulation, RandomSpeed, RandomSmoothness, RandomPhase, RandomInterval,

    PitchModulation, ShiftOctaves, ShiftSemitones, ShiftCents, MinFrequency, MaxFrequency, MinRecognized, MaxRecognized,
    Stabilization, PitchSpeed, PitchThreshold, Accuracy, AutoTuneSpeed, AutoTuneDepth,

    Count
};
// clang-format on

// Their descriptions, with name, range, default, scale and text. Any thread may read and write the values.
class YLFOValues {
public:
    YLFOValues();

    double operator[](YLFOValue which) const { return infos_[static_cast<size_t>(which)].GetEffectiveValue(); }
    YParameterInfo& Info(YLFOValue which) { return infos_[static_cast<size_t>(which)]; }

    void Reset();
    // Both ways. All those of one subitem, which is the context's item; or one alone.
    void Store(const YStoreContext& context, const YString& subitem);
    void Store(const YStoreContext& context, YLFOValue which);

private:
    std::array<YParameterInfo, static_cast<size_t>(YLFOValue::Count)> infos_;
};
