#include "base/platform/fork.h"

#include <pthread.h>

#include <atomic>

namespace {

constinit std::atomic<uint32_t> count = 0;

[[maybe_unused]] const bool counts_forks = YSystemFork::AddChildHandler([] { ++count; });

}  // namespace

uint32_t YSystemFork::Count() noexcept { return count.load(std::memory_order_relaxed); }

// There is no handler for before the fork: it would have to wait for our threads, and the host with it.
bool YSystemFork::AddChildHandler(void (*handler)()) noexcept { return pthread_atfork(nullptr, nullptr, handler) == 0; }
