#pragma once

#include <gtest/gtest.h>

#include "support/desktop/x_desktop.h"
#include "support/eventually.h"
#include "support/host/host_window.h"

// The fixture for an editor in a real window of the test host's. The test's thread is the host's.
//
//     plugin = LoadPlugin(PLUGINS "/Veltrim.vst3");
//     Open();
//     Click(At(100, 20));
//     EXPECT_TRUE(Soon([&] { return desktop.Shown("Presets"); }));
class DesktopTest : public testing::Test {
protected:
    ~DesktopTest() override {
        Close();
        XDesktop::User("mouseup 1 mouseup 2 mouseup 3 mousemove 0 0");
    }

    void Open(HostWindow::Mapped mapped = {}) {  // and waits until it is on the screen
        desktop.Settle();
        window = std::make_unique<HostWindow>(*plugin, "Host", mapped);
        editor = desktop.Children(window->Id()).at(0);
        WaitFor("the editor", [&] { return desktop.IsShown(editor) && desktop.Focus() == window->Id(); });
    }
    void Close() {
        if (plugin) plugin->CloseEditor();
        window.reset();
    }

    // While the host goes on. Once a wait has been in vain the test is lost, and the later ones don't take their time.
    template <typename Condition>
    bool Soon(Condition condition) {
        bool holds = false;
        out_of_patience_ |= !Eventually([&] {
            if (window && plugin) window->Serve();
            return (holds = condition()) || out_of_patience_;
        });
        return holds;
    }
    // For helpers, where a failed assertion would not end the test.
    template <typename Condition>
    void WaitFor(const std::string& what, Condition condition) {
        if (!Soon(condition)) throw std::runtime_error("The test has waited in vain for " + what + ".");
    }

    YPixelPoint At(int x, int y) const { return desktop.At(editor, x, y); }
    static void Click(YPixelPoint point, int button = 1) {
        XDesktop::User(XDesktop::MoveTo(point) + "click --delay 0 " + std::to_string(button));
    }

    XDesktop& desktop = XDesktop::Get();
    std::unique_ptr<Host> plugin;
    std::unique_ptr<HostWindow> window;
    xcb_window_t editor = XCB_NONE;

private:
    bool out_of_patience_ = false;
};
