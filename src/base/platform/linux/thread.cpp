/*
 * Runs work on a pthread and keeps in exists_ whether a handle is still to be joined or detached.
 */
#include "base/platform/thread.h"

#include <pthread.h>
#include <sched.h>
#include <signal.h>
#include <sys/resource.h>
#include <unistd.h>

bool YSystemThread::Start(Work work, void* argument) noexcept {
    sigset_t all, before;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);  // a new thread inherits the mask
    exists_ = pthread_create(&handle_, nullptr, work, argument) == 0;
    home_ = {};
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    return exists_;
}

bool YSystemThread::Join() noexcept {
    // A thread can't wait for its own end: called from inside, this returns false and leaves
    // exists_ set.
    if (pthread_equal(handle_, pthread_self()) || pthread_join(handle_, nullptr) != 0) return false;
    exists_ = false;
    return true;
}

void YSystemThread::Detach() noexcept {
    if (Exists()) pthread_detach(handle_);
    exists_ = false;
}

uint32_t YSystemThread::CurrentId() noexcept { return static_cast<uint32_t>(gettid()); }

void YSystemThread::SetPriority(uint32_t id, YThreadPriority priority) noexcept {
    constexpr int kNice[] = {19, 10, 5, 0, -5, -10, -15};
    // Both policies accept only a static priority of 0, so the nice value makes the difference;
    // negative ones need a privilege, and a refusal is ignored.
    const sched_param parameters{};
    const int policy = priority == YThreadPriority::Idle ? SCHED_IDLE : SCHED_OTHER;
    sched_setscheduler(static_cast<pid_t>(id), policy, &parameters);
    setpriority(PRIO_PROCESS, id, kNice[static_cast<int>(priority)]);
}
