#include "ui/graphs/steps/step_sequencer_editor.h"

#include <cmath>

#include "base/streams/xml/store_values.h"
#include "base/values/number.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/layout/layouts.h"

namespace {

YString ValueKey(int index) { return YString("Item") + YString::FromInt(index); }

// So many numbers from the first on, evenly from one end of the axis to the other.
std::vector<YAxisRendererList::Entry> Numbers(int first, int count) {
    std::vector<YAxisRendererList::Entry> entries;
    for (int i = 0; i < count; ++i) entries.push_back({YString::FromInt(first + i), i / std::max(count - 1.0, 1.0)});
    return entries;
}

}  // namespace

YStepSequencerEditor::YStepSequencerEditor(const YString& id, const YString& caption, int32_t& count, Values values,
                                           YEditorMode kind)
    : YStepSequencerEditor(id, caption, count, values, 1) {
    AddLayout<YLayoutGrid>(2);
    AddCountControl(kind);
    ActualiseAxes();
}

YStepSequencerEditor::YStepSequencerEditor(const YString& id, const YString& caption, int32_t& count, Values values,
                                           YValueBinding<int32_t> quantization)
    : YWindow(nullptr, id, caption),
      count_(count),
      quantization_(quantization),
      graph_editor_(Add<YGraphEditor>("graph")),
      saved_{.count = count},
      presets_(*this, "YStepSequence",
               {.store = [this](YXMLItem& item) { return SavePreset(item); },
                .load = [this](YXMLItem& item) { return LoadPreset(item); }}) {
    std::ranges::copy(values, saved_.values.begin());
    flags.save_values = false;
    SetCaptionType(YCaptionType::Normal);
    SetCaptionButtonFlags(kYHelpButton);

    bars_.values = values;
    bars_.count = &count;
    bars_.range = {-1, 1};
    bars_.OnItemChanged.AddHandler(*this, [this] { RaiseNotify(); });
    graph_editor_.AddGraph(bars_);
    graph_editor_.minimal_client_size = {300, 200};
    graph_editor_.show_zoomer_x = graph_editor_.show_zoomer_y = false;
    SetClientControl(&graph_editor_);

    YOkCancelButtonBar(*this).UndoOnCancel([this] { OnCancel(); });
    presets_.AddAllButtons();
}

void YStepSequencerEditor::AddCountControl(YEditorMode kind) {
    auto count = std::make_unique<YValueNumber<int32_t>>(count_, YPlainSteps::kMinSteps, YPlainSteps::kMaxSteps);
    count->Bind(&count_);  // only now, so that a single step stays one
    count_control_ = &AddValueControl(*this, kind, YTranslate("Number of steps"), "Count", std::move(count));
    count_control_->SetHelp(YTranslate("<name>Number of steps</name> controls how many steps the sequence has."));
    count_control_->OnNotify.AddHandler<&YStepSequencerEditor::OnStepsChanged>(*this);
}

void YStepSequencerEditor::SetRange(YGraphRange range, double base) {
    bars_.range = range;
    base_ = base;
    ActualiseAxes();
}

void YStepSequencerEditor::ActualiseAxes() {
    step_marks_.SetEntries(Numbers(1, count_ + 1));
    graph_editor_.x_axis.renderer = &step_marks_;

    bars_.base = IsBaseLowest() ? bars_.range.min : base_;
    bars_.levels = quantization_.Get();
    const YGraphRange shown = IsBaseLowest() ? YGraphRange{0, 1} : bars_.range;
    if (bars_.levels > 1) {
        value_marks_.SetEntries(Numbers(0, bars_.levels));
    } else if (shown.Span() > 2) {
        value_marks_.SetIntegerRange(shown.min, shown.max, 10, "dB");
    } else {
        value_marks_.SetRange(YPointF::Truncate(100 * shown.min), YPointF::Truncate(100 * shown.max), 20);
    }
    graph_editor_.y_axis.range = shown;
    graph_editor_.y_axis.renderer = &value_marks_;
    graph_editor_.RequestPaint();
}

void YStepSequencerEditor::OnStepsChanged() {
    ActualiseAxes();
    PostNotify();
}

void YStepSequencerEditor::OnCancel() {
    count_ = saved_.count;
    std::ranges::copy(saved_.values, bars_.values.begin());
    OnStepsChanged();
}

bool YStepSequencerEditor::SavePreset(YXMLItem& item) {
    item.SetAttributeInt("Count", count_);
    int32_t levels = quantization_.Get();
    YStoreInteger(YStoreContext::Saving(item), "Quantization", levels, 1);
    for (int i = 0; i < YPlainSteps::kMaxSteps; ++i) item.SetAttributeFloat(ValueKey(i), bars_.values[i]);
    return true;
}

bool YStepSequencerEditor::LoadPreset(YXMLItem& item) {
    int32_t levels = 1;
    YStoreInteger(YStoreContext::Loading(item), "Count", count_, count_);
    YStoreInteger(YStoreContext::Loading(item), "Quantization", levels, 1);
    count_ = std::clamp(count_, YPlainSteps::kMinSteps, YPlainSteps::kMaxSteps);
    quantization_.Set(std::clamp(levels, 1, kMaxLevels));
    for (int i = 0; i < YPlainSteps::kMaxSteps; ++i) {
        const double value = item.GetAttribute(ValueKey(i)).ToDouble();
        bars_.values[i] = static_cast<float>(bars_.range.Clamp(std::isnan(value) ? 0 : value));
    }
    OnStepsChanged();
    if (count_control_) count_control_->Invalidate();
    return true;
}
