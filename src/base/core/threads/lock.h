#pragma once

#include <cstdint>

#include "base/core/exception.h"
#include "base/platform/mutex.h"
#include "base/platform/semaphore.h"

// Anything that can be held by one user at a time. Exactly these two virtual operations and no destructor: another
// library built on the same framework may pass one in.
class YSynchronizer {
public:
    // Milliseconds to wait: -1 without limit, 0 one attempt. 0 when acquired, 1 when not.
    virtual uint32_t Lock(int32_t timeout) = 0;
    virtual void Unlock() = 0;

protected:
    ~YSynchronizer() = default;
};

// Holds a lock for a scope; throws "Could not acquire lock." when it can't be had. A null lock is no lock.
class YLockGuard {
public:
    explicit YLockGuard(YSynchronizer* lock, int32_t timeout = -1) : lock_(lock) {
        if (lock_ && lock_->Lock(timeout) != 0) throw YException("Could not acquire lock.");
    }
    explicit YLockGuard(YSynchronizer& lock, int32_t timeout = -1) : YLockGuard(&lock, timeout) {}
    ~YLockGuard() {
        if (lock_) lock_->Unlock();
    }
    YLockGuard(const YLockGuard&) = delete;
    YLockGuard& operator=(const YLockGuard&) = delete;

private:
    YSynchronizer* lock_;
};

// A lock that its holder may take again. Waiting threads lend the holder their priority, so the audio thread never
// waits for a thread that is not running. Constant-initialised: usable before and after every static object.
class YLock final : public YSynchronizer {
public:
    constexpr YLock() noexcept = default;

    uint32_t Lock(int32_t timeout) override;
    void Unlock() override { mutex_.Unlock(); }
    bool TryLock() noexcept { return mutex_.TryLock(); }
    bool LockWithin(double milliseconds) noexcept { return mutex_.LockWithin(milliseconds); }

private:
    YSystemMutex mutex_{YSystemMutex::Kind::PriorityInheriting};
};

// The same for a holder that may end without unlocking it: the next one then gets it.
class YMutex final : public YSynchronizer {
public:
    constexpr YMutex() noexcept = default;

    uint32_t Lock(int32_t timeout) override;
    void Unlock() override { mutex_.Unlock(); }

private:
    YSystemMutex mutex_{YSystemMutex::Kind::Robust};
};

// Counts: each Unlock lets one Lock through, of whichever thread.
class YSemaphore final : public YSynchronizer {
public:
    explicit YSemaphore(uint32_t count = 0) : semaphore_(count) {}

    uint32_t Lock(int32_t timeout) override { return semaphore_.Wait(timeout) ? 0 : 1; }
    void Unlock() override { semaphore_.Post(); }

private:
    YSystemSemaphore semaphore_;
};
