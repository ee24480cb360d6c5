#pragma once

#include <atomic>
#include <deque>
#include <exception>
#include <optional>
#include <thread>
#include <vector>

#include "base/core/threads/gui_thread.h"
#include "base/core/threads/timer.h"
#include "base/platform/waker.h"

// The GUI thread with its loop, and the calls, posted work and timers that wait for it. Only YGuiThread, YTimer and
// YModalRun use this class.
class YGuiLoop {
public:
    // A call whose caller waits.
    struct Call {
        const YGuiThread::Work& work;
        bool unwinds = false;
        const void* editor = nullptr;
        bool begun = false;
        std::exception_ptr failure{};
        YSemaphore done{};
    };

    static YGuiLoop& Get();

    // The audio thread asks as well, so this must not create the loop.
    static bool IsCurrent() { return thread_ == std::this_thread::get_id(); }
    int64_t Now() const;

    void Serve(Call& call);
    void Post(YGuiThread::Work work);
    void ResumeAfterFork();
    bool IsAwaited();
    bool IsUnwinding();

    void Add(YTimer& timer, int32_t period);
    void Remove(YTimer& timer);
    bool Has(const YTimer& timer);

    void Add(YModalRun& run);
    void Remove(YModalRun& run) { std::erase(runs_, &run); }
    void CancelRunsFrom(int32_t depth);

    void SetSource(YGuiThread::Source* source);
    void SetDriver(YGuiThread::Driver* driver);

    void RunUntil(const std::function<bool()>& done);
    int32_t RunPending();

private:
    class Nesting;

    void Rouse();
    void RunThread();
    void LoseThread();
    bool HasNoThreadWork() const;

    bool DoOne(int64_t now);
    bool DoCall();
    bool DoPosted();
    bool DoTimer(int64_t now);
    bool DoInput();
    bool Unwind(const void* editor, int32_t depth);
    void Sleep();

    YLock lock_;  // guards the next group, and the fields of the running timers
    std::vector<Call*> calls_;
    std::deque<YGuiThread::Work> posted_;
    std::vector<YTimer*> timers_;
    std::optional<YSystemWaker> waker_;  // exists as long as our own thread does

    bool has_lost_dialogs_ = false;

    std::atomic<YGuiThread::Source*> source_ = nullptr;
    std::atomic<YGuiThread::Driver*> driver_ = nullptr;
    static inline std::atomic<std::thread::id> thread_;

    // The GUI thread's
    std::vector<YModalRun*> runs_;  // the innermost last
    int32_t depth_ = 0;             // loops on the stack
    uint32_t turn_ = 0;             // calls, posted work, timers and input take turns
};
