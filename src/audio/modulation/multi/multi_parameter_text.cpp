#include <algorithm>
#include <cmath>

#include "audio/modulation/multi/multi_parameter.h"

namespace {

// The position at which a target's parameter has the wanted value, by halving; its curve may rise or fall.
std::optional<double> SolveRange(YMultiParameterTarget& target, double wanted) {
    constexpr int32_t kMaxHalvings = 64;  // a shape with a jump never comes near enough
    const auto error = [&](double position) { return target.Map(position, target) - wanted; };
    double low = 0, high = 1;
    for (int32_t i = 0; i < kMaxHalvings && std::fabs(error(low)) > 1e-10; ++i) {
        const double middle = (low + high) / 2;
        const bool sign_changes_below = error(middle) != 0 && (error(low) < 0) == (error(middle) > 0);
        if (sign_changes_below) {
            high = middle;
        } else {
            low = middle;
        }
    }
    return std::fabs(error(low)) < 1e-8 ? std::optional(low) : std::nullopt;
}

// The same between the first two neighbouring banks that enclose it.
std::optional<double> SolveBanks(const YMultiParameterTarget& target, int32_t bank_count, double wanted) {
    constexpr double kRounding = 1e-7;  // banks are floats
    for (int32_t bank = 0; bank + 1 < bank_count; ++bank) {
        const double from = target.Banks[bank], to = target.Banks[bank + 1];
        if (wanted < std::min(from, to) - kRounding || wanted > std::max(from, to) + kRounding) continue;
        return (bank + (from == to ? 0 : std::clamp((wanted - from) / (to - from), 0.0, 1.0))) / (bank_count - 1);
    }
    return std::nullopt;
}

bool HasBanks(const YMultiParameterOptions& options) { return options.Mode == YMultiParameterMode::Banks; }

bool ShowsTargetUnits(const YMultiParameterOptions& options) {
    return options.ValueMode == YMultiParameterValueMode::ByFirstParameter;
}

}  // namespace

YString YMultiParameter::GetValueText() {
    if (ShowsTargetUnits(GetOptions())) {
        const int32_t parameter = targets.CopyTarget(0)->ParameterIndex;
        if (const auto text = targets.FormatForTarget(0, plugin_.GetParameter(parameter))) return *text;
    }
    return FormatValue(GetValue());
}

YString YMultiParameter::FormatValue(double value) {
    value = ValueInfo.ClampValue(value);
    const YMultiParameterOptions options = GetOptions();
    if (ShowsTargetUnits(options)) {
        YMultiParameterTarget first = *targets.CopyTarget(0);
        const double driven = HasBanks(options) ? first.ReadBanks(value, options.BankCount) : first.Map(value, first);
        if (const auto text = targets.FormatForTarget(0, driven)) return *text;
    }
    return HasBanks(options) ? YString::FromDouble((options.BankCount - 1) * value + 1, 2)
                             : kYPercentText.format(value);
}

std::optional<double> YMultiParameter::ParseValue(const YString& text) {
    if (text.IsEmpty()) return std::nullopt;
    const YMultiParameterOptions options = GetOptions();
    if (const auto wanted = ShowsTargetUnits(options) ? targets.ParseForTarget(0, text) : std::nullopt) {
        YMultiParameterTarget first = *targets.CopyTarget(0);
        return HasBanks(options) ? SolveBanks(first, options.BankCount, *wanted) : SolveRange(first, *wanted);
    }
    return ValueInfo.ClampValue(HasBanks(options) ? (text.ToDouble() - 1) / (options.BankCount - 1)
                                                  : kYPercentText.parse(text));
}
