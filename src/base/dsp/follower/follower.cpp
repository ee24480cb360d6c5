/*
 * Follows the level of a signal that arrives as squared samples. ProcessBlock smooths the squares
 * in place, takes the root, holds peaks if asked to, and lets the attack or the release law move
 * the level towards the result. Setup and SetTimes store settings in seconds, and Derive turns
 * them into factors per sample, which is why Prepare, with a new sample rate, calls it too. In the
 * automatic release modes the level itself keeps setting the release time.
 */
#include "base/dsp/follower/follower.h"

#include <algorithm>
#include <cmath>

#include "base/primitives/one_pole.h"

namespace {

constexpr double kTiny = 1e-15f;  // keeps logarithms finite
// A threshold below this counts as none in NextReleaseTime.
constexpr double kNoThreshold = 1e-20;
constexpr int32_t kReleaseTimeInterval = 16;  // samples

// A time below 0, or none at all, would make the level grow without end.
double Keep(double samples) { return samples > 0 ? YOnePoleCoefficient(samples) : 0; }
double Square(double value) { return value * value; }

// The laws, from the input x and the level y to the new level.

using Shape = YEnvelopeComputer;

double Linear(double x, double y, double keep, Shape&) { return (y - x) * keep + x; }
double Power(double x, double y, double keep, Shape&) { return std::sqrt((y * y - x * x) * keep + x * x); }
double Root(double x, double y, double keep, Shape&) {
    return Square((std::sqrt(y) - std::sqrt(x)) * keep + std::sqrt(x));
}

// The part of the way to go in this sample. The limit of 1 stops a high speed from overshooting
// the input.
double Share(double speed, double keep) { return std::min(speed * (1 - keep), 1.0); }
// A weighted geometric mean: halfway from 1 to 0.01 is 0.1, not 0.505.
double StepInDecibels(double x, double y, double share) {
    return std::exp(std::log(y + kTiny) * (1 - share) + std::log(x + kTiny) * share);
}

double Logarithmic(double x, double y, double keep, Shape&) { return StepInDecibels(x, y, 1 - keep); }
// The further the level is from the input, the faster it moves: 0.9 times the set speed close by,
// 1.9 times at a distance of 1.
double Hurried(double x, double y, double keep, Shape&) {
    return StepInDecibels(x, y, Share(std::fabs(x - y) + 0.9, keep));
}
double ExtremeAttack(double x, double y, double keep, Shape&) {
    return StepInDecibels(x, y, Share(4 * (x - y) + 0.9, keep));
}
// The speed is 0.81 until the level is about 0.095 above the input, then rises with the square: at
// a distance of 1 it is 2.8^2 = 7.84.
double ExtremeRelease(double x, double y, double keep, Shape&) {
    return StepInDecibels(x, y, Share(Square(std::max(2.1 * (y - x) + 0.7, 0.9)), keep));
}

double DrawnShare(double x, double y, double keep, Shape& shape) {
    // The small addition keeps the level moving where the drawn curve is 0.
    return Share(Square(shape.GetValue(std::fabs(x - y))) + 1e-10, keep);
}
double Drawn(double x, double y, double keep, Shape& shape) { return y + (x - y) * DrawnShare(x, y, keep, shape); }
double DrawnLogarithmic(double x, double y, double keep, Shape& shape) {
    return StepInDecibels(x, y, DrawnShare(x, y, keep, shape));
}

// clang-format off
constexpr struct {
    // Setup indexes the rows with the mode values, once for the attack and once for the release,
    // so the two can come from different rows.
    decltype(&Linear) attack, release;
} kLaws[] = {
    {Logarithmic,      Power},             // Slowest
    {Root,             Linear},            // Slow
    {Hurried,          Root},              // Medium
    {Linear,           Logarithmic},       // Fast
    {Power,            Hurried},           // Fastest
    {ExtremeAttack,    ExtremeRelease},
    {Drawn,            Drawn},
    {DrawnLogarithmic, DrawnLogarithmic},
};
// clang-format on

}  // namespace

void YDynamicsProcessorFollower::Prepare(double sample_rate) {
    sample_rate_ = sample_rate;
    average_.SetLength(YFollowerTimes::kLongestRMS * sample_rate);  // so that no later length allocates
    average_length_ = 1;
    average_.SetLength(average_length_);
    maximum_.SetLength(static_cast<int32_t>(YFollowerTimes::kLongest * sample_rate) + 1);
    // With an automatic release Derive does not touch release_.keep, so this 0 stands until the
    // first interval is over.
    power_ = level_ = automatic_release_ = release_.keep = 0;
    since_release_time_ = 0;
    Derive();
}

void YDynamicsProcessorFollower::Setup(YFollowerSettings settings) {
    settings_ = std::move(settings);
    attack_.law = kLaws[static_cast<int32_t>(settings_.AttackMode)].attack;
    release_.law = kLaws[static_cast<int32_t>(settings_.ReleaseMode)].release;
    attack_.shape.Build(settings_.AttackShape);
    release_.shape.Build(settings_.ReleaseShape);
    Derive();
}

void YDynamicsProcessorFollower::SetTimes(const YFollowerTimes& times) {
    // A reference to the times within the settings: comparing and assigning through it leaves
    // modes and shapes alone.
    YFollowerTimes& own = settings_;
    if (own == times) return;
    own = times;
    Derive();
}

void YDynamicsProcessorFollower::Derive() {
    attack_.keep = Keep(settings_.Attack * sample_rate_);
    if (settings_.ReleaseTimeMode == YReleaseTimeMode::Manual) release_.keep = Keep(settings_.Release * sample_rate_);

    const double average = settings_.RMSLength * sample_rate_;
    // Either the moving average or the one-pole filter does the averaging. With TrueRMS and a
    // length of 1 neither does, as a keep of 0 lets each square through unchanged.
    average_keep_ = settings_.TrueRMS ? 0 : Keep(average);
    const int32_t length = settings_.TrueRMS ? std::max(static_cast<int32_t>(average), 1) : 1;
    // Setting the length clears the window, so an unchanged length must not do it again.
    if (length != average_length_) {
        average_length_ = length;
        average_.SetLength(length);
    }

    const double hold = settings_.PeakHold * sample_rate_;
    const auto held = static_cast<int32_t>(hold + 0.5);
    // A hold is either exact, by the maximum over the last samples, or approximated by a slow
    // decay in SmoothPower. 1 ms at 48000 Hz is 48 samples.
    exact_hold_ = settings_.TrueHold && held > 1;
    hold_keep_ = held >= 1 && !exact_hold_ ? Keep(hold) : 0;
    maximum_.SetLength(held);
}

void YDynamicsProcessorFollower::SmoothPower(std::span<float> squares) {
    for (float& square : squares) {
        const double averaged =
            average_length_ > 1 ? average_.Add(square) : power_ * average_keep_ + square * (1 - average_keep_);
        // The power cannot fall faster than the hold allows; with hold_keep_ at 0 this limit is
        // gone.
        power_ = std::max(averaged, power_ * hold_keep_);
        if (power_ < kTiny * kTiny) power_ = 0;  // before it is denormal
        square = static_cast<float>(power_);
    }
}

void YDynamicsProcessorFollower::ProcessBlock(std::span<float> samples) {
    SmoothPower(samples);
    const bool adaptive = settings_.ReleaseTimeMode != YReleaseTimeMode::Manual;
    level_ += kTiny;
    for (float& sample : samples) {
        const float amplitude = std::sqrt(sample) + static_cast<float>(kTiny);
        const double input = exact_hold_ ? maximum_.Push(amplitude) : amplitude;
        // An input equal to the level counts as release, so the attack laws only see inputs above
        // it.
        Direction& direction = input <= level_ ? release_ : attack_;
        level_ = direction.law(input, level_, direction.keep, direction.shape);
        // The counter runs on across blocks, so the interval does not depend on the block size.
        if (adaptive && ++since_release_time_ == kReleaseTimeInterval) {
            since_release_time_ = 0;
            release_.keep = Keep(NextReleaseTime());
        }
        sample = static_cast<float>(level_);
    }
}

// Returns samples, not seconds. `shortest` is the attack time, but at least 1 ms.
double YDynamicsProcessorFollower::NextReleaseTime() {
    const double shortest = std::max(settings_.Attack, 0.001) * sample_rate_;
    const double longest = settings_.Release * sample_rate_;
    const double over = level_ - settings_.Threshold;
    // Moves the remembered time by one interval's worth: up to `longest` while the level is over
    // the threshold, down to `shortest` otherwise.
    const auto drift = [&](double step) {
        const double time = automatic_release_ + step * kReleaseTimeInterval * settings_.AutoReleaseSpeed;
        automatic_release_ = over > 0 ? std::min(time, longest) : std::max(time, shortest);
        return automatic_release_;
    };
    const auto by_level = [&](double at_threshold, double at_full_scale) {
        // With a threshold of 0.5, a level of 0.75 gives 0.5, half the way between the two times.
        // A level of 1.5 gives 2, which can take a falling line below zero; the floor of 0.1 ms
        // catches that. Without a threshold the part stays within 1.
        const double part = std::clamp(over, 0.0, 1.0) / (1 - settings_.Threshold);
        const double time = at_threshold + part * (at_full_scale - at_threshold);
        return settings_.Threshold < kNoThreshold ? time : std::max(time, 0.0001 * sample_rate_);
    };
    switch (settings_.ReleaseTimeMode) {
        case YReleaseTimeMode::Automatic: return drift(over);
        case YReleaseTimeMode::AutomaticFast: return drift(over > 0 ? 1 : -1);
        case YReleaseTimeMode::Linear1:
            // The root lengthens the time quickly just above the threshold: with a threshold of 0,
            // a level of 0.25 is already halfway.
            return shortest + std::sqrt(std::max(over, 0.0) / (1 - settings_.Threshold)) * (longest - shortest);
        case YReleaseTimeMode::Linear2: return by_level(shortest, longest);
        // The reverse of Linear2: the louder the signal, the shorter the release.
        case YReleaseTimeMode::Opto: return by_level(longest, shortest);
        default: return longest;
    }
}
