#include "audio/formats/shell/expected_echoes.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace {

constexpr int64_t kPatience = 500;  // ms
constexpr double kRounding = 1e-6;  // of hosts that keep values on a scale of their own
constexpr uint64_t kNothing = UINT64_MAX;

uint64_t Pack(uint32_t id, double value) {
    return uint64_t{id} << 32 | std::bit_cast<uint32_t>(static_cast<float>(value));
}
uint32_t IdOf(uint64_t packed) { return static_cast<uint32_t>(packed >> 32); }
float ValueOf(uint64_t packed) { return std::bit_cast<float>(static_cast<uint32_t>(packed)); }
bool AreEqual(double a, double b) { return std::fabs(a - b) <= kRounding; }

}  // namespace

void YExpectedEchoes::Expect(uint32_t id, double value, int64_t now) {
    const YLockGuard one_at_a_time(telling_);
    Told& told = At(count_);
    told.packed = kNothing;
    told.time = now;
    told.is_back = false;
    told.hosts_own = NAN;
    told.packed = Pack(id, value);
    ++count_;
}

template <typename Visit>
void YExpectedEchoes::VisitTold(uint32_t id, int64_t now, Visit&& visit) {
    const uint32_t end = count_;
    for (uint32_t age = 1; age <= std::min(end, kMaxTold); ++age) {
        Told& told = At(end - age);
        if (now - told.time > kPatience) return;
        if (const uint64_t packed = told.packed; IdOf(packed) == id) visit(told, ValueOf(packed));
    }
}

bool YExpectedEchoes::Recognise(uint32_t id, double value, double current, int64_t now) {
    Told* returned = nullptr;  // of equal values the oldest comes back first
    VisitTold(id, now, [&](Told& told, float told_value) {
        if (!told.is_back && AreEqual(told_value, value)) returned = &told;
    });
    // What comes back counts, too, if the host has set the parameter after it was told, and nobody has since.
    const bool counts = !returned || AreEqual(returned->hosts_own, current);
    bool is_back = false;  // from the returned one on: older ones won't come any more
    VisitTold(id, now, [&](Told& told, float) {
        if (&told == returned) is_back = true;
        if (is_back) told.is_back = true;
        if (counts) told.hosts_own = static_cast<float>(value);
    });
    return !counts;
}

bool YExpectedEchoes::WasTold(uint32_t id, double value, int64_t now) {
    bool found = false;
    VisitTold(id, now, [&](Told&, float told_value) { found = found || AreEqual(told_value, value); });
    return found;
}
