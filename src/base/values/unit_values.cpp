#include "base/values/unit_values.h"

#include <algorithm>
#include <bit>

#include "base/core/text/case_folding.h"
#include "base/core/text/value_texts.h"

void YValueStepDouble::LoadDefinition(YXMLItem& item) {
    if (item.HasAttribute("step")) {  // first, because the value lies on its grid
        if (const double number = item.GetCachedAttribute().ToDouble(); number > 0) step = number;
    }
    YValueNumber::LoadDefinition(item);
}

double YValueStepDouble::Limit(double value) const {
    return YValueNumber::Limit(std::floor(value * (1 / step) + 0.5) * step);  // 1 / 0.01 is exactly 100
}

YString YValue2Pow::Format(int64_t exponent) const {
    return YValueNumber::Format(int64_t{1} << std::clamp<int64_t>(exponent, 0, 62));
}

bool YValue2Pow::FromText(const YString& text) {
    const int64_t number = std::max<int64_t>(text.ToInteger(), 1);
    return SetValue(std::bit_width(static_cast<uint64_t>(number)) - 1);
}

bool YValueWithNames::FromText(const YString& text) {
    for (int64_t value = minimum; value <= maximum; ++value) {
        if (YCompareNoCase(Format(value), text) == 0) return SetValue(value);
    }
    return YValueNumber::FromText(text);
}

YString YValueMIDINote::Format(int64_t note) const {
    return YFormatNoteName(440 * std::exp2((static_cast<double>(note) - 69) / 12));
}
