#include "audio/plugin/plugin_locks.h"

#include <chrono>
#include <thread>

#include "base/core/boundary.h"
#include "base/core/threads/gui_thread.h"

void YPluginLocks::DoExpectedLoad(const std::function<void()>& load) {
    YGuardBoundary(load);
    load_expected_ = false;
}

void YPluginLocks::AwaitExpectedLoad() {
    if (!load_expected_ || YGuiThread::IsCurrent()) return;  // that thread would wait for itself
    const int32_t patience = offline_ ? YRenderLead::kMaxLead : render_lead_.Patience();
    for (int32_t waited = 0; load_expected_ && waited < patience; ++waited) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

YPluginLocks::AudioGuard::AudioGuard(YPluginLocks& locks) : locks_(locks) {
    locks_.AwaitExpectedLoad();
    held_ = locks_.state_lock_.TryLock() || Await(locks_.state_lock_);
    locks_.waited_in_vain_ = !held_;
    if (held_) locks_.processing_lock_.Lock(-1);
}

// Nearly all that is done under it takes a small part of the shortest block. What takes longer is awaited once, and not by
// every event anew.
bool YPluginLocks::AudioGuard::Await(YLock& state_lock) const {
    constexpr double kShareOfBlock = 0.25;
    if (locks_.offline_) return state_lock.Lock(-1) == 0;
    const int32_t patience = locks_.render_lead_.Patience();
    if (patience > 0) return state_lock.Lock(patience) == 0;
    if (locks_.waited_in_vain_) return false;
    return state_lock.LockWithin(kShareOfBlock * locks_.render_lead_.BlockLength());
}

YPluginLocks::AudioGuard::~AudioGuard() {
    if (!held_) return;
    locks_.processing_lock_.Unlock();
    locks_.state_lock_.Unlock();
}
