#pragma once

#include <cstddef>
#include <utility>
#include <vector>

// A queue in one block of memory that it never gives back: Push allocates nothing while no more entries wait than were
// reserved. Push and Pop take constant time on average.
template <typename T>
class YFifo {
public:
    void Reserve(size_t count) { entries_.reserve(2 * count); }
    bool Empty() const { return entries_.empty(); }

    void Push(T entry) { entries_.push_back(std::move(entry)); }
    T Pop() {
        T oldest = std::move(entries_[first_++]);
        if (2 * first_ >= entries_.size()) DropPopped();
        return oldest;
    }

    const T& operator[](size_t index) const { return entries_[first_ + index]; }  // 0 is the oldest

    // Asks about each entry once, the oldest first.
    template <typename Predicate>
    void RemoveIf(Predicate unwanted) {
        DropPopped();
        std::erase_if(entries_, std::move(unwanted));
    }

private:
    void DropPopped() { entries_.erase(entries_.begin(), entries_.begin() + std::exchange(first_, 0)); }

    std::vector<T> entries_;
    size_t first_ = 0;  // those before it have been popped
};
