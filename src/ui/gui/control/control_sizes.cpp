// How large a control must be, and what follows when its size changes.

#include <cmath>

#include "base/core/error.h"
#include "ui/gui/layout/layout.h"
#include "ui/gui/style.h"
#include "ui/gui/window_data.h"

namespace {

// In a collapsed size 0 stands for the size that the control has otherwise.
YSize Collapsed(YSize size, YSize collapsed) {
    return {collapsed.width ? collapsed.width : size.width, collapsed.height ? collapsed.height : size.height};
}

}  // namespace

YSize YControl::GetShownSize() const { return IsShownCollapsed() ? Collapsed(size_, collapsed_size_) : size_; }

YSize YControl::GetZoomedMinimalClientSize() const {
    return {GetStyle().ScaleX(minimal_client_size.width), GetStyle().ScaleY(minimal_client_size.height)};
}

void YControl::RefreshCollapsedSize() {
    if (IsShownCollapsed()) collapsed_size_ = GetStyle().GetCaptionSize(*this);
}

void YControl::SetSize(YSize size) {
    if (size == size_) return;
    if (!parent_) {
        size_ = HasOSWindow() ? size.Min(LargestWindowSize(GetWorkArea().Size())) : size;
        return Actualise();
    }
    const YRect former = GetRect();
    size_ = size;
    if (!IsActualised()) return;
    if (layout_placed_) {
        parent_->RecalculateLayoutRecursive();
        parent_->InvalidateRect(parent_->visible_rect_);
    } else {
        RecalculateLayoutRecursive();
        parent_->InvalidateRect(former.United(GetRect()));
    }
}

void YControl::ApplyStyleDefaultSizes() {
    size_ = GetStyle().GetDefaultSize(*this);
    layout_border = GetStyle().GetDefaultLayoutBorder(*this);
    minimal_size = {};
}

void YControl::ApplyStyleDefaultSizesRecursive() {
    if (layout_placed_ && flags.auto_size) size_ = GetStyle().GetDefaultSize(*this);
    for (YControl* child : children_) child->ApplyStyleDefaultSizesRecursive();
}

YAdaptSizeFlags YControl::GetAdaptSizeFlags() {
    PrepareLayout();
    const bool has_client = client_control_ && client_control_->visible_;
    YAdaptSizeFlags all = has_client ? client_control_->GetAdaptSizeFlags() : kYAdaptNone;
    for (size_t i = 0; i < layouts_.size() && all != kYAdaptBoth; ++i) all = all | layouts_[i]->GetAdaptSizeFlags();
    return all;
}

// --- plastic controls ---

int32_t YControl::ComputePlasticSize(YPlastic, int32_t) { YThrowNotImplemented("compute plastic control size"); }

int32_t YControl::ComputeOuterPlasticSize(YPlastic direction, int32_t given) {
    const bool height_given = direction == YPlastic::WidthForHeight;
    const int32_t inner = ComputePlasticSize(direction, GetStyle().OuterToInner(*this, height_given, given));
    return GetStyle().InnerToOuter(*this, !height_given, inner);
}

// Closes in, between the narrowest and the widest shape of the content, on the one that is shaped like the screen.
YSize YControl::ComputePlasticAdaptSize(YSize at_least) {
    const bool was_plastic = std::exchange(flags.plastic, true);
    const auto tightest = [&](int32_t width) {
        const int32_t height = ComputePlasticSize(YPlastic::HeightForWidth, width);
        return YSize{ComputePlasticSize(YPlastic::WidthForHeight, height), height};
    };
    const YSize screen = GetWorkArea().Size().Max({1, 1});
    const double aspect = static_cast<double>(screen.width) / screen.height * plastic_aspect_factor;
    const auto deviation = [&](YSize shape) {
        const double quotient = shape.height * aspect / std::max(shape.width, 1);
        return quotient < 1 ? 1 / quotient : quotient;
    };

    YSize narrow{std::max(GetMinimalSize().width, at_least.width), 0};
    narrow.height = ComputePlasticSize(YPlastic::HeightForWidth, narrow.width);
    YSize wide = tightest(GetStyle().OuterToInner(*this, false, screen.width));
    for (int step = 0; step < 4; ++step) {
        YSize between = tightest(static_cast<int32_t>(std::lround(narrow.height * aspect + wide.height * aspect)) / 2);
        if (between.width == narrow.width || between.width == wide.width) {
            between = tightest((narrow.width + wide.width) / 2);
        }
        if (deviation(wide) < deviation(narrow)) {
            narrow = between;
        } else {
            wide = between;
        }
    }
    flags.plastic = was_plastic;
    return at_least.Max(wide);
}

// --- the two passes ---

YSize YControl::MeasureClientControl(SizePass pass, YSize at_least) {
    YControl& client = *client_control_;
    if (client.flags.plastic) {
        // The client control is as low as it can be or as narrow as it can be, whichever makes the smaller sum.
        YSize low = at_least.Max({0, client.minimal_size.height});
        low = low.Max({client.ComputeOuterPlasticSize(YPlastic::WidthForHeight, low.height), 0});
        YSize narrow = at_least.Max({client.minimal_size.width, 0});
        narrow = narrow.Max({0, client.ComputeOuterPlasticSize(YPlastic::HeightForWidth, narrow.width)});
        return low.width + low.height < narrow.width + narrow.height ? low : narrow;
    }
    if (pass == SizePass::Adapt) return at_least.Max(client.GetShownSize());
    return at_least.Max(client.IsShownCollapsed() ? client.collapsed_size_ : client.minimal_size);
}

YSize YControl::ComputeOuterSize(SizePass pass) {
    const bool minimal = pass == SizePass::Minimal, use_layouts = flags.use_layouts || !minimal;
    YLayoutNeeds needs;
    for (size_t i = 0; use_layouts && i < layouts_.size(); ++i) {
        layouts_[i]->ComputeSize(*this, needs, minimal ? YSizeComputer::Minimal : YSizeComputer::Current);
    }

    YSize client = needs.client.Max(GetZoomedMinimalClientSize());
    bool occupied = use_layouts && client_control_ && client_control_->visible_;
    if (occupied) {
        client = MeasureClientControl(pass, client) + client_control_->layout_border + client_control_->layout_border;
    }
    for (const YControl* child : children_) {
        if (!flags.contain_children || !child->visible_ || child->layout_placed_ || child->flags.overlay) continue;
        client = client.Max(YSize{child->position.x, child->position.y} + child->GetShownSize());
        occupied = true;
    }
    if (flags.plastic_adapt_size) {
        client = ComputePlasticAdaptSize(client);
    } else {
        YSize own = minimal ? GetMinimalSize() : GetPreferredSize();
        if (minimal && flags.ignore_own_minimal_width) own.width = 0;
        client = client.Max(own);
        occupied |= minimal && own.width != 0 && own.height != 0;
    }

    const YSize inner = needs.taken + client - (occupied ? YSize{} : needs.gap_before + needs.gap_after);
    return GetStyle().GetOuterSize(*this, inner.Max(GetStyle().GetDefaultInnerSize(*this)), true);
}

void YControl::ComputeMinimalSizes() {
    PrepareLayout();
    GetStyle().PrepareControl(*this);
    for (size_t i = 0; i < children_.size(); ++i) children_[i]->ComputeMinimalSizes();

    YSize least = ComputeOuterSize(SizePass::Minimal);
    RefreshCollapsedSize();
    if (IsShownCollapsed()) least.height = std::max(least.height, collapsed_size_.height);
    YSize frame;
    for (const YControl* child : children_) {
        if (flags.contain_children && child->visible_ && child->flags.independent_of_switch) {
            frame = child->minimal_size;
        }
    }
    least = least.Max(frame);

    if (flags.auto_detect_minimal_size) {
        if (flags.keep_minimal_size) {
            least = minimal_size;
        } else {
            minimal_size = least;
        }
    }
    if (flags.minimal_size_to_layout_ratio) layout_ratio = minimal_size;
    if (!flags.auto_size) return;

    // A window stays larger than it must be only where its content has a use for the room.
    const YAdaptSizeFlags grows = IsWindow() && !flags.keep_window_size ? GetAdaptSizeFlags() : kYAdaptBoth;
    YSize size = least;
    if (!flags.exact_width && (grows & kYAdaptWidth)) size.width = std::max(size_.width, least.width);
    if (!flags.exact_height && (grows & kYAdaptHeight)) size.height = std::max(size_.height, least.height);
    SetSize(size);
}

void YControl::RecomputeAllSizes() {
    const YActualiseGuard guard(*this);
    if (flags.auto_size) size_ = {};
    MarkMinimalSizesComputed(false);
    ComputeMinimalSizes();
}

void YControl::RecomputeMinimalSize() {
    RecomputeAllSizes();
    if (layout_placed_ && parent_) {
        parent_->Actualise();
    } else {
        Actualise();
    }
}

YSize YControl::AdaptSize() {
    PrepareLayout();
    const YSize preferred = ComputeOuterSize(SizePass::Adapt);
    SetSize(size_.Max(preferred));
    minimal_size = preferred;
    return preferred;
}

void YControl::AdaptSizesRecursive() {
    for (size_t i = 0; i < children_.size(); ++i) children_[i]->AdaptSizesRecursive();
    if (flags.adapt_size) AdaptSize();
}

// --- collapsing ---

void YControl::SetCollapsed(bool collapsed) {
    if (IsShownCollapsed() == collapsed) return;
    const YWeak alive(this);
    const YSize window_size = window_->GetShownSize();
    collapsed_ = collapsed;
    for (YControl* linked = linked_control; linked && linked->collapsed_ != collapsed;
         linked = linked->linked_control) {
        linked->collapsed_ = collapsed;
    }
    OnCollapsedChanged();
    if (alive && !collapsed) OnExpand.Raise({.sender = this});
    if (alive && IsActualised()) ProcessMessage({.kind = YSystemEvent::CollapsedChanged});
    if (!alive) return;
    if (parent_ && collapsed && window_growth_) window_->size_ = window_growth_->TakenFrom(*window_, window_size);
    if (!IsActualised()) return;

    RefreshCollapsedSize();
    if (parent_ && collapsed && flags.shrink_with_collapse) {
        GetStyle().CollapseShrink(*window_);
        window_->flags.save_window_size = false;
    }
    MarkMinimalSizesComputed(false);
    window_->Actualise();
    if (!collapsed) window_growth_.emplace(*window_, window_size);
}
