#include "base/core/module.h"

#include "base/core/boundary.h"
#include "base/core/threads/gui_thread.h"

YModule::~YModule() {
    timer_.reset();
    if (gui_manager_) YGuardBoundary([this] { YGuiThread::CallUnwound(nullptr, [this] { gui_manager_.reset(); }); });
    static_cast<void>(gui_manager_.release());  // still there if no GUI thread could end it
}

void YModule::Tick() {
    YGuardBoundary([this] { OnTick.Raise({}); });
    YGuardBoundary([] { YEventProcessor::ProcessPostedEvents(); });
    if (gui_manager_) gui_manager_->OnTimer();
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
        const YLockGuard guard(lock);
        auto module = current.lock();
        if (module) {
            YGuiThread::ResumeAfterFork();
            return module;
        }
        module.reset(new YModule);
        module->timer_.emplace([weak = std::weak_ptr(module)] {
            if (const auto held = weak.lock()) held->Tick();  // a handler may let go of the last instance
        });
        module->timer_->Start(YModule::kTickPeriod);
        current = module;
        return module;
    });
}
