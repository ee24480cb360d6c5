// The vector maths beside loops over the C library's functions.
#ifndef __clang__
#pragma GCC optimize("O3")
#endif
#include <cmath>
#include <random>

#include "base/primitives/math/vector_math.h"
#include "base/primitives/window.h"
#include "bench.h"

namespace {

constexpr int32_t kCount = 1024;  // a spectrum

// The alignment to 32 bytes holds for each array of the declaration.
alignas(32) float positive[kCount], decibels[kCount], angles[kCount], out[kCount], other[kCount];
alignas(32) double angles_double[kCount], out_double[kCount], other_double[kCount];

void Prepare() {
    std::mt19937 random(1);
    std::uniform_real_distribution<float> unit(0, 1);
    for (int i = 0; i < kCount; ++i) {
        // In spite of the name these are natural logarithms, from 0 down to -23. Their
        // exponentials go from 1 down to about 1e-10, which is -200 dB, so the logarithm below
        // never meets a zero.
        decibels[i] = -23 * unit(random);
        positive[i] = std::exp(decibels[i]);
        // Up to 100 radians are about 16 turns, so sine and cosine also have to reduce their
        // argument. The doubles get the value already rounded to float, so both precisions work on
        // the same angles.
        angles_double[i] = angles[i] = 100 * unit(random);
    }
}

using Run = void (*)();

void Compare(const char* name, Run primitive, Run plain) {
    // The object isn't deleted, so the benchmark exists until the program ends. Both sides are
    // plain function pointers and are called in the same way.
    new Benchmark(std::string("math ") + name, [=](const std::string& title) {
        Prepare();
        const auto seconds = BestSeconds(
            [=] {
                primitive();
                // Both outputs are kept whichever of them a case writes, so one wrapper serves
                // float and double.
                Keep(out);
                Keep(out_double);
            },
            [=] {
                plain();
                Keep(out);
                Keep(out_double);
            });
        ReportRate(title, seconds, "C library", kCount, "values");
    });
}

// Makes a function without captures, which converts to Run. A statement with a comma outside
// brackets needs parentheses of its own, or the preprocessor would see two arguments; sine and
// cosine below has them.
#define LOOP(statement)                                 \
    [] {                                                \
        for (int32_t i = 0; i < kCount; ++i) statement; \
    }

const bool registered = [] {
    Compare(
        "exp", [] { YSignal_Exp_F32(decibels, out, kCount); }, LOOP(out[i] = std::exp(decibels[i])));
    Compare(
        "ln", [] { YSignal_Ln_F32(positive, out, kCount); }, LOOP(out[i] = std::log(positive[i])));
    Compare(
        "sqrt", [] { YSignal_Sqrt_F32(positive, out, kCount); }, LOOP(out[i] = std::sqrt(positive[i])));
    Compare(
        "power", [] { YSignal_PowerConstant_F32(positive, 0.7f, out, kCount); },
        LOOP(out[i] = std::pow(positive[i], 0.7f)));
    Compare(
        "sine and cosine", [] { YSignal_SinCos_F32(angles, out, other, kCount); },
        LOOP((out[i] = std::sin(angles[i]), other[i] = std::cos(angles[i]))));
    Compare(
        "sine and cosine, double", [] { YSignal_SinCos_F64(angles_double, out_double, other_double, kCount); },
        LOOP((out_double[i] = std::sin(angles_double[i]), other_double[i] = std::cos(angles_double[i]))));
    Compare(
        "reciprocal", [] { YSignal_Reciprocal_F64(angles_double, out_double, kCount); },
        LOOP(out_double[i] = 1 / angles_double[i]));
    // The window is symmetric: dividing by kCount - 1 makes the factor 0 at the first value and
    // again at the last, i = 1023.
    Compare(
        "Hann window", [] { YSignal_WindowHannInPlace_F32(out, kCount); },
        LOOP(out[i] *= static_cast<float>(0.5 - 0.5 * std::cos(2 * M_PI / (kCount - 1) * i))));
    return true;
}();

}  // namespace
