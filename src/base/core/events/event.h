#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/core/events/event_params.h"
#include "base/core/events/event_target.h"
#include "base/core/events/fifo.h"
#include "base/core/threads/lock.h"

// Guards all handler lists and posted calls; handlers run without it. The innermost of all locks. A library that loads
// this one may replace it by its own.
extern constinit std::atomic<YSynchronizer*> YGlobalEventLock;

// Delivers posted calls in the order in which they were posted. There is one; the module's tick runs it.
class YEventProcessor {
public:
    static YEventProcessor& Global();
    static void ProcessPostedEvents();

private:
    friend class YEventBase;

    YEventProcessor() { calls_.Reserve(1024); }

    YFifo<YEventBase*> calls_;  // an entry for each posted call
};

// What events have in common, whatever their records.
class YEventBase : public YEventTarget {
public:
    void RemoveHandlersOf(YEventTarget& target);

protected:
    struct Handler {
        explicit Handler(YEventTarget& target) : target(target) {}
        virtual ~Handler() = default;
        virtual bool Accepts(const void* record) const = 0;
        virtual void Call(const void* record) = 0;

        YEventTarget& target;
    };
    using Handlers = std::vector<std::shared_ptr<Handler>>;  // shared with a running call, which may remove its handler

    ~YEventBase() override;

    void CallHandlers(const void* record);

    // The callers of all these hold the event lock.
    void AppendHandler(std::shared_ptr<Handler> handler);
    bool HasHandlerFor(const void* record) const;
    void Enqueue() { YEventProcessor::Global().calls_.Push(this); }
    // Removes the posted calls of this event for whose index `unwanted` returns true. The oldest has the index 0.
    void Dequeue(const std::function<bool(size_t)>& unwanted);
    void EndRuns();

    // These need the event lock held exactly once, since they release it while a handler runs.
    virtual void DeliverPosted(YSynchronizer& event_lock) = 0;
    void CallHandlers(YSynchronizer& event_lock, const void* record, bool also_new_ones);

private:
    friend class YEventProcessor;
    friend class YEventTarget;

    // What a handler has captured is destroyed by the caller, without the event lock.
    void TakeHandlersOf(YEventTarget& target, Handlers& taken);

    Handlers handlers_;
};

// The data of handlers that hear every record.
struct YHandlerNoAdditionals {
    static bool Matches(const auto&) { return true; }
};

// Tells its handlers, in the order in which they were added, that something has happened:
//
//     YEvent<YOnNotifyParams> OnChanged;
//     OnChanged.AddHandler<&Panel::Refresh>(panel);       // a member function; it may take the record
//     OnChanged.AddHandler(panel, [&] { panel.Hide(); }); // any callable, likewise; it goes when the panel goes
//     OnChanged.Raise({});                                // now, on this thread
//     OnChanged.Post({});                                 // from the next tick; any thread, the audio thread too
//
// Every record begins with the event processor, which is null for handlers to run at once. Handlers may add and remove
// handlers, raise, post, and destroy their target or the event.
//
// Each handler may bring `Data` of its own, a keyboard shortcut for instance. It then hears only the records for which
// `data.Matches(record)` holds.
template <typename Params, typename Data = YHandlerNoAdditionals>
class YEvent : public YEventBase {
public:
    YEvent() = default;
    ~YEvent() override {
        StopEvents();
        const YLockGuard lock(YGlobalEventLock);
        CancelPosted();
        EndRuns();
    }

    template <typename Callable>
    void AddHandler(YEventTarget& target, Callable callable, Data data = {}) {
        auto handler = std::make_shared<Bound<Callable>>(target, std::move(callable), std::move(data));
        const YLockGuard lock(YGlobalEventLock);
        posted_.Reserve(16);  // so that Post allocates nothing while the ticks come
        AppendHandler(std::move(handler));
    }

    template <auto Method, typename Target>
    void AddHandler(Target& target, Data data = {}) {
        AddHandler(target, std::bind_front(Method, &target), std::move(data));
    }

    // Raising this event raises the other one with the same record.
    void AddForwardTo(YEvent& other) { AddHandler<&YEvent::Raise>(other); }

    bool HasHandlerFor(const Params& record) const {
        const YLockGuard lock(YGlobalEventLock);
        return YEventBase::HasHandlerFor(&record);
    }

    // Handlers that are added meanwhile are called too. A record that names a processor is posted.
    void Raise(const Params& record) {
        if (record.processor) {
            Post(record);
        } else {
            CallHandlers(&record);
        }
    }

    // Queues the record for the next tick, and the handlers that there are then. False when none would accept it now.
    bool Post(Params record) {
        const YLockGuard lock(YGlobalEventLock);
        if (!YEventBase::HasHandlerFor(&record)) return false;
        record.processor = &YEventProcessor::Global();
        posted_.Push(std::move(record));
        Enqueue();
        return true;
    }
    // The same, unless a call waits already.
    bool PostOnce(Params record) {
        const YLockGuard lock(YGlobalEventLock);
        return posted_.Empty() && Post(std::move(record));
    }

    // Withdraws the waiting records for which `unwanted(record)` holds: those that point to something that goes.
    template <typename Predicate>
    void CancelPosted(const Predicate& unwanted) {
        const YLockGuard lock(YGlobalEventLock);
        if (posted_.Empty()) return;
        Dequeue([&](size_t index) { return unwanted(posted_[index]); });
        posted_.RemoveIf(std::cref(unwanted));
    }
    void CancelPosted() {
        CancelPosted([](const Params&) { return true; });
    }

private:
    template <typename Callable>
    struct Bound final : Handler {
        Bound(YEventTarget& target, Callable callable, Data data)
            : Handler(target), callable(std::move(callable)), data(std::move(data)) {}

        bool Accepts(const void* record) const override { return data.Matches(*static_cast<const Params*>(record)); }
        void Call([[maybe_unused]] const void* record) override {
            if constexpr (std::is_invocable_v<Callable&, const Params&>) {
                callable(*static_cast<const Params*>(record));
            } else {
                callable();
            }
        }

        Callable callable;
        Data data;
    };

    void DeliverPosted(YSynchronizer& event_lock) override {
        const Params record = posted_.Pop();
        CallHandlers(event_lock, &record, false);
    }

    YFifo<Params> posted_;
};
