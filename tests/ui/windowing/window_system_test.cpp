#include "ui/windowing/window_system.h"

#include <gmock/gmock.h>

#include "base/core/message_box.h"
#include "support/screen/screen.h"
#include "ui/graphics/drawer.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
using Log = std::vector<std::string>;

// Writes down what it hears.
struct Window final : YWindowClient {
    Window(YWindowSystem& system, Log& log, std::string name, YRect rect, Window* owner = nullptr, bool menu = false)
        : log(log),
          name(std::move(name)),
          window(system.CreateWindow(*this, {}, true, rect.TopLeft(), rect.Size(), false)) {
        traits = {.shown_size = rect.Size(), .owner = owner ? owner->window.get() : nullptr, .menu = menu};
    }
    YSystemWindow* operator->() const { return window.get(); }
    MemoryWindow& Native() const { return static_cast<MemoryWindow&>(*window->Native()); }
    void Note(const std::string& what) { log.push_back(name + " " + what); }

    // As a dialog does it.
    bool RunModal() {
        ended = false;
        window->Show();
        window->Activate();
        const bool answered = window->RunModalLoop([this] { return ended; });
        if (window) window->Hide();
        return answered;
    }

    YControl* WindowControl() override { return reinterpret_cast<YControl*>(this); }
    YWindowTraits WindowTraits() override { return traits; }
    int32_t HandleEvent(const YSystemEvent& event) override {
        last = event;
        if (event.kind == YSystemEvent::Focus) {
            const auto* other = reinterpret_cast<Window*>(event.control);
            if (event.focus_gained) {
                Note("gains");
            } else {
                Note(other ? "loses to " + other->name : "loses");
                ended |= traits.closes_on_deactivate;
            }
        }
        if (event.IsButtonDown()) Note("press");
        if (event.IsDoubleClick()) Note("double");
        if (event.kind == YSystemEvent::Character) typed += event.character;
        if (event.kind == YSystemEvent::MouseMove && on_move) on_move();
        return event.kind == takes;
    }
    void HandleMouseLeft() override { Note("left"); }
    void HandleCaptureLost() override { Note("capture lost"); }
    void HandleDroppedFiles(const YStringList& paths, YPoint) override { Note(paths.Join("|").UTF8()); }
    void HandlePaint(bool everything) override {
        Note(everything ? "paints all" : "paints");
        window->GetDrawer().FillRectangle(YRect::Of(traits.shown_size), color, YColorOp::Alphablend);
        if (on_paint) on_paint();
    }
    void HandlePlaced(const YRect& rect) override { traits.shown_size = rect.Size(); }
    void HandleCloseRequest() override { Note("close"); }
    void HandleEarlyModalEnd() override { window->Hide(); }

    Log& log;
    std::string name;
    std::unique_ptr<YSystemWindow> window;
    YWindowTraits traits;
    YSystemEvent last;
    std::u16string typed;
    std::function<void()> on_move, on_paint;
    int takes = -1;  // the kind that it handles
    YColor color = YColor::FromRGB(255, 0, 0);
    bool ended = false;
};

class WindowSystem : public testing::Test, public Screen {
protected:
    WindowSystem() {
        editor->EmbedInHostWindow(1);
        editor->SetEditor(&editor, [this] { editor.Note("gone"); });
        editor->Show();
        Click({10, 10});
        Wait(100);  // whatever the focus does from now on isn't the answer to that
        log.clear();
        menu.traits.closes_on_deactivate = dialog.traits.closes_on_deactivate = true;
    }
    Log Heard() {
        std::erase_if(log, [](const std::string& line) { return line.find("paints") != std::string::npos; });
        return std::exchange(log, {});
    }

    YWindowSystem system;
    Log log;
    Window editor{system, log, "editor", {0, 0, 199, 199}};
    Window menu{system, log, "menu", {300, 0, 399, 99}, &editor, true};
    Window dialog{system, log, "dialog", {500, 0, 599, 99}, &editor};
};

// Controls do that during a long drag, and the hand goes on meanwhile.
TEST_F(WindowSystem, PutsThePointerBackWithoutLosingItsWay) {
    constexpr YPoint home{10, 10};
    editor.on_move = [&] {
        desktop.pointer.on_screen.x += 3;
        editor->SetCursorPosInWindow(home);
        EXPECT_EQ(editor->GetCursorPosInWindow(), home);
    };
    MoveTo({12, 10});
    editor.on_move = {};
    MoveBy({1, 0});
    EXPECT_EQ(editor.last.position - home, (YPoint{3 + 1, 0}));
}

TEST_F(WindowSystem, TellsDoubleClicksFromSingleOnes) {
    const auto press_after = [&](int64_t pause, YPoint way, YKeyFlags button = YKeyFlag::LeftButton) {
        Wait(pause);
        MoveBy(way);
        Press(button);
        Release(button);
        return Heard();
    };
    editor.takes = YSystemEvent::LeftDoubleClick;
    EXPECT_THAT(press_after(401, {}), ElementsAre("editor press"));
    EXPECT_THAT(press_after(400, {4, 4}), ElementsAre("editor double"));
    EXPECT_THAT(press_after(0, {}), ElementsAre("editor press"));
    EXPECT_THAT(press_after(0, {5, 0}), ElementsAre("editor press"));
    EXPECT_THAT(press_after(0, {}, YKeyFlag::RightButton), ElementsAre("editor press"));
    EXPECT_THAT(press_after(0, {}, YKeyFlag::RightButton), ElementsAre("editor double", "editor press"));  // unhandled

    Wait(401);
    Press();
    MoveBy({5, 0});
    MoveBy({-5, 0});
    Release();
    Heard();
    EXPECT_THAT(press_after(0, {}), ElementsAre("editor press")) << "after a drag that has come back";
}

// An eager hand clicks twice where once is enough.
TEST_F(WindowSystem, TheSecondPressOfADoubleClickReachesNoWindowThatTheFirstHasOpenedOrUncovered) {
    const struct {
        bool closes, opens, focus_is_away;  // it is while the desktop handles the click
    } cases[] = {{false, true, false}, {true, false, false}, {true, false, true}, {true, true, false}};
    for (const auto& [closes, opens, focus_is_away] : cases) {
        Window above{system, log, "above", {0, 0, 99, 99}, &editor};
        Wait(500);
        if (closes) above->Show();
        if (closes) above->Activate();
        Press();
        Release();
        if (focus_is_away) Send({.kind = YDisplayEvent::Kind::FocusOut, .window = &above.Native()});
        above->Hide();
        if (opens) dialog->Show();
        if (opens) dialog->Activate();
        Wait(200);
        Heard();
        Press();
        Release();
        EXPECT_THAT(Heard(), IsEmpty()) << closes << opens << focus_is_away;
        dialog->Hide();
    }
}

TEST_F(WindowSystem, APressCountsWhereTheDisplaySaysAlsoInAWindowThatStandsElsewhereThanItWasPut) {
    dialog->Show();
    desktop.events.push_back({.kind = YDisplayEvent::Kind::ButtonDown,
                              .window = &dialog.Native(),
                              .position = {10, 20},
                              .on_screen = {700, 300},
                              .button = YKeyFlag::LeftButton});
    Settle();
    EXPECT_EQ(dialog.last.position, (YPoint{10, 20}));
}

TEST_F(WindowSystem, ADragKeepsTheMouseUntilItsButtonIsGone) {
    editor->TrackMouseLeave();
    Press();
    editor->SetCapture(true);
    log.clear();
    MoveTo({700, 50});
    EXPECT_EQ(editor.last.position, (YPoint{700, 50}));
    EXPECT_THAT(Heard(), IsEmpty());
    desktop.pointer.key_flags = 0;  // the release went elsewhere
    MoveBy({1, 0});
    EXPECT_THAT(Heard(), ElementsAre("editor capture lost"));
}

TEST_F(WindowSystem, ActivationIsHeardAtOnceAndAMenuLeavesTheSystemsFocusAlone) {
    menu->Show();
    menu->Activate();
    EXPECT_THAT(Heard(), ElementsAre("editor loses to menu", "menu gains"));
    EXPECT_EQ(desktop.focus, &editor.Native());
    EXPECT_EQ(desktop.grab, &menu.Native());
    Type(YString::FromUTF8("a\xF0\x9F\x8E\xB5"));
    EXPECT_EQ(menu.typed, u"a\U0001F3B5");

    dialog->Show();
    EXPECT_EQ(desktop.grab, nullptr);
    dialog->Hide();
    menu->Hide();
    EXPECT_THAT(Heard(), ElementsAre("menu loses to editor", "editor gains"));
    EXPECT_EQ(desktop.grab, nullptr);
    EXPECT_TRUE(system.IsSwallowingClicks());
    Wait(100);
    EXPECT_FALSE(system.IsSwallowingClicks());
}

TEST_F(WindowSystem, APressOnTheEditorEndsAMenuAndArrivesAfterItHasReturned) {
    Then([&] {
        desktop.pointer = {{10, 10}, YKeyFlag::LeftButton};
        desktop.events.push_back({.kind = YDisplayEvent::Kind::ButtonDown, .window = &editor.Native(), .time = 1});
    });
    EXPECT_TRUE(menu.RunModal());
    EXPECT_THAT(Heard(), ElementsAre("editor loses to menu", "menu gains", "menu loses to editor", "editor gains"));
    Settle();
    EXPECT_THAT(Heard(), ElementsAre("editor press"));
}

TEST_F(WindowSystem, TurningToAnotherProgramEndsAMenuAndNobodyTakesTheFocusBack) {
    const std::function<void()> ways[] = {
        [&] { ClickOtherProgram(); },
        [&] { Send({.kind = YDisplayEvent::Kind::HostChanged, .window = &editor.Native()}); },
        [&] {
            Send({.kind = YDisplayEvent::Kind::FocusOut, .window = &editor.Native()});
            Wait(50);
        },
    };
    for (const auto& way : ways) {
        Click({10, 10});
        Then([&] {
            log.clear();
            way();
            EXPECT_EQ(desktop.grab, nullptr);
        });
        EXPECT_TRUE(menu.RunModal());
        editor->Activate();
        EXPECT_THAT(Heard(), ElementsAre("menu loses"));
    }
}

TEST_F(WindowSystem, TheFocusThatTheDesktopBorrowsForAClickIsNotLost) {
    Send({.kind = YDisplayEvent::Kind::FocusOut, .window = std::exchange(desktop.focus, nullptr)});
    Click({10, 10});
    Wait(200);
    EXPECT_THAT(Heard(), ElementsAre("editor press"));
    EXPECT_EQ(desktop.focus, &editor.Native());
}

TEST_F(WindowSystem, TheFocusStaysWhileABusyDesktopHoldsAPressBack) {
    desktop.pointer.key_flags = YKeyFlag::LeftButton;
    Send({.kind = YDisplayEvent::Kind::FocusOut, .window = std::exchange(desktop.focus, nullptr)});
    Wait(500);
    EXPECT_THAT(Heard(), IsEmpty());
    desktop.pointer.key_flags = 0;  // it was meant for a window that lies over ours
    Wait(50);
    EXPECT_THAT(Heard(), ElementsAre("editor loses"));
}

// As in REAPER, for its own window.
TEST_F(WindowSystem, TheFocusThatAHostTakesAtAPressIsTakenBackOnce) {
    const auto stays_after = [&](int64_t pause) {
        Wait(pause);
        Send({.kind = YDisplayEvent::Kind::FocusOut, .window = std::exchange(desktop.focus, nullptr)});
        Wait(50);
        return desktop.focus == &editor.Native();
    };
    Click({10, 10});
    EXPECT_TRUE(stays_after(0));
    EXPECT_FALSE(stays_after(0));
    Click({10, 10});
    EXPECT_FALSE(stays_after(100)) << "the user has turned to another program";
    Click({10, 10});
    MoveTo({700, 10});
    EXPECT_FALSE(stays_after(0)) << "by a click there";
}

TEST_F(WindowSystem, ADialogSurvivesAFocusThatFollowsThePointerAndAClickOnAMixer) {
    dialog->Show();
    dialog->Activate();
    MoveTo({900, 900});
    Send({.kind = YDisplayEvent::Kind::FocusOut, .window = &dialog.Native()});
    Wait(200);
    desktop.foreign_title = "Song - MIXER";
    ClickOtherProgram();
    EXPECT_FALSE(dialog.ended);
    EXPECT_EQ(desktop.focus, &dialog.Native());
    desktop.foreign_title = "Song";
    ClickOtherProgram();
    EXPECT_TRUE(dialog.ended);
}

TEST_F(WindowSystem, ADialogKeepsTheFocusAfterADoubleClickOnTheMenusRowThatHasOpenedIt) {
    const auto survives = [&](YPoint second_press, int64_t held_back) {
        menu->Show();
        menu->Hide();
        MoveTo(second_press);
        desktop.pointer.key_flags = held_back ? YKeyFlag::LeftButton : 0;
        Send({.kind = YDisplayEvent::Kind::FocusOut, .window = std::exchange(desktop.focus, nullptr)});
        Wait(held_back);
        desktop.pointer.key_flags = 0;
        Wait(50);
        return !dialog.ended && desktop.focus == &dialog.Native();
    };
    dialog->Show();
    dialog->Activate();
    EXPECT_TRUE(survives({510, 10}, 0));
    EXPECT_TRUE(survives({700, 10}, 0)) << "beside the editor";
    EXPECT_TRUE(survives({510, 10}, 500)) << "on a busy desktop";
    Wait(500);
    ClickOtherProgram();
    EXPECT_TRUE(dialog.ended);
}

TEST_F(WindowSystem, OnlyKeysThatNobodyTookGoToTheHost) {
    Key(YKey::Space);
    EXPECT_EQ(std::exchange(desktop.keys_for_host, {}).size(), 2u);  // down and up
    Send({.kind = YDisplayEvent::Kind::KeyDown, .window = &editor.Native(), .key_code = 'B', .forwarded = true});
    editor.takes = YSystemEvent::Character;
    Key('A');
    editor.takes = -1;
    system.SetInputEnabled(true, false);
    Key('C');
    EXPECT_THAT(desktop.keys_for_host, IsEmpty());
    EXPECT_EQ(editor.typed, u" a");
}

TEST_F(WindowSystem, TheEscapeThatClosesAMenuOrInterruptsADragNeverClosesTheHostsWindow) {
    const auto hold_on = [&] {
        KeyUp(YKey::Down);  // another finger leaves late
        for (int i = 0; i < 3; ++i) KeyDown(YKey::Escape);
        KeyUp(YKey::Escape);
        EXPECT_THAT(desktop.keys_for_host, IsEmpty());
    };
    menu.takes = YSystemEvent::KeyDown;
    Then([&] {
        KeyDown(YKey::Escape);
        menu.ended = true;
    });
    menu.RunModal();
    hold_on();

    MoveTo({10, 10});
    Press();
    editor->SetCapture(true);
    KeyDown(YKey::Escape);
    editor->SetCapture(false);
    Release();
    hold_on();

    Key(YKey::Escape);
    EXPECT_EQ(desktop.keys_for_host.size(), 2u);
}

TEST_F(WindowSystem, ASecondEnterAfterADialogDoesNothingInTheWindowBehindIt) {
    const auto end_by = [&](int32_t key) {
        Then([&] {
            KeyDown(key);
            EXPECT_TRUE(dialog.last.IsKey(key)) << "a new dialog takes it at once";
            dialog.ended = true;
        });
        dialog.RunModal();
    };
    const auto counts = [&](int32_t key) {  // in the editor, and in the host, since the editor takes none
        editor.typed.clear();
        desktop.keys_for_host.clear();
        KeyDown(key, U"x");
        EXPECT_EQ(desktop.keys_for_host.empty(), editor.typed.empty());
        return !editor.typed.empty();
    };
    end_by(YKey::Return);
    EXPECT_FALSE(counts(YKey::Return)) << "the first one is still held";
    KeyUp(YKey::Return);
    Wait(300);
    EXPECT_FALSE(counts(YKey::Return));
    Wait(700);
    EXPECT_FALSE(counts(YKey::Return)) << "the second one is still held";
    KeyUp(YKey::Return);
    EXPECT_TRUE(counts(YKey::Return)) << "the dialog ended a second ago";
    KeyUp(YKey::Return);

    end_by(YKey::Return);
    KeyUp(YKey::Return);
    EXPECT_TRUE(counts(YKey::Down) && counts(YKey::Return)) << "the user has gone on";
    KeyUp(YKey::Return);
    end_by(YKey::Return);
    KeyUp(YKey::Return);
    YDisplayEvent late{.kind = YDisplayEvent::Kind::KeyDown, .window = &editor.Native(), .key_code = YKey::Return};
    late.time = static_cast<uint32_t>(YGuiThread::Now()) + 200;
    Wait(1000);
    editor.last = {};
    desktop.events.push_back(late);
    Settle();
    EXPECT_FALSE(editor.last.IsKey(YKey::Return)) << "the disk was slow to store what the dialog had brought";
    end_by(YKey::Escape);
    EXPECT_TRUE(counts(YKey::Return));
    KeyUp(YKey::Return);

    end_by(YKey::Return);
    KeyUp(YKey::Return);
    end_by(YKey::Return);
    Wait(500);
    Send({.kind = YDisplayEvent::Kind::KeyDown,
          .window = &editor.Native(),
          .key_code = YKey::Return,
          .scan_code = YKey::Return,
          .forwarded = true});
    EXPECT_TRUE(editor.last.IsKey(YKey::Return)) << "the host has kept the release of the one before";
}

TEST_F(WindowSystem, AKeyWhoseReleaseWentElsewhereReachesTheHostTheNextTime) {
    const auto reaches_the_host = [&] {
        Key(YKey::Return);
        return std::exchange(desktop.keys_for_host, {}).size() == 2;
    };
    Send({.kind = YDisplayEvent::Kind::KeyDown,
          .window = &editor.Native(),
          .key_code = YKey::Return,
          .scan_code = YKey::Return,
          .forwarded = true});
    EXPECT_TRUE(reaches_the_host()) << "the host has handed only the press back to us";

    editor.takes = YSystemEvent::KeyDown;
    KeyDown(YKey::Return);
    ClickOtherProgram();
    editor.takes = -1;
    Click({10, 10});
    EXPECT_TRUE(reaches_the_host()) << "another program got the release";
}

TEST_F(WindowSystem, AKeyThatTheHostHasPassedOnIsStillHeldInTheWindowThatItOpens) {
    editor.takes = dialog.takes = YSystemEvent::KeyDown;
    const auto is_repeated = [&](Window& window, bool forwarded) {
        Send({.kind = YDisplayEvent::Kind::KeyDown,
              .window = &window.Native(),
              .key_code = YKey::F1,
              .scan_code = YKey::F1,
              .forwarded = forwarded});
        return window.last.repeated;
    };
    for (int press = 0; press < 2; ++press) EXPECT_FALSE(is_repeated(editor, true)) << "some hosts keep the release";
    dialog->Show();
    dialog->Activate();
    for (int repeat = 0; repeat < 2; ++repeat) EXPECT_TRUE(is_repeated(dialog, false));
    KeyUp(YKey::F1);
    EXPECT_FALSE(is_repeated(dialog, false));
    KeyUp(YKey::F1);

    EXPECT_FALSE(is_repeated(dialog, true));
    Click({510, 10});
    EXPECT_FALSE(is_repeated(dialog, false)) << "a click shows that the user has let go of it";
    KeyUp(YKey::F1);

    EXPECT_FALSE(is_repeated(dialog, true));
    ClickOtherProgram();
    EXPECT_FALSE(is_repeated(dialog, false)) << "another program got the release";
}

// Some hosts set the editor's own window, and do so late. Others decide by the window around it, and that holds.
TEST_F(WindowSystem, ASizeThatAHostGrantsLateIsVoidOnceTheDragHasGoneOn) {
    using Kind = YDisplayEvent::Kind;
    std::optional<YSize> told;
    editor->on_host_resized = [&](YSize size) { told = size; };
    const struct {
        Kind kind;
        bool goes_on, is_told;
    } cases[] = {{Kind::Configured, true, false}, {Kind::Configured, false, true}, {Kind::HostResized, true, true}};
    for (const auto& [kind, goes_on, is_told] : cases) {
        told.reset();
        editor->follows_parent = kind == Kind::HostResized;
        Press();
        editor->SetCapture(true);
        editor.Native().rect.width = 250;
        Send({.kind = kind, .window = &editor.Native(), .rect = {0, 0, 400, 150}});
        if (goes_on) editor->SetRect(YRect::Of({300, 200}));
        Release();
        editor->SetCapture(false);
        Settle();
        EXPECT_EQ(told.has_value(), is_told);
    }
}

TEST_F(WindowSystem, PresentsWhatIsDirtyAndCopiesWhatIsExposed) {
    auto& presented = editor.Native().presented;
    presented.clear();
    Wait(200);
    editor.color = kYWhite;
    editor->InvalidateRect({10, 10, 19, 19});
    editor->InvalidateRect({15, 15, 500, 29});
    Settle();
    Send({.kind = YDisplayEvent::Kind::Exposed, .window = &editor.Native(), .rect = {0, 50, 5, 5}});
    EXPECT_THAT(log, ElementsAre("editor paints"));
    EXPECT_THAT(presented, ElementsAre(YPixelRect{10, 10, 190, 20}, YPixelRect{0, 50, 5, 5}));
    EXPECT_NE(Pixel({10, 10}), Pixel({9, 9}));
}

// As where a slow driver takes longer for a frame than the meters need to move again.
TEST_F(WindowSystem, AWindowThatMovesAllTheTimeKeepsNoOtherFromBeingPainted) {
    menu->Show();
    dialog->Show();
    Settle();
    for (Window* busy : {&editor, &menu, &dialog}) {
        log.clear();
        busy->on_paint = [&] {
            if (log.size() < 10) (*busy)->Invalidate();
        };
        for (Window* window : {&editor, &menu, &dialog}) (*window)->Invalidate();
        Settle();
        busy->on_paint = {};
        ASSERT_GE(log.size(), 3u);
        log.resize(3);
        EXPECT_THAT(log, UnorderedElementsAre("editor paints", "menu paints", "dialog paints")) << busy->name;
    }
}

TEST_F(WindowSystem, PaintsNothingWhileASlowLineStillHasAPicture) {
    desktop.sending = true;
    editor->Invalidate();
    Settle();
    EXPECT_THAT(log, IsEmpty());
    desktop.sending = false;
    Settle();
    EXPECT_THAT(log, ElementsAre("editor paints"));
}

TEST_F(WindowSystem, MaximizesOnTheNearestMonitorAndComesBack) {
    desktop.monitors = {{0, 0, 400, 300}, {400, 20, 800, 580}};
    dialog->Show();
    dialog->Maximize();
    EXPECT_EQ(dialog->GetRect(), (YRect{400, 20, 1199, 599}));
    EXPECT_EQ(dialog.traits.shown_size, (YSize{800, 580}));
    dialog->Restore();
    EXPECT_EQ(dialog->GetRect(), (YRect{500, 0, 599, 99}));
    EXPECT_FALSE(dialog->IsMaximized());
}

TEST_F(WindowSystem, ARunThatEndsBelowAnotherHidesAtOnce) {
    dialog.traits.closes_on_deactivate = menu.traits.closes_on_deactivate = false;
    Then([&] { EXPECT_TRUE(menu.RunModal()); });
    Then([&] {
        dialog.ended = true;
        Settle();
        EXPECT_FALSE(dialog->IsVisible());
        menu.ended = true;
    });
    EXPECT_TRUE(dialog.RunModal());
}

TEST_F(WindowSystem, ARunIsCancelledWhenItsWindowIsDestroyedOrRefusedOrTheDisplayLost) {
    Then([&] { dialog.window.reset(); });
    EXPECT_FALSE(dialog.RunModal());

    desktop.refuses_windows = true;
    static YString message;
    const auto hook = YMessageBoxHook.exchange([](const YString& text) { message = text; });
    EXPECT_FALSE(menu.RunModal());
    YMessageBoxHook = hook;
    EXPECT_THAT(message.UTF8(), testing::EndsWith("Could not create a window."));
    desktop.refuses_windows = false;

    Window question(system, log, "question", {0, 0, 9, 9}, &editor);
    Then([&] { desktop.broken = true; });
    EXPECT_FALSE(question.RunModal());
    Settle();
    EXPECT_THAT(log, testing::Contains("editor gone"));
    question->Show();  // on a new connection
    EXPECT_TRUE(question->IsVisible());
}

}  // namespace
