#include "core/color.h"

YColor YColor::Parse(const YString& text) {
    const auto channel = [&](int32_t place) { return static_cast<uint8_t>(text.Mid(place, 2).ToInteger(16)); };
    return {channel(4), channel(2), channel(0), text.Length() == 8 ? channel(6) : uint8_t{255}};
}

YString YColor::ToText() const {
    return YString::FromUInt(uint32_t{r} << 24 | uint32_t{g} << 16 | uint32_t{b} << 8 | a, 16, 8, u'0');
}
