/*
 * Keeps all running timers in one queue for the process, served by the host's calls of RunDue or,
 * once these have stayed away for 100 ms, by the queue's own thread. Both ways take
 * YWindowProcLock around the work, so no two runs overlap. The queue's lock_ is taken inside it
 * and only for short accesses to the list; it is free while work runs, so work may start and stop
 * timers.
 */
#include "core/threads/timer.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "core/boundary.h"
#include "core/threads/thread.h"
#include "platform/clock.h"

constinit YLock YWindowProcLock;

namespace {

constexpr int64_t kHostSilence = 100;  // ms without a call after which the host is taken to make none

}  // namespace

// The running timers, and the thread that serves them while the host doesn't.
class YTimerQueue {
public:
    static YTimerQueue& Get() {
        static auto& queue = *new YTimerQueue;  // the thread may run until the process has ended
        return queue;
    }

    void Add(YTimer& timer, int32_t period) {
        const YLockGuard lock(lock_);
        if (!thread_) {
            // Stored only once it has started: if Start throws, thread_ stays null and the next
            // Add tries again.
            auto thread = std::make_unique<Thread>();
            thread->Start();
            thread_ = std::move(thread);
        }
        // A timer that runs already isn't listed twice; it only gets its new period and due time.
        if (std::find(timers_.begin(), timers_.end(), &timer) == timers_.end()) timers_.push_back(&timer);
        timer.period_ = std::max(period, 1);
        timer.due_ = YSystemClock::Milliseconds() + timer.period_;
        thread_->Wake();
    }

    void Remove(YTimer& timer) {
        // Declared outside the block so that the thread is destroyed after lock_ has been given
        // back, because its Run takes lock_ to compute each wait.
        std::unique_ptr<Thread> idle;
        {
            const YLockGuard lock(lock_);
            std::erase(timers_, &timer);
            if (timers_.empty()) idle = std::move(thread_);
        }
        // The last timer was stopped by work on this very thread, which can't wait for its own
        // end. Ownership is let go, and the loop in Run ends after the current pass.
        if (idle && idle->IsCurrent()) idle.release()->EndItself();
    }

    bool IsOwnThread() {
        const YLockGuard lock(lock_);
        return thread_ && thread_->IsCurrent();
    }

    void HostCame() { host_came_ = YSystemClock::Milliseconds(); }

    void RunDue() {
        YGuardBoundary([this] {
            const YLockGuard window(YWindowProcLock, 10);
            // Read once for the whole pass: TakeDue moves each timer that it returns beyond this
            // time, so the loop comes to an end.
            const int64_t now = YSystemClock::Milliseconds();
            while (YTimer* timer = TakeDue(now)) YGuardBoundary(timer->work_);
        });
    }

private:
    class Thread final : public YThread {
    public:
        ~Thread() override { Terminate(); }

        using YThread::Wake;

        void EndItself() {
            DeleteWhenDone();
            ended_ = true;
        }

    protected:
        int32_t Run() override {
            YTimerQueue& queue = Get();
            while (!ended_ && !StopRequested(queue.MillisecondsToNext())) {
                if (YSystemClock::Milliseconds() - queue.host_came_ >= kHostSilence) queue.RunDue();
            }
            return 0;
        }

    private:
        // Needs no atomic, as EndItself is called on this thread only.
        bool ended_ = false;
    };

    YTimer* TakeDue(int64_t now) {
        // The pointer outlives this lock, but the caller holds YWindowProcLock, for which Stop
        // waits before a timer can go away. The search begins anew each time, since work may have
        // changed the list.
        const YLockGuard lock(lock_);
        for (YTimer* timer : timers_) {
            if (timer->due_ > now) continue;
            // Skips missed periods: due at 100 with period 25, a timer taken at 260 is due next at
            // 261, not at 125.
            timer->due_ = std::max(timer->due_ + timer->period_, now + 1);
            return timer;
        }
        return nullptr;
    }

    int32_t MillisecondsToNext() {
        const YLockGuard lock(lock_);
        int64_t due = INT64_MAX;
        for (const YTimer* timer : timers_) due = std::min(due, timer->due_);
        // Before the host has been silent long enough the thread would do nothing. With a host
        // call at 5000, a timer due at 5010 and the time 5040, it waits 60 ms.
        due = std::max(due, host_came_ + kHostSilence);
        // At least 1 ms, so that an overdue timer causes no spinning; with no timers the wait is
        // 1000 ms.
        return static_cast<int32_t>(std::clamp<int64_t>(due - YSystemClock::Milliseconds(), 1, 1000));
    }

    YLock lock_;  // guards the list, and the fields of the timers in it
    std::vector<YTimer*> timers_;
    std::unique_ptr<Thread> thread_;  // exists while the list isn't empty
    // Starts as if the host were silent already, so that the first timers don't wait for it.
    std::atomic<int64_t> host_came_ = -kHostSilence;
};

void YTimer::Start(int32_t period) { YTimerQueue::Get().Add(*this, period); }

void YTimer::Stop() {
    if (period_ == 0) return;  // never started
    YTimerQueue::Get().Remove(*this);
    // The timer has left the list, so no new run can begin; taking the lock waits for one that
    // another thread is in.
    const YLockGuard finished(YWindowProcLock);
}

bool YTimer::IsOwnThread() { return YTimerQueue::Get().IsOwnThread(); }

void YTimer::RunDue() {
    YTimerQueue::Get().HostCame();
    YTimerQueue::Get().RunDue();
}
