/*
 * Scales each pair to unit length, multiplying by the reciprocal of its bounded length.
 */
#include "base/primitives/vector/unit_vectors.h"

#include <cmath>

void YNormalizeVectors2D(double* destination, const double* source, int32_t count) {
    constexpr double kShortest = 1e-10;
    for (; count > 0; --count, source += 2, destination += 2) {
        // Both coordinates are read before either is written, as in-place use needs.
        const double x = source[0], y = source[1], length = std::sqrt(x * x + y * y);
        const double scale = 1 / (length > kShortest ? length : kShortest);
        destination[0] = x * scale;
        destination[1] = y * scale;
    }
}
