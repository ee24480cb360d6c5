/*
 * Places child controls in a grid and lets the user drag the bars between them. Columns and rows
 * are two YSplitterAxis objects that hold the sizes and do the arithmetic in one direction. The
 * code here collects the minimums from the cells, lets both axes distribute the room and places
 * the children by the result; a drag changes sizes in the axes and then calls Actualise.
 * SetDimensions has to come before calls that name a cell, since cells are indexed without a
 * check.
 */
#include "ui/controls/containers/splitter.h"

#include "base/core/text/format.h"
#include "ui/gui/style.h"
#include "ui/gui/xml_attributes.h"

namespace {

constexpr int kMaxCellsInALine = 256;
constexpr double kLargestStoredSize = 1e6;

YSize NeededSize(const YControl* control) {
    // The border counts once for each side. An empty cell still asks for one pixel each way.
    return control ? control->minimal_size + control->layout_border + control->layout_border : YSize{1, 1};
}

void SaveSizes(YXMLItem& state, const YString& key, const YSplitterAxis& axis) {
    for (int i = 0; i < axis.Count(); ++i) state.SetAttributeDouble(YFormat(key, i), axis.records[i].size);
}

void LoadSizes(const YXMLItem& state, const YString& key, YSplitterAxis& axis) {
    for (int i = 0; i < axis.Count(); ++i) {
        double& size = axis.records[i].size;
        YReadAttribute(state, YFormat(key, i), size);
        // Keeps a stored size from being negative or too large for the axes, which convert to int:
        // even 256 sizes of 1e6 add up to 2.56e8.
        size = std::clamp(size, 0.0, kLargestStoredSize);
    }
}

}  // namespace

YSplitter::YSplitter(YControl* parent, const YString& id) : YPanel(parent, id) {
    flags.mouse_feedback = true;
    SetControlType(YControlType::NoBackground);
    ApplyStyleDefaultSizes();
}

// --- the cells ---

// Calls visit(cell, place) row by row.
template <typename Visit>
void YSplitter::ForEachCell(Visit visit) {
    for (int y = 0; y < rows_.Count(); ++y) {
        for (int x = 0; x < columns_.Count(); ++x) visit(cells_[y][x], YPoint{x, y});
    }
}

void YSplitter::SetDimensions(YSize columns_and_rows) {
    // Each count is held between 0 and 256, so {-1, 300} becomes {0, 256}.
    const YSize count = columns_and_rows.Max({}).Min({kMaxCellsInALine, kMaxCellsInALine});
    columns_.records.resize(count.width);
    rows_.records.resize(count.height);
    cells_.resize(count.height);
    for (auto& row : cells_) row.resize(count.width);
    // A bar that was being dragged may no longer exist.
    dragged_ = {};
    Actualise();
}

void YSplitter::SetControl(YPoint cell, YControl* child) {
    cells_[cell.y][cell.x].control = child;
    // Null empties the cell and leaves the sizes of its column and row.
    if (!child) return;
    child->SetLayoutPlaced(true);
    // The size belongs to the whole column, so of several children in it the last one set decides;
    // the same goes for the row below.
    columns_.records[cell.x].size = child->layout_ratio.width;
    rows_.records[cell.y].size = child->layout_ratio.height;
}

bool YSplitter::SetCellExpanded(YPoint cell, bool expanded) {
    if (std::exchange(cells_[cell.y][cell.x].expanded, expanded) == expanded) return false;
    // A column or row is expanded as long as one of its cells is, so all are cleared and then set
    // again from the cells. In a 2 by 1 grid, collapsing {0, 0} collapses column 0, but row 0
    // stays expanded through {1, 0}.
    for (YSplitterAxis* axis : {&columns_, &rows_}) {
        for (auto& record : axis->records) record.expanded = false;
    }
    ForEachCell([this](const Cell& each, YPoint at) {
        if (each.expanded) columns_.records[at.x].expanded = rows_.records[at.y].expanded = true;
    });
    return true;
}

// Sets the sizes without a layout; the next Distribute scales them along with the others.
void YSplitter::FitCellToControl(const YControl& child) {
    ForEachCell([&](const Cell& cell, YPoint at) {
        if (cell.control != &child) return;
        columns_.records[at.x].size = NeededSize(&child).width;
        rows_.records[at.y].size = NeededSize(&child).height;
    });
}

// --- layout ---

void YSplitter::ComputeMinimums() {
    // The margins on both sides are part of the bar's size: a metric of 4 with a margin of 2 takes
    // 8 pixels. Paint takes them off again.
    columns_.bar_size = GetStyle().GetMetric(YStdMetric::VSplitterSize) + 2 * bar_margin;
    rows_.bar_size = GetStyle().GetMetric(YStdMetric::HSplitterSize) + 2 * bar_margin;
    for (YSplitterAxis* axis : {&columns_, &rows_}) {
        // The minimums can only grow in the loop below, so without this reset they would not
        // follow a child that now needs less.
        for (auto& record : axis->records) record.minimum = 1;
    }
    ForEachCell([this](const Cell& cell, YPoint at) {
        const YSize needed = NeededSize(cell.control) + YSize{1, 1};  // sizes are rounded down
        int &width = columns_.records[at.x].minimum, &height = rows_.records[at.y].minimum;
        // The neediest cell decides: needs of 80 and 120 in one column give a minimum of 121, with
        // the extra pixel from above.
        width = std::max(width, needed.width);
        height = std::max(height, needed.height);
    });
}

YSize YSplitter::GetMinimalSize() {
    ComputeMinimums();
    return {columns_.MinimalLength(), rows_.MinimalLength()};
}

YAdaptSizeFlags YSplitter::GetAdaptSizeFlags() {
    YAdaptSizeFlags grows = kYAdaptNone;
    ForEachCell([&](const Cell& cell, YPoint) {
        // Empty cells and hidden children have no say in whether the splitter grows.
        if (!cell.control || !cell.control->HasVisibleFlag()) return;
        if (cell.control->layout_ratio.width > 0) grows = grows | kYAdaptWidth;
        if (cell.control->layout_ratio.height > 0) grows = grows | kYAdaptHeight;
    });
    return grows;
}

void YSplitter::RecalculateLayout() {
    YPanel::RecalculateLayout();
    // Distribute raises sizes to the minimums, so these must be up to date before it runs.
    ComputeMinimums();
    columns_.Distribute(GetRectangle().Width());
    rows_.Distribute(GetRectangle().Height());
    ForEachCell([this](const Cell& cell, YPoint at) {
        const YRect rect{columns_.Start(at.x), rows_.Start(at.y), columns_.End(at.x), rows_.End(at.y)};
        // The axes count from 0, so the rectangle is moved to the splitter's own corner.
        if (cell.control) cell.control->PlaceInCell(rect.Moved(GetRectangle().TopLeft()));
    });
}

// --- the bars ---

void YSplitter::Paint(YDrawer& drawer) {
    const YRect& area = GetRectangle();
    // Works out both kinds of bar as vertical ones: for rows the area is transposed, and each bar
    // is transposed back before it is painted.
    const auto paint_bars = [&](const YSplitterAxis& axis, std::optional<int> dragged, bool vertical) {
        const YRect along = vertical ? area : area.Transposed();
        // Stops before the last column or row, which has no bar after it.
        for (int i = 0; i + 1 < axis.Count(); ++i) {
            const YRect bar = YRect::At({along.left + axis.End(i) + 1, along.top}, {axis.bar_size, along.Height()})
                                  .Deflated(bar_margin, 0);
            GetStyle().PaintSplitter(*this, drawer, vertical ? bar : bar.Transposed(), vertical, dragged == i);
        }
    };
    paint_bars(columns_, dragged_.column, true);
    paint_bars(rows_, dragged_.row, false);
}

YSplitter::Bars YSplitter::GetBarsAt(YPoint point) const {
    // Each axis tests one coordinate only, so a point far above the splitter could otherwise still
    // hit a column's bar.
    if (!GetRectangle().Contains(point)) return {};
    return {columns_.BarAt(ToGrid(point).x), rows_.BarAt(ToGrid(point).y)};
}

void YSplitter::BeginDrag(YPoint point) {
    dragged_ = GetBarsAt(point);
    if (!dragged_) return;
    grab_offset_ = ToGrid(point);
    // The bar's first pixel is End + 1. With End at 99, a press at 103 gives an offset of 3; a
    // move to 120 then puts the bar's start at 117, so it doesn't jump under the pointer.
    if (dragged_.column) grab_offset_.x -= columns_.End(*dragged_.column) + 1;
    if (dragged_.row) grab_offset_.y -= rows_.End(*dragged_.row) + 1;
    Invalidate();
}

void YSplitter::DragBars(YPoint point) {
    const YPoint place = ToGrid(point) - grab_offset_;
    if (dragged_.column) columns_.MoveBar(*dragged_.column, place.x);
    if (dragged_.row) rows_.MoveBar(*dragged_.row, place.y);
    Actualise();
}

bool YSplitter::OnMessage(const YSystemEvent& event) {
    const bool released = event.kind == YSystemEvent::LeftButtonUp;
    // Clears the drag and repaints if there was one. Other events that end gestures still go on to
    // the base class below.
    if ((released || event.EndsGestures()) && std::exchange(dragged_, {})) Invalidate();
    if (event.kind == YSystemEvent::LeftButtonDown) {
        BeginDrag(ToControl(event.position));
    } else if (event.kind == YSystemEvent::MouseMove && dragged_) {
        DragBars(ToControl(event.position));
    } else if (!released) {
        return YPanel::OnMessage(event);
    }
    return true;
}

YStdCursor YSplitter::GetCursorAt(YPoint point, YCursor*& own) {
    // During a drag the cursor keeps to the dragged bars, even where a minimum has stopped them
    // and the pointer has moved on.
    const Bars bars = dragged_ ? dragged_ : GetBarsAt(point);
    if (bars.column) return bars.row ? YStdCursor::Size : YStdCursor::ArrowLR;
    return bars.row ? YStdCursor::ArrowUD : YPanel::GetCursorAt(point, own);
}

// --- XML ---

void YSplitter::LoadFromXml(YXMLItem& element) {
    YPanel::LoadFromXml(element);
    if (const auto background = YSwitchAttribute(element, "background")) {
        SetControlType(*background ? YControlType::Control : YControlType::NoBackground);
    }
    SetDimensions({YIntegerAttribute(element, "columns").value_or(1), YIntegerAttribute(element, "rows").value_or(1)});
    size_t next = 0;
    ForEachCell([&](Cell&, YPoint at) {
        // Children fill the cells in their own order, row by row. Cells left over stay empty, and
        // children left over get no cell.
        if (next < Children().size()) SetControl(at, Children()[next++]);
    });
}

bool YSplitter::SaveState(YXMLItem& state) {
    YPanel::SaveState(state);
    // The key patterns must match those in LoadState; the first row is stored under row0, the
    // first column under columns0.
    SaveSizes(state, "row{0}", rows_);
    SaveSizes(state, "columns{0}", columns_);
    return true;
}

void YSplitter::LoadState(YXMLItem& state) {
    // Loading the state of the children can run code that destroys the splitter.
    const YWeak alive(this);
    YPanel::LoadState(state);
    if (!alive) return;
    LoadSizes(state, "row{0}", rows_);
    LoadSizes(state, "columns{0}", columns_);
}
