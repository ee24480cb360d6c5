#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <vector>

// The largest of the last N values, in constant time on average.
class YSlidingMaximum {
public:
    // Another length starts anew. Allocates only for one beyond all before.
    void SetLength(int32_t length) {
        const auto wanted = static_cast<uint32_t>(std::max(length, 1));
        if (wanted == length_) return;
        length_ = wanted;
        if (queue_.size() <= length_) queue_.resize(std::bit_ceil(length_ + 1));
        Clear();
    }
    void Clear() { head_ = tail_ = 0; }

    float Push(float value) {
        while (tail_ != head_ && At(tail_ - 1).value <= value) --tail_;
        ++now_;
        At(tail_++) = {value, now_};
        if (now_ - At(head_).time >= length_) ++head_;
        return At(head_).value;
    }

private:
    struct Entry {
        float value;
        uint32_t time;
    };
    Entry& At(uint32_t index) { return queue_[index & (queue_.size() - 1)]; }

    // A ring of the values that may yet become the largest: from head to tail they are ever newer and smaller.
    std::vector<Entry> queue_ = std::vector<Entry>(2);
    uint32_t head_ = 0, tail_ = 0;
    uint32_t length_ = 1, now_ = 0;
};
