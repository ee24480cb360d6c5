#include "audio/product/magnitude_filter.h"

#include <emmintrin.h>

#include <algorithm>

#include "base/dsp/filters/filter_response.h"
#include "base/primitives/levels.h"
#include "base/primitives/vector/vector.h"

namespace {

constexpr int32_t kBins = YMagnitudeTable::kFrame / 2;

YSIGNAL_INLINE void ComputeGains(const YSectionSet& set, double mix, const double* sine_squares, float* gains) {
    constexpr int32_t kRun = 64;    // bins at a time: their products stay in the nearest cache
    constexpr int32_t kGroup = 20;  // sections to a division: their squared magnitudes lie between 1e-13 and 1e6 each
    for (int32_t start = 0; start < kBins; start += kRun, sine_squares += kRun, gains += 2 * kRun) {
        alignas(16) double powers[kRun];
        double numerators[kRun], denominators[kRun];
        std::fill_n(powers, kRun, 1.0);
        for (int32_t first = 0; first < set.Count(); first += kGroup) {
            std::fill_n(numerators, kRun, 1.0);
            std::fill_n(denominators, kRun, 1.0);
            for (int32_t i = first; i < std::min(first + kGroup, set.Count()); ++i) {
                const auto numerator = NumeratorOf(set[i]), denominator = DenominatorOf(set[i]);
                for (int32_t k = 0; k < kRun; ++k) {
                    numerators[k] *= numerator(sine_squares[k]);
                    denominators[k] *= denominator(sine_squares[k]);
                }
            }
            for (int32_t k = 0; k < kRun; ++k) powers[k] *= numerators[k] / denominators[k];
        }
        for (int32_t k = 0; k < kRun; k += 2) {  // std::sqrt would take them one by one
            _mm_store_pd(powers + k, _mm_sqrt_pd(_mm_max_pd(_mm_load_pd(powers + k), _mm_setzero_pd())));
        }
        for (int32_t k = 0; k < kRun; ++k) {
            gains[2 * k] = gains[2 * k + 1] = static_cast<float>(1 - mix + mix * powers[k]);
        }
    }
}

void ComputeGainsSSE2(const YSectionSet& set, double mix, const double* sine_squares, float* gains) {
    ComputeGains(set, mix, sine_squares, gains);
}
__attribute__((target("avx"))) void ComputeGainsAVX(const YSectionSet& set, double mix, const double* sine_squares,
                                                    float* gains) {
    ComputeGains(set, mix, sine_squares, gains);
}

}  // namespace

void YMagnitudeTable::Prepare() {
    sine_squares_.resize(kBins);
    gains_.resize(kFrame);
    for (int32_t k = 0; k < kBins; ++k) sine_squares_[k] = YAudioFilters::SquaredMagnitude::SineSquareOf(k, kFrame);
    valid_ = false;
}

const float* YMagnitudeTable::Gains() {
    if (!valid_) {
        const auto compute_gains = YSignal_ProcessorLevel == 4 ? ComputeGainsAVX : ComputeGainsSSE2;
        compute_gains(*set_, mix_, sine_squares_.data(), gains_.data());
        valid_ = true;
    }
    return gains_.data();
}

void YMagnitudeFilter::OnSpectrum(int32_t size, float* spectrum) {
    if (table_) YSignal_Multiply_F32(spectrum, table_->Gains(), spectrum, size);
}
