#include "base/dsp/filters/smoothing.h"

#include "base/dsp/vector_block.h"

void YMovingSum::Feed(const float* samples, int32_t count) {
    const auto length = static_cast<int32_t>(window_.size());
    if (count >= length) {
        std::copy_n(samples + count - length, length, window_.begin());
        sum_ = YVectorSum(window_.data(), length);
        position_ = 0;
        return;
    }
    for (int32_t i = 0; i < count; ++i) {
        sum_ += static_cast<double>(samples[i]) - window_[position_];
        window_[position_] = samples[i];
        position_ = position_ + 1 < length ? position_ + 1 : 0;
    }
}
