#pragma once

#include <cstddef>

// What a library built on the same framework hands over when it loads this one: it replaces the functions in
// `YSharedMemory` by its own before anything else is called. Texts, buffers and objects don't go through them: all
// libraries of a process have the C library's one heap here, so each can release what another has allocated.
struct YMemoryFunctions {
    void* (*allocate)(size_t size);
    void (*release)(void* block);
    void* (*reallocate)(void* block, size_t size);
    void (*reserved[2])();
};
extern YMemoryFunctions YSharedMemory;

void* YMemoryAllocate(size_t size);                 // throws "Out of memory."
void YMemoryRelease(void* block);                   // throws for null
void* YMemoryReallocate(void* block, size_t size);  // size 0 releases; when it throws, the old block stays valid
