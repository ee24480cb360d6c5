#include "base/core/threads/lock.h"

#include <chrono>
#include <thread>

namespace {

uint32_t LockWithin(YSystemMutex& mutex, int32_t timeout) {
    if (timeout == -1) {
        mutex.Lock();
        return 0;
    }
    for (int32_t left = timeout; left >= 0; --left) {
        if (mutex.TryLock()) return 0;
        if (timeout > 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return 1;
}

}  // namespace

uint32_t YLock::Lock(int32_t timeout) { return LockWithin(mutex_, timeout); }

uint32_t YMutex::Lock(int32_t timeout) { return LockWithin(mutex_, timeout); }
