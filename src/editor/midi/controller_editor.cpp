/*
 * Builds the MIDI settings window from what the plug-in has: a page for its controllers, one for
 * its note controllers and one for stepping through presets. The controls work directly on the
 * plug-in's modulation objects, so there is nothing to apply or cancel. The window's own presets
 * store and load the controllers of that same MIDI object.
 */
#include "editor/midi/controller_editor.h"

#include "audio/adapter/effect_adapter.h"
#include "audio/modulation/midi/preset_steps.h"
#include "audio/modulation/modulation.h"
#include "ui/controls/containers/container_with_tab_set.h"

namespace {

constexpr YString kHelp =
    "<name>MIDI settings window</name> lets you configure, how the plugin reacts to various MIDI messages. You can use "
    "MIDI controllers, MIDI notes and you can also configure a controller to switch between presets, which is "
    "especially useful for realtime performances.";

constexpr YControlText kPresetSteps = {
    "PresetSwitchTrigger", "Preset switch trigger",
    "<name>Preset switch trigger panel</name> lets you select a MIDI controller, which will switch presets. It "
    "provides the same action as clicking the arrows next to the main preset button. When the controller value gets "
    "below 33%, previous preset is loaded. When the controller value gets above 66%, next preset is loaded. So "
    "a foot switch loads the next preset when you press it, and goes back when you release it. One that plays a note, "
    "with <value>Velocity (on)</value> as <control>Controller</control>, only loads the next preset."};

// One callback serves both directions, and the store flag tells which. It holds midi by reference,
// so the plug-in must outlive the window.
YPresetOwner MakePresetOwner(YMIDIControl& midi) {
    return YPresetOwner::Storing([&midi](const YStoreContext& preset) {
        if (preset.store) {
            midi.StoreControllers(preset);
        } else {
            midi.LoadPreset(*preset.item);
        }
    });
}

}  // namespace

// The presets are named after the plug-in's own: "Delay" would give "DelayControllers". The
// clipboard name lacks that prefix.
YControllerEditor::YControllerEditor(YControl& owner, YAudioEffectPluginToAudioPluginAdapter& plugin)
    : YModelWindow(owner, "MIDI_Settings", YTranslate("MIDI settings"), kHelp),
      presets_(*this, plugin.Presets().Name() + "Controllers", MakePresetOwner(plugin.Modulation().MIDI())),
      pages_(Add<YContainerWithTabSet>("ControllerTypes")) {
    minimal_client_size.width = 600;
    presets_.Manager().clipboard_name = "Controllers";  // the same in all editions
    presets_.AddPresetButtons();
    presets_.AddClipboardButtons();
    SetClientControl(&pages_);

    YMIDIControl& midi = plugin.Modulation().MIDI();
    YContainer& parent = pages_.GetContainer();
    // Added first, so that this page has tab 0, on which SelectController relies. Without
    // controllers there is no page and controllers_ stays null.
    if (!midi.controllers.empty()) {
        controllers_ =
            &parent.Add<YControllerPage<YMIDIController>>(plugin, midi, midi.controllers, midi.ControllersEnabled);
        pages_.AddPage(controllers_->GetCaptionText(), controllers_);
    }
    if (!midi.note_controllers.empty()) {
        auto& notes = parent.Add<YControllerPage<YNoteController>>(plugin, midi, midi.note_controllers,
                                                                   midi.NoteControllersEnabled);
        pages_.AddPage(notes.GetCaptionText(), &notes);
    }
    if (YPresetSteps* steps = plugin.Modulation().PresetSteps()) AddPresetStepPage(midi, *steps);
    // Covers the preset step page only; the other pages have controls of their own and report
    // their edits themselves.
    controls_.OnEdit.AddHandler(*this, [&plugin] { plugin.ReportValuesChanged(); });
}

void YControllerEditor::AddPresetStepPage(YMIDIControl& midi, YPresetSteps& steps) {
    YPanel& page = YMakePanel(pages_.GetContainer(), kPresetSteps);
    pages_.AddPage(page.GetCaptionText(), &page);
    controls_.AddEnableSwitch(page, controls_.Variable(steps.Enabled), &page,
                              "<name><img icon=enable> button</name> enables or disables switching presets by MIDI.");
    page.AddLayout<YLayoutTop>().Add(page.Add<YMIDISourcePanel>(YMIDISourcePanel::Kind::Controller, midi,
                                                                controls_.Variable(steps.Channel),
                                                                controls_.Variable(steps.Controller)));
}

// Without a controller page the call does nothing. The index isn't checked here and must be that
// of an existing controller.
void YControllerEditor::SelectController(int32_t index, bool learn) {
    if (!controllers_) return;
    pages_.GetTabSet().SetSelectionVariable(0);
    controllers_->Select(index, learn);
}
