#include "base/core/threads/lock.h"

#include <gtest/gtest.h>
#include <pthread.h>

#include <atomic>
#include <chrono>
#include <cstring>
#include <thread>

namespace {

using Clock = std::chrono::steady_clock;

template <typename Work>
auto OnAnotherThread(Work work) {
    decltype(work()) result;
    std::thread([&] { result = work(); }).join();
    return result;
}

// Waits for a semaphore that nobody posts; no thread can tell it from a busy lock.
template <typename Lock>
void ExpectTimeouts(Lock&& lock) {
    for (const int32_t timeout : {0, 20}) {
        const auto start = Clock::now();
        EXPECT_EQ(lock(timeout), 1u);
        const auto waited = Clock::now() - start;
        EXPECT_GE(waited, std::chrono::milliseconds(timeout)) << timeout;
        EXPECT_LT(waited, std::chrono::milliseconds(timeout + 10000)) << timeout;
    }
}

TEST(Lock, IsRecursiveAndRefusesOthersUntilTheLastUnlock) {
    YLock lock;
    ASSERT_EQ(lock.Lock(-1), 0u);
    ASSERT_EQ(lock.Lock(0), 0u);
    ExpectTimeouts([&](int32_t timeout) { return OnAnotherThread([&] { return lock.Lock(timeout); }); });
    lock.Unlock();
    EXPECT_FALSE(OnAnotherThread([&] { return lock.TryLock(); }));
    lock.Unlock();
    EXPECT_TRUE(OnAnotherThread([&] {
        const bool free = lock.TryLock();
        lock.Unlock();
        return free;
    }));
    EXPECT_EQ(lock.Lock(-5), 1u);  // no time-out that there is
}

// Where it may not run in real time, it keeps its word all the same.
TEST(Lock, AThreadInRealTimeWaitsNoLongerThanItSaid) {
    YLock lock;
    std::atomic<bool> held = false, done = false;
    std::thread holder([&] {
        const YLockGuard guard(lock);
        for (held = true; !done;) Clock::now();
    });
    while (!held) std::this_thread::yield();
    const auto waited = OnAnotherThread([&] {
        const sched_param priority{.sched_priority = 1};
        pthread_setschedparam(pthread_self(), SCHED_FIFO, &priority);
        const auto start = Clock::now();
        for (int i = 0; i < 20; ++i) EXPECT_FALSE(lock.LockWithin(0.1));
        return Clock::now() - start;
    });
    done = true;
    holder.join();
    EXPECT_LT(waited, std::chrono::milliseconds(500));
}

TEST(Lock, KeepsThreadsApart) {
    YLock lock;
    int64_t count = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            for (int step = 0; step < 20000; ++step) {
                const YLockGuard guard(lock);
                ++count;
            }
        });
    }
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(count, 80000);
}

// The constant initialiser must be what the C library itself makes of these attributes.
TEST(Lock, StartsAsTheSystemsOwnMutex) {
    const auto make = [](auto set) {
        pthread_mutexattr_t attributes;
        pthread_mutexattr_init(&attributes);
        pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
        set(&attributes);
        pthread_mutex_t mutex;
        std::memset(&mutex, 0, sizeof mutex);
        pthread_mutex_init(&mutex, &attributes);
        pthread_mutexattr_destroy(&attributes);
        return mutex;
    };
    const pthread_mutex_t inheriting =
        make([](pthread_mutexattr_t* attributes) { pthread_mutexattr_setprotocol(attributes, PTHREAD_PRIO_INHERIT); });
    const pthread_mutex_t robust =
        make([](pthread_mutexattr_t* attributes) { pthread_mutexattr_setrobust(attributes, PTHREAD_MUTEX_ROBUST); });
    const YSystemMutex ours_inheriting(YSystemMutex::Kind::PriorityInheriting);
    const YSystemMutex ours_robust(YSystemMutex::Kind::Robust);
    EXPECT_EQ(std::memcmp(&inheriting, &ours_inheriting, sizeof inheriting), 0);
    EXPECT_EQ(std::memcmp(&robust, &ours_robust, sizeof robust), 0);
}

TEST(Mutex, PassesOnWhenItsHolderHasEnded) {
    YMutex mutex;
    OnAnotherThread([&] { return mutex.Lock(-1); });
    EXPECT_EQ(mutex.Lock(-1), 0u);
    EXPECT_EQ(OnAnotherThread([&] { return mutex.Lock(0); }), 1u);
    mutex.Unlock();
}

TEST(Semaphore, LetsOneThroughForEachUnlock) {
    YSemaphore semaphore(1);
    EXPECT_EQ(semaphore.Lock(-1), 0u);
    ExpectTimeouts([&](int32_t timeout) { return semaphore.Lock(timeout); });
    std::thread([&] {
        semaphore.Unlock();
        semaphore.Unlock();
    }).join();
    EXPECT_EQ(semaphore.Lock(-1), 0u);
    EXPECT_EQ(semaphore.Lock(5000), 0u);
    EXPECT_EQ(semaphore.Lock(0), 1u);
}

TEST(LockGuard, ThrowsWhenBusyAndLeavesNothingLocked) {
    YLock lock;
    { const YLockGuard none(nullptr); }
    {
        const YLockGuard guard(lock);
        EXPECT_TRUE(OnAnotherThread([&] {
            try {
                const YLockGuard second(lock, 0);
            } catch (const YException& exception) {
                return exception.Message() == "Could not acquire lock.";
            }
            return false;
        }));
    }
    EXPECT_EQ(OnAnotherThread([&] {
                  const uint32_t result = lock.Lock(0);
                  lock.Unlock();
                  return result;
              }),
              0u);
}

}  // namespace
