/*
 * Raises the elements of an array to one common exponent. After the checks, squares take a plain
 * multiplication; other exponents go through YForEachElement, which gets a test for ordinary
 * elements, a quick path and a path for the special ones. That last path can set the status, which
 * is returned after the whole array is written.
 */
#include "base/primitives/math/vector_math_power.h"

#include <cfenv>

namespace {

constexpr float kInfinity = std::numeric_limits<float>::infinity();

YSIGNAL_BODY int32_t PowerConstant(const float* source, float exponent, float* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YDefaultFloatMode mode;
    if (exponent == 2) {
        YSIGNAL_INDEPENDENT
        for (int32_t i = 0; i < count; ++i) destination[i] = source[i] * source[i];
        return kYSignalOk;
    }
    int32_t status = kYSignalOk;
    const bool finite = __builtin_fabsf(exponent) < kInfinity;
    // With an infinite or NaN exponent no element is ordinary, so the quick path never multiplies
    // infinity by ln 1 = 0.
    const auto is_ordinary = [=](float x) YSIGNAL_LAMBDA { return finite & (x > 0) & (x < kInfinity); };
    YForEachElement(
        source, count, is_ordinary,
        [=](int32_t i) YSIGNAL_LAMBDA { destination[i] = YPowerOfPositive(source[i], exponent); },
        [&](int32_t i) YSIGNAL_LAMBDA {
            // Tests again, so that an ordinary element that lands here gets the same formula as on
            // the quick path.
            const float x = source[i];
            destination[i] = is_ordinary(x) ? YPowerOfPositive(x, exponent) : YPowerOfAny(x, exponent, status);
        });
    if (status) std::feraiseexcept(FE_INVALID);
    return status;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_PowerConstant_F32, PowerConstant,
               (const float* source, float exponent, float* destination, int32_t count),
               (source, exponent, destination, count))
