// The graphs, the layout and the state of a graph editor.

#include "ui/graphs/graph_editor.h"

#include "base/core/text/format.h"
#include "base/streams/xml/xml_item.h"
#include "ui/controls/scrolling/zoomer.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/documentation/documentation_context.h"
#include "ui/gui/layout/corner_layout.h"
#include "ui/gui/style.h"
#include "ui/gui/windows.h"

namespace {

constexpr double kMinView = 1e-8;
constexpr int kMargin = 5, kSideLabelWidth = 36, kBottomLabelHeight = 12;
constexpr int kMinPlotHeight = 30, kPreferredExtra = 96;

YZoomer& AddZoomer(YControl& editor, const YString& id, YDirection direction) {
    return editor.Add<YZoomer>(id, direction, 0.0, 1.0, YZoomer::kAllButtons, kMinView);
}

YString StateName(size_t graph_index) { return YFormat("graph{0}", static_cast<int32_t>(graph_index)); }

}  // namespace

// A transparent control over the plot: a graph that changes often is repainted without the grid and the other graphs.
class YGraphEditor::OverlayPainter : public YControl {
public:
    OverlayPainter(YGraphEditor& editor, YGraph& graph) : YControl(&editor), editor_(editor), graph_(graph) {
        SetControlType(YControlType::NoBackground);
        flags.overlay = flags.passive = true;
        flags.takes_input = flags.enable_save_state = false;
    }

    void Paint(YDrawer& drawer) override {
        YDrawer in_editor(drawer, -position, GetSize());
        editor_.PaintGraph(graph_, in_editor);
    }

private:
    YGraphEditor& editor_;
    YGraph& graph_;
};

YGraphEditor::YGraphEditor(YControl* parent, const YString& id)
    : YControlWithForwardGenerateDocCallback(parent, id),
      zoomer_x_(AddZoomer(*this, "ZoomerX", YDirection::Horizontal)),
      zoomer_y_(AddZoomer(*this, "ZoomerY", YDirection::Vertical)) {
    flags.upper_case_text = false;  // its texts are units
    ApplyStyleDefaultSizes();
    auto& around = AddLayout<YLayoutCorner>();
    around.bottom.Add(zoomer_x_).OnNotify.AddHandler<&YGraphEditor::OnZoomChanged>(*this);
    around.right.Add(zoomer_y_).OnNotify.AddHandler<&YGraphEditor::OnZoomChanged>(*this);
}

YGraphEditor::~YGraphEditor() {
    for (YGraph* graph : graphs_) graph->editor_ = nullptr;
}

void YGraphEditor::InsertGraph(YGraph& graph, size_t place) {
    if (graph.editor_) graph.editor_->RemoveGraph(graph);
    graphs_.insert(graphs_.begin() + std::min(place, graphs_.size()), &graph);
    graph.editor_ = this;
    if (graphs_.size() == 1) {
        x_axis.range = graph.ranges.x;
        y_axis.range = graph.ranges.y;
    }
    if (graph.use_overlay && !YWindows::GPUEnabled) {
        graph.overlay_ = new OverlayPainter(*this, graph);
        Invalidate();
    }
    UpdateMapping(graph);
    graph.OnViewChanged(*this);
    RequestPaint();
}

void YGraphEditor::RemoveGraph(YGraph& graph) {
    if (std::erase(graphs_, &graph) == 0) return;
    graph.editor_ = nullptr;
    if (graph.overlay_) DeleteChild(*graph.overlay_);
    RequestPaint();
}

// Owners set a graph's ranges whenever they like, so this is done before each use.
bool YGraphEditor::UpdateMapping(YGraph& graph) const {
    graph.mapping_.Update(graph.ranges, view_, plot_);
    return graph.mapping_.IsValid();
}

// In order, until one answers true. A graph may destroy the editor, which counts as true.
bool YGraphEditor::VisitGraphs(const std::function<bool(YGraph&)>& visit) {
    const YWeak alive(this);
    for (size_t i = 0; i < graphs_.size(); ++i) {
        if (visit(*graphs_[i]) || !alive) return true;
    }
    return false;
}

YString YGraphEditor::GetValueText(YPointF values) const {
    return point_formatter ? point_formatter(values) : GetXValueText(values.x) + "\n" + GetYValueText(values.y);
}

// --- layout ---

YRect YGraphEditor::PlotWithin(const YRect& client) const {
    const YStyle& style = GetStyle();
    YRect plot = client.Deflated(kMargin);
    if (y_axis.show_labels) plot.left += style.ScaleY(kSideLabelWidth);
    if (right_axis.show_labels) plot.right -= style.ScaleY(kSideLabelWidth);
    if (x_axis.show_labels) plot.bottom -= style.ScaleX(kBottomLabelHeight);
    return plot;
}

YRect YGraphEditor::OverlayRect() const {
    return {Frame().left, GetRectangle().top, GetRectangle().right, Frame().bottom};
}

YSize YGraphEditor::GetMinimalSize() {
    const YSize margins = YSize{} - PlotWithin(YRect::Of({})).Size();
    return margins + YSize{x_axis.label_spacing, kMinPlotHeight};
}

YSize YGraphEditor::GetPreferredSize() { return GetMinimalSize() + YSize{kPreferredExtra, kPreferredExtra}; }

void YGraphEditor::PrepareLayout() {
    const YActualiseGuard guard(*this);
    zoomer_x_.SetVisible(show_zoomer_x);
    zoomer_y_.SetVisible(show_zoomer_y);
}

void YGraphEditor::RecalculateLayout() {
    YControl::RecalculateLayout();
    plot_ = PlotWithin(GetRectangle());
    for (YGraph* graph : graphs_) {
        if (!graph->overlay_) continue;
        graph->overlay_->position = OverlayRect().TopLeft();
        graph->overlay_->StoreSize(OverlayRect().Size().Max({}));
    }
    UpdateView();
}

void YGraphEditor::Invalidate() { Actualise(); }

void YGraphEditor::UpdateView() {
    view_.x = {zoomer_x_.GetPosition(), zoomer_x_.GetPosition() + zoomer_x_.GetPageSize()};
    view_.y = {1 - zoomer_y_.GetPosition() - zoomer_y_.GetPageSize(), 1 - zoomer_y_.GetPosition()};
    fractions_.Update({}, view_, plot_);
    VisitGraphs([this](YGraph& graph) {
        UpdateMapping(graph);
        graph.OnViewChanged(*this);
        return false;
    });
}

void YGraphEditor::OnZoomChanged() {
    RequestPaint();
    UpdateView();
}

// --- state ---

bool YGraphEditor::SaveState(YXMLItem& state) {
    bool saved = YControl::SaveState(state);
    for (size_t i = 0; i < graphs_.size(); ++i) saved |= graphs_[i]->SaveState(*state.GetOrAddSubItem(StateName(i)));
    return saved;
}

void YGraphEditor::LoadState(YXMLItem& state) {
    YControl::LoadState(state);
    constexpr YGraphRange kWhole;
    for (YZoomer* zoomer : {&zoomer_x_, &zoomer_y_}) {  // a file may hold any range
        zoomer->SetRange(kWhole.min, kWhole.max, kWhole.Clamp(zoomer->GetPosition()),
                         kWhole.Clamp(zoomer->GetPageSize()));
    }
    for (size_t i = 0; i < graphs_.size(); ++i) {
        if (YXMLItem* own = state.FindSubItem(StateName(i))) graphs_[i]->LoadState(*own);
    }
    OnZoomChanged();
}

// --- help ---

void YGraphEditor::GenerateDoc(YXMLItem& doc) {
    YControl::GenerateDoc(doc);
    YDescribeControl(doc, "Graph editor", "Graph editor will show and edit one or more graphs.");
    if (show_zoomer_x || show_zoomer_y) {
        YAddDocSentences(doc,
                         {"<control>Zoomers</control> below and on the right control zoom and position of the view."});
    }
    if (show_zoomer_x && show_zoomer_y) {
        YAddDocSentences(
            doc,
            {"<control>Mouse wheel</control> zooms in or out. Alternatively you can zoom in using <control>Alt + right "
             "button double click</control> and out using <control>Alt + left button double click</control>.",
             "<control>Drag a rectangle using the left mouse button while holding Alt</control> zooms into the "
             "selected "
             "rectangle if possible.",
             "<control>Drag using the left mouse button while holding Alt and Ctrl</control> to scroll the view. This "
             "is not possible when zoomed all the way out."});
    }

    YString sections;
    for (YGraph* graph : graphs_) {
        YXMLItem own;
        if (graph->visible) graph->GenerateDoc(own);
        if (own.GetAttribute("controlname").IsEmpty()) continue;
        sections += YString("<header1>") + own.GetAttribute("controlname") + "</header1>" + own.GetAttribute("control");
        for (const auto& item : own.SubItems()) {
            if (YCompareNoCase(item->GetName(), "controlitem") == 0) {
                sections += YFormat("<li>{0}</li>", item->GetText());
            }
        }
    }
    if (!sections.IsEmpty()) doc.SetAttribute("info", doc.GetAttribute("info") + sections);
}

void YGraphEditor::PrepareForDocumentation() {
    YControlWithForwardGenerateDocCallback::PrepareForDocumentation();
    for (YGraph* graph : graphs_) graph->PrepareForDocumentation(*this);
}

void YGraphEditor::GenerateDocCallback(YDocumentationContext& context) {
    context.DocumentDeeper([&] {
        for (YGraph* graph : graphs_) graph->GenerateDocCallback(*this, context);
    });
    YControlWithForwardGenerateDocCallback::GenerateDocCallback(context);
}
