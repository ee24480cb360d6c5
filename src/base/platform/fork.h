#pragma once

#include <cstdint>

// A host may fork, as Python's multiprocessing does. The child has a copy of all our memory, but only the thread that
// forked: what the others held or were doing stays as it was at that moment.
class YSystemFork {
public:
    // Between the process that has loaded this library and the present one.
    static uint32_t Count() noexcept;

    // Called in every child, on its only thread, before the fork returns there. Like a signal handler it may neither
    // wait nor allocate. False when there is no memory for it.
    static bool AddChildHandler(void (*handler)()) noexcept;
};

// Remembers the process in which it was made.
class YProcessMark {
public:
    bool IsHere() const noexcept { return forks_ == YSystemFork::Count(); }

private:
    uint32_t forks_ = YSystemFork::Count();
};
