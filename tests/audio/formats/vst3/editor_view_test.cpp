#include <gmock/gmock.h>

#include "audio/formats/mock_editor.h"
#include "audio/formats/vst3/factory.h"
#include "support/host/vst3_host.h"
#include "support/plugins/test_plugin.h"

using namespace Vst3;

namespace {

constexpr YEditorSize kLeast{700, 500}, kLeastAtSmallestZoom{620, 370}, kRemembered{1400, 900};

YEditorSize SizeOf(const ViewRect& rect) { return {rect.right - rect.left, rect.bottom - rect.top}; }

// A host's window around the view.
class Window : public Counted<IPlugFrame, IRunLoop> {
public:
    tresult registerEventHandler(IEventHandler*, int) override { return kNotImplemented; }
    tresult unregisterEventHandler(IEventHandler*) override { return kNotImplemented; }
    tresult registerTimer(ITimerHandler* handler, uint64_t) override {
        timer = Hold(handler);
        return kResultOk;
    }
    tresult unregisterTimer(ITimerHandler*) override {
        timer.reset();
        return kResultOk;
    }

    std::shared_ptr<ITimerHandler> timer;
};

// It never becomes smaller than the view was at first.
class ArdoursWindow final : public Window {
public:
    void TakeLeastSize(IPlugView& view) { view.getSize(&least_); }

    tresult resizeView(IPlugView* view, ViewRect* size) override {
        ViewRect granted{0, 0, std::max(size->right, least_.right), std::max(size->bottom, least_.bottom)};
        return view->onSize(&granted);
    }

private:
    ViewRect least_;
};

// It has the new size at once, and then hands the view the one that the view says it has.
class QtractorsWindow final : public Window {
public:
    tresult resizeView(IPlugView* view, ViewRect* size) override {
        view->checkSizeConstraint(size);
        ViewRect present;
        view->getSize(&present);
        if (SizeOf(present) != SizeOf(*size)) view->onSize(&present);
        return kResultOk;
    }
};

std::unique_ptr<YAudioPlugin> next_plugin;

// An editor that was saved large.
class VST3EditorView : public testing::Test {
protected:
    void MakeIn(const YString& host_name) {
        auto editor = MakeMockEditor();
        ON_CALL(*editor, Open).WillByDefault([this](uintptr_t) { return open_ = true; });
        ON_CALL(*editor, IsOpen).WillByDefault(testing::ReturnPointee(&open_));
        ON_CALL(*editor, Close).WillByDefault([this] { open_ = false; });
        ON_CALL(*editor, Size).WillByDefault(testing::ReturnPointee(&shown));
        ON_CALL(*editor, MinimalSize).WillByDefault(testing::Return(kLeast));
        ON_CALL(*editor, SetSize).WillByDefault(testing::SaveArg<0>(&shown));

        auto made = std::make_unique<TestPlugin>();
        made->SetEditorHost(std::move(editor));
        plugin_ = made.get();
        next_plugin = std::move(made);
        static PluginFactory factory("Test plug-in", 0, [] { return std::move(next_plugin); });
        host_ = std::make_unique<VST3Host>(factory);
        plugin_->HostSetup().host_name = host_name;
        view = Adopt(host_->controller->createView("editor"));
    }
    void Attach() { ASSERT_EQ(view->attached(nullptr, kPlatformTypeX11EmbedWindowID), kResultOk); }
    void DragTo(YEditorSize size, Window& window) {
        shown = size;
        plugin_->ChangeEditorSize(size);
        window.timer->onTimer();
    }

    std::shared_ptr<IPlugView> view;
    YEditorSize shown = kRemembered;

private:
    bool open_ = false;
    TestPlugin* plugin_ = nullptr;
    std::unique_ptr<VST3Host> host_;
};

}  // namespace

// 7.3 asks for the size before it attaches the view, later ones right after.
TEST_F(VST3EditorView, OpensLargeInArdourAndCanBeMadeSmallerAgain) {
    for (const bool asks_early : {true, false}) {
        MakeIn("Ardour");
        shown = kRemembered;
        const auto window = Adopt(new ArdoursWindow);
        view->setFrame(window.get());
        if (asks_early) window->TakeLeastSize(*view);
        Attach();
        if (!asks_early) window->TakeLeastSize(*view);
        window->timer->onTimer();
        EXPECT_EQ(shown, kRemembered) << asks_early;
        for (const YEditorSize wanted : {kLeast, kLeastAtSmallestZoom}) {
            DragTo(wanted, *window);
            EXPECT_EQ(shown, wanted) << asks_early;
        }
        view->removed();
    }
}

TEST_F(VST3EditorView, OpensLargeInQtractorAndFollowsADrag) {
    MakeIn("Qtractor");
    const auto window = Adopt(new QtractorsWindow);
    view->setFrame(window.get());
    ViewRect first;
    view->getSize(&first);
    EXPECT_EQ(SizeOf(first), kRemembered) << "Its window becomes as large as that.";
    Attach();
    for (const YEditorSize wanted : {YEditorSize{1500, 1000}, YEditorSize{900, 600}}) {
        DragTo(wanted, *window);
        EXPECT_EQ(shown, wanted);
    }
}
