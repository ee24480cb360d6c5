#include "editor/equalizer/band_fields.h"

#include "audio/equalizer/value_q.h"
#include "base/values/frequency.h"
#include "editor/equalizer/equalizer_view.h"

namespace {

// Bound only when it is complete, so that making it leaves the variable alone.
template <typename Value, typename T>
std::unique_ptr<Value> Make(T& variable, T default_value, T from, T to) {
    auto value = std::make_unique<Value>(default_value, from, to);
    value->Bind(&variable);
    return value;
}

constexpr YString kHelp[] = {
    "<name>Frequency</name> defines band central frequency, which has different meaning depending of filter type.",

    "<name>Q</name> defines bandwidth. Note that Q is an engineering term and the higher it is, the lower the "
    "bandwidth. Therefore our implementation is trying to be more user-friendly, and by increasing the value (thus to "
    "the right), the bandwidth is increased as well. The editor still displays the Q value correctly.",

    "<name>Gain</name> defines how the particular frequencies are amplified or attenuated. This parameter is used only "
    "by peak and shelf filters.",

    "<name>Depth</name> defines gain of the created harmonics. At <value>100%</value> every harmonic has the gain of "
    "the band itself. Lower values give the higher harmonics less and less gain, and with a negative depth boosts and "
    "cuts take turns.",

    "<name>Semitones</name> defines frequency of the harmonics. With the default of <value>12</value> semitones the "
    "harmonics of a band at 100 Hz lie at 200 Hz, 400 Hz and so on. In <reference>Linear</reference> mode the value "
    "only changes the ratio between them.",

    "<name>Maximal count</name> defines maximum number of harmonics created.",
};

}  // namespace

std::unique_ptr<YValue> YMakeBandValue(YEqualizerView& view, int32_t index, YBandField field) {
    BandPoint& band = view.Bands()[index];
    const BandPoint start = view.DefaultBand(index);
    switch (field) {
        case YBandField::Frequency:
            return Make<YValueFrequencyLog>(band.X, start.X, BandPoint::kMinX, BandPoint::kMaxX);
        case YBandField::Q: return std::make_unique<YValueQ>(&band.q, view.Kind().q_scale);
        case YBandField::Gain: return Make<YValueGain>(band.Y, start.Y, -BandPoint::kMaxGain, BandPoint::kMaxGain);
        case YBandField::HarmonicsDepth:
            return Make<YValuePercents>(band.HarmonicsDepth, start.HarmonicsDepth, -1.0, 1.0);
        case YBandField::HarmonicsSemitones: {
            auto value = Make<YValueNumber<double>>(band.HarmonicsSemitones, start.HarmonicsSemitones,
                                                    BandPoint::kMinSemitones, BandPoint::kMaxSemitones);
            value->format = "{0.02}";
            return value;
        }
        default:
            return Make<YValueNumber<int32_t>>(band.HarmonicsMaxCount, start.HarmonicsMaxCount, 1,
                                               BandPoint::kMaxHarmonics);
    }
}

bool YBandFieldApplies(const BandPoint& band, YBandField field) {
    if (field == YBandField::Gain) return YIsPeakOrShelf(band.type);
    if (field == YBandField::Q) return YHasQ(band.type);
    return true;
}

YString YBandFieldHelp(YBandField field) { return YTranslate(kHelp[static_cast<size_t>(field)]); }
