#pragma once

#include <cmath>
#include <cstdint>
#include <numbers>

// The weights of the symmetric windows of `count` points. Each call of one of these gives the next weight, from the
// second point on; the first is the window's end, 0.

// cos(k t), k = 1, 2, ... with t = 2 pi / (count - 1). By one rotation after the other, so that a window costs a single
// call of the C library.
class YWindowCosines {
public:
    explicit YWindowCosines(int32_t count)
        : step_cosine_(std::cos(2 * std::numbers::pi / (count - 1))),
          step_sine_(std::sqrt(1 - step_cosine_ * step_cosine_)) {}

    double Next() {
        const double cosine = cosine_ * step_cosine_ - sine_ * step_sine_;
        sine_ = sine_ * step_cosine_ + cosine_ * step_sine_;
        return cosine_ = cosine;
    }

private:
    double step_cosine_, step_sine_;
    double cosine_ = 1, sine_ = 0;
};

constexpr double kYBlackmanAlpha = -0.16;  // 0.42 - 0.5 cos x + 0.08 cos 2x

constexpr double YBlackmanWeight(double alpha, double cosine) {
    const double double_angle = (cosine + cosine) * cosine - 1;
    return ((alpha + 1) * 0.5 - 0.5 * cosine) - alpha * 0.5 * double_angle;
}

inline auto YHannWeights(int32_t count) {
    return [cosines = YWindowCosines(count)]() mutable { return (1 - cosines.Next()) * 0.5; };
}

inline auto YBartlettWeights(int32_t count) {
    return [step = 2.0 / (count - 1), weight = 0.0]() mutable { return weight += step; };
}

inline auto YBlackmanWeights(int32_t count, double alpha) {
    return [cosines = YWindowCosines(count), alpha]() mutable { return YBlackmanWeight(alpha, cosines.Next()); };
}
