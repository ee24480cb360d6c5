#include "audio/modulation/multi/multi_parameter_target.h"

#include <algorithm>
#include <cmath>

#include "audio/plugin/audio_plugin.h"
#include "base/streams/xml/store_values.h"

void YMultiParameterTarget::StoreSettings(const YStoreContext& context, YAudioPlugin& plugin, YMultiParameterMode mode,
                                          int32_t bank_count) {
    YLFOTarget::StoreSettings(context, plugin);
    YStoreFlag(context, "Interpolate", Interpolate, true);
    const bool needs_banks = mode == YMultiParameterMode::Banks;
    const auto size = bank_count * static_cast<int32_t>(sizeof(float));
    if (context.store) {
        if (needs_banks || HasBanks()) context.item->SetBinaryData(Banks.data(), size, false);
        return;
    }
    auto loaded = Banks;
    const auto missing = needs_banks ? YXMLItem::Missing::Throw : YXMLItem::Missing::Keep;
    if (context.item->GetBinaryData(loaded.data(), size, false, missing) < size) return;
    for (float& value : loaded) value = std::max(0.0f, std::min(value, 1.0f));  // in this order NaN becomes 0
    Banks = loaded;
}

void YMultiParameterTarget::SetParameter(int32_t index, YAudioPlugin& plugin) {
    YLFOTarget::SetParameter(index, plugin);
    FillNewBanks(plugin);
}

bool YMultiParameterTarget::HasBanks() const {
    return std::ranges::any_of(Banks, [this](float value) { return value != Banks[0]; });
}

void YMultiParameterTarget::FillNewBanks(YAudioPlugin& plugin) {
    if (!HasBanks() && ParameterIndex >= 0) Banks.fill(static_cast<float>(plugin.GetParameter(ParameterIndex)));
}

double YMultiParameterTarget::ReadBanks(double position, int32_t bank_count) const {
    const double index = position * (bank_count - 1);
    if (!Interpolate) return Banks[static_cast<size_t>(index + 0.5)];
    const auto bank = static_cast<int32_t>(index);
    return std::lerp(double{Banks[bank]}, double{Banks[bank + 1]}, index - bank);
}

void YMultiParameterTarget::MoveBankValue(int32_t from, int32_t to) {
    from = std::clamp(from, 0, kMaxBanks);
    to = std::clamp(to, 0, kMaxBanks);
    for (; from < to; ++from) std::swap(Banks[from], Banks[from + 1]);
    for (; from > to; --from) std::swap(Banks[from], Banks[from - 1]);
}
