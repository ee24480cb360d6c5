/*
 * Builds a window for the extra settings of a signal generator: a blended custom sample, shape
 * warps, added harmonics and two transformation curves. Its controls write straight into the
 * settings that the owning editor shows, and each edit travels through the window's OnNotify to
 * the owner's Apply. In the other direction the owner's OnShown makes the window read its values
 * again, and OnReplaced makes the curve editors start anew. The window keeps references into the
 * owner's settings, so the owner has to outlive it.
 */
#include "ui/generators/advanced_editor.h"

#include "ui/controls/basic/button_bars.h"
#include "ui/generators/audio_file_prompt.h"
#include "ui/generators/signal_generator_editor.h"
#include "ui/generators/value_rows.h"
#include "ui/graphs/envelope/envelope_editor.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/layout/layouts.h"

namespace {

using Advanced = YSignalGeneratorEditorAdvanced;
using Row = YValueRow<YSignalOperations>;

constexpr int kCurveSize = 220;

// clang-format off
constexpr Row kPhase =
    {"Phase", "Phase", &YSignalOperations::Phase, -1, 0, "<name>Phase</name> shifts the shape in time."};
// Phase is kept out of this table because it is shown in degrees, while these rows take the
// default display of YAddValueRow.
constexpr Row kWarps[] = {
    {"Skew", "Skew", &YSignalOperations::Skew, -1, 0,
     "<name>Skew</name> makes the shape hurry or linger at both of its ends."},
    {"FullSkew", "Full skew", &YSignalOperations::FullSkew, -1, 0,
     "<name>Full skew</name> pushes the whole shape towards its beginning or its end."},
    {"Halve", "Halve", &YSignalOperations::Halve, -1, 0,
     "<name>Halve</name> moves the middle of the shape, so that one half gets longer than the other."},
};
// clang-format on

}  // namespace

Advanced::YSignalGeneratorEditorAdvanced(YSignalGeneratorEditor& owner)
    : YWindow(nullptr, "SignalGenerator_AdvancedSettings", YTranslate("Advanced settings")),
      owner_(owner),
      settings_(owner.Shown()),
      presets_(*this, "YSignalGenerator_AdvancedSettings",
               {.store =
                    [this](YXMLItem& item) {
                        // StoreTransformations serves both directions: a Saving context writes the
                        // item here, and LoadPreset passes a Loading context to read one.
                        settings_.StoreTransformations(YStoreContext::Saving(item));
                        return true;
                    },
                .load = [this](YXMLItem& item) { return LoadPreset(item); }}) {
    flags.save_values = false;
    minimal_client_size.width = 300;
    YOkCancelButtonBar(*this, false);
    presets_.AddAllButtons();

    auto& columns = AddLayout<YLayoutTop>();
    YContainer& left = columns.Add(Add<YContainer>("Left"));
    custom_sample_panel_ = &AddCustomSamplePanel(left);
    AddShapePanel(left);
    AddHarmonicsPanel(columns.Add(Add<YContainer>("Right")));
    AddTransformationsPanel();

    // The owner's events are connected only after the panels exist. ShowCopy dereferences
    // custom_sample_panel_, which is null until AddCustomSamplePanel has returned, so it must not
    // run any earlier.
    OnNotify.AddHandler<&YSignalGeneratorEditor::Apply>(owner);
    owner.OnReplaced.AddForwardTo(replaced_);
    owner.OnShown.AddHandler<&Advanced::ShowCopy>(*this);
    ShowCopy();
}

// Value controls and curve editors have to pass through here, or their edits would change the
// shown settings without reaching Apply. It returns the same control so that calls can be nested
// or chained.
YControl& Advanced::Connect(YControl& control) {
    control.OnNotify.AddForwardTo(OnNotify);
    return control;
}

YControl& Advanced::AddCustomSamplePanel(YControl& parent) {
    YPanel& panel = parent.AddLayout<YLayoutTop>().Add(
        YMakePanel(parent, {"CustomSample", "Custom sample",
                            "<name>Custom sample panel</name> contains paramters of the custom sample you can load and "
                            "mix with the other sources."}));
    YCaptionButton& load =
        panel.AddCaptionButton(std::make_unique<YCaptionButton>(YString("Load"), YTranslate("Load sample")));
    load.SetHelp(YTranslate("<name>Load sample button</name> loads an audio file, all of which becomes one period."));
    load.OnClick.AddHandler<&Advanced::OnLoadCustomSample>(*this);

    // This row can't be a constant like the others, because its last number is the depth found in
    // the settings when the window is built.
    const YValueRow<YSignalGeneratorSettings> depth = {
        "Depth",
        "Depth",
        &YSignalGeneratorSettings::CustomSampleDepth,
        0,
        settings_.CustomSampleDepth,
        "<name>Depth</name> controls the amount of the custom sample blended to the shape."};
    Connect(YAddValueRow(panel, owner_.Kind(), depth, settings_));
    return panel;
}

void Advanced::AddShapePanel(YControl& parent) {
    YPanel& panel = YMakePanel(
        parent, {"Shape", "Shape", "<name>Shape panel</name> contains paramters modifying shape of the signal."});
    parent.SetClientControl(&panel);
    YAddRowsLayout(panel, owner_.Kind());
    // Shape rows raise the owner's AdvancedChanged on top of the usual OnNotify. The sample depth
    // and the curves raise only OnNotify, and the harmonics have events of their own.
    const auto connect = [this](YControl& control) { Connect(control).OnNotify.AddForwardTo(owner_.AdvancedChanged); };
    connect(YAddValueRow<YValueDegreesFrom01>(panel, owner_.Kind(), kPhase, settings_.Operations));
    for (const Row& row : kWarps) connect(YAddValueRow(panel, owner_.Kind(), row, settings_.Operations));
}

void Advanced::AddHarmonicsPanel(YControl& parent) {
    YPanel& panel = parent.AddLayout<YLayoutTop>().Add(
        YMakePanel(parent, {"Harmonics", "Harmonics",
                            "<name>Harmonics panel</name> lets you add separate harmonics of the original signal."}));
    auto& grid = panel.AddLayout<YLayoutGrid>(3);
    // The level runs from -1 to 1, so a harmonic can also be added with its sign inverted. The
    // number is both id and caption, and the help comes from the panel.
    const auto add_level = [&](const YString& number, double& level, double usual) -> YControl& {
        YControl& control = AddValueControlDefault(panel, owner_.Kind(), number, number,
                                                   YMakeValueOver<YValuePercents>(level, -1, 1, usual));
        control.flags.use_parent_help = true;
        return Connect(control);
    };
    YSignalOperations& operations = settings_.Operations;
    add_level("1", operations.Fundamental, 1);
    // The fundamental has no phase control, so its last cell is skipped to keep the harmonics
    // below aligned.
    grid.AdvanceCell();

    for (int item = 0; item < YSignalOperations::kAddedHarmonics; ++item) {
        // Reports which harmonic was edited. The index is captured by value because the handler
        // outlives the loop, while the event is a member of the owner and can be held by
        // reference.
        const auto tell = [this, item](YControl& control, YSignalGeneratorEditor::ItemEvent& event) {
            control.OnNotify.AddHandler(*this, [this, &event, item] { event.Raise({.sender = this, .item = item}); });
        };
        // The arrays start at the second harmonic: item 0 is labelled "2" and its phase control
        // gets the id "phase2".
        const YString number = YString::FromInt(item + 2);
        tell(add_level(number, operations.HarmonicAmplitudes[item], 0), owner_.HarmonicLevelChanged);
        auto phase = YMakeValueOver<YValueDegreesFrom01>(operations.HarmonicPhases[item], 0, 1, 0);
        YControl& control = grid.Add(CreateValueControl(panel, owner_.Kind(), "phase" + number, std::move(phase)));
        control.flags.use_parent_help = true;
        tell(Connect(control), owner_.HarmonicPhaseChanged);
    }
}

void Advanced::AddTransformationsPanel() {
    YPanel& panel = YMakePanel(*this, {"Transformations", "Transformations",
                                       "<name>Transformations panel</name> reshapes the signal by two curves, one in "
                                       "time and one in level."});
    SetClientControl(&panel);
    panel.AddLayout<YLayoutHorizontal>();
    YSignalOperations& operations = settings_.Operations;
    AddCurve(panel, "Transform", "Shape", operations.Transform, operations.TransformEnable,
             "<name>Shape transformation graph</name> reshapes the period in time. The Y axis is the position in the "
             "source signal that is attached to the position in the target signal on the X axis.");
    AddCurve(panel, "AmplitudeTransform", "Amplitude", operations.AmplitudeTransform,
             operations.AmplitudeTransformEnable,
             "<name>Amplitude transformation graph</name> reshapes the level. The X axis is the value before the "
             "transformation and the Y axis the value after it.");
    panel.flags.collapsable = true;
    // Starts folded unless at least one curve is in use. This is decided once, so a preset that
    // enables a curve later doesn't unfold the panel from here.
    panel.SetCollapsed(!operations.TransformEnable && !operations.AmplitudeTransformEnable);
}

// The curve and its switch must be members of the settings and not temporaries: the editor, the
// button and the handler below keep their addresses after this method returns.
void Advanced::AddCurve(YControl& panel, const YString& id, const YString& caption, YEnvelope& curve, bool& enabled,
                        const YString& help) {
    auto& editor = panel.LastLayout()->Add(panel.Add<YEnvelopeEditorControl>(id, &curve, kCurveSize));
    editor.SetCaption(YTranslate(caption), YCaptionType::Small);
    editor.SetHelp(YTranslate(help));
    Connect(editor);

    auto button = std::make_unique<YCaptionButtonEnable>(&enabled, nullptr, YCaptionButtonEnable::Mode::SwitchOn,
                                                         YContent(YTranslate("Enable"), YStdIcon::Enable));
    button->SetHelp(YTranslate("<name><img icon=enable> Enable button</name> enables or disables the transformation."));
    // The switch is a caption button and doesn't go through Connect, so its click raises the
    // window's OnNotify directly.
    button->OnClick.AddHandler(*this, [this] { RaiseNotify(); });
    // A replaced curve keeps its address but has other content, so the editor is given the same
    // pointer again to drop what it held of the old one.
    replaced_.AddHandler(editor, [&editor, &curve] {
        editor.SetEnvelope(&curve);
        editor.Actualise();
    });
    editor.InsertCaptionButtonFirst(std::move(button));
}

void Advanced::ShowCopy() {
    const bool loaded = settings_.CustomSample != nullptr;
    // The panel is switched on only while a custom sample is loaded. It is actualised just when
    // that state flips, as this method runs each time the owner raises OnShown.
    if (custom_sample_panel_->flags.switched_on != loaded) {
        custom_sample_panel_->flags.switched_on = loaded;
        custom_sample_panel_->Actualise();
    }
    YShowValuesAnew(*this);
}

void Advanced::OnLoadCustomSample() {
    // The sample is handed over only after it has loaded, so cancelling the dialog or failing to
    // load leaves the settings as they were. YAskForSample drops the call if this window has gone,
    // which keeps the captured pointer valid.
    YAskForSample(*this, YTranslate("Load custom sample"), [this](const YString&, const YLoadedSample& sample) {
        settings_.SetCustomSample(*sample);
        RaiseNotify();
    });
}

bool Advanced::LoadPreset(YXMLItem& item) {
    YSignalGeneratorSettings loaded = settings_;  // so that a failure halfway changes nothing
    loaded.StoreTransformations(YStoreContext::Loading(item));
    settings_ = std::move(loaded);
    // The curve editors are told first, so that they already work on the loaded curves when
    // OnNotify leads to Apply. AdvancedChanged follows, since a preset may change the shape values
    // too.
    replaced_.Raise({.sender = this});
    RaiseNotify();
    owner_.AdvancedChanged.Raise({.sender = this});
    return true;
}
