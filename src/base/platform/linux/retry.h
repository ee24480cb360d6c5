#pragma once

#include <cerrno>

// The result of a call of the system, which is made again when one of the host's signals has interrupted it.
template <typename Call>
auto YRetry(Call call) {
    auto result = call();
    while (result < 0 && errno == EINTR) result = call();
    return result;
}
