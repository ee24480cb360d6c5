#pragma once

#include <concepts>
#include <functional>

#include "base/core/text/case_folding.h"

// Orders of lists: order(a, b) is negative when a comes first, 0 when both are equal.

// By a text of theirs, as a user reads it: names.Sort(), presets.Sort(YByName{&Preset::name}).
template <typename Name = std::identity>
struct YByName {
    Name name{};

    template <typename Item>
    int operator()(const Item& a, const Item& b) const {
        return YCompareNoCase(std::invoke(name, a), std::invoke(name, b));
    }
};
template <typename Name>
YByName(Name) -> YByName<Name>;

// Numbers that differ by rounding alone are equal. That is no strict order, and with a NaN it is none at all.
template <std::floating_point Number>
int YCompareReal(Number a, Number b) {
    constexpr double kRounding = 1e-20;
    const double difference = a - b;
    if (difference > kRounding) return 1;
    return difference < -kRounding ? -1 : 0;
}
