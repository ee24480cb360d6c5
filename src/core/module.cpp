/*
 * Drives the 25 ms tick, which delivers posted events before it raises OnTick, and hands out the
 * one module through a weak pointer, so that it lives only as long as its users hold it.
 */
#include "core/module.h"

#include "core/boundary.h"

YModule::YModule() : timer_([this] { Tick(); }) { timer_.Start(25); }

void YModule::Tick() {
    // Guarded on its own, so that an exception from a posted call doesn't keep OnTick from being
    // raised.
    YGuardBoundary([] { YEventProcessor::ProcessPostedEvents(); });
    OnTick.Raise({});
}

int64_t YModule::CallService(std::string_view name, void* arguments) {
    for (const auto& [known, service] : services_) {
        if (known == name) return service(*this, arguments);
    }
    return -1;
}

std::shared_ptr<YModule> YGetModule() {
    static constinit YLock lock;
    static auto& current = *new std::weak_ptr<YModule>;  // instances may come and go until the process has ended
    return YGuardBoundary(std::shared_ptr<YModule>(), [] {
        // Two threads that ask at once would otherwise each build a module.
        const YLockGuard guard(lock);
        auto module = current.lock();
        if (!module) current = module = std::make_shared<YModule>();
        return module;
    });
}
