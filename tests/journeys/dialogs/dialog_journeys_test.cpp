/*
 * Works the plug-in's editor with real clicks, keys and drags, and compares what follows in its
 * settings, its sound, its files and the clipboard. The fixture opens the editor before a test
 * begins. Its helpers raise a window and most return the ID, which Leave takes to close it again.
 * Input takes effect with a delay, so a test polls with Soon until a step has shown its result
 * before it builds on it. The last three tests are rougher: they load, save, close and delete in
 * the middle of things.
 */
#include <gmock/gmock.h>
#include <malloc.h>

#include <fstream>
#include <future>

#include "controls/basic/piano.h"
#include "controls/containers/container_with_tab_set.h"
#include "controls/menus/menu.h"
#include "controls/values/control_value.h"
#include "controls/values/selector.h"
#include "journeys/journey.h"
#include "product/veltrim_effect.h"
#include "recordings/wav_writer.h"

// The side roads, in one edition and format.

namespace {

using Recording = VeltrimAudioEffectPlugin::Recording;

class DialogJourney : public Journey {
protected:
    DialogJourney() { Open(); }

    YEditedSettings Settings() { return Effect().CopySettings(); }
    YAnalysis Source() { return Effect().GetAnalysis(Recording::Source); }
    // Click takes the X button and then the number of clicks: 3 is the right button, 4 and 5 are
    // the wheel.
    YString OpenBandWindow(int band) {
        return Raise([&] { Click(Handle(band), 3); });
    }
    YString OpenAreasWindow() {
        Click("Areas");
        WaitFor("the menu", [&] { return HasDialog(); });
        // The entry is the last but one, so it is counted from the end: of 5 rows it is the one
        // with index 3.
        const int rows = Ask<YMenu>(TopID(), std::mem_fn(&YMenu::Count));
        return Raise([&] { Click(AtItem(TopID(), rows - 2)); });
    }
    // The folder that the dialog shows must hold exactly one file, and the click waits until the
    // list has it. A failed assertion leaves this helper but not the test that called it.
    void ChooseTheOnlyFile(const YString& button) {
        const YString dialog = Raise(button);
        ASSERT_TRUE(Soon(
            [&] { return Ask("FileList", [](YControl& list) { return static_cast<YListBox&>(list).Count(); }) == 1; }));
        Click(AtItem("FileList", 0));
        Leave(dialog, "Return");
    }
    std::string Record(const std::string& name, const std::vector<float>& samples) {
        WriteWav(home / name, {samples}, kRate);
        return home / name;
    }
    void Drop(const std::string& path, YPixelPoint on) {
        // Run blocks until the dragging program ends, so it gets a thread of its own while this
        // one moves the pointer. The future's destructor waits for that thread, which keeps the
        // captured path valid. The path stands in single quotes and must not contain any.
        auto source = std::async(std::launch::async, [&] {
            XDesktop::Run("NO_AT_BRIDGE=1 /usr/bin/python3 " DRAG_SOURCE " '" + path + "'");
        });
        ASSERT_TRUE(Soon([&] { return desktop.Shown("Source"); }));
        Press(desktop.At(desktop.Shown("Source"), 10, 10));
        // Small moves with pauses let the window under the pointer follow the drag before the
        // button is released over it.
        for (int step = 0; step < 10; ++step) User(XDesktop::MoveTo({on.x + step, on.y}) + "sleep 0.03");
        User("mouseup 1");
    }
};

TEST_F(DialogJourney, TheBandWindowSetsTypeOrderAndFrequency) {
    const YString dialog = OpenBandWindow(6);
    Click("HighPass");
    // A high-pass has no gain to set.
    EXPECT_TRUE(Soon([&] { return !IsEnabled("EqBandSettings_Gain"); }));
    Click("Order_Right");
    EXPECT_TRUE(Soon([&] { return Shows("Order") == "24 dB/oct"; }));

    const YString prompt = Raise([&] { Click(At("freq"), 1, 2); });
    // Walks right along the middle of the piano to the first key that isn't below 69, the MIDI
    // number of the A at 440 Hz, and then 3 further, off the key's edge.
    Click(At("Piano", [](YControl& control) {
        YPoint point{0, control.GetContentRect().Center().y};
        while (static_cast<YPiano&>(control).GetKeyAt(point) < 69) ++point.x;
        return point + YPoint{3, 0};
    }));
    Photograph("piano");
    Leave(prompt, "Return");
    EXPECT_TRUE(Soon([&] { return Shows("freq") == "440 Hz"; }));
    // 55 and 110 Hz are an octave apart and at least two octaves below the corner at 440 Hz, where
    // the filter falls by nearly its full 24 dB per octave.
    EXPECT_NEAR(HeardDb(110) - HeardDb(55), 24, 0.5);

    Click("EqBandSettings_copy");
    Leave(dialog, "Escape");
    // Another band, so the 440 Hz can only have come by the clipboard.
    OpenBandWindow(9);
    Click("EqBandSettings_paste");
    EXPECT_TRUE(Soon([&] { return Shows("freq") == "440 Hz"; }));
}

TEST_F(DialogJourney, OtherProgramsReadTheCopiedBands) {
    Click("eq_Collapse");
    Click("eq_copy");
    // grep -o prints each match on a line of its own, so wc counts the points even when several
    // share a line. The expected text includes the line break that wc prints.
    EXPECT_TRUE(Soon([] {
        return XDesktop::Run("xclip -o -selection clipboard -t YEqualizerSettings 2>&1 | grep -ao '<point' | wc -l") ==
               "10\n";
    }));
}

TEST_F(DialogJourney, FilesAreAnalysedDroppedSavedAndLoaded) {
    Record("plain.wav", Plain());
    ChooseTheOnlyFile("analyse_analyse");
    // The curve must be drawn and the button enabled, or there would be nothing to save yet.
    ASSERT_TRUE(Soon([&] { return CountInGraph(IsOrange) > 300 && IsEnabled("SaveSourceAnalysis"); }));
    const YSpectrum plain = Source().spectrum;
    const YString dialog = Raise("SaveSourceAnalysis");
    Type("plain");
    Leave(dialog, "Return");
    const std::string file = home / "Korvane/Korvane Veltrim/Comparisons/plain.VeltrimComparison";
    ASSERT_TRUE(Soon([&] { return std::filesystem::exists(file); }));
    // The file is decompressed without the plug-in's code: zlib, then XML, whose root holds the
    // bytes of the spectrum as hexadecimal text. They must match those in memory exactly.
    EXPECT_EQ(XDesktop::Run("python3 -c 'import sys, zlib, xml.etree.ElementTree as xml; "
                            "text = xml.fromstring(zlib.decompress(sys.stdin.buffer.read())).text; "
                            "sys.stdout.buffer.write(bytes.fromhex(text))' < '" +
                            file + "'"),
              std::string(reinterpret_cast<const char*>(plain.data()), sizeof plain));

    // A dialog left from the analysis would be in the way of the next step.
    const auto is_done = [&] { return !HasDialog(); };
    Drop(Record("coloured.wav", Coloured()), At(kTarget));
    ASSERT_TRUE(Soon([&] { return CountInGraph(IsBlue) > 300 && is_done(); }));
    // What falls on the target must leave the source alone. The same file dropped on the source
    // then changes it, so that loading the saved comparison has something to restore.
    EXPECT_EQ(Source().spectrum, plain);
    Drop(home / "coloured.wav", At(kSource));
    ASSERT_TRUE(Soon([&] { return Source().spectrum != plain && is_done(); }));
    ChooseTheOnlyFile("LoadSourceAnalysis");
    EXPECT_TRUE(Soon([&] { return Source().spectrum == plain; }));
}

TEST_F(DialogJourney, ADrawnCurveIsTheSourceAndIsStored) {
    Click("DrawSourceAnalysis");
    ASSERT_TRUE(Soon([&] { return CountInGraph(IsOrange) > 300; }));
    Press(Place(100, 24));
    User(XDesktop::MoveTo(Place(100, 0)) + "mouseup 1");
    EXPECT_TRUE(Soon([&] { return std::abs(Settings().drawn_source.points[1].y + 30) < 1; }));
    Photograph("draw");
    // The same button ends the drawing. Afterwards the curve counts as the source's analysis and
    // is part of the project.
    Click("DrawSourceAnalysis");
    EXPECT_TRUE(Soon([&] { return Source().defined; }));
    EXPECT_TRUE(Project()->HasSubItem("SourceAnalysisEnvelope"));
    EXPECT_THAT(Automated(), testing::IsEmpty());
}

TEST_F(DialogJourney, ListeningEndsWithThePressOrWithTheEditor) {
    // The round that closes the editor comes last, as the other one needs it open.
    for (const bool closes : {false, true}) {
        User("keydown shift");
        Press(Place(3000, 15));
        // With Shift held, a press at 3000 Hz leaves little of what lies far away, such as 100 Hz.
        // Once the listening ends, 100 Hz must be back within 0.1 dB of its level.
        EXPECT_TRUE(Soon([&] { return HeardDb(100) < -10; }));
        closes ? Close() : User("mouseup 1");
        EXPECT_TRUE(Soon([&] { return std::abs(HeardDb(100)) < 0.1; }));
    }
}

TEST_F(DialogJourney, TheMatchingObeysItsSettingsWhichAreTheInstancesOwn) {
    Analyse(kTarget, Coloured());
    Analyse(kSource, Plain());
    const YString dialog = Raise("veltrim_settings");
    // Two notches of the wheel down take the number from its default of 4, which the new instance
    // shows below, to 2. Hence the matching may switch on band 2 but not band 3.
    Click(At("maxbands"), 5, 2);
    Click("neveramplify");
    EXPECT_TRUE(Soon([&] { return Settings().matching.NeverAmplify; }));
    Photograph("matching");
    Leave(dialog, "Escape");
    Click(At(kEqualize));
    EXPECT_TRUE(Soon([&] { return Text("Enable 2") == "On" && Text("Enable 3") == "Off"; }));

    // A changed setting must not become the default of the next instance.
    NewInstance();
    Open();
    Raise("veltrim_settings");
    EXPECT_EQ(Shows("maxbands"), "4");
}

TEST_F(DialogJourney, TheAnalyzersLookAndAnAreaSurviveSaving) {
    Loop(Plain());
    Click("Graph_Copy");
    Click("Graph_Paste");
    const YString dialog = Raise("Graph_Settings");
    // Items count from 0: this is ViewType 1, and the third tab below belongs to Processors[2],
    // both checked after loading.
    Click(AtItem("ViewType", 1));
    Click(AtItem("Header_TabSet", 2));
    Click("Maximum_Enable");
    EXPECT_TRUE(Soon([&] { return IsEnabled("Maximum_Thick"); }));
    Photograph("analyzer");
    Leave(dialog, "Return");

    const YString areas = OpenAreasWindow();
    Click("Add");
    // Once this is enabled the new area is there to be named, and the typed text becomes its name.
    EXPECT_TRUE(Soon([&] { return IsEnabled("Properties"); }));
    Type("Bass");
    EXPECT_TRUE(Soon([&] { return Settings().areas.areas.size() == 1 && Settings().areas.areas[0].name == "Bass"; }));
    Leave(areas, "Escape");

    // The project goes into a fresh instance before its editor opens, so what is read below comes
    // from the saved data alone.
    const auto project = plugin->Save();
    NewInstance();
    plugin->Load(project);
    Open();
    const YEditedSettings loaded = Settings();
    EXPECT_TRUE(loaded.analyzer.ComparisonEnable && loaded.analyzer.Processors[2].Enabled);
    EXPECT_EQ(loaded.analyzer.ViewType, 1);
    EXPECT_EQ(loaded.areas.areas.size(), 1u);
}

// --- rough use ---

TEST_F(DialogJourney, LookingDraggingAndSavingCostNoSoundAndALoadEndsTheDrag) {
    Analyse(kTarget, Coloured());
    Analyse(kSource, Plain());
    Click("Sonogram");
    ASSERT_TRUE(Soon([&] { return Settings().analyzer.Sonogram.Enabled; }));
    const auto project = plugin->Save();

    // Set to zero after the analyses, so that only the drag with its saving is counted.
    silent_blocks = 0;
    Press(Handle(6));
    for (int step = 1; step <= 20; ++step) {
        // The last step is at 2000 Hz and 20 dB, which the check for more than 19 dB below relies
        // on.
        User(XDesktop::MoveTo(Place(100 * step, step)));
        plugin->Idle();
        plugin->Save();
    }
    ASSERT_TRUE(Soon([&] { return HeardDb(2000) > 19; }));
    EXPECT_EQ(silent_blocks, 0);

    // The button is still down. The loaded project is from before the drag, and the move that
    // follows must no longer pull the band along: 500 Hz has to stay at 0 dB.
    plugin->Load(project);
    User(XDesktop::MoveTo(Place(500, -20)) + "mouseup 1");
    // The saved project had the sonogram on, so one click that reaches the button turns it off.
    Click("Sonogram");
    ASSERT_TRUE(Soon([&] { return !Settings().analyzer.Sonogram.Enabled; }));
    EXPECT_TRUE(Soon([&] { return std::abs(HeardDb(500)) < 0.1; }));
}

TEST_F(DialogJourney, TheEditorIsClosedAndTheInstanceDeletedUnderEachWindow) {
    // Ten minutes of sound give the analysis in the last opener plenty to do while its window is
    // closed.
    Record("long.wav", std::vector<float>(600 * kRate, 0.1f));
    const std::function<void()> openers[] = {
        [&] { OpenBandWindow(6); },
        [&] { Raise("veltrim_settings"); },
        [&] { Raise("Graph_Settings"); },
        [&] { OpenAreasWindow(); },
        [&] { Raise("LoadSourceAnalysis"); },
        [&] { Raise([&] { Click(At("gain"), 1, 2); }); },
        [&] { ChooseTheOnlyFile("analyse_analyse"); },
    };
    // Each window is opened twice: first the editor closes under it and no window may remain, then
    // the whole instance goes.
    for (const auto& open : openers) {
        open();
        Close();
        EXPECT_FALSE(OnGui(TopWindow));
        Open();
        open();
        NewInstance();
        Open();
    }
}

TEST_F(DialogJourney, OpeningAndClosingAHundredTimesLeavesNothingBehind) {
    // The iterator has a descriptor open itself, but does so in both counts.
    const auto descriptors = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    const auto project = plugin->Save();
    const auto descriptors_before = descriptors();
    const auto reopen = [&](int times) {
        for (int round = 0; round < times; ++round) {
            plugin->CloseEditor();
            plugin->OpenEditor(window->Id());
        }
        // uordblks counts the bytes in use on the heap, hblkhd those in blocks that were mapped
        // separately; large ones would be missed without the second.
        const struct mallinfo2 heap = mallinfo2();
        return heap.uordblks + heap.hblkhd;
    };
    // Five rounds first, so that what is set up once and kept isn't taken for a leak.
    const size_t bytes_in_use = reopen(5);
    // Over 100 rounds the margin comes to 50,000 bytes each; a steady leak above that fails.
    EXPECT_LT(reopen(100), bytes_in_use + 5'000'000);  // a picture of the window may come and go
    EXPECT_EQ(desktop.Children(window->Id()).size(), 1u);
    EXPECT_TRUE(Soon([&] { return descriptors() <= descriptors_before; }));
    // Looking at the editor must not alter the project by a single byte.
    EXPECT_EQ(plugin->Save(), project);
}

}  // namespace
