// Where a control and its children lie.

#include "ui/graphics/alpha_mask.h"
#include "ui/gui/layout/layout.h"
#include "ui/gui/renderer.h"
#include "ui/gui/style.h"
#include "ui/gui/window_data.h"
#include "ui/windowing/system_window.h"

namespace {

struct Stretch {
    int32_t start, length;
};

Stretch PlaceAlong(Stretch cell, int32_t own_length, int32_t border, bool fills, bool at_start, bool at_end) {
    if (fills) return {cell.start + border, std::max(cell.length - 2 * border, 0)};
    if (at_start) return {cell.start + border, own_length};
    if (at_end) return {cell.start + cell.length - border - own_length, own_length};
    return {cell.start + (cell.length - own_length) / 2, own_length};
}

}  // namespace

YRect YControl::GetRect() const {
    YPoint corner = position;
    if (!flags.overlay && !(layout_placed_ && flags.layout_absolute)) corner += offset;
    if (!flags.overlay && !layout_placed_ && parent_) corner += parent_->content_rect_.TopLeft();
    return YRect::At(corner, GetShownSize());
}

void YControl::UpdateWindowOrigin() {
    window_origin_ = parent_ ? parent_->window_origin_ + GetRect().TopLeft() : YPoint{};
}

// --- layouts ---

YLayout& YControl::AdoptLayout(std::unique_ptr<YLayout> layout) { return *layouts_.emplace_back(std::move(layout)); }

void YControl::DeleteLayouts() { layouts_.clear(); }

void YControl::SetClientControl(YControl* child) {
    if (client_control_) client_control_->layout_placed_ = false;
    client_control_ = child;
    if (child) child->layout_placed_ = true;
}

void YControl::PlaceInCell(const YRect& cell) {
    using enum YAlignment;
    const bool fills = layout_placement == Fill || flags.plastic;
    const YSize own = GetShownSize();
    const Stretch x =
        PlaceAlong({cell.left, cell.Width()}, own.width, layout_border.width, fills || layout_ratio.width > 0,
                   YTouches(layout_placement, Left), YTouches(layout_placement, Right));
    const Stretch y =
        PlaceAlong({cell.top, cell.Height()}, own.height, layout_border.height, fills || layout_ratio.height > 0,
                   YTouches(layout_placement, Top), YTouches(layout_placement, Bottom));
    position = {x.start, y.start};
    size_.width = x.length;
    if (!IsShownCollapsed() || layout_placement == Fill) size_.height = y.length;
    UpdateWindowOrigin();
}

// --- the placement pass ---

void YControl::RecalculateLayout() {
    if (caption_type_ != YCaptionType::None && !flags.use_parent_help && !HasHelpToShow()) {
        caption_button_flags_ &= ~kYHelpButton;
    }
    PrepareLayout();
    GetStyle().PrepareControl(*this);
    if (YRenderer* renderer = GetRenderer()) renderer->ControlLaidOut(*this);
    LayoutClientArea();
    ComputeVisibleRect();
}

void YControl::LayoutClientArea() {
    YClientRects rects = GetStyle().ComputeClientRects(*this);
    AdjustClientRectangles(rects.client, rects.content);
    placement_rect_ = content_rect_ = rects.content;
    UpdateWindowOrigin();
    for (YControl* child : children_) child->RefreshCollapsedSize();
    for (const auto& layout : layouts_) content_rect_ = layout->Arrange(*this, content_rect_);
    client_rect_ = rects.client.Intersected(content_rect_);
    if (client_control_) client_control_->PlaceInCell(content_rect_);
}

void YControl::ComputeVisibleRect() {
    if (!parent_) {
        visible_rect_ = YRect::Of(GetShownSize());
        return;
    }
    const YRect in_parent = GetRect();
    YRect seen = in_parent.Intersected(parent_->visible_rect_);
    if (!flags.overlay) seen = seen.Intersected(layout_placed_ ? parent_->placement_rect_ : parent_->content_rect_);
    visible_rect_ = seen.Moved(-in_parent.TopLeft());
}

void YControl::RecalculateLayoutRecursive() {
    if (!IsActualised()) return;
    RecalculateLayout();
    for (size_t i = 0; i < children_.size(); ++i) {
        if (children_[i]->visible_) children_[i]->RecalculateLayoutRecursive();
    }
}

// --- actualising ---

bool YControl::IsActualised() const { return WindowData().actualised_; }

void YControl::MarkMinimalSizesComputed(bool computed) { WindowData().minimal_sizes_computed_ = computed; }

void YControl::Actualise() {
    if (!IsActualised()) return;
    if (IsWindow()) return ActualiseWindow();
    if (!visible_) return;
    RecalculateLayoutRecursive();
    InvalidateRect(visible_rect_);
}

void YControl::MeasureWindow() {
    YWindowData& window = WindowData();
    if (control_type_ != YControlType::Window && control_type_ != YControlType::Menu) {
        control_type_ = YControlType::Window;
        ApplyStyleDefaultSizes();
    }
    if (flags.auto_save_state && !window.state_loaded_) {
        window.state_loaded_ = true;
        LoadStateFile();
    }
    RefreshCollapsedSize();
    if (std::exchange(flags.needs_adapt_pass, false)) AdaptSizesRecursive();
    if (flags.auto_detect_minimal_size && !window.minimal_sizes_computed_) {
        ApplyStyleDefaultSizesRecursive();
        ComputeMinimalSizes();
        window.minimal_sizes_computed_ = true;
        const YAdaptSizeFlags grows = GetAdaptSizeFlags();
        flags.resizable_horizontally = grows & kYAdaptWidth;
        flags.resizable_vertically = grows & kYAdaptHeight;
    }
}

void YControl::ActualiseWindow() {
    YWindowData& window = WindowData();
    const bool is_new = !window.actualised_;
    const YSize former_size = GetShownSize();
    {
        const YActualiseGuard guard(*this);
        MeasureWindow();
    }
    const bool has_grown = GetShownSize().Max(former_size) != former_size;
    window.actualised_ = true;
    window.zoom_ = GetZoomedThousand();
    if (!window.background_bitmap && HasOSWindow()) {
        YAlphaMask shape;
        GetStyle().GetWindowShape(*this, shape);
        if (!shape.Size().IsEmpty()) window.system_window->SetRegion(shape.CreateRegion());
    }
    RecalculateLayoutRecursive();
    const bool needs_place = std::exchange(flags.move_to_screen_center, false);
    if (needs_place && !window.position_restored_) {
        CenterOnScreen();
    } else if (has_grown && !flags.size_only_resizing) {
        KeepOnMonitor(is_new ? GetShownSize() : former_size);  // its lower buttons stay within reach
    }
    InvalidateRect(visible_rect_);
    KeepWindowInsideScreen();
    UpdateMouseCursor();
}

// --- hit tests ---

bool YControl::ContainsPoint(YPoint in_window) const { return visible_rect_.Contains(ToControl(in_window)); }

// The corner by which the user sizes a window. It grows with the zoom, and then lies over the control beside it.
bool YControl::IsOnSizeGrip(YPoint in_window) const {
    constexpr int kSizeGrip = 8;
    if (control_type_ != YControlType::Window || !CanBeSized()) return false;
    const YSize from_corner = GetShownSize() - YSize{in_window.x, in_window.y};
    return from_corner.width <= GetStyle().ScaleX(kSizeGrip) && from_corner.height <= GetStyle().ScaleY(kSizeGrip);
}

YControl* YControl::GetChildAt(YPoint in_window) const {
    if (IsOnSizeGrip(in_window)) return nullptr;
    for (YControl* child : children_) {
        if (child->visible_ && child->ContainsPoint(in_window)) return child;
    }
    return nullptr;
}

YControl& YControl::GetDeepestChildAt(YPoint in_window) {
    YControl* child = GetChildAt(in_window);
    return child ? child->GetDeepestChildAt(in_window) : *this;
}

bool YControl::IsInCaption(YPoint point) { return GetStyle().IsInCaption(*this, point); }
