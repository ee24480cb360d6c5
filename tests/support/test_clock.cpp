#include "support/test_clock.h"

#include <semaphore.h>
#include <time.h>

#include <atomic>
#include <cstdint>

// The linker has the program's own calls of these two come here (--wrap). Other libraries keep to the real time.
extern "C" {
int __real_clock_gettime(clockid_t clock, timespec* now);
int __real_sem_clockwait(sem_t* semaphore, clockid_t clock, const timespec* until);
int __wrap_clock_gettime(clockid_t clock, timespec* now);
int __wrap_sem_clockwait(sem_t* semaphore, clockid_t clock, const timespec* until);
}

namespace {

constexpr int64_t kSecond = 1'000'000'000;  // ns, as everything here

std::atomic<int64_t> added = 0;       // to the real time
std::atomic<int64_t> stopped_at = 0;  // without what was added; 0: it runs

int64_t ToNanoseconds(const timespec& time) { return time.tv_sec * kSecond + time.tv_nsec; }
timespec ToTimespec(int64_t time) { return {.tv_sec = time / kSecond, .tv_nsec = time % kSecond}; }

int64_t RealTime() {
    timespec now = {};
    __real_clock_gettime(CLOCK_MONOTONIC, &now);
    return ToNanoseconds(now);
}

int64_t TestTime() { return (stopped_at != 0 ? stopped_at.load() : RealTime()) + added; }

}  // namespace

void AddMilliseconds(double milliseconds) { added += static_cast<int64_t>(milliseconds * 1e6); }

// At a whole millisecond, so that the same test rounds its times in the same way.
StoppedClock::StoppedClock() {
    stopped_at = RealTime();
    added += 1'000'000 - TestTime() % 1'000'000;
}

StoppedClock::~StoppedClock() {
    added -= RealTime() - stopped_at;  // it goes on from here
    stopped_at = 0;
}

int __wrap_clock_gettime(clockid_t clock, timespec* now) {
    if (clock != CLOCK_MONOTONIC) return __real_clock_gettime(clock, now);
    *now = ToTimespec(TestTime());
    return 0;
}

int __wrap_sem_clockwait(sem_t* semaphore, clockid_t clock, const timespec* until) {
    const timespec end = ToTimespec(ToNanoseconds(*until) - TestTime() + RealTime());
    return __real_sem_clockwait(semaphore, clock, &end);
}
