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
    // The lock is nearly always free: only a block that finds it taken asks the clock how long it may wait.
    held_ = locks_.state_lock_.TryLock() ||
            locks_.state_lock_.Lock(locks_.offline_ ? -1 : locks_.render_lead_.Patience()) == 0;
    if (held_) locks_.processing_lock_.Lock(-1);
}

YPluginLocks::AudioGuard::~AudioGuard() {
    if (!held_) return;
    locks_.processing_lock_.Unlock();
    locks_.state_lock_.Unlock();
}
