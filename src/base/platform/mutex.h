#pragma once

#include <cstdint>

// The system's mutex; whoever holds it may take it again. Constant-initialised and without resources, so that it works
// before and after every static object.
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
    void Unlock() noexcept;

private:
    // What pthread_mutex_init makes of these two kinds; it has no constant initialiser for them.
    alignas(8) int32_t words_[10];
};
