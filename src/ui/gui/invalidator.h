#pragma once

#include <atomic>

#include "base/core/weak.h"

class YControl;

// Lets any thread, the audio thread too, ask for a control to be repainted in the next tick. It is bound and destroyed
// on the GUI thread.
class YControlInvalidator {
public:
    YControlInvalidator() = default;
    explicit YControlInvalidator(YControl* control) { SetControl(control); }
    ~YControlInvalidator();
    YControlInvalidator(const YControlInvalidator&) = delete;
    YControlInvalidator& operator=(const YControlInvalidator&) = delete;

    void SetControl(YControl* control);
    void InvalidateAll() { pending_.store(true, std::memory_order_relaxed); }

    static void ProcessAll();  // the tick's

private:
    YWeak<YControl> control_;
    bool registered_ = false;
    std::atomic<bool> pending_ = false;
};
