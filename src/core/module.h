#pragma once

#include <memory>

#include "core/event.h"
#include "core/timer.h"

// What the plug-in instances of this library share, whatever their formats: the tick that delivers posted events. It is
// built for the first instance, and ends with its thread when the last one lets go of it:
//
//     const std::shared_ptr<YModule> module_ = YGetModule();  // a format adapter's first member
class YModule {
public:
    YModule();
    YModule(const YModule&) = delete;
    YModule& operator=(const YModule&) = delete;

    YEvent<YOnNotifyParams> OnTick;  // every 25 ms, behind the posted events; YTimer tells on which thread

private:
    void Tick();

    YTimer timer_;  // last, so that no tick meets a half-destroyed module
};

// Any thread. Null when the module could not be built: the format then makes no instance.
std::shared_ptr<YModule> YGetModule();
