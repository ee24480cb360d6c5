/*
 * Computes the waveform tables and the step tables from short formulas and hands out references to
 * them. The first call that asks for a table fills both families, after which reading one is only
 * an index. A period's function gets the number of the sample, while a step's curve gets x from 0
 * to 1 and is then shaped by power, turn and repeats. The getters don't check their index, so
 * callers keep it below the count; only the text function clamps its position.
 */
#include "base/dsp/generator/shapes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/core/text/format.h"

namespace {

using std::numbers::pi;

constexpr int32_t kHalf = kYPeriodLength / 2, kQuarter = kYPeriodLength / 4;

// --- periods, by the number of the sample ---

double Angle(int32_t k) { return 2 * pi * k / kYPeriodLength; }
double Sign(int32_t k) { return k <= kHalf ? 1 : -1; }
// Folds the period onto its first quarter: 2048 stays, 3000 becomes 1096 and 4096 is 0 again. The
// base of the powers below is therefore never negative, which fractional powers need, since
// std::pow would give NaN.
int32_t InFirstQuarter(int32_t k) { return kQuarter - std::abs(k % kHalf - kQuarter); }

double RampPower(int32_t k, double power) { return Sign(k) * std::pow(InFirstQuarter(k) / double{kQuarter}, power); }
double SinePower(int32_t k, double power) { return Sign(k) * std::pow(std::sin(Angle(InFirstQuarter(k))), power); }

double Harmonics(int32_t k) {
    const double a = Angle(k);
    return 0.5 * std::sin(a) + 0.3 * std::sin(2 * a) + 0.1 * std::sin(4 * a);
}

double MoreHarmonics(int32_t k) {
    return Harmonics(k) + 0.05 * std::sin(8 * Angle(k)) + 0.02 * std::sin(16 * Angle(k));
}

double Disharmonics(int32_t k) {
    const double a = Angle(k);
    // Partials of 1.1 to 1.4 cycles don't close, so the signal would jump where the period
    // repeats. The fade brings both ends to 0 and has full strength from sample 1023 to 7168.
    const double fade = std::min(std::min(k, kYPeriodLength - 1 - k) / 1023.0, 1.0);
    return fade * (0.3 * std::sin(a) + 0.2 * (std::sin(1.1 * a) + std::sin(1.2 * a) + std::sin(1.3 * a)) +
                   0.1 * std::sin(1.4 * a));
}

double Rectangle(int32_t k) {
    // Slopes the edges over 15 samples: samples 0 and 4095 are 0, and sample 15 is the first at
    // full height.
    const int32_t from_edge = std::min(k % kHalf, kHalf - 1 - k % kHalf);
    return (k < kHalf ? 1 : -1) * std::min(from_edge / 15.0, 1.0);
}

// Draw k + 1 of a linear congruential generator that starts at 0, reached by squaring its step.
double Noise(int32_t k) {
    // Factor and increment describe a jump over 1, 2, 4 and so on draws, doubled by applying the
    // jump to itself: f * (f * x + c) + c is f * f * x + c * (f + 1). Draw 5 takes the jumps of 1
    // and 4. The overflow of uint32_t is part of the arithmetic.
    uint32_t state = 0, factor = 214013, increment = 2531011;
    for (int32_t draws = k + 1; draws > 0; draws /= 2) {
        if (draws % 2) state = state * factor + increment;
        // Needs the factor from before its squaring, so these two lines can't change places.
        increment *= factor + 1;
        factor *= factor;
    }
    return (state >> 16 & 0x7FFF) * 2.0 / 32767 - 1;
}

// The multiplication is unsigned so that it may wrap. The remainder, 0 to 999999, lands between -1
// and 0.999998, and the same k gives the same value.
double Mess(int32_t k) { return ((static_cast<uint32_t>(k) * 1111917978u) ^ 0xCCDD1122u) % 1000000 * 2e-6 - 1; }

// clang-format off
constexpr struct {
    // A row's index is the whole part of a shape position, and neighbours blend, so inserting or
    // moving a row changes what existing positions give.
    YString name;
    double (*value)(int32_t k);
} kShapes[kYShapeCount] = {
    {"Exponential",      [](int32_t k) { return RampPower(k, 4); }},
    {"Triangle",         [](int32_t k) { return RampPower(k, 1); }},
    {"Sine power 8",     [](int32_t k) { return SinePower(k, 8); }},
    {"Sine power 4",     [](int32_t k) { return SinePower(k, 4); }},
    {"Sine square",      [](int32_t k) { return SinePower(k, 2); }},
    {"Sine",             [](int32_t k) { return SinePower(k, 1); }},
    {"Harmonics",        Harmonics},
    {"More harmonics",   MoreHarmonics},
    {"Disharmonics",     Disharmonics},
    {"Sine square root", [](int32_t k) { return SinePower(k, 0.5); }},
    {"Sine 4-root",      [](int32_t k) { return SinePower(k, 0.2); }},
    {"Rectangle",        Rectangle},
    {"Saw",              [](int32_t k) { return 1 - k / double{kYPeriodLength}; }},
    {"Full saw",         [](int32_t k) { return 1 - k / double{kHalf}; }},
    {"Noise",            Noise},
    {"Mess",             Mess},
};
// clang-format on

// --- steps, for x from 0 to 1 ---

double Ramp(double x) { return x; }
double SineRamp(double x) { return 0.5 - 0.5 * std::cos(pi * x); }
double Hump(double x) { return 0.5 + 0.5 * std::sin(pi * x); }
double Jump(double x) { return x >= 0.5; }
double Tooth(double x) { return 1 - std::fabs(2 * x - 1); }
// Takes the cosine through a full cycle: 1 at x = 0.5 and back to 0 at x = 1.
double SineTooth(double x) { return SineRamp(2 * x); }

enum Turn { kAsItIs, kBackwards, kUpsideDown };

struct StepShape {
    YString name;
    double (*curve)(double x);
    // A power of 0 gives a flat 1, even at x = 0, because std::pow(0, 0) is 1.
    double power = 1;
    // Value handles only kUpsideDown; for kBackwards the finished table is reversed in Tables.
    Turn turn = kAsItIs;
    int32_t repeats = 1;  // several of them grow from one to the next

    double Value(double x) const {
        // A single curve skips std::fmod, which would turn x = 1 into 0 and drop the end of a
        // ramp. Repeats grow from a factor of 0.8 towards 1: with two of them and a power of 1.6,
        // x = 0.75 reads the curve at 0.5 and gives 0.33 * 0.95, about 0.31.
        const double value = repeats == 1 ? std::pow(curve(x), power)
                                          : std::pow(curve(std::fmod(repeats * x, 1)), power) * (0.8 + 0.2 * x);
        return turn == kUpsideDown ? 1 - value : value;
    }
};

// clang-format off
constexpr StepShape kStepShapes[kYStepShapeCount] = {
    {"Default",           Ramp,      0},
    {"Linear up",         Ramp,      1},
    {"Linear down",       Ramp,      1,     kBackwards},
    {"Sqr up",            Ramp,      2},
    {"Sqr down",          Ramp,      2,     kBackwards},
    {"4th up",            Ramp,      4},
    {"4th down",          Ramp,      4,     kBackwards},
    {"SqrRoot up",        Ramp,      0.5},
    {"SqrRoot down",      Ramp,      0.5,   kBackwards},
    {"1/4th up",          Ramp,      0.25},
    {"1/4th down",        Ramp,      0.25,  kBackwards},
    {"Sine up",           SineRamp,  1},
    {"Sine down",         SineRamp,  1,     kBackwards},
    {"Step left smooth",  Hump,      8},
    {"Step right smooth", Hump,      8,     kBackwards},
    {"Step left",         Jump,      1},
    {"Step right",        Jump,      1,     kBackwards},
    {"Saw",               Tooth,     1},
    {"Saw down",          Tooth,     1,     kUpsideDown},
    {"Sine saw",          SineTooth, 1},
    {"Sine saw down",     SineTooth, 1,     kUpsideDown},
    {"Wobble 1",          Ramp,      1.6,   kAsItIs,    1},
    {"Wobble 2",          Ramp,      1.6,   kAsItIs,    2},
    {"Wobble 3",          Ramp,      1.6,   kAsItIs,    3},
    {"Wobble 4",          Ramp,      1.6,   kAsItIs,    4},
    {"Wobble 1",          Ramp,      0.625, kAsItIs,    1},
    {"Wobble 2",          Ramp,      0.625, kAsItIs,    2},
    {"Wobble 3",          Ramp,      0.625, kAsItIs,    3},
    {"Wobble 4",          Ramp,      0.625, kAsItIs,    4},
    {"Wobble 1 mirror",   Ramp,      1.6,   kBackwards, 1},
    {"Wobble 2 mirror",   Ramp,      1.6,   kBackwards, 2},
    {"Wobble 3 mirror",   Ramp,      1.6,   kBackwards, 3},
    {"Wobble 4 mirror",   Ramp,      1.6,   kBackwards, 4},
    {"Wobble 1 mirror",   Ramp,      0.625, kBackwards, 1},
    {"Wobble 2 mirror",   Ramp,      0.625, kBackwards, 2},
    {"Wobble 3 mirror",   Ramp,      0.625, kBackwards, 3},
    {"Wobble 4 mirror",   Ramp,      0.625, kBackwards, 4},
};
// clang-format on

// Both families at once: whoever has read a period can read steps on the audio thread.
struct Tables {
    Tables() {
        for (int32_t shape = 0; shape < kYShapeCount; ++shape) {
            for (int32_t k = 0; k < kYPeriodLength; ++k) {
                periods[shape][k] = static_cast<float>(kShapes[shape].value(k));
            }
        }
        for (int32_t shape = 0; shape < kYStepShapeCount; ++shape) {
            YStepShape& table = steps[shape];
            const auto last = static_cast<int32_t>(table.size()) - 1;
            // Divides by the last index, so that a step table is sampled at both x = 0 and x = 1.
            for (int32_t i = 0; i <= last; ++i) table[i] = static_cast<float>(kStepShapes[shape].Value(1.0 * i / last));
            if (kStepShapes[shape].turn == kBackwards) std::ranges::reverse(table);
        }
    }

    std::array<YPeriod, kYShapeCount> periods;
    std::array<YStepShape, kYStepShapeCount> steps;
};

const Tables& GetTables() {
    // The language initialises a local static once even if several threads arrive together; the
    // others wait until the tables are full.
    static const Tables tables;
    return tables;
}

}  // namespace

const YPeriod& YGetShapeTable(int32_t shape) { return GetTables().periods[shape]; }
const YString& YGetShapeName(int32_t shape) { return kShapes[shape].name; }
const YStepShape& YGetStepShapeTable(int32_t shape) { return GetTables().steps[shape]; }
const YString& YGetStepShapeName(int32_t shape) { return kStepShapes[shape].name; }

YString YGetShapeText(double position) {
    position = std::clamp(position, 0.0, kYShapeCount - 1.0);
    // Stops at the last but one, so that first + 1 exists: position 15 becomes 14 plus 100 percent
    // and gives the last name.
    const int32_t first = std::min(static_cast<int32_t>(position), kYShapeCount - 2);
    const auto percent = static_cast<int32_t>((position - first) * 100 + 0.5);
    if (percent == 0) return YGetShapeName(first);
    // Rounding leads here too: 5.997 comes to 100 percent and gives the name of shape 6 alone.
    if (percent == 100) return YGetShapeName(first + 1);
    return YFormat("{0}% {1}, {2}% {3}", 100 - percent, YGetShapeName(first), percent, YGetShapeName(first + 1));
}
