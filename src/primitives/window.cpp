#include "primitives/window.h"

#include <cmath>
#include <numbers>

#include "primitives/status.h"

// Each weight is computed once and serves both ends; the middle of an odd vector has weight 1 and stays as it is. The
// cosines come from a rotation by one step after the other, so that a window costs a single call of the C library.
namespace {

// Weights every pair of mirrored elements but the two ends, which become 0. `weight()` gives the next pair's weight.
template <typename Weight>
void WeightPairs(float* vector, int32_t count, Weight weight) {
    float *front = vector, *back = vector + count - 1;
    *front = *back = 0;
    while (++front < --back) {
        const double w = weight();
        *front = static_cast<float>(*front * w);
        *back = static_cast<float>(*back * w);
    }
}

int32_t Check(const float* vector, int32_t count) {
    if (!vector) return kYSignalNullPointer;
    return count < 3 ? kYSignalBadLength : kYSignalOk;
}

// cos(k t), k = 1, 2, ... with t = 2 pi / (count - 1)
class Cosines {
public:
    explicit Cosines(int32_t count)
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

}  // namespace

int32_t YSignal_WindowHannInPlace_F32(float* vector, int32_t count) {
    if (const int32_t status = Check(vector, count)) return status;
    WeightPairs(vector, count, [cosines = Cosines(count)]() mutable { return (1 - cosines.Next()) * 0.5; });
    return kYSignalOk;
}

int32_t YSignal_WindowBartlettInPlace_F32(float* vector, int32_t count) {
    if (const int32_t status = Check(vector, count)) return status;
    WeightPairs(vector, count, [step = 2.0 / (count - 1), weight = 0.0]() mutable { return weight += step; });
    return kYSignalOk;
}

int32_t YSignal_WindowBlackmanInPlace_F32(float* vector, int32_t count) {
    if (const int32_t status = Check(vector, count)) return status;
    constexpr double kAlpha = -0.16f;  // 0.42 - 0.5 cos + 0.08 cos(2x)
    WeightPairs(vector, count, [cosines = Cosines(count)]() mutable {
        const double cosine = cosines.Next();
        const double double_angle = (cosine + cosine) * cosine - 1;
        return ((kAlpha + 1) * 0.5 - 0.5 * cosine) - kAlpha * 0.5 * double_angle;
    });
    return kYSignalOk;
}
