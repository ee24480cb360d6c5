#pragma once

#include <thread>

#include "core/threads/lock.h"

// Tells whether another thread is inside an operation on a window.
struct YMessageLoopCounter {
    YLock lock;
    int32_t open = 0;
    std::thread::id owner;  // of the section that was opened last
};

// Opens a section for a scope; or only checks, and throws "MessageLoopCounter not available." when another thread has
// one open.
class YMessageLoopCounterLock {
public:
    YMessageLoopCounterLock(YMessageLoopCounter& counter, bool check_only) : counter_(check_only ? nullptr : &counter) {
        const YLockGuard lock(counter.lock);
        if (counter_) {
            ++counter.open;
            counter.owner = std::this_thread::get_id();
        } else if (counter.open > 0 && counter.owner != std::this_thread::get_id()) {
            throw YException("MessageLoopCounter not available.");
        }
    }
    ~YMessageLoopCounterLock() {
        if (!counter_) return;
        const YLockGuard lock(counter_->lock);
        --counter_->open;
    }
    YMessageLoopCounterLock(const YMessageLoopCounterLock&) = delete;
    YMessageLoopCounterLock& operator=(const YMessageLoopCounterLock&) = delete;

private:
    YMessageLoopCounter* counter_;
};
