#pragma once

#include <cstdint>

class YSystemSemaphore {
public:
    explicit YSystemSemaphore(uint32_t count) noexcept;
    ~YSystemSemaphore();
    YSystemSemaphore(const YSystemSemaphore&) = delete;
    YSystemSemaphore& operator=(const YSystemSemaphore&) = delete;

    bool Wait(int32_t milliseconds) noexcept;  // negative: without limit; false when the time is over
    void Post() noexcept;

private:
    alignas(8) unsigned char storage_[32];
};
