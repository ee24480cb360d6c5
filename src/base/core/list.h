#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <memory>
#include <type_traits>
#include <vector>

#include "base/core/exception.h"
#include "base/core/order.h"

[[noreturn]] inline void YThrowIndexOutOfRange() { throw YException("Index out of range."); }

// A growable array with signed indices. YList<T> holds values; YList<T, 2> owns objects, takes them as std::unique_ptr
// and hands out plain pointers. Removing needs a valid index ("Index out of range."), inserting and moving clamp
// theirs. Keeps no lock.
template <typename T, int Ownership = 0>
class YList {
    static constexpr bool kOwns = Ownership == 2;

public:
    using Element = std::conditional_t<kOwns, std::unique_ptr<T>, T>;
    using Item = std::conditional_t<kOwns, T*, T&>;
    using ConstItem = std::conditional_t<kOwns, T*, const T&>;

    YList() = default;
    YList(std::initializer_list<Element> items) : items_(items) {}

    int32_t Count() const { return static_cast<int32_t>(items_.size()); }
    bool IsEmpty() const { return items_.empty(); }
    Item operator[](int32_t index) {
        if constexpr (kOwns) {
            return items_[index].get();
        } else {
            return items_[index];
        }
    }
    ConstItem operator[](int32_t index) const {
        if constexpr (kOwns) {
            return items_[index].get();
        } else {
            return items_[index];
        }
    }
    auto begin() { return items_.begin(); }
    auto end() { return items_.end(); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

    void Reserve(int32_t count) { items_.reserve(std::max(count, 0)); }
    Item Append(Element item) {
        items_.push_back(std::move(item));
        return (*this)[Count() - 1];
    }
    int32_t InsertAt(int32_t index, Element item) {  // returns the index where it stands now
        index = std::clamp(index, 0, Count());
        items_.insert(items_.begin() + index, std::move(item));
        return index;
    }
    void AppendCopies(const YList& source) requires kOwns {
        for (const auto& item : source) Append(std::make_unique<T>(*item));
    }
    void TakeAll(YList& source) {  // leaves the source empty
        if (IsEmpty()) {
            items_ = std::move(source.items_);
        } else {
            items_.insert(items_.end(), std::make_move_iterator(source.begin()), std::make_move_iterator(source.end()));
        }
        source.Clear();
    }

    Element Detach(int32_t index) {  // an owned object leaves the list alive
        if (index < 0 || index >= Count()) YThrowIndexOutOfRange();
        Element item = std::move(items_[index]);
        items_.erase(items_.begin() + index);
        return item;
    }
    void RemoveAt(int32_t index) { Detach(index); }
    void RemoveFirst() { Detach(0); }
    void SetCount(int32_t count) {  // truncates only
        if (count < Count()) items_.erase(items_.begin() + std::max(count, 0), items_.end());
    }
    void KeepFirst() { SetCount(1); }
    void Clear() { items_ = std::vector<Element>(); }

    void Move(int32_t from, int32_t to) {
        if (IsEmpty()) return;
        const auto first = items_.begin();
        from = std::clamp(from, 0, Count() - 1);
        to = std::clamp(to, 0, Count() - 1);
        if (from >= to) {
            std::rotate(first + to, first + from, first + from + 1);
        } else {
            std::rotate(first + from, first + from + 1, first + to + 1);
        }
    }
    void MoveToFront(int32_t index) { Move(index, 0); }

    // Takes an order as in order.h. Equal elements stay as they stood. This is a merge sort, which ends well even when
    // the order contradicts itself.
    template <typename Order = YByName<>>
    void Sort(Order order = {}) {
        std::stable_sort(begin(), end(), [&](const Element& a, const Element& b) { return order(a, b) < 0; });
    }

    // The index of the first element of that name, or -1; case and diacritics are ignored. `name` is the member or
    // function that gives an element's name; for lists of texts it is left out.
    template <typename Name = std::identity>
    int32_t FindNoCase(const YString& text, Name name = {}) const {
        const auto found = std::find_if(
            begin(), end(), [&](const Element& item) { return YCompareNoCase(std::invoke(name, item), text) == 0; });
        return found == end() ? -1 : static_cast<int32_t>(found - begin());
    }
    // The same in a list that is sorted by this name.
    template <typename Name = std::identity>
    int32_t FindSorted(const YString& text, Name name = {}) const {
        const int32_t index = LowerBound(text, name);
        return index < Count() && YCompareNoCase(std::invoke(name, items_[index]), text) == 0 ? index : -1;
    }
    // Keeps a list sorted; an element goes in front of those of equal name. Returns its index.
    template <typename Name = std::identity>
    int32_t InsertSorted(Element item, Name name = {}) {
        const int32_t index = LowerBound(std::invoke(name, item), name);
        return InsertAt(index, std::move(item));
    }

private:
    template <typename Name>
    int32_t LowerBound(const YString& text, Name& name) const {
        const auto found = std::partition_point(
            begin(), end(), [&](const Element& item) { return YCompareNoCase(std::invoke(name, item), text) < 0; });
        return static_cast<int32_t>(found - begin());
    }

    std::vector<Element> items_;
};

// Texts in an order of their own.
class YStringList : public YList<YString> {
public:
    using YList<YString>::YList;

    void AppendRepeated(int32_t count, const YString& text) {
        for (; count > 0; --count) Append(text);
    }
    YString GetFirst() const { return IsEmpty() ? YString() : (*this)[0]; }
    YString Join(const YString& separator = {}) const;
};
