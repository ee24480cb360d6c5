#include "base/core/message_box.h"

#include <cstdio>

constinit std::atomic<void (*)(const YString&)> YMessageBoxHook{
    [](const YString& text) { std::fputs((text.UTF8() + '\n').c_str(), stderr); }};

void YShowExceptionMessageBox(const YString& text) { YMessageBoxHook.load()(text); }

void YShowExceptionCodeMessage(uint32_t code, const YString& support_address) {
    YShowExceptionMessageBox("An exception has occured in the application, code " +
                             YString::FromUInt(code, 16).ToLower() + ". Please make an screenshot and send it to " +
                             support_address + " .");
}
