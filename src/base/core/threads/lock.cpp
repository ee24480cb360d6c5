#include "base/core/threads/lock.h"

namespace {

uint32_t LockMutex(YSystemMutex& mutex, int32_t timeout) {
    if (timeout == -1) {
        mutex.Lock();
        return 0;
    }
    return timeout >= 0 && mutex.LockWithin(timeout) ? 0 : 1;
}

}  // namespace

uint32_t YLock::Lock(int32_t timeout) { return LockMutex(mutex_, timeout); }

uint32_t YMutex::Lock(int32_t timeout) { return LockMutex(mutex_, timeout); }
