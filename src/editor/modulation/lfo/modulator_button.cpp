#include "editor/modulation/lfo/modulator_button.h"

#include "audio/modulation/lfo/modulators.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/menus/command_menu.h"

YModulatorButton::YModulatorButton(YControl* parent, YLFO& lfo, int32_t index)
    : YStripButton(parent, "lfo" + YString::FromInt(index), index, {"F_ModulatorButton", "F_ModulatorSmartLearn"},
                   lfo.targets) {
    AddLayout<YLayoutLeft>();
    YCheckBox& enable = controls_.AddCheckBox(
        *this, {"enable" + YString::FromInt(index), {}},
        controls_.Variable([&lfo] { return lfo.IsEnabled(); }, [&lfo](double on) { lfo.SetEnabled(on != 0); }));
    enable.flags.use_parent_help = true;
    enable.flags.enable_save_state = false;

    const auto refresh = [this, index] {
        ShowCaption("Mod " + YString::FromInt(index + 1));
        controls_.Refresh();
    };
    lfo.OnEditorUpdate.AddHandler(*this, refresh);
    refresh();
}

YModulatorsMenuButton::YModulatorsMenuButton(YControl* parent, YModulators& modulators)
    : YButton(parent, "LFOMenu", YStdIcon::Menu),
      modulators_(modulators),
      presets_(*this, "YModulators", YPresetOwner::Of(modulators)) {
    SetHelp(YTranslate("<name><img icon=process> button</name> displays additional menu containing features for "
                       "modulator presets and randomization."));
    OnButtonClick.AddHandler<&YModulatorsMenuButton::ShowMenu>(*this);
}

void YModulatorsMenuButton::ShowMenu() {
    auto& menu = menu_.Open<YCommandMenu>(*this, YString("ModulatorMenu"));
    const auto add = [&menu](const YString& text, const YString& help, YStdIcon icon, std::function<void()> command) {
        menu.AddCommand(YTranslate(text), YTranslate(help), icon, std::move(command));
    };
    const bool enabled = modulators_.IsEnabled();
    add("Enable modulators", "Enables or disables the modulators.", YCommandMenu::CheckIcon(enabled),
        [this, enabled] { modulators_.SetEnabled(!enabled); });
    add("Randomize", "Generates random settings for the modulators using full randomization.", YStdIcon::Randomize,
        [this] { modulators_.RandomizeModulators(); });
    add("Randomize (only enabled)", "Generates random settings, but only for enabled modulators.", YStdIcon::Randomize,
        [this] { modulators_.RandomizeEnabled(); });
    add("Presets", "Shows modulator presets.", YStdIcon::Presets, [this] { presets_.ShowPresetWindow(); });
    menu.ShowModeless(this);
}
