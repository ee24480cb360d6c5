#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "base/core/exception.h"

// First in, first out. Decouples the block sizes of two sides, and delays by what lies in it. Storage only grows;
// after Reserve nothing allocates while no more than that is queued.
template <typename T>
class YArrayQueue {
public:
    int32_t Count() const { return static_cast<int32_t>(end_ - begin_); }
    void Reserve(int32_t count) { MakeRoom(static_cast<size_t>(std::max(count, 0))); }
    void Clear() { begin_ = end_ = 0; }

    void Push(const T* values, int32_t count) { std::copy_n(values, count, Append(count)); }
    void PushValue(T value, int32_t count) { std::fill_n(Append(count), count, value); }

    void Pop(T* destination, int32_t count) {
        if (count > Count()) throw YException(YTranslate("Not enough data in the queue."));
        std::copy_n(storage_.begin() + static_cast<ptrdiff_t>(begin_), count, destination);
        begin_ += static_cast<size_t>(count);
    }

    // Pushes the source and pops as many values, which so are delayed by what the queue holds. `destination` may be
    // `source`.
    void Transfer(T* destination, const T* source, int32_t count) {
        if (Count() == 0) {
            if (destination != source) std::copy_n(source, count, destination);
            return;
        }
        Push(source, count);
        Pop(destination, count);
    }

private:
    T* Append(int32_t count) {
        MakeRoom(static_cast<size_t>(count));
        end_ += static_cast<size_t>(count);
        return storage_.data() + end_ - count;
    }

    // Takes twice the room that is needed, so that the queued values seldom have to move to the front.
    void MakeRoom(size_t count) {
        if (end_ + count <= storage_.size()) return;
        const size_t queued = end_ - begin_;
        std::copy(storage_.begin() + static_cast<ptrdiff_t>(begin_), storage_.begin() + static_cast<ptrdiff_t>(end_),
                  storage_.begin());
        begin_ = 0;
        end_ = queued;
        if (2 * (queued + count) > storage_.size()) storage_.resize(2 * (queued + count));
    }

    std::vector<T> storage_;
    size_t begin_ = 0, end_ = 0;
};
