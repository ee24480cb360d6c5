#include "ui/graphs/envelope/envelope_editor.h"

#include <cmath>

#include "ui/controls/basic/button_bars.h"
#include "ui/graphics/drawer.h"
#include "ui/graphs/graph_editor.h"

namespace {

constexpr YSize kPreviewSize = {48, 48};
constexpr uint8_t kPreviewFrameAlpha = 32;
constexpr int kWindowGraphSize = 400;

void PaintPreview(const YEnvelope& limits, YXMLItem& preset, YDrawer& drawer, const YRect& rect) {
    YEnvelope envelope(limits.MinX, limits.MaxX, limits.MinY, limits.MaxY);
    envelope.Store(YStoreContext::Loading(preset));
    drawer.Rectangle(rect, drawer.GetColor(YStdColor::Blue).Faded(kPreviewFrameAlpha), YColorOp::Copy);
    YEnvelopeGraph::PaintCurveInto(envelope, drawer, rect);
}

void MarkInPercents(YAxisRendererPercents& marks, YGraphRange range) {
    const auto percent = [](double value) { return YPointF::Truncate(std::floor(100 * value + 0.5)); };
    marks.SetRange(percent(range.min), percent(range.max), 20);
}

}  // namespace

YEnvelopeGraphPresets::YEnvelopeGraphPresets(YControl& editor, YEnvelopeGraph& graph, const YString& name)
    : YPresetControls(editor, name,
                      {.store = [&graph](YXMLItem& item) { return graph.SavePreset(item); },
                       .load = [&graph](YXMLItem& item) { return graph.LoadPreset(item); }},
                      {kPreviewSize, [&graph](YXMLItem& item, YDrawer& drawer, const YRect& rect) {
                           PaintPreview(graph.GetEnvelope(), item, drawer, rect);
                       }}) {}

YEnvelopeEditorBase::YEnvelopeEditorBase(YControl* parent, const YString& id, YEnvelope* envelope, int graph_size,
                                         const YString& presets_name)
    : YControl(parent, id),
      graph_(envelope),
      graph_editor_(Add<YGraphEditor>("EnvelopeEditorGraph")),
      presets_(*this, graph_, presets_name) {
    graph_editor_.SetHelp(YTranslate("<name>Graph editor</name> lets you edit the envelope graph."));
    graph_editor_.minimal_client_size = {graph_size, graph_size};
    graph_editor_.AddGraph(graph_);
    graph_editor_.x_axis.renderer = &x_marks_;
    graph_editor_.y_axis.renderer = &y_marks_;
    FitAxes();
    SetClientControl(&graph_editor_);
    graph_.OnChange.AddHandler(*this, [this] { RaiseNotify(); });
}

void YEnvelopeEditorBase::FitAxes() {
    graph_editor_.x_axis.range = graph_.ranges.x;
    graph_editor_.y_axis.range = graph_.ranges.y;
    MarkInPercents(x_marks_, graph_.ranges.x);
    MarkInPercents(y_marks_, graph_.ranges.y);
}

YEnvelopeEditorControl::YEnvelopeEditorControl(YControl* parent, const YString& id, YEnvelope* envelope, int graph_size)
    : YEnvelopeEditorBase(parent, id, envelope, graph_size) {
    ApplyStyleDefaultSizes();
    graph_editor_.SetControlType(YControlType::NoBackground);
    SetEnabled(envelope != nullptr);
    presets_.AddPresetButtons(0);
}

void YEnvelopeEditorControl::SetEnvelope(YEnvelope* envelope) {
    graph_.SetEnvelope(envelope);
    FitAxes();
    SetEnabled(envelope != nullptr);
}

YEnvelopeEditor::YEnvelopeEditor(const YString& id, const YString& caption, YEnvelope& envelope,
                                 const YString& presets_name)
    : YEnvelopeEditorBase(nullptr, id, &envelope, kWindowGraphSize, presets_name), backup_(envelope) {
    InitializeWindow(nullptr, caption);
    flags.save_values = false;
    SetCaptionType(YCaptionType::Normal);
    SetCaptionButtonFlags(kYHelpButton);
    YOkCancelButtonBar(*this).UndoOnCancel([this] { OnCancel(); });
    presets_.AddPresetButtons();
    presets_.AddClipboardButtons();
}

void YEnvelopeEditor::OnCancel() {
    graph_.GetEnvelope() = backup_;
    graph_.SetEnvelope(&graph_.GetEnvelope());
    RaiseNotify();
}

bool YEnvelopeEditor::OnCloseRequest() {
    const bool closes = YEnvelopeEditorBase::OnCloseRequest();
    if (closes) OnCancel();
    return closes;
}
