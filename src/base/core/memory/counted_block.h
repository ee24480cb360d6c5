#pragma once

#include <atomic>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <new>

// The heap block behind texts and buffers. Its users hold the address of the bytes; this header stands in front.
// A block with one holder may be changed in place, any other is copied first.
struct YCountedBlock {
    uint32_t capacity;  // of the whole block, in bytes
    std::atomic<uint32_t> holders;

    static YCountedBlock* Of(const void* bytes) { return static_cast<YCountedBlock*>(const_cast<void*>(bytes)) - 1; }

    static void Share(const void* bytes) noexcept { Of(bytes)->holders.fetch_add(1, std::memory_order_relaxed); }

    static void Release(const void* bytes) noexcept {
        if (Of(bytes)->holders.fetch_sub(1, std::memory_order_acq_rel) == 1) std::free(Of(bytes));
    }

    static bool IsPrivate(const void* bytes) noexcept {
        return Of(bytes)->holders.load(std::memory_order_acquire) == 1;
    }

    // A new block for one holder. Sizes are powers of two, so a text that grows is seldom moved.
    static void* Allocate(size_t size) { return Resize(nullptr, size); }

    // Makes room in a private block, which may move.
    static void* Grow(void* bytes, size_t size) {
        return size <= Of(bytes)->capacity - sizeof(YCountedBlock) ? bytes : Resize(Of(bytes), size);
    }

private:
    static void* Resize(YCountedBlock* block, size_t size) {
        if (size > (size_t{1} << 31) - sizeof(YCountedBlock)) throw std::bad_alloc();
        const size_t capacity = std::bit_ceil(size + sizeof(YCountedBlock));
        void* memory = std::realloc(static_cast<void*>(block), capacity);
        if (!memory) throw std::bad_alloc();
        return new (memory) YCountedBlock{static_cast<uint32_t>(capacity), 1} + 1;
    }
};
