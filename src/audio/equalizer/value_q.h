#pragma once

#include "audio/equalizer/band.h"
#include "base/values/number.h"

// A band's width for the controls: dragged along its scale from 0 to 1, shown and typed as the filter's Q.
class YValueQ final : public YValueNumber<double> {
public:
    YValueQ(YValueBinding<double> q, const YBandQScale& scale) : YValueNumber(q, 0, 1), scale_(scale) {
        default_value = scale.Default();
    }

private:
    YString Format(double q) const override;
    bool FromText(const YString& text) override { return SetValue(scale_.FromFilterQ(text.ToDouble())); }

    YBandQScale scale_;
};
