#pragma once

#include <functional>

// How often this thread has called operator new, in the program and in the libraries that it has loaded.
extern thread_local int allocations;
// Hears of the bytes of each of these calls, while it is set.
extern thread_local const std::function<void(size_t)>* on_allocation;
