/*
 * Reshapes a period in place and stores the settings for it. Warp applies its steps in a fixed
 * order, each working on the result of the one before: delay, skews, moving the middle, added
 * harmonics. Steps that read at other positions first copy the period to the scratch one, whose
 * former content is lost.
 */
#include "base/dsp/generator/operations.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "base/dsp/vector_block.h"
#include "base/streams/xml/store_limited.h"

namespace {

constexpr int32_t kLast = kYPeriodLength - 1, kHalf = kYPeriodLength / 2;

bool IsSet(double value) { return std::fabs(value) >= 1e-20; }

// `source` gives for each position in the new period the one in the old period that is read there, both from 0 to 1.
template <typename Source>
void Bend(YPeriod& period, YPeriod& old, Source source) {
    old = period;
    for (int32_t i = 0; i <= kLast; ++i) period[i] = YReadPeriod(old, source(1.0 * i / kLast) * kLast);
}

void Delay(YPeriod& period, double phase) {
    // The mask works as a modulo because the length is a power of two. It wraps negative shifts
    // too: -0.25 becomes three quarters later, the same as a quarter earlier.
    const auto shift = static_cast<int32_t>(std::floor(phase * kYPeriodLength + 0.5)) & kLast;
    std::rotate(period.begin(), period.end() - shift, period.end());
}

void StretchHalf(const YPeriod& source, int32_t start, std::span<float> target) {
    // Both ends of the half are hit exactly. The target needs two values or more, or this divides
    // by zero.
    const double step = (kHalf - 1.0) / static_cast<double>(target.size() - 1);
    for (size_t i = 0; i < target.size(); ++i) target[i] = YReadPeriod(source, start + static_cast<double>(i) * step);
}

void MoveMiddle(YPeriod& period, YPeriod& old, double amount) {
    // Leaves at least two values on either side, as StretchHalf requires. An amount of 0.5 spreads
    // the first half over about three quarters of the period.
    const int32_t middle = kHalf + static_cast<int32_t>((kHalf - 2) * std::clamp(amount, -1.0, 1.0));
    old = period;
    StretchHalf(old, 0, std::span(period).first(middle));
    StretchHalf(old, kHalf, std::span(period).subspan(middle));
}

}  // namespace

YSignalOperations::YSignalOperations() {
    Transform.AddBoundaryPoints(0, 1);
    AmplitudeTransform.AddBoundaryPoints(-1, 1);
}

void YSignalOperations::Warp(YPeriod& period, YPeriod& scratch) const {
    if (IsSet(Phase)) Delay(period, Phase);
    if (IsSet(Skew)) {
        // The cubic keeps 0, 0.5 and 1 in place. At Skew 1 the slope is 3 at the ends and 0 in the
        // middle; more would read backwards there.
        const double slope = std::pow(3, Skew);  // at both ends of a cubic through the middle
        Bend(period, scratch, [slope](double x) { return (((2 * slope - 2) * x + 3 - 3 * slope) * x + slope) * x; });
    }
    if (IsSet(FullSkew)) {
        // At 1 the power is 10, so the middle reads near the start, at 0.001; at -1 it reads near
        // the end, at 0.999.
        const double power = std::pow(10, std::fabs(FullSkew));
        Bend(period, scratch, [&](double x) { return FullSkew > 0 ? std::pow(x, power) : 1 - std::pow(1 - x, power); });
    }
    if (IsSet(Halve)) MoveMiddle(period, scratch, Halve);

    if (std::ranges::none_of(HarmonicAmplitudes, IsSet)) return;
    scratch = period;
    YVectorScale(period.data(), kYPeriodLength, static_cast<float>(Fundamental));
    for (int32_t h = 0; h < kAddedHarmonics; ++h) {
        if (!IsSet(HarmonicAmplitudes[h])) continue;
        const auto amplitude = static_cast<float>(HarmonicAmplitudes[h]);
        const double start = HarmonicPhases[h] * kYPeriodLength;
        // Reads the untouched copy h + 2 times as fast, so h = 0 is the second harmonic. Reading
        // the period itself would mix in harmonics already added. Positions run past the end,
        // which YReadPeriod has to cope with.
        for (int32_t i = 0; i <= kLast; ++i) period[i] += amplitude * YReadPeriod(scratch, start + (h + 2) * i);
    }
}

void YSignalOperations::Store(const YStoreContext& context) {
    constexpr double kLoudest = 100;
    YStoreLimited(context, "Phase", Phase, 0.0, -1, 1);
    YStoreLimited(context, "Skew", Skew, 0.0, -1, 1);
    YStoreLimited(context, "FullSkew", FullSkew, 0.0, -1, 1);
    YStoreLimited(context, "Halve", Halve, 0.0, -1, 1);
    YStoreFlag(context, "TransformEnable", TransformEnable, false);
    YStoreFlag(context, "AmplitudeTransformEnable", AmplitudeTransformEnable, false);
    for (int32_t h = 0; h < kAddedHarmonics; ++h) {
        // Keys carry the harmonic's number, so they begin with Harmonic2.
        const YString number = YString::FromInt(h + 2);
        YStoreLimited(context, "Harmonic" + number, HarmonicAmplitudes[h], 0.0, -kLoudest, kLoudest);
        YStoreLimited(context, "HarmonicPhase" + number, HarmonicPhases[h], 0.0, -1, 1);
    }
    YStoreLimited(context, "Fundamental", Fundamental, 1.0, -kLoudest, kLoudest);
    const auto store_curve = [&](const YString& name, YEnvelope& curve) {
        if (context.store || context.item->HasSubItem(name)) curve.Store(YSubContext(context, name));
    };
    store_curve("Transform", Transform);
    store_curve("AmplitudeTransform", AmplitudeTransform);
}
