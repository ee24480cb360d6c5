#pragma once

#include <cxxabi.h>

#include <utility>

#include "base/platform/cancellation.h"

// Runs what a host, the operating system or a C library has called and lets no exception out: the caller gets
// `failure` instead. A cancelled thread of the host's passes through, since swallowing that ends the process.
template <typename Result, typename Work>
[[gnu::noinline]] Result YGuardBoundary(Result failure, Work&& work) {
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

// The same for what a host calls on its audio thread. When the engine is stopped while a block is late, JACK cancels this
// thread, at any instruction. C++ can be left only where it calls a function; anywhere else the host's process ends. So
// a cancellation waits until the work is done.
//
// Once the thread has the host's setting back, it can again be cancelled at any instruction. Up to the host's own code
// there must then be no function that has something to clean up or to catch. So YGuardBoundary is never inlined, no
// destructor gives the setting back, and whoever calls this does nothing else.
template <typename Work>
void YGuardAudioCall(Work&& work) {
    const YSystemCancellation hosts_setting = YSystemCancellation::Forbid();
    YGuardBoundary(std::forward<Work>(work));
    hosts_setting.GiveBack();
}
