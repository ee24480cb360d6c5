#include "ui/controls/values/selector.h"

#include "ui/gui/drawer_using_style.h"
#include "ui/gui/item_features.h"
#include "ui/gui/style.h"
#include "ui/gui/windows.h"
#include "ui/gui/xml_attributes.h"
#include "ui/windowing/window_system.h"

namespace {

constexpr YSize kCellPadding{2, 2};

// Opacities of the style's shape colour.
constexpr uint8_t kBackground = 15, kHovered = 30, kSelected = 90;

}  // namespace

YSelector::YSelector(YControl* parent, const YString& id, YValueHandle value)
    : YControlValue(parent, id, std::move(value)) {
    if (GetValue()) SetItemsFromValue(*GetValue());
    flags.draws_pressed = false;
    SetControlType(YControlType::Switcher);
    ApplyStyleDefaultSizes();
}

// --- the items ---

void YSelector::AddItem(YContent item) { items_.emplace_back(std::move(item)).Edit().alignment = YAlignment::Center; }

void YSelector::ClearItems() {
    items_.clear();
    selection_.Set(0);
}

void YSelector::SetItemsFromValue(const YValue& value) {
    for (int i = 0; i < value.GetItemCount(); ++i) AddItem(value.GetItemContent(i));
    selection_.Set(value.GetItemIndex());
}

void YSelector::OnValueReplaced() {
    items_.clear();
    if (GetValue()) SetItemsFromValue(*GetValue());
    Actualise();
}

YSize YSelector::GetGridSize() const {
    if (!multi_row) return {GetItemCount(), 1};
    const int columns = std::max(column_count, 1);
    return {columns, (GetItemCount() + columns - 1) / columns};
}

YRect YSelector::GetItemRect(int index) const {
    if (index < 0 || index >= GetItemCount()) return {};
    const YRect& area = GetRectangle();
    const YSize grid = GetGridSize();
    const auto x = [&](int column) { return area.left + column * area.Width() / grid.width; };
    const auto y = [&](int row) { return area.top + row * area.Height() / grid.height; };
    const int column = index % grid.width, row = index / grid.width;
    return {x(column), y(row), x(column + 1) - 1, y(row + 1) - 1};
}

int YSelector::ItemAt(YPoint point) const {
    for (int i = 0; i < GetItemCount(); ++i) {
        if (GetItemRect(i).Contains(point)) return i;
    }
    return -1;
}

// --- the selection ---

int YSelector::LimitToItems(int index) const { return std::max(0, std::min(index, GetItemCount() - 1)); }

void YSelector::SetSelectionVariable(int index, bool notify) {
    if (selection_.Set(index)) ApplySelection(notify);
}

void YSelector::SetSelectionVariable(YVariablePointer<int32_t> variable, bool notify) {
    selection_.Bind(variable);
    ApplySelection(notify);
}

void YSelector::ApplySelection(bool notify) {
    if (!unclamped_selection) selection_.Set(LimitToItems(GetSelection()));
    const YWeak alive(this);  // a value may call its owner
    if (GetValue()) GetValue()->SetItem(GetSelection());
    if (!alive) return;
    InvalidateRect(GetVisibleRect());
    if (notify) PostNotify();
}

void YSelector::Invalidate() {
    YControlValue::Invalidate();
    if (GetValue()) selection_.Set(GetValue()->GetItemIndex());
}

void YSelector::SetHover(int index) {
    if (std::exchange(hover_, index) != index) InvalidateRect(GetVisibleRect());
}

bool YSelector::OnMessage(const YSystemEvent& event) {
    if (event.kind == YSystemEvent::LeftButtonDown || event.kind == YSystemEvent::MouseMove) {
        SetHover(ItemAt(ToControl(event.position)));
        if (event.IsButtonDown() && hover_ >= 0) {
            YWindows::Get().WindowSystem().DropSecondPress();  // the choice may bring another item under the pointer
            SetSelectionVariable(hover_, true);
        }
        return true;
    }
    if (event.kind == YSystemEvent::MouseLeave) SetHover(-1);
    const int direction = event.IsKey(YKey::Right) - event.IsKey(YKey::Left);
    if (direction == 0) return YControlValue::OnMessage(event);
    if (event.kind == YSystemEvent::KeyDown) {
        const int beside = GetSelection() + direction;
        if (beside >= 0 && beside < GetItemCount()) SetSelectionVariable(beside, true);
    }
    return true;
}

// --- look ---

YSize YSelector::GetMinimalSize() {
    YMeasuringDrawer drawer(*this);
    YSize cell;
    for (const YContent& item : items_) cell = cell.Max(item.ComputeSize(drawer));
    cell = cell + kCellPadding;
    const YSize grid = GetGridSize();
    return {grid.width * cell.width, grid.height * cell.height};
}

void YSelector::Paint(YDrawer& drawer) {
    const YColor color = drawer.GetColor(YStdColor::Shape);
    if (HasFocus() || background_always) {
        drawer.FillRectangle(GetRectangle(), color.Faded(kBackground), YColorOp::Alphablend);
    }
    for (int i = 0; i < GetItemCount(); ++i) {
        const YRect rect = GetItemRect(i);
        const bool selected = i == GetSelection();
        if (highlighted_selection) {
            GetStyle().PaintSelection(*this, drawer, rect, {.selected = selected}, false);
        } else if (selected || i == hover_) {
            drawer.FillRectangle(rect, color.Faded(selected ? kSelected : kHovered), YColorOp::Alphablend);
        }
        items_[i].Paint(drawer, rect);
    }
}

// --- state ---

bool YSelector::SaveState(YXMLItem& state) {
    const bool written = YControl::SaveState(state);
    if (!SavesValues()) return written;
    state.SetAttributeInt("selected", GetSelection());
    return true;
}

void YSelector::LoadState(YXMLItem& state) {
    const auto selected = YIntegerAttribute(state, "selected");
    if (!selected || !SavesValues()) return YControlValue::LoadState(state);
    YControl::LoadState(state);
    SetSelectionVariable(LimitToItems(*selected));
}
