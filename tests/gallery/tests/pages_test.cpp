/*
 * Opens each gallery page in a window at a small and at a large zoom and measures the controls
 * laid out in it. A control must be visible in full, and its rectangle must not meet that of any
 * control before it. Empty controls are passed over.
 */
#include "gallery/page_window.h"
#include "support/screen/screen_test.h"
#include "ui/styles/textured/textured_style.h"

namespace {

constexpr int kRounding = 4;  // pixels that a grid may lose when it shares its width, each share rounded down

struct EveryPage : ScreenTest, testing::WithParamInterface<Page> {
    EveryPage() : ScreenTest({.make_style = YCreateStyle}) { desktop.monitors = {{0, 0, 7680, 4320}}; }
};

TEST_P(EveryPage, CutsAndOverlapsNoControlAtTheSmallestAndLargestZoom) {
    for (const double zoom : {0.8, 2.5}) {
        PageWindow::UseZoom(zoom);
        PageWindow window(GetParam());
        Open(window);
        std::vector<YRect> taken;
        for (const YControl* control : window.GetClientControl()->Children()) {
            SCOPED_TRACE(control->GetID().UTF8() + " at " + std::to_string(zoom));
            if (control->GetSize().IsEmpty()) continue;
            // Positive if a control is clipped or squeezed below its minimum. One 97 pixels wide
            // with a minimum of 100 lacks 3, which kRounding still allows; heights have no such
            // allowance.
            const YSize lacking = control->GetSize().Max(control->minimal_size) - control->GetVisibleRect().Size();
            EXPECT_LE(lacking.width, kRounding);
            EXPECT_EQ(lacking.height, 0);
            for (const YRect& other : taken) EXPECT_FALSE(other.Intersects(control->GetRect()));
            taken.push_back(control->GetRect());
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Gallery, EveryPage, testing::ValuesIn(GalleryPages().begin(), GalleryPages().end()),
                         [](const auto& info) { return info.param.name; });

}  // namespace
