#include "audio/modulation/targets/target_range.h"

#include "base/streams/xml/store_limited.h"

double YTargetRange::MapToTarget(double swing, bool invert) const {
    if (invert) swing = -swing;
    const double part = (swing + 1) / 2, half = Range / 2;
    switch (RangeMode) {
        case YRangeMode::UpAndDown: return Value + swing * std::min({half, Value, 1 - Value});
        case YRangeMode::FullRange: return std::max(half, std::min(Value, 1 - half)) + swing * half;
        case YRangeMode::UpOnly: return Value + part * std::min(Range, 1 - Value);
        case YRangeMode::DownOnly: return Value - part * std::min(Range, Value);
        case YRangeMode::Interval: return Value + part * (MaxValue - Value);
    }
    return Value;
}

static YTargetRange WholeScale(YRangeMode mode) {
    constexpr double kValues[] = {0.5, 0.5, 0, 1, 0};  // by mode
    return {kValues[static_cast<int32_t>(mode)], 1, 1, mode};
}

void YTargetRange::EnsureMovement() {
    if (*this == YTargetRange()) *this = WholeScale(RangeMode);
}

void YTargetRange::SetMode(YRangeMode mode) {
    if (*this == WholeScale(RangeMode)) *this = WholeScale(mode);
    RangeMode = mode;
}

void YStoreRangeMode(const YStoreContext& context, YRangeMode& mode, YRangeMode missing) {
    auto number = static_cast<int32_t>(context.store ? mode : missing);
    YStoreAlwaysLimited(context, "FullRange", number, 0, static_cast<int32_t>(YRangeMode::Interval));
    mode = static_cast<YRangeMode>(number);
}
