#pragma once

#include <string>

#include "base/core/exception.h"

// The message that the work fails with; empty when it succeeds.
template <typename Work>
std::string FailureOf(Work&& work) {
    try {
        work();
    } catch (const YException& failure) {
        return failure.Message().UTF8();
    }
    return {};
}
