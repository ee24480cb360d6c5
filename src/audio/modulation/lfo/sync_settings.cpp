#include "audio/modulation/lfo/sync_settings.h"

#include <cmath>

#include "base/streams/xml/store_limited.h"

namespace {

constexpr int32_t kOneBar = 7;  // its index among the lengths; projects count from there

}  // namespace

YSyncSettings::YSyncSettings() {
    length.SetEnum("Length", "", "",
                   {"128", "64", "32", "16", "8", "4", "2", "1", "1 / 2", "1 / 4", "1 / 8", "1 / 16", "1 / 32",
                    "1 / 64", "1 / 128"},
                   kOneBar);
    type.SetEnum("Type", "", "", {"Straight", "Triplets", "Dotted", "Tuplets"}, 0);
    phase.SetFloat("Phase", "", "", 0, 1, 0.25, "", &kYDegreesText);
}

double YSyncSettings::CyclesPerBar() const {
    constexpr double kStretches[] = {1, 2.0 / 3, 1.5, 0.8};  // by type
    return std::exp2(length.value - kOneBar) / kStretches[static_cast<int32_t>(type.value)];
}

void YSyncSettings::StoreSettings(const YStoreContext& context) {
    int32_t halvings = context.store ? static_cast<int32_t>(length.value) - kOneBar : 0;
    auto type_index = static_cast<int32_t>(type.value);
    double phase_value = phase.value;
    YStoreFlag(context, "Enabled", enabled, false);
    YStoreAlways(context, "Length", halvings);
    YStoreInteger(context, "Type", type_index, 0);
    YStoreNumber(context, "Phase", phase_value, phase.default_value);
    if (context.store) return;
    length.value = length.ClampValue(double{kOneBar} + halvings);
    type.value = type.ClampValue(type_index);
    phase.value = phase.ClampValue(phase_value);
}
