#pragma once

#include <memory>
#include <vector>

#include "core/threads/lock.h"
#include "formats/vst3/abi.h"
#include "plugin/audio_plugin.h"

namespace Vst3 {

// What the plug-in tells the host. VST 3 hosts listen on their user-interface thread alone, so what arises elsewhere
// waits here until that thread comes by. Any thread may call but the audio thread. `now` is in milliseconds.
class HostMessages {
public:
    void SetHandler(IComponentHandler* handler);  // null: nobody listens any more, and nothing is kept

    // A value that the user is turning: the first one begins a gesture, which ends a second after the last one.
    void Turn(ParamID id, ParamValue value, int64_t now);
    void Set(ParamID id, ParamValue value);  // apart from any gesture
    void EndGestures();
    void LatencyChanged();

    // On the host's user-interface thread. `plugin` ignores meanwhile what the host sends back.
    void Deliver(YAudioPlugin& plugin, int64_t now);

private:
    struct Message {
        enum class Kind { BeginEdit, PerformEdit, EndEdit, Restart } kind;
        ParamID id = 0;
        ParamValue value = 0;
    };
    struct Gesture {
        ParamID id;
        int64_t end;
    };

    void Add(const Message& message);
    void EndGestures(int64_t until);

    YLock lock_;  // guards all below; the host is called without it
    std::shared_ptr<IComponentHandler> handler_;
    std::vector<Message> messages_;
    std::vector<Gesture> gestures_;  // those that have begun
};

}  // namespace Vst3
