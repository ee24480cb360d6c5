#pragma once

#include "adapter/effect_adapter.h"

// What all products of the maker share beyond the effect: eight slots of settings (A to H) and the way of processing,
// with their place in the project.
class YKorvaneAudioEffectPlugin final : public YAudioEffectPluginToAudioPluginAdapter {
public:
    static constexpr int32_t kSlots = 8;

    // `effect` is the interface function of the edition of that name.
    YKorvaneAudioEffectPlugin(YEffectInterface effect, const YString& edition);
    ~YKorvaneAudioEffectPlugin() override { StopEvents(); }

private:
    void Store(const YStoreContext& context) override;

    int32_t current_slot_ = 0;  // its settings are the live ones
    std::array<YXMLItem, kSlots> slots_;
};
