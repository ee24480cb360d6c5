// What only a real pointer, keyboard, clipboard and screen can show of the controls.

#include <gtest/gtest.h>

#include <cmath>

#include "base/core/module.h"
#include "base/core/threads/gui_thread.h"
#include "base/values/frequency.h"
#include "base/values/unit_values.h"
#include "support/desktop/x_desktop.h"
#include "support/eventually.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/knob.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/windows.h"
#include "ui/styles/textured/textured_style.h"
#include "ui/windowing/window_system.h"

namespace {

class RealWindow : public testing::Test {
protected:
    RealWindow() {
        desktop.Settle();
        YGuiThread::Call([this] {
            YWindows::CreateInstance({.make_style = YCreateStyle});
            window = std::make_unique<YWindow>(nullptr, u"Controls", u"Controls");
            window->flags.auto_save_state = window->flags.close_on_deactivate = false;
            window->minimal_client_size.width = 300;
            auto& column = window->AddLayout<YLayoutVertical>();
            edit = &column.Add(window->Add<YEdit>("Name"));
            knob = &column.Add(window->Add<YKnob>("Gain", &gain));
            window->Show();
            window->ActivateWindow();
            edit->SetFocus();
        });
        EXPECT_TRUE(Eventually([this] { return desktop.Shown("Controls") == desktop.Focus(); }));
    }
    ~RealWindow() override {
        YGuiThread::Call([this] { window.reset(); });
    }

    template <typename Condition>
    static bool Soon(Condition condition) {
        return Eventually([&] { return YGuiThread::Ask(condition); });
    }
    bool Shows(const std::string& text) {
        return Soon([&] { return edit->GetText().UTF8() == text; });
    }
    bool IsMapped(const YRect& place) const {
        return std::ranges::any_of(desktop.Children(desktop.Connection().root), [&](xcb_window_t id) {
            return desktop.IsShown(id) &&
                   desktop.Rect(id) == YPixelRect{place.left, place.top, place.Width(), place.Height()};
        });
    }

    XDesktop& desktop = XDesktop::Get();
    const std::shared_ptr<YModule> module = YGetModule();
    YValueGain gain{0.0, -24, 24};
    std::unique_ptr<YWindow> window;
    YEdit* edit = nullptr;
    YKnob* knob = nullptr;
};

TEST_F(RealWindow, AKnobCountsEveryPixelWhenEventsPileUp) {
    const YPoint dial = YGuiThread::Ask([this] { return knob->GetScreenOrigin() + YPoint{15, 15}; });
    XDesktop::User(XDesktop::MoveTo({dial.x, dial.y}) + "mousedown 1");
    ASSERT_TRUE(Soon([this] { return knob->mouse.left_pressed; }));
    std::string burst;
    for (int i = 0; i < 20; ++i) burst += "mousemove_relative -- 0 -1 ";
    for (int pixels = 20; pixels <= 100; pixels += 20) {
        YGuiThread::Call([&] { XDesktop::User(burst); });  // meanwhile nobody reads the events
        ASSERT_TRUE(Soon([&] { return std::abs(gain.GetNormalized() - 0.5 - pixels / 500.0) < 1e-6; })) << pixels;
    }
    XDesktop::User("key Escape mouseup 1");
    EXPECT_TRUE(Soon([this] { return !knob->mouse.left_pressed && gain.GetNormalized() == 0.5; }));
}

TEST_F(RealWindow, AnEditTakesWhatAGermanKeyboardTypes) {
    XDesktop::Run("setxkbmap de");
    // Keys by their places: 50 is Shift, 21 the dead accent, 92 AltGr.
    XDesktop::User("keydown 50 key 42 keyup 50 key 27 47 20 26 65 21 26 65 keydown 92 key 24 keyup 92");
    EXPECT_TRUE(Shows(YString(u"Gr\u00F6\u00DFe \u00E9 @").UTF8()));
    XDesktop::Run("setxkbmap us");
}

TEST_F(RealWindow, AnyScriptGoesFromAnotherProgramThroughAnEditAndBack) {
    const std::string text = YString(u"\u0416\u0443\u043A \u4E2D\u6587 \U0001F600").UTF8();
    const auto clipboard_holds = [](const std::string& wanted) {
        return Eventually([&] { return XDesktop::Run("xclip -o -selection clipboard 2>&1 || true") == wanted; });
    };
    XDesktop::Run("printf %s '" + text + "' | xclip -selection clipboard >/dev/null 2>&1");
    ASSERT_TRUE(clipboard_holds(text));
    XDesktop::User("key ctrl+v x");
    ASSERT_TRUE(Shows(text + "x"));
    XDesktop::User("key ctrl+a ctrl+c");
    EXPECT_TRUE(clipboard_holds(text + "x"));
}

TEST_F(RealWindow, AMenuOpensInsideItsMonitorAtEachCornerAndLeavesNoGrab) {
    const YRect monitors[] = {YRect::Of({600, 1000}), YRect::At({600, 0}, {1000, 800})};
    XDesktop::Run(
        "xrandr --setmonitor left 600/100x1000/100+0+0 screen --setmonitor right 1000/100x800/100+600+0 none");
    XDesktop::Run("xprop -root -f _NET_WORKAREA 32c -set _NET_WORKAREA 0,0,1600,1000");
    ASSERT_TRUE(Soon([&] { return YWindows::Get().WindowSystem().GetWorkArea(YPoint{700, 0}) == monitors[1]; }));

    for (const YRect& monitor : monitors) {
        for (const YPoint at : {monitor.TopLeft(), monitor.TopRight(), monitor.BottomLeft(), monitor.BottomRight()}) {
            SCOPED_TRACE(XDesktop::MoveTo({at.x, at.y}));
            XDesktop::User(XDesktop::MoveTo({at.x, at.y}));
            std::unique_ptr<YMenu> menu;
            const YRect place = YGuiThread::Ask([&] {
                menu = std::make_unique<YMenu>();
                for (int id = 0; id < 10; ++id) menu->AddItem("An entry", kYNoIcon, id);
                menu->ShowModeless(knob);
                return YRect::At(menu->position, menu->GetSize());
            });
            EXPECT_TRUE(monitor.Contains(place) && place.Contains(at));
            EXPECT_TRUE(Eventually([&] { return IsMapped(place) && desktop.IsPointerGrabbed(); }));
            XDesktop::User("key End Return");
            EXPECT_TRUE(Soon([&] { return menu->ChosenId() == 9; }));
            EXPECT_TRUE(Eventually([&] { return !IsMapped(place) && !desktop.IsPointerGrabbed(); }));
            YGuiThread::Call([&] { menu.reset(); });
        }
    }
    XDesktop::Run("xrandr --delmonitor left --delmonitor right");
}

}  // namespace
