#include "audio/formats/shell/hosts_values.h"

#include "audio/formats/shell/host_messages.h"
#include "base/platform/clock.h"

namespace {

constexpr int64_t kPatience = 500;  // ms
// A lane that yields may have its last value sent in the same block as the change that it yields to, and says no more.
constexpr int64_t kDoubt = 50;  // ms

}  // namespace

void YHostsValues::Change(uint32_t id) {
    At(id).is_unheard = true;
    At(id).waits_since = YSystemClock::Milliseconds();
    has_waits_ = true;
}

void YHostsValues::Replace(uint32_t id) {
    At(id).is_unheard = false;
    At(id).waits_since = 0;
}

void YHostsValues::Tell(uint32_t id, double value) {
    Parameter& its = At(id);
    const int64_t now = YSystemClock::Milliseconds();
    its.known = its.agreed = its.passed = value;
    its.passed_at = now;
    if (!its.is_unheard && its.waits_since == 0) return;
    its.is_unheard = false;
    its.waits_since = now;
    has_waits_ = true;
}

bool YHostsValues::Hear(uint32_t id, double value) {
    Parameter& its = At(id);
    if (its.waits_since == 0) return IsNews(id, value);
    its.passed = value;
    its.passed_at = YSystemClock::Milliseconds();
    return false;
}

bool YHostsValues::IsNews(uint32_t id, double value) const { return !Knows(id, value) && !HasJustPassed(id, value); }

// Some hosts hand a value back once more when a load has long replaced it.
bool YHostsValues::HasJustPassed(uint32_t id, double value) const {
    return AreEqual(At(id).passed, value) && YSystemClock::Milliseconds() - At(id).passed_at <= kPatience;
}

void YHostsValues::Agree(uint32_t id, double said, double current) {
    At(id).known = said;
    At(id).agreed = current;
    At(id).passed = NAN;
}

void YHostsValues::EndWaits(bool at_once, const Settle& settle) {
    const int64_t now = YSystemClock::Milliseconds();
    has_waits_ = false;
    for (uint32_t id = 0; id < parameters_.size(); ++id) {
        Parameter& its = parameters_[id];
        const int64_t since = its.waits_since;
        if (since == 0) continue;
        if (!at_once && now - since < kPatience) {
            has_waits_ = true;
            continue;
        }
        if (its.passed_at >= since && !Knows(id, its.passed)) {
            const bool in_doubt = its.passed_at - since < kDoubt;
            settle(id + 1 < parameters_.size() ? id : YHostMessages::kBypass,
                   in_doubt ? std::nullopt : std::optional(its.passed.Get()));
        }
        its.waits_since = 0;
    }
}
