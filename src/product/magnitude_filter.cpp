#include "product/magnitude_filter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "primitives/vector.h"

namespace {

constexpr int32_t kBins = YMagnitudeTable::kFrame / 2;

// |b0 + b1 z + b2 z^2|^2 on the unit circle as a polynomial of sin^2(w / 2), which keeps its precision near w = 0.
struct SquaredMagnitude {
    SquaredMagnitude(double b0, double b1, double b2)
        : constant((b0 + b1 + b2) * (b0 + b1 + b2)),
          linear(-4 * (b0 * b1 + 4 * b0 * b2 + b1 * b2)),
          square(16 * b0 * b2) {}
    double operator()(double place) const { return constant + place * (linear + place * square); }

    double constant, linear, square;
};

}  // namespace

void YMagnitudeTable::Prepare() {
    places_.resize(kBins);
    numerators_.resize(kBins);
    denominators_.resize(kBins);
    gains_.resize(kFrame);
    for (int32_t k = 0; k < kBins; ++k) places_[k] = std::pow(std::sin(std::numbers::pi * k / kFrame), 2);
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
        const SquaredMagnitude numerator(section.b0, section.b1, section.b2);
        const SquaredMagnitude denominator(1, -section.minus_a1, -section.minus_a2);
        for (int32_t k = 0; k < kBins; ++k) {
            numerators_[k] *= numerator(places_[k]);
            denominators_[k] *= denominator(places_[k]);
        }
        if (i % group == group - 1) {
            for (int32_t k = 0; k < kBins; ++k) {
                numerators_[k] /= denominators_[k];
                denominators_[k] = 1;
            }
        }
    }
    for (int32_t k = 0; k < kBins; ++k) {
        const double magnitude = std::sqrt(std::max(numerators_[k] / denominators_[k], 0.0));
        gains_[2 * k] = gains_[2 * k + 1] = static_cast<float>(1 - mix_ + mix_ * magnitude);
    }
    valid_ = true;
}

void YMagnitudeFilter::OnSpectrum(int32_t size, float* spectrum) {
    if (table_) YSignal_Multiply_F32(spectrum, table_->Gains(), spectrum, size);
}
