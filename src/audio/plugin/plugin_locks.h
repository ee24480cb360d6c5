#pragma once

#include <atomic>
#include <functional>

#include "audio/plugin/processing/render_lead.h"
#include "base/core/threads/lock.h"

// The three locks of a plug-in, from outer to inner:
//   editor      keeps settings from being replaced, while the sound goes on
//   state       held while they are replaced; the audio thread waits only for a part of a block
//   processing  guards all that the audio thread reads, and is never held for long without the state lock
class YPluginLocks {
public:
    // The host says that it renders faster than real time: wait, never silence.
    void SetOffline(bool offline) { offline_ = offline; }
    bool IsOffline() const { return offline_; }

    // The audio thread asks for other settings, and the tick loads them. Blocks that have the time wait for that.
    void ExpectLoad() { load_expected_ = true; }
    void DoExpectedLoad(const std::function<void()>& load);

    // Both locks of the audio thread, or none: a block in real time is silent rather than late when somebody else takes
    // long. One that is ahead of real time waits as long as it can.
    class AudioGuard {
    public:
        explicit AudioGuard(YPluginLocks& locks);
        ~AudioGuard();
        AudioGuard(const AudioGuard&) = delete;
        AudioGuard& operator=(const AudioGuard&) = delete;
        explicit operator bool() const { return held_; }

    private:
        bool Await(YLock& state_lock) const;

        YPluginLocks& locks_;
        bool held_;
    };

    // All three, for whoever changes the configuration.
    class ConfigurationGuard {
    public:
        explicit ConfigurationGuard(YPluginLocks& locks)
            : editor_(locks.editor_lock_), state_(locks.state_lock_), processing_(locks.processing_lock_) {}

    private:
        YLockGuard editor_, state_, processing_;
    };

    YLock& ProcessingLock() { return processing_lock_; }
    YLock& EditorLock() { return editor_lock_; }

protected:
    YLock state_lock_, editor_lock_, processing_lock_;
    YRenderLead render_lead_;

private:
    void AwaitExpectedLoad();

    std::atomic<bool> offline_ = false, load_expected_ = false;
    std::atomic<bool> waited_in_vain_ = false;  // since the audio thread last had its locks
};
