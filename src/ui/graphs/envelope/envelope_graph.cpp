// An envelope graph's envelope, its notifications, what it stores and what the manual says of it.

#include "ui/graphs/envelope/envelope_graph.h"

#include "base/streams/xml/xml_item.h"
#include "ui/graphs/envelope/envelope_menu.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/documentation/documentation_context.h"

namespace {

constexpr int kMaxUnits = 100;

void ShowUnits(YGraphAxis& axis, YAxisRendererIntegers& marks, int units) {
    const bool numbered = units >= YEnvelopeGraph::kMinUnits && units <= kMaxUnits;
    if (numbered) marks.SetRange(1, units);
    axis.override_renderer = numbered ? &marks : nullptr;
}

}  // namespace

YEnvelopeGraph::YEnvelopeGraph(YEnvelope* envelope) { SetEnvelope(envelope); }

YEnvelopeGraph::~YEnvelopeGraph() {
    if (!units_shown_in_) return;
    units_shown_in_->x_axis.override_renderer = units_shown_in_->y_axis.override_renderer = nullptr;
}

void YEnvelopeGraph::SetEnvelope(YEnvelope* envelope) {
    if (envelope != &own_envelope_) own_envelope_ = {};
    envelope_ = envelope ? envelope : &own_envelope_;
    ranges = {{envelope_->MinX, envelope_->MaxX}, {envelope_->MinY, envelope_->MaxY}};
    drag_.reset();
    before_.clear();
    UpdateAxisRenderers();
    RequestPaint();
}

void YEnvelopeGraph::UpdateAxisRenderers() {
    if (!Editor()) return;
    units_shown_in_ = Editor();
    ShowUnits(Editor()->x_axis, x_units_, visible ? envelope_->OverrideUnitsX : 0);
    ShowUnits(Editor()->y_axis, y_units_, visible ? envelope_->OverrideUnitsY : 0);
}

YEnvelopeGraph::Indices YEnvelopeGraph::GetSelection() const {
    const bool all = envelope_->CountSelectedPoints() == 0;
    Indices indices;
    for (int i = 0; i < Count(); ++i) {
        if (all || Points()[i].Has(Point::kSelected)) indices.push_back(i);
    }
    return indices;
}

// --- notifications ---

void YEnvelopeGraph::PostChange() {
    OnChange.PostOnce({.sender = this});
    OnEnvelopeChange.PostOnce({.sender = this});
    RequestPaint();
}

void YEnvelopeGraph::NotifyChange(bool changed) {
    if (notify_on_change) return PostChange();
    modified_ = changed;
    RequestPaint();
}

bool YEnvelopeGraph::FinishGesture() {
    const bool dragged = std::exchange(drag_, std::nullopt).has_value();
    const bool modified = std::exchange(modified_, false);
    if (dragged) RequestPaint();
    if (modified) PostChange();
    return dragged || modified;
}

// --- presets and state ---

bool YEnvelopeGraph::SavePreset(YXMLItem& item) {
    item.SetAttributeDouble("minx", envelope_->MinX);
    item.SetAttributeDouble("maxx", envelope_->MaxX);
    item.SetAttributeDouble("miny", envelope_->MinY);
    item.SetAttributeDouble("maxy", envelope_->MaxY);
    envelope_->Store(YStoreContext::Saving(item));
    return true;
}

bool YEnvelopeGraph::LoadPreset(YXMLItem& item) {
    envelope_->Store(YStoreContext::Loading(item));
    SetEnvelope(envelope_);
    PostChange();
    return true;
}

bool YEnvelopeGraph::OwnsState() const { return envelope_ == &own_envelope_ && (!Editor() || Editor()->SavesValues()); }

bool YEnvelopeGraph::SaveState(YXMLItem& state) {
    if (OwnsState()) envelope_->Store(YStoreContext::Saving(state));
    return OwnsState();
}

void YEnvelopeGraph::LoadState(YXMLItem& state) {
    if (!OwnsState()) return;
    envelope_->Store(YStoreContext::Loading(state));
    SetEnvelope(envelope_);
}

// --- help ---

void YEnvelopeGraph::GenerateDoc(YXMLItem& doc) {
    if (!enabled) return;
    YDescribeControl(
        doc, "Envelope graph",
        "Envelope graph provides an extremely advanced way to edit any kind of shape you can imagine. An envelope has "
        "a potentially unlimited number of points, connected by several types of curves with adjustable curvature (dot "
        "in the middle) and surroundings of each point can also be automatically smoothed using the smoothness "
        "(horizontal pull rod). You can also literally draw the shape in drawing mode available via the main context "
        "menu.",
        {"<control>Left mouse button</control> can be used to select points. If there is a <i>point</i>, you can move "
         "it (or the entire selection) by dragging it. If there is a <i>curvature circle</i>, you can setup tension by "
         "dragging it. If there is a <i>line</i>, you can drag both edge points of it. If there is a <i>smoothing "
         "controller</i>, you can drag its size. Hold <control>Shift</control> to drag more accurately. Hold "
         "<control>Ctrl</control> to create a new point and remove any points above or below.",
         "<control>Left mouse button double click</control> can be used to create a new point. If there is a "
         "<i>point</i>, it will be removed instead. If there is a <i>curvature circle</i>, zero tension will be set. "
         "If there is a <i>smoothing controller</i>, zero size will be set.",
         "<control>Right mouse button</control> shows a context menu relevant to object under the cursor or the entire "
         "selection. Hold <control>Ctrl</control> to create or remove any points above or below.",
         "<control>Middle mouse button</control> drag creates a new point and removes any points above or below. It is "
         "equal to holding Ctrl and dragging using left mouse button.",
         "<control>Mouse wheel</control> over a point modifies its smoothing controller. If the point is selected, the "
         "entire selection is modified.",
         "<control>Ctrl+A</control> selects all points. <control>Delete</control> deletes all selected points."});
}

void YEnvelopeGraph::GenerateDocCallback(YGraphEditor& editor, YDocumentationContext& context) {
    YEnvelopeGraphMenu menu(editor, *this, {}, GetSelection(), true);
    context.DocumentAsSubWindow(menu);
}
