#include "formats/shell/create_plugin.h"
#include "formats/shell/korvane_plugin.h"
#include "product/veltrim_effect.h"

std::unique_ptr<YAudioPlugin> CreatePluginObject() {
    return std::make_unique<YKorvaneAudioEffectPlugin>(VeltrimAudioEffectPluginInterface,
                                                       YString::Widen(kYProductName));
}

const char* const kYProductName = kLinearPhaseEdition ? "VeltrimLinearPhase" : "Veltrim";
const uint32_t kYProductCode = kLinearPhaseEdition ? YFourCharacters("VT~2") : YFourCharacters("VTz~");
