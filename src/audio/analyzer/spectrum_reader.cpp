#include "audio/analyzer/spectrum_reader.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/vector_block.h"
#include "base/primitives/math/vector_math.h"
#include "base/primitives/vector/vector.h"

namespace {

constexpr float kSilence = BlockProcessor::kEmpty + 0.01f;  // an average of silence never quite reaches it

// A harmonic product: bins count as far as there is something at two, three and four times their frequency.
void Deharmonize(float* magnitudes, int32_t count, double amount) {
    const float loudest = YVectorMaxAbs(magnitudes, count);
    if (amount <= 1e-10 || loudest <= 1e-5f) return;
    const auto keep = static_cast<float>(std::pow(1 - amount, 16));
    magnitudes[0] *= keep * keep * keep;
    for (int32_t i = 1; i < count; ++i) {  // upwards, so that the harmonics of a bin are still what they were
        float product = magnitudes[i];
        for (int32_t harmonic = 2; harmonic <= 4; ++harmonic) {
            const int32_t bin = 1 + (i - 1) * harmonic;
            product *= bin < count ? keep + magnitudes[bin] * (1 - keep) : keep;
        }
        magnitudes[i] = product;
    }
    constexpr float kNothing = 1e-20f;  // too little to divide by
    const float now = YVectorMaxAbs(magnitudes, count);
    if (now > kNothing) YVectorScale(magnitudes, count, loudest / now);
}

// How much a band of the super-resolution contributes to a point; the shares of all bands add up to 1.
float BandShare(int32_t band, int32_t point) {
    const auto& edges = YAnalysisFormat::kBandEdges;
    const auto rise = [&](int32_t low, int32_t high) {
        return static_cast<float>(point - low) / static_cast<float>(high - low + 1);
    };
    if (band < 4 && point <= edges[band + 1]) return rise(edges[band + 2], edges[band + 1]);
    if (band > 0 && point >= edges[band + 1]) return 1 - rise(edges[band + 1], edges[band]);
    return 1;
}

}  // namespace

YSpectrumReader::YSpectrumReader(const YAnalysisFormat& format, bool super_resolution)
    : format_(format),
      band_count_(super_resolution ? YAnalysisFormat::kBands : 1),
      bins_(static_cast<size_t>(band_count_ * format.Bins())) {}

void YSpectrumReader::Read(AnalysisState& state, ProcessorKind kind, double deharmonize, YSpectrum& spectrum) {
    spectrum.fill(0);
    if (!CopyLevels(state, kind)) return;
    float loudest = 0;
    YSignal_Max_F32(bins_.data(), static_cast<int32_t>(bins_.size()), &loudest);
    if (loudest < kSilence) return spectrum.fill(std::exp(loudest));
    for (int32_t band = 0; band < band_count_; ++band) {
        YSignal_Exp_F32(BinsOf(band), BinsOf(band), format_.Bins());
        Deharmonize(BinsOf(band), format_.Bins(), std::clamp(deharmonize, 0.0, 1.0));
    }
    if (band_count_ == 1) {
        format_.map.Map(BinsOf(0), spectrum.data());
    } else {
        BlendBands(spectrum);
    }
}

// The audio thread waits for the state no longer than this copying takes.
bool YSpectrumReader::CopyLevels(AnalysisState& state, ProcessorKind kind) {
    const YLockGuard lock(state.lock_);
    if (std::ssize(state.current_.bands) != band_count_) return false;
    for (int32_t band = 0; band < band_count_; ++band) {
        const auto& processor = state.current_.bands[band].processors[static_cast<size_t>(kind)];
        if (!processor || processor->Bins() != format_.Bins()) return false;
        processor->GetResult(BinsOf(band));
    }
    return true;
}

// Weighs the logarithms, so that neighbouring bands go over into each other evenly in decibels.
void YSpectrumReader::BlendBands(YSpectrum& spectrum) {
    for (int32_t band = 0; band < band_count_; ++band) {
        const int32_t first = YAnalysisFormat::FirstPoint(band), last = YAnalysisFormat::LastPoint(band);
        YSpectrum points;
        format_.band_maps[band].Map(BinsOf(band), points.data());
        for (int32_t i = first; i <= last; ++i) {
            const float level = std::max(std::log(points[i - first]), BlockProcessor::kEmpty);
            spectrum[i] += level * BandShare(band, i);
        }
    }
    YSignal_Exp_F32(spectrum.data(), spectrum.data(), kYSpectrumPoints);
}
