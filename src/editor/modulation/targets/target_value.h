#pragma once

#include <functional>

#include "base/values/number.h"

class YHostParameters;

// A place from 0 to 1 on the scale of one of the plug-in's parameters, shown and typed in that parameter's own units.
class YTargetValue final : public YValueNumber<double> {
public:
    // `parameter` gives its index in the host's list. For -1 the texts are percents.
    YTargetValue(YValueBinding<double> variable, double usual, YHostParameters& plugin,
                 std::function<int32_t()> parameter);

    const YCharFilter& GetCharFilter() const override { return YCharFilter::ValueFilter; }

private:
    YString Format(double value) const override;
    bool FromText(const YString& text) override;

    YHostParameters& plugin_;
    std::function<int32_t()> parameter_;
};
