#include "base/core/memory/memory_functions.h"

#include <cstdlib>

#include "base/core/exception.h"

constinit YMemoryFunctions YSharedMemory{YMemoryAllocate, YMemoryRelease, YMemoryReallocate, {[] {}, [] {}}};

namespace {

void* Require(void* block) {
    if (!block) throw YException(YTranslate("Out of memory."));
    return block;
}

}  // namespace

void* YMemoryAllocate(size_t size) { return Require(std::malloc(size)); }

void YMemoryRelease(void* block) {
    if (!block) throw YException("NULL cannot be released.");
    std::free(block);
}

void* YMemoryReallocate(void* block, size_t size) {
    if (size == 0) {
        if (block) YSharedMemory.release(block);
        return nullptr;
    }
    return block ? Require(std::realloc(block, size)) : YSharedMemory.allocate(size);
}
