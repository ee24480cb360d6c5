/*
 * Multiplies a vector by a symmetric window, using each weight for the two elements equally far
 * from the ends. YApplyWindow checks the arguments and walks from both ends to the middle, while
 * the Hann, Bartlett and Blackman functions choose its weight generator and the treatment of the
 * ends. The generator is called once per pair, so pairs must be visited from the outside in.
 */
#pragma once

#include <concepts>
#include <optional>

#include "base/primitives/extra/element.h"
#include "base/primitives/status.h"
#include "base/primitives/window_weights.h"

// The windows of base/primitives/window.h for real and complex elements of either precision, in place or into another
// vector, with the same statuses.

// The ends are multiplied by `end_weight`; without one they become +0, whatever they held.
template <typename T, typename MakeWeights>
int32_t YApplyWindow(const T* source, T* destination, int32_t count, std::optional<double> end_weight,
                     MakeWeights make_weights) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 3) return kYSignalBadLength;
    const auto weigh_pair = [=](int32_t front, double weight) {
        for (const int32_t i : {front, count - 1 - front}) {
            // The product is formed in double and then converted. No other element is read, so
            // source and destination may be the same vector.
            destination[i] = YWithParts<YPartOf<T>>(weight * YWithParts<double>(source[i]));
        }
    };
    if (end_weight) {
        weigh_pair(0, *end_weight);
    } else {
        destination[0] = destination[count - 1] = T{};
    }
    auto next_weight = make_weights(count);
    // Length 8 weighs the pairs (1, 6), (2, 5), (3, 4); length 7 only (1, 5) and (2, 4), which
    // leaves element 3 to the copy below.
    for (int32_t front = 1; front < count / 2; ++front) weigh_pair(front, next_weight());
    if (count % 2) destination[count / 2] = source[count / 2];
    return kYSignalOk;
}

template <typename T>
int32_t YSignal_WindowHann(const T* source, T* destination, int32_t count) {
    // Only three single-precision elements get plain +0 ends. Otherwise the ends are multiplied by
    // 0, so a real -2 becomes -0 and an infinity becomes NaN.
    const bool weighs_ends = count > 3 || std::same_as<YPartOf<T>, double>;
    return YApplyWindow(source, destination, count, weighs_ends ? std::optional(0.0) : std::nullopt, YHannWeights);
}

template <typename T>
int32_t YSignal_WindowBartlett(const T* source, T* destination, int32_t count) {
    return YApplyWindow(source, destination, count, std::nullopt, YBartlettWeights);
}

// (1 + alpha) / 2 - 0.5 cos x - alpha / 2 cos 2x
template <typename T>
int32_t YSignal_WindowBlackman(const T* source, T* destination, int32_t count,
                               YPartOf<T> alpha = static_cast<YPartOf<T>>(kYBlackmanAlpha)) {
    // At x = 0 the formula is (1 + alpha) / 2 - 0.5 - alpha / 2, which is 0 but for rounding.
    const auto end_weight = count > 3 ? std::optional(YBlackmanWeight(alpha, 1)) : std::nullopt;
    return YApplyWindow(source, destination, count, end_weight,
                        [alpha](int32_t points) { return YBlackmanWeights(points, alpha); });
}

inline int32_t YSignal_WindowHannInPlace_F64(double* vector, int32_t count) {
    return YSignal_WindowHann(vector, vector, count);
}
inline int32_t YSignal_WindowBartlettInPlace_F64(double* vector, int32_t count) {
    return YSignal_WindowBartlett(vector, vector, count);
}
inline int32_t YSignal_WindowBlackmanInPlace_F64(double* vector, int32_t count) {
    return YSignal_WindowBlackman(vector, vector, count);
}
