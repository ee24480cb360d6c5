#include "ui/generators/adsr_editor.h"

#include "base/core/text/unit_texts.h"
#include "base/core/text/value_texts.h"
#include "base/dsp/model_presets.h"
#include "base/values/frequency.h"
#include "base/values/scale.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/values/selector.h"
#include "ui/generators/value_rows.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/layout/layouts.h"

namespace {

enum class Unit { Time, Level, Curvature, Amount, FineAmount, Rate };

struct Cell {
    YString id = {};  // without one the cell stays empty
    YADSR::Setting setting = {};
    Unit unit = {};
    double usual = 0;
    YString help = {};
};

// clang-format off
constexpr YString kHeadings[] = {"Delay & Smooth", "Attack", "Hold", "Decay", "Sustain", "Tremolo", "Release"};
constexpr Cell kCells[] = {
    {"Delay",        YADSR::kDelay,        Unit::Time,       0,    "<name>Delay</name> is the time before the attack begins."},
    {"Attack",       YADSR::kAttack,       Unit::Time,       0.01, "<name>Attack</name> is the time that the envelope takes to rise."},
    {"Hold",         YADSR::kHold,         Unit::Time,       0,    "<name>Hold</name> is the time between the attack and the decay."},
    {"Decay",        YADSR::kDecay,        Unit::Time,       0.01, "<name>Decay</name> is the time that it takes to reach the sustained level."},
    {"Sustain",      YADSR::kSustain,      Unit::Level,      0.5,  "<name>Sustain</name> is the level that stays while the note is held."},
    {"Tremolo",      YADSR::kTremolo,      Unit::FineAmount, 0,    "<name>Tremolo</name> controls how much the sustained level oscillates."},
    {"Release",      YADSR::kRelease,      Unit::Time,       0.05, "<name>Release</name> is the time that it takes to fall after the note has ended."},

    {"Smoothing",    YADSR::kSmoothing,    Unit::Amount,     0,    "<name>Smoothing</name> rounds the corners between the stages."},
    {"AttackShape",  YADSR::kAttackShape,  Unit::Curvature,  0,    "<name>Attack shape</name> bends the attack stage."},
    {"HoldLevel",    YADSR::kHoldLevel,    Unit::Level,      1,    "<name>Hold level</name> is the level at which the hold stage ends."},
    {"DecayShape",   YADSR::kDecayShape,   Unit::Curvature,  0,    "<name>Decay shape</name> bends the hold and decay stages."},
    {},
    {"TremoloRate",  YADSR::kTremoloRate,  Unit::Rate,       6,    "<name>Tremolo rate</name> is the frequency of the tremolo."},
    {"ReleaseShape", YADSR::kReleaseShape, Unit::Curvature,  0,    "<name>Release shape</name> bends the release stage."},
};
// clang-format on

YValueHandle MakeValue(const Cell& cell, YADSR& adsr) {
    double& field = adsr.settings[cell.setting];
    switch (cell.unit) {
        case Unit::Time:
            return std::make_unique<YValueScalePower<4>>(YMakeValueOver<YValueTimeMS>(field, 0, 10, cell.usual));
        case Unit::Level: return YMakeValueOver<YValueVolume>(field, 0, 1, cell.usual);
        case Unit::Curvature: return YMakeValueOver<YValuePercents>(field, -1, 1, cell.usual);
        case Unit::Amount: return YMakeValueOver<YValuePercents>(field, 0, 1, cell.usual);
        case Unit::FineAmount:
            return std::make_unique<YValueScaleSqr>(YMakeValueOver<YValuePercents>(field, 0, 1, cell.usual));
        case Unit::Rate: break;
    }
    return YMakeValueOver<YValueFrequencyLog>(field, -2, 2, std::log10(cell.usual));
}

bool SameDrawing(const YADSR& one, const YADSR& other) {
    return one.attack_envelope == other.attack_envelope && one.release_envelope == other.release_envelope;
}

bool SameSwitches(const YADSR& one, const YADSR& other) {
    return one.custom_shape == other.custom_shape && one.immediate_release == other.immediate_release;
}

bool Same(const YADSR& one, const YADSR& other) {
    return one.settings == other.settings && one.sample_rate == other.sample_rate && SameSwitches(one, other) &&
           SameDrawing(one, other);
}

}  // namespace

YADSREditor::YADSREditor(YControl* parent, const YString& id, YADSR* adsr, YEditorMode kind)
    : YControl(parent, id),
      own_adsr_(adsr ? nullptr : std::make_unique<YADSR>()),
      adsr_(adsr ? *adsr : *own_adsr_),
      faces_(AddLayout<YLayoutSwitch>()),
      normal_face_(faces_.Add(Add<YContainer>("EditorNormal"))),
      custom_face_(faces_.Add(Add<YContainer>("EditorCustom"))),
      presets_(*this, kYADSRPresets, YMakePresetOwner(adsr_)) {
    flags.enable_save_state = own_adsr_ != nullptr;
    ApplyStyleDefaultSizes();
    SetCaption(YTranslate("ADSR"));
    AddCaptionButtons();
    FillNormalFace(kind);
    FillCustomFace(kind);
    custom_face_.SetVisible(false);
    Refresh();
    ShowCopy(true);
}

// --- controls ---

void YADSREditor::AddCaptionButtons() {
    const auto add_switch = [this](const YString& id, YContent content, bool& state, const YString& help) {
        auto& button = AddCaptionButton(std::make_unique<YCaptionButton>(id, std::move(content), true, &state));
        button.SetHelp(YTranslate(help));
        button.OnClick.AddHandler<&YADSREditor::Apply>(*this);
    };
    presets_.AddAllButtons();
    presets_.Manager().OnPresetLoaded.AddHandler<&YADSREditor::Apply>(*this);
    add_switch("CustomShape", YStdIcon::Graph, shown_.custom_shape,
               "<name><img icon=pencil> button</name> enables custom shape mode, which lets you draw your own attack "
               "and release stages using the envelope system. Both parts are then automatically connected to form the "
               "resulting envelope.");
    add_switch("ImmediateRelease", YTranslate("Immediate release"), shown_.immediate_release,
               "<name>Immediate release button</name> activates the immediate release mode in which case the note-off "
               "causes immediate switch to release stage. If this is disabled, the release stage won't occur until the "
               "whole attack/decay stage finishes.");
}

void YADSREditor::FillNormalFace(YEditorMode kind) {
    auto& grid = normal_face_.AddLayout<YLayoutGrid>(static_cast<int32_t>(std::size(kHeadings)));
    for (const YString& heading : kHeadings) {
        grid.Add(normal_face_.Add<YStatic>("", YTranslate(heading))).layout_placement = YAlignment::Center;
    }
    for (const Cell& cell : kCells) {
        if (cell.id.IsEmpty()) {
            grid.AdvanceCell();
            continue;
        }
        YControlValue& control = grid.Add(CreateValueControl(normal_face_, kind, cell.id, MakeValue(cell, shown_)));
        control.SetHelp(YTranslate(cell.help));
        control.menu_allowed = false;
        control.OnNotify.AddHandler<&YADSREditor::Apply>(*this);
    }

    YGraphEditor& view = AddGraphEditor(normal_face_, "ADSRGraphView", normal_graph_);
    view.show_zoomer_x = view.show_zoomer_y = view.y_axis.show_labels = view.show_axis_lines = false;
}

void YADSREditor::FillCustomFace(YEditorMode kind) {
    custom_face_.AddLayout<YLayoutGrid>(4);
    for (const Cell& cell : kCells) {
        if (cell.setting != YADSR::kAttack && cell.setting != YADSR::kRelease) continue;
        YControl& control =
            AddValueControlDefault(custom_face_, kind, YTranslate(cell.id), cell.id, MakeValue(cell, shown_));
        control.SetHelp(YTranslate(cell.help));
        control.OnNotify.AddHandler<&YADSREditor::Apply>(*this);
    }

    YSelector& selector = custom_face_.AddLayout<YLayoutTop>().Add(custom_face_.Add<YSelector>("Selector"));
    for (const YString& part : {YString("Preview"), YString("Attack"), YString("Release")}) {
        selector.AddItem(YTranslate(part));
    }
    selector.SetSelectionVariable(&part_);
    selector.SetHelp(
        YTranslate("<name>Selector</name> lets you select current part of the custom envelope. <value>Preview</value> "
                   "displays the resulting envelope. <value>Attack</value> lets you edit attack part of the envelope "
                   "and <value>Release</value> lets you edit the release part."));
    selector.OnNotify.AddHandler(*this, [this] {
        ShowCopy(false);
        Apply();
    });

    YGraphEditor& view = AddGraphEditor(custom_face_, "ADSRCustomEnvelope", custom_graph_);
    view.y_axis.renderer = &level_marks_;
    view.SetHelp(YTranslate("<name>Envelope graph</name> contains the preview/attack/release stages. Use this to edit "
                            "your custom ADSR envelope."));
    custom_graph_.OnChange.AddHandler<&YADSREditor::Apply>(*this);
}

YGraphEditor& YADSREditor::AddGraphEditor(YControl& face, const YString& id, YEnvelopeGraph& graph) {
    YGraphEditor& editor = face.Add<YGraphEditor>(id);
    editor.SetControlType(YControlType::NoBackground);
    editor.layout_ratio.height = 100;
    editor.minimal_client_size = {250, 120};
    editor.AddGraph(graph);
    face.SetClientControl(&editor);
    return editor;
}

// --- the copy ---

void YADSREditor::Apply() {
    Refresh();
    RaiseNotify();
}

void YADSREditor::Refresh() {
    presets_.ActualiseCaption();
    const bool edited = !Same(shown_, agreed_);
    if (edited) HandOver();
    {
        const YLockGuard lock(adsr_.lock);
        agreed_.AssignSettings(adsr_);
    }
    if (!edited && Same(shown_, agreed_)) return;
    const bool replaced = !SameDrawing(shown_, agreed_), switched = !SameSwitches(shown_, agreed_);
    shown_.AssignSettings(agreed_);
    ShowCopy(replaced);
    if (switched) Actualise();
}

// Only what the user has changed, so that nothing is undone that the host has done meanwhile.
void YADSREditor::HandOver() {
    const auto take = [](auto& playing, auto edited, const auto& agreed) {
        if (edited != agreed) playing = std::move(edited);
    };
    YEnvelope attack = shown_.attack_envelope, release = shown_.release_envelope;
    const YLockGuard lock(adsr_.lock);
    for (size_t i = 0; i < YADSR::kSettingCount; ++i) take(adsr_.settings[i], shown_.settings[i], agreed_.settings[i]);
    take(adsr_.custom_shape, shown_.custom_shape, agreed_.custom_shape);
    take(adsr_.immediate_release, shown_.immediate_release, agreed_.immediate_release);
    take(adsr_.attack_envelope, std::move(attack), agreed_.attack_envelope);
    take(adsr_.release_envelope, std::move(release), agreed_.release_envelope);
    adsr_.UpdateEnvelope();
}

void YADSREditor::ShowCopy(bool replaced) {
    YControl& face = shown_.custom_shape ? custom_face_ : normal_face_;
    if (!face.HasVisibleFlag()) faces_.ShowOnly(&face);
    YShowValuesAnew(*this);
    ShowResult(normal_graph_);
    switch (part_) {
        case Part::Preview: return ShowResult(custom_graph_);
        case Part::Attack: return ShowStage(shown_.attack_envelope, shown_.settings[YADSR::kAttack], replaced);
        case Part::Release: return ShowStage(shown_.release_envelope, shown_.settings[YADSR::kRelease], replaced);
    }
}

// On an axis of 300 ms, of a second, or as long as the curve.
void YADSREditor::ShowResult(TimedGraph& graph) {
    result_ = shown_.Curve();
    const double second = std::max(shown_.sample_rate, 1.0);
    const double view = result_.MaxX <= 0.3 * second ? 0.3 * second : std::max(result_.MaxX, second);
    for (YEnvelope::Point& point : result_.points) point.x /= view;
    result_.MinX /= view;
    result_.MaxX = 1;

    graph.enabled = false;
    graph.SetEnvelope(&result_);
    graph.LabelWithTimes(view / second);
}

void YADSREditor::ShowStage(YEnvelope& stage, double seconds, bool replaced) {
    custom_graph_.enabled = true;
    if (replaced || &custom_graph_.GetEnvelope() != &stage) custom_graph_.SetEnvelope(&stage);
    custom_graph_.LabelWithTimes(seconds);
}

// At round times, and at the end.
void YADSREditor::TimedGraph::LabelWithTimes(double seconds) {
    constexpr double kMaxMarks = 10, kFinestStep = 1e-4;
    double step = kFinestStep;
    for (int i = 0; seconds / step > kMaxMarks + 0.5; ++i) step *= i % 3 == 1 ? 2.5 : 2;  // 1, 2, 5, 10
    std::vector<YAxisRendererList::Entry> entries;
    for (int i = 0; (i + 0.5) * step < seconds; ++i) entries.push_back({YFormatTimeMs(i * step), i * step / seconds});
    entries.push_back({YFormatTimeMs(seconds), 1});
    marks.SetEntries(std::move(entries));

    YGraphAxis& axis = Editor()->x_axis;
    axis.renderer = &marks;
    axis.SetFormatter([seconds](double x) { return YFormatTimeMs(x * seconds); });
    RequestPaint();
}
