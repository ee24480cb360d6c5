#include "controls/scrolling/viewer.h"

#include <cmath>

#include "controls/basic/static.h"
#include "gui/drawer_using_style.h"
#include "gui/layout/area_layouts.h"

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
    text.minimal_client_size = minimal_client_size = ChooseSize(content, drawer, room).Min(room);
}

YViewerWindow::YViewerWindow(YControl* owner, const YString& id, const YContent& content, const YString& title)
    : YWindow(owner, id, title.IsEmpty() ? YTranslate("Information") : title),
      viewer(Add<YViewer>("viewer", content)),
      buttons(*this, false) {
    viewer.SetControlType(YControlType::NoBackground);
    SetClientControl(&viewer);
}
