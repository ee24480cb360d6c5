#pragma once

#include <cxxabi.h>

#include <utility>

// Runs what a host, the operating system or a C library has called and lets no exception out: the caller gets
// `failure` instead. A cancelled thread of the host's passes through, since swallowing that ends the process.
template <typename Result, typename Work>
Result YGuardBoundary(Result failure, Work&& work) {
    try {
        return std::forward<Work>(work)();
    } catch (abi::__forced_unwind&) {
        throw;
    } catch (...) {
        return failure;
    }
}

template <typename Work>
void YGuardBoundary(Work&& work) {
    YGuardBoundary(0, [&] {
        std::forward<Work>(work)();
        return 0;
    });
}
