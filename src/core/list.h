/*
 * Wraps std::vector behind signed 32-bit indices, once for values and once for objects held
 * through std::unique_ptr. The owning form stores only pointers, so an object keeps its address
 * while the list grows or is reordered, whereas references into a list of values end when the
 * vector reallocates. Inserting and moving clamp an index before it reaches the vector and
 * removing checks it; operator[] does neither.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

#include "core/exception.h"

[[noreturn]] inline void YThrowIndexOutOfRange() { throw YException("Index out of range."); }

// A growable array with signed indices. Removing needs a valid index ("Index out of range."); inserting and moving
// clamp theirs. YList<T> holds values, YList<T, 2> owns objects. Keeps no lock.
template <typename T, int Ownership = 0>
class YList {
public:
    YList() = default;
    YList(std::initializer_list<T> items) : items_(items) {}

    // Signed, so that Count() - 1 is -1 for an empty list and a negative index compares as
    // smaller.
    int32_t Count() const { return static_cast<int32_t>(items_.size()); }
    bool IsEmpty() const { return items_.empty(); }
    // Unchecked: the index must lie within 0 to Count() - 1.
    T& operator[](int32_t index) { return items_[index]; }
    const T& operator[](int32_t index) const { return items_[index]; }
    auto begin() { return items_.begin(); }
    auto end() { return items_.end(); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

    void Reserve(int32_t count) { items_.reserve(std::max(count, 0)); }
    void Append(T item) { items_.push_back(std::move(item)); }
    int32_t InsertAt(int32_t index, T item) {
        // An index of 9 in a list of three appends and returns 3; a negative one inserts at the
        // front and returns 0.
        index = std::clamp(index, 0, Count());
        items_.insert(items_.begin() + index, std::move(item));
        return index;
    }
    void RemoveAt(int32_t index) {
        if (index < 0 || index >= Count()) YThrowIndexOutOfRange();
        items_.erase(items_.begin() + index);
    }
    void RemoveFirst() { RemoveAt(0); }
    void SetCount(int32_t count) {  // truncates only
        // A negative count empties the list. A count of 8 for three items changes nothing, so T
        // needs no default constructor.
        if (count < Count()) items_.erase(items_.begin() + std::max(count, 0), items_.end());
    }
    void Clear() { items_ = {}; }
    void Move(int32_t from, int32_t to) {
        // Without items the clamps below would have -1 as their upper bound, which std::clamp
        // doesn't allow.
        if (IsEmpty()) return;
        const auto first = items_.begin();
        from = std::clamp(from, 0, Count() - 1);
        to = std::clamp(to, 0, Count() - 1);
        // Only the items between the two places shift, by one. In a b c d, moving 3 to 1 gives a d
        // b c, and moving 1 to 3 gives a c d b.
        if (from >= to)
            std::rotate(first + to, first + from, first + from + 1);
        else
            std::rotate(first + from, first + from + 1, first + to + 1);
    }
    void MoveToFront(int32_t index) { Move(index, 0); }
    void TakeAll(YList& source) {
        // An empty list takes over the other's buffer instead of moving the items one by one.
        if (IsEmpty()) {
            items_ = std::move(source.items_);
        } else {
            items_.insert(items_.end(), std::make_move_iterator(source.begin()), std::make_move_iterator(source.end()));
        }
        source.Clear();
    }

private:
    std::vector<T> items_;
};

template <typename T>
class YList<T, 2> {
public:
    int32_t Count() const { return static_cast<int32_t>(items_.size()); }
    bool IsEmpty() const { return items_.empty(); }
    T* operator[](int32_t index) const { return items_[index].get(); }
    auto begin() const { return items_.begin(); }  // std::unique_ptr<T>
    auto end() const { return items_.end(); }

    T* Append(std::unique_ptr<T> item) { return items_.emplace_back(std::move(item)).get(); }
    int32_t InsertAt(int32_t index, std::unique_ptr<T> item) {
        index = std::clamp(index, 0, Count());
        items_.insert(items_.begin() + index, std::move(item));
        return index;
    }
    std::unique_ptr<T> Detach(int32_t index) {  // the item leaves the list alive
        if (index < 0 || index >= Count()) YThrowIndexOutOfRange();
        // The pointer is taken out first, so that erasing destroys only an empty one.
        auto item = std::move(items_[index]);
        items_.erase(items_.begin() + index);
        return item;
    }
    // The detached pointer is dropped here, so the object is destroyed after the list has closed
    // the gap.
    void RemoveAt(int32_t index) { Detach(index); }
    void KeepFirst() {
        // In an empty list, begin() + 1 would lie past the end.
        if (Count() > 1) items_.erase(items_.begin() + 1, items_.end());
    }
    void Clear() { items_ = {}; }
    void Move(int32_t from, int32_t to) {
        if (IsEmpty()) return;
        from = std::clamp(from, 0, Count() - 1);
        InsertAt(std::clamp(to, 0, Count() - 1), Detach(from));
    }
    void TakeAll(YList& source) {
        // Only the pointers change hands, so the objects stay where they are; Clear then discards
        // the emptied pointers.
        for (auto& item : source.items_) items_.push_back(std::move(item));
        source.Clear();
    }

private:
    std::vector<std::unique_ptr<T>> items_;
};

// Texts in an order of their own. Joining, searching and ordered insertion ignore case and diacritics.
class YStringList : public YList<YString> {
public:
    using YList<YString>::YList;

    void AppendRepeated(int32_t count, const YString& text) {
        for (; count > 0; --count) Append(text);
    }
    YString Join(const YString& separator = {}) const;
};
