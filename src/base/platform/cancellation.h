#pragma once

// Whether another thread can cancel the calling one, that is, end it while it runs: where it waits, or at any
// instruction.
//
// Neither function is noexcept, since the thread may end in it.
class YSystemCancellation {
public:
    static YSystemCancellation Forbid();  // answers what has held so far
    void GiveBack() const;                // a cancellation that came meanwhile may take effect here

private:
    int type_ = 0, state_ = 0;
};
