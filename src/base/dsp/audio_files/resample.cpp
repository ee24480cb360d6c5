/*
 * Changes the number of values in one array without a second one, which works because the
 * direction of each pass keeps it from overwriting values that are still to be read.
 */
#include "base/dsp/audio_files/resample.h"

#include <algorithm>

void YResampleLinearInPlace(float* values, int32_t from, int32_t to) {
    if (to <= 1 || from == to || from < 1) return;
    if (from == 1) {
        std::fill_n(values + 1, to - 1, values[0]);
        return;
    }
    const float ratio = static_cast<float>(from - 1) / static_cast<float>(to - 1);
    const auto interpolate = [&](int32_t i) {
        const float position = static_cast<float>(i) * ratio;
        const auto index = static_cast<int32_t>(position);
        const float fraction = position - static_cast<float>(index);
        values[i] = (1 - fraction) * values[index] + fraction * values[index + 1];
    };
    // Each value is written only when nobody reads it any more.
    if (from < to) {
        values[to - 1] = values[from - 1];
        for (int32_t i = to - 2; i >= 1; --i) interpolate(i);
    } else {
        for (int32_t i = 1; i <= to - 2; ++i) interpolate(i);
        // Shrinking 5 values to 3 reads values[2] and values[3] for i = 1, so the last value may
        // move to values[2] only after the loop.
        values[to - 1] = values[from - 1];
    }
}
