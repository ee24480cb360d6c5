#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "base/core/threads/shared.h"

// Tells which of the values that a host says for a parameter count. For hosts say more than they wish: they hand back
// what they are told, often some blocks later, when the user has turned on; some repeat with every block all that they
// believe; and a lane of automation plays on while the user turns. Two rules hold for all of them:
//
//  1. What the host knows already is no news: the last value that was taken from it, or that it was told.
//  2. After a change of the user's or of a command's, the host's values wait for half a second, and for another half
//     once the host has heard of the change. Then its last word counts, if it is news.
//
// So a lane that yields to the user undoes nothing, and one that plays on is back half a second later.
//
// `id` is a parameter's index; any other is the bypass switch. Any thread.
class YHostsValues {
public:
    explicit YHostsValues(int32_t count) : parameters_(static_cast<size_t>(count) + 1) {}

    void Change(uint32_t id);              // the user or a command has changed it: the host's values wait
    void Replace(uint32_t id);             // a preset or a load has: they don't
    void Tell(uint32_t id, double value);  // the host has just heard it
    bool Hear(uint32_t id, double value);  // the host says it; true: it counts now
    bool IsNews(uint32_t id, double value) const;
    bool Knows(uint32_t id, double value) const { return AreEqual(At(id).known, value); }
    bool HasJustPassed(uint32_t id, double value) const;  // between the plug-in and the host, either way

    // The plug-in has taken what the host said or loaded, and has it as `current`, perhaps rounded.
    void Agree(uint32_t id, double said, double current);
    bool HasChanged(uint32_t id, double current) const { return !AreEqual(At(id).agreed, current); }  // since then

    // Ends the waits whose time has come, or all at once. Where the host has said something new, `settle` gets its last
    // word, or none if that may be older than the user's change: then the host is to hear of the change again.
    using Settle = std::function<void(uint32_t id, std::optional<double> word)>;
    void EndWaits(bool at_once, const Settle& settle);
    bool HasWaits() const { return has_waits_; }

private:
    struct Parameter {
        YSharedValue known = 0;            // to the host
        YSharedValue agreed = 0;           // what the plug-in had then
        YShared<int64_t> waits_since = 0;  // in milliseconds; 0: the host's values count at once
        YShared<bool> is_unheard = false;  // the host has yet to hear of the change
        YSharedValue passed = NAN;         // the last value that it was told, or has said during a wait
        YShared<int64_t> passed_at = 0;
    };

    // There are hosts that keep six digits.
    static bool AreEqual(double a, double b) { return std::fabs(a - b) <= 1e-6; }
    Parameter& At(uint32_t id) { return parameters_[std::min<size_t>(id, parameters_.size() - 1)]; }
    const Parameter& At(uint32_t id) const { return parameters_[std::min<size_t>(id, parameters_.size() - 1)]; }

    std::vector<Parameter> parameters_;
    std::atomic<bool> has_waits_ = false;
};
