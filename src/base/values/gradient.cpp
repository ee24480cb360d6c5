#include "base/values/gradient.h"

#include <algorithm>

#include "base/streams/xml/store_values.h"

// The last fifth of the scale has the last colour throughout, and every colour comes out a shade darker than chosen.
// Both stay: the colours in saved settings were picked by how the result looks.
YColor YValueToColor::GetColor(double position) const {
    const float scaled = std::max(0.0f, std::min(static_cast<float>(position * 5), 4.0f));  // NaN becomes 0
    const int segment = std::min(static_cast<int>(scaled), 3);
    const int weight = static_cast<int>((scaled - static_cast<float>(segment)) * 255);
    const YColor& low = colors[segment];
    const YColor& high = colors[segment + 1];
    const auto blend = [weight](int from, int to) {
        return static_cast<uint8_t>((from * (255 - weight) + to * weight) >> 8);
    };
    return {blend(low.b, high.b), blend(low.g, high.g), blend(low.r, high.r), blend(low.a, high.a)};
}

void YValueToColor::StoreSettings(const YStoreContext& context) {
    for (size_t i = 0; i < colors.size(); ++i) {
        YStoreColor(context, "Color" + YString::FromInt(static_cast<int64_t>(i)), colors[i]);
    }
}
