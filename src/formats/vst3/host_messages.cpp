/*
 * Queues edits, gestures and restarts from several threads until the host's thread fetches them.
 * Turn, Set and LatencyChanged add messages under the lock; Deliver ends the gestures that are
 * due, takes the whole queue and calls the host after the lock is released. The private Add and
 * EndGestures(until) take no lock themselves: their callers hold it.
 */
#include "formats/vst3/host_messages.h"

#include <algorithm>

#include "formats/vst3/counted.h"

namespace Vst3 {

namespace {

constexpr int64_t kGestureRest = 1000;  // ms without a new value that end a gesture

}  // namespace

void HostMessages::SetHandler(IComponentHandler* handler) {
    // Declared before the guard and so destroyed after it: the former handler, swapped in here, is
    // let go outside the lock.
    std::shared_ptr<IComponentHandler> held = Hold(handler);
    const YLockGuard guard(lock_);
    if (held == handler_) return;
    handler_.swap(held);
    // What waits was meant for the former handler; the new one has seen no gesture begin.
    messages_.clear();
    gestures_.clear();
}

void HostMessages::Add(const Message& message) {
    if (!handler_) return;
    // Until the host comes by, the last value of a parameter and one restart are enough.
    if (message.kind == Message::Kind::PerformEdit || message.kind == Message::Kind::Restart) {
        // The new value takes over the old message's place in the queue. Restarts all have id 0,
        // so they match each other.
        const auto waiting = std::ranges::find_if(messages_, [&](const Message& other) {
            return other.kind == message.kind && other.id == message.id;
        });
        if (waiting != messages_.end()) {
            waiting->value = message.value;
            return;
        }
    }
    messages_.push_back(message);
}

void HostMessages::Turn(ParamID id, ParamValue value, int64_t now) {
    const YLockGuard guard(lock_);
    // Each value moves the end: turns at 5000 and 5500 let the gesture end at 6500.
    const int64_t end = now + kGestureRest;
    const auto gesture = std::ranges::find(gestures_, id, &Gesture::id);
    if (gesture != gestures_.end()) {
        gesture->end = end;
    } else if (handler_) {
        gestures_.push_back({id, end});
        Add({Message::Kind::BeginEdit, id});
    }
    Add({Message::Kind::PerformEdit, id, value});
}

void HostMessages::Set(ParamID id, ParamValue value) {
    const YLockGuard guard(lock_);
    Add({Message::Kind::PerformEdit, id, value});
}

void HostMessages::EndGestures() {
    const YLockGuard guard(lock_);
    // No end lies beyond this limit, so all gestures end now.
    EndGestures(INT64_MAX);
}

void HostMessages::EndGestures(int64_t until) {
    std::erase_if(gestures_, [&](const Gesture& gesture) {
        if (gesture.end > until) return false;
        Add({Message::Kind::EndEdit, gesture.id});
        return true;
    });
}

void HostMessages::LatencyChanged() {
    const YLockGuard guard(lock_);
    Add({Message::Kind::Restart});
}

void HostMessages::Deliver(YAudioPlugin& plugin, int64_t now) {
    std::shared_ptr<IComponentHandler> handler;
    std::vector<Message> messages;
    {
        const YLockGuard guard(lock_);
        // Before the swap, so that the end of a gesture goes out in this delivery, behind its
        // values.
        EndGestures(now);
        // This copy keeps the handler alive if SetHandler replaces it during the calls.
        handler = handler_;
        messages.swap(messages_);
    }
    // Messages imply a handler: Add keeps none without one, and SetHandler empties the queue on a
    // change.
    if (messages.empty()) return;
    const YAudioPlugin::AutomationSuppressor suppressor(plugin);
    for (const Message& message : messages) {
        switch (message.kind) {
            case Message::Kind::BeginEdit: handler->beginEdit(message.id); break;
            case Message::Kind::PerformEdit: handler->performEdit(message.id, message.value); break;
            case Message::Kind::EndEdit: handler->endEdit(message.id); break;
            case Message::Kind::Restart: handler->restartComponent(kLatencyChanged); break;
        }
    }
}

}  // namespace Vst3
