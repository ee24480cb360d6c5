#pragma once

#include <array>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <functional>
#include <optional>

#include "audio/formats/shell/per_parameter.h"
#include "base/core/threads/shared.h"

// Decides which of the values that a host sends for a parameter count. Hosts send more than they mean: they hand back
// what they were told, often some blocks later, when the user has turned the knob further; some send all that they
// believe with every block; and automation plays on while the user turns. Two rules hold for all of them:
//
//  1. What the host knows already is no news: the last value that it was told, or that was taken from it. Nor is one
//     that it was told before that, or is still being told: it may hand back each once, in order and within half a second.
//  2. After a change by the user, or by a command such as Equalize, the host's values wait: until half a second after
//     the host was told of the change, or after the change itself if it isn't told. Then the last of them counts, if it
//     is news. But one that came within 50 ms of the telling may be older: then the host is told of the change again.
//
// So a lane that yields to the user (in Touch or Latch) undoes nothing, and one that plays on is back half a second
// later. Presets, loads and exports make nothing wait: a step of the automation right after them is exact.
//
// `id` as in YHostMessages. Values are from 0 to 1. Any thread.
class YHostsValues {
public:
    explicit YHostsValues(int32_t count) : parameters_(count) {}

    // --- the plug-in's side ---
    void Change(uint32_t id);                     // the user or a command has changed it: the host's values wait
    void Replace(uint32_t id, double value);      // a preset has: they don't, not even for an earlier change
    void StopWaiting(uint32_t id);                // nor in an export
    void NoteTelling(uint32_t id, double value);  // right before the host is told
    void NoteTold(uint32_t id, double value, bool is_turn = false);  // and right after
    // A load has changed it: they don't wait, either. Most hosts read the loaded value, and so know it. One that repeats
    // all it knows goes on with the last value that it sent or was told. True: that is another, so tell it the loaded one.
    bool Load(uint32_t id, double value, bool repeats_all);
    // Whether `current` is neither known to the host nor from a preset: a command has changed it, or what drives it.
    bool HasChanged(uint32_t id, double current) const { return !AreEqual(parameters_[id].agreed, current); }
    // Some hosts take an edit for a part of their last undo step if that is of the same parameter. Whether Undo would then
    // pass over a value that somebody may want back, unlike those on the way of a turn.
    bool WouldHideStep(uint32_t id, double value, bool is_turn) const;

    // --- the host's side ---
    bool Hear(uint32_t id, double value);  // true: take it now; false: ignore it, or EndWaits will come back to it
    bool IsNews(uint32_t id, double value) const;
    bool IsRepeated(uint32_t id, double value) const;  // it has long known that: no echo, but perhaps a flat lane
    void NoteTaken(uint32_t id, double value, double current);  // the plug-in may have rounded it

    // Ends the waits whose time has come. Where the host has sent news, `settle` gets the value to take, or none if the
    // host is to be told of the change again. `at_once`, for a save or an export: where a wait goes on, it gets the value
    // that counts so far.
    using Settle = std::function<void(uint32_t id, std::optional<double> value)>;
    void EndWaits(bool at_once, const Settle& settle);
    bool HasWaits() const { return has_waits_; }

private:
    static constexpr int64_t kMostOnTheWay = 32;  // told values on their way back: of a drag, half a second
    struct Told {
        YSharedValue value = NAN;
        YShared<int64_t> at = 0;
    };
    struct Parameter {
        YSharedValue known = NAN;          // to the host
        YShared<bool> is_turned = false;   // `known` is from the user's hand
        YSharedValue agreed = NAN;         // what the plug-in had when the host got to know it, or a preset set it
        YShared<int64_t> waits_since = 0;  // in milliseconds; 0: the host's values count at once
        YShared<bool> is_untold = false;   // the host has yet to be told of the change
        YSharedValue exchanged = NAN;      // the last value that the host was told, or has sent during a wait
        YShared<int64_t> exchanged_at = 0;
        YSharedValue last = NAN;  // that it sent or was told at any time: a host that repeats itself goes on with it

        std::array<Told, kMostOnTheWay> told;  // the last ones, in a ring
        YShared<int64_t> told_count = 0;
        YShared<int64_t> returned_count = 0;  // so many of them the host has handed back, or passed over
    };

    // There are hosts that keep six digits.
    static bool AreEqual(double a, double b) { return std::fabs(a - b) <= 1e-6; }
    bool WasJustExchanged(uint32_t id, double value) const;
    std::optional<int64_t> FindTold(uint32_t id, double value) const;  // its place among those that are on the way back

    YPerParameter<Parameter> parameters_;
    std::atomic<bool> has_waits_ = false;

    static constexpr uint32_t kUnknown = YHostMessages::kBypass - 1;
    std::atomic<uint32_t> last_step_ = kUnknown;  // the parameter that the host's last undo step is about
};
