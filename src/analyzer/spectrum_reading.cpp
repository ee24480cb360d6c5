#include <algorithm>
#include <cmath>

#include "analyzer/spectral_analyzer.h"
#include "dsp/vector_block.h"
#include "primitives/math/vector_math.h"

namespace {

// A harmonic product: bins count as far as there is something at two, three and four times their frequency.
void Deharmonize(float* magnitudes, int32_t count, double amount) {
    const float loudest = YVectorMaxAbs(magnitudes, count);
    if (amount <= 1e-10 || loudest <= 1e-5f) return;
    const std::vector<float> original(magnitudes, magnitudes + count);
    const auto keep = static_cast<float>(std::pow(1 - amount, 16));
    for (int32_t harmonic = 2; harmonic <= 4; ++harmonic) {
        magnitudes[0] *= keep;
        for (int32_t i = 1; i < count; ++i) {
            const int64_t place = 1 + static_cast<int64_t>(i - 1) * harmonic;
            magnitudes[i] *= place < count ? keep + original[place] * (1 - keep) : keep;
        }
    }
    const float now = YVectorMaxAbs(magnitudes, count);
    if (now > 1e-20f) YVectorScale(magnitudes, count, loudest / now);
}

// How much of a place a band of the super-resolution gives; the shares of all bands add up to 1.
float BandShare(int32_t band, int32_t place) {
    const auto& edges = YAnalysisFormat::kBandEdges;
    const auto rise = [&](int32_t low, int32_t high) {
        return static_cast<float>(place - low) / static_cast<float>(high - low + 1);
    };
    if (band < 4 && place <= edges[band + 1]) return rise(edges[band + 2], edges[band + 1]);
    if (band > 0 && place >= edges[band + 1]) return 1 - rise(edges[band + 1], edges[band]);
    return 1;
}

}  // namespace

void YSpectralAnalyzer::GetSpectrum(AnalysisState& state, YSpectrum& spectrum, ProcessorKind kind,
                                    double deharmonize) {
    std::shared_ptr<const YAnalysisFormat> format;
    {
        const YLockGuard lock(*lock_);
        format = format_;
    }
    spectrum.fill(0);
    if (!format) return;

    // Only copying holds the state back from its next frame.
    const int32_t bins = format->Bins();
    std::vector<float> magnitudes(static_cast<size_t>(bins) * YAnalysisFormat::kBands);
    const auto band_magnitudes = [&](size_t band) { return &magnitudes[band * static_cast<size_t>(bins)]; };
    size_t band_count;
    {
        const YLockGuard lock(state.lock_);
        band_count = state.current_.bands.size();
        for (size_t b = 0; b < band_count; ++b) {
            const auto& processor = state.current_.bands[b].processors[static_cast<size_t>(kind)];
            if (!processor || processor->Bins() != bins) return;
            processor->GetResult(band_magnitudes(b));
        }
    }
    if (band_count == 0) return;

    for (size_t b = 0; b < band_count; ++b) {
        YSignal_Exp_F32(band_magnitudes(b), band_magnitudes(b), bins);
        Deharmonize(band_magnitudes(b), bins, deharmonize);
    }
    if (band_count == 1) {
        format->map.Map(magnitudes.data(), spectrum.data());
        return;
    }
    // Bands are blended in dB.
    for (int32_t b = 0; b < YAnalysisFormat::kBands; ++b) {
        const int32_t first = YAnalysisFormat::FirstPoint(b), last = YAnalysisFormat::LastPoint(b);
        YSpectrum points;
        format->band_maps[b].Map(band_magnitudes(static_cast<size_t>(b)), points.data());
        for (int32_t i = first; i <= last; ++i) {
            const float level = std::max(std::log(points[i - first]), BlockProcessor::kEmpty);
            spectrum[i] += level * BandShare(b, i);
        }
    }
    YSignal_Exp_F32(spectrum.data(), spectrum.data(), kYSpectrumPoints);
}
