/*
 * Shows controllers in a list, with one set of controls for the settings of the selected one. The
 * controls are bound to no particular controller: their variables look up Current() at each read
 * and write, so a new selection needs no more than a Refresh. Page and the two versions of
 * AddValues hold what differs between MIDI and note controllers. Parameters are written with
 * automation for the host, other fields directly, and edits are then reported to the plug-in.
 */
#include "editor/midi/controller_page.h"

#include "audio/plugin/audio_plugin.h"
#include "base/values/choice.h"
#include "base/values/unit_values.h"
#include "editor/modulation/targets/checked_row.h"
#include "editor/modulation/targets/parameter_selector.h"
#include "editor/modulation/targets/target_value.h"
#include "editor/panels/builders.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/values/labelled_controls.h"

namespace {

// Has no general definition, so a page for another type of controller fails to compile until its
// texts and source are given.
template <typename Controller>
struct Page;

// clang-format off
template <>
struct Page<YMIDIController> {
    static constexpr YControlText kText = {
        "Controllers", "Controllers", "<name>Controllers panel</name> contains settings of MIDI controllers."};
    static constexpr auto kSource = YMIDISourcePanel::Kind::Controller;
    // A pointer to the member, not to a field of one controller, so that it can be applied to
    // whichever is selected.
    static constexpr auto kNumber = &YMIDIController::Controller;
};

template <>
struct Page<YNoteController> {
    static constexpr YControlText kText = {
        "NoteControllers", "Notes",
        "<name>Notes panel</name> contains settings of MIDI note controllers, thus if you want to control parameters "
        "using MIDI keys."};
    static constexpr auto kSource = YMIDISourcePanel::Kind::Note;
    static constexpr auto kNumber = &YNoteController::Note;
};

constexpr YControlText
    kParameter = {"Parameter", "Parameter",
                  "<name>Parameter button</name> lets you choose the parameter being controlled. The set contains all "
                  "automatable parameters."},
    kValues = {"Values", "Values", "<name>Values panel</name> defines the values that the parameter is given."},
    kValue = {"Value", "Value", "F_RangeMode_Value"},
    kMaxValue = {"MaxValue", "Max value", "F_RangeMode_MaxValue"},
    kDepth = {"Depth", "Depth", "F_RangeMode_Depth"},
    kRangeMode = {"RangeMode", "Range mode", "F_RangeMode"},
    kInvert = {"Invert", "Invert",
               "<name>Invert</name> checkbox inverts the controller shape, so minimum becomes maximum etc."},
    kNoteMode = {"Mode", "Mode",
                 "<name>Mode</name> controls how the controller works. <value>Logarithmic</value> scale is useful for "
                 "oscillator frequencies, however may not be useful for general parameters. <value>On/off</value> "
                 "modes react only to single notes and can be used for triggers. <value>Switch</value> modes are "
                 "similar, but only recognize when a note is pressed. In all octaves mode it doesn't matter which "
                 "octave is used. So this is useful, when you for example want use any note C to switch something on "
                 "and off.  "},
    kNoteMinValue = {"MinValue", "Min value", "<name>Min value</name> defines minimum value for the target parameter."},
    kNoteMaxValue = {"MaxValue", "Max value", "<name>Max value</name> defines maximum value for the target parameter."};
// clang-format on

// A controller's setting is a parameter of the host's, or a field that the audio thread shares.
double Read(const YParameterInfo& info) { return info.value; }
// An unchanged value returns early, so that the host gets no automation for it.
void Write(YParameterInfo& info, double value) {
    if (info.value == value) return;
    info.value = value;
    info.parameter->SendAllAutomation();
}
template <typename T>
double Read(const YShared<T>& field) {
    return static_cast<double>(static_cast<T>(field));
}
// Converts to the field's own type: for an integer field 2.9 becomes 2. Nothing is sent to the
// host from here.
template <typename T>
void Write(YShared<T>& field, double value) {
    field = static_cast<T>(value);
}

YControl& AddKnob(YModelControls& controls, YControl& panel, const YControlText& text, YValueHandle value) {
    YControl& knob = AddValueControl(panel, YEditorMode::Knobs, YTranslate(text.label), text.id, std::move(value));
    knob.SetHelp(text.Help());
    return controls.Follow(knob);
}

}  // namespace

// Both versions must be declared before the instantiations at the end, since there is no general
// one.
template <>
void YControllerPage<YMIDIController>::AddValues(YControl& panel) {
    panel.AddLayout<YLayoutGrid>(6);
    AddPlace(panel, kValue, &YControllerBase::Value);
    // This knob and the next are remembered because Refresh enables one or the other, according to
    // the range mode.
    max_value_ = &AddPlace(panel, kMaxValue, &YControllerBase::MaxValue);
    depth_ =
        &AddKnob(controls_, panel, kDepth, std::make_unique<YValuePercents>(Variable(&YMIDIController::Range), 0, 1));
    panel.AddLayout<YLayoutGrid>(3);
    // The mode isn't written alone, because changing it may also change the value and the maximum.
    // A copy of the range makes the switch, then all three are taken from it; Write sends
    // automation just for the values that differ. Refresh follows, as another knob may now be in
    // use.
    YModelVariable* mode = controls_.Variable([this] { return Read(Current().RangeMode); },
                                              [this](double chosen) {
                                                  YTargetRange range = Current().GetRange();
                                                  range.SetMode(static_cast<YRangeMode>(chosen));
                                                  Current().RangeMode = range.RangeMode;
                                                  Write(Current().Value, range.Value);
                                                  Write(Current().MaxValue, range.MaxValue);
                                                  Refresh();
                                              });
    controls_.AddSwitcher(panel, kRangeMode, std::make_unique<YValueEnum>(mode, kYRangeModeNames));
    controls_.AddCheckBox(panel, kInvert, Variable(&YMIDIController::Invert)).layout_ratio.width = 0;
}

// Notes have no range mode, so max_value_ and depth_ stay null here.
template <>
void YControllerPage<YNoteController>::AddValues(YControl& panel) {
    controls_.AddSwitcher(panel, kNoteMode,
                          std::make_unique<YValueEnum>(Variable(&YNoteController::Mode), kYNoteControllerModeNames));
    panel.AddLayout<YLayoutGrid>(4);
    AddPlace(panel, kNoteMinValue, &YControllerBase::Value);
    AddPlace(panel, kNoteMaxValue, &YControllerBase::MaxValue);
}

// names_ gets one entry for each controller and is never resized, so their number must not change
// while the page exists.
template <typename Controller>
YControllerPage<Controller>::YControllerPage(YControl* parent, YAudioPlugin& plugin, YMIDIControl& midi,
                                             std::deque<Controller>& controllers, YShared<bool>& enabled)
    : YPanel(parent, Page<Controller>::kText.id + "Page", true),
      plugin_(plugin),
      controllers_(controllers),
      names_(controllers.size()) {
    using Page = Page<Controller>;
    SetCaption(YTranslate(Page::kText.label));
    SetHelp(Page::kText.Help());
    controls_.AddEnableSwitch(
        *this, controls_.Variable(enabled), this,
        "<name><img icon=enable> button</name> enables or disables all controllers of this page.");
    // Must come before the values: AddPlace calls Current() at once for a default, and that needs
    // list_.
    AddList();

    AddLayout<YLayoutTop>();
    parameter_ = &YAddCommandButton(*this, kParameter, {}, [this] { ChooseParameter(); });
    YAddGap(*this);
    source_ = &AddLayout<YLayoutTop>().Add(
        Add<YMIDISourcePanel>(Page::kSource, midi, Variable(&YControllerBase::Channel), Variable(Page::kNumber)));
    AddValues(YAddPanel(*this, kValues, YCaptionType::Small));

    controls_.OnEdit.AddHandler(*this, [this] { plugin_.ReportValuesChanged(); });  // most are no parameters
    // Brings in changes that were made outside this page.
    midi.OnEditorUpdate.AddHandler<&YControllerPage::Refresh>(*this);
    // Fills the names, which are empty until now, so it has to follow everything that it touches:
    // the list, the button, the source and the knobs.
    Refresh();
}

template <typename Controller>
void YControllerPage<Controller>::AddList() {
    YListBox& list = AddLayout<YLayoutLeft>().Add(Add<YListBox>(Page<Controller>::kText.id));
    list_ = &list;
    list.item_checks = true;
    list.min_visible_rows = 12;
    list.minimal_client_size.width = 290;
    list.flags.enable_save_state = false;
    list.SetHelp(YTranslate("<name>Controller list</name> shows each controller by the parameter that it moves. Check "
                            "one to switch it on."));
    for (size_t i = 0; i < controllers_.size(); ++i) {
        YParameterInfo& enabled = controllers_[i].Enabled;
        // The text is looked up by index whenever it is needed, so a new name needs only a
        // repaint. The check box belongs to its own row's controller, selected or not; its
        // reference stays valid because a deque doesn't move its elements while none are inserted
        // or removed.
        list.AddItem(std::make_unique<YCheckedRow>([this, i] { return names_[i]; },
                                                   [&enabled] { return Read(enabled) != 0; },
                                                   [&enabled](bool on) { Write(enabled, on); }));
    }
    list.OnSelectionChange.AddHandler<&YControllerPage::Refresh>(*this);
    list.OnDoubleClick.AddHandler(*this, [this](const YOnClickParams& click) {
        // A double click beside the selected row, such as in the empty space of the list, must not
        // open the selector.
        if (list_->IsOnSelectedItem(click)) ChooseParameter();
    });
}

// The default is read once, from the controller that is selected during the build. The value and
// the parameter index are looked up afresh, so they follow the selection.
template <typename Controller>
YControl& YControllerPage<Controller>::AddPlace(YControl& panel, const YControlText& text,
                                                YParameterInfo YControllerBase::*field) {
    return AddKnob(controls_, panel, text,
                   std::make_unique<YTargetValue>(Variable(field), (Current().*field).default_value, plugin_,
                                                  [this] { return Current().GetParameterIndex(); }));
}

// The field's type picks the overloads of Read and Write: a parameter sends automation when it
// changes, a shared field is simply stored.
template <typename Controller>
template <typename Field>
YModelVariable* YControllerPage<Controller>::Variable(Field field) {
    return controls_.Variable([this, field] { return Read(Current().*field); },
                              [this, field](double value) { Write(Current().*field, value); });
}

// The selection isn't checked, so there must be at least one controller. YControllerEditor makes a
// page only for a list that isn't empty.
template <typename Controller>
Controller& YControllerPage<Controller>::Current() const {
    return controllers_[list_->GetSelected()];
}

template <typename Controller>
void YControllerPage<Controller>::Select(int32_t index, bool learn) {
    // Selected before the learning starts, because the source panel writes to whichever controller
    // is current. The Refresh at the end doesn't depend on the list reporting a change, as when
    // the index was selected already.
    list_->SetSelected(index);
    if (learn) source_->StartLearning();
    Refresh();
}

template <typename Controller>
void YControllerPage<Controller>::ChooseParameter() {
    // Without a choice nothing changes, not even the check mark.
    if (const auto chosen = YLetUserSelectParameter(*this, plugin_, Current().GetParameterIndex())) {
        // Kept by the parameter's ID rather than by its index.
        Current().SetParameterName(plugin_.GetParameterID(*chosen));
        Write(Current().Enabled, 1);  // whoever chooses one wants it to move
        // This change doesn't pass through the model controls, so their OnEdit handler can't
        // report it.
        plugin_.ReportValuesChanged();
        Refresh();
    }
}

template <typename Controller>
void YControllerPage<Controller>::Refresh() {
    for (size_t i = 0; i < names_.size(); ++i) {
        names_[i] = controllers_[i].GetParameterName();
        // A controller without a name of its own is shown by the ID of the parameter at its index.
        if (names_[i].IsEmpty()) names_[i] = plugin_.GetParameterID(controllers_[i].GetParameterIndex());
    }
    list_->Invalidate();
    YShowName(*parameter_, names_[list_->GetSelected()]);
    source_->Refresh();
    // Decided at compile time: on the notes page both pointers are null and must not be used. In
    // the interval mode the maximum is enabled and the depth disabled, in the other modes the
    // reverse.
    if constexpr (std::is_same_v<Controller, YMIDIController>) {
        const bool interval = Current().RangeMode == YRangeMode::Interval;
        max_value_->SetEnabled(interval);
        depth_->SetEnabled(!interval);
    }
    controls_.Refresh();
}

// The member functions are defined in this source file, so the versions that others link to have
// to be instantiated here.
template class YControllerPage<YMIDIController>;
template class YControllerPage<YNoteController>;
