#pragma once

#include <cstdint>

#include "base/core/text/string.h"

class YEventProcessor;
class YEventTarget;

// The records that most events carry.

struct YOnNotifyParams {
    YEventProcessor* processor = nullptr;
    YEventTarget* sender = nullptr;
};

struct YOnClickParams {
    YEventProcessor* processor = nullptr;
    YEventTarget* sender = nullptr;
    int32_t x = 0;
    int32_t y = 0;
};

template <typename T>
struct YOnItemParams {
    YEventProcessor* processor = nullptr;
    YEventTarget* sender = nullptr;
    T item{};
};

struct YOnStringParams {
    YEventProcessor* processor = nullptr;
    YEventTarget* sender = nullptr;
    YString text{};
};
