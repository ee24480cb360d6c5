#include "audio/equalizer/equalizer_response.h"

#include <algorithm>
#include <cmath>

double YEqualizerResponse::Db(double frequency) const {
    if (sample_rate <= 0) return 0;
    const double filtered = std::pow(bands.Power(frequency, sample_rate), 0.5 * passes);
    const double magnitude = (1 - mix + mix * filtered) * std::sqrt(cuts.Power(frequency, sample_rate));
    return 20 * std::log10(std::clamp(magnitude, 1e-20, 1e20));
}
