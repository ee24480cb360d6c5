#pragma once

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <optional>
#include <vector>

#include "base/core/threads/lock.h"
#include "base/core/threads/shared.h"

// What the host takes each parameter to be: the last value that it said or was told. So the plug-in knows what it has
// to tell, and which of the host's values are news. For hosts hand back what they are told, often some blocks later,
// when the user has turned on, and some say all that they believe again with every block. Taken for the host's wish,
// that would undo what the user does.
//
// `id` is a parameter's index; any other is the bypass switch. Times are in milliseconds. Any thread; only Tell may
// wait.
class YHostsValues {
public:
    explicit YHostsValues(int32_t count) : parameters_(static_cast<size_t>(count) + 1) {}

    void Agree(uint32_t id, double value, double said);  // the plug-in has what the host said, perhaps rounded
    void Renew(uint32_t id, double value);               // after a load: whatever the host says next is news
    bool Knows(uint32_t id, double value) const;

    // A command has set a value, of which the host will hear. Until then a lane of its own may put others in its place.
    void Want(uint32_t id, double value, int64_t now);
    void WantNothing(uint32_t id) { At(id).wanted = NAN; }  // anybody has set a newer value
    void ForgetUndone(uint32_t id);                         // a later command has left what the host knows
    // If a lane has done so; unless anybody wants something newer, or it is old
    std::optional<double> TakeWanted(uint32_t id, int64_t now);

    void Tell(uint32_t id, double value, int64_t now);           // before the host is told; not the audio thread
    bool WasTold(uint32_t id, double value, int64_t now) const;  // in the last half second
    bool WasEverTold(uint32_t id) const { return At(id).told != 0; }

    // The host's control says a value, which may be a wish newer than a command's. Whether it only stands by the last
    // that it was told, while the parameter has what a block has brought since: from a lane that has yielded by now.
    bool StandsBy(uint32_t id, double value, double current, int64_t now);

    // The host says a value while the parameter is `current`. `may_play`: it may come from a lane of automation, which
    // says the same again and again, and means it.
    bool IsNews(uint32_t id, double value, double current, bool may_play, int64_t now);

    // Some hosts announce a value that comes with a later block, and expect to read it back until then, or until the
    // parameter gets another one.
    void Announce(uint32_t id, double value, double current);
    double Read(uint32_t id, double current) const { return current == At(id).replaced ? At(id).value.Get() : current; }

private:
    // What the host was told, numbered from 1.
    struct Told {
        YShared<uint64_t> packed;  // parameter and value in one word, so that nobody reads half of a change
        YShared<int64_t> time;
        YShared<uint32_t> previous;  // number of the same parameter's
    };
    static constexpr uint32_t kMaxTold = 1024;  // all parameters of two presets; what is older is forgotten

    struct Parameter {
        YSharedValue value = 0;
        YSharedValue unrounded = NAN;       // as the host has it
        YShared<uint32_t> agreed_then = 0;  // the last that it was told, when the plug-in took `value` from it
        YSharedValue replaced = NAN;        // the parameter's, when `value` was announced
        YSharedValue wanted = NAN;
        YShared<bool> put_back = false;  // the host has set the parameter since
        YShared<int64_t> wanted_at = 0;
        YShared<uint32_t> told = 0, returned = 0;  // numbers of the last that it was told, and has handed back

        YSharedValue said = NAN;  // by the host, be it its own or handed back
        YShared<bool> said_again = false;
        YShared<int64_t> said_at = 0;
        YSharedValue own = NAN;            // the last that was news
        YShared<uint32_t> told_then = 0;   // when that was said
        YShared<uint32_t> moved_then = 0;  // the last that it was told before it said another value or was loaded
    };

    Parameter& At(uint32_t id) { return parameters_[std::min<size_t>(id, parameters_.size() - 1)]; }
    const Parameter& At(uint32_t id) const { return parameters_[std::min<size_t>(id, parameters_.size() - 1)]; }
    template <typename Visit>
    void VisitTold(uint32_t id, int64_t now, Visit&& visit) const;

    std::vector<Parameter> parameters_;
    YLock telling_;
    std::array<Told, kMaxTold> told_;
    std::atomic<uint32_t> told_count_ = 0;
    std::atomic<bool> repeats_itself_ = false;  // the host, with every block
};
