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
uint32_t IdOf(uint64_t what) { return static_cast<uint32_t>(what >> 32); }
float ValueOf(uint64_t what) { return std::bit_cast<float>(static_cast<uint32_t>(what)); }
bool AreEqual(double a, double b) { return std::fabs(a - b) <= kRounding; }

}  // namespace

void YExpectedEchoes::Expect(uint32_t id, double value, int64_t now) {
    const YLockGuard one_at_a_time(telling_);
    Told& told = At(count_);
    told.what = kNothing;
    told.time = now;
    told.is_back = false;
    told.hosts_own = NAN;
    told.what = Pack(id, value);
    ++count_;
}

template <typename Visit>
void YExpectedEchoes::VisitTold(uint32_t id, int64_t now, Visit&& visit) {
    const uint32_t end = count_;
    for (uint32_t age = 1; age <= std::min(end, kMostTold); ++age) {
        Told& told = At(end - age);
        if (now - told.time > kPatience) return;
        if (const uint64_t what = told.what; IdOf(what) == id) visit(told, ValueOf(what));
    }
}

bool YExpectedEchoes::Recognise(uint32_t id, double value, double current, int64_t now) {
    Told* returned = nullptr;  // of equal values the oldest comes back first
    VisitTold(id, now, [&](Told& told, float told_value) {
        if (!told.is_back && AreEqual(told_value, value)) returned = &told;
    });
    const bool counts = !returned || AreEqual(returned->hosts_own, current);
    bool older = false;
    VisitTold(id, now, [&](Told& told, float) {
        older = older || &told == returned;
        if (older) told.is_back = true;
        if (counts) told.hosts_own = static_cast<float>(value);
    });
    return !counts;
}

bool YExpectedEchoes::WasTold(uint32_t id, double value, int64_t now) {
    bool found = false;
    VisitTold(id, now, [&](Told&, float told_value) { found = found || AreEqual(told_value, value); });
    return found;
}
