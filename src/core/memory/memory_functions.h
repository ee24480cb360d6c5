#pragma once

#include <cstddef>

// What a library built on the same framework shares with this one when it loads it, so that each may release what the
// other allocated: it replaces the functions in `YSharedMemory` by its own before anything else is called.
struct YMemoryFunctions {
    void* (*allocate)(size_t size);
    void (*release)(void* block);
    void* (*reallocate)(void* block, size_t size);
    void (*reserved[2])();
};
extern YMemoryFunctions YSharedMemory;

void* YMemoryAllocate(size_t size);  // throws "Out of memory."
void YMemoryRelease(void* block);    // throws for null
void* YMemoryReallocate(void* block, size_t size);  // size 0 releases; when it throws, the old block stays valid
