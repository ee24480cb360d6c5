/*
 * Derives the constants of a line and a sine segment from the knee, then shapes the magnitude of
 * an input and restores its sign.
 */
#include "base/primitives/soft_clipper.h"

#include <cmath>
#include <numbers>

void YSoftClipper::SetKnee(double knee) {
    constexpr double kHalfPi = std::numbers::pi / 2;
    knee_ = knee;
    // At a knee of 1 amplitude_ is 0, so any finite frequency will do.
    frequency_ = knee == 1 ? kHalfPi : kHalfPi / (1 - knee);
    amplitude_ = (1 - knee) / kHalfPi;
    gain_ = 1 / (SineSegment(1 - knee) + knee);
}

double YSoftClipper::Clip(double input) const {
    const double level = std::fabs(input);
    if (level < knee_) return input * gain_;
    return std::copysign(level < 1 ? (SineSegment(level - knee_) + knee_) * gain_ : 1, input);
}

double YSoftClipper::SineSegment(double above_knee) const { return amplitude_ * std::sin(frequency_ * above_knee); }
