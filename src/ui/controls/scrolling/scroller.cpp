#include "ui/controls/scrolling/scroller.h"

#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/gui/layout/corner_layout.h"
#include "ui/gui/style.h"
#include "ui/gui/xml_attributes.h"

namespace {

constexpr int kPixelsPerStep = 16;

// A text that wraps needs more height when it is narrow.
int LeastHeightForWidth(const YControl& container, int width) {
    YControl* client = container.GetClientControl();
    if (!client || !client->flags.plastic) return container.minimal_size.height;
    const YSize border = client->layout_border;
    return client->ComputeOuterPlasticSize(YPlastic::HeightForWidth, width - 2 * border.width) + 2 * border.height;
}

// Sets the bar up for a content of at least that length in a view; answers the length that the content gets.
int FitContent(YScrollBar& bar, int least, int view) {
    bar.increase = bar.GetStyle().ScaleY(kPixelsPerStep);
    if (bar.HasVisibleFlag() && least > view) {
        bar.SetRange(0, least, bar.GetPosition(), view);
        return least;
    }
    bar.Reset();
    return view;
}

}  // namespace

YScroller::YScroller(YControl* parent, const YString& id, Bars bars, YControlType type)
    : YControl(parent, id),
      horizontal_bar_(Add<YScrollBar>("hscrollbar", YDirection::Horizontal)),
      vertical_bar_(Add<YScrollBar>("vscrollbar", YDirection::Vertical)),
      container_(Add<YContainer>("container")) {
    auto& frame = AddLayout<YLayoutCorner>();
    frame.layout_space = GetStyle().GetMetric(YStdMetric::ScrollerLayoutSpace);
    frame.bottom.Add(horizontal_bar_).SetVisible(bars & kHorizontalBar);
    frame.right.Add(vertical_bar_).SetVisible(bars & kVerticalBar);
    for (YScrollBar* bar : {&horizontal_bar_, &vertical_bar_}) {
        bar->OnNotify.AddHandler<&YScroller::Actualise>(*this);
    }
    flags.contain_children = flags.draws_pressed = false;
    SetControlType(type);
    ApplyStyleDefaultSizes();
}

void YScroller::LoadFromXml(YXMLItem& element) {
    YControl::LoadFromXml(element);
    if (const auto shown = YSwitchAttribute(element, "hscrollbar")) horizontal_bar_.SetVisible(*shown);
    if (const auto shown = YSwitchAttribute(element, "vscrollbar")) vertical_bar_.SetVisible(*shown);
}

YSize YScroller::GetMinimalSize() {
    return {horizontal_bar_.HasVisibleFlag() ? 0 : container_.minimal_size.width,
            vertical_bar_.HasVisibleFlag() ? 0 : container_.minimal_size.height};
}

void YScroller::RecalculateLayout() {
    {
        const YActualiseGuard guard(*this);
        container_.ComputeMinimalSizes();
    }
    YControl::RecalculateLayout();
    if (!horizontal_bar_.HasVisibleFlag() && !vertical_bar_.HasVisibleFlag()) return;

    const YSize view = GetContentRect().Size().Max({});
    const int width = FitContent(horizontal_bar_, container_.minimal_size.width, view.width);
    const int height = FitContent(vertical_bar_, LeastHeightForWidth(container_, width), view.height);
    container_.StoreSize({width, height});
    container_.offset = {-horizontal_bar_.GetPosition(), -vertical_bar_.GetPosition()};
}

void YScroller::Invalidate() {
    if (!IsActualised()) container_.ComputeMinimalSizes();
    Actualise();
}

bool YScroller::OnMessage(const YSystemEvent& event) {
    return event.kind == YSystemEvent::MouseWheel ? vertical_bar_.OnMessage(event) : YControl::OnMessage(event);
}
