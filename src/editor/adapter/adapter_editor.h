#pragma once

#include <optional>

#include "editor/adapter/editor_options.h"
#include "editor/hosting/editor_content.h"
#include "editor/modulation/modulation_editors.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/gui/control/control.h"

class YAdapterMeters;
class YAudioEffectPluginToAudioPluginAdapter;
class YCollapsableContainer;
class YEasyScreen;
class YPanel;
class YPluginParameters;

// The editor of an adapted effect. Under a caption with the presets, Bypass and Panic it shows the edit screen,
//
//     | the effect's parameters | user controls                |
//     | and its own controls    | meters                       |
//     |                         | multiparameters, modulators  |
//
// or, where there are active presets, the easy screen. The project keeps the size of each, and what is folded.
class YAdapterEditor : public YEditorContent, public YEventTarget {
public:
    YAdapterEditor(YAudioEffectPluginToAudioPluginAdapter& adapter, YControl& window, YEditorOptions options = {});
    ~YAdapterEditor() override;

    void CreateEditor();  // once, in the room that the window's earlier layouts leave

    YEditorSize ChooseSize(YEditorSize users_default) override;
    void ProcessUpdate() override;
    void OnOpenChanged(bool open) override;
    void OnStateLoaded() override;
    void OnEditorLayoutRecalculated() override { RememberEditorSize(); }
    void OnEditorPrepareForDocumentation() override;
    void OnEditorGenerateDocumentation(YDocumentationContext& context) override;

protected:
    bool IsClosedByHost() const;  // by hiding it: then nobody calls OnOpenChanged
    virtual void DocumentEditorWindows(YDocumentationContext& context);

    YControl& window_;
    YModulationEditors modulation_editors_;

private:
    YControl& CreateEditorFrame();  // answers what the edit screen is built in
    YControl& CreateActivePresetsPanel();
    void CreateStandardLayout(YControl& frame);
    YControl& CreatePanels(YControl& frame);  // answers the left one
    void CreateModulationPanel(YControl& parent, YLayout& layout);
    void CreateMainPluginParameters(YControl& container);

    void ActualiseGUIAfterStore();
    void ApplyEditorMode();
    void ShowScreen(bool edit);
    YKeptEditorSize& SizeOfScreen() const;
    void RememberEditorSize();
    void ApplyEditorSize(const YKeptEditorSize& unless_known);

    YAudioEffectPluginToAudioPluginAdapter& adapter_;
    const YEditorOptions options_;
    std::optional<YPresetControls> presets_;
    std::unique_ptr<YAdapterMeters> meters_;

    // Null where the options leave them out
    YWeak<YPluginParameters> parameters_;
    YCollapsableContainer* right_panel_ = nullptr;
    YControl* meters_place_ = nullptr;
    YPanel* modulation_panel_ = nullptr;
    YControl* edit_screen_ = nullptr;
    YEasyScreen* easy_screen_ = nullptr;

    bool bypassed_;       // what the plug-in was when the editor last asked or told it
    bool bypass_button_;  // changed by a click, before the button's handler tells the plug-in
    bool open_ = false;
    bool shows_easy_screen_ = false;
    uint32_t known_loads_;
    YKeptEditorSize remembered_size_;  // only another one is written to the project, which may just have loaded its own

    std::optional<YString> plain_help_;  // the window's, while the manual has more
    bool documenting_edit_screen_ = false;
};
