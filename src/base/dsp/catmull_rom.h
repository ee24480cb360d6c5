#pragma once

// The Catmull-Rom spline through four equidistant values, `f` of the way from `b` to `c`.
inline double YCatmullRom(double a, double b, double c, double d, double f) {
    return b + f * ((c - a) / 2 + f * (a - 2.5 * b + 2 * c - d / 2 + f * (3 * (b - c) - a + d) / 2));
}
