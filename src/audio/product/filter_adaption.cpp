#include "audio/product/filter_adaption.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "audio/equalizer/band.h"
#include "audio/product/edition.h"
#include "base/core/exception.h"
#include "base/dsp/filters/filter_response.h"
#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

using YAudioFilters::FilterType;

namespace {

constexpr int32_t kPoints = kYSpectrumPoints;
constexpr int32_t kCentre = kPoints / 2;
constexpr int32_t kTransform = 2 * kPoints;
constexpr double kGain = -24;  // of the candidates; a scale of 1 is this gain

// Up to which Q each filter type is tried; 0 for the types without one.
constexpr double kLargestQ[YAudioFilters::kBandFilterTypes] = {10, 1.2, 1.2, 1.2, 1.2, 0, 0, 2.5, 2.5};

double Dot(const float* a, const float* b, int32_t count) {
    float product = 0;
    YSignal_DotProduct_F32(a, b, count, &product);
    return product;
}

}  // namespace

// What the bands placed so far leave of the curve.
struct YFilterAdaption::Residual {
    alignas(32) YSpectrum curve;
    std::array<double, kPoints + 1> sums;  // of the first n points
    double energy;
    alignas(32) std::array<float, kTransform> spectrum;  // of the curve in the middle of a transform

    void Update(YRealFFT& fft) {
        sums[0] = 0;
        for (int32_t i = 0; i < kPoints; ++i) sums[i + 1] = sums[i] + curve[i];
        energy = Dot(curve.data(), curve.data(), kPoints);
        spectrum.fill(0);
        std::copy(curve.begin(), curve.end(), spectrum.begin() + kCentre);
        fft.Forward(spectrum.data());
    }
};

// A filter's response with its centre in the middle of the axis. Placing it elsewhere moves the curve; beyond its ends it
// goes on with its first and last value.
struct YFilterAdaption::Candidate {
    FilterType type;
    double q;
    int32_t reach;                                 // how many points above the middle it may be moved
    alignas(32) std::array<float, kPoints> shape;  // dB
    alignas(32) std::array<float, kTransform> spectrum;

    bool HasGain() const { return YIsPeakOrShelf(type); }

    // The shape moved by `shift` points downwards: its energy, and what it has in common with the residual.
    double Energy(int32_t shift) const {
        const int32_t first = std::max(shift, 0), count = kPoints - std::abs(shift);
        const double end = shift < 0 ? shape.front() : shape.back();
        return Dot(&shape[first], &shape[first], count) + std::abs(shift) * end * end;
    }
    double Common(const Residual& residual, int32_t shift) const {
        const int32_t count = kPoints - std::abs(shift);
        if (shift <= 0) {
            return residual.sums[-shift] * shape.front() + Dot(&residual.curve[-shift], shape.data(), count);
        }
        return (residual.sums[kPoints] - residual.sums[count]) * shape.back() +
               Dot(residual.curve.data(), &shape[shift], count);
    }

    // The placement with the scale that suits it best.
    Placement Fit(const Residual& residual, int32_t shift, double energy) const {
        const double common = Common(residual, shift);
        const double scale = HasGain() ? std::clamp(common / energy, -1.0, 1.0) : 1;
        return {scale * scale * energy - 2 * scale * common + residual.energy, kCentre - shift, scale};
    }
};

YFilterAdaption::YFilterAdaption() = default;
YFilterAdaption::~YFilterAdaption() = default;

const YLogFrequencyAxis& YFilterAdaption::MatchingAxis() {
    static const YLogFrequencyAxis axis(20, 20000, kPoints);
    return axis;
}

std::vector<YAdaptedBand> YFilterAdaption::Adapt(const YSpectrum& curve, double sample_rate, int32_t count,
                                                 bool pass_and_notch, YFAAlgorithm algorithm) {
    Prepare(sample_rate);
    Residual residual;
    residual.curve = curve;
    std::vector<YAdaptedBand> bands;
    while (static_cast<int32_t>(bands.size()) < count) {
        residual.Update(fft_);
        Placement best{std::numeric_limits<float>::max()};
        const Candidate* chosen = nullptr;
        for (const auto& candidate : candidates_) {
            if (!candidate->HasGain() && !pass_and_notch) continue;
            const Placement placement = algorithm == YFAAlgorithm::Optimized ? EvaluateFFT(*candidate, residual)
                                                                             : EvaluateDirect(*candidate, residual);
            if (placement.error < best.error) {
                best = placement;
                chosen = candidate.get();
            }
        }
        if (!chosen) throw YException(YTranslate("Invalid source data. Please perform analyzation."));

        const int32_t point = std::clamp(best.point, 0, kPoints - 1);
        const YAdaptedBand band{MatchingAxis()[point], chosen->HasGain() ? kGain * best.scale : 0, chosen->q,
                                chosen->type};
        bands.push_back(band);
        std::array<float, kPoints> response;
        ResponseOf(band.type, band.gain, band.frequency, band.q, response.data());
        YSignal_SubtractInPlace_F32(response.data(), residual.curve.data(), kPoints);
    }
    return bands;
}

void YFilterAdaption::Prepare(double sample_rate) {
    if (sample_rate == sample_rate_) return;
    sample_rate_ = sample_rate;
    fft_.SetSize(kTransform);
    sine_squares_.resize(kPoints);
    for (int32_t i = 0; i < kPoints; ++i) {
        const double frequency = std::min<double>(MatchingAxis()[i], kHighestFitted * sample_rate);
        sine_squares_[i] = YAudioFilters::SquaredMagnitude::SineSquareOf(frequency, sample_rate);
    }
    candidates_.clear();
    for (int32_t type = 0; type < YAudioFilters::kBandFilterTypes; ++type) {
        if (kLargestQ[type] == 0) AddCandidate(static_cast<FilterType>(type), std::numbers::sqrt2 / 2);
        for (double q = 0.1; q < kLargestQ[type]; q *= 1.1) AddCandidate(static_cast<FilterType>(type), q);
    }
}

void YFilterAdaption::AddCandidate(FilterType type, double q) {
    auto candidate = std::make_unique<Candidate>();
    candidate->type = type;
    candidate->q = q;
    const double middle = std::sqrt(20.0 * 20000);
    ResponseOf(type, kGain, middle, q, candidate->shape.data());

    float total = 0;
    for (const float value : candidate->shape) total += std::fabs(value);
    candidate->spectrum.fill(0);
    YVectorScaleCopy(candidate->spectrum.data(), candidate->shape.data(), kPoints, 1 / total);
    fft_.Forward(candidate->spectrum.data());

    // Below 50 kHz wide filters are cramped towards half the sample rate, and stay away from it.
    const double highest = std::min((q - 0.1) * 8000 + 1000, sample_rate_ * YAudioFilters::kHighestDesign);
    const auto limit = static_cast<int32_t>(std::log10(highest / middle) / 1.5 * kCentre);
    candidate->reach = sample_rate_ >= 50000 ? kCentre : std::clamp(limit, 0, kCentre);
    candidates_.push_back(std::move(candidate));
}

// In dB, as the band will act: the linear-phase edition runs the pass and notch types twice.
void YFilterAdaption::ResponseOf(FilterType type, double gain, double frequency, double q, float* response) const {
    YAudioFilters::Filter<double> filter;
    YAudioFilters::Design(filter, type, gain, frequency, sample_rate_, q);
    const auto numerator = NumeratorOf(filter), denominator = DenominatorOf(filter);
    constexpr double kNothing = 1e-30;  // stands for 0, which has no logarithm
    const double factor = kLinearPhaseEdition && !YIsPeakOrShelf(type) ? 20 : 10;
    for (int32_t i = 0; i < kPoints; ++i) {
        const double power = numerator(sine_squares_[i]) / denominator(sine_squares_[i]);
        response[i] = static_cast<float>(factor * std::log10(std::max(power, kNothing)));
    }
}

// Tries every point of the axis.
YFilterAdaption::Placement YFilterAdaption::EvaluateDirect(const Candidate& candidate, const Residual& residual) {
    const auto& shape = candidate.shape;
    Placement best{std::numeric_limits<float>::max()};
    double energy = candidate.Energy(-candidate.reach);
    for (int32_t shift = -candidate.reach; shift < kCentre; ++shift) {
        const Placement placement = candidate.Fit(residual, shift, energy);
        if (placement.error < best.error) best = placement;
        const double entering = shape[std::min(shift + kPoints, kPoints - 1)], leaving = shape[std::max(shift, 0)];
        energy += entering * entering - leaving * leaving;
    }
    return best;
}

// Takes the point where the convolution of residual and shape peaks: quick, and right for symmetric shapes.
YFilterAdaption::Placement YFilterAdaption::EvaluateFFT(const Candidate& candidate, const Residual& residual) {
    alignas(32) std::array<float, kTransform> product;
    YSignal_Multiply_CF32(residual.spectrum.data(), candidate.spectrum.data(), product.data(), kPoints);
    product[0] = residual.spectrum[0] * candidate.spectrum[0];  // both ends of the spectrum are real, and share one bin
    product[1] = residual.spectrum[1] * candidate.spectrum[1];
    fft_.InverseScaled(product.data());
    const auto [lowest, highest] = std::minmax_element(product.begin(), product.end());
    const auto peak = static_cast<int32_t>((-*lowest > *highest ? lowest : highest) - product.begin());
    const int32_t shift = kCentre - std::clamp(peak - kPoints, 0, candidate.reach + kCentre - 1);
    return candidate.Fit(residual, shift, candidate.Energy(shift));
}
