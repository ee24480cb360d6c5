#pragma once

#include "editor/hosting/editor_content.h"
#include "gui/control.h"

class YAudioEffectPluginToAudioPluginAdapter;
class YPluginParameters;

// The editor of an adapted effect: the window's caption with its buttons, and the generated panel of parameters. It
// keeps the window's size in the project.
class YAdapterEditor : public YEditorContent, public YEventTarget {
public:
    YAdapterEditor(YAudioEffectPluginToAudioPluginAdapter& adapter, YControl& window);
    ~YAdapterEditor() override;

    YEditorSize ChooseSize(YEditorSize users_default) override;
    void ProcessUpdate() override;
    void OnOpenChanged(bool open) override;
    void OnStateLoaded() override;
    void OnEditorLayoutRecalculated() override { RememberEditorSize(); }

private:
    YControl& CreateEditorFrame();  // answers what the rest is built in
    void CreateMainPluginParameters(YControl& container);
    void RememberEditorSize();

    YAudioEffectPluginToAudioPluginAdapter& adapter_;
    YControl& window_;
    YWeak<YPluginParameters> parameters_;

    bool bypassed_;  // as its button shows it
    bool open_ = false;
    YEditorSize remembered_size_;  // while the window keeps it, the project's may be one that has just been loaded
};
