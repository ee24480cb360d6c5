#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>

// From 0 to 1 while x does, and level at both ends: a corner in a fade would click.
inline float YSmoothStep(float x) { return x * x * (3 - 2 * x); }

// The share of one of two signals in their mix. The first share counts at once. A new one is reached over a fade of
// fixed length, whatever the blocks; one that comes during a fade waits for its end.
class YShareFade {
public:
    // Before each block of `count` samples. A fade that begins here takes `length` samples.
    void Follow(float share, int32_t length, int32_t count) {
        if (end_ == length_) {
            from_ = to_.value_or(share);
            to_ = share;
            length_ = from_ == share ? 0 : length;
            end_ = 0;
        }
        start_ = end_;
        end_ = std::min(start_ + count, length_);
    }
    bool IsFading() const { return length_ > 0; }    // in this block
    float Share() const { return to_.value_or(0); }  // where it ends

    // At a sample of the block.
    float At(int32_t sample) const {
        if (!IsFading()) return *to_;
        const int32_t position = std::min(start_ + sample, length_);
        return from_ + (*to_ - from_) * YSmoothStep(static_cast<float>(position) / static_cast<float>(length_));
    }

private:
    float from_ = 0;
    std::optional<float> to_;
    int32_t length_ = 0;           // of the fade; 0: there is none
    int32_t start_ = 0, end_ = 0;  // of the block, in the fade
};
