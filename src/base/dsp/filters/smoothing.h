#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

#include "base/primitives/one_pole.h"

// Follows a value with an exponential curve that covers 63 % of a step in the given time.
class YOnePoleSmoother {
public:
    void SetTime(double samples) {
        keep_ = YOnePoleCoefficient(samples);
        take_ = 1 - keep_;
    }
    double Step(double value) { return state_ = value * take_ + state_ * keep_; }
    void Set(double state) { state_ = state; }
    double Get() const { return state_; }

private:
    double state_ = 0;
    double keep_ = YOnePoleCoefficient(256);
    double take_ = 1 - keep_;
};

// Running sum over the last L samples; fed with squares it follows a signal's energy. Feed allocates nothing.
class YMovingSum {
public:
    explicit YMovingSum(int32_t length = 1) { SetLength(length); }

    void SetLength(int32_t length) {  // starts again from zeros; allocates only if it was never as long
        window_.assign(static_cast<size_t>(std::max(length, 1)), 0);
        position_ = 0;
        sum_ = next_sum_ = 0;
    }
    int32_t Length() const { return static_cast<int32_t>(window_.size()); }
    void Feed(const float* samples, int32_t count);
    void Scale(float factor);  // as if all samples so far had been so much larger
    double Sum() const { return sum_; }

private:
    std::vector<float> window_;
    int32_t position_ = 0;
    double sum_ = 0;
    double next_sum_ = 0;  // of the samples before the position
};

// Mean of the last n values.
class YMovingAverage {
public:
    explicit YMovingAverage(double length) : sum_(static_cast<int32_t>(length)) {}

    void SetLength(double length) { sum_.SetLength(static_cast<int32_t>(length)); }  // starts again from zeros
    double Add(float value) {
        sum_.Feed(&value, 1);
        return Get();
    }
    double Get() const { return sum_.Sum() / sum_.Length(); }

private:
    YMovingSum sum_;
};
