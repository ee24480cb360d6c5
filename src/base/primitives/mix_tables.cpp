/*
 * Reads both inputs at an index before writing there, so working in place is possible.
 */
#include "base/primitives/mix_tables.h"

#include "base/primitives/levels.h"

void YMixTables8192(float* destination, const float* x, float a, const float* y, float b) {
    YSIGNAL_INDEPENDENT YSIGNAL_UNROLLED for (int i = 0; i < 8192; ++i) destination[i] = x[i] * a + y[i] * b;
}
