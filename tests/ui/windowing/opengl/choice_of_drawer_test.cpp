// Which drawer a real window gets, and what the user is told when the graphics card lets it down.

#include <gmock/gmock.h>

#include <filesystem>

#include "base/core/message_box.h"
#include "support/desktop/x_desktop.h"
#include "support/eventually.h"
#include "support/paths.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphics/drawer.h"
#include "ui/windowing/window_system.h"

extern bool card_is_lost;  // late_driver.cpp

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::StartsWith;

constexpr YColor kColor = YColor::FromRGB(60, 140, 230);

// A window of one colour. As a menu it appears at once, in the screen's corner.
class ChoiceOfDrawer : public testing::Test, private YWindowClient {
protected:
    ChoiceOfDrawer() {
        YGuiThread::Call([this] {
            system_.emplace();
            window = system_->CreateWindow(*this, {}, true, {}, traits.shown_size, false);
            boxes.clear();
            former_hook_ = YMessageBoxHook.exchange([](const YString& text) { boxes.push_back(text.UTF8()); });
            YWindowSystem::MayHaveGpu = [] { return true; };
        });
    }
    ~ChoiceOfDrawer() override {
        YGuiThread::Call([this] {
            YWindowSystem::MayHaveGpu = former_probe_;
            YMessageBoxHook = former_hook_;
            window.reset();
            system_.reset();
        });
    }

    // Whether the graphics card has painted it.
    bool Show() {
        const bool accelerated = YGuiThread::Ask([this] {
            window->Show();
            window->UpdateWindow();
            return window->IsAccelerated();
        });
        ExpectItOnTheScreen();
        return accelerated;
    }

    void ExpectItOnTheScreen() {
        const YRect all = YRect::Of(traits.shown_size);
        for (const YPoint corner : {all.TopLeft(), all.BottomRight()}) {
            EXPECT_TRUE(Eventually([&] {
                return desktop.Pixel({corner.x, corner.y}) == (kColor.ToARGB() & 0xFFFFFF);
            }));
        }
    }

    // As a host does it. The window system hears of it only when the GUI thread is free again.
    void DestroyUnnoticed() {
        const YNativeSurface native = window->Native()->Surface();
        xcb_destroy_window(static_cast<xcb_connection_t*>(native.connection), native.window);
    }

    XDesktop& desktop = XDesktop::Get();
    YWindowTraits traits{.shown_size = {60, 40}, .menu = true, .gpu = YGpuUse::EvenEmulated};
    std::unique_ptr<YSystemWindow> window;
    bool told_of_no_gpu = false;
    static inline std::vector<std::string> boxes;

private:
    YControl* WindowControl() override { return nullptr; }
    YWindowTraits WindowTraits() override { return traits; }
    void HandlePaint(bool everything) override {
        if (everything) window->GetDrawer().FillRectangle(YRect::Of(traits.shown_size), kColor, YColorOp::Copy);
    }
    void HandleNoGpu() override { told_of_no_gpu = true; }
    int32_t HandleEvent(const YSystemEvent&) override { return 0; }
    void HandleMouseLeft() override {}
    void HandleCaptureLost() override {}
    void HandleDroppedFiles(const YStringList&, YPoint) override {}
    void HandlePlaced(const YRect&) override {}
    void HandleCloseRequest() override {}
    void HandleEarlyModalEnd() override {}

    std::optional<YWindowSystem> system_;
    void (*former_hook_)(const YString&) = nullptr;
    bool (*former_probe_)() = YWindowSystem::MayHaveGpu;
};

TEST_F(ChoiceOfDrawer, AnEmulatedCardCountsAsNoneAndNobodyIsTold) {
    traits.gpu = YGpuUse::IfReal;
    EXPECT_FALSE(Show());
    EXPECT_TRUE(told_of_no_gpu);
    EXPECT_THAT(boxes, IsEmpty());
}

TEST_F(ChoiceOfDrawer, AKilledConnectionBeforeTheFirstPaintIsNoFaultOfTheCard) {
    YGuiThread::Call([this] {
        window->Show();
        const YNativeSurface native = window->Native()->Surface();
        xcb_kill_client(static_cast<xcb_connection_t*>(native.connection), native.window);
        window->UpdateWindow();
    });
    EXPECT_THAT(boxes, IsEmpty());
}

TEST_F(ChoiceOfDrawer, AResizedWindowIsPaintedWholeAgain) {
    ASSERT_TRUE(Show());
    YGuiThread::Call([this] {
        traits.shown_size = {200, 150};
        window->SetRect(YRect::Of(traits.shown_size));
        window->InvalidateRect({0, 0, 1, 1});
    });
    ExpectItOnTheScreen();
}

TEST_F(ChoiceOfDrawer, AWindowThatGrewAfterAHiddenScreenshotIsWholeInItsFirstFrame) {
    const xcb_window_t id = YGuiThread::Ask([this] { return window->Native()->Surface().window; });
    YGuiThread::Call([this] {
        YBitmap picture;
        window->TakeScreenShot(picture);
        EXPECT_EQ(picture.Pixel({59, 39}), kColor);
        traits.shown_size = {200, 150};
        window->SetRect(YRect::Of(traits.shown_size));
    });
    ASSERT_TRUE(Eventually([&] { return desktop.Rect(id).width == 200; }));
    YGuiThread::Call([this] {  // which paints nothing else meanwhile, so the screen shows that one frame
        window->Show();
        window->UpdateWindow();
        EXPECT_TRUE(window->IsAccelerated());
        ExpectItOnTheScreen();
    });
}

TEST_F(ChoiceOfDrawer, ACardThatIsLostLeavesAnOpenWindowToTheProcessor) {
    ASSERT_TRUE(Show());
    YGuiThread::Call([this] {
        card_is_lost = true;
        const YNativeSurface native = window->Native()->Surface();
        auto* x = static_cast<xcb_connection_t*>(native.connection);
        xcb_clear_area(x, true, native.window, 0, 0, 0, 0);  // as if it had been covered
        xcb_flush(x);
    });
    EXPECT_TRUE(Eventually([] { return YGuiThread::Ask([] { return !boxes.empty(); }); }));
    YGuiThread::Call([this] {
        card_is_lost = false;
        EXPECT_FALSE(window->IsAccelerated());
        EXPECT_EQ(boxes.size(), 1u);
    });
    ExpectItOnTheScreen();
}

TEST_F(ChoiceOfDrawer, AWindowThatIsDestroyedBeforeItsFirstPaintIsNoFaultOfTheCard) {
    YGuiThread::Call([this] {
        window->Show();
        DestroyUnnoticed();
        window->UpdateWindow();
    });
    EXPECT_THAT(boxes, IsEmpty());
}

TEST_F(ChoiceOfDrawer, FramesForAWindowThatIsGoneDoNoHarm) {
    ASSERT_TRUE(Show());
    YGuiThread::Call([this] {
        DestroyUnnoticed();
        for (const int side : {60, 200, 30}) {
            traits.shown_size = {side, side};
            window->Invalidate();
            window->UpdateWindow();
        }
    });
    EXPECT_THAT(boxes, IsEmpty());
}

struct Fault {
    const char* name;
    const char* information;  // in the box; null: there is none
};

class FaultyDriver : public ChoiceOfDrawer, public testing::WithParamInterface<Fault> {};

INSTANTIATE_TEST_SUITE_P(, FaultyDriver,
                         testing::Values(Fault{"XlibOnly", nullptr}, Fault{"NoDriver", nullptr},
                                         Fault{"NoFormat", "Error retrieving OpenGL pixel format. EGL error 12291."},
                                         Fault{"Throws", "Fatal GPU driver malfunction."}),
                         [](const auto& info) { return info.param.name; });

// A process loads the driver once, so the test runs itself anew.
TEST_P(FaultyDriver, LeavesThePaintingToTheSoftwareDrawer) {
    const auto [name, information] = GetParam();
    if (!getenv("FAULT")) {
        EXPECT_NO_THROW(XDesktop::Run(std::string("LD_LIBRARY_PATH='" FAULTY_EGL "' FAULT=") + name + " " +
                                      std::filesystem::read_symlink("/proc/self/exe").string() +
                                      " --gtest_filter='FaultyDriver.*/" + name + "'"));
        return;
    }
    EXPECT_FALSE(Show());
    EXPECT_TRUE(told_of_no_gpu);
    if (information) {
        EXPECT_THAT(boxes, ElementsAre(AllOf(StartsWith("Sorry, your system is out of GPU resources."),
                                             EndsWith(std::string("\n\nInformation: ") + information))));
    } else {
        EXPECT_THAT(boxes, IsEmpty());
    }
}

}  // namespace
