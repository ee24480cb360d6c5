/*
 * Moves complex elements whose magnitude lies beyond a level onto it, lowering large ones or
 * raising small ones. The 16-bit and double kernels go through Rescale, which treats elements one
 * by one and leaves the arithmetic on each part to the kernel. The float kernel cuts the vector
 * into groups of up to four for RescaleGroup, so there a result can depend on an element's
 * neighbours.
 */
#include "base/primitives/extra/vector/threshold_complex.h"

#include <span>

#include "base/primitives/extra/rounding.h"
#include "base/primitives/extra/vector/threshold.h"

namespace {

// `scale(part, factor)` gives each part of the elements beyond the level.
template <typename T, typename Scale>
void Rescale(T level, const YComplexOf<T>* source, YComplexOf<T>* destination, int32_t count, bool above, Scale scale) {
    const double limit = level * level;
    YMapElements(source, destination, count, [=](YComplexOf<T> x) {
        const auto square = static_cast<double>(YSquaredMagnitude(x));
        // The negated test returns an element with a NaN square unchanged, since both comparisons
        // are false for it.
        if (!(above ? square > limit : square < limit)) return x;
        // Reached only when raising; the division below would make the factor infinite, and 0
        // times that is NaN.
        if (square == 0) return YComplexOf<T>{level, x.im};
        return YEachPart(x, [=, factor = std::sqrt(limit / square)](T part) { return scale(part, factor); });
    });
}

// level / sqrt(square): the processor's estimate, and one Newton step.
float EstimatedFactor(float level, float square) {
    const float estimate = _mm_cvtss_f32(_mm_rsqrt_ss(_mm_set_ss(square)));
    // With square 4, level 1 and an estimate of 0.5 this is 0.25 * (3 - 1) = 0.5.
    return (estimate * (0.5f * level)) * (3 - (square * estimate) * estimate);
}

void RescaleGroup(std::span<YCF32> group, float level, bool above) {
    const float limit = level * level;
    const auto is_beyond = [=](YCF32 x) {
        // A NaN square counts as beyond only when raising.
        return above ? limit < YSquaredMagnitude(x) : !(limit <= YSquaredMagnitude(x));
    };
    // Without this return, a group that is wholly within bounds would lose its exact bits to a
    // factor of almost 1.
    if (std::none_of(group.begin(), group.end(), is_beyond)) return;
    for (YCF32& x : group) {
        float square = is_beyond(x) ? YSquaredMagnitude(x) : limit;
        if (square < std::numeric_limits<float>::min()) {  // the estimate would be infinite
            x.re += level;
            square = limit;
        }
        x = EstimatedFactor(level, square) * x;
    }
}

}  // namespace

void YSignal_ThresholdMagnitude_Kernel(int16_t level, const YCI16* source, YCI16* destination, int32_t count,
                                       int32_t above) {
    // Nearly 0 and nearly 1: a part that is an integer but for the root's error stays that integer.
    const double addend = above ? 1.25e-11 : 0.9999999999582077;
    Rescale(level, source, destination, count, above, [addend](int16_t part, double factor) {
        // The cast truncates, so sizes round down when lowering and up when raising: level 10
        // turns (10, 10) into (7, 7), but (5, 5) into (8, 8). A part of 0 stays 0.
        const auto size = YSaturate<int16_t>(static_cast<int64_t>(std::abs(part) * factor + addend));
        return part < 0 ? YNegated(size) : size;
    });
}

void YSignal_ThresholdMagnitude_Kernel(double level, const YCF64* source, YCF64* destination, int32_t count,
                                       int32_t above) {
    Rescale(level, source, destination, count, above, [](double part, double factor) { return part * factor; });
}

void YSignal_ThresholdMagnitude_Kernel(float level, const YCF32* source, YCF32* destination, int32_t count,
                                       int32_t above) {
    const bool usable = level > 0 && std::isnormal(level * level);
    const bool lone_head = YOffset(source, 16) >= 8;
    for (int32_t done = 0; done < count;) {
        // Seven elements are cut into 4, 2, 1, or with a lone head into 1, 4, 2.
        const int32_t size = done == 0 && lone_head ? 1 : std::bit_floor<uint32_t>(std::min(count - done, 4));
        YCF32 group[4];
        for (int32_t i = 0; i < size; ++i) group[i] = YLoadElement(source, done + i);
        if (usable) RescaleGroup({group, group + size}, level, YIsAboveSide<YCF32>(above));
        for (int32_t i = 0; i < size; ++i) YStoreElement(destination, done + i, group[i]);
        done += size;
    }
}
