#include "base/platform/mutex.h"

#include <pthread.h>
#include <cerrno>

static_assert(sizeof(YSystemMutex) == sizeof(pthread_mutex_t) && alignof(YSystemMutex) >= alignof(pthread_mutex_t));

namespace {

pthread_mutex_t* Native(int32_t* words) { return reinterpret_cast<pthread_mutex_t*>(words); }

// Whoever gets a robust mutex from a thread that has ended owns it and makes it usable again.
bool Locked(pthread_mutex_t* mutex, int result) {
    if (result == EOWNERDEAD) result = pthread_mutex_consistent(mutex);
    return result == 0;
}

}  // namespace

void YSystemMutex::Lock() noexcept { Locked(Native(words_), pthread_mutex_lock(Native(words_))); }

bool YSystemMutex::TryLock() noexcept { return Locked(Native(words_), pthread_mutex_trylock(Native(words_))); }

void YSystemMutex::Unlock() noexcept { pthread_mutex_unlock(Native(words_)); }
