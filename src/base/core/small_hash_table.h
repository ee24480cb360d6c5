#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <utility>

// A few values under 32-bit keys. They stand inside the table, so nothing is allocated. Values that own something are
// unique_ptrs.
template <typename Value, size_t kSlots = 8>
class YSmallHashTable {
public:
    static constexpr uint32_t kFree = UINT32_MAX;  // no key

    // Doesn't look whether the key is there already. False when the table is full.
    bool Insert(uint32_t key, Value value) {
        Slot* const slot = Probe(key, kFree);
        if (slot) *slot = {key, std::move(value)};
        return slot != nullptr;
    }

    Value* Find(uint32_t key) {
        Slot* const slot = Probe(key, key);
        return slot ? &slot->value : nullptr;
    }

    void Remove(uint32_t key) {
        if (Slot* const slot = Probe(key, key)) *slot = {};
    }

private:
    struct Slot {
        uint32_t key = kFree;
        Value value{};
    };

    // The first slot that holds `wanted`, beginning with the one that the key is hashed to. Null when there is none.
    Slot* Probe(uint32_t key, uint32_t wanted) {
        const size_t home = (key ^ key >> 8 ^ key >> 16 ^ key >> 24) % kSlots;
        for (size_t step = 0; step < kSlots; ++step) {
            Slot& slot = slots_[(home + step) % kSlots];
            if (slot.key == wanted) return &slot;
        }
        return nullptr;
    }

    std::array<Slot, kSlots> slots_;
};

using YKeyedSlots64 = YSmallHashTable<uint64_t, 64>;
