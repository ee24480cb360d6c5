#pragma once

#include <cstdint>

#include "base/platform/fork.h"

enum class YThreadPriority : int32_t { Idle, Lowest, Low, Normal, High, Highest, Critical };

// A thread of our own in the host's process. It handles none of the process's signals.
class YSystemThread {
public:
    using Work = void* (*)(void* argument);  // what it returns is not used

    YSystemThread() = default;
    ~YSystemThread() { Detach(); }
    YSystemThread(const YSystemThread&) = delete;
    YSystemThread& operator=(const YSystemThread&) = delete;

    bool Exists() const noexcept { return exists_ && home_.IsHere(); }  // from Start to Join or Detach
    bool Start(Work work, void* argument) noexcept;
    bool Join() noexcept;  // false on the thread itself, which lives on
    void Detach() noexcept;

    static uint32_t CurrentId() noexcept;
    // Thread 0 is the calling one. A wish: the system refuses most users a raised priority.
    static void SetPriority(uint32_t id, YThreadPriority priority) noexcept;

private:
    bool exists_ = false;
    YProcessMark home_;  // a forked child has none of the threads that its parent has started
    uintptr_t handle_ = 0;
};
