#include "core/events/event.h"

#include <algorithm>
#include <thread>

namespace {

constinit YLock own_event_lock;

// A run through the handlers of an event, on the stack of the thread that makes it.
struct Run {
    YEventBase* event;               // null when it was destroyed meanwhile
    YEventTarget* target = nullptr;  // whose handler is running
    std::thread::id thread = std::this_thread::get_id();
    Run* next;
};
constinit Run* runs = nullptr;  // under the event lock

// Gives a lock back for a scope.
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

void YEventProcessor::ProcessPostedEvents() {
    auto& calls = Global().calls_;
    YSynchronizer& event_lock = *YGlobalEventLock;
    const YLockGuard lock(event_lock);
    while (!calls.empty()) {
        YEventBase* event = calls.front();
        calls.erase(calls.begin());
        event->DeliverPosted(event_lock);
    }
}

void YEventTarget::StopEvents() {
    YSynchronizer& event_lock = *YGlobalEventLock;
    const YLockGuard lock(event_lock);
    while (!events_.empty()) events_.back()->RemoveHandlersOf(*this);

    const auto runs_elsewhere = [this] {
        for (const Run* run = runs; run; run = run->next) {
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
    for (const Handler& handler : handlers_) std::erase(handler.target->events_, this);
}

void YEventBase::AppendHandler(Handler handler) {
    const YLockGuard lock(YGlobalEventLock);
    YEventProcessor::Global().calls_.reserve(1024);
    handlers_.push_back(handler);
    auto& events = handler.target->events_;
    if (std::find(events.begin(), events.end(), this) == events.end()) events.push_back(this);
}

void YEventBase::RemoveHandlersOf(YEventTarget& target) {
    std::erase_if(handlers_, [&](const Handler& handler) { return handler.target == &target; });
    std::erase(target.events_, this);
}

void YEventBase::CancelCalls() {
    const YLockGuard lock(YGlobalEventLock);
    std::erase(YEventProcessor::Global().calls_, this);
    for (Run* run = runs; run; run = run->next) {
        if (run->event == this) run->event = nullptr;
    }
}

void YEventBase::CallHandlers(const void* record) {
    YSynchronizer& event_lock = *YGlobalEventLock;
    const YLockGuard lock(event_lock);
    CallHandlers(event_lock, record, SIZE_MAX);
}

void YEventBase::CallHandlers(YSynchronizer& event_lock, const void* record, size_t limit) {
    struct Entry : Run {
        explicit Entry(YEventBase* event) : Run{.event = event, .next = runs} { runs = this; }
        ~Entry() {
            Run** link = &runs;
            while (*link != this) link = &(*link)->next;
            *link = next;
        }
    } run(this);

    for (size_t i = 0; i < limit && run.event && i < run.event->handlers_.size(); ++i) {
        const Handler handler = run.event->handlers_[i];
        run.target = handler.target;
        const Unlocked unlocked(event_lock);
        handler.call(*handler.target, record);
    }
}
