/*
 * Plain loops over blocks of samples, which keep no state between calls. The two reductions split
 * their work into lanes and finish the remainder one by one; the others handle each sample by
 * itself. A count of 0 or less leaves a destination untouched.
 */
#include "base/dsp/vector_block.h"

#include <algorithm>
#include <cmath>

#include "base/primitives/levels.h"

namespace {

constexpr float kNoChange = 1e-20f;
constexpr int32_t kLanes = 8;  // partial results that the compiler keeps in vectors

}  // namespace

float YVectorMaxAbs(const float* samples, int32_t count) {
    float lanes[kLanes] = {};
    int32_t i = 0;
    for (; i + kLanes <= count; i += kLanes) {
        for (int32_t lane = 0; lane < kLanes; ++lane) {
            const float magnitude = std::fabs(samples[i + lane]);
            lanes[lane] = lanes[lane] > magnitude ? lanes[lane] : magnitude;
        }
    }
    float largest = *std::max_element(lanes, lanes + kLanes);
    for (; i < count; ++i) largest = std::max(largest, std::fabs(samples[i]));
    return largest;
}

// Twenty samples make two rounds of eight and four single ones. The order of the additions differs
// from a simple loop, so the last digits may too.
float YVectorSum(const float* samples, int32_t count) {
    float lanes[kLanes] = {};
    int32_t i = 0;
    for (; i + kLanes <= count; i += kLanes) {
        for (int32_t lane = 0; lane < kLanes; ++lane) lanes[lane] += samples[i + lane];
    }
    float sum = 0;
    for (const float lane : lanes) sum += lane;
    for (; i < count; ++i) sum += samples[i];
    return sum;
}

void YVectorClamp(float* samples, int32_t count, float low, float high) {
    for (int32_t i = 0; i < count; ++i) {
        // The lower limit is applied last, so it wins if `low` is above `high`.
        const float below = high < samples[i] ? high : samples[i];
        samples[i] = below > low ? below : low;  // in this order NaN ends as `low`
    }
}

void YVectorDropBroken(float* destination, const float* source, int32_t count, float limit, float offset) {
    // Written as "within the limit", since a comparison with NaN is false and so ends at 0. The
    // offset is added to dropped samples too.
    YSIGNAL_INDEPENDENT
    YSIGNAL_UNROLLED
    for (int32_t i = 0; i < count; ++i) destination[i] = (std::fabs(source[i]) <= limit ? source[i] : 0) + offset;
}

void YVectorScale(float* samples, int32_t count, float gain) {
    for (int32_t i = 0; i < count; ++i) samples[i] *= gain;
}

void YVectorScaleCopy(float* destination, const float* source, int32_t count, float gain) {
    for (int32_t i = 0; i < count; ++i) destination[i] = source[i] * gain;
}

void YVectorMultiplyAdd(float* destination, const float* source, int32_t count, float gain) {
    for (int32_t i = 0; i < count; ++i) destination[i] += source[i] * gain;
}

void YGatherStrided(float* destination, const float* source, int32_t count, int32_t stride) {
    // Reads up to source[(count - 1) * stride]. With a stride of 1 or more that is never behind
    // the write position, so working in place is possible.
    for (int32_t i = 0; i < count; ++i) destination[i] = source[i * stride];
}

void YAccumulateStrided(float* destination, const float* source, int32_t count, int32_t stride) {
    for (int32_t i = 0; i < count; ++i) destination[i] += source[i * stride];
}

void YApplyGainRamp(float* destination, const float* source, int32_t count, float start, float step) {
    if (std::fabs(step) < kNoChange) {
        // Floats next to 1 are much further apart than this, so only a gain of exactly 1 copies.
        if (std::fabs(start - 1) >= kNoChange) {
            YVectorScaleCopy(destination, source, count, start);
        } else if (destination != source) {
            std::copy_n(source, std::max(count, 0), destination);
        }
        return;
    }
    // The end value belongs to the next block: from 0 in steps of 0.25, four samples get 0, 0.25,
    // 0.5 and 0.75, and the next block starts at 1.
    for (int32_t i = 0; i < count; ++i, start += step) destination[i] = source[i] * start;
}
