#pragma once

#include <cstdint>

// Divides each (x, y) of `count` pairs by its length, for the directions of a polyline's segments. Pairs shorter than
// 1e-10 count as that long, so (0, 0) stays. The destination may be the source.
void YNormalizeVectors2D(double* destination, const double* source, int32_t count);
