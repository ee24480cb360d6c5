#pragma once

#include <ctime>

// How long this thread computes for the work. Unlike the time on the clock it hardly grows on a busy machine.
template <typename Work>
double ProcessorSeconds(Work&& work) {
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    };
    const double start = now();
    work();
    return now() - start;
}

// What a bound on that time is multiplied by.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr double kSanitizerSlowdown = 20;
#else
constexpr double kSanitizerSlowdown = 1;
#endif
