#pragma once

#include <array>
#include <tuple>

#include "base/dsp/envelopes/envelope.h"
#include "base/dsp/generator/shapes.h"

// What the signal generator does to a period once its layers are blended.
struct YSignalOperations {
    static constexpr int32_t kAddedHarmonics = 7;  // the second to the eighth

    YSignalOperations();

    // Phase, skews, midpoint and added harmonics, in this order. `scratch` is overwritten.
    void Warp(YPeriod& period, YPeriod& scratch) const;
    void Store(const YStoreContext& context);

    // -1 to 1 each
    double Phase = 0;     // delays by this part of the period
    double Skew = 0;      // hurries or lingers at both ends alike
    double FullSkew = 0;  // pushes the whole period towards one end
    double Halve = 0;     // moves its middle

    // The period itself, played several times as fast and added
    std::array<double, kAddedHarmonics> HarmonicAmplitudes = {};
    std::array<double, kAddedHarmonics> HarmonicPhases = {};  // in periods
    double Fundamental = 1;                                   // counts only beside them

    bool TransformEnable = false;
    YEnvelope Transform;  // from a position in the new period to the one in the old period that is read there
    bool AmplitudeTransformEnable = false;
    YEnvelope AmplitudeTransform{-1, 1, -1, 1};  // from a value to the new one

    // Every setting above: one that is missing here can be seen in an editor, but not heard.
    static constexpr auto AllSettings() {
        using S = YSignalOperations;
        return std::tuple(&S::Phase, &S::Skew, &S::FullSkew, &S::Halve, &S::HarmonicAmplitudes, &S::HarmonicPhases,
                          &S::Fundamental, &S::TransformEnable, &S::Transform, &S::AmplitudeTransformEnable,
                          &S::AmplitudeTransform);
    }
};
