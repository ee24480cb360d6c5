#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <future>

#include "audio/formats/shell/create_plugin.h"
#include "audio/formats/vst2/adapter.h"
#include "audio/formats/vst3/factory.h"
#include "audio/plugin/effect/effect_protocol.h"
#include "base/core/message_box.h"
#include "base/core/module.h"
#include "base/core/threads/gui_thread.h"
#include "support/desktop/desktop_test.h"
#include "support/forked_child.h"
#include "support/host/aax_host.h"
#include "support/host/vst2_host.h"
#include "support/host/vst3_host.h"
#include "support/paths.h"
#include "support/plugins/probe_plugin.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"
#include "ui/windowing/opengl/gl_functions.h"
#include "ui/windowing/system_window.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

Probe Seen() {
    return YGuiThread::Ask([] { return probe; });
}

enum class Format { VST2, VST3, AAX };
constexpr const char* kFormatNames[] = {"VST2", "VST3", "AAX"};

std::unique_ptr<Host> MakeProbe(Format format) {
    static Vst3::PluginFactory factory(kYProductName, kYProductCode, CreatePluginObject);
    if (format == Format::VST3) return std::make_unique<VST3Host>(factory);
    if (format == Format::AAX) return std::make_unique<AAXHost>();
    return std::make_unique<VST2Host>(
        [](Vst2::audioMasterCallback host) { return Vst2::CreateVST2Instance(host, CreatePluginObject, 0); });
}

enum class Drawer { Software, OpenGL };

void Prefer(Drawer drawer) {
    YGuiThread::Call([drawer] { YWindows::GPUEnabled = YWindows::GPUEnabledExpressly = drawer == Drawer::OpenGL; });
}

Drawer EditorsDrawer() {
    return YGuiThread::Ask([] {
        const bool accelerated = YWindows::Get().Windows().front()->WindowData().system_window->IsAccelerated();
        return accelerated ? Drawer::OpenGL : Drawer::Software;
    });
}

class Hosting : public DesktopTest {
protected:
    explicit Hosting(Format format = Format::VST3) {
        YGuiThread::Call([] { probe = {}; });
        Prefer(Drawer::Software);
        plugin = MakeProbe(format);
    }

    void Open(HostWindow::Mapped mapped = {}) {
        DesktopTest::Open(mapped);
        WaitFor("its picture", [&] { return desktop.Pixel(At(30, 200)) == Probe::kColors[Seen().color]; });
    }
    // Clicks are swallowed for a moment after a window has gone, and two in a row are a double click.
    void Rest(int64_t milliseconds = 410) {
        const int64_t end = YGuiThread::Now() + milliseconds;
        Soon([&] { return YGuiThread::Now() > end; });
    }
    void Focus() {
        const int before = Seen().presses;
        Click(At(30, 250));
        WaitFor("the focus", [&] { return Seen().presses > before && desktop.Focus() == editor; });
    }
    xcb_window_t OpenDialog(xcb_window_t over) {
        XDesktop::User(XDesktop::MoveTo(desktop.At(over, 40, 70)));
        XDesktop::DoubleClick();
        xcb_window_t found = XCB_NONE;
        WaitFor("a dialog", [&] { return (found = desktop.Shown("Dialog")) != over && desktop.Focus() == found; });
        return found;
    }
    void Raise(const std::string& title, int button) {
        Click(At(40, 70), button);
        WaitFor(title, [&] { return desktop.Shown(title) != XCB_NONE; });
    }
    void OpenMenu() { Raise("Menu", 3); }
    Host::Size DragCorner() {
        const YPixelRect rect = desktop.Rect(editor);
        XDesktop::User(XDesktop::MoveTo(At(rect.width - 1, rect.height - 1)) + "mousedown 1 " +
                       XDesktop::MoveTo(At(rect.width + 49, rect.height + 29)) + "mouseup 1");
        return {rect.width + 50, rect.height + 30};
    }
    bool AllIsClosed() { return Seen().open_runs == 0 && !desktop.Shown("Dialog") && !desktop.Shown("Menu"); }
};

// One of the programs in support/desktop, by its name and arguments.
std::string RunGtk(const std::string& program) {
    return XDesktop::Run("LC_ALL=C.UTF-8 NO_AT_BRIDGE=1 /usr/bin/python3 " TESTS "/support/desktop/" + program);
}

class EachFormat : public Hosting, public testing::WithParamInterface<Format> {
protected:
    EachFormat() : Hosting(GetParam()) {}
};
class EachVST : public EachFormat {};  // AAX hosts pass no keys on, and never hear whether the editor has opened

constexpr auto kNameOfFormat = [](const auto& info) { return kFormatNames[static_cast<int>(info.param)]; };
INSTANTIATE_TEST_SUITE_P(, EachFormat, testing::Values(Format::VST2, Format::VST3, Format::AAX), kNameOfFormat);
INSTANTIATE_TEST_SUITE_P(, EachVST, testing::Values(Format::VST2, Format::VST3), kNameOfFormat);

// --- the view ---

TEST_P(EachFormat, ShowsOneEditorAsOftenAsTheHostLikes) {
    plugin->CloseEditor();
    EXPECT_EQ(Seen().builds, 0);
    const Host::Size size = *plugin->EditorSize();
    for (int round = 0; round < 2; ++round) {
        Open();
        EXPECT_EQ(Host::Size(desktop.Rect(editor).width, desktop.Rect(editor).height), size);
        Focus();
        Click(At(30, 200), round == 0 ? 4 : 5);
        EXPECT_TRUE(Soon([&] { return desktop.Pixel(At(30, 200)) == Probe::kColors[1 - round]; }));
        EXPECT_TRUE(Soon([&] { return plugin->automation.size() == round + 1u; }));
        EXPECT_THAT(window->size_requests, IsEmpty());
        Close();
        const int updates = Seen().updates;
        Rest();
        EXPECT_EQ(Seen().updates, updates);
    }
    EXPECT_EQ(Seen().builds, 1);
}

TEST_P(EachFormat, ShowsAtOnceInAHostThatSleepsOnItsArrival) {
    constexpr auto kLate = HostWindow::Mapped::OnceItsArrivalIsHandled;
    HostWindow(*plugin, "Host", kLate);  // gone before it was shown
    plugin->CloseEditor();
    EXPECT_NO_THROW(Open(kLate));
}

TEST_P(EachFormat, AsksTheHostForANewSizeAndGoesBackWhenItRefuses) {
    Open();
    const Host::Size larger = DragCorner();
    Eventually([&] { return desktop.Rect(editor).width == larger.first; });
    plugin->EditorSize();  // a host may ask for it before it is asked for the new one
    ASSERT_TRUE(Soon([&] { return desktop.Rect(window->Id()).width == larger.first; }));
    EXPECT_EQ(plugin->EditorSize(), larger);

    window->refuses_sizes = true;
    const Host::Size refused = DragCorner();
    EXPECT_TRUE(Soon([&] { return window->size_requests.back() == refused && plugin->EditorSize() == larger; }));
}

TEST_P(EachFormat, FillsTheWindowOfAHostThatDoesNotShrink) {
    Open();
    const Host::Size larger = DragCorner();
    ASSERT_TRUE(
        Soon([&] { return plugin->EditorSize() == larger && desktop.Rect(window->Id()).width == larger.first; }));
    window->never_shrinks = true;
    const size_t wishes = window->size_requests.size();
    const YPixelPoint corner = At(larger.first - 1, larger.second - 1);
    XDesktop::User(XDesktop::MoveTo(corner) + "mousedown 1 mousemove_relative -- -30 -20 mouseup 1");
    ASSERT_TRUE(Soon([&] { return window->size_requests.size() > wishes; }));
    EXPECT_TRUE(Soon([&] { return plugin->EditorSize() == larger && desktop.Rect(editor).width == larger.first; }));
    EXPECT_TRUE(Soon([&] { return desktop.Pixel({corner.x - 40, corner.y - 40}) == Probe::kColors[0]; }));
    Rest(100);
    EXPECT_EQ(plugin->EditorSize(), larger);
}

class AAXView : public Hosting {
protected:
    AAXView() : Hosting(Format::AAX) {}
    AAXHost& host = static_cast<AAXHost&>(*plugin);
};

TEST_F(AAXView, TakesItsEditorAlongAndMayOutliveTheInstance) {
    Open();
    host.gui.reset();
    EXPECT_TRUE(Soon([&] { return desktop.Children(window->Id()).empty(); }));
    Close();
    Open();
    EXPECT_EQ(Seen().builds, 2);
    Rest(110);
    OpenMenu();
    host.effect.reset();
    EXPECT_TRUE(Soon([&] { return AllIsClosed() && desktop.Children(window->Id()).empty(); }));
    EXPECT_FALSE(host.OpenEditor(window->Id()));
}

TEST_F(AAXView, LeavesAWindowThatTheHostKeeps) {
    Open();
    host.CloseEditor();
    EXPECT_TRUE(Soon([&] { return desktop.Children(window->Id()).empty(); }));
    EXPECT_TRUE(host.EditorSize());
}

TEST_F(AAXView, AnOlderOneDoesNotTakeTheNewOnesEditorAlong) {
    host.Gui();
    std::unique_ptr<AAX_CEffectGUI> older = std::move(host.gui);
    Open();
    older.reset();
    EXPECT_TRUE(host.EditorSize());
    EXPECT_THAT(desktop.Children(window->Id()), ElementsAre(editor));
}

TEST_F(AAXView, StaysOutOfAContainerThatIsNoWindow) {
    host.container_type = 1;
    window = std::make_unique<HostWindow>(host, "Host");
    Rest(100);
    EXPECT_THAT(desktop.Children(window->Id()), IsEmpty());
}

TEST_P(EachVST, TakesTheHostsSizeDownToItsMinimumWithoutAnswering) {
    Open();
    const Host::Size least = *plugin->EditorSize();
    for (const Host::Size& size : {Host::Size{700, 500}, {600, 400}, {700, 500}}) {  // maximized, restored and again
        window->Resize(size);
        ASSERT_TRUE(Soon([&] { return plugin->EditorSize() == size; }));
    }
    EXPECT_TRUE(Soon([&] { return desktop.Pixel(At(650, 450)) == Probe::kColors[0]; }));
    window->Resize({100, 100});
    EXPECT_TRUE(Soon([&] { return plugin->EditorSize() == least; }));
    Rest(60);
    EXPECT_THAT(window->size_requests, IsEmpty());
    if (GetParam() == Format::VST2) {  // a margin of the host's is no wish
        window->Resize({least.first, least.second + 6});
        Rest(60);
        EXPECT_EQ(plugin->EditorSize(), least);
        return;
    }
    Vst3::IPlugView& view = *static_cast<VST3Host&>(*plugin).View();
    Vst3::ViewRect narrow{10, 10, 20, 900}, flat{10, 10, 900, 20};
    EXPECT_EQ(view.checkSizeConstraint(&narrow), Vst3::kResultTrue);
    EXPECT_EQ(Host::Size(narrow.right, narrow.bottom), Host::Size(10 + least.first, 900));
    EXPECT_EQ(view.checkSizeConstraint(&flat), Vst3::kResultTrue);
    EXPECT_EQ(Host::Size(flat.right, flat.bottom), Host::Size(900, 10 + least.second));
}

TEST_P(EachVST, KeysGoToTheControlThatTheUserHasChosenElseToTheHost) {
    constexpr int kA = 38;
    Open();
    EXPECT_FALSE(plugin->SendKey(u'a', 0, true));
    XDesktop::User(XDesktop::MoveTo(At(30, 200)) + "key a");
    EXPECT_TRUE(Soon([&] { return !window->keys.empty(); }));
    Focus();
    EXPECT_TRUE(plugin->SendKey(u'b', 0, true));
    Rest();
    OpenDialog(editor);
    EXPECT_FALSE(plugin->SendKey(u'c', 0, true));
    EXPECT_EQ(Seen().typed, u"b");
    EXPECT_THAT(window->keys, ElementsAre(kA));
}

TEST_P(EachVST, TakesTheKeysThatTheHostPassesOn) {
    Open();
    Focus();
    EXPECT_TRUE(plugin->SendKey(u'a', 0, true));
    EXPECT_TRUE(plugin->SendKey(u';', 0, true));
    EXPECT_FALSE(plugin->SendKey(u';', 0, false));
    for (const int virtual_key : {7, 3, 8, 16, 21, 22}) EXPECT_FALSE(plugin->SendKey(0, virtual_key, true));
    XDesktop::User("keydown shift");
    plugin->SendKey(u'2', 0, true);
    plugin->SendKey(u'q', 0, true);
    XDesktop::User("keyup shift");
    EXPECT_EQ(Seen().typed, u"a;@Q");
    std::vector<int32_t> keys = Seen().keys;
    std::erase(keys, YKey::Shift);  // it comes directly when the pointer happens to be there
    EXPECT_THAT(keys, ElementsAre('A', YKey::PageDown, YKey::PageDown, YKey::Insert, YKey::Delete, 'Q'));
}

// --- the host goes on ---

TEST_P(EachFormat, TheHostsIdleCallNeverWaitsForTheEditor) {
    Open();
    std::promise<void> entered, idled;
    auto busy = std::async(std::launch::async, [&] {
        return YGuiThread::Ask([&] {
            entered.set_value();
            return idled.get_future().wait_for(std::chrono::seconds(20));
        });
    });
    entered.get_future().wait();
    plugin->Idle();
    idled.set_value();
    EXPECT_EQ(busy.get(), std::future_status::ready);
}

TEST_P(EachFormat, SavesAndLoadsWhileDialogsAreOpen) {
    EXPECT_THAT(plugin->Save(), ElementsAre(false));
    Open();
    OpenDialog(OpenDialog(editor));
    EXPECT_THAT(plugin->Save(), ElementsAre(true));
    EXPECT_TRUE(plugin->Load(plugin->Save()));
    plugin->Start(48000, 64);
    EXPECT_EQ(Seen().open_runs, 2);
}

class SilentVST2Host : public Hosting {
protected:
    SilentVST2Host() : Hosting(Format::VST2) { Open(); }
    VST2Host& host = static_cast<VST2Host&>(*plugin);
};

TEST_F(SilentVST2Host, HearsOfChangesAllTheSame) {
    Focus();
    Click(At(30, 200), 4);
    EXPECT_TRUE(Eventually([&] { return host.Listen(), host.automation.size() == 1; }));
}

TEST_F(SilentVST2Host, EndsAtTheLastOfTheSizesThatAHostGrantsLate) {
    window->grants_late = true;
    const auto grant = [&](Host::Size size) { window->Resize({size.first, size.second + 6}); };  // with a margin
    const auto wishes = [&](Host::Size size) {
        return Soon([&] { return !window->size_requests.empty() && window->size_requests.back() == size; });
    };
    const YPixelRect rect = desktop.Rect(editor);
    const Host::Size first{rect.width + 50, rect.height + 30}, second{rect.width + 100, rect.height + 60};
    XDesktop::User(XDesktop::MoveTo(At(rect.width - 1, rect.height - 1)) + "mousedown 1 " +
                   XDesktop::MoveTo(At(first.first - 1, first.second - 1)));
    ASSERT_TRUE(wishes(first));
    XDesktop::User(XDesktop::MoveTo(At(second.first - 1, second.second - 1)) + "mouseup 1");
    ASSERT_TRUE(wishes(second));

    grant(first);
    Rest(100);
    EXPECT_EQ(plugin->EditorSize(), second) << "the host would follow the editor back";
    XDesktop::User(XDesktop::MoveTo(At(50, 200)) + "mousedown 1");
    ASSERT_TRUE(Soon([&] { return Seen().presses > 0; }));
    grant(second);
    Rest(100);
    EXPECT_EQ(plugin->EditorSize(), second);
    const Host::Size of_the_host{second.first + 40, second.second + 40};
    window->Resize(of_the_host);
    Rest(100);
    XDesktop::User("mouseup 1");
    EXPECT_TRUE(Soon([&] { return plugin->EditorSize() == of_the_host; }));
}

// Ardour does that when it is slower than the editor.
TEST_F(SilentVST2Host, FollowsToASizeAgainAfterTheHostHasPutItBackFromThere) {
    const auto takes = [&](Host::Size size) { return Soon([&] { return plugin->EditorSize() == size; }); };
    window->Resize({700, 500});
    ASSERT_TRUE(takes({700, 500}));
    XDesktop::User("windowsize " + std::to_string(editor) + " 600 400");
    ASSERT_TRUE(takes({600, 400}));
    window->Resize({600, 400});
    Rest(100);
    window->Resize({700, 500});
    EXPECT_TRUE(takes({700, 500}));
}

TEST_F(SilentVST2Host, CanSaveAndCloseWhileItKeepsOurCallWaiting) {
    DragCorner();
    ASSERT_TRUE(Eventually([&] { return host.IsCalled(); }));
    EXPECT_THAT(host.Save(), ElementsAre(true));
    plugin.reset();
    EXPECT_THAT(desktop.Children(window->Id()), IsEmpty());
    EXPECT_TRUE(Eventually([] { return YGuiThread::Ask([] { return !YWindows::Instance(); }); }));
}

TEST_F(Hosting, AMenuEndsAndFreesThePointerOnEveryRoad) {
    Open();
    const std::string host = std::to_string(window->Id());
    const std::string roads[] = {XDesktop::MoveTo({5, 900}) + "click 1", XDesktop::MoveTo(At(20, 280)) + "click 1",
                                 "key Escape", "windowmove " + host + " 300 200", "windowunmap " + host};
    for (const std::string& road : roads) {
        SCOPED_TRACE(road);
        OpenMenu();
        EXPECT_TRUE(Soon([&] { return desktop.IsPointerGrabbed(); }));
        XDesktop::User(road);
        ASSERT_TRUE(Soon([&] { return AllIsClosed() && !desktop.IsPointerGrabbed(); }));
        Rest(110);
    }
    EXPECT_THAT(Seen().answers, testing::Each(YModalValue::Cancel));
}

TEST_F(Hosting, OfAClickThatClosesAWindowOtherProgramsGetNothingAndOfTheNextOneAll) {
    constexpr YPixelPoint kThere{700, 150};
    const X11::Connection other;
    const xcb_window_t below = xcb_generate_id(other);
    const uint32_t values[] = {1, XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE};
    xcb_create_window(other, 0, below, other.root, 600, 100, 300, 200, 0, XCB_WINDOW_CLASS_INPUT_ONLY, 0,
                      XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK, values);
    const uint32_t lowest = XCB_STACK_MODE_BELOW;
    xcb_configure_window(other, below, XCB_CONFIG_WINDOW_STACK_MODE, &lowest);
    xcb_map_window(other, below);
    other.Sync();
    const auto heard = [&] {
        other.Sync();
        std::string kinds;
        while (const X11::Reply<xcb_generic_event_t> event{xcb_poll_for_event(other)}) {
            if (event->response_type == XCB_BUTTON_PRESS) kinds += "press ";
            if (event->response_type == XCB_BUTTON_RELEASE) kinds += "release ";
        }
        return kinds;
    };
    Open();
    const std::function<void()> roads[] = {
        [&] {
            OpenMenu();
            XDesktop::User(XDesktop::MoveTo(kThere) + "mousedown 1");
        },
        [&] {
            const xcb_window_t dialog = OpenDialog(editor);
            XDesktop::User("windowmove " + std::to_string(dialog) + " 650 120");
            ASSERT_TRUE(Soon([&] { return desktop.Rect(dialog).x == 650; }));
            XDesktop::User(XDesktop::MoveTo(kThere) + "mousedown 1");
            const auto newest = [] { return YWindows::Get().Windows().back(); };
            ASSERT_TRUE(Soon([&] { return YGuiThread::Ask([&] { return newest()->WindowHasMouseCapture(); }); }));
            YGuiThread::Call([&] { newest()->Close(); });  // as a load does
        },
    };
    for (const auto& road : roads) {
        road();
        ASSERT_TRUE(Soon([&] { return AllIsClosed(); }));
        XDesktop::User("mouseup 1");
        ASSERT_TRUE(Soon([&] { return !desktop.IsPointerGrabbed(); }));
        EXPECT_EQ(heard(), "");
        Click(kThere);
        EXPECT_EQ(heard(), "press release ");
        Rest(110);
    }
}

TEST_F(Hosting, AMenuStaysWhenTheDesktopGivesTheFocusBackToTheHostButNotWhenItTakesItFromTheHost) {
    Open();
    const std::string root = std::to_string(desktop.Connection().root);
    const std::string escape = XDesktop::MoveTo({5, 900}) + "key Escape";  // where the editor doesn't get it
    for (const std::string& road : {escape, "windowfocus " + root}) {
        SCOPED_TRACE(road);
        Focus();
        OpenMenu();
        Rest(100);
        XDesktop::User("windowfocus " + std::to_string(window->Id()));
        Rest(200);
        ASSERT_TRUE(desktop.Shown("Menu"));
        XDesktop::User(road);
        ASSERT_TRUE(Soon([&] { return AllIsClosed() && !desktop.IsPointerGrabbed(); }));
        XDesktop::User("windowfocus " + std::to_string(window->Id()));
        Rest(110);
    }
}

TEST_F(Hosting, AnEditorThatItsHostOnlyHidesIsNotPainted) {
    const auto paints_when_asked = [&] {
        const int before = Seen().paints;
        YGuiThread::Call([] { YWindows::Get().Windows().front()->Invalidate(); });
        Rest(100);
        return Seen().paints > before;
    };
    Open();
    XDesktop::User("windowunmap " + std::to_string(window->Id()));
    EXPECT_TRUE(Soon([&] { return !paints_when_asked() && !paints_when_asked(); }));
    XDesktop::User("windowmap " + std::to_string(window->Id()));
    EXPECT_TRUE(Soon(paints_when_asked));
}

TEST_F(Hosting, ADialogStandsWhereItIsPutAboveTheHostAndHandsTheFocusBack) {
    Open();
    const xcb_window_t dialog = OpenDialog(editor);
    EXPECT_THAT(desktop.Connection().Numbers(dialog, XCB_ATOM_WM_TRANSIENT_FOR), ElementsAre(window->Id()));
    const YPixelRect before = desktop.Rect(dialog);
    std::string drag = XDesktop::MoveTo(desktop.At(dialog, 50, 12)) + "mousedown 1 ";
    for (int i = 0; i < 20; ++i) drag += "mousemove_relative 5 2 ";
    XDesktop::User(drag + "mouseup 1");
    const YPixelRect after{before.x + 100, before.y + 40, before.width, before.height};
    EXPECT_TRUE(Soon([&] { return desktop.Rect(dialog) == after; }));
    XDesktop::User("key alt+F4");
    EXPECT_TRUE(Soon([&] { return AllIsClosed() && desktop.Focus() == editor; }));
}

TEST_F(Hosting, ADialogWaitsUntilTheHostShowsTheEditor) {
    Open();
    XDesktop::User("windowunmap " + std::to_string(window->Id()));
    YGuiThread::Post([] {
        YControl* owner = YWindows::Get().Windows().front();
        YWindow(owner, "Welcome", "Welcome").ShowModal(owner);
    });
    WaitFor("the dialog", [&] { return !desktop.Named("Welcome").empty(); });
    Rest(60);
    desktop.Settle();
    EXPECT_FALSE(desktop.Shown("Welcome"));
    XDesktop::User("windowmap " + std::to_string(window->Id()));
    WaitFor("its focus", [&] { return desktop.Shown("Welcome") == desktop.Focus(); });
    EXPECT_THAT(desktop.Connection().Numbers(desktop.Focus(), XCB_ATOM_WM_TRANSIENT_FOR), ElementsAre(window->Id()));
}

TEST_F(Hosting, DialogsGoAndComeBackWithAnEditorThatItsHostOnlyHides) {
    Open();
    const xcb_window_t first = OpenDialog(editor), second = OpenDialog(first);
    const YPixelRect place = desktop.Rect(second);
    const std::string host = std::to_string(window->Id());
    const std::pair<std::string, std::string> roads[] = {{"windowunmap " + host, "windowmap " + host},
                                                         {"windowminimize " + host, "windowactivate " + host}};
    for (const auto& [away, back] : roads) {
        SCOPED_TRACE(away);
        XDesktop::User(away);
        EXPECT_TRUE(Soon([&] { return !desktop.Shown("Dialog"); }));
        XDesktop::User(back);
        ASSERT_TRUE(Soon([&] { return desktop.IsShown(first) && desktop.Shown("Dialog") == second; }));
        EXPECT_TRUE(Soon([&] { return desktop.Rect(second) == place && desktop.Focus() == second; }));
    }
    EXPECT_EQ(Seen().open_runs, 2);
}

TEST_F(Hosting, AnEditorThatItsHostHidesCountsAsClosedButNotOneThatIsMinimized) {
    const auto is_closed = [] {
        return YGuiThread::Ask(
            [] { return YWindows::Get().Windows().front()->WindowData().system_window->IsClosedByHost(); });
    };
    Open();
    OpenDialog(editor);
    const std::string host = std::to_string(window->Id());
    XDesktop::User("windowminimize " + host);
    ASSERT_TRUE(Soon([&] { return !desktop.Shown("Dialog"); }));
    Rest(60);
    EXPECT_FALSE(is_closed());
    XDesktop::User("windowactivate " + host);
    ASSERT_TRUE(Soon([&] { return desktop.Shown("Dialog"); }));
    EXPECT_FALSE(is_closed());
    XDesktop::User("windowunmap " + host);
    EXPECT_TRUE(Soon(is_closed));
}

TEST_F(Hosting, AnotherLibraryCanHandOverItsGuiManager) {
    Open();
    YGuiThread::Call([] {
        YRegisterServices(*YGetModule());
        YWindows* const ours = YWindows::Instance();
        for (YWindows* manager : {static_cast<YWindows*>(nullptr), ours}) {
            YArgumentSet arguments{manager};
            YGetModule()->CallService("YWindowsConfiguration", &arguments);
            EXPECT_EQ(YWindows::Instance(), manager);
        }
    });
}

// --- nothing takes the host down ---

enum class Busy { Menu, Dialogs, Progress, Drag };
enum class End { Close, Destroy, HostWindowFirst, KilledConnection };

class Ending : public Hosting, public testing::WithParamInterface<std::tuple<Busy, End, Drawer>> {
protected:
    Ending()
        : Hosting(Format{(static_cast<int>(std::get<0>(GetParam())) + static_cast<int>(std::get<1>(GetParam()))) % 2}) {
        Prefer(std::get<Drawer>(GetParam()));
    }
};
INSTANTIATE_TEST_SUITE_P(, Ending,
                         testing::Combine(testing::Values(Busy::Menu, Busy::Dialogs, Busy::Progress, Busy::Drag),
                                          testing::Values(End::Close, End::Destroy, End::HostWindowFirst,
                                                          End::KilledConnection),
                                          testing::Values(Drawer::Software, Drawer::OpenGL)));

TEST_P(Ending, LeavesNothingBehindWhateverIsUnderWay) {
    const auto [busy, end, drawer] = GetParam();
    Open();
    ASSERT_EQ(EditorsDrawer(), drawer);
    if (busy == Busy::Menu) OpenMenu();
    if (busy == Busy::Dialogs) OpenDialog(OpenDialog(editor));
    if (busy == Busy::Progress) Raise("Progress", 2);
    if (busy == Busy::Drag) {
        XDesktop::User(XDesktop::MoveTo(At(50, 200)) + "mousedown 1 mousemove_relative 9 0");
        ASSERT_TRUE(Soon([&] { return Seen().dragged == 9; }));
    }

    if (end == End::HostWindowFirst) window.reset();
    if (end == End::KilledConnection) XDesktop::Run("xkill -id " + std::to_string(editor));
    if (end == End::HostWindowFirst || end == End::KilledConnection) {
        EXPECT_TRUE(Soon([&] { return Seen().open_runs == 0; }));
    }
    end == End::Destroy ? plugin.reset() : plugin->CloseEditor();
    EXPECT_EQ(Seen().open_runs, 0);
    XDesktop::User("mouseup 1");
    EXPECT_TRUE(Soon([&] { return AllIsClosed() && desktop.Named("Probe").empty() && !desktop.IsPointerGrabbed(); }));

    window.reset();
    if (!plugin) return;
    Open();
    Rest(110);
    Focus();
}

TEST_P(EachVST, WithoutADisplayTheEditorDoesNotOpen) {
    const std::string display = getenv("DISPLAY");
    YGuiThread::Call([] { unsetenv("DISPLAY"); });
    EXPECT_TRUE(plugin->EditorSize());
    EXPECT_FALSE(plugin->OpenEditor(1));
    plugin->CloseEditor();
    YGuiThread::Call([&] { setenv("DISPLAY", display.c_str(), 1); });
    Open();
}

// The X server would take what the child says for its parent's words, and the driver would free what its parent shows.
TEST_F(Hosting, AForkedWorkerWithAnEditorOfItsOwnLeavesItsParentsAlone) {
    if (!kForksWithThreads) GTEST_SKIP();
    for (const Drawer drawer : {Drawer::Software, Drawer::OpenGL}) {
        Prefer(drawer);
        Open();
        EXPECT_TRUE(HoldsInForkedChild([&] {
            plugin->CloseEditor();
            plugin.reset();
            plugin = MakeProbe(Format::VST2);
            const int paints = Seen().paints;
            // Of a window that goes while openbox takes it in, the frame may stay, over all others.
            const auto managed = [] { return XDesktop::Run("xprop -root _NET_CLIENT_LIST"); };
            const std::string before = managed();
            return plugin->OpenEditor(0) && Eventually([&] { return Seen().paints > paints && managed() != before; });
        }));
        EXPECT_EQ(EditorsDrawer(), drawer);
        Rest();
        desktop.Settle();  // else the manager may yet pass on the focus of the child's window
        Focus();
        const int color = 1 - Seen().color;
        Click(At(30, 200), color == 1 ? 4 : 5);
        EXPECT_TRUE(Soon([&] { return desktop.Pixel(At(30, 200)) == Probe::kColors[color]; }));
        Close();
    }
}

TEST_F(Hosting, AForkedWorkerPlaysWithoutAnEditorWhenADialogHasStayedInItsParent) {
    if (!kForksWithThreads) GTEST_SKIP();
    Open();
    const xcb_window_t dialog = OpenDialog(editor);
    EXPECT_TRUE(HoldsInForkedChild([&] {
        plugin->CloseEditor();
        plugin.reset();
        plugin = MakeProbe(Format::VST2);
        plugin->Start(48000, 512);
        plugin->Render(Audio(2, std::vector<float>(512)));
        const bool saves = !plugin->Save().empty();
        const bool opens = plugin->OpenEditor(0);
        plugin.reset();
        return saves && !opens;
    }));
    Click(desktop.At(dialog, 40, 70), 3);
    EXPECT_TRUE(Soon([&] { return desktop.Shown("Menu") != XCB_NONE; }));
}

TEST_F(Hosting, AHostThatDrawsWithOpenGLItselfIsUndisturbed) {
    const auto display = YDisplay::Connect();
    const auto own_window = display->CreateWindow({0, 0, 40, 30});
    const auto context = YGlContext::Create(own_window->Surface());
    const auto target = context->Attach(own_window->Surface());
    ASSERT_TRUE(target->MakeCurrent());
    YGl().Viewport(1, 2, 3, 4);

    Prefer(Drawer::OpenGL);
    Open();
    EXPECT_EQ(EditorsDrawer(), Drawer::OpenGL);
    Close();
    plugin.reset();
    GLint viewport[4] = {};
    YGl().GetIntegerv(GL_VIEWPORT, viewport);
    EXPECT_THAT(viewport, ElementsAre(1, 2, 3, 4));
    context->Release();
}

// The driver's threads have stayed in the parent, and so has what they would free.
TEST_F(Hosting, AForkedChildLeavesTheGraphicsDriverAlone) {
    if (!kForksWithThreads) GTEST_SKIP();
    const auto context_for = [](YNativeWindow& window) { return YGlContext::Create(window.Surface()); };
    const auto display = YDisplay::Connect();
    const auto shown = display->CreateWindow({0, 0, 40, 30});
    const auto context = context_for(*shown);
    const auto target = context->Attach(shown->Surface());
    EXPECT_TRUE(HoldsInForkedChild([&] {
        if (target->MakeCurrent()) return false;
        const auto own_display = YDisplay::Connect();
        try {
            context_for(*own_display->CreateWindow({0, 0, 40, 30}));
        } catch (const YGlFailure& failure) {
            return failure.absent;
        }
        return false;
    }));
    EXPECT_TRUE(target->MakeCurrent());
    context->Release();
}

// A process looks for the driver once, so the test runs itself anew: with a broken library, and one without a platform.
TEST_F(Hosting, WithoutOpenGLTheSoftwareDrawerPaintsAndNoBoxIsShown) {
    if (getenv("WITHOUT_OPENGL")) {
        Prefer(Drawer::OpenGL);
        Open();
        EXPECT_EQ(EditorsDrawer(), Drawer::Software);
        Focus();
        EXPECT_EQ(YGuiThread::Ask([] { return YWindows::Get().Windows().size(); }), 1u);
        return;
    }
    const std::string run = " WITHOUT_OPENGL=1 " + std::filesystem::read_symlink("/proc/self/exe").string() +
                            " --gtest_filter=Hosting.WithoutOpenGL*";
    EXPECT_NO_THROW(
        XDesktop::Run("d=$(mktemp -d); trap 'rm -r $d' EXIT; : > $d/libEGL.so.1; LD_LIBRARY_PATH=$d" + run));
    EXPECT_NO_THROW(XDesktop::Run("__EGL_VENDOR_LIBRARY_FILENAMES=/none" + run));
}

TEST_F(Hosting, ClosingOneEditorLeavesTheDialogOfAnotherOpen) {
    for (const bool same_library : {true, false}) {
        auto other = same_library ? MakeProbe(Format::VST2) : LoadPlugin(TEST_PLUGINS "/Probe.vst3");
        const HostWindow others_window(*other, "Other");
        Open();
        OpenDialog(editor);
        other.reset();
        EXPECT_EQ(Seen().open_runs, 1);
        Close();
        Rest(110);
    }
}

TEST_F(Hosting, ManyRoundsLeaveNoWindowDescriptorOrSharedMemory) {
    const auto resources = [&] {
        using Entries = std::filesystem::directory_iterator;
        std::ifstream maps("/proc/self/maps");
        int shared = 0;
        for (std::string line; std::getline(maps, line);) shared += line.find("memfd:") != std::string::npos;
        return std::array{std::distance(Entries("/proc/self/fd"), Entries()), std::ssize(desktop.Named("Probe")),
                          ptrdiff_t{shared}};
    };
    Open();
    plugin->CloseEditor();
    const auto before = resources();
    for (int round = 0; round < 200; ++round) {
        ASSERT_TRUE(plugin->OpenEditor(window->Id()));
        plugin->CloseEditor();
    }
    EXPECT_EQ(resources(), before);
    EXPECT_THAT(desktop.Children(window->Id()), IsEmpty());
    EXPECT_THAT(desktop.Connection().Numbers(window->Id(), desktop.Connection().atoms.dnd_proxy), IsEmpty());
}

TEST_F(Hosting, AFailureIsToldInABoxThatNeverHoldsTheHostUp) {
    Open();
    YShowExceptionMessageBox("It has failed.");
    EXPECT_TRUE(Soon([&] { return desktop.Focus() != window->Id() && desktop.Shown("Error"); }));
    plugin.reset();
    EXPECT_TRUE(Soon([&] { return !desktop.Shown("Error"); }));
}

// --- input is exact ---

TEST_F(Hosting, AFineDragCountsEveryPixelAlsoWhenEventsPileUp) {
    Open();
    XDesktop::User(XDesktop::MoveTo(At(50, 200)) + "mousedown 1");
    ASSERT_TRUE(Soon([&] { return Seen().presses == 1; }));
    std::string burst;
    for (int i = 0; i < 5; ++i) burst += "mousemove_relative 2 0 ";
    for (int bursts = 1; bursts <= 10; ++bursts) {
        YGuiThread::Call([&] { XDesktop::User(burst); });
        ASSERT_TRUE(Soon([&] { return Seen().dragged >= 10 * bursts; }));
    }
    XDesktop::User("mouseup 1");
    Rest(60);
    EXPECT_EQ(Seen().dragged, 100);
}

TEST_F(Hosting, AClickNeverEndsAnEdit) {
    Open();
    for (int i = 0; i < 3; ++i) {
        Focus();
        Rest();
    }
    EXPECT_EQ(Seen().focus_losses, 0);
}

TEST_F(Hosting, TypesByTheServersLayoutAlsoAfterItHasChanged) {
    Open();
    Focus();
    XDesktop::User("key 29");  // by their places: Y in the US, Z in Germany
    ASSERT_TRUE(Soon([&] { return Seen().typed == u"y"; }));
    XDesktop::User("key KP_Enter");
    EXPECT_TRUE(Soon([&] { return Seen().keys.back() == YKey::Return; }));
    XDesktop::Run("setxkbmap de");
    XDesktop::User("key 29 47 21 26 keydown 92 key 24 keyup 92");
    EXPECT_TRUE(Soon([&] { return Seen().typed.size() == 5; }));
    EXPECT_EQ(Seen().typed, u"yz\u00F6\u00E9@");
    XDesktop::Run("setxkbmap ru,us");
    XDesktop::User("key 54");
    EXPECT_TRUE(Soon([&] { return Seen().typed.back() == u'\u0441' && Seen().keys.back() == 'C'; }));
    XDesktop::Run("setxkbmap us");
}

TEST_F(Hosting, AKeyThatNoControlTakesReachesTheHostOnce) {
    constexpr int kSpace = 65;
    Open();
    XDesktop::User(XDesktop::MoveTo(At(30, 200)) + "key space");  // without the focus
    Focus();
    XDesktop::User("key a space");
    XDesktop::User("key --window " + std::to_string(editor) + " b");
    ASSERT_TRUE(Soon([&] { return Seen().typed == u"ab" && window->keys.size() >= 2; }));
    Rest(60);
    EXPECT_THAT(window->keys, ElementsAre(kSpace, kSpace));
}

TEST_F(Hosting, AGtkHostGetsItsKeysAfterAClickInTheEditor) {
    auto host_heard = std::async(std::launch::async, [] { return RunGtk("gtk_host.py"); });
    xcb_window_t host = XCB_NONE;
    WaitFor("the host", [&] { return (host = desktop.Shown("GTK host")) != XCB_NONE; });
    ASSERT_TRUE(plugin->OpenEditor(host));
    editor = desktop.Children(host).back();
    Focus();
    XDesktop::User("key a space ctrl+s Escape");
    EXPECT_EQ(host_heard.get(), "space\nControl_L\n<Primary>s\nEscape\n");
    EXPECT_EQ(Seen().typed, u"a");
}

TEST_F(Hosting, FilesDraggedFromAGtkProgramArrive) {
    const std::string path = "/tmp/gr\xC3\xBCne Wiese 100%.wav";
    Open();
    auto source = std::async(std::launch::async, [&] { RunGtk("drag_source.py '" + path + "' /b"); });
    ASSERT_TRUE(Soon([&] { return desktop.Shown("Source"); }));
    XDesktop::User(XDesktop::MoveTo(desktop.At(desktop.Shown("Source"), 10, 10)) + "mousedown 1");
    for (int step = 1; step <= 10; ++step) {
        XDesktop::User(XDesktop::MoveTo(At(50 + step, 200)));
        Rest(30);
    }
    XDesktop::User("mouseup 1");
    EXPECT_TRUE(Soon([&] { return !Seen().dropped.empty(); }));
    EXPECT_THAT(Seen().dropped, ElementsAre(path, "/b"));
}

}  // namespace
