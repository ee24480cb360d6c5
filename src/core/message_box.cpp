/*
 * Passes an exception's text to a replaceable function, which by default writes it to stderr as a
 * line of UTF-8.
 */
#include "core/message_box.h"

#include <cstdio>

constinit std::atomic<void (*)(const YString&)> YMessageBoxHook{[](const YString& text) {
    std::fputs((text.UTF8() + '\n').c_str(), stderr);
}};

void YShowExceptionMessageBox(const YString& text) { YMessageBoxHook.load()(text); }
