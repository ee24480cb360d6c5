#include "audio/analyzer/analysis_format.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

#include "base/dsp/denormal_guard.h"
#include "base/dsp/filters/filter_cascade.h"
#include "base/primitives/vector/vector.h"

LowpassCascade::LowpassCascade(double frequency, double sample_rate) {
    const double w = 2 * std::numbers::pi * frequency / sample_rate;
    for (int32_t i = 0; i < 4; ++i) {
        auto& section = sections_[i];
        section.cos_w = std::cos(w);
        section.alpha = std::sin(w) / (2 * YAudioFilters::ButterworthQ(4, i));
        section.type = YAudioFilters::FilterType::LowPass;
        section.DesignBiquad(1);
    }
}

void LowpassCascade::PrepareStates(States& states) const {
    for (size_t i = 0; i < states.size(); ++i) states[i].UpdateFloat(sections_[i]);
}

void LowpassCascade::Process(States& states, const float* source, float* destination, int32_t count) const {
    for (auto& state : states) {
        YSignal_IIRFilter_F32(source, destination, count, state.Float());
        YSignal_AddConstantInPlace_F32(kYDenormalGuard, destination, count);
        source = destination;
    }
}

namespace {

int32_t Decimation(double sample_rate) {
    if (sample_rate <= 100000) return 1;
    const auto factor = static_cast<int32_t>(std::bit_ceil(static_cast<uint32_t>(sample_rate) / 50000));
    return sample_rate / factor < 50000 ? factor / 2 : factor;
}

int32_t WindowLength(const YAnalysisFormat& format) {
    const int32_t shortest = std::min(format.settings.size, static_cast<int32_t>(format.Rate() * 0.02));
    const double stretch = 1 - format.settings.time_resolution;
    return shortest + static_cast<int32_t>((format.settings.size - shortest) * stretch * stretch);
}

}  // namespace

YAnalysisFormat::YAnalysisFormat(const Settings& from)
    : settings(from),
      decimation(Decimation(settings.sample_rate)),
      axis(20, YSpectrumTop(Rate()), kYSpectrumPoints),
      map(settings.size, Rate(), axis) {
    window.Generate(WindowLength(*this), settings.window);
    for (int32_t band = 0; band < kBands; ++band) {
        const int32_t first = FirstPoint(band), last = LastPoint(band);
        band_maps[band] =
            BinMap(settings.size, Rate() / (1 << band), YLogFrequencyAxis(axis[first], axis[last], last - first + 1));
    }
}
