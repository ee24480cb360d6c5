#include "editor/modulation/multi/multi_parameter_editor.h"

#include "audio/adapter/effect_adapter.h"
#include "audio/modulation/modulation.h"
#include "base/streams/files/documentation.h"
#include "base/values/choice.h"
#include "editor/panels/builders.h"
#include "ui/controls/containers/tab_set.h"
#include "ui/controls/prompts/edit_text_dialog.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/gui/documentation/documentation_context.h"

namespace {

// clang-format off
constexpr YControlText
    kBehaviour = {"Behaviour", "Behaviour",
                  "<name>Behaviour panel</name> defines how the multiparameter moves its parameters."},
    kSpeed = {"Speed", "Speed",
              "<name>Speed</name> defines how long the parameters take to follow the multiparameter from its minimum "
              "to its maximum. With zero they follow at once."},
    kSwitchTime = {"SwitchTime", "Switch time",
                   "<name>Switch time</name> defines how long the parameters take to get from the minimum to the "
                   "maximum. It is used only in <value>Switch</value> and <value>Trigger</value> modes."},
    kValueMode = {"ValueMode", "Value mode",
                  "<name>Value mode</name> defines the units shown on the multiparameter: percents, or those of the "
                  "first parameter in the list."},
    kSetDefault = {"SetDefault", "Set current value as default",
                   "<name>Set current value as default</name> stores the multiparameter's value as the one to which a "
                   "right click on it returns."},
    kInformation = {"Info", "Information",
                    "<name>Information panel</name> gives the multiparameter a name. All else in it is for plug-ins "
                    "that show their multiparameters on an easy screen; this one has none."},
    kName = {"Name", "Name",
             "<name>Name</name> is shown on the multiparameter's button."},
    kGroup = {"Group", "Group",
              "<name>Group</name> puts all multiparameters of the same group into one panel, in plug-ins with an easy "
              "screen."},
    kBig = {"GUI.Size", "Big control",
            "<name>Big control</name> gives the multiparameter a big knob or button, in plug-ins with an easy screen."},
    kSameRow = {"GUI.SameRow", "Same row",
                "<name>Same row</name> places the multiparameter next to the previous one, in plug-ins with an easy "
                "screen."},
    kEditInformation = {"Info", "Edit information about the multiparameter",
                        "<name>Edit information</name> lets you write the help text that the multiparameter has in "
                        "plug-ins with an easy screen."},
    kParameters = {"MultiParamParameters", "Parameters",
                   "<name>Parameters panel</name> configures how the multiparameter assigns values to the target "
                   "parameters."};
// clang-format on

}  // namespace

YMultiParameterEditor::YMultiParameterEditor(YControl& owner, YAudioEffectPluginToAudioPluginAdapter& plugin,
                                             int32_t index, std::function<void()> after_own_load)
    : YModelWindow(owner, "MultiParameter_Settings_" + YString::FromInt(index + 1),
                   YTranslate("Multiparameter ") + YString::FromInt(index + 1), "F_MultiParameter"),
      plugin_(plugin),
      multi_(plugin.Modulation().MultiParameters()[index]),
      options_(multi_.GetOptions()),
      presets_(*this, plugin.Presets().Name() + "MultiParameter", multi_.MakePresetOwner()) {
    minimal_client_size.width = 700;
    presets_.Manager().clipboard_name = "MultiParameter";  // the same in all editions
    presets_.AddPresetButtons();
    presets_.AddClipboardButtons();

    // Side by side, they leave a small screen's height to the banks.
    YContainer& global = AddLayout<YLayoutTop>().Add(Add<YContainer>("global"));
    global.AddLayout<YLayoutHorizontal>();
    AddBehaviour(global);
    AddInformation(global);
    YAddGap(*this);

    using TargetPanel = YBankPanel::TargetPanel;
    targets_ = &Add<TargetPanel>(TargetPanel::Kind{kParameters, YSide::Left, "MultiParameter_TransformationShape"},
                                 plugin, multi_.targets);
    SetClientControl(targets_);
    YControl& pages = targets_->Pages();
    banks_ = &pages.LastLayout()->Add(pages.Add<YBankPanel>(*targets_, plugin, multi_, Option(&Options::BankCount)));
    banks_->after_own_load = std::move(after_own_load);

    controls_.OnEdit.AddHandler(*this, [this] { plugin_.ReportValuesChanged(); });  // most are no parameters
    presets_.Manager().OnCurrentPresetEdited.AddHandler(*this, [this] { plugin_.ReportValuesChanged(); });
    multi_.OnEditorUpdate.AddHandler<&YMultiParameterEditor::Refresh>(*this);
    Refresh();
}

template <typename Field>
YModelVariable* YMultiParameterEditor::Option(Field field) {
    return controls_.Variable(options_, multi_, &YMultiParameter::GetOptions, &YMultiParameter::SetOptions, field);
}

void YMultiParameterEditor::Change(const std::function<void(Options&)>& change) {
    options_ = multi_.GetOptions();
    change(options_);
    multi_.SetOptions(options_);
    plugin_.ReportValuesChanged();
}

void YMultiParameterEditor::AddBehaviour(YControl& parent) {
    YPanel& panel = parent.LastLayout()->Add(YMakePanel(parent, kBehaviour));
    YTabSet& modes = controls_.Follow(panel.AddLayout<YLayoutTop>().Add(panel.Add<YTabSet>("Mode")));
    modes.font = YStdFont::Large1;
    modes.SetHelp(YLoadDocumentation("F_MultiParameterMode"));
    for (const YString& name : kYMultiParameterModeNames.Names()) modes.AddItem(YTranslate(name));
    modes.SetSelectionVariable(Option(&Options::Mode));

    auto& grid = panel.AddLayout<YLayoutGrid>(4);
    speed_ = &controls_.AddParameter(panel, kSpeed, multi_.SpeedInfo);
    switch_time_ = &controls_.AddParameter(panel, kSwitchTime, multi_.SwitchTimeInfo);
    auto units = std::make_unique<YValueEnum>(Option(&Options::ValueMode), kYMultiParameterValueModeNames);
    grid.SetSpan(controls_.AddSwitcher(panel, kValueMode, std::move(units)), 3);
    panel.AddLayout<YLayoutBottom>();
    YAddCommandButton(panel, kSetDefault, {},
                      [this] { Change([this](Options& options) { options.DefaultValue = multi_.GetValue(); }); });
}

void YMultiParameterEditor::AddInformation(YControl& parent) {
    YPanel& panel = parent.LastLayout()->Add(YMakePanel(parent, kInformation));
    AddEdit(panel, kName, &Options::Name);
    AddEdit(panel, kGroup, &Options::Group);
    panel.AddLayout<YLayoutTop>();
    controls_.AddCheckBox(panel, kBig, Option(&Options::GUISize));
    controls_.AddCheckBox(panel, kSameRow, Option(&Options::GUISameRow));
    panel.AddLayout<YLayoutBottom>();
    YAddCommandButton(panel, kEditInformation, {}, [this] { EditInformation(); });
}

void YMultiParameterEditor::AddEdit(YControl& panel, const YControlText& text, YString Options::*field) {
    YEdit& edit = panel.Add<YEdit>(text.id, options_.*field);
    edit.SetHelp(text.Help());
    AddWithLabel(panel, YLineOfText(YTranslate(text.label)), edit);
    edit.OnNotify.AddHandler(
        *this, [this, &edit, field] { Change([&](Options& options) { options.*field = edit.GetText(); }); });
    edits_.emplace_back(&edit, field);
}

void YMultiParameterEditor::EditInformation() {
    information_.Cancel();
    information_.Hold(YEditTextDialog::EditTextModeless(
        YTranslate("Specify multiparameter information"), options_.Information, *this,
        [this](const YString& text) { Change([&](Options& options) { options.Information = text; }); }, this));
}

// What is being typed stays, unless the model's text has changed.
void YMultiParameterEditor::Refresh() {
    const Options before = std::exchange(options_, multi_.GetOptions());
    for (const auto& [edit, field] : edits_) {
        if (options_.*field != before.*field) edit->SetText(options_.*field);
    }
    presets_.ActualiseCaption();
    ShowOptions();
}

void YMultiParameterEditor::ShowOptions() {
    speed_->SetEnabled(!options_.IsSwitch());
    switch_time_->SetEnabled(options_.IsSwitch());
    YControl& page = options_.Mode == YMultiParameterMode::Banks ? *banks_ : targets_->RangePage();
    if (!IsActualised() || !page.HasVisibleFlag()) targets_->Pages().LastLayout()->ShowOnly(&page, IsActualised());
    targets_->Refresh();  // and with them the banks
    controls_.Refresh();
}

void YMultiParameterEditor::PrepareForDocumentation() {
    YControl::PrepareForDocumentation();
    options_.Mode = YMultiParameterMode::Normal;
    ShowOptions();
}

void YMultiParameterEditor::GenerateDocCallback(YDocumentationContext& context) {
    options_.Mode = YMultiParameterMode::Banks;
    options_.BankCount = Options().BankCount;
    ShowOptions();
    context.DocumentAsSubWindow(*banks_);
    Refresh();
}
