#include "base/core/events/event.h"

#include <algorithm>
#include <thread>

#include "base/core/threads/gui_thread.h"
#include "base/platform/fork.h"

namespace {

constinit YLock own_event_lock;

// A run through the handlers of an event, on the stack of the thread that makes it. Used under the event lock.
struct Run {
    Run(YEventBase* event, size_t end) : event(event), end(end) { newest = this; }
    ~Run() {
        Run** link = &newest;
        while (*link != this) link = &(*link)->older;
        *link = older;
    }

    static inline constinit Run* newest = nullptr;

    YEventBase* event;               // null when it was destroyed meanwhile
    size_t next = 0, end;            // the handlers that are still to be called
    YEventTarget* target = nullptr;  // whose handler is running
    std::thread::id thread = std::this_thread::get_id();
    Run* older = newest;
};

// In a forked child: the handlers that other threads were running never return there, and StopEvents would wait for
// them.
void ForgetRunsElsewhere() {
    for (Run** link = &Run::newest; *link;) {
        Run& run = **link;
        if (run.thread == std::this_thread::get_id()) {
            link = &run.older;
        } else {
            *link = run.older;
        }
    }
}
[[maybe_unused]] const bool minds_forks = YSystemFork::AddChildHandler(ForgetRunsElsewhere);

// Releases a held lock for a scope.
class Unlocked {
public:
    explicit Unlocked(YSynchronizer& lock) : lock_(lock) { lock_.Unlock(); }
    ~Unlocked() { lock_.Lock(-1); }

private:
    YSynchronizer& lock_;
};

}  // namespace

constinit std::atomic<YSynchronizer*> YGlobalEventLock = &own_event_lock;

YEventProcessor& YEventProcessor::Global() {
    static auto& processor = *new YEventProcessor;  // threads may still post while the process ends
    return processor;
}

// Delivers also what the handlers post meanwhile. The audio thread may post faster than they work, so what is left
// after a while waits for the next tick.
void YEventProcessor::ProcessPostedEvents() {
    constexpr int32_t kLongest = 25;  // ms
    // Shared by nested calls: while a handler runs a dialog, the ticks go on, and the time of the dialog doesn't count.
    static int64_t end = 0;
    auto& calls = Global().calls_;
    YSynchronizer& event_lock = *YGlobalEventLock;
    const YLockGuard lock(event_lock);
    end = YGuiThread::Now() + kLongest;
    while (!calls.Empty() && YGuiThread::Now() <= end) calls.Pop()->DeliverPosted(event_lock);
}

void YEventTarget::StopEvents() {
    YEventBase::Handlers taken;
    YSynchronizer& event_lock = *YGlobalEventLock;
    const YLockGuard lock(event_lock);
    while (!events_.empty()) events_.back()->TakeHandlersOf(*this, taken);

    const auto runs_elsewhere = [this] {
        for (const Run* run = Run::newest; run; run = run->older) {
            if (run->target == this && run->thread != std::this_thread::get_id()) return true;
        }
        return false;
    };
    while (runs_elsewhere()) {
        const Unlocked unlocked(event_lock);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

YEventBase::~YEventBase() {
    const YLockGuard lock(YGlobalEventLock);
    for (const auto& handler : handlers_) std::erase(handler->target.events_, this);
}

void YEventBase::AppendHandler(std::shared_ptr<Handler> handler) {
    YEventProcessor::Global();  // built here, and not by the audio thread's first Post
    auto& events = handler->target.events_;
    if (std::ranges::find(events, this) == events.end()) events.push_back(this);
    handlers_.push_back(std::move(handler));
}

void YEventBase::RemoveHandlersOf(YEventTarget& target) {
    Handlers taken;
    const YLockGuard lock(YGlobalEventLock);
    TakeHandlersOf(target, taken);
}

void YEventBase::TakeHandlersOf(YEventTarget& target, Handlers& taken) {
    for (size_t i = handlers_.size(); i-- > 0;) {
        if (&handlers_[i]->target != &target) continue;
        taken.push_back(std::move(handlers_[i]));
        handlers_.erase(handlers_.begin() + i);
        for (Run* run = Run::newest; run; run = run->older) {
            if (run->event != this) continue;
            if (i < run->next) --run->next;
            if (i < run->end) --run->end;
        }
    }
    std::erase(target.events_, this);
}

bool YEventBase::HasHandlerFor(const void* record) const {
    return std::ranges::any_of(handlers_, [&](const auto& handler) { return handler->Accepts(record); });
}

void YEventBase::Dequeue(const std::function<bool(size_t)>& unwanted) {
    size_t index = 0;
    YEventProcessor::Global().calls_.RemoveIf([&](YEventBase* event) { return event == this && unwanted(index++); });
}

void YEventBase::EndRuns() {
    for (Run* run = Run::newest; run; run = run->older) {
        if (run->event == this) run->event = nullptr;
    }
}

void YEventBase::CallHandlers(const void* record) {
    YSynchronizer& event_lock = *YGlobalEventLock;
    const YLockGuard lock(event_lock);
    CallHandlers(event_lock, record, true);
}

void YEventBase::CallHandlers(YSynchronizer& event_lock, const void* record, bool also_new_ones) {
    Run run(this, also_new_ones ? SIZE_MAX : handlers_.size());
    while (run.event && run.next < std::min(run.end, handlers_.size())) {
        std::shared_ptr<Handler> handler = handlers_[run.next++];
        if (!handler->Accepts(record)) continue;
        run.target = &handler->target;
        const Unlocked unlocked(event_lock);
        // A handler that was removed meanwhile is destroyed with this last owner, while the lock is still released.
        const std::shared_ptr<Handler> running = std::move(handler);
        running->Call(record);
    }
}
