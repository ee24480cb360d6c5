/*
 * Edits the steps of a signal generator in place, in the sequence that the owner shows. The bars
 * set the values, a chosen shape is stamped on the steps being painted, and further controls set
 * the count, the quantization and random contents. Edits are passed to the owner, and its OnShown
 * event leads back to ShowCopy, which renders the curve from the steps again. The base class is
 * handed the count, the values and the quantization, so the shapes are saved, restored and stored
 * here.
 */
#include "ui/generators/step_editor.h"

#include "base/dsp/generator/stored_tables.h"
#include "ui/generators/shape_pictures.h"
#include "ui/generators/signal_generator_editor.h"
#include "ui/generators/value_rows.h"
#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/layout/layouts.h"

namespace {

using StepEditor = YSignalGeneratorStepSequencerEditor;

constexpr int32_t kTypeColumns = 3;

}  // namespace

// Holds references to the owner and to its steps, so both must outlive this window. saved_types_
// is copied through steps_ and therefore has to stay declared after it.
StepEditor::YSignalGeneratorStepSequencerEditor(YSignalGeneratorEditor& owner)
    : YStepSequencerEditor("SignalGenerator_StepSequencer", YTranslate("Step sequencer"), owner.Shown().StepCount,
                           owner.Shown().StepValues, YValueBinding<int32_t>(&owner.Shown().StepQuantization)),
      owner_(owner),
      steps_(owner.Shown()),
      saved_types_(steps_.StepTypes) {
    SetHelp(
        YTranslate("<name>Signal generator step sequencer editor</name> controls the step sequencer's shape. You can "
                   "have any number of steps up to 32, each with its own value and shape: choose a shape on the left "
                   "and every step that you paint takes it. Rectangular shapes sound rough, so it may be worth raising "
                   "the generator's smoothness."));
    YCaptionButton& base = InsertCaptionButtonFirst(std::make_unique<YCaptionButton>(
        YString("StepBaseLowest"), YTranslate("Base on 0%"), true, &steps_.StepBaseLowest));
    base.SetHelp(
        YTranslate("<name>Base on 0% button</name> makes the shape of each step rise from the lowest value instead of "
                   "from the center."));
    base.OnClick.AddHandler(*this, [this] { OnStepsChanged(); });

    curve_.enabled = false;
    graph_editor_.AddGraphFirst(curve_);
    bars_.on_touch = [this](int step) { OnStepTouched(step); };
    AddTypeButtons();
    AddValueControls();
    AddRandomButtons();

    OnNotify.AddHandler<&YSignalGeneratorEditor::Apply>(owner);
    bars_.OnItemChanged.AddForwardTo(owner.StepsChanged);
    owner.OnReplaced.AddHandler(*this, [this] { Actualise(); });
    owner.OnShown.AddHandler<&StepEditor::ShowCopy>(*this);
    // The handler above waits for the owner's next OnShown, so the first curve is rendered here.
    ShowCopy();
}

void StepEditor::AddTypeButtons() {
    YContainer& types = AddLayout<YLayoutLeft>().Add(Add<YContainer>("Types"));
    auto& grid = types.AddLayout<YLayoutGrid>(kTypeColumns);
    for (int32_t type = 0; type < kYStepShapeCount; ++type) {
        YButton& button = grid.Add(types.Add<YButton>("Type" + YString::FromInt(type)));
        // The button's content gets the address of the icon, which is why the icons are members
        // and not locals of this loop.
        type_icons_[type] = YPaintStepShapeIcon(button, type);
        button.SetContent(YContent(&type_icons_[type]));
        button.switchable = button.unswitchable = true;
        button.usage = YTranslate("<name>Shape button</name> chooses the shape of the steps that you draw next. With "
                                  "none chosen, drawing changes only their heights.");
        // The buttons share selected_type_ as their group variable: switching one on stores its
        // index, and switching it off again stores kNoType, so at most one shape is chosen.
        button.SetSwitchedValue(type);
        button.SetUnswitchedValue(kNoType);
        button.SetGroupVariable(&selected_type_);
        // A click can change the look of two buttons, the new choice and the former one, so the
        // whole panel is redrawn.
        button.OnButtonClick.AddHandler(types, [&types] { types.Invalidate(); });
    }
}

void StepEditor::AddValueControls() {
    AddLayout<YLayoutGrid>(4);
    AddCountControl(owner_.Kind());
    auto levels = std::make_unique<YValueIntWithSpecialValue0>(1, 1, kMaxLevels, 1, YTranslate("Off"));
    levels->Bind(quantization_);
    YControl& control =
        AddValueControl(*this, owner_.Kind(), YTranslate("Quantization"), "Quantization", std::move(levels));
    control.SetHelp(YTranslate("<name>Quantization</name> controls the number of levels that the steps snap to."));
    control.OnNotify.AddHandler<&YSignalGeneratorEditor::Refresh>(owner_);  // the sound stays, so nobody is told
}

void StepEditor::AddRandomButtons() {
    AddLayout<YLayoutOccupyBorder>(0, 8);
    AddLayout<YLayoutTop>();
    YAddButton(*this,
               {"RandomValues", "Random values",
                "<name><img icon=randomize> Random values button</name> generates random sequence of values, but keeps "
                "the shape of each step."},
               YStdIcon::Randomize)
        .OnButtonClick.AddHandler<&StepEditor::OnRandomValues>(*this);
    YAddButton(*this,
               {"RandomShapes", "Random shapes",
                "<name><img icon=randomize> Random shapes button</name> generates random sequence of shapes, but keeps "
                "the values of each step."},
               YStdIcon::Randomize)
        .OnButtonClick.AddHandler<&StepEditor::OnRandomShapes>(*this);
}

void StepEditor::ShowCopy() {
    steps_.RenderSteps(curve_.period, 1);
    ActualiseAxes();
    YShowValuesAnew(*this);
}

// The index of the chosen button is the shape itself. Without a choice the step keeps its shape,
// and neither the refresh nor StepTypeChanged happens.
void StepEditor::OnStepTouched(int step) {
    if (selected_type_ == kNoType) return;
    steps_.StepTypes[step] = static_cast<uint8_t>(selected_type_);
    owner_.Refresh();
    owner_.StepTypeChanged.Post({.sender = &owner_, .item = step});
}

void StepEditor::OnRandomValues() {
    // With one level or none there is nothing to snap to, and the values are drawn from the full
    // range.
    const int32_t highest = steps_.StepQuantization - 1;
    // Steps beyond the count keep their old contents, here and in OnRandomShapes.
    for (float& value : std::span(steps_.StepValues).first(count_)) {
        const double draw = YRandomGenerator::Next() & 0x7FFF;
        // Five levels make the highest 4, so a draw of 16384 rounds to level 2 and gives 2 * 2 / 4
        // - 1 = 0; the possible results are -1, -0.5, 0, 0.5 and 1. Without levels, draws of 0 to
        // 32767 give just above -1 up to exactly 1.
        value = static_cast<float>(highest > 0 ? 2 * std::round(draw / 32767 * highest) / highest - 1
                                               : (draw - 16383) / 16384);
    }
    OnStepsChanged();
}

void StepEditor::OnRandomShapes() {
    // The remainder stays below kYStepShapeCount, so each result is a valid shape index.
    for (uint8_t& type : std::span(steps_.StepTypes).first(count_)) type = YRandomGenerator::Next() % kYStepShapeCount;
    OnStepsChanged();
}

void StepEditor::OnCancel() {
    // The shapes go back first, so that they are in place when the base class does its own
    // cancelling.
    steps_.StepTypes = saved_types_;
    YStepSequencerEditor::OnCancel();
}

bool StepEditor::SavePreset(YXMLItem& item) {
    YStepSequencerEditor::SavePreset(item);
    StoreTypes(YStoreContext::Saving(item));
    return true;
}

bool StepEditor::LoadPreset(YXMLItem& item) {
    // StoreTypes covers the first count_ shapes, so it has to run after the base class, with the
    // count that the base leaves behind.
    YStepSequencerEditor::LoadPreset(item);
    StoreTypes(YStoreContext::Loading(item));
    return true;
}

void StepEditor::StoreTypes(const YStoreContext& context) {
    YStoreByteArray(context, "Types", std::span(steps_.StepTypes).first(count_), kYStepShapeCount - 1);
}

// Each column shows the highest of its samples, so that no spike falls between two.
void StepEditor::Curve::Paint(YGraphEditor& editor, YDrawer& drawer) {
    const YRect& plot = editor.Plot();
    const YClipScope clip(drawer, plot);
    if (!clip) return;
    points.clear();
    // Each column takes the samples from `first` to `last`. With 1024 samples on 256 columns,
    // column 0 takes sample 0, column 1 takes 1 to 4 and column 2 takes 5 to 8. A plot without
    // width runs no turn, so nothing is divided by 0.
    for (int column = 0, first = 0; column < plot.Width(); ++column) {
        const int last = column * kYPeriodLength / plot.Width();
        // On a plot wider than the period, neighbouring columns share a sample and `first` is
        // already one past `last`; the minimum keeps the range at one sample instead of none.
        const float peak = *std::max_element(&period[std::min(first, last)], &period[last] + 1);
        // Samples of -1, 0 and 1 become 0, 0.5 and 1 before the view turns them into a share of
        // the plot's height.
        const double height = editor.View().y.FractionOf((std::clamp(peak, -1.0f, 1.0f) + 1) / 2);
        points.push_back({1.0 * plot.left + column, plot.bottom - height * (plot.bottom - plot.top)});
        first = last + 1;
    }
    const YColor own = GetColor(drawer);
    drawer.PaintHorizontalGraph(points, plot.bottom, own.Faded(100), YColorOp::Alphablend, {});
    drawer.PaintHorizontalPolyLine(points, {own}, {});
}
