#include "audio/formats/shell/hosts_values.h"

#include <algorithm>

#include "base/platform/clock.h"

namespace {

constexpr int64_t kPatience = 500;  // ms
// So soon after a telling, a value may be an echo, or the last one of a lane that yields to the change, sent behind it.
constexpr int64_t kDoubt = 50;  // ms

}  // namespace

void YHostsValues::Change(uint32_t id) {
    Parameter& its = parameters_[id];
    its.is_untold = true;
    its.waits_since = YSystemClock::Milliseconds();
    has_waits_ = true;
}

void YHostsValues::Replace(uint32_t id, double value) {
    parameters_[id].agreed = value;
    StopWaiting(id);
}

bool YHostsValues::Load(uint32_t id, double value, bool repeats_all) {
    Replace(id, value);
    Parameter& its = parameters_[id];
    const bool goes_on = repeats_all && !std::isnan(its.last);
    its.known = goes_on ? its.last.Get() : value;
    return !AreEqual(its.known, value);
}

void YHostsValues::StopWaiting(uint32_t id) {
    parameters_[id].is_untold = false;
    parameters_[id].waits_since = 0;
}

void YHostsValues::NoteTelling(uint32_t id, double value) {
    Parameter& its = parameters_[id];
    Told& told = its.told[static_cast<size_t>(its.told_count) % kMostOnTheWay];
    told.value = value;
    told.at = YSystemClock::Milliseconds();
    its.told_count = its.told_count + 1;
}

void YHostsValues::NoteTold(uint32_t id, double value, bool is_turn) {
    Parameter& its = parameters_[id];
    const int64_t now = YSystemClock::Milliseconds();
    if (!AreEqual(its.known, value)) its.is_turned = is_turn;
    its.known = its.agreed = its.exchanged = its.last = value;
    last_step_ = id;
    its.exchanged_at = now;
    if (!its.is_untold) return;  // it was no change of the user's
    its.is_untold = false;
    its.waits_since = now;
    has_waits_ = true;
}

bool YHostsValues::WouldHideStep(uint32_t id, double value, bool is_turn) const {
    const Parameter& its = parameters_[id];
    const bool may_be_last = last_step_ == id || last_step_ == kUnknown;
    return may_be_last && !AreEqual(its.known, value) && !(is_turn && its.is_turned);
}

bool YHostsValues::Hear(uint32_t id, double value) {
    Parameter& its = parameters_[id];
    its.last = value;
    const bool is_news = IsNews(id, value);
    if (const auto place = FindTold(id, value)) its.returned_count = *place + 1;
    // It may be an undo, after which nobody knows the host's last step. That is no news where the step had changed nothing.
    if (its.exchanged_at == 0 || YSystemClock::Milliseconds() - its.exchanged_at >= kDoubt) {
        its.is_turned = false;
        last_step_ = kUnknown;
    }
    if (its.waits_since == 0) return is_news;
    its.exchanged = value;
    its.exchanged_at = YSystemClock::Milliseconds();
    return false;
}

bool YHostsValues::IsNews(uint32_t id, double value) const {
    return !AreEqual(parameters_[id].known, value) && !WasJustExchanged(id, value);
}

bool YHostsValues::IsRepeated(uint32_t id, double value) const {
    return AreEqual(parameters_[id].known, value) && !WasJustExchanged(id, value);
}

// Hosts hand it back late, even after a load has replaced it.
bool YHostsValues::WasJustExchanged(uint32_t id, double value) const {
    const Parameter& its = parameters_[id];
    return FindTold(id, value) ||
           (AreEqual(its.exchanged, value) && YSystemClock::Milliseconds() - its.exchanged_at <= kPatience);
}

std::optional<int64_t> YHostsValues::FindTold(uint32_t id, double value) const {
    const Parameter& its = parameters_[id];
    const int64_t end = its.told_count;
    if (its.returned_count == end) return std::nullopt;  // as mostly: the clock would cost more than all the rest
    const int64_t now = YSystemClock::Milliseconds();
    for (int64_t place = std::max(its.returned_count.Get(), end - kMostOnTheWay); place < end; ++place) {
        const Told& told = its.told[static_cast<size_t>(place) % kMostOnTheWay];
        if (AreEqual(told.value, value) && now - told.at <= kPatience) return place;
    }
    return std::nullopt;
}

void YHostsValues::NoteTaken(uint32_t id, double value, double current) {
    Parameter& its = parameters_[id];
    its.known = value;
    its.agreed = current;
    if (its.waits_since != 0) return;
    its.exchanged_at = 0;  // what was exchanged before would be news again
    its.returned_count = its.told_count;
}

void YHostsValues::EndWaits(bool at_once, const Settle& settle) {
    const int64_t now = YSystemClock::Milliseconds();
    has_waits_ = false;
    parameters_.ForEach([&](uint32_t id, Parameter& its) {
        const int64_t since = its.waits_since;
        if (since == 0) return;
        const bool is_over = now - since >= kPatience;
        const auto has_news = [&] { return its.exchanged_at >= since && !AreEqual(its.known, its.exchanged); };
        // While one value is being taken, the host may send another.
        while ((is_over || at_once) && has_news() && its.exchanged_at - since >= kDoubt) settle(id, its.exchanged);
        if (!is_over) {
            has_waits_ = true;
            return;
        }
        if (has_news()) settle(id, std::nullopt);
        its.waits_since = 0;
    });
}
