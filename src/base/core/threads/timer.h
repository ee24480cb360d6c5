#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "base/core/threads/lock.h"

// Held while the GUI thread handles an event, a timer or a call, and released for a moment between two of them. The
// outermost of all locks: whoever waits for it holds no other.
extern constinit YLock YWindowProcLock;

// Repeats its work every few milliseconds on the GUI thread, also inside modal loops, those of its own work included.
// A late timer runs once, not for each period that it missed. An exception ends the run, not the timer. The work may
// destroy its timer.
class YTimer {
public:
    using Work = std::function<void()>;

    explicit YTimer(Work work) : work_(std::make_shared<const Work>(std::move(work))) {}
    ~YTimer() { Stop(); }
    YTimer(const YTimer&) = delete;
    YTimer& operator=(const YTimer&) = delete;

    // Any thread.
    void Start(int32_t period);  // milliseconds; a running timer begins anew
    void Stop();  // waits for work under way, unless that is in a modal loop: hold no lock that the GUI thread takes
    bool IsRunning() const;

private:
    friend class YGuiLoop;

    const std::shared_ptr<const Work> work_;
    int64_t period_ = 0;  // 0: never started
    int64_t due_ = 0;
};
