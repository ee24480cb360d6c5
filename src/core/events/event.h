#pragma once

#include <atomic>
#include <cstdint>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/events/event_target.h"
#include "core/threads/lock.h"

// Guards all handler lists and posted calls; handlers run without it. The innermost of all locks. A library that loads
// this one may put its own lock in the place.
extern constinit std::atomic<YSynchronizer*> YGlobalEventLock;

// Delivers posted calls in the order in which they were posted. There is one; the module's tick runs it.
class YEventProcessor {
public:
    static YEventProcessor& Global();
    static void ProcessPostedEvents();

private:
    friend class YEventBase;

    YEventProcessor() = default;

    std::vector<YEventBase*> calls_;  // an entry for each posted call
};

// What events have in common, whatever their records.
class YEventBase : public YEventTarget {
protected:
    struct Handler {
        YEventTarget* target;
        void (*call)(YEventTarget& target, const void* record);
    };

    ~YEventBase() override;

    void AppendHandler(Handler handler);
    void CallHandlers(const void* record);
    void Enqueue() { YEventProcessor::Global().calls_.push_back(this); }
    void CancelCalls();

    // Both are entered with the event lock held once, and give it back while a handler runs.
    virtual void DeliverPosted(YSynchronizer& event_lock) = 0;
    void CallHandlers(YSynchronizer& event_lock, const void* record, size_t limit);
    size_t HandlerCount() const { return handlers_.size(); }

private:
    friend class YEventProcessor;
    friend class YEventTarget;

    void RemoveHandlersOf(YEventTarget& target);

    std::vector<Handler> handlers_;
};

// Tells its handlers, in the order in which they were added, that something has happened:
//
//     YEvent<YOnNotifyParams> OnChanged;
//     OnChanged.AddHandler<&Panel::Refresh>(panel);  // a member function; it may take the record
//     OnChanged.Raise({});                           // now, on this thread
//     OnChanged.Post({});                            // from the next tick; any thread, the audio thread too
//
// Every record begins with the event processor, which is null for handlers to run at once. Handlers may add and remove
// handlers, raise, post, and destroy the event.
template <typename Params>
class YEvent final : public YEventBase {
public:
    YEvent() = default;
    ~YEvent() override {
        StopEvents();
        CancelCalls();
    }

    template <auto Method, typename Target>
    void AddHandler(Target& target) {
        const YLockGuard lock(YGlobalEventLock);
        posted_.reserve(16);  // so that Post allocates nothing while the ticks come
        AppendHandler({&target, [](YEventTarget& base, [[maybe_unused]] const void* record) {
                           auto& object = static_cast<Target&>(base);
                           if constexpr (std::is_invocable_v<decltype(Method), Target&, const Params&>) {
                               (object.*Method)(*static_cast<const Params*>(record));
                           } else {
                               (object.*Method)();
                           }
                       }});
    }

    // Raising this event raises the other one with the same record.
    void AddForwardTo(YEvent& other) { AddHandler<&YEvent::Raise>(other); }

    // Handlers that are added meanwhile are called too. A record that names a processor is posted.
    void Raise(const Params& record) {
        if (record.processor) {
            Post(record);
        } else {
            CallHandlers(&record);
        }
    }

    // Queues a call of the handlers that the event will have then. False when it has none now.
    bool Post(Params record) {
        const YLockGuard lock(YGlobalEventLock);
        if (HandlerCount() == 0) return false;
        record.processor = &YEventProcessor::Global();
        posted_.push_back(std::move(record));
        Enqueue();
        return true;
    }
    // The same, unless a call waits already.
    bool PostOnce(Params record) {
        const YLockGuard lock(YGlobalEventLock);
        return posted_.empty() && Post(std::move(record));
    }

private:
    void DeliverPosted(YSynchronizer& event_lock) override {
        const Params record = std::move(posted_.front());
        posted_.erase(posted_.begin());
        CallHandlers(event_lock, &record, HandlerCount());
    }

    std::vector<Params> posted_;  // oldest first
};

struct YOnNotifyParams {
    YEventProcessor* processor = nullptr;
    YEventTarget* sender = nullptr;
};
