#pragma once

#include "editor/adapter/adapter_editor.h"
#include "ui/controls/popup.h"

class YKorvaneAudioEffectPlugin;
class YToolbar;

// The whole editor of a product of the family: the adapter's, with the toolbar at its right edge and the two menus in
// its caption.
class YShellEditor final : public YAdapterEditor {
public:
    YShellEditor(YKorvaneAudioEffectPlugin& plugin, YControl& window);

    void ProcessUpdate() override;
    void OnOpenChanged(bool open) override;
    void OnStateLoaded() override;

private:
    void AddMenuButtons();
    void DocumentEditorWindows(YDocumentationContext& context) override;

    YKorvaneAudioEffectPlugin& plugin_;
    YToolbar* toolbar_ = nullptr;
    YPopup menu_, settings_window_;
};
