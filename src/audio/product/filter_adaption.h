#pragma once

#include <memory>
#include <vector>

#include "audio/analyzer/spectrum.h"
#include "base/dsp/filters/filter.h"
#include "base/dsp/spectral/real_fft.h"

enum class YFAAlgorithm : int32_t { Default, Optimized };

// One band that the matching has placed.
struct YAdaptedBand {
    double frequency;  // Hz
    double gain;       // dB; 0 for the pass and notch types
    double q;          // of the filter
    YAudioFilters::FilterType type;
};

// Explains a curve by a few bands: places one after another, each time the filter type, width, frequency and gain that
// leave the least of the curve. A few thousand shapes are tried at a thousand frequencies for it, so the shapes are
// computed once for each sample rate. One thread at a time.
class YFilterAdaption {
public:
    YFilterAdaption();
    ~YFilterAdaption();

    // `curve` is in dB at the points of MatchingAxis. Throws "Invalid source data. Please perform analyzation." when it
    // isn't finite.
    std::vector<YAdaptedBand> Adapt(const YSpectrum& curve, double sample_rate, int32_t count, bool pass_and_notch,
                                    YFAAlgorithm algorithm);

    static const YLogFrequencyAxis& MatchingAxis();
    // Part of the sample rate above which recordings hold nothing: curve and responses keep their value from there on.
    static constexpr double kHighestFitted = 0.45;

private:
    struct Candidate;
    struct Residual;
    struct Placement {
        double error;
        int32_t point = 0;  // of the axis, where the filter's frequency lies
        double scale = 0;
    };

    void Prepare(double sample_rate);
    void AddCandidate(YAudioFilters::FilterType type, double q);
    void ResponseOf(YAudioFilters::FilterType type, double gain, double frequency, double q, float* response) const;
    static Placement EvaluateDirect(const Candidate& candidate, const Residual& residual);
    Placement EvaluateFFT(const Candidate& candidate, const Residual& residual);

    double sample_rate_ = 0;
    std::vector<double> sine_squares_;  // sin^2(w / 2) at each point of the axis
    std::vector<std::unique_ptr<Candidate>> candidates_;
    YRealFFT fft_;
};
