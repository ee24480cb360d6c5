#pragma once

#include <atomic>
#include <cstdint>

// The system's mutex; whoever holds it may take it again. Constant-initialised and without resources, so that it works
// before and after every static object. A forked child gets it unlocked, whoever holds it in the parent.
class YSystemMutex {
public:
    enum class Kind : int32_t {
        PriorityInheriting,  // waiting threads lend the holder their priority
        Robust,              // passes to the next one when its holder's thread ends without unlocking it
    };

    constexpr explicit YSystemMutex(Kind kind) noexcept : words_{0, 0, 0, 0, kind == Kind::Robust ? 0x91 : 0x21} {}
    YSystemMutex(const YSystemMutex&) = delete;
    YSystemMutex& operator=(const YSystemMutex&) = delete;

    void Lock() noexcept;
    bool TryLock() noexcept;
    bool LockWithin(double milliseconds) noexcept;
    void Unlock() noexcept;

private:
    void RenewAfterFork() noexcept;

    // What pthread_mutex_init makes of these two kinds; it has no constant initialiser for them.
    alignas(8) int32_t words_[10];
    std::atomic<uint32_t> process_ = 0;  // twice the forks before it, and one more while it is being renewed
};
