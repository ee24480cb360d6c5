#pragma once

#include <memory>

#include "base/core/weak.h"
#include "base/presets/preset_manager.h"
#include "ui/dialogs/presets/preset_preview.h"

class YCaptionButton;
class YPresetWindow;

// All that the user sees of one owner's presets: the buttons in its editor's caption, the menu and the window. It is a
// member of that editor, and the window goes with it. GUI thread only.
//
//     YPresetControls presets_{*this, "YADSR", {.store = ..., .load = ..., .current = &adsr_.preset}};
//     ...
//     presets_.AddAllButtons();
//     presets_.Manager().OnPresetLoaded.AddHandler<&YADSREditor::Refresh>(*this);
class YPresetControls : public YEventTarget, public YWeakTarget {
public:
    // The buttons go into the caption of `editor`, and dialogs open over it.
    YPresetControls(YControl& editor, YString name, YPresetOwner owner, YPresetPreview preview = {});
    // For a manager that also works without an editor, and outlives this one.
    YPresetControls(YControl& editor, YPresetManager& manager, YPresetPreview preview = {});
    ~YPresetControls() override;

    YPresetManager& Manager() const { return manager_; }

    // The buttons stand in the order of these calls.
    YCaptionButton& AddRandomButton();  // breeds new settings
    // Presets, previous, next and a random preset; the answer is the first. It shows the current preset's name in at
    // least this width. With 0 it starts as "Presets", and with 0 or less it is as wide as what it shows.
    static constexpr int32_t kNameWidth = 160;
    YCaptionButton& AddPresetButtons(int32_t width = kNameWidth);
    YCaptionButton& AddPresetMenuButtons();  // the same, but the first opens the menu in place of the window
    void AddClipboardButtons();
    void AddAllButtons();  // Random, the four, Copy and Paste

    // After the owner's record of its preset has changed without the manager, as when a project is loaded. Does nothing
    // while the name is the same, so every tick may call it.
    void ActualiseCaption();

    void ShowPresetWindow();  // a new one, modeless
    // At the pointer. Does what is chosen, but for "Edit": the answer is then true.
    bool ShowPresetsMenu(bool offer_edit = false);

private:
    YCaptionButton& AddButton(const YString& id, YContent content, std::function<void()> on_click, const YString& help);
    YCaptionButton& AddStrip(int32_t width, std::function<void()> on_click);
    void AddPreset();

    YWeak<YControl> editor_;
    std::unique_ptr<YPresetManager> own_manager_;
    YPresetManager& manager_;
    YPresetPreview preview_;
    YWeak<YCaptionButton> presets_button_;
    YString shown_name_;
    std::unique_ptr<YPresetWindow> window_;
};
