#include "ui/controls/basic/check_grid.h"

#include "ui/controls/control_doc.h"
#include "ui/graphics/text/font.h"
#include "ui/gui/drawer_using_style.h"

namespace {

constexpr YColorOp kBlend = YColorOp::Alphablend;
constexpr uint8_t kBand = 4, kInactiveLine = 10, kActiveLine = 32, kFaint = 40, kMark = 70, kSquare = 150;  // opacities
constexpr int kSpace = 4;

// With some space; 0 when all are empty.
int WidthOfLabels(const std::vector<YString>& labels, YFont& font) {
    int width = 0;
    for (const YString& label : labels) {
        if (!label.IsEmpty()) width = std::max(width, font.MeasureText(label).width + kSpace);
    }
    return width;
}

}  // namespace

// Neighbouring cells share the line between them.
struct YCheckGrid::Geometry {
    YRect area;
    YSize count;

    int X(int column) const { return area.left + (area.right - area.left) * column / count.width; }
    int Y(int row) const { return area.top + (area.bottom - area.top) * row / count.height; }
    YRect RectOf(const YRect& cells) const {
        return {X(cells.left), Y(cells.top), X(cells.right + 1), Y(cells.bottom + 1)};
    }
};

YCheckGrid::YCheckGrid(YControl* parent, const YString& id, YSize cells, bool no_background) : YControl(parent, id) {
    flags.tab_stop = false;
    if (no_background) SetControlType(YControlType::NoBackground);
    ApplyStyleDefaultSizes();
    Resize(cells);
    active_range = YRect::Of(count_);
    row_labels.resize(static_cast<size_t>(count_.height));
    column_labels.resize(static_cast<size_t>(count_.width));
}

void YCheckGrid::Resize(YSize cells) {
    count_ = cells.Max({1, 1});
    cells_.resize(static_cast<size_t>(count_.height));
    for (auto& row : cells_) row.resize(static_cast<size_t>(count_.width));
}

void YCheckGrid::Bind(YPoint cell, bool* variable) { cells_.at(cell.y).at(cell.x) = variable; }

void YCheckGrid::MarkColumnZero() { marked_columns.insert(std::ranges::lower_bound(marked_columns, 0), 0); }

// --- sizes ---

YCheckGrid::Sizes YCheckGrid::ComputeSizes() const {
    YMeasuringDrawer drawer(*this);
    YFont& small = drawer.GetFont(YStdFont::Small);
    const int row_label = WidthOfLabels(row_labels, small), column_label = WidthOfLabels(column_labels, small);
    const int odd = square_cells ? 0 : 1;  // a circle has a middle pixel
    const int width = std::max(drawer.ScaleX(10) + (column_label > 0 ? kSpace : 0), column_label);
    const int height = std::max(drawer.ScaleY(10), row_label > 0 ? small.LineHeight() : 0);
    return {.labels = {row_label, column_label > 0 ? small.LineHeight() : 0}, .cell = {width | odd, height | odd}};
}

YCheckGrid::Sizes YCheckGrid::ComputeLinkedSizes() const {
    Sizes sizes = ComputeSizes();
    for (const YCheckGrid* grid = linked_grid; grid && grid != this; grid = grid->linked_grid) {
        const Sizes other = grid->ComputeSizes();
        sizes.labels.width = std::max(sizes.labels.width, other.labels.width);
        sizes.cell.height = std::max(sizes.cell.height, other.cell.height);
    }
    return sizes;
}

YSize YCheckGrid::GetMinimalSize() {
    const auto [labels, cell] = ComputeLinkedSizes();
    const int space = compact ? 0 : kSpace;
    return labels + YSize{count_.width * (cell.width + space), count_.height * (cell.height + space)};
}

YCheckGrid::Geometry YCheckGrid::ComputeGeometry() const {
    const YRect& client = GetRectangle();
    const YSize labels = ComputeLinkedSizes().labels;
    return {{client.left + labels.width, client.top + labels.height, client.right, client.bottom}, count_};
}

// --- input ---

std::optional<YPoint> YCheckGrid::CellFromPoint(YPoint point) {
    const YRect area = ComputeGeometry().area;
    if (!area.Contains(point)) return std::nullopt;
    const YPoint cell{(point.x - area.left) * count_.width / std::max(area.right - area.left, 1),
                      (point.y - area.top) * count_.height / std::max(area.bottom - area.top, 1)};
    return active_range.Intersected(YRect::Of(count_)).Contains(cell) ? std::optional(cell) : std::nullopt;
}

void YCheckGrid::SetCell(YPoint cell, bool on) {
    if (!on && !allow_off) return;
    if (on && !toggle_mode) {
        for (int y = 0; y < count_.height; ++y) {
            for (int x = 0; x < count_.width; ++x) {
                const bool rival = (one_per_row && (one_per_column || y == cell.y)) || (one_per_column && x == cell.x);
                if (rival && cells_[y][x]) *cells_[y][x] = false;
            }
        }
    }
    if (bool* value = cells_.at(cell.y).at(cell.x)) *value = on;
    PostNotify();
    Invalidate();
}

bool YCheckGrid::OnMessage(const YSystemEvent& event) {
    const bool press = event.IsButtonDown() || event.IsDoubleClick();
    const bool moves = event.kind == YSystemEvent::MouseMove;
    const bool left = press ? event.Button() == 0 : moves && (event.key_flags & YKeyFlag::LeftButton);
    const bool right = press ? event.Button() == 1 : moves && (event.key_flags & YKeyFlag::RightButton);
    const std::optional<YPoint> cell = left || right ? CellFromPoint(ToControl(event.position)) : std::nullopt;
    if (!cell) return YControl::OnMessage(event);
    const bool* value = cells_[cell->y][cell->x];
    if (press) flips_off_ = toggle_mode && value && *value;
    SetCell(*cell, left && !event.Ctrl() && !flips_off_);
    return true;
}

YStdCursor YCheckGrid::GetCursorAt(YPoint point, YCursor*& own) {
    return CellFromPoint(point) ? YStdCursor::Link : YControl::GetCursorAt(point, own);
}

// --- painting ---

void YCheckGrid::Paint(YDrawer& drawer) {
    const Geometry geometry = ComputeGeometry();
    PaintLabels(drawer, geometry);
    PaintRuling(drawer, geometry);
    PaintCells(drawer, geometry);
}

void YCheckGrid::PaintLabels(YDrawer& drawer, const Geometry& g) const {
    const YRect& client = GetRectangle();
    const auto paint = [&](const YString& label, const YRect& rect, bool active) {
        if (label.IsEmpty()) return;
        drawer.AlignedTextOut(drawer.GetFont(YStdFont::Small), rect, label, TextCenter | TextVCenter | TextSingleLine,
                              drawer.GetColor(YStdColor::Shape).Faded(active ? 255 : kFaint));
    };
    for (int x = 0; x < std::min<int>(count_.width, std::ssize(column_labels)); ++x) {
        paint(column_labels[x], {g.X(x), client.top, g.X(x + 1), g.area.top},
              x >= active_range.left && x <= active_range.right);
    }
    for (int y = 0; y < std::min<int>(count_.height, std::ssize(row_labels)); ++y) {
        paint(row_labels[y], {client.left, g.Y(y), g.area.left, g.Y(y + 1)},
              y >= active_range.top && y <= active_range.bottom);
    }
}

void YCheckGrid::PaintRuling(YDrawer& drawer, const Geometry& g) const {
    const YColor ink = drawer.GetColor(YStdColor::Shape);
    const auto rule = [&](const YRect& cells, YColor color) {
        const YRect rect = g.RectOf(cells);
        for (int x = cells.left; x <= cells.right + 1; ++x) {
            drawer.FillVerticalLine(g.X(x), rect.top, rect.bottom, color, kBlend);
        }
        for (int y = cells.top; y <= cells.bottom + 1; ++y) {
            drawer.HorizontalLine(rect.left, g.Y(y), rect.right, color, kBlend);
        }
    };
    const auto shade = [&](const YRect& cells, YColor color) { drawer.FillRectangle(g.RectOf(cells), color, kBlend); };

    const YRect all = YRect::Of(count_), active = active_range.Intersected(all);
    rule(all, ink.Faded(kInactiveLine));
    for (int x = 1; x < count_.width; x += 2) shade({x, 0, x, all.bottom}, ink.Faded(kBand));
    for (int y = 1; y < count_.height; y += 2) shade({0, y, all.right, y}, ink.Faded(kBand));
    if (active.IsEmpty()) return;
    rule(active, ink.Faded(kActiveLine));
    for (const int y : marked_rows) shade({active.left, y, active.right, y}, ink.Faded(kMark));
    for (const int x : marked_columns) shade({x, active.top, x, active.bottom}, ink.Faded(kMark));
}

void YCheckGrid::PaintCells(YDrawer& drawer, const Geometry& g) const {
    const YColor shape = drawer.GetColor(YStdColor::Shape);
    const int radius =
        std::min((g.area.Width() - 1) / count_.width, (g.area.Height() - 1) / count_.height) / 2 - kSpace;
    for (int y = 0; y < count_.height; ++y) {
        for (int x = 0; x < count_.width; ++x) {
            if (!cells_[y][x] || !*cells_[y][x]) continue;
            const YRect rect = g.RectOf({x, y, x, y});
            const YColor color = shape.Faded(active_range.Contains(YPoint{x, y}) ? 255 : kFaint);
            if (square_cells) {
                drawer.FillRectangle(rect.Deflated(compact ? 1 : 2), color.Faded(kSquare), kBlend);
            } else {
                drawer.FillCircle(rect.Center(), radius, color, kBlend);
            }
        }
    }
}

void YCheckGrid::GenerateDoc(YXMLItem& doc) {
    YControl::GenerateDoc(doc);
    YDescribeControl(doc, "Check grid", "Check grid controls a grid of on/off values.");
    YAddDocSentences(doc, {toggle_mode ? YString("<control>Left mouse button</control> toggles value of an item.")
                                       : "<control>Left mouse button</control> click and drag turns the items on.",
                           "<control>Right mouse button</control> click and drag turns the items off. You can also use "
                           "the <control>left mouse button while holding ctrl key</control>."});
}
