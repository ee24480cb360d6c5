#include "audio/plugin/plugin_locks.h"

YPluginLocks::AudioGuard::AudioGuard(YPluginLocks& locks)
    : locks_(locks), held_(locks.state_lock_.Lock(locks.offline_ ? -1 : 0) == 0) {
    if (held_) locks_.processing_lock_.Lock(-1);
}

YPluginLocks::AudioGuard::~AudioGuard() {
    if (!held_) return;
    locks_.processing_lock_.Unlock();
    locks_.state_lock_.Unlock();
}
