#include "ui/dialogs/styles/zoom_steps.h"

#include <algorithm>
#include <cmath>

#include "base/core/text/format.h"
#include "base/streams/xml/xml_item.h"
#include "ui/controls/values/selector.h"

namespace {

constexpr int32_t kPercents[] = {80, 90, 100, 120, 140, 160, 180, 200, 250};

}  // namespace

void YAddZoomSteps(YSelector& selector) {
    for (const int32_t percents : kPercents) {
        selector.AddItem(YLineOfText(YFormat("{0}%", percents)));
    }
}

int32_t YGetSizeIndex(double zoom) {
    const int32_t* step = std::lower_bound(std::begin(kPercents), std::end(kPercents), std::round(100 * zoom));
    return step == std::end(kPercents) ? YGetSizeIndex(1) : static_cast<int32_t>(step - kPercents);
}

int32_t YReadSizeIndex(const YXMLItem& configuration, const YString& attribute) {
    return YGetSizeIndex(configuration.GetAttributeWithDefault(attribute, "1").ToDouble());
}

void YWriteSizeIndex(YXMLItem& configuration, const YString& attribute, int32_t index) {
    configuration.SetAttributeDouble(attribute, kPercents[index] * 0.01);
}
