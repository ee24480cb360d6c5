#pragma once

// The time that the plug-in's code reads, in a program that has test_clock.cpp among its sources. It runs with the real
// one, and a test can let more of it pass at once. Locks, sleeps and std::chrono keep to the real time.
void AddMilliseconds(double milliseconds);

// While there is one, only added time passes: a busy machine changes nothing.
class StoppedClock {
public:
    StoppedClock();
    ~StoppedClock();
    StoppedClock(const StoppedClock&) = delete;
    StoppedClock& operator=(const StoppedClock&) = delete;
};
