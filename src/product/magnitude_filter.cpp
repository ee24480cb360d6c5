/*
 * Filters by scaling a spectrum with the magnitude response of a section set. The table works out
 * its gains on the first request after it became invalid and then reuses them, and the filter
 * multiplies each spectrum it is given by them. Prepare must come before the first request,
 * because it sizes the arrays.
 */
#include "product/magnitude_filter.h"

#include <algorithm>
#include <cmath>

#include "dsp/filter_response.h"
#include "primitives/vector.h"

namespace {

constexpr int32_t kBins = YMagnitudeTable::kFrame / 2;

}  // namespace

void YMagnitudeTable::Prepare() {
    places_.resize(kBins);
    numerators_.resize(kBins);
    denominators_.resize(kBins);
    gains_.resize(kFrame);
    for (int32_t k = 0; k < kBins; ++k) places_[k] = YAudioFilters::SquaredMagnitude::PlaceOf(k, kFrame);
    valid_ = false;
}

const float* YMagnitudeTable::Gains() {
    if (!valid_) Compute();
    return gains_.data();
}

void YMagnitudeTable::Compute() {
    // Products of several sections are divided once: their squared magnitudes lie between 1e-13 and 1e6 each.
    constexpr int32_t group = 8;
    std::fill(numerators_.begin(), numerators_.end(), 1.0);
    std::fill(denominators_.begin(), denominators_.end(), 1.0);
    for (int32_t i = 0; i < set_->Count(); ++i) {
        const auto& section = (*set_)[i];
        const auto numerator = NumeratorOf(section), denominator = DenominatorOf(section);
        for (int32_t k = 0; k < kBins; ++k) {
            numerators_[k] *= numerator(places_[k]);
            denominators_[k] *= denominator(places_[k]);
        }
        // Eight factors of 1e-13 make 1e-104, well within a double, whereas a long run of sections
        // could underflow.
        if (i % group == group - 1) {
            for (int32_t k = 0; k < kBins; ++k) {
                numerators_[k] /= denominators_[k];
                denominators_[k] = 1;
            }
        }
    }
    for (int32_t k = 0; k < kBins; ++k) {
        const double magnitude = std::sqrt(std::max(numerators_[k] / denominators_[k], 0.0));
        // Both floats of a bin get the same gain, so its phase is kept. Half wet with a magnitude
        // of 3 gives 2.
        gains_[2 * k] = gains_[2 * k + 1] = static_cast<float>(1 - mix_ + mix_ * magnitude);
    }
    valid_ = true;
}

void YMagnitudeFilter::OnSpectrum(int32_t size, float* spectrum) {
    // Without a table the spectrum passes unchanged.
    if (table_) YSignal_Multiply_F32(spectrum, table_->Gains(), spectrum, size);
}
