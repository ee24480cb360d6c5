#pragma once

#include <span>

#include "base/dsp/envelopes/envelope_computer.h"
#include "base/dsp/filters/smoothing.h"
#include "base/dsp/follower/follower_settings.h"
#include "base/dsp/follower/sliding_maximum.h"

// Follows the level of one signal: averages and holds its power, then moves towards the amplitude by the laws of attack
// and release. One thread at a time. Only Prepare and Setup allocate.
class YDynamicsProcessorFollower {
public:
    YDynamicsProcessorFollower() { Setup({}); }

    void Prepare(double sample_rate);  // from silence, with room for the longest times
    void Setup(YFollowerSettings settings);
    void SetTimes(const YFollowerTimes& times);  // while it plays
    const YFollowerSettings& Settings() const { return settings_; }

    void ProcessBlock(std::span<float> samples);  // squares go in, levels come out
    double Level() const { return level_; }

private:
    // The new level. `keep` is what a plain one-pole filter would keep of the old one.
    using Law = double (*)(double input, double level, double keep, YEnvelopeComputer& shape);
    struct Direction {
        Law law = nullptr;
        double keep = 0;
        YEnvelopeComputer shape;
    };

    void Derive();
    void SmoothPower(std::span<float> squares);
    double NextReleaseTime();  // in samples

    YFollowerSettings settings_;
    double sample_rate_ = 44100;

    Direction attack_, release_;
    double average_keep_ = 0, hold_keep_ = 0;  // 0: not in use
    int32_t average_length_ = 1;
    bool exact_hold_ = false;

    YMovingAverage average_{1};
    YSlidingMaximum maximum_;
    double power_ = 0, level_ = 0;
    double automatic_release_ = 0;  // in samples
    int32_t since_release_time_ = 0;
};
