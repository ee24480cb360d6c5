/*
 * Checks the switches, menus and windows around the equalizer by their effect on sound, latency,
 * stored project and host. Most tests boost or shelve a 1 kHz tone, use a command and then measure
 * whether the tone has changed as expected. Several go on in a new instance, to show what is kept
 * in the project or outside the instance. SetJourney covers the measurement of the output gain,
 * which needs a tone that keeps playing. The last test runs the commands while another thread
 * saves, loads and changes programs.
 */
#include "base/presets/preset_library.h"
#include "base/presets/preset_manager.h"
#include "journeys/shell/shell_journey.h"
#include "support/host/vst3_host.h"
#include "support/paths.h"

// What the toolbar and the caption do around the effect.

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr Vst3::ParamID kBypassId = 32767;

// Compares as far as the shorter range goes; with an empty range the result is 0, as if both were
// equal.
float LargestDifference(std::span<const float> one, std::span<const float> other) {
    float largest = 0;
    for (size_t i = 0; i < std::min(one.size(), other.size()); ++i) {
        largest = std::max(largest, std::abs(one[i] - other[i]));
    }
    return largest;
}

class ToolbarJourney : public ShellJourney {
protected:
    using ShellJourney::ShellJourney;

    VST3Host& Vst3Host() { return dynamic_cast<VST3Host&>(*plugin); }

    // How far the output is from the input, delayed by the latency that the host knows.
    float DistanceFromInput() {
        const std::vector<float> input = Tone(1000), output = Play(input);
        // The first half second is left out on both sides. With a latency of 100, output sample
        // kSettled + 100 is compared with input sample kSettled.
        constexpr int kSettled = kRate / 2;
        return LargestDifference(std::span(input).subspan(kSettled),
                                 std::span(output).subspan(kSettled + plugin->Latency()));
    }
};

class SwitchesJourney : public ToolbarJourney, public testing::WithParamInterface<std::string> {
protected:
    SwitchesJourney() : ToolbarJourney(PLUGINS "/" + GetParam() + ".vst3") { Open(); }
};

TEST_P(SwitchesJourney, EachChangesTheSoundOnceAndIsStored) {
    Boost(12);
    // Taken before the first switch, since the checks below count changes from here.
    const int latency = plugin->Latency(), latency_changes = plugin->latency_changes;
    const int32_t restarts = Restarts();
    RaiseUpsampling();
    EXPECT_TRUE(Soon([&] { return plugin->latency_changes > latency_changes; }));
    EXPECT_NE(plugin->Latency(), latency);
    EXPECT_TRUE(Hears(12));

    ChooseFrom("ChannelMode", "Side");
    EXPECT_TRUE(Soon([&] { return Shows("ChannelMode") == "S"; }));
    // The tone has no side part, so a band that works on the side leaves it alone, while one on
    // the middle gives the full 12 dB.
    EXPECT_TRUE(Hears(0, 0.01));
    ChooseFrom("ChannelMode", "Mid");
    EXPECT_TRUE(Hears(12));

    // The upper end of the range is 24 dB, which adds to the band's 12 dB to make 36.
    Set("Gain", 1);
    ASSERT_TRUE(Hears(36));
    Click("Limiter");
    ASSERT_TRUE(Stores("Limiter", "1"));
    EXPECT_THAT(Play(Tone(1000)), testing::Each(testing::AllOf(testing::Ge(-1), testing::Le(1))));
    // The tone peaks at about 0.1, so it can rise by some 20 dB before it reaches 1. More than 15
    // dB shows that it is limited and not just turned down.
    EXPECT_GT(HeardDb(1000), 15);
    ClickAGC();
    ASSERT_TRUE(Stores("AGC", "1"));
    // One restart for upsampling and one for each of the two channel modes; the limiter and AGC
    // add none.
    EXPECT_EQ(Restarts(), restarts + 3) << "by upsampling and channel mode";

    ChooseFrom("ChannelMode", "Side");
    Click("Bypass");
    ASSERT_TRUE(Stores("Bypass", "1"));
    const auto project = plugin->Save();
    Click("Panic");
    // The fourth restart came with the change to Side and the fifth comes with Panic. Bypass adds
    // none.
    EXPECT_TRUE(Soon([&] { return Restarts() == restarts + 5; }));
    EXPECT_EQ(plugin->Save(), project);

    NewInstance();
    plugin->Load(project);
    Open();
    // The attribute says "Stereo" although Side was chosen, so the button's caption is checked as
    // well.
    EXPECT_EQ(Stored("upsampling") + " " + Stored("ChannelMode") + " " + Shows("ChannelMode"), "2 Stereo S");
    EXPECT_TRUE(IsSwitched("Limiter") && IsSwitched("AGC") && IsSwitched("Bypass"));
}

TEST_P(SwitchesJourney, BypassGivesTheDelayedInputAndFollowsTheHostBothWays) {
    Boost(12);
    RaiseUpsampling();
    ASSERT_TRUE(Stores("upsampling", "2"));
    Click("Bypass");
    EXPECT_TRUE(Soon([&] { return std::ranges::count(Vst3Host().edits, "perform " + std::to_string(kBypassId)); }));
    EXPECT_EQ(Vst3Host().controller->getParamNormalized(kBypassId), 1);
    // Without latency, the next check would not show that the bypassed sound is delayed as the
    // host expects.
    EXPECT_GT(plugin->Latency(), 0);
    EXPECT_LT(DistanceFromInput(), 1e-9);

    // Bypass is on at this point, so beginning with false makes each round a real change.
    for (const bool on : {false, true}) {
        ReachForTheHost();
        Vst3Host().SetParameterById(kBypassId, on);
        EXPECT_TRUE(Hears(on ? 0 : 12));
        EXPECT_TRUE(Soon([&] { return IsSwitched("Bypass") == on; }));
    }
}

INSTANTIATE_TEST_SUITE_P(, SwitchesJourney, testing::Values("Veltrim", "VeltrimLinearPhase"),
                         [](auto run) { return run.param; });

class SetJourney : public ToolbarJourney {
protected:
    static constexpr char kListening[] = "Computing optimal output gain";

    SetJourney() { Loop(Tone(1000)); }

    void Shelve(double gain) {  // all above 100 Hz
        // X is the logarithm of the frequency: 2 stands for 100 Hz. The tone lies a decade above,
        // so it gets the full gain of the shelf.
        LoadProject("<settings><graph><point X='2' Y='" + std::to_string(gain) +
                    "' q='0.7' type='HighShelf'/></graph></settings>");
        ASSERT_TRUE(Hears(gain));
    }
    void LoadProject(std::string text) {
        // Allows the projects to be written without escapes. An apostrophe within a value would be
        // replaced too.
        std::ranges::replace(text, '\'', '"');
        ASSERT_TRUE(plugin->Load({reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
    }
    void AwaitTheEnd() {
        WaitFor("the end of the measurement", [&] { return !HasDialog(); });
    }
};

TEST_F(SetJourney, ListensForFourSecondsAndEvensOutTheLoudness) {
    Shelve(12);
    Open();
    const int64_t start = YGuiThread::Now();
    Click("SetAGC");
    AwaitDialog(kListening);
    Photograph("set");
    AwaitTheEnd();
    // Milliseconds; 100 less than the full four seconds are accepted.
    EXPECT_GE(YGuiThread::Now() - start, 3900);
    EXPECT_TRUE(Stores("AGC", "0"));
    EXPECT_TRUE(Hears(0, 0.2));
    ASSERT_TRUE(Soon([&] { return LastSent("Gain").has_value(); }));
    // Evening out 12 dB takes -12 dB, and (-12 + 24) / 48 = 0.25.
    EXPECT_NEAR(*LastSent("Gain"), 0.25, 0.005);
    EXPECT_THAT(Automated(), ElementsAre("Gain"));
}

TEST_F(SetJourney, ChangesNothingWhenCancelledOrWhenTheHostStandsStill) {
    Shelve(12);
    Open();
    // The whole exchange takes place inside the callback, so that the host processes no block and
    // the measurement gets nothing to hear.
    BetweenBlocks([&] {
        Click("SetAGC");
        AwaitDialog(kListening);
        Answer("Nothing was heard.", kOk);
        EXPECT_TRUE(Stores("AGC", "0"));
    });

    Click("SetAGC");
    AwaitDialog(kListening);
    Click("cancel");
    Answer("Are you sure", kYes);
    EXPECT_TRUE(Stores("AGC", "0"));
    EXPECT_TRUE(Hears(12));
    // The host must not be told of a gain that was tried and given up.
    EXPECT_THAT(Automated(), IsEmpty());
}

TEST_F(SetJourney, WithAllModifiersGivesEachPresetItsOwnGain) {
    constexpr double kGains[] = {12, -9, 5};
    YXMLItem presets("presets");
    for (const double gain : kGains) {
        Shelve(gain);
        YXMLItem& preset = *presets.AddSubItem(kYPresetElement);
        // Takes over the attributes of the project just loaded, so that each preset holds a shelf
        // of its own.
        preset.MergeAttributes(*Project());
        preset.SetAttribute("name", YString::FromInt(static_cast<int32_t>(gain)));
    }
    std::filesystem::create_directories(DataFile(""));
    // The file has to be there before the editor opens. Its folder is created first, as the home
    // may not have one yet.
    presets.SaveToFile(YString::FromUTF8(DataFile("Veltrimpresets.xml").native()), false);
    Open();

    // The keys have to be down during the click, and are let go once the measurement has begun.
    User("keydown ctrl keydown alt keydown shift");
    Click("SetAGC");
    AwaitDialog(kListening);
    User("keyup shift keyup alt keyup ctrl");
    AwaitTheEnd();
    EXPECT_TRUE(Soon([&] { return IsSwitched("AGC"); }));

    // The gains are read back in another instance, so they must have been kept outside the one
    // that measured them.
    NewInstance();
    Open();
    for (const double gain : kGains) {
        Click("PresetNext");
        // The stored gain is the opposite of the shelf: for 12 dB, a value of 0.25 means -12, and
        // the sum is 0.
        EXPECT_TRUE(Soon([&] { return std::abs(48 * Value("Gain") - 24 + gain) < 0.3; })) << gain;
        EXPECT_TRUE(Hears(0, 0.3));
    }
}

TEST_F(ToolbarJourney, SurroundReachesNewInstancesAndLetsAnUntickedChannelPass) {
    const auto start_with_eight_channels = [&] {
        AnotherInstance(PLUGINS "/Veltrim.so");
        ASSERT_EQ(plugin->Outputs(), 8);
        Open();
        TypeBoost("12");
        ChooseFrom("ChannelMode", "Surround");
        ASSERT_TRUE(Stores("ChannelMode", "Surround"));
        Raise([&] { ChooseFrom("ChannelMode", "Surround settings"); });
    };
    const auto filtered_channels = [&] {
        const std::vector<float> tone = Tone(1000);
        Audio output;
        BetweenBlocks([&] { output = plugin->Render(Audio(8, tone)); });
        // One mark for each channel: 0 if it equals the input, 1 if it is boosted, a question mark
        // for anything else. The input is compared without a shift, so this needs a plug-in
        // without latency.
        std::string marks;
        for (const auto& channel : output) {
            // 12 dB is a factor of 3.98, which raises a peak of 0.1 to 0.398. The last second is
            // used, when the filter has settled.
            const bool boosted = std::abs(std::ranges::max(std::span(channel).last(kRate)) - 0.398) < 0.005;
            marks += LargestDifference(tone, channel) < 1e-9 ? '0' : boosted ? '1' : '?';
        }
        return marks;
    };

    Open();
    ChooseFrom("ChannelMode", "Activate surround");
    Answer("has just been activated", kOk);
    start_with_eight_channels();
    EXPECT_EQ(filtered_channels(), "11111111");
    Click("check4");
    EXPECT_TRUE(Stores("SurroundChannelsEnable", "11101111"));
    EXPECT_EQ(filtered_channels(), "11101111");
    Photograph("surround");
    Leave("SurroundSettings", "Escape");

    start_with_eight_channels();
    EXPECT_TRUE(IsChecked("check4")) << "the window remembers another instance's channels";
    // Each box is ticked at first, so one click on each unticks all eight.
    for (const char* box : {"1", "2", "3", "4", "5", "6", "7", "8"}) Click("check" + YString::Widen(box));
    EXPECT_TRUE(Stores("SurroundChannelsEnable", "00000000"));
    EXPECT_EQ(filtered_channels(), "00000000");
}

// Such a key has the place 1, 1, wherever the pointer is. F1 is given as its key code, 67: by its name, xdotool presses
// Alt with it on some systems.
TEST_F(ToolbarJourney, F1ExplainsWhatIsUnderThePointerAlsoWhenTheHostPassesTheKeyOn) {
    Open();
    Raise([&] { User(XDesktop::MoveTo(At("Group0_gain")) + "keydown --window " + std::to_string(editor) + " 67"); });
    EXPECT_TRUE(Says("Control meaning"));

    User("keydown 67 sleep 1 keyup 67");  // the key is still held, and its repeats come to the new window
    LetItAct();
    // One Escape closes one window, so a second one opened by the repeated key would remain.
    User("key Escape");
    EXPECT_TRUE(Soon([&] { return !HasDialog(); })) << "there was more than one";
}

// For the thread sanitizer. A load may undo a click at once, so each is repeated until the host has seen its effect.
TEST_F(ToolbarJourney, EveryCommandRunsAgainstAudioProgramChangesAndTheHostsSavingAndLoading) {
    Loop(Plain());
    Open();
    Click("RightPanel_Collapse");

    // Both are declared before the thread, which is therefore stopped and joined before they are
    // destroyed.
    std::mutex lock;
    std::set<std::string> seen;  // "Limiter=1"
    const std::jthread busy_host([&](const std::stop_token& stop) {
        for (uint8_t round = 0; !stop.stop_requested(); ++round) {
            const int64_t start = YGuiThread::Now();
            const auto project = Project();
            for (const char* name : {"upsampling", "ChannelMode", "AGC", "Limiter", "Bypass", "PresetIndex"}) {
                const std::lock_guard guard(lock);
                seen.insert(name + ("=" + project->GetAttribute(YString::Widen(name)).UTF8()));
            }
            EXPECT_TRUE(plugin->Load(plugin->Save()));
            // Selects slots 0, 1 and 2 in turn, so that slot 7, awaited below, can come from the
            // user's click alone.
            if (round % 4 == 0) ChangeProgram(round / 4 % 3);
            // Rests 50 ms longer than the round has taken, so a slow machine still leaves time for
            // the clicks.
            std::this_thread::sleep_for(std::chrono::milliseconds(50 + YGuiThread::Now() - start));  // the user's turn
        }
    });
    const auto repeat = [&](const std::string& until, const std::function<void()>& command) {
        WaitFor(until, [&] {
            command();
            // Gives the host time for another round before looking. What was seen once stays in
            // the set, so a later click or load that undoes it does no harm.
            Rest(YGuiThread::Now() + 150);
            const std::lock_guard guard(lock);
            return seen.contains(until);
        });
    };

    Raise("SetAGC");
    WaitFor("the end of the measurement", [&] { return !HasDialog(); });
    repeat("upsampling=4", [&] { RaiseUpsampling(); });
    // The menu's words differ from the stored ones: "Mid + Side" is kept as "Mono + Stereo".
    repeat("ChannelMode=Mono + Stereo", [&] { ChooseFrom("ChannelMode", "Mid + Side"); });
    repeat("Limiter=1", [&] { Click("Limiter"); });
    repeat("Bypass=1", [&] { Click("Bypass"); });
    repeat("PresetIndex=7", [&] { Click(AtItem("container_presets", 7)); });
    ClickAGC();
    for (const char* button : {"Bypass", "AB", "cp_copy", "Panic", "cp_paste", "MIDI"}) Click(YString::Widen(button));
    WaitFor("the end of the MIDI window", [&] { return !HasDialog(); });  // a load closes it

    for (const bool keep : {false, true}) {
        Raise("Morph");
        DragPadHalfway();
        Click(keep ? YString("okbutton") : YString("cancelbutton"));
        WaitFor("the end of morphing", [&] {
            // There is no question when the host has loaded other settings meanwhile.
            if (Says("is currently selected") && TopHasKeyboard()) Click(kYes);
            return !HasDialog();
        });
    }
    // Whatever settings the race has left, the output must hold no infinity or NaN.
    EXPECT_TRUE(std::ranges::all_of(Play(Tone(1000)), [](float sample) { return std::isfinite(sample); }));
}

}  // namespace
