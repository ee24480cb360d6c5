/*
 * Builds the plug-in object around the effect's interface, and gives the effect its editor factory
 * before the plug-in as a whole is provided with an editor. One edition flag picks both the
 * product's name and its code, so the two always match.
 */
#include "audio/formats/shell/create_plugin.h"

#include "audio/formats/shell/korvane_plugin.h"
#include "audio/product/veltrim_effect.h"
#include "editor/product/product_editor.h"
#include "editor/shell/provide_editor.h"

std::unique_ptr<YAudioPlugin> CreatePluginObject() {
    auto plugin =
        std::make_unique<YKorvaneAudioEffectPlugin>(VeltrimAudioEffectPluginInterface, YString::Widen(kYProductName));
    plugin->Effect().SetEditorFactory(YCreateProductEditor);
    YProvideEditor(*plugin);
    return plugin;
}

const char* const kYProductName = kLinearPhaseEdition ? "VeltrimLinearPhase" : "Veltrim";
const uint32_t kYProductCode = kLinearPhaseEdition ? YFourCharacters("VT~2") : YFourCharacters("VTz~");
