#include "audio/product/magnitude_filter.h"

#include <emmintrin.h>

#include <algorithm>
#include <span>

#include "audio/equalizer/band_design.h"
#include "base/primitives/levels.h"
#include "base/primitives/vector/vector.h"

namespace {

constexpr int32_t kBins = YMagnitudeTable::kFrame / 2;

using Section = YMagnitudeTable::Section;
using Band = YMagnitudeTable::Band;

constexpr int32_t kRun = 64;  // bins at a time: their products stay in the nearest cache

YSIGNAL_INLINE void ComputePowers(std::span<const Section> sections, const double* sine_squares, float* powers) {
    constexpr size_t kGroup = 20;  // sections to a division: their squared magnitudes lie between 1e-13 and 1e6 each
    alignas(16) double numerators[kRun], denominators[kRun];
    std::fill_n(numerators, kRun, 1.0);
    std::fill_n(denominators, kRun, 1.0);
    for (size_t i = 0; i < sections.size(); ++i) {
        if (i > 0 && i % kGroup == 0) {
            for (int32_t k = 0; k < kRun; ++k) numerators[k] /= denominators[k];
            std::fill_n(denominators, kRun, 1.0);
        }
        const Section section = sections[i];
        for (int32_t k = 0; k < kRun; ++k) {
            numerators[k] *= section.numerator(sine_squares[k]);
            denominators[k] *= section.denominator(sine_squares[k]);
        }
    }
    const __m128d least = _mm_set1_pd(1e-37), largest = _mm_set1_pd(1e37);  // no float beyond is a normal one
    for (int32_t k = 0; k < kRun; k += 2) {
        const __m128d power = _mm_div_pd(_mm_load_pd(numerators + k), _mm_load_pd(denominators + k));
        const __m128 limited = _mm_cvtpd_ps(_mm_min_pd(_mm_max_pd(power, least), largest));
        _mm_storel_pi(reinterpret_cast<__m64*>(powers + k), limited);
    }
}

YSIGNAL_INLINE void ComputeGains(std::span<Band> bands, double mix, const double* sine_squares, float* gains) {
    for (int32_t start = 0; start < kBins; start += kRun) {
        alignas(16) double magnitudes[kRun];
        std::fill_n(magnitudes, kRun, 1.0);
        for (Band& band : bands) {
            if (band.sections.empty()) continue;
            float* powers = &band.powers[start];
            if (band.changed) ComputePowers(band.sections, sine_squares + start, powers);
            for (int32_t k = 0; k < kRun; ++k) magnitudes[k] *= powers[k];
        }
        for (int32_t k = 0; k < kRun; k += 2) {  // std::sqrt would take them one by one
            _mm_store_pd(magnitudes + k, _mm_sqrt_pd(_mm_load_pd(magnitudes + k)));
        }
        for (int32_t k = 0; k < kRun; ++k) {
            gains[2 * (start + k)] = gains[2 * (start + k) + 1] = static_cast<float>(1 - mix + mix * magnitudes[k]);
        }
    }
}

void ComputeGainsSSE2(std::span<Band> bands, double mix, const double* sine_squares, float* gains) {
    ComputeGains(bands, mix, sine_squares, gains);
}
__attribute__((target("avx"))) void ComputeGainsAVX(std::span<Band> bands, double mix, const double* sine_squares,
                                                    float* gains) {
    ComputeGains(bands, mix, sine_squares, gains);
}

}  // namespace

void YMagnitudeTable::Prepare(int32_t capacity) {
    sine_squares_.resize(kBins);
    gains_.resize(kFrame);
    for (int32_t k = 0; k < kBins; ++k) sine_squares_[k] = YAudioFilters::SquaredMagnitude::SineSquareOf(k, kFrame);
    bands_.resize(static_cast<size_t>(capacity / kYSlotsPerBand + 1));
    for (Band& band : bands_) {
        band.sections.reserve(kYSlotsPerBand);
        band.powers.resize(kBins);
    }
    taken_.reserve(kYSlotsPerBand);
    valid_ = false;
}

void YMagnitudeTable::TakeSections() {
    int32_t i = 0, end_slot = 0;
    for (Band& band : bands_) {
        end_slot += kYSlotsPerBand;
        taken_.clear();
        for (; i < set_->Count() && set_->SlotOf(i) < end_slot; ++i) {
            taken_.push_back({NumeratorOf((*set_)[i]), DenominatorOf((*set_)[i])});
        }
        band.changed = taken_ != band.sections;
        std::swap(taken_, band.sections);
    }
}

const float* YMagnitudeTable::Gains() {
    if (!valid_) {
        TakeSections();
        const auto compute_gains = YSignal_ProcessorLevel == 4 ? ComputeGainsAVX : ComputeGainsSSE2;
        compute_gains(bands_, mix_, sine_squares_.data(), gains_.data());
        valid_ = true;
    }
    return gains_.data();
}

void YMagnitudeFilter::OnSpectrum(int32_t size, float* spectrum) {
    YSignal_Multiply_F32(spectrum, table_->Gains(), spectrum, size);
}
