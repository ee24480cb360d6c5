#pragma once

#include <cstdint>
#include <functional>

#include "core/threads/lock.h"

// Held while timers and window messages are handled, so that they never run side by side. The outermost of all locks:
// who waits for it without limit holds no other.
extern constinit YLock YWindowProcLock;

// Repeats its work every few milliseconds, on the user-interface thread as long as the host lends it: a host on Linux
// has no message loop that a plug-in could join, so the formats call RunDue from the host's idle calls and timers.
// When none came for 100 ms, a thread of the library's own does it. That thread lives while any timer runs.
//
// A late timer runs once, not for each period that it missed. An exception ends the run, not the timer.
class YTimer {
public:
    explicit YTimer(std::function<void()> work) : work_(std::move(work)) {}
    ~YTimer() { Stop(); }
    YTimer(const YTimer&) = delete;
    YTimer& operator=(const YTimer&) = delete;

    void Start(int32_t period);  // milliseconds; a running timer begins anew
    // Afterwards the work doesn't run any more, except when the work itself calls. No lock may be held that the work
    // takes.
    void Stop();

    static void RunDue();  // for the host's user-interface thread; lets no exception out
    static bool IsOwnThread();  // the caller runs on the library's own thread, not on one of the host's

private:
    friend class YTimerQueue;

    std::function<void()> work_;
    int64_t period_ = 0;
    int64_t due_ = 0;
};
