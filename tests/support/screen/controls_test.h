/*
 * A test fixture whose windows get a style that can also operate and paint scroll bars. The
 * constructor replaces the style factory in the services before ScreenTest receives them, so the
 * caller's other settings pass through unchanged.
 */
#pragma once

#include "support/screen/screen_test.h"
#include "ui/controls/scrolling/scroll_bar.h"

// ScreenTest for the rooms from controls/ on: its plain style also works scroll bars, whose arrows are 10 pixels long.
class ControlsTest : public ScreenTest {
public:
    static constexpr int kArrow = 10;

    explicit ControlsTest(YWindowsServices services = {}) : ScreenTest(WithStyle(std::move(services))) {}

private:
    class ScrollingStyle final : public PlainStyle {
        void HandleScrollBarMouse(YControl& bar, const YSystemEvent& event) const override {
            // The cast is unchecked, so this may be called for scroll bars only.
            static_cast<YScrollBar&>(bar).HandleMouse(kArrow, event);
        }
        bool PaintBackground(YControl& control, YDrawer& drawer) override {
            PlainStyle::PaintBackground(control, drawer);
            if (auto* bar = dynamic_cast<YScrollBar*>(&control)) {
                const YScrollBar::Thumb thumb = bar->ComputeThumb(kArrow, kArrow);
                // The rectangle is laid out for a horizontal bar, with 0 to 9 across it; a
                // vertical bar gets it with the axes swapped.
                const YRect along{thumb.start, 0, thumb.end, kArrow - 1};
                drawer.FillRectangle(bar->IsVertical() ? along.Transposed() : along, kSelection, YColorOp::Alphablend);
            }
            return true;
        }
    };

    static YWindowsServices WithStyle(YWindowsServices services) {
        services.make_style = [](YWindows& windows, const YXMLItem*) {
            windows.SetStyle(std::make_unique<ScrollingStyle>());
            // Initialize reaches the style through the windows, so SetStyle has to come first.
            windows.GetStyle().Initialize(&windows);
        };
        return services;
    }
};
