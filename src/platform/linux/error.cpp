/*
 * Keeps the code of the thread's latest failed system call, so that Text can still explain it
 * after later calls have changed errno.
 */
#include "platform/error.h"

#include <cerrno>
#include <cstring>

namespace {

thread_local int lastError = 0;

}  // namespace

bool YSystemError::Keep(bool succeeded) {
    if (!succeeded) lastError = errno;
    return succeeded;
}

bool YSystemError::Keep(std::error_code error) {
    if (error) lastError = error.value();
    return !error;
}

std::string YSystemError::Text() {
    const char* text = strerrordesc_np(lastError);
    return text ? text : "";
}
