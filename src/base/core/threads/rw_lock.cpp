#include "base/core/threads/rw_lock.h"

#include <algorithm>

bool YERWLock::MayAcquire(const Holder& me, YSyncMode mode) const {
    if (me.writes > 0 || (mode == YSyncMode::Read && me.reads > 0)) return true;
    return std::ranges::none_of(holders_, [&](const auto& entry) {
        const Holder& other = entry.second;
        if (&other == &me) return false;
        if (mode == YSyncMode::Read) return other.writes > 0 || other.waits_to_write;
        return other.writes > 0 || (other.reads > 0 && !other.waits_to_write);
    });
}

void YERWLock::Acquire(YSyncMode mode) {
    std::unique_lock lock(mutex_);
    Holder& me = holders_[std::this_thread::get_id()];
    if (mode == YSyncMode::Write) {
        me.waits_to_write = true;
        changed_.notify_all();  // this thread's reads no longer hinder another writer
    }
    changed_.wait(lock, [&] { return MayAcquire(me, mode); });
    me.waits_to_write = false;
    ++me.Count(mode);
}

void YERWLock::Release(YSyncMode mode) {
    {
        const std::lock_guard lock(mutex_);
        const auto entry = holders_.find(std::this_thread::get_id());
        Holder& me = entry->second;
        --me.Count(mode);
        if (me.reads == 0 && me.writes == 0) holders_.erase(entry);
    }
    changed_.notify_all();
}
