#include "support/allocations.h"

#include <algorithm>
#include <cstdlib>
#include <new>

thread_local int allocations = 0;
thread_local const std::function<void(size_t)>* on_allocation = nullptr;

// All that ends in this operator delete comes from here: the address sanitizer compares.
void* operator new(size_t size, const std::nothrow_t&) noexcept {
    ++allocations;
    if (on_allocation) (*on_allocation)(size);
    return std::malloc(std::max<size_t>(size, 1));
}
void* operator new(size_t size) {
    if (void* memory = operator new(size, std::nothrow)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
