/*
 * Checks that each slot keeps its own settings, whichever way it is selected, and that sound can
 * be carried from one slot or process to another. The tests give the slots different gains at 1
 * kHz, so that the level heard tells which slot is live, and compare this with the picture, the
 * stored index and the values sent to the host. The clipboard test runs a second host as a process
 * of its own and passes the copied band through it and back into another slot.
 */
#include <signal.h>

#include "journeys/shell/shell_journey.h"
#include "support/paths.h"

// The slots A to H, their blend, and the clipboard.

namespace {

class SlotsJourney : public ShellJourney, public testing::WithParamInterface<std::string> {
protected:
    SlotsJourney() : ShellJourney(PLUGINS "/" + GetParam()) { Open(); }

    // Counts entries, not different parameters. The list is emptied even on failure, so that the
    // next call counts what comes after this one.
    bool HostGetsAllValues() {
        const bool all = Soon([&] { return std::ssize(plugin->automation) >= plugin->ParameterCount(); });
        plugin->automation.clear();
        return all;
    }
    bool ShowsAnalyses() { return CountInGraph(IsOrange) > 300; }
};

TEST_P(SlotsJourney, EachSlotKeepsItsSoundAndPicture) {
    Analyse(kTarget, Coloured());
    Analyse(kSource, Plain());
    Click(At(kEqualize));
    ASSERT_TRUE(Soon([&] { return HeardDb(1000) < -3; }));
    // How deep the cut becomes is not fixed beforehand, so the measured level serves as the mark
    // of slot A from here on.
    const double equalized = HeardDb(1000);
    const auto is_a = [&] { return Hears(equalized) && ShowsSlot(0) && Soon([&] { return ShowsAnalyses(); }); };
    ASSERT_TRUE(is_a());

    const int32_t restarts = Restarts();
    SelectSlot(1);
    EXPECT_TRUE(HostGetsAllValues());
    EXPECT_EQ(Restarts(), restarts) << "The sound goes on.";
    EXPECT_TRUE(Hears(0));
    EXPECT_TRUE(Soon([&] { return !ShowsAnalyses(); }));

    const YPixelPoint dragged = Place(1000, 12);
    Press(Handle(6));
    User(XDesktop::MoveTo(dragged) + "mouseup 1");
    ASSERT_TRUE(Hears(12, 0.2));
    const auto shows_handle = [&] {
        // Looks at a strip of a few pixels to the right of the point, where the handle's blue
        // shows beside its number.
        return std::ranges::any_of(Grab(dragged, {dragged.x + 6, dragged.y}).Pixels(), IsBlue);
    };
    ASSERT_TRUE(Soon([&] { return LastSent("Gain 6") == Value("Gain 6") && shows_handle(); }));

    // The values sent while dragging would otherwise count towards those expected from the switch.
    plugin->automation.clear();
    Click("AB");
    EXPECT_TRUE(HostGetsAllValues());
    EXPECT_TRUE(is_a());
    EXPECT_TRUE(Soon([&] { return !shows_handle(); }));
    Click("AB");
    EXPECT_TRUE(HostGetsAllValues());
    EXPECT_TRUE(Hears(12, 0.2));
    EXPECT_TRUE(ShowsSlot(1) && Soon([&] { return shows_handle() && !ShowsAnalyses(); }));

    const auto project = Project();
    EXPECT_EQ(project->GetAttribute("PresetIndex").UTF8(), "1");
    // The slot in use has no item of its own in the project; the one left behind has.
    EXPECT_TRUE(project->FindSubItem("Preset0"));
    EXPECT_FALSE(project->FindSubItem("Preset1"));
}

TEST_P(SlotsJourney, AProgramChangeSelectsASlotWithOrWithoutAnEditor) {
    ChangeProgram(10);
    EXPECT_TRUE(ShowsSlot(2));
    NewInstance();
    // An untouched slot is flat too, so without this boost, hearing 0 dB would not prove that the
    // slot has changed.
    Boost(12);
    ChangeProgram(10);
    EXPECT_TRUE(Hears(0));
    EXPECT_EQ(Stored("PresetIndex"), "2");
}

TEST_P(SlotsJourney, ABlendIsHeardAtOnceAndCancelledOrKeptInE) {
    Boost(12);
    SelectSlot(1);
    Boost(-12);
    SelectSlot(0);
    const auto host_has = [&](double value) {
        // A parameter that was not sent counts as -1, which is outside the range from 0 to 1 and
        // so matches no expected value.
        return Soon([&] { return std::abs(LastSent("Gain 6").value_or(-1) - value) < 0.005; });
    };

    Raise("Morph");
    const int32_t restarts = Restarts();
    DragPadHalfway();
    // Halfway between 12 dB in A and -12 dB in B lies 0 dB, which the host knows as 0.5.
    // Cancelling brings back 12 dB, or 0.75.
    EXPECT_TRUE(Hears(0, 0.2));
    EXPECT_TRUE(host_has(0.5));
    EXPECT_EQ(Restarts(), restarts);
    Photograph("morph");
    Click("cancelbutton");
    EXPECT_TRUE(Hears(12));
    EXPECT_TRUE(host_has(0.75));

    Raise("Morph");
    DragPadHalfway();
    Click("okbutton");
    // The blend goes to E, which is slot 4, and A still has its 12 dB afterwards.
    Answer("Preset A is currently selected", kYes);
    EXPECT_TRUE(ShowsSlot(4));
    EXPECT_TRUE(Hears(0, 0.2));
    SelectSlot(0);
    EXPECT_TRUE(Hears(12));
}

INSTANTIATE_TEST_SUITE_P(, SlotsJourney, testing::Values("Veltrim.vst3", "VeltrimLinearPhase.so"),
                         [](auto run) { return run.param.replace(run.param.find('.'), 1, "_"); });

// A host in a process of its own, with the editor open.
class OtherHost {
public:
    // The shell prints its process number and is then replaced by the program, which keeps that
    // number.
    OtherHost() : output_(popen("echo $$; exec " SHOW_EDITOR " " PLUGINS "/Veltrim.so", "r")) {
        EXPECT_EQ(std::fscanf(output_, "%d", &process_), 1);
    }
    ~OtherHost() {
        // The signal must come before pclose, which waits for the process to end. A number of 0
        // would signal this process's whole group.
        if (process_ > 0) kill(process_, SIGTERM);
        pclose(output_);
    }

private:
    std::FILE* const output_;
    pid_t process_ = 0;
};

class ClipboardJourney : public ShellJourney {
protected:
    xcb_window_t ClipboardOwner() const {
        const X11::Connection& x = desktop.Connection();
        const xcb_atom_t clipboard = X11::AwaitAtom(x, X11::AskAtom(x, "CLIPBOARD"));
        return X11::Await(x, xcb_get_selection_owner_reply, xcb_get_selection_owner(x, clipboard))->owner;
    }
    // Recognizes a copy by the new owner of the selection, so the copy must come from another
    // window than the owner before it.
    void UntilCopied(const std::function<void()>& copy) {
        const xcb_window_t before = ClipboardOwner();
        copy();
        WaitFor("the copy", [&] { return ClipboardOwner() != before && ClipboardOwner() != XCB_NONE; });
    }

    // Pastes there, and copies again. That editor is laid out like this one.
    void PassThroughAnotherProcess() {
        const YPixelPoint origin = desktop.At(editor, 0, 0), copy = At("cp_copy"), paste = At("cp_paste");
        // Lives to the end of this function: the owner of an X11 selection hands out its contents
        // on request, so the process must still run when this editor pastes.
        const OtherHost other;
        xcb_window_t its_editor = XCB_NONE;
        const auto there = [&](YPixelPoint here) {
            return desktop.At(its_editor, here.x - origin.x, here.y - origin.y);
        };
        WaitFor("the other editor", [&] {
            const xcb_window_t its_window = desktop.Focus();
            if (its_window == window->Id() || !std::ranges::count(desktop.Named("Veltrim"), its_window) ||
                desktop.Children(its_window).empty()) {
                return false;
            }
            its_editor = desktop.Children(its_window)[0];
            // A pixel that is not black at the paste button shows that the editor has been drawn
            // and can be clicked.
            return desktop.IsShown(its_editor) && desktop.Pixel(there(paste)) != 0;
        });
        const auto shows_band = [&] { return IsBlue(Grab(there(boosted), there(boosted)).Pixels()[0]); };
        ASSERT_FALSE(shows_band());
        Click(there(paste));
        WaitFor("the band in the other editor", shows_band);
        UntilCopied([&] { Click(there(copy)); });

        User("windowactivate --sync " + std::to_string(window->Id()));
        SelectSlot(3);
        ASSERT_TRUE(Hears(0));
        Click("cp_paste");
        EXPECT_TRUE(Hears(9));
    }

    YPixelPoint boosted;  // on the handle, beside its number
};

TEST_F(ClipboardJourney, TheSoundTravelsBetweenProcessesAndNothingElseDoes) {
    Open();
    Boost(9);
    boosted = Handle(6);
    boosted.x += 6;
    UntilCopied([&] { Click("cp_copy"); });
    // Slot A now differs from what was copied, so 9 dB can later come from the clipboard alone.
    Boost(-3);
    RaiseUpsampling();
    ASSERT_TRUE(Stores("upsampling", "2"));

    PassThroughAnotherProcess();
    EXPECT_EQ(Stored("upsampling") + " " + Stored("PresetIndex"), "2 3");
    SelectSlot(0);
    EXPECT_TRUE(Hears(-3));

    UntilCopied([] { XDesktop::Run("echo '<YAudioPluginSettings/>' | xclip -selection clipboard >/dev/null 2>&1"); });
    const uint32_t loads = Adapter().LoadCount();
    Click("cp_paste");
    EXPECT_EQ(Adapter().LoadCount(), loads);
}

}  // namespace
