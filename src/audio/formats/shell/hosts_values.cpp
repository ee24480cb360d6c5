#include "audio/formats/shell/hosts_values.h"

#include <algorithm>
#include <bit>

namespace {

constexpr int64_t kPatience = 500;  // ms
constexpr double kRounding = 1e-6;  // of hosts that keep values on a scale of their own

uint64_t Pack(uint32_t id, double value) {
    return uint64_t{id} << 32 | std::bit_cast<uint32_t>(static_cast<float>(value));
}
uint32_t IdOf(uint64_t packed) { return static_cast<uint32_t>(packed >> 32); }
float ValueOf(uint64_t packed) { return std::bit_cast<float>(static_cast<uint32_t>(packed)); }
bool AreEqual(double a, double b) { return std::fabs(a - b) <= kRounding; }

}  // namespace

void YHostsValues::Agree(uint32_t id, double value, double said) {
    At(id).put_back = true;
    At(id).agreed_then = At(id).told.Get();
    At(id).value = value;
    At(id).unrounded = said;
    At(id).replaced = NAN;
}

void YHostsValues::Renew(uint32_t id, double value) {
    Agree(id, value, value);
    At(id).moved_then = At(id).told.Get();
    At(id).said = NAN;
    WantNothing(id);
}

bool YHostsValues::Knows(uint32_t id, double value) const {
    return AreEqual(At(id).value, value) || AreEqual(At(id).unrounded, value);
}

void YHostsValues::Announce(uint32_t id, double value, double current) {
    At(id).value = At(id).unrounded = value;
    At(id).replaced = current;
}

void YHostsValues::Want(uint32_t id, double value, int64_t now) {
    At(id).wanted_at = now;
    At(id).put_back = false;
    At(id).wanted = value;
}

void YHostsValues::ForgetUndone(uint32_t id) {
    if (!At(id).put_back) WantNothing(id);
}

std::optional<double> YHostsValues::TakeWanted(uint32_t id, int64_t now) {
    const double wanted = At(id).wanted;
    WantNothing(id);
    if (std::isnan(wanted) || !At(id).put_back || now - At(id).wanted_at > kPatience) return {};
    return wanted;
}

void YHostsValues::Tell(uint32_t id, double value, int64_t now) {
    const YLockGuard one_at_a_time(telling_);
    Parameter& its = At(id);
    const uint32_t number = told_count_ + 1;
    Told& told = told_[number % kMaxTold];
    told.packed = Pack(id, value);
    told.time = now;
    told.previous = its.told.Get();
    told_count_ = number;
    its.told = number;
    its.value = its.unrounded = value;
}

// From the newest to the oldest that still counts.
template <typename Visit>
void YHostsValues::VisitTold(uint32_t id, int64_t now, Visit&& visit) const {
    uint32_t number = At(id).told;
    while (number != 0 && told_count_ - number < kMaxTold - 1) {  // the oldest may be giving way to a new one
        const Told& told = told_[number % kMaxTold];
        const uint64_t packed = told.packed;
        if (IdOf(packed) != id || now - told.time > kPatience) return;
        visit(number, ValueOf(packed));
        number = told.previous;
    }
}

bool YHostsValues::WasTold(uint32_t id, double value, int64_t now) const {
    bool found = false;
    VisitTold(id, now, [&](uint32_t, double told) { found = found || AreEqual(told, value); });
    return found;
}

bool YHostsValues::StandsBy(uint32_t id, double value, double current, int64_t now) {
    Parameter& its = At(id);
    const uint32_t last = its.told;
    bool is_last = false;
    VisitTold(id, now, [&](uint32_t number, double told) {
        if (number == last) is_last = AreEqual(told, value);
    });
    if (!is_last) its.moved_then = last;
    if (!Knows(id, value)) WantNothing(id);
    return is_last && its.moved_then != last && its.agreed_then == last && AreEqual(its.value, current);
}

bool YHostsValues::IsNews(uint32_t id, double value, double current, bool may_play, int64_t now) {
    Parameter& its = At(id);
    bool told_lately = false;
    uint32_t returned = 0;  // of equal values the oldest comes back first
    VisitTold(id, now, [&](uint32_t number, double told) {
        told_lately = true;
        if (AreEqual(told, value) && number > its.returned) returned = number;
    });
    const bool again = value == its.said && now - its.said_at <= kPatience;
    const bool was_own = AreEqual(value, its.own);

    bool news = true;
    if (returned != 0) {
        its.returned = returned;  // older ones won't come any more
        // What it was told before its own value and hands back after that is the newer one, unless the parameter has
        // changed since.
        news = its.told_then >= returned && AreEqual(its.own, current);
    } else if (again) {
        // No lane says what the host was told and has handed back already.
        if (!may_play || !was_own) repeats_itself_ = true;
        // It has had the time to take over another value, and hasn't.
        if (!told_lately && its.told > std::max(its.returned.Get(), its.told_then.Get())) repeats_itself_ = false;
        news = !repeats_itself_;
    } else if (told_lately && was_own && !its.said_again) {
        repeats_itself_ = false;  // it was only just told another value, said that once, and insists on its own
    }

    // A lane that yields has said its last by the block that hands back the edit.
    if (news && its.returned == its.told && now > its.said_at) its.moved_then = its.told.Get();

    its.said = value;
    its.said_at = now;
    its.said_again = again;
    if (news) {
        its.own = value;
        its.told_then = its.told.Get();
    } else {
        its.replaced = NAN;
    }
    return news;
}
