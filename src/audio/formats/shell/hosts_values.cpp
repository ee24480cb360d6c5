#include "audio/formats/shell/hosts_values.h"

#include "audio/formats/shell/host_messages.h"
#include "base/platform/clock.h"

namespace {

constexpr int64_t kPatience = 500;  // ms
// A lane that yields may have its last value sent behind the change that it yields to, and then says no more.
constexpr int64_t kDoubt = 50;  // ms

}  // namespace

void YHostsValues::Change(uint32_t id) {
    At(id).is_untold = true;
    At(id).waits_since = YSystemClock::Milliseconds();
    has_waits_ = true;
}

void YHostsValues::Replace(uint32_t id, double value) {
    At(id).agreed = value;
    At(id).is_untold = false;
    At(id).waits_since = 0;
}

void YHostsValues::Load(uint32_t id, double value) {
    Replace(id, value);
    At(id).known = value;
}

void YHostsValues::NoteTold(uint32_t id, double value) {
    Parameter& its = At(id);
    const int64_t now = YSystemClock::Milliseconds();
    its.known = its.agreed = its.exchanged = value;
    its.exchanged_at = now;
    if (!its.is_untold && its.waits_since == 0) return;  // it was no change of the user's
    its.is_untold = false;
    its.waits_since = now;
    has_waits_ = true;
}

bool YHostsValues::Hear(uint32_t id, double value) {
    Parameter& its = At(id);
    if (its.waits_since == 0) return IsNews(id, value);
    its.exchanged = value;
    its.exchanged_at = YSystemClock::Milliseconds();
    return false;
}

bool YHostsValues::IsNews(uint32_t id, double value) const {
    return !AreEqual(At(id).known, value) && !WasJustExchanged(id, value);
}

bool YHostsValues::IsRepeated(uint32_t id, double value) const {
    return AreEqual(At(id).known, value) && !WasJustExchanged(id, value);
}

// Hosts hand it back late, even after a load has replaced it.
bool YHostsValues::WasJustExchanged(uint32_t id, double value) const {
    return AreEqual(At(id).exchanged, value) && YSystemClock::Milliseconds() - At(id).exchanged_at <= kPatience;
}

void YHostsValues::NoteTaken(uint32_t id, double value, double current) {
    At(id).known = value;
    At(id).agreed = current;
    if (At(id).waits_since == 0) At(id).exchanged_at = 0;  // what was exchanged before would be news again
}

void YHostsValues::EndWaits(bool at_once, const Settle& settle) {
    const int64_t now = YSystemClock::Milliseconds();
    has_waits_ = false;
    for (uint32_t i = 0; i < parameters_.size(); ++i) {
        Parameter& its = parameters_[i];
        const uint32_t id = i + 1 < parameters_.size() ? i : YHostMessages::kBypass;
        const int64_t since = its.waits_since;
        if (since == 0) continue;
        const bool is_over = now - since >= kPatience;
        const auto has_news = [&] { return its.exchanged_at >= since && !AreEqual(its.known, its.exchanged); };
        // While one value is being taken, the host may send another.
        while ((is_over || at_once) && has_news() && its.exchanged_at - since >= kDoubt) settle(id, its.exchanged);
        if (!is_over) {
            has_waits_ = true;
            continue;
        }
        if (has_news()) settle(id, std::nullopt);
        its.waits_since = 0;
    }
}
