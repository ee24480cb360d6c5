#pragma once

// The modified Bessel function of the first kind of order zero, up to 25 terms of its series.
inline double YBesselI0(double x) {
    double sum = 1, term = 1;
    for (int k = 1; k <= 25; ++k) {
        term *= x * 0.5 / k;
        sum += term * term;
        if (term * term < sum * 1e-8) break;
    }
    return sum;
}
