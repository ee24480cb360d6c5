#pragma once

#include <cstdint>
#include <vector>

#include "base/core/text/name_index.h"

enum class YSignalWindowShape : int32_t {
    Rectangular,
    Hamming,
    Hann,
    Blackman,
    Cosine,
    Lanczos,
    Bartlett,
    Gauss,
    Kaiser,
    Count
};

inline constexpr YEnumNameIndex kYSignalWindowNames("Rectangular", "Hamming", "Hann", "Blackman", "Cosine", "Lanczos",
                                                    "Bartlett", "Gauss", "Kaiser");

// An analysis window with the sums that scale what was seen through it.
class YSignalWindow {
public:
    // Does nothing when the window has this form already. With `complement` any two values half a window apart add up
    // to 1, so that overlapped frames sum to a constant.
    void Generate(int32_t length, YSignalWindowShape shape, bool complement = false);

    int32_t Length() const { return static_cast<int32_t>(values_.size()); }
    const float* Values() const { return values_.data(); }
    float Sum() const { return sum_; }
    float SumOfSquares() const { return sum_of_squares_; }

private:
    std::vector<float> values_;
    YSignalWindowShape shape_ = YSignalWindowShape::Rectangular;
    bool complement_ = false;
    float sum_ = 0, sum_of_squares_ = 0;
};
