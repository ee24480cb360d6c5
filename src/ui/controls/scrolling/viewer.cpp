#include "ui/controls/scrolling/viewer.h"

#include <cmath>

#include "ui/controls/basic/button.h"
#include "ui/controls/basic/static.h"
#include "ui/gui/drawer_using_style.h"
#include "ui/gui/layout/area_layouts.h"
#include "ui/gui/style.h"

namespace {

constexpr int kMargin = 10;

// A box of the content's area that is shaped like `room`.
YSize ChooseSize(const YContent& content, YDrawer& drawer, YSize room) {
    YSize size = content.ComputeSize(drawer);
    if (size.width > room.width) {
        size = {room.width, content.GetHeightForWidth(drawer, room.width)};
        if (size.height > room.height) return room;
    }
    const double area = static_cast<double>(size.width) * size.height;
    const int width = std::max(YPointF::Truncate(std::sqrt(area * room.width / room.height)), room.width / 4);
    return {width, content.GetHeightForWidth(drawer, width)};
}

// Rounded up, so that the zoom gives the size back.
YSize Unzoomed(YSize size, YDrawer& drawer) {
    constexpr int kUnit = 1000;
    const auto divided = [](int side, int zoomed_unit) { return (side * kUnit + zoomed_unit - 1) / zoomed_unit; };
    return {divided(size.width, std::max(drawer.ScaleX(kUnit), 1)),
            divided(size.height, std::max(drawer.ScaleY(kUnit), 1))};
}

}  // namespace

YViewer::YViewer(YControl* parent, const YString& id, const YContent& content)
    : YScroller(parent, id, kVerticalBar, YControlType::Panel) {
    AddLayout<YLayoutOccupyBorder>(kMargin, kMargin, kMargin, kMargin);
    auto& text = GetContainer().Add<YStaticMultiLine>("static", content);
    text.flags.plastic = true;
    text.flags.upper_case_text = false;
    GetContainer().SetClientControl(&text);

    YMeasuringDrawer drawer(text);
    const YSize screen = GetWorkArea().Size();
    const YSize room = YSize{screen.width / 2, screen.height / 2}.Max({1, 1});
    YSize size = ChooseSize(content, drawer, room);
    // The gap before the bar is taken from the text.
    const int gap =
        GetStyle().GetMetric(YStdMetric::ScrollerLayoutSpace) + GetStyle().GetMetric(YStdMetric::DefLayoutSpace);
    size.height = std::max(size.height, content.GetHeightForWidth(drawer, size.width - gap));
    text.minimal_client_size = minimal_client_size = Unzoomed(size.Min(room), drawer);
}

YViewerWindow::YViewerWindow(YControl* owner, const YString& id, const YContent& content, const YString& title)
    : YWindow(owner, id, title.IsEmpty() ? YTranslate("Information") : title),
      viewer(Add<YViewer>("viewer", content)),
      buttons(*this, false) {
    viewer.SetControlType(YControlType::NoBackground);
    SetClientControl(&viewer);
    buttons.ok.usage = YGetUsage(YStdButton::Close);
    viewer.SetHelp(YTranslate("<name>Viewer</name> shows a text. Scroll or enlarge the window if it doesn't fit."));
}
