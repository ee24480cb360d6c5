/*
 * Treats the plug-in as a hasty user and host would: windows lose their editor or instance, a
 * project is loaded in mid-drag, files lie on a mount that hangs. Several tests hand openers to
 * CloseAndDeleteUnder, which runs each of them twice, once for closing and once for deleting. The
 * others watch the saved project, the silent blocks, or memory and descriptors.
 */
#include <malloc.h>

#include "journeys/equalizer/equalizer_journey.h"
#include "support/dead_mount.h"
#include "ui/dialogs/files/file_list_box.h"

namespace {

class RoughUse : public EqualizerJourney {
protected:
    // Needs an open editor and leaves one open, so each opener starts where the last one ended.
    void CloseAndDeleteUnder(std::initializer_list<std::function<void()>> openers) {
        for (const auto& open : openers) {
            open();
            Close();
            EXPECT_FALSE(OnGui(TopWindow));
            Open();
            // Saved before the opener runs, so that the next instance gets the state from before
            // the window, not whatever the opener changed.
            const auto project = plugin->Save();
            open();
            // Deletes the old instance while the window is still up, with no Close before it.
            NewInstance();
            EXPECT_FALSE(OnGui(TopWindow));
            plugin->Load(project);
            Open();
        }
    }
};

TEST_F(RoughUse, ALoadEndsADrag) {
    const auto project = plugin->Save();
    Press(Handle(6));
    User(XDesktop::MoveTo(Place(2000, 20)));
    ASSERT_TRUE(Hears(2000, 20));
    plugin->Load(project);
    // The button is still down here. A drag that outlived the load would carry the band to 500 Hz
    // and -20 dB, and the saved project would differ.
    User(XDesktop::MoveTo(Place(500, -20)) + "mouseup 1");
    LetItAct();
    EXPECT_TRUE(Hears(500, 0, 0.01));
    EXPECT_EQ(plugin->Save(), project);
}

TEST_F(RoughUse, LookingAndDraggingCostNoSoundWhileAThirdThreadSavesAndThenLoads) {
    Analyse(kTarget, Coloured());
    Analyse(kSource, Plain());
    Click("Sonogram");
    Click("RightPanel_Collapse");
    std::atomic<bool> loads = false;
    // NewInstance begins with a loop of zeros, so silent blocks may have been counted already.
    silent_blocks = 0;
    // Declared after the flag it reads: its destructor stops and joins it before the flag goes.
    const std::jthread third([&](std::stop_token stop) {
        for (; !stop.stop_requested(); std::this_thread::sleep_for(std::chrono::milliseconds(20))) {
            const auto project = plugin->Save();
            EXPECT_TRUE(!loads || plugin->Load(project));
        }
    });
    const auto drag = [&] {
        Press(Handle(6));
        // The tenth step ends at 2000 Hz and 20 dB, which is what is listened for below.
        for (int step = 1; step <= 10; ++step) User(XDesktop::MoveTo(Place(200 * step, 2 * step)));
        User("mouseup 1");
        LetItAct();
    };
    drag();
    EXPECT_TRUE(Hears(2000, 20));
    EXPECT_EQ(silent_blocks, 0);
    // From here on each save is loaded again and may undo the drag, so neither position nor
    // silence is checked after it.
    loads = true;
    drag();
}

TEST_F(RoughUse, TheEditorIsClosedAndTheInstanceDeletedUnderEachWindow) {
    CloseAndDeleteUnder({
        [&] { OpenBandWindow(6); },
        [&] { Raise("veltrim_settings"); },
        [&] { Raise("Graph_Settings"); },
        [&] { OpenAreasWindow(); },
    });
}

TEST_F(RoughUse, TheEditorIsClosedAndTheInstanceDeletedUnderEachQuestion) {
    CloseAndDeleteUnder({
        [&] { Raise("LoadSourceAnalysis"); },
        [&] { Raise([&] { Click(At("gain"), 1, 2); }); },
        [&] {
            // The second click ends the collecting that the first began, with only silence played
            // in between.
            Click(At(kTarget));
            Raise([&] { Click(At(kTarget)); });
            EXPECT_TRUE(Says("Nothing was heard."));
        },
    });
}

TEST_F(RoughUse, TheEditorIsClosedAndTheInstanceDeletedWhileAFileIsAnalysed) {
    RecordSomethingEndless();
    CloseAndDeleteUnder({[&] {
        ChooseFile("analyse_analyse");
        // Without this wait the editor could close before the analysis has begun.
        WaitFor("the progress", [&] { return Says("Analysing..."); });
    }});
    EXPECT_FALSE(IsEnabled("SaveSourceAnalysis"));
}

TEST_F(RoughUse, ADeadNetworkMountHoldsUpNeitherHostNorEditor) {
    // A local, so it goes before the fixture's destructor removes the home folder around it.
    const DeadMount nas(home / "nas");
    if (!nas.Exists()) GTEST_SKIP() << "Only root may mount.";
    const auto open_dialog_at = [&](const std::string& folder) {
        Raise("analyse_analyse");
        Click("path");
        User("key ctrl+a");
        Type(folder);
        User("key Return");
    };
    const auto open_dialog = [&] {
        open_dialog_at(home / "nas");
        EXPECT_FALSE(plugin->Save().empty());
        Photograph("dead-mount");
    };
    const auto create_folder = [&] {
        open_dialog_at(home);
        // The relative name typed next is meant from home, so the list must have arrived there
        // first.
        WaitFor("the folder",
                [&] { return Ask<YFileListBox>("FileList", std::mem_fn(&YFileListBox::GetDirectory)).UTF8() == home; });
        Raise("create");
        Type("nas/new");
        User("key Return");
        WaitFor("the progress", [&] { return IsThere("progress"); });
        EXPECT_FALSE(plugin->Save().empty());
    };
    const auto analyse_recording = [&] {
        const YStringList files{YString::FromUTF8((home / "nas/music.wav").string())};
        Ask("analyse", [&](YControl& button) { return button.OnFilesDropped(files); });
        WaitFor("the progress", [&] { return Says("Loading the file..."); });
        EXPECT_FALSE(plugin->Save().empty());
    };
    CloseAndDeleteUnder({create_folder, open_dialog, analyse_recording});
    // Had the mount begun to answer, the rounds above would have proved nothing.
    EXPECT_TRUE(nas.StillHangs());
}

TEST_F(RoughUse, OpeningAndClosingAHundredTimesLeavesNothingBehind) {
    // The iterator's own descriptor is counted too, but equally before and after.
    const auto descriptors = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    const auto project = plugin->Save();
    const auto descriptors_before = descriptors();
    const auto reopen = [&](int times) {
        for (int round = 0; round < times; ++round) {
            plugin->CloseEditor();
            plugin->OpenEditor(window->Id());
        }
        const struct mallinfo2 heap = mallinfo2();
        // Large blocks are mapped on their own and missing from the first number, so both are
        // added.
        return heap.uordblks + heap.hblkhd;
    };
    // Five rounds first, so that what is allocated once and kept belongs to the baseline. Over the
    // next hundred, a leak of 50 kB a round would reach the limit.
    const size_t bytes_in_use = reopen(5);
    EXPECT_LT(reopen(100), bytes_in_use + 5'000'000);  // a picture of the window may come and go
    EXPECT_EQ(desktop.Children(window->Id()).size(), 1u);
    EXPECT_TRUE(Soon([&] { return descriptors() <= descriptors_before; }));
    EXPECT_EQ(plugin->Save(), project);
}

}  // namespace
