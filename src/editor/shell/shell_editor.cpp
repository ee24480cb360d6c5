#include "editor/shell/shell_editor.h"

#include "audio/formats/shell/korvane_plugin.h"
#include "audio/formats/shell/maker.h"
#include "audio/modulation/modulation.h"
#include "base/core/text/format.h"
#include "base/streams/files/documentation.h"
#include "editor/panels/builders.h"
#include "editor/shell/contact_menu.h"
#include "editor/shell/settings_menu.h"
#include "editor/shell/settings_window.h"
#include "editor/shell/toolbar.h"
#include "ui/gui/documentation/documentation_context.h"
#include "ui/gui/layout/layouts.h"

YShellEditor::YShellEditor(YKorvaneAudioEffectPlugin& plugin, YControl& window)
    : YAdapterEditor(plugin, window, {.meters = {.stereo_width = true}}), plugin_(plugin) {
    YLayout& right_edge = window.AddLayout<YLayoutRight>();
    CreateEditor();
    YContent title = YContent::FromSTML(
        YFormat("<p singleline=1>{0} <normal>({1})", plugin.Description().product_name, YString(kYVersionText)));
    title.Edit().alignment = YAlignment::Left;
    window.SetCaptionContent(title);
    window.SetHelp(YLoadDocumentation(plugin.kShortName));

    const YMIDIControl& midi = plugin.Modulation().MIDI();
    std::function<void()> open_midi_editor;
    if (!midi.controllers.empty() || !midi.note_controllers.empty()) {
        open_midi_editor = [this] { modulation_editors_.OpenControllerEditor(); };
    }
    toolbar_ = &right_edge.Add(window.Add<YToolbar>(plugin, std::move(open_midi_editor)));
    AddMenuButtons();
}

void YShellEditor::AddMenuButtons() {
    const auto show_settings_window = [this] {
        settings_window_.Open<YSettingsWindow>(window_, plugin_).ShowModeless();
    };
    const auto show_settings_menu = [this, show_settings_window] {
        menu_.Hold(YMakeSettingsMenu(plugin_, window_, show_settings_window)).ShowModeless(&window_);
    };
    const auto show_contact_menu = [this] {
        menu_.Hold(YMakeContactMenu(window_, plugin_.Description().product_name, plugin_.kShortName))
            .ShowModeless(&window_);
    };
    YAddCaptionButton(window_, "settings", {YTranslate("Settings"), YStdIcon::Settings},
                      YLoadDocumentation("F_PluginSettings"), show_settings_menu)
        .gap_after = true;
    YAddCaptionButton(window_, "settingsinfo", YStdIcon::Www, YLoadDocumentation("F_PluginInformation"),
                      show_contact_menu);
}

void YShellEditor::ProcessUpdate() {
    YAdapterEditor::ProcessUpdate();
    toolbar_->Update();
    if (!plugin_.IsTrial() || !IsClosedByHost()) return;
    // Or the blend plays on, while projects are saved without it.
    if (YControl* pad_or_question = window_.FindModalOwned()) pad_or_question->Close();
}

void YShellEditor::OnOpenChanged(bool open) {
    YAdapterEditor::OnOpenChanged(open);
    if (open) return;
    menu_.Cancel();
    settings_window_.Cancel();
    toolbar_->CloseWindows();
}

void YShellEditor::OnStateLoaded() {
    settings_window_.Cancel();
    YAdapterEditor::OnStateLoaded();
}

void YShellEditor::DocumentEditorWindows(YDocumentationContext& context) {
    YSettingsWindow settings(window_, plugin_);
    context.DocumentAsSubWindow(settings);
    YAdapterEditor::DocumentEditorWindows(context);
}
