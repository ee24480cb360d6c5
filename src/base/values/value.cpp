#include "base/values/value.h"

#include <algorithm>
#include <cmath>

bool YValue::SetValueText(const YString& text) {
    if (!text_hook_.read) return FromText(text);
    if (!text.IsEmpty()) text_hook_.read(text);
    Validate();
    return true;
}

int YValue::GetItemIndex() const {
    const int count = GetItemCount();
    return count < 2 ? 0 : static_cast<int>(std::floor(GetNormalized() * (count - 1) + 0.5));
}

double YValue::GetItemPosition(int index) const {
    const int count = GetItemCount();
    return count < 2 ? 0 : static_cast<double>(index) / (count - 1);
}

void YValue::LoadDefinition(YXMLItem& item) {
    if (item.HasAttribute("id")) SetName(item.GetCachedAttribute());
}

YValueContent YValue::ToContent(YString text) {
    constexpr uint8_t kCentredLine = 24;
    return {.text = std::move(text), .text_flags = kCentredLine};
}

double YValue::LimitPosition(double position) { return std::max(0.0, std::min(position, 1.0)); }

bool YValue::StepAlongScale(int steps) { return SetNormalized(GetNormalized() + steps * 0.001); }
