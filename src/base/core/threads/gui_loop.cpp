#include "base/core/threads/gui_loop.h"

#include <algorithm>
#include <utility>

#include "base/core/boundary.h"
#include "base/platform/clock.h"
#include "base/platform/fork.h"
#include "base/platform/thread.h"

constinit YLock YWindowProcLock;

// A loop on the stack. Only the outermost takes the lock, so that any of them can give it up completely.
class YGuiLoop::Nesting {
public:
    explicit Nesting(int32_t& depth) : depth_(depth), lock_(depth == 0 ? &YWindowProcLock : nullptr) { ++depth_; }
    ~Nesting() { --depth_; }

private:
    int32_t& depth_;
    YLockGuard lock_;
};

YGuiLoop& YGuiLoop::Get() {
    static auto& loop = *new YGuiLoop;  // the thread may run until the process has ended
    [[maybe_unused]] static const bool minds_forks = YSystemFork::AddChildHandler([] { loop.LoseThread(); });
    return loop;
}

int64_t YGuiLoop::Now() const {
    YGuiThread::Driver* driver = driver_;
    return driver ? driver->Now() : YSystemClock::Milliseconds();
}

// --- the thread ---

// Starts the thread, or wakes it up to look for work. Called under the lock, before something is added.
void YGuiLoop::Rouse() {
    if (driver_ || has_lost_dialogs_) return;
    if (waker_) return waker_->Wake();
    const auto run = [](void*) -> void* {
        Get().RunThread();
        return nullptr;
    };
    waker_.emplace();
    if (waker_->Exists() && YSystemThread().Start(run, nullptr)) return;
    waker_.reset();
    throw YException("Could not create thread.");
}

bool YGuiLoop::HasNoThreadWork() const {
    return driver_ || (calls_.empty() && posted_.empty() && timers_.empty() && !source_);
}

// Nobody joins it: the library is never unloaded.
void YGuiLoop::RunThread() {
    YSystemThread::SetPriority(0, YThreadPriority::Normal);  // whatever the thread had that started this one
    thread_ = std::this_thread::get_id();
    for (;;) {
        RunUntil([this] {
            const YLockGuard lock(lock_);
            return HasNoThreadWork();
        });
        const YLockGuard lock(lock_);
        if (!HasNoThreadWork()) continue;
        thread_ = std::thread::id();
        waker_.reset();
        return;
    }
}

// In a forked child. The timers and what was posted stay, but nobody here waits for the calls.
//
// Dialogs lie on the stack of the thread that runs them, and windows and timers point to them. That stack goes to the
// next thread that begins here, so after a fork with an open dialog the child does without a GUI thread: sound and
// settings need none.
void YGuiLoop::LoseThread() {
    if (IsCurrent()) return;
    thread_ = std::thread::id();
    waker_.reset();
    calls_.clear();
    runs_.clear();
    has_lost_dialogs_ |= std::exchange(depth_, 0) > 1;
}

void YGuiLoop::ResumeAfterFork() {
    const YLockGuard lock(lock_);
    if (!waker_ && !HasNoThreadWork()) Rouse();
}

void YGuiLoop::SetSource(YGuiThread::Source* source) {
    const YLockGuard lock(lock_);
    if (source) Rouse();
    source_ = source;
}

void YGuiLoop::SetDriver(YGuiThread::Driver* driver) {
    driver_ = driver;
    for (;; std::this_thread::yield()) {
        const YLockGuard lock(lock_);
        if (driver && waker_) {
            waker_->Wake();
            continue;
        }
        thread_ = driver ? std::this_thread::get_id() : std::thread::id();
        for (YTimer* timer : timers_) timer->due_ = Now() + timer->period_;
        if (!HasNoThreadWork()) Rouse();
        return;
    }
}

// --- things to do ---

void YGuiLoop::Serve(Call& call) {
    if (IsCurrent()) {
        if (call.unwinds) Unwind(call.editor, depth_ + 1);
        return call.work();
    }
    {
        const YLockGuard lock(lock_);
        if (has_lost_dialogs_) throw YException("There is no GUI thread.");
        Rouse();
        calls_.push_back(&call);
    }
    call.done.Lock(-1);
    if (call.failure) std::rethrow_exception(call.failure);
}

void YGuiLoop::Post(YGuiThread::Work work) {
    const YLockGuard lock(lock_);
    Rouse();
    posted_.push_back(std::move(work));
}

bool YGuiLoop::IsAwaited() {
    const YLockGuard lock(lock_);
    return !calls_.empty();
}

bool YGuiLoop::IsUnwinding() {
    const YLockGuard lock(lock_);
    return std::ranges::any_of(calls_, [](const Call* call) { return call->unwinds && !call->begun; });
}

void YGuiLoop::Add(YTimer& timer, int32_t period) {
    const YLockGuard lock(lock_);
    if (!IsCurrent()) Rouse();
    if (!Has(timer)) timers_.push_back(&timer);
    timer.period_ = std::max(period, 1);
    timer.due_ = Now() + timer.period_;
}

void YGuiLoop::Remove(YTimer& timer) {
    {
        const YLockGuard lock(lock_);
        if (timer.period_ == 0) return;
        std::erase(timers_, &timer);
        if (IsCurrent()) return;
        if (waker_ && timers_.empty()) waker_->Wake();
    }
    const YLockGuard finished(YWindowProcLock);
}

bool YGuiLoop::Has(const YTimer& timer) {
    const YLockGuard lock(lock_);
    return std::ranges::find(timers_, &timer) != timers_.end();
}

// --- modal runs ---

void YGuiLoop::Add(YModalRun& run) {
    run.depth_ = depth_;
    runs_.push_back(&run);
}

void YGuiLoop::CancelRunsFrom(int32_t depth) {
    for (size_t i = runs_.size(); i-- > 0 && runs_[i]->depth_ >= depth;) {
        if (const auto cancel = std::exchange(runs_[i]->cancel_, nullptr)) YGuardBoundary(cancel);
    }
}

// True when none of the handlers that run on the stack below that depth can belong to the editor. Otherwise it cancels
// the modal runs that are in the way; the caller asks again when they have ended. A handler that runs a loop without a
// modal run may belong to any editor; it ends by itself once the runs above it have ended.
bool YGuiLoop::Unwind(const void* editor, int32_t depth) {
    for (int32_t level = 0; level < depth; ++level) {
        bool has_run = level == 0, concerned = false;
        for (const YModalRun* run : runs_) {
            if (run->depth_ != level) continue;
            has_run = true;
            concerned |= !editor || !run->editor_ || run->editor_ == editor;
        }
        if (has_run && !concerned) continue;
        CancelRunsFrom(level);
        return false;
    }
    return true;
}

// --- the loop ---

void YGuiLoop::RunUntil(const std::function<bool()>& done) {
    const Nesting nesting(depth_);
    while (!done()) {
        if (!DoOne(Now()) && !done()) Sleep();
    }
}

int32_t YGuiLoop::RunPending() {
    constexpr int32_t kLongestRound = 1024;
    const Nesting nesting(depth_);
    const int64_t now = Now();  // so that no timer runs twice
    int32_t count = 0;
    while (count < kLongestRound && DoOne(now)) ++count;
    return count;
}

bool YGuiLoop::DoOne(int64_t now) {
    YWindowProcLock.Unlock();  // for whoever stops a timer
    YWindowProcLock.Lock(-1);
    constexpr uint32_t kKinds = 4;
    for (uint32_t tried = 0; tried < kKinds; ++tried) {
        bool done = false;
        switch (turn_++ % kKinds) {
            case 0: done = DoCall(); break;
            case 1: done = DoPosted(); break;
            case 2: done = DoTimer(now); break;
            case 3: done = DoInput(); break;
        }
        if (done) return true;
    }
    return false;
}

bool YGuiLoop::DoCall() {
    std::vector<Call*> waiting;  // none of them can go meanwhile: only this thread lets their callers go
    {
        const YLockGuard lock(lock_);
        waiting = calls_;
    }
    for (Call* call : waiting) {
        if (call->begun || (call->unwinds && !Unwind(call->editor, depth_))) continue;
        call->begun = true;
        try {
            call->work();
        } catch (...) {
            call->failure = std::current_exception();
        }
        const YLockGuard lock(lock_);
        std::erase(calls_, call);
        call->done.Unlock();
        return true;
    }
    return false;
}

bool YGuiLoop::DoPosted() {
    YGuiThread::Work work;
    {
        const YLockGuard lock(lock_);
        if (posted_.empty()) return false;
        work = std::move(posted_.front());
        posted_.pop_front();
    }
    YGuardBoundary(work);
    return true;
}

bool YGuiLoop::DoTimer(int64_t now) {
    std::shared_ptr<const YTimer::Work> work;
    {
        const YLockGuard lock(lock_);
        const auto first = std::ranges::min_element(timers_, {}, &YTimer::due_);
        if (first == timers_.end() || (*first)->due_ > now) return false;
        YTimer& timer = **first;
        timer.due_ += timer.period_;
        if (timer.due_ <= now) timer.due_ = now + timer.period_;
        work = timer.work_;
    }
    YGuardBoundary(*work);
    return true;
}

bool YGuiLoop::DoInput() {
    YGuiThread::Source* source = source_;
    return source && YGuardBoundary(true, [source] { return source->DispatchOne(); });
}

void YGuiLoop::Sleep() {
    int64_t time = -1;
    YSystemWaker* waker = nullptr;
    {
        const YLockGuard lock(lock_);
        const auto first = std::ranges::min_element(timers_, {}, &YTimer::due_);
        if (first != timers_.end()) time = std::max<int64_t>((*first)->due_ - Now(), 0);
        if (waker_) waker = &*waker_;
    }
    if (!waker) return driver_.load()->Sleep(time);
    const YGuiThread::Source* source = source_;
    const int descriptor = source ? source->Descriptor() : -1;
    YWindowProcLock.Unlock();
    waker->Sleep(descriptor, time);
    YWindowProcLock.Lock(-1);
}
