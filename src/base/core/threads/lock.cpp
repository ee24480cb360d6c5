#include "base/core/threads/lock.h"

namespace {

uint32_t LockMutex(YSystemMutex& mutex, int32_t timeout) {
    if (timeout == -1) {
        mutex.Lock();
        return 0;
    }
    const bool locked = timeout >= 0 && (mutex.TryLock() || (timeout > 0 && mutex.LockWithin(timeout)));
    return locked ? 0 : 1;
}

}  // namespace

uint32_t YLock::Lock(int32_t timeout) { return LockMutex(mutex_, timeout); }

uint32_t YMutex::Lock(int32_t timeout) { return LockMutex(mutex_, timeout); }
