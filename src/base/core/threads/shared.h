#pragma once

#include <atomic>

// A single value that one thread writes while another reads it. Unlike an atomic it can be copied.
template <typename T>
class YShared {
public:
    YShared(T value = {}) : value_(value) {}
    YShared(const YShared& other) : value_(other.Get()) {}
    YShared& operator=(const YShared& other) { return *this = other.Get(); }
    YShared& operator=(T value) {
        value_.store(value, std::memory_order_relaxed);
        return *this;
    }
    operator T() const { return Get(); }
    T Get() const { return value_.load(std::memory_order_relaxed); }

private:
    std::atomic<T> value_;
};
using YSharedValue = YShared<double>;
