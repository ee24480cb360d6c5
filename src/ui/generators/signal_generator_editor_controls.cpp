/*
 * Builds the editor's controls, ties them to the shown copy and opens the four windows. The
 * controls work on fields of Shown() by reference or address, so they rely on that object staying
 * in place as long as the editor lives. Each edit runs Apply first and is then forwarded to the
 * public event for its kind; the handlers are added in that order so that listeners find the
 * generator changed. The windows are modeless and take the editor as their owner, so they and the
 * panels edit the same copy. LastLayout() decides where a control lands, which makes the order of
 * the AddLayout calls matter.
 */
#include "base/streams/files/documentation.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/controls/values/vertical_dragging.h"
#include "ui/generators/advanced_editor.h"
#include "ui/generators/harmonics_generator_editor.h"
#include "ui/generators/signal_generator_editor.h"
#include "ui/generators/signal_generator_viewer.h"
#include "ui/generators/step_editor.h"
#include "ui/generators/value_rows.h"
#include "ui/graphs/envelope/envelope_editor.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/documentation/documentation_context.h"
#include "ui/gui/layout/layouts.h"

namespace {

using Editor = YSignalGeneratorEditor;
using Settings = YSignalGeneratorSettings;

// clang-format off
constexpr YValueRow<Settings>
    kCustomShape = {"EnvelopeDepth", "Custom shape", &Settings::EnvelopeDepth, 0, 0,
        "<name>Custom shape</name> controls the amount of custom shape blended to the main shape."},
    kSmoothness = {"Smoothness", "Smoothness", &Settings::Smoothness, 0, 0,
        "<name>Smoothness</name> controls the amount of smoothing. Many shapes, especially those produced by step "
        "sequencer, have rough edges, which may be advantageous, but when used to modulate certain parameters, the "
        "output may be clicking or causing other artifacts. Smoothness helps it by smoothing the whole signal shape "
        "out and removing these rough edges."};
// Stands apart from the rows above because its field is a member of YStepSequence, not of the
// settings.
constexpr YValueRow<YStepSequence>
    kSteps = {"StepDepth", "Step sequencer", &YStepSequence::StepDepth, 0, 0,
        "<name>Step sequencer</name> controls the amount of step sequencer shape blended to the main shape (which has "
        "already been blended with the custom shape)."};
// clang-format on

class ShapeValue final : public YValueStepDouble {
public:
    // The position is continuous: whole numbers are the built-in shapes and 2.5 lies midway
    // between shapes 2 and 3, hence steps smaller than 1.
    ShapeValue(double start, double from, double to) : YValueStepDouble(start, from, to) {
        fine_step = 0.01;
        coarse_step = 0.1;
    }

private:
    // Shows the position as the text for the shape there instead of as a number.
    YString Format(double position) const override { return YGetShapeText(position); }
};

// Edits the envelope inside the owner's shown copy, so a change needs no copying back, only Apply.
class YSignalGeneratorEnvelopeEditor final : public YEnvelopeEditor {
public:
    explicit YSignalGeneratorEnvelopeEditor(Editor& owner)
        : YEnvelopeEditor("SignalGenerator_EnvelopeEditor", YTranslate("Edit signal shape"), owner.Shown().Envelope,
                          "YSignalGeneratorCustomShape") {
        SetHelp(
            YTranslate("<name>Signal generator custom shape editor</name> controls the custom shape. You can edit "
                       "virtual any shape you can imagine and then blend it with the standard shapes, step sequencer "
                       "etc."));
        presets_.Manager().clipboard_name = kYEnvelopePresets;  // the same for all envelopes
        OnNotify.AddHandler<&Editor::Apply>(owner);
        OnNotify.AddForwardTo(owner.CustomShapeChanged);
        // Hands the graph the envelope it already has: the object is the same, but its contents
        // were replaced from elsewhere and must be taken up anew.
        owner.OnReplaced.AddHandler(*this, [this] { graph_.SetEnvelope(&graph_.GetEnvelope()); });
    }
};

}  // namespace

// --- the windows ---

void Editor::OpenAdvancedEditor() { advanced_.Open<YSignalGeneratorEditorAdvanced>(*this).ShowModeless(this); }

void Editor::OpenCustomShapeEditor() { custom_shape_.Open<YSignalGeneratorEnvelopeEditor>(*this).ShowModeless(this); }

void Editor::OpenStepSequencer() { steps_.Open<YSignalGeneratorStepSequencerEditor>(*this).ShowModeless(this); }

void Editor::OpenHarmonicsGenerator() {
    harmonics_generator_.Open<YSignalGeneratorEditorHarmonicsGenerator>(*this).ShowModeless(this);
}

// The manual gets a window over an editor that nobody sees, so that it may outlive this one and can change nothing.
template <typename SubWindow>
void Editor::Opens(YButton& button, void (Editor::*open)()) {
    // Binds the member function to this editor, so a click opens the window over the live copy;
    // the handler below makes a separate one for the manual.
    button.OnButtonClick.AddHandler(*this, std::bind_front(open, this));
    button.OnGenerateDoc.AddHandler(*this, [this](const YOnItemParams<YDocumentationContext*>& call) {
        // A null generator makes this editor create its own, so nothing done in the documented
        // window reaches the real one. It gets the same kind, which decides what sort of value
        // controls the window may use.
        Editor unseen(nullptr, {}, nullptr, kind_);
        // Takes the settings from Shown(), not from the generator, so a posed copy appears in the
        // window's picture as well. They go straight into the unseen generator, past its copy,
        // hence the Refresh that follows.
        unseen.Generator().AssignSettings(Shown());
        unseen.Refresh();
        // Declared after `unseen`, and so destroyed before it, as the window refers to that
        // editor.
        SubWindow window(unseen);
        window.SetOwnerWindow(&Window());
        call.item->DocumentAsSubWindow(window);
    });
}

// --- the modes ---

void Editor::AddModeButtons() {
    // The buttons go into this layout in the order they are added, which puts the convert button
    // between the two modes it leads from and to.
    AddLayout<YLayoutLeft>();
    YButton& randomize = YAddButton(
        *this, {"Randomize", {}, "<name><img icon=randomize> Randomize button</name> generates random settings."},
        YStdIcon::Randomize);
    randomize.OnButtonClick.AddHandler(
        *this, [this] { YRunCommand(*this, [this] { presets_.Manager().GenerateRandomPreset(); }); });
    AddModeButton(YSignalGeneratorMode::Normal, "ModeShape",
                  "<name>Normal button</name> switches the generator into the normal mode, which lets you the edit "
                  "shape of the oscillator. This is especially advantageous for low-frequency oscillators, where the "
                  "shape matters despite it doesn't have any physical meaning.");
    // Kept in a member because ShowCopy enables it only in the normal mode.
    convert_button_ = &YAddButton(*this,
                                  {"ConvertToHarmonics",
                                   {},
                                   "<name><img icon=downthick> Convert button</name> converts the current shape into "
                                   "harmonic-based representation. Note that since the number of harmonics is limited, "
                                   "the result will not perfectly resemble the original shape."},
                                  YStdIcon::DownThick);
    // The current table is the source of the harmonics, so the conversion includes whatever has
    // been blended into the shape. It changes only the copy; Apply hands the result to the
    // generator.
    convert_button_->OnButtonClick.AddHandler(*this, [this] {
        Shown().ConvertToHarmonics(Shown().Table());
        Apply();
    });
    AddModeButton(YSignalGeneratorMode::Harmonics, "ModeHarmonics",
                  "<name>Harmonics button</name> switches the generator into the harmonics mode, which lets you edit "
                  "levels and phases of individual harmonics. This is especially advantageous for high-frequency "
                  "oscillators, hence sound generators.");
    // A ratio of 0 against the 100 of the mode buttons leaves the spare height to those two.
    randomize.layout_ratio.height = convert_button_->layout_ratio.height = 0;
}

// Both buttons share Shown().Mode as their group variable and each stands for its mode's index, so
// a click needs no handler of its own beyond Apply. The same index picks the caption, so the names
// must be in the order of the modes.
void Editor::AddModeButton(YSignalGeneratorMode mode, const YString& id, const YString& help) {
    const auto index = static_cast<int32_t>(mode);
    YButton& button = YAddButton(*this, {id, kYSignalGeneratorModeNames.Names()[index], help});
    button.switchable = true;
    button.layout_ratio.height = 100;
    button.SetSwitchedValue(index);
    button.SetGroupVariable(&Shown().Mode);
    button.OnButtonClick.AddHandler<&Editor::Apply>(*this);
}

// Puts the panel into the layout added last, which has to be the constructor's switch layout. The
// panel is recorded by mode so that ShowCopy can find it; only the panel of the current mode
// starts visible.
YControl& Editor::AddModePanel(YSignalGeneratorMode mode, const YString& id, const YString& topic) {
    YControl& panel = LastLayout()->Add(Add<YContainer>(id));
    panel.SetHelp(YLoadDocumentation(topic));
    panel.flags.use_parent_help = false;
    panel.SetVisible(mode == Shown().Mode);
    mode_panels_[static_cast<size_t>(mode)] = &panel;
    return panel;
}

void Editor::FillNormalPanel(YControl& panel) {
    // The trackers take the top layout, and the viewer, set as client control below, gets the area
    // that is left.
    FillTrackers(panel.AddLayout<YLayoutTop>().Add(panel.Add<YContainer>("Trackers")));

    auto& viewer = panel.Add<YSignalGeneratorViewer>("Viewer", &Shown());
    // Gives the viewer the phase inside the copy to change, so Apply has only to pass it on.
    viewer.Phase = &Shown().Operations.Phase;
    viewer.flags.use_parent_help = true;
    viewer.OnNotify.AddHandler<&Editor::Apply>(*this);
    viewer.OnNotify.AddForwardTo(PhaseChanged);
    // Opens the same menu as a double click on the main shape does.
    viewer.OnRightClick.AddHandler<&Editor::ShowShapeMenu>(*this);
    panel.SetClientControl(&viewer);
}

void Editor::FillTrackers(YControl& trackers) {
    // Joins a value control to the editor: Apply first, then ValuesChanged. Every value control
    // made in this function goes through here; one left out would alter the copy without the
    // generator being told.
    const auto connect = [this](YControlValue& control) {
        if (kind_ == YEditorMode::Sliders) control.minimal_client_size.width = 100;
        control.menu_allowed = false;
        control.OnNotify.AddHandler<&Editor::Apply>(*this);
        control.OnNotify.AddForwardTo(ValuesChanged);
    };
    // The width ratio of 0 keeps the button narrow, so the value controls get the spare width.
    const auto add_edit_button = [&](YStdIcon icon, const YString& help) -> YButton& {
        YButton& button = YAddButton(trackers, {"edit", "Edit", help}, icon);
        button.layout_ratio.width = 0;
        return button;
    };

    // The layout on the right is added before the grid, so the Advanced button gets its place at
    // the edge and the grid takes what remains.
    trackers.AddLayout<YLayoutRight>();
    YButton& advanced =
        YAddButton(trackers, {"Advanced", "Advanced",
                              "<name>Advanced button</name> displays an additional window with more advanced "
                              "settings for post-processing the signal shape, such as harmonics or custom "
                              "transformations."});
    advanced.layout_ratio.height = 100;
    Opens<YSignalGeneratorEditorAdvanced>(advanced, &Editor::OpenAdvancedEditor);

    trackers.AddLayout<YLayoutGrid>(5);
    // The range ends at kYShapeCount - 1 because positions are indices: with 10 shapes it would
    // run from 0 to 9, and 8.5 would still have a shape on either side.
    YControlValue& shape = AddValueControl(trackers, kind_, YTranslate("Main shape"), "Shape",
                                           YMakeValueOver<ShapeValue>(Shown().Shape, 0, kYShapeCount - 1, 0));
    shape.SetHelp(
        YTranslate("<name>Main shape</name> controls the main shape used by the signal generator. There are several "
                   "predefined shapes, such as sine, triangle or rectangle, which you can choose from or even "
                   "interpolate between using this control."));
    // The control shows shape names, not a number that could be typed back in.
    shape.text_entry_allowed = false;
    shape.OnDoubleClick.AddHandler<&Editor::ShowShapeMenu>(*this);
    connect(shape);
    shape.flags.ignore_own_minimal_width = true;                                // its text changes
    shape.minimal_client_size.width = kind_ == YEditorMode::Knobs ? 210 : 170;  // for the names of two shapes

    // The edit button is added right after its row so that it stands next to the amount it belongs
    // to; the step sequencer below follows the same order.
    connect(YAddValueRow(trackers, kind_, kCustomShape, Shown()));
    Opens<YSignalGeneratorEnvelopeEditor>(
        add_edit_button(YStdIcon::Graph, "<name><img icon=graph> Edit button</name> shows the custom shape editor."),
        &Editor::OpenCustomShapeEditor);

    connect(YAddValueRow(trackers, kind_, kSmoothness, Shown()));
    // Shown() serves for this row too, though its field belongs to YStepSequence.
    connect(YAddValueRow(trackers, kind_, kSteps, Shown()));
    Opens<YSignalGeneratorStepSequencerEditor>(
        add_edit_button(YStdIcon::Analyse,
                        "<name><img icon=analyse> Edit button</name> shows the step sequencer editor."),
        &Editor::OpenStepSequencer);
}

void Editor::FillHarmonicsPanel(YControl& panel) {
    // A reference into the shown copy, from which the count and both bar graphs take their data.
    YHarmonics& harmonics = Shown().Harmonics;
    YLayout& column = panel.AddLayout<YLayoutLeft>();
    // The lower limit of 1 matters beyond this control: MarkHarmonics divides by the count.
    auto& count = panel.Add<YValueButton>(
        "Harmonics", YMakeValueOver<YValueNumber<int32_t>>(harmonics.Count, 1, YHarmonics::kMaxCount, 32));
    AddWithLabel(panel, YTranslate("Harmonics"), count);
    count.SetHelp(YTranslate("<name>Harmonics</name> controls how many harmonics the shape consists of."));
    count.layout_ratio.height = 0;
    count.layout_border.width = 8;
    count.OnNotify.AddHandler<&Editor::Apply>(*this);
    column.Add(panel.Add<YSpacer>("spacer", YSize{8, 8}));

    YButton& generator = YAddButton(panel,
                                    {"Generator", "Generator",
                                     "<name><img icon=process> button</name> shows a powerful harmonics generator, "
                                     "which can create unlimited number of various timbres and even analyze a sample "
                                     "and extract harmonics from it."},
                                    YStdIcon::Settings);
    generator.minimal_client_size.width = 32;
    // The window works on the harmonics of the same copy, so its results appear in the bars of
    // this panel.
    Opens<YSignalGeneratorEditorHarmonicsGenerator>(generator, &Editor::OpenHarmonicsGenerator);
    // Works without the generator window: the handler changes the harmonics in the copy itself and
    // then applies them.
    YAddButton(
        panel,
        {"Randomize", "Random",
         "<name>Randomize button</name> selects random parameters for the harmonics generator, so you can use it "
         "to instantly get a random sound character. Hold <control>Ctrl</control> to slightly modify existing "
         "generator settings instead of completely changing them."},
        YStdIcon::Randomize)
        .OnButtonClick.AddHandler<&Editor::RandomizeHarmonicsGenerator>(*this);

    // Must come before the AddBars calls, which put their graphs into the panel's last layout, one
    // above the other.
    panel.AddLayout<YLayoutVertical>();
    // The bars work on the values inside the copy, so dragging one edits the harmonic directly.
    magnitudes_.values = harmonics.Magnitudes;
    AddBars(panel, magnitudes_, "Magnitudes", "Level",
            "<name>Magnitudes graph</name> contains levels of the individual harmonics. Highlighted bars are octaves, "
            "thus 1st, 2nd, 4th, 8th etc.");
    // Added after AddBars has attached Apply, so the event comes once the generator has the new
    // level. The phases below depend on the same order.
    magnitudes_.OnItemChanged.AddForwardTo(MagnitudeChanged);
    phases_.values = harmonics.Phases;
    AddBars(panel, phases_, "Phases", "Phase",
            "<name>Phases graph</name> contains phases of the individual harmonics. Highlighted bars are octaves, thus "
            "1st, 2nd, 4th, 8th etc.");
    phases_.OnItemChanged.AddForwardTo(PhaseBarChanged);
}

// Sets up what the two graphs have in common; the caller supplies the values beforehand and
// forwards the event afterwards.
void Editor::AddBars(YControl& panel, YBarGraph& bars, const YString& id, const YString& name, const YString& help) {
    // Passed by address, so a new count applies to both graphs without setting them up again.
    bars.count = &Shown().Harmonics.Count;
    bars.mark_octaves = true;
    bars.OnItemChanged.AddHandler<&Editor::Apply>(*this);

    YGraphEditor& graph = panel.LastLayout()->Add(panel.Add<YGraphEditor>(id));
    graph.SetHelp(YTranslate(help));
    graph.SetControlType(YControlType::NoBackground);
    graph.AddGraph(bars);
    graph.show_zoomer_x = graph.show_zoomer_y = graph.x_axis.show_labels = false;
    // The only divisions come from the shared marks: with 8 harmonics they lie at 0, 1/8, 2/8 and
    // so on up to 1. As both graphs use one renderer, a single update in MarkHarmonics serves them
    // both.
    graph.x_axis.subdivisions = 0;
    graph.x_axis.renderer = &harmonic_marks_;
    YStatic& label = graph.AddLayout<YLayoutLeft>().Add(graph.Add<YStatic>("GraphName", YTranslate(name)));
    label.minimal_client_size.width = 44;  // so that a harmonic's two bars stand above each other
}
