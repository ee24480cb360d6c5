#include "base/platform/mutex.h"

#include <pthread.h>

#include <cerrno>
#include <chrono>
#include <iterator>
#include <thread>

#include "base/platform/fork.h"

namespace {

pthread_mutex_t* Native(int32_t* words) { return reinterpret_cast<pthread_mutex_t*>(words); }

// Whoever gets a robust mutex from a thread that has ended owns it and makes it usable again.
bool Locked(pthread_mutex_t* mutex, int result) {
    if (result == EOWNERDEAD) result = pthread_mutex_consistent(mutex);
    return result == 0;
}

}  // namespace

// The thread that held it in the parent will never unlock it here.
void YSystemMutex::RenewAfterFork() noexcept {
    static_assert(sizeof(words_) == sizeof(pthread_mutex_t) && alignof(YSystemMutex) >= alignof(pthread_mutex_t));
    constexpr size_t kKind = 4;  // the one word that is not 0 in a free mutex
    const uint32_t here = 2 * YSystemFork::Count();
    for (uint32_t process; (process = process_.load(std::memory_order_acquire)) != here;) {
        if (process == here + 1 || !process_.compare_exchange_strong(process, here + 1)) continue;
        for (size_t i = 0; i < std::size(words_); ++i) {
            if (i != kKind) words_[i] = 0;
        }
        process_.store(here, std::memory_order_release);
    }
}

void YSystemMutex::Lock() noexcept {
    RenewAfterFork();
    Locked(Native(words_), pthread_mutex_lock(Native(words_)));
}

bool YSystemMutex::TryLock() noexcept {
    RenewAfterFork();
    return Locked(Native(words_), pthread_mutex_trylock(Native(words_)));
}

// Not with pthread_mutex_timedlock: where priority is inherited, Linux spins as long as the holder runs, and a thread in
// real time then never looks at the clock.
bool YSystemMutex::LockWithin(double milliseconds) noexcept {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::duration<double, std::milli>(milliseconds);
    while (!TryLock()) {
        if (Clock::now() >= end) return false;
        std::this_thread::sleep_for(std::chrono::microseconds(20));
    }
    return true;
}

void YSystemMutex::Unlock() noexcept { pthread_mutex_unlock(Native(words_)); }
