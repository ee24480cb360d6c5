/*
 * Raises floats to powers, with either one exponent for each element or a single one for the whole
 * array. The first kind calls YPowerOfAny element by element. The second multiplies directly for
 * the exponents 3 and 4 above Level 0, and otherwise passes the call on to
 * YSignal_PowerConstant_F32 at the same level.
 */
#include "base/primitives/extra/float_control.h"
#include "base/primitives/extra/math/more_math.h"
#include "base/primitives/math/vector_math_power.h"

namespace {

YSIGNAL_BODY int32_t Power(const float* bases, const float* exponents, float* destination, int32_t count) {
    if (!bases || !exponents || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YDefaultFloatMode mode;
    int32_t status = kYSignalOk;
    for (int32_t i = 0; i < count; ++i) destination[i] = YPowerOfAny(bases[i], exponents[i], status);
    // One status gathers the whole loop, so the flag is raised once, after the last element.
    YSignal_RaiseFloatingPointFlag(status);
    return status;
}

YSIGNAL_BODY int32_t PowerByProducts(const float* source, float exponent, float* destination, int32_t count) {
    // A NaN exponent differs from both 3 and 4, so it takes the general function too.
    if (Level == 0 || (exponent != 3 && exponent != 4)) {
        return YSIGNAL_AT(Level, YSignal_PowerConstant_F32)(source, exponent, destination, count);
    }
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YDefaultFloatMode mode;
    for (int32_t i = 0; i < count; ++i) {
        const float x = source[i], square = x * x;
        // For x = 2 the square is 4, and the result 4 * 2 = 8 or 4 * 4 = 16.
        destination[i] = square * (exponent == 3 ? x : square);
    }
    return kYSignalOk;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_Power_F32, Power,
               (const float* bases, const float* exponents, float* destination, int32_t count),
               (bases, exponents, destination, count))
YSIGNAL_LEVELS(YSignal_PowerConstantShortcut_F32, PowerByProducts,
               (const float* source, float exponent, float* destination, int32_t count),
               (source, exponent, destination, count))
