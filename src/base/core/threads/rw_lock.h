#pragma once

#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

enum class YSyncMode { Read, Write };

// Many readers or one writer. Windows need none: their controls belong to the GUI thread.
//
// A thread may take it again in either mode, and may ask to write while it reads: it then writes as soon as all other
// readers have gone or wait to write themselves. New readers wait while somebody writes or waits to write. Each Acquire
// has its Release, by the same thread and in the same mode.
class YERWLock {
public:
    void Acquire(YSyncMode mode);
    void Release(YSyncMode mode);

private:
    struct Holder {
        int reads = 0;
        int writes = 0;
        bool waits_to_write = false;

        int& Count(YSyncMode mode) { return mode == YSyncMode::Write ? writes : reads; }
    };

    bool MayAcquire(const Holder& me, YSyncMode mode) const;

    std::mutex mutex_;
    std::condition_variable changed_;
    std::map<std::thread::id, Holder> holders_;  // also those that wait
};

// Holds a reader-writer lock for a scope. Null is no lock.
class YSyncGuard {
public:
    YSyncGuard(YERWLock* lock, YSyncMode mode) : lock_(lock), mode_(mode) {
        if (lock_) lock_->Acquire(mode_);
    }
    ~YSyncGuard() {
        if (lock_) lock_->Release(mode_);
    }
    YSyncGuard(const YSyncGuard&) = delete;
    YSyncGuard& operator=(const YSyncGuard&) = delete;

private:
    YERWLock* lock_;
    YSyncMode mode_;
};
