#include <gmock/gmock.h>

#include <fstream>
#include <random>
#include <thread>

#include "base/core/system_path.h"
#include "base/streams/xml/xml_item.h"
#include "support/screen/screen_test.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/invalidator.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/window_data.h"
#include "ui/windowing/window_system.h"

using testing::ElementsAre;

namespace {

// Paints itself in a colour, keeps a number, and tells what it hears.
struct Probe : YControl {
    Probe(YControl* parent, const YString& id) : YControl(parent, id) {
        minimal_client_size = {40, 20};
        flags.mouse_feedback = flags.accepts_dropped_files = true;
    }
    void Paint(YDrawer& drawer) override { drawer.FillRectangle({2, 2, 12, 12}, color, YColorOp::Alphablend); }
    bool OnMessage(const YSystemEvent& event) override {
        heard.push_back(event.kind);
        const auto react = on_message;
        return react ? react(event) : YControl::OnMessage(event);
    }
    bool SaveState(YXMLItem& state) override {
        if (SavesValues()) state.SetAttributeInt("number", number);
        return YControl::SaveState(state) || SavesValues();
    }
    bool OnFilesDropped(const YStringList& paths) override {
        dropped_files += paths.Count();
        return true;
    }
    void LoadState(YXMLItem& state) override {
        YControl::LoadState(state);
        if (SavesValues()) number = static_cast<int>(state.GetAttribute("number").ToInteger());
    }
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptBoth; }
    bool Heard(YSystemEvent::Kind kind) const { return std::ranges::count(heard, kind) > 0; }

    YColor color = YColor::FromARGB(0x80FF0000);
    int number = 0, dropped_files = 0;
    std::vector<YSystemEvent::Kind> heard;
    std::function<bool(const YSystemEvent&)> on_message;
};

// Three probes in a column.
struct Form : YWindow {
    explicit Form(YControl* owner = nullptr, const YString& id = "Form") : YWindow(owner, id, id) {}

    YLayoutVertical& column = AddLayout<YLayoutVertical>();
    Probe &a = column.Add(Add<Probe>("A")), &b = column.Add(Add<Probe>("B")), &c = column.Add(Add<Probe>("C"));
};

using Control = ScreenTest;
using Window = ScreenTest;

}  // namespace

TEST_F(Control, AClickComesATickLaterAndOnlyWhenReleasedInside) {
    Form form;
    Open(form);
    int clicks = 0, right_clicks = 0;
    form.b.OnClick.AddHandler(form, [&] { ++clicks; });
    form.b.OnRightClick.AddHandler(form, [&] { ++right_clicks; });

    MoveTo(At(form.b));
    Press();
    EXPECT_EQ(form.b.GetDrawState(), (YDrawState{.enabled = true, .focused = true, .hot = true, .pressed = true}));
    Release();
    EXPECT_EQ(clicks, 0);
    Tick();
    EXPECT_EQ(clicks, 1);

    Drag(At(form.b), At(form.a) - At(form.b));
    EXPECT_FALSE(form.a.Heard(YSystemEvent::LeftButtonUp));
    Click(form.b, YKeyFlag::RightButton);
    form.b.SetEnabled(false);
    Click(form.b);
    EXPECT_EQ(std::pair(clicks, right_clicks), std::pair(1, 1));
}

TEST_F(Control, ADragEndsWhenItsControlIsHiddenDisabledOrDeleted) {
    const std::function<void(YControl&)> ends[] = {[](YControl& control) { control.SetVisible(false); },
                                                   [](YControl& control) { control.Parent()->SetEnabled(false); },
                                                   [](YControl& control) { control.Parent()->DeleteChild(control); }};
    for (const auto& end : ends) {
        Form form;
        const YWeak dragged(&form.a.Add<Probe>("Inner"));
        Open(form);
        Wait(500);
        MoveTo(At(*dragged));
        Press();
        ASSERT_TRUE(dragged->HasMouseCapture());
        end(*dragged);
        if (dragged) {
            EXPECT_TRUE(dragged->Heard(YSystemEvent::MouseLeave));
            EXPECT_FALSE(dragged->mouse.left_pressed);
        }
        Release();
        Click(form.c);
        EXPECT_TRUE(form.c.Heard(YSystemEvent::LeftButtonDown));
    }
}

TEST_F(Control, TabGoesRoundThoseThatCanTakeTheFocus) {
    Form form;
    Open(form);
    const auto focused = [&] { return form.GetFocusedControl() ? form.GetFocusedControl()->GetID().Narrow() : ""; };
    std::vector<std::string> visited{focused()};
    for (const YKeyFlags modifiers : {YKeyFlag::Shift, YKeyFlags{}, YKeyFlags{}}) {
        Key(YKey::Tab, modifiers);
        visited.push_back(focused());
    }
    form.c.SetVisible(false);
    form.b.SetEnabled(false);
    visited.push_back(focused());
    form.a.SetEnabled(false);
    visited.push_back(focused());
    EXPECT_THAT(visited, ElementsAre("A", "C", "A", "B", "A", ""));
}

TEST_F(Control, HearsWhenItsWindowLosesAndRegainsTheKeyboard) {
    Form form, other(nullptr, "Other");
    Open(form);
    form.b.SetFocus();
    form.b.heard.clear();
    Open(other);
    form.ActivateWindow();
    EXPECT_THAT(form.b.heard, ElementsAre(YSystemEvent::FocusLost, YSystemEvent::FocusGained));
}

TEST_F(Control, ShortcutsSeeAKeyBeforeOrAfterTheFocusedControl) {
    Form form;
    Open(form);
    std::string calls;
    form.a.on_message = [](const YSystemEvent& event) { return event.key_code == 'T' || event.key_code == 'P'; };
    form.OnKeyboardShortcut.AddHandler(form, [&] { calls += "taken "; }, {'T'});
    form.OnKeyboardShortcut.AddHandler(form, [&] { calls += "preview "; }, {'P', 0, false, YShortcutScope::Preview});
    form.OnKeyboardShortcut.AddHandler(form, [&] { calls += "exact "; }, {'C', YKeyFlag::Ctrl});
    form.OnKeyboardShortcut.AddHandler(form, [&] { calls += "subset "; }, {'C', YKeyFlag::Ctrl, true});
    Key('T');
    Key('P');
    Key('C');
    Key('C', YKeyFlag::Ctrl | YKeyFlag::Shift);
    Key('C', YKeyFlag::Ctrl);
    EXPECT_EQ(calls, "preview subset exact subset ");
}

struct Help : ScreenTest {
    Help() : ScreenTest({.show_help = [this](YHelpReason, YControl& subject) { shown.push_back(&subject); }}) {}
    std::vector<YControl*> shown;
};

TEST_F(Help, AHeldKeyAsksOnceAndWithoutTheFocusNoOtherKeyCounts) {
    Form form;
    Open(form);
    ClickOtherProgram();
    MoveTo(At(form.b));
    form.a.heard.clear();
    Key('A');
    for (int i = 0; i < 3; ++i) KeyDown(YKey::F1);
    KeyUp(YKey::F1);
    EXPECT_THAT(shown, ElementsAre(&form.b));
    EXPECT_FALSE(form.a.Heard(YSystemEvent::KeyDown));
}

TEST_F(Control, AnEnableButtonSwitchesItsPanelsChildrenAndFoldsIt) {
    Form form;
    bool on = true;
    Probe& inner = form.b.Add<Probe>("Inner");
    form.b.SetCaption("Panel");
    form.b.flags.collapse_when_off = true;
    auto& button = form.b.AddCaptionButton(
        std::make_unique<YCaptionButtonEnable>(&on, &form.b, YCaptionButtonEnable::Mode::SwitchOn));
    Open(form);
    button.Click(false);
    EXPECT_FALSE(on || inner.IsEnabled());
    EXPECT_TRUE(form.b.IsEnabled());
    EXPECT_EQ(form.b.GetShownSize().height, PlainStyle::kCaption);
    EXPECT_TRUE(IsFullyPainted(form));
}

TEST_F(Control, AnotherThreadHasItRepainted) {
    Form form;
    YControlInvalidator invalidator(&form.a), orphan(&form.Add<Probe>("Gone"));
    form.DeleteChild(*form.Children().back());
    Open(form);
    form.a.color = YColor::FromARGB(0xFF00FF00);
    std::thread([&] {
        invalidator.InvalidateAll();
        orphan.InvalidateAll();
    }).join();
    Tick();
    EXPECT_EQ(Pixel(At(form.a, {5, 5})), form.a.color);
}

// Whatever is changed, and whoever is deleted by a handler meanwhile, the screen shows what a full repaint would.
TEST_F(Control, SurvivesRandomInputAndChangesAndIsAlwaysFullyPainted) {
    std::mt19937 random;
    for (int round = 0; round < 30; ++round) {
        Form form;
        form.flags.auto_save_state = form.flags.close_on_escape = form.flags.draws_pressed = false;
        std::vector<YWeak<Probe>> probes{&form.a, &form.b, &form.c};
        const auto any = [&] { return probes[random() % probes.size()].Get(); };
        for (int i = 0; i < 12; ++i) {
            Probe& parent = *any();
            Probe& probe = parent.Add<Probe>("");
            if (!parent.LastLayout()) parent.AddLayout<YLayoutTop>();
            if (random() % 4) {
                parent.LastLayout()->Add(probe);
            } else {
                probe.flags.overlay = true;
                probe.position = {static_cast<int>(random() % 20), 3};
            }
            probes.emplace_back(&probe);
        }
        for (Probe* probe : probes) {
            probe->on_message = [&](const YSystemEvent& event) {
                Probe* victim = random() % 150 ? nullptr : any();
                if (victim && event.kind != YSystemEvent::Hidden) victim->Parent()->DeleteChild(*victim);
                return random() % 3 == 0;
            };
        }
        Open(form);
        for (int step = 0; step < 60; ++step) {
            Probe* probe = any();
            if (!probe) continue;
            const auto action = random() % 8;
            switch (action) {
                case 0: probe->SetVisible(!probe->HasVisibleFlag()); break;
                case 1: probe->SetEnabled(!probe->HasEnabledFlag()); break;
                case 2:
                    probe->color.r ^= 0xFF;
                    probe->InvalidateRect({2, 2, 12, 12});
                    break;
                case 3: Key(YKey::Tab); break;
                case 4: DoubleClick(At(*probe)); break;
                case 5: Drag(At(*probe), {9, 30}, YKeyFlag::RightButton); break;
                default: MoveTo(At(*probe));
            }
            ASSERT_TRUE(IsFullyPainted(form)) << "round " << round << ", step " << step << ", action " << action;
        }
    }
}

TEST_F(Window, TakesTwoPressesFurtherApartForADoubleClickWhereItsPixelsAreSmaller) {
    Form form;
    Open(form);
    for (const int zoom : {80, 100, 250}) {
        Style().zoom_percent = zoom;
        const int reach = 4 * std::max(zoom, 100) / 100;
        for (const int way : {reach, reach + 1}) {
            form.a.heard.clear();
            Wait(500);
            MoveTo(At(form.a));
            Press(), Release();
            MoveBy({way, 0});
            Press(), Release();
            EXPECT_EQ(form.a.Heard(YSystemEvent::LeftDoubleClick), way == reach) << zoom;
        }
    }
}

TEST_F(Window, IsMovedByItsCaptionAndSizedByItsEdgesWithinItsLimits) {
    for (const bool live : {true, false}) {
        YWindowSystem::LiveResizing = live;
        Form form;
        form.flags.auto_save_state = false;
        form.a.minimal_client_size.width = 100;
        form.maximal_size = {200, 300};
        Open(form);
        const YRect start = form.GetRect();
        Drag(At(form, {50, 12}), {30, 40});
        EXPECT_EQ(form.GetRect(), start.Moved({30, 40}));

        Drag(At(form, {start.Width() - 1, start.Height() - 1}), {300, 51});
        EXPECT_EQ(form.GetSize(), (YSize{200, start.Height() + 51}));
        const YRect large = form.GetRect();
        Drag(At(form, {0, 60}), {190, 0});
        EXPECT_EQ(form.GetRect(), (YRect{large.right - start.Width() + 1, large.top, large.right, large.bottom}));
        EXPECT_EQ(form.GetScreenOrigin(), form.position);
        EXPECT_TRUE(IsFullyPainted(form));
    }
    YWindowSystem::LiveResizing = true;
}

TEST_F(Window, HasACornerToGrabThatGrowsWithTheZoomAndIsNotSizedByAClick) {
    Form form;
    form.flags.auto_save_state = false;
    for (const int zoom : {100, 250}) {
        Style().zoom_percent = zoom;
        Open(form);
        const YSize before = form.GetSize();
        const int reach = 8 * zoom / 100;
        const YPoint corner = At(form, {before.width - reach, before.height - reach});
        Click(corner);
        EXPECT_EQ(form.GetSize(), before);
        Drag(corner, {30, 20});
        EXPECT_EQ(form.GetSize(), before + (YSize{30, 20}));
    }
}

TEST_F(Window, KeepsItsSizeInANewZoomAndHasItBackWhenThatIsTakenBack) {
    desktop.monitors = {{0, 0, 900, 700}};
    Form form;
    form.flags.auto_save_state = false;
    Open(form);
    const auto size_at = [&](int zoom) {
        Style().zoom_percent = zoom;
        YWindows::Get().RecomputeStyleWindows();
        EXPECT_TRUE(IsFullyPainted(form));
        return form.GetSize();
    };
    form.SetWindowSize({400, 300});
    EXPECT_EQ(size_at(100), (YSize{400, 300}));
    EXPECT_EQ(size_at(150), (YSize{600, 450}));
    EXPECT_EQ(size_at(250), (YSize{900, 700}));
    form.SetSizeFromHost({880, 650});  // it grants less
    EXPECT_EQ(size_at(100), (YSize{400, 300}));

    Wait(2000);
    form.SetSizeFromHost({1000, 500});  // the user has sized the host's window, beyond the screen
    EXPECT_EQ(form.GetSize(), (YSize{1000, 500}));
    EXPECT_EQ(size_at(150), (YSize{1000, 700}));
    EXPECT_EQ(size_at(100), (YSize{1000, 500}));

    form.Maximize();
    EXPECT_EQ(size_at(150), (YSize{900, 700}));
    EXPECT_EQ(size_at(100), (YSize{900, 700}));
}

TEST_F(Window, GivesBackWhatItGrewByForAControlWhenThatCollapses) {
    Form form;
    form.flags.auto_save_state = false;
    form.c.SetCollapsed(true);
    Open(form);
    const YSize before = form.GetSize();
    form.c.OnExpand.AddHandler(form, [&] { form.SetWindowSize(form.GetSize() + YSize{0, 50}); });
    for (const int changed_since : {0, 40, -40}) {
        form.c.SetCollapsed(false);
        EXPECT_GE(form.GetSize().height, before.height + 50);
        form.SetWindowSize(form.GetSize() + YSize{0, changed_since});
        form.c.SetCollapsed(true);
        EXPECT_EQ(form.GetSize().height, before.height + std::max(changed_since, 0)) << changed_since;
        form.SetWindowSize(before);
    }
}

TEST_F(Window, MovesUpForAPanelThatUnfoldsButElseStaysWhereTheUserPutIt) {
    const YRect screen = YWindows::Get().WindowSystem().GetWorkArea();
    Form form;
    form.flags.auto_save_state = false;
    form.c.SetCaption("Panel");
    form.c.SetCollapsed(true);
    Open(form);
    const YPoint low{300, screen.bottom - 30};
    form.SetWindowPosition(low);
    form.Actualise();
    EXPECT_EQ(form.position, low);
    form.c.SetCollapsed(false);
    EXPECT_EQ(form.GetRect().bottom, screen.bottom);
    EXPECT_EQ(form.position.x, low.x);
}

// Its monitor is the one that holds its centre, not its corner.
TEST_F(Window, StaysOnItsMonitorWhenItUnfoldsOrOpensAgain) {
    desktop.monitors = {{0, 0, 1000, 1000}, {0, 1000, 1000, 1000}};
    const auto put_across_the_edge = [](Form& form, bool mostly_below) {
        form.SetWindowPosition({100, 1000 - form.GetSize().height / 2 + (mostly_below ? 5 : -5)});
    };
    for (const bool below : {false, true}) {
        SCOPED_TRACE(below);
        Form unfolds;
        unfolds.flags.auto_save_state = false;
        unfolds.c.SetCaption("Panel");
        unfolds.c.SetCollapsed(true);
        Open(unfolds);
        put_across_the_edge(unfolds, below);
        unfolds.c.SetCollapsed(false);
        EXPECT_EQ(unfolds.GetRect().top >= 1000, below);

        Form first, again;
        Open(first);
        put_across_the_edge(first, below);
        first.Close();
        Open(again);
        EXPECT_EQ(again.GetRect().top >= 1000, below);
    }
}

TEST_F(Window, ADialogBlocksItsOwnersAndItsFirstAnswerHolds) {
    Form form, tool(&form, "Tool"), dialog(&form, "Dialog");
    Open(form);
    Drop(At(form.b), {"/a.wav", "/b.wav"});
    EXPECT_EQ(form.b.dropped_files, 2);
    tool.Show();
    Then([&] {
        EXPECT_EQ(tool.FindBlockingWindow(), &dialog);
        form.MoveWindow({0, 0});
        Click(form.b);
        EXPECT_FALSE(form.b.Heard(YSystemEvent::LeftButtonDown));
        Drop(At(form.b), {"/c.wav"});
        EXPECT_EQ(form.b.dropped_files, 2) << "a blocked window takes files";
        dialog.EndModal(YModalValue::Yes);
        dialog.EndModal(YModalValue::No);
    });
    EXPECT_EQ(dialog.ShowModal(&form), YModalValue::Yes);
    EXPECT_TRUE(form.WindowHasFocus());

    Then([&] {
        MoveTo(At(dialog.b));
        Press();
        Key(YKey::Escape);  // belongs to the drag
        EXPECT_EQ(dialog.GetModalValue(), YModalValue::None);
        Release();
        Key(YKey::Escape);
    });
    EXPECT_EQ(dialog.ShowModal(&form), YModalValue::Cancel);
}

TEST_F(Window, ADialogIsCancelledWhenItOrItsOwnerGoes) {
    for (int way = 0; way < 4; ++way) {
        auto form = std::make_unique<Form>();
        auto dialog = std::make_unique<Form>(form.get(), YString("Dialog"));
        Open(*form);
        Then([&] {
            switch (way) {
                case 0: return dialog.reset();
                case 1: return form.reset();
                case 2: return form->Hide();
                default: return form->Close();
            }
        });
        EXPECT_EQ(dialog->ShowModal(), YModalValue::Cancel) << way;
    }
}

TEST_F(Window, ComesBackWithItsOwnerUnlessItWasClosed) {
    Form form, kept(&form, "Kept"), closed(&form, "Closed");
    int closings = 0;
    closed.OnCloseNotify.AddHandler(form, [&] { ++closings; });
    for (Form* window : {&form, &kept, &closed}) Open(*window);
    closed.Close();
    form.Hide();
    EXPECT_FALSE(kept.IsOSWindowVisible());
    Open(form);
    EXPECT_TRUE(kept.IsOSWindowVisible());
    EXPECT_FALSE(closed.IsOSWindowVisible());
    EXPECT_EQ(closings, 1);
}

TEST_F(Window, OpensAsItWasLeftButNeverWithAProjectsValues) {
    for (const bool save_values : {true, false}) {
        const auto make = [&] {
            auto form = std::make_unique<Form>(nullptr, YString("../Form"));
            form->flags.save_values = save_values;
            form->c.flags.collapsable = true;
            form->c.SetCaption("Panel");
            form->c.SetID("Two words");
            return form;
        };
        auto form = make();
        Open(*form);
        form->a.number = 7;
        form->c.SetCollapsed(true);
        form->SetWindowRect({50, 60, 349, 259});
        form->Close();
        EXPECT_TRUE(YToSystemPath(form->GetStateFilePath()).ends_with("/Window_.._Form.winstate"));

        form = make();
        Open(*form);
        EXPECT_EQ(form->GetRect(), (YRect{50, 60, 349, 259}));
        EXPECT_TRUE(form->c.IsShownCollapsed());
        EXPECT_EQ(form->a.number, save_values ? 7 : 0);

        form->Maximize();
        form->Close();
        Style().zoom_percent = 200;
        form = make();
        Open(*form);
        EXPECT_TRUE(form->IsMaximized());
        form->Restore();
        EXPECT_EQ(form->GetRect(), YRect::At({50, 60}, {600, 400}));
        Style().zoom_percent = 100;
    }
}

TEST_F(Window, APlaceFromTheStateFileEndsOnTheScreen) {
    const YRect area = YWindows::Get().WindowSystem().GetWorkArea();
    for (const char* attributes : {"windowposx=-50 windowposy=20", "windowposx=2147483647 windowsizex=2147483647",
                                   "windowposx=5 windowsizex=-7 windowsizey=0", "windowposx=5 windowzoomx=0",
                                   "windowposx=-90000", "maximized=1", "<"}) {
        Form form;
        std::ofstream(YToSystemPath(form.GetStateFilePath())) << "<State " << attributes << " />";
        Open(form);
        EXPECT_TRUE(area.Contains(form.GetRect())) << attributes;
        EXPECT_EQ(form.GetSize().Max(form.minimal_size), form.GetSize()) << attributes;
        EXPECT_EQ(form.GetRect() == area, attributes[0] == 'm') << attributes;
    }
}
