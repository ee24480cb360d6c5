#pragma once

#include <memory>

#include "base/values/choice.h"

std::unique_ptr<YValueList> YMakeMIDIChannelValue(YValueBinding<int32_t> channel);  // 1 to 16; 0: all
std::unique_ptr<YValueList> YMakeControllerValue(YValueBinding<int32_t> number);    // or a YControllerSource
