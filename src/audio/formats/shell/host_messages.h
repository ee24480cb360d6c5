#pragma once

#include <atomic>
#include <optional>
#include <vector>

#include "audio/plugin/editor_size.h"
#include "base/core/threads/lock.h"

// What the plug-in tells the host. Hosts listen on their user-interface thread, and ours must never wait for them, so
// what arises elsewhere waits here until that thread comes by. That may take minutes, so no values wait here: the host
// is told those that the parameters have by then. Any thread may call but the audio thread. `now` is in milliseconds.
class YHostMessages {
public:
    static constexpr uint32_t kBypass = UINT32_MAX;  // among the parameters, which go by their index

    struct Message {
        enum class Kind { BeginEdit, PerformEdit, EndEdit, LatencyChanged, StateChanged } kind;
        uint32_t id = 0;
        bool is_turn = false;  // a PerformEdit by the user's hand

        friend bool operator==(const Message& a, const Message& b) { return a.kind == b.kind && a.id == b.id; }
    };

    void SetListening(bool listening);  // while nobody is, nothing is kept

    // The user is turning a parameter: the first time begins a gesture, which ends a second after the last one.
    void Turn(uint32_t id, int64_t now);
    void Change(uint32_t id);  // by a command: in a gesture of one step, unless the user is turning it
    void Set(uint32_t id) { Add({Message::Kind::PerformEdit, id}); }  // apart from any gesture
    void EndGestures();
    bool HasRestingGesture(int64_t now);  // that the next Take will end
    void ProlongGestures(int64_t now);    // as if the user turned them now
    void ForgetValues();                  // after a load: hosts hand back what they hear, which would undo part of it
    void LatencyChanged() { Add({Message::Kind::LatencyChanged}); }
    void StateChanged() { Add({Message::Kind::StateChanged}); }
    std::vector<Message> Take(int64_t now);
    bool IsEmpty();                                        // no size request waits either
    bool TakeNews() { return has_news_.exchange(false); }  // whether any has come since this or Take; any thread

    // The editor's wish; the last one wins.
    void RequestSize(YEditorSize size);
    bool HasSizeRequest();
    std::optional<YEditorSize> TakeSizeRequest();

private:
    struct Gesture {
        uint32_t id;
        int64_t end;
    };

    void Add(const Message& message);
    void EndGestures(int64_t until);

    std::atomic<bool> has_news_ = false;
    YLock lock_;  // guards all below
    bool listening_ = false;
    std::vector<Message> messages_;
    std::vector<Gesture> gestures_;  // those that have begun
    std::optional<YEditorSize> size_;
};
