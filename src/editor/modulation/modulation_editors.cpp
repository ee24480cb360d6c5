#include "editor/modulation/modulation_editors.h"

#include "audio/adapter/effect_adapter.h"
#include "audio/modulation/lfo/modulators.h"
#include "audio/modulation/modulation.h"
#include "editor/midi/controller_editor.h"
#include "editor/modulation/arp/arp_editor.h"
#include "editor/modulation/lfo/lfo_editor.h"
#include "editor/modulation/lfo/modulator_button.h"
#include "editor/modulation/multi/multi_parameter_button.h"
#include "editor/modulation/multi/multi_parameter_editor.h"
#include "ui/controls/menus/command_menu.h"
#include "ui/gui/markup/stml.h"

constexpr int32_t kButtonsPerRow = 2;

YModulationEditors::YModulationEditors(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& home)
    : plugin_(plugin),
      home_(home),
      known_loads_(plugin.LoadCount()),
      multi_parameter_windows_(plugin.Modulation().MultiParameters().size()) {
    if (YModulators* modulators = plugin.Modulation().Modulators()) modulator_windows_.resize(modulators->list.size());
    if (YArp* arp = plugin.Modulation().Arp()) arp_presets_ = YMakeArpPresets(*arp);
}

YModulationEditors::~YModulationEditors() = default;

// --- the strips ---

void YModulationEditors::FillMultiParameters(YControl& container) {
    YLayout& cells =
        container.LastLayout() ? *container.LastLayout() : container.AddLayout<YLayoutGrid>(kButtonsPerRow);
    int32_t index = 0;
    for (YMultiParameter& multi : plugin_.Modulation().MultiParameters()) {
        auto& button = cells.Add(container.Add<YMultiParameterButton>(multi, index));
        button.OnButtonClick.AddHandler(*this, [this, index] { OpenMultiParameterEditor(index); });
        button.OnLearn.AddHandler(*this, [this, index] { multi_parameter_windows_[index].Close(); });
        button.OnMenu.AddHandler(*this, [this, index](const YOnItemParams<YCommandMenu*>& menu) {
            AddMultiParameterCommands(*menu.item, index);
        });
        ++index;
    }
}

void YModulationEditors::AddMultiParameterCommands(YCommandMenu& menu, int32_t index) {
    YModulation& modulation = plugin_.Modulation();
    if (!modulation.MIDI().controllers.empty()) {
        menu.AddCommand(YTranslate("Attach MIDI controller"),
                        YTranslate("Opens MIDI settings, selects a free parameter and activates MIDI learn.<p>Click "
                                   "this and then move the MIDI controller you want to assign."),
                        YStdIcon::Midi, [this, index] { AttachController(index); });
    }
    menu.AddSeparator();
    int32_t new_index = 0;
    for (const YMultiParameter& other : modulation.MultiParameters()) {
        YString text = YTranslate("Reorder -> Multiparameter ") + YString::FromInt(new_index + 1);
        if (const YString name = other.GetOptions().Name; !name.IsEmpty()) text += " ( " + name + " )";
        YMenuItem& item = menu.AddCommand(
            YEscapeMarkup(text), YTranslate("Moves the settings of this one to that place."), YStdIcon::Rotate,
            [&modulation, index, new_index] { modulation.MoveMultiParameter(index, new_index); });
        item.features.enabled = new_index != index;
        ++new_index;
    }
}

void YModulationEditors::AttachController(int32_t index) {
    YModulation& modulation = plugin_.Modulation();
    const YString& name = modulation.MultiParameters()[index].ValueInfo.name;
    OpenControllerEditor(modulation.MIDI().AssignControllerToParameter(name), true);
}

void YModulationEditors::FillModulators(YControl& container) {
    YModulators* modulators = plugin_.Modulation().Modulators();
    if (!modulators) return;
    container.AddLayout<YLayoutRight>().Add(container.Add<YModulatorsMenuButton>(*modulators));
    auto& cells = container.AddLayout<YLayoutGrid>(kButtonsPerRow);
    int32_t index = 0;
    for (YLFO& lfo : modulators->list) {
        auto& button = cells.Add(container.Add<YModulatorButton>(lfo, index));
        button.OnButtonClick.AddHandler(*this, [this, index] { OpenModulatorEditor(index); });
        ++index;
    }
    if (YArp* arp = plugin_.Modulation().Arp()) {
        auto& button = container.AddLayout<YLayoutTop>().Add(container.Add<YArpButton>(*arp, *arp_presets_));
        button.OnButtonClick.AddHandler(*this, [this] { OpenArpEditor(); });
    }
}

// --- the windows ---

YControl* YModulationEditors::OpenMultiParameterEditor(int32_t index) {
    if (index < 0 || index >= std::ssize(multi_parameter_windows_)) return nullptr;
    if (plugin_.Modulation().MultiParameters()[index].targets.FinishLearn()) return nullptr;
    return &multi_parameter_windows_[index].Open(home_, plugin_, index, [this] { known_loads_ = plugin_.LoadCount(); });
}

YControl* YModulationEditors::OpenModulatorEditor(int32_t index) {
    if (index < 0 || index >= std::ssize(modulator_windows_)) return nullptr;
    YLFO& lfo = plugin_.Modulation().Modulators()->list[index];
    return lfo.targets.FinishLearn() ? nullptr : &modulator_windows_[index].Open(home_, plugin_, lfo, index);
}

YControl* YModulationEditors::OpenArpEditor() {
    YArp* arp = plugin_.Modulation().Arp();
    return arp ? &arp_window_.Open(home_, *arp, *arp_presets_) : nullptr;
}

YControl* YModulationEditors::OpenControllerEditor(int32_t index, bool learn) {
    YControllerEditor& window = controller_window_.Open(home_, plugin_);
    if (index >= 0) window.SelectController(index, learn);
    return &window;
}

void YModulationEditors::Update() {
    const uint32_t loads = plugin_.LoadCount();
    if (std::exchange(known_loads_, loads) != loads) CloseWindows();
}

void YModulationEditors::CloseWindows() {
    for (auto& window : multi_parameter_windows_) window.Close();
    for (auto& window : modulator_windows_) window.Close();
    controller_window_.Close();
    arp_window_.Close();
}
