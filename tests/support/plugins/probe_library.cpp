/*
 * Makes the probe with its editor for whoever loads it as a library; the product identity is set
 * before the plug-in is built.
 */
#include "audio/formats/shell/create_plugin.h"
#include "base/core/module_identity.h"
#include "editor/adapter/adapter_editor.h"
#include "editor/hosting/editor_hosting.h"
#include "editor/shell/initialize_windows.h"
#include "support/plugins/probe_effect.h"

std::unique_ptr<YAudioPlugin> CreatePluginObject() {
    static constexpr YProductIdentity kWithHelpTexts{"ModulationProbe", "DocEffects"};
    YSetProductIdentity(kWithHelpTexts);
    auto plugin = std::make_unique<ProbePlugin>();
    plugin->EditorLayout().right_panel_collapsed = false;
    // The reference is to the plug-in and not to the local pointer, so it stays valid when the
    // pointer is moved out on return.
    const auto build = [&adapter = *plugin](YControl& window) {
        auto editor = std::make_unique<YAdapterEditor>(adapter, window);
        editor->CreateEditor();
        return editor;
    };
    const YEditorHosting::Recipe recipe{[] { YInitializeWindows(false); }, build};
    plugin->SetEditorHost(std::make_unique<YEditorHosting>(*plugin, recipe));
    return plugin;
}
extern const char* const kYProductName = "ModulationProbe";
extern const uint32_t kYProductCode = YFourCharacters("ModP");
