#pragma once

#include <atomic>

#include "base/core/text/string.h"

// Shows the text of a failure for which there is no window of ours: missing resources, or a window that the system
// refuses.
void YShowExceptionMessageBox(const YString& text);

// For a fault of the processor or the system, which has a code and no text.
void YShowExceptionCodeMessage(uint32_t code, const YString& support_address);

// Shows the box. Standard error stands in until the window system puts its own here, since a host that scans plug-ins
// without a display must not wait for an answer.
extern constinit std::atomic<void (*)(const YString& text)> YMessageBoxHook;
