#include "base/primitives/memory.h"

#include <cstdlib>

// The block starts at a multiple of 64; the 8 bytes before it keep the address that the C heap gave.
namespace {
constexpr size_t kAlignment = 64, kOverhead = kAlignment + sizeof(void*);
}

void* YSignal_Malloc(int32_t bytes) {
    if (bytes < 1) return nullptr;
    void* raw = std::malloc(static_cast<size_t>(bytes) + kOverhead);
    if (!raw) return nullptr;
    const auto block = (reinterpret_cast<uintptr_t>(raw) + kOverhead - 1) & ~uintptr_t{kAlignment - 1};
    reinterpret_cast<void**>(block)[-1] = raw;
    return reinterpret_cast<void*>(block);
}

void YSignal_Free(void* block) {
    if (block) std::free(static_cast<void**>(block)[-1]);
}
