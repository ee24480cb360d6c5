#pragma once

#include <cstdint>

// Counts the running scopes of a callback, so that it can tell when it is entered from within itself. Raise the counter
// where you make the guard; the end of the scope lowers it.
class YCounterGuard {
public:
    explicit YCounterGuard(int32_t* counter) : counter_(counter) {}  // null: counts nothing
    ~YCounterGuard() {
        if (counter_) --*counter_;
    }
    YCounterGuard(const YCounterGuard&) = delete;
    YCounterGuard& operator=(const YCounterGuard&) = delete;

private:
    int32_t* counter_;
};
