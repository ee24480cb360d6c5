#pragma once

// How often this thread has called operator new, in the program and in the libraries that it has loaded.
extern thread_local int allocations;
