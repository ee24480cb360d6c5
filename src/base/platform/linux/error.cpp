#include "base/platform/error.h"

#include <cerrno>
#include <cstring>

namespace {

thread_local int last_error = 0;

}  // namespace

bool YSystemError::Keep(bool succeeded) {
    if (!succeeded) last_error = errno;
    return succeeded;
}

bool YSystemError::Keep(std::error_code error) {
    if (error) last_error = error.value();
    return !error;
}

std::string YSystemError::Text() {
    const char* text = strerrordesc_np(last_error);
    return text ? text : "";
}
