#pragma once

#include "base/core/exception.h"

// Why the last of this thread's calls to the platform failed, in the system's words.
YString YGetLastErrorText();

// Throws the message, followed by the system's reason.
[[noreturn]] void YThrowSystemError(const YString& message);

// For an operation that a class doesn't have.
[[noreturn]] void YThrowNotImplemented(const YString& service);
