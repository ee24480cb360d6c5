#pragma once

#include <cstdint>

// Lets one thread sleep until another wakes it, a descriptor has something to read, or the time is over.
class YSystemWaker {
public:
    YSystemWaker() noexcept;
    ~YSystemWaker();
    YSystemWaker(const YSystemWaker&) = delete;
    YSystemWaker& operator=(const YSystemWaker&) = delete;

    bool Exists() const noexcept { return descriptor_ >= 0; }

    void Sleep(int descriptor, int64_t milliseconds) noexcept;  // -1: no descriptor, no limit
    void Wake() noexcept;                                       // ends the present sleep, else the next one

private:
    const int descriptor_;
};
