/*
 * Builds the five mode pages of a modulator and keeps them in step with it. Host parameters are
 * bound to their entries in the modulator's values, while other settings go through variables over
 * the copy options_. The constructor adds the pages, ties the selected tab to the mode and then
 * subscribes to updates and edits. Both lead to Refresh, which reloads the copy before the
 * controls read it. Layouts depend on the editor mode at the time of building, so a later change
 * of that mode doesn't rearrange pages that already exist.
 */
#include "editor/modulation/lfo/mode_pages.h"

#include "audio/modulation/lfo/lfo.h"
#include "base/values/choice.h"
#include "base/values/frequency.h"
#include "base/values/scale.h"
#include "editor/modulation/lfo/detector_window.h"
#include "editor/modulation/lfo/midi_reset_panel.h"
#include "editor/modulation/lfo/mode_texts.h"
#include "editor/panels/parameter_controls.h"
#include "editor/panels/special_links.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/generators/adsr_editor.h"
#include "ui/generators/signal_generator_editor.h"
#include "ui/gui/windows.h"

using namespace YModeTexts;

namespace {

// How many controls stand in a row depends on the kind that the user has chosen for all editors.
YLayoutGrid& AddGrid(YControl& parent, int32_t sliders, int32_t knobs, int32_t buttons) {
    // The numbers must stand in the order of the editor modes, as the mode is the index. They are
    // doubled because a caption and its control take a column each: three knobs in a row need six
    // columns.
    const int32_t per_row[] = {sliders, knobs, buttons};
    return parent.AddLayout<YLayoutGrid>(2 * per_row[static_cast<size_t>(YWindows::EditorMode)]);
}

// Returns the panel it was given, so the call can be wrapped around the one that creates it.
YPanel& Fold(YPanel& panel, bool folded = true) {
    panel.flags.collapsable = true;
    panel.SetCollapsed(folded);
    return panel;
}

// For the few whose controls have another scale than the host's parameter.
template <typename Value>
std::unique_ptr<Value> ValueOver(YParameterInfo& info) {
    // The value works on the parameter's own storage through a pointer, so the parameter has to
    // outlive it. Range and default are taken from the parameter as well.
    auto value = std::make_unique<Value>(&info.value, info.minimum, info.maximum);
    value->default_value = info.default_value;
    return value;
}

}  // namespace

YModePages::YModePages(YControl* parent, YLFO& lfo)
    : YContainerWithTabSet(parent, "LFOMode"), lfo_(lfo), options_(lfo.GetOptions()) {
    // The order of these calls is the order of the tabs. The selection is tied to the mode by
    // number, so changing the order would make the tabs choose other modes.
    AddNormalPage();
    AddFollowerPage();
    AddEnvelopePage();
    AddRandomPage();
    AddPitchPage();

    YTabSet& tabs = controls_.Follow(GetTabSet());
    tabs.font = YStdFont::Large1;
    tabs.SetHelp(YTranslate(kMode));
    tabs.SetSelectionVariable(Variable(&YLFOOptions::Mode));

    lfo.OnEditorUpdate.AddHandler<&YModePages::Refresh>(*this);
    controls_.OnEdit.AddHandler<&YModePages::Refresh>(*this);
    controls_.OnEdit.AddHandler(*this, [&lfo] { lfo.ReportValuesChanged(); });  // most are no parameters
    // By now the pages have filled gate_controls_, so this call also sets which of them are
    // enabled at the start.
    Refresh();
}

YModePages::~YModePages() = default;

void YModePages::Refresh() {
    options_ = lfo_.GetOptions();
    // The gate values matter when audio is the trigger and are greyed out otherwise.
    for (YControl* control : gate_controls_) control->SetEnabled(options_.TriggerSource == YLFOEnvelopeMode::Audio);
    controls_.Refresh();
}

// With the variables detached, turning the pages no longer changes the modulator's mode or
// switches its sync on or off.
void YModePages::PrepareForDocumentation() {
    YControl::PrepareForDocumentation();
    GetTabSet().SetSelectionVariable(nullptr);
    rate_tabs_->SetSelectionVariable(nullptr);
}

// --- what the pages have in common ---

template <typename Field>
YModelVariable* YModePages::Variable(Field field) {
    return controls_.Variable(options_, lfo_, &YLFO::GetOptions, &YLFO::SetOptions, field);
}

// Gives the editor window access to options without a second copy of them: its caption switches
// and these pages work on the same options_.
YModelVariable* YModePages::Option(bool YLFOOptions::*field) { return Variable(field); }

template <typename Field, size_t N>
YValueHandle YModePages::Choice(Field field, const YEnumNameIndex<N>& names) {
    auto value = std::make_unique<YValueEnum>(Variable(field), names);
    // Taken from default options, so a changed default there is followed here.
    value->default_index = static_cast<int32_t>(YLFOOptions().*field);
    return value;
}

// The page has its own help and must not fall back on that of its parent.
YControl& YModePages::AddModePage(const YControlText& text) {
    YContainer& page = GetContainer().Add<YContainer>(text.id);
    page.SetHelp(text.Help());
    page.flags.use_parent_help = false;
    AddPage(YTranslate(text.label), &page);
    return page;
}

YControl& YModePages::AddRow(YControl& parent, const Row& row) {
    // Goes through the parameter's description, so the control gets its range and default without
    // repeating them here.
    return controls_.AddParameter(parent, row.text, lfo_.values.Info(row.value));
}

void YModePages::AddRows(YControl& parent, std::span<const Row> rows) {
    for (const Row& row : rows) AddRow(parent, row);
}

// Begins a grid in which it has a row to itself, unless three knobs share that.
void YModePages::AddLeadingRow(YControl& page, const Row& row) {
    YLayoutGrid& grid = AddGrid(page, 2, 3, 2);
    YControl& control = AddRow(page, row);
    // With sliders the grid has 2 x 2 = 4 columns: the caption takes one and the control the other
    // three, which fills the row. With knobs there are six columns, and the next two controls join
    // this one.
    if (!YUsesKnobs()) grid.SetSpan(control, 3);
}

void YModePages::AddSideChainCheckBox(YControl& page) {
    // A modulator without a side-chain gets no check box, and no empty row either.
    if (!lfo_.HasSideChain()) return;
    page.AddLayout<YLayoutTop>();
    controls_.AddCheckBox(page, kSideChain, controls_.Variable(lfo_.values.Info(V::SideChain)));
}

void YModePages::FillProjectionPanel(YPanel& panel, bool YLFOOptions::*project, V phase, V interval) {
    controls_.AddEnableSwitch(
        Fold(panel), Option(project), nullptr,
        "<name><img icon=enable> button</name> enables or disables the projection onto the LFO oscillator shape.");
    // Phase and interval share one row, each with a caption and a control.
    panel.AddLayout<YLayoutGrid>(4);
    AddRow(panel, {phase, kProjectionPhase});
    AddRow(panel, {interval, kProjectionInterval});
}

// --- the pages ---

void YModePages::AddNormalPage() {
    YControl& page = AddModePage(kNormal);
    AddShape(page);
    YAddGap(page);
    AddRate(page);
    YAddGap(page);
    // The panel starts unfolded if the reset is already in use, so an active feature isn't hidden.
    page.AddLayout<YLayoutTop>().Add(Fold(page.Add<YMIDIResetProcessorEditor>(lfo_), !options_.MIDIReset.Enabled));
}

void YModePages::AddShape(YControl& page) {
    using enum YGeneratorRun;
    // This editor works directly on the modulator's generator and not through controls_, so it
    // needs its own connection to the parameters and its own refresh.
    auto& editor = page.AddLayout<YLayoutTop>().Add(
        page.Add<YSignalGeneratorEditor>(kShape.id, &lfo_.Generator, YWindows::EditorMode));
    editor.SetCaption(YTranslate(kShape.label));
    editor.SetHelp(kShape.Help());
    editor.layout_ratio.height = 0;
    // The generator's parameters come in four runs, and each has to be connected to make its part
    // of the editor known to the host.
    for (const YGeneratorRun run : {Main, StepValues, StepTypes, Transformations}) {
        YConnectEditor(editor, run, lfo_.GeneratorParameters(run));
    }
    lfo_.OnEditorUpdate.AddHandler<&YSignalGeneratorEditor::Refresh>(editor);
}

void YModePages::AddRate(YControl& page) {
    static constexpr YString kGroups[] = {"Disabled", "1", "2", "3", "4"};
    auto& rate = page.AddLayout<YLayoutTop>().Add(page.Add<YContainerWithTabSet>("FrequencyMode"));
    rate.SetControlType(YControlType::Panel);
    rate.SetCaption(YTranslate("Rate"));
    const auto add_page = [&rate](const YControlText& text) -> YControl& {
        YContainer& added = rate.GetContainer().Add<YContainer>(text.id);
        added.SetHelp(text.Help());
        added.flags.use_parent_help = false;
        rate.AddPage(YTranslate(text.id), &added);
        return added;
    };

    YControl& free = add_page(kFrequencyPage);
    // Three columns: caption, slider and the high speed box fill the first row. In the second, the
    // selector spans the two columns beside its caption.
    auto& grid = free.AddLayout<YLayoutGrid>(3);
    YParameterInfo& frequency = lfo_.values.Info(V::Frequency);
    controls_.AddParameter(free, kFrequency, frequency, ValueOver<YValueFrequency>(frequency))
        .minimal_client_size.width = 250;
    controls_.AddCheckBox(free, kHighSpeed, Option(&YLFOOptions::HiSpeed)).layout_ratio.width = 0;
    // The position in the list is the group number, with 0 for none.
    auto group = std::make_unique<YValueList>(Variable(&YLFOOptions::PhaseSyncGroup), kGroups);
    group->default_index = 0;
    grid.SetSpan(controls_.AddSelector(free, kSyncGroup, std::move(group)), 2);

    YControl& synced = add_page(kSyncPage);
    synced.SetCaption(YTranslate(kSyncPage.label), YCaptionType::Small);
    YSyncSettings& sync = lfo_.Sync;
    auto& rows = synced.AddLayout<YLayoutGrid>(4);
    controls_.AddParameter(synced, kSyncLength, sync.length);
    controls_.AddParameter(synced, kSyncType, sync.type);
    // The phase is a slider in all editor modes. It is made outside the usual helpers, so it has
    // to be followed and attached to its parameter by hand.
    YControl& phase = controls_.Follow(AddValueControl(synced, YEditorMode::Sliders, YTranslate(kSyncPhase.label),
                                                       kSyncPhase.id, YCreateParameterValue(sync.phase)));
    phase.SetHelp(kSyncPhase.Help());
    controls_.Attach(phase, sync.phase);
    rows.SetSpan(phase, 3);

    rate_tabs_ = &controls_.Follow(rate.GetTabSet());
    // The tab is the switch for syncing: tab 0 is the free page and turns it off, tab 1 is the
    // synced page and turns it on. The pages must therefore be added in this order.
    rate_tabs_->SetSelectionVariable(
        controls_.Variable([&sync] { return sync.enabled ? 1 : 0; }, [&sync](double tab) { sync.enabled = tab != 0; }));
}

void YModePages::AddFollowerPage() {
    YControl& page = AddModePage(kFollower);
    AddLeadingRow(page, kFollowerModulation);
    AddRows(page, kLevels);
    AddSideChainCheckBox(page);

    YPanel& dynamics = YAddPanel(page, kDynamics);
    AddGrid(dynamics, 1, 2, 2);
    AddRows(dynamics, kTimes);
    dynamics.AddLayout<YLayoutTop>();
    // The window gets the modulator when the button is pressed and isn't built along with the
    // page.
    YAddCommandButton(dynamics, kDetectorSettings, {}, [this] { detector_window_.Open(*this, lfo_); });

    YPanel& band = YAddPanel(page, kBandPass, YCaptionType::Small);
    AddGrid(band, 2, 3, 3);
    AddRows(band, kBand);

    AddFollowerAdvanced(Fold(YAddPanel(page, kFollowerAdvanced, YCaptionType::Small)));
    FillProjectionPanel(YAddPanel(page, kProjection, YCaptionType::Small), &YLFOOptions::FollowerProject,
                        V::FollowerPhase, V::FollowerInterval);
}

// The host doesn't hear of this threshold.
void YModePages::AddFollowerAdvanced(YControl& panel) {
    controls_.AddSwitcher(panel, kFollowerMode, Choice(&YLFOOptions::FollowerMode, kYLFOFollowerModeNames));
    controls_.AddCheckBox(panel, kMaximize, Option(&YLFOOptions::Maximize)).layout_ratio.width = 0;
    // The volume is wrapped in a squared scale, which changes how positions map to levels but
    // leaves the range and default of the parameter alone.
    auto level = std::make_unique<YValueScaleSqr>(ValueOver<YValueVolume>(lfo_.values.Info(V::FollowerThreshold)));
    // Knobs are replaced by a slider here, while the other modes keep their own kind.
    const YEditorMode kind = YUsesKnobs() ? YEditorMode::Sliders : YWindows::EditorMode;
    YControl& threshold = panel.LastLayout()->Add(CreateValueControl(panel, kind, "Threshold", std::move(level)));
    controls_.Follow(threshold).SetHelp(kMaximize.Help());
    threshold.OnNotify.AddHandler(*this, [this] { lfo_.ReportValuesChanged(); });  // this value is no parameter
}

void YModePages::AddEnvelopePage() {
    YControl& page = AddModePage(kEnvelope);
    auto& head = page.AddLayout<YLayoutGrid>(4);
    AddRow(page, kEnvelopeModulation);
    controls_.AddSelector(page, kTrigger, Choice(&YLFOOptions::TriggerSource, kYLFOEnvelopeModeNames));
    // Sliders and buttons continue in the four-column grid of the head. Knobs get a grid of six
    // columns, which has room for three in a row.
    YLayoutGrid& grid = YUsesKnobs() ? page.AddLayout<YLayoutGrid>(6) : head;
    // The controls are remembered so that Refresh can enable or disable them with the trigger
    // source.
    for (const Row& row : kGate) gate_controls_.push_back(&AddRow(page, row));
    if (YUsesKnobs()) {
        // The two actions have to start on a new row in both cases. With knobs a new grid does
        // that, otherwise the shared grid is told to break the row.
        page.AddLayout<YLayoutGrid>(4);
    } else {
        grid.NewRow();
    }
    controls_.AddSwitcher(page, kActionOn, Choice(&YLFOOptions::ActionOn, kYLFOEnvelopeActionNames));
    controls_.AddSwitcher(page, kActionOff, Choice(&YLFOOptions::ActionOff, kYLFOEnvelopeActionNames));
    AddSideChainCheckBox(page);

    YAddGap(page);
    auto& column = page.AddLayout<YLayoutVertical>();
    // Like the shape editor of the normal page, this one edits the modulator's envelope directly,
    // so it is connected and refreshed separately.
    auto& editor = column.Add(page.Add<YADSREditor>("Envelope.ADSR", &lfo_.Envelope(), YWindows::EditorMode));
    editor.SetCaption(YTranslate("Shape"));
    YConnectEditor(editor, lfo_.EnvelopeParameters());
    lfo_.OnEditorUpdate.AddHandler<&YADSREditor::Refresh>(editor);
    column.Add(page.Add<YSpacer>("Spacer", YSize{10, 10}));

    YPanel& projection = column.Add(YMakePanel(page, kProjection, YCaptionType::Small));
    projection.layout_ratio.height = 0;
    FillProjectionPanel(projection, &YLFOOptions::EnvelopeProject, V::EnvelopePhase, V::EnvelopeInterval);
}

void YModePages::AddRandomPage() {
    YControl& page = AddModePage(kRandom);
    page.AddLayout<YLayoutGrid>(4);
    controls_.AddSwitcher(page, kRandomMode, Choice(&YLFOOptions::RandomMode, kYLFORandomModeNames));
    AddRows(page, kRandomRows);
    // The random mode has its own projection switch, phase and interval, so changing them leaves
    // the follower's and the envelope's alone.
    FillProjectionPanel(YAddPanel(page, kProjection, YCaptionType::Small), &YLFOOptions::RandomProject, V::RandomPhase,
                        V::RandomInterval);
}

void YModePages::AddPitchPage() {
    YControl& page = AddModePage(kPitch);
    AddLeadingRow(page, kPitchModulation);
    AddRows(page, kPitchRange);
    AddSideChainCheckBox(page);

    YPanel& shift = YAddPanel(page, kShift, YCaptionType::Small);
    AddGrid(shift, 1, 3, 3);
    AddRows(shift, kShifts);

    YPanel& tuning = YAddPanel(page, kAutoTune, YCaptionType::Small);
    // Passing the panel ties its content to the switch, unlike the projection panels, which pass
    // none.
    controls_.AddEnableSwitch(tuning, Option(&YLFOOptions::AutoTuneEnable), &tuning,
                              "<name><img icon=enable> button</name> enables or disables the auto-tuner.");
    tuning.AddLayout<YLayoutGrid>(4);
    AddRows(tuning, kTuning);

    // The detector settings start folded, which leaves the range, shift and tuning in view.
    YPanel& detector = Fold(YAddPanel(page, kDetector, YCaptionType::Small));
    AddGrid(detector, 2, 3, 2);
    AddRows(detector, kDetection);
}
