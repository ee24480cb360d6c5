#include "base/platform/semaphore.h"

#include <semaphore.h>
#include <time.h>

#include "base/platform/linux/retry.h"

namespace {

sem_t* Native(unsigned char* storage) { return reinterpret_cast<sem_t*>(storage); }

}  // namespace

YSystemSemaphore::YSystemSemaphore(uint32_t count) noexcept {
    static_assert(sizeof(storage_) >= sizeof(sem_t) && alignof(YSystemSemaphore) >= alignof(sem_t));
    sem_init(Native(storage_), 0, count);
}

YSystemSemaphore::~YSystemSemaphore() { sem_destroy(Native(storage_)); }

bool YSystemSemaphore::Wait(int32_t milliseconds) noexcept {
    sem_t* semaphore = Native(storage_);
    if (milliseconds < 0) return YRetry([=] { return sem_wait(semaphore); }) == 0;
    timespec until;
    clock_gettime(CLOCK_MONOTONIC, &until);
    until.tv_sec += milliseconds / 1000;
    until.tv_nsec += milliseconds % 1000 * 1'000'000L;
    if (until.tv_nsec >= 1'000'000'000L) {
        ++until.tv_sec;
        until.tv_nsec -= 1'000'000'000L;
    }
    return YRetry([&] { return sem_clockwait(semaphore, CLOCK_MONOTONIC, &until); }) == 0;
}

void YSystemSemaphore::Post() noexcept { sem_post(Native(storage_)); }
