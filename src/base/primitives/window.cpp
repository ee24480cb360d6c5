/*
 * Applies three symmetric windows in place, walking from both ends to the middle. One template
 * holds the checks and the walk; each public function gives it a factory that turns the count into
 * a generator of weights. The generator keeps state, so it must be called exactly once for each
 * pair.
 */
#include "base/primitives/window.h"

#include "base/primitives/status.h"
#include "base/primitives/window_weights.h"

namespace {

// Each weight serves both ends; the middle of an odd vector has weight 1 and stays as it is.
template <typename MakeWeights>
int32_t WeightPairs(float* vector, int32_t count, MakeWeights make_weights) {
    if (!vector) return kYSignalNullPointer;
    if (count < 3) return kYSignalBadLength;
    auto next_weight = make_weights(count);
    float *front = vector, *back = vector + count - 1;
    *front = *back = 0;
    // With 5 points, 1 and 3 share the first weight; then both pointers meet at 2 and the loop
    // ends.
    while (++front < --back) {
        const double weight = next_weight();
        *front = static_cast<float>(*front * weight);
        *back = static_cast<float>(*back * weight);
    }
    return kYSignalOk;
}

}  // namespace

int32_t YSignal_WindowHannInPlace_F32(float* vector, int32_t count) { return WeightPairs(vector, count, YHannWeights); }

int32_t YSignal_WindowBartlettInPlace_F32(float* vector, int32_t count) {
    return WeightPairs(vector, count, YBartlettWeights);
}

int32_t YSignal_WindowBlackmanInPlace_F32(float* vector, int32_t count) {
    return WeightPairs(vector, count, [](int32_t points) { return YBlackmanWeights(points, float{kYBlackmanAlpha}); });
}
