#include "base/dsp/filters/smoothing.h"

#include <numeric>
#include <utility>

// Taking away what leaves the window leaves its rounding errors, and after an overload these are larger than any signal.
// So each round through the window ends with the plain sum of its samples.
void YMovingSum::Feed(const float* samples, int32_t count) {
    while (count > 0) {
        const int32_t run = std::min(count, Length() - position_);
        float* const leaving = &window_[position_];
        double sum = sum_, next_sum = next_sum_;  // copies, which the compiler keeps in registers
        for (int32_t i = 0; i < run; ++i) {
            sum += static_cast<double>(samples[i]) - leaving[i];
            next_sum += samples[i];
            leaving[i] = samples[i];
        }
        sum_ = sum;
        next_sum_ = next_sum;
        position_ += run;
        if (position_ == Length()) {
            position_ = 0;
            sum_ = std::exchange(next_sum_, 0);
        }
        samples += run;
        count -= run;
    }
}

void YMovingSum::Scale(float factor) {
    for (float& sample : window_) sample *= factor;
    const auto next = window_.begin() + position_;
    next_sum_ = std::accumulate(window_.begin(), next, 0.0);
    sum_ = std::accumulate(next, window_.end(), next_sum_);
}
