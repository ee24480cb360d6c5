/*
 * Plays a VST 3 host with one peculiar habit at a time, lets a user click and drag in the editor,
 * and checks that the plug-in's saved state and parameters keep what was done. HostJourney gives
 * the host its habits while the editor is closed and offers ways to act during playback or between
 * two blocks. The click tests take the state right after the click as the truth, and compare it
 * with the state after the host has gone on, begun to play or reopened the project. The drag tests
 * count pixels, wheel notches and automation steps instead.
 */
#include <future>

#include "audio/plugin/audio_plugin.h"
#include "journeys/equalizer/equalizer_journey.h"
#include "support/host/vst3_host.h"
#include "support/project_settings.h"

// What the user does stays, also in hosts that made their VST 3 side themselves.

namespace {

using testing::IsEmpty;

// Gives the settings of `before` that are missing or have another value in `now`; settings that
// were added don't count. From {a=1, b=2} to {a=1, b=3, c=4} just b=2 is lost. The set difference
// needs both sides in the same sorted order.
ProjectSettings Lost(const ProjectSettings& before, const ProjectSettings& now) {
    ProjectSettings lost;
    std::ranges::set_difference(before, now, std::inserter(lost, lost.end()));
    return lost;
}

class HostJourney : public EqualizerJourney {
protected:
    // The habits belong to the host of one instance, so they are taken up here with the editor
    // closed, and again in Reopen after NewInstance.
    HostJourney(const std::string& file, const HostHabits& habits) : EqualizerJourney(file), habits_(habits) {
        Close();
        TakeUpHabits();
        Open();
    }
    void TearDown() override { EXPECT_EQ(TheHost().hangs, 0); }

    // --- the host ---
    VST3Host& TheHost() { return dynamic_cast<VST3Host&>(*plugin); }
    void PlaySong(bool plays) {
        BetweenBlocks([&] { TheHost().PlaySong(plays); });
        GoOn();
    }
    void GoOn(int64_t milliseconds = 300) { Rest(YGuiThread::Now() + milliseconds); }
    void Reopen() {
        // TearDown looks at the last instance's host alone, so the count of this one is checked
        // before it is replaced.
        EXPECT_EQ(TheHost().hangs, 0);
        const auto project = plugin->Save();
        std::vector<double> values;
        for (int i = 0; i < plugin->ParameterCount(); ++i) values.push_back(plugin->GetParameter(i));
        NewInstance();
        TakeUpHabits();
        // Such a host writes its own copies first and loads the project afterwards, so the load
        // has the last word.
        if (habits_.repeats) {
            for (int i = 0; i < std::ssize(values); ++i) plugin->SetParameter(i, values[i]);
        }
        ASSERT_TRUE(plugin->Load(project));
        Open();
    }

    ProjectSettings State() {  // without what the host automates
        ProjectSettings settings = ReadProjectSettings(TheHost().State());
        std::erase_if(settings,
                      [](const auto& setting) { return setting.first.find("SoftSaturation") != std::string::npos; });
        return settings;
    }

    // --- the user ---
    // At a hand's speed, while the host goes on, and calls `at_each_turn`.
    void Work(const std::string& commands, const std::function<void()>& at_each_turn = {}) {
        // The commands run on a second thread, so that this one can keep the host going. Waiting
        // up to 15 ms for them in each turn also sets the pace at which `at_each_turn` is called.
        const auto user = std::async(std::launch::async, [&] { User(commands); });
        WaitFor("the user", [&] {
            if (at_each_turn) at_each_turn();
            return user.wait_for(std::chrono::milliseconds(15)) == std::future_status::ready;
        });
        LetItAct();
    }
    // Ten steps of 5 pixels go up by 50. A negative distance drags down: 100 steps of -2 go down
    // by 200. The "--" keeps a minus sign from being read as an option.
    static std::string DragUp(YPixelPoint from, int steps, int pixels) {
        std::string drag = XDesktop::MoveTo(from) + "mousedown 1 ";
        for (int i = 0; i < steps; ++i) {
            drag += "mousemove_relative -- 0 " + std::to_string(-pixels) + " sleep 0.008 ";
        }
        return drag + "mouseup 1";
    }

    // What that does, before the host makes the next block or hears of it.
    ProjectSettings ClickUnheard(YPixelPoint point) {
        // The pointer arrives before the state is taken, so that what the move alone causes isn't
        // counted as done by the click.
        MoveToRest(point);
        const ProjectSettings before = State();
        ProjectSettings done;
        BetweenBlocks([&] {
            User("click 1");
            NotePress();
            EXPECT_TRUE(Eventually([&] {
                std::this_thread::sleep_for(std::chrono::milliseconds(50));
                // The click counts as finished when the state differs from the one before it and
                // two readings, 50 ms apart, agree. `done` starts empty, so the first reading
                // can't pass by itself.
                const ProjectSettings last = std::exchange(done, State());
                return done != before && done == last;
            }));
        });
        return done;
    }

private:
    void TakeUpHabits() {
        BetweenBlocks([&] { TheHost().TakeUp(habits_); });
        PlaySong(false);
    }

    const HostHabits habits_;
};

struct Habit {
    const char* name;
    HostHabits habits;
    bool has_flat_lane = false;
};
// GoogleTest finds this by its name and prints the habit's name instead of the bytes of the
// struct.
void PrintTo(const Habit& habit, std::ostream* out) { *out << habit.name; }

// clang-format off
constexpr Habit kHabits[] = {
    {"Repeats",     {.repeats = true}},
    {"LoadsAtPlay", {.loads_at_play = true}},
    {"Reloads",     {.reloads = true}},
    {"Rests",       {.rests = true}},
    {"Locks",       {.locks = true}, true},  // and holds the lane of a parameter
};
// clang-format on

class ForeignHost : public HostJourney, public testing::WithParamInterface<std::tuple<std::string, Habit>> {
protected:
    ForeignHost() : HostJourney(std::get<0>(GetParam()), std::get<1>(GetParam()).habits) {
        if (!std::get<1>(GetParam()).has_flat_lane) return;
        // State() leaves this parameter out, so the lane can move it without looking like a lost
        // setting.
        BetweenBlocks([&] { TheHost().automation_lanes[Parameter("Soft saturation")] = 0.25; });
    }

    ProjectSettings ClickAndKeep(YPixelPoint point) {
        // Saving and then clearing the count leaves just the reasons that the click itself gives
        // the host.
        plugin->Save();
        TheHost().reasons_to_save = 0;
        const ProjectSettings done = ClickUnheard(point);
        GoOn();
        EXPECT_THAT(Lost(done, State()), IsEmpty());
        EXPECT_GT(TheHost().reasons_to_save, 0) << "The host doesn't know that the project has changed.";
        return done;
    }
};

TEST_P(ForeignHost, LosesNothingThatTheUserDoes) {
    PlaySong(true);
    Analyse(kTarget, Coloured());
    Analyse(kSource, Plain());
    Work(DragUp(Handle(6), 10, 5));
    ClickAndKeep(At(kEqualize));
    Work(DragUp(Handle(1), 10, 5));

    const auto at_agc = [&] { return At("AGC", [](YControl&) { return YPoint{8, 8}; }); };
    // The places are functions because they are found only when their turn comes: the layout
    // changes from click to click, and some must first open a window.
    const std::pair<const char*, std::function<YPixelPoint()>> clicks[] = {
        {"Equalize", [&] { return At(kEqualize); }},
        {"slot B", [&] { return AtItem("container_presets", 1); }},
        {"back to slot A", [&] { return At("AB"); }},
        {"a blend that is kept in E",
         [&] {
             Raise("Morph");
             Click("Pad");
             Click("okbutton");
             return At("Button0");
         }},
        {"a preset", [&] { return At("PresetNext"); }},
        {"AGC", at_agc},
        {"a MIDI setting", [&] { return Raise("MIDI"), At("ControllersPage_Enable"); }},
    };
    for (const auto& [name, place] : clicks) {
        SCOPED_TRACE(name);
        PlaySong(false);
        // place() runs before ClickAndKeep does, so the clicks that prepare "a blend" come before
        // the count of reasons is cleared. The one click that is judged is the last.
        const ProjectSettings done = ClickAndKeep(place());
        PlaySong(true);
        EXPECT_THAT(Lost(done, State()), IsEmpty()) << "at Play";
    }
    if (!IsThere("MIDI_Settings")) Raise("MIDI");  // a load has closed it
    HeardDb(1000);  // the host has just begun to play: this takes longer than the latency
    // Cleared after the sound has been heard, so that the silence at the start of playback doesn't
    // count against the click.
    silent_blocks = 0;
    Click("ControllersPage_Enable");
    GoOn();
    EXPECT_EQ(silent_blocks, 0);
    Leave("MIDI_Settings", "Escape");

    const double bottom = TeachTheFirstMultiParameter();
    PlaySong(false);
    // Fifty steps of -12 drag down by 600 pixels, which should take the knob to its lower end and
    // "Gain 6" to `bottom`.
    Work(DragUp(At("multiparam0_value"), 50, -12));  // the editor puts the pointer back before the screen ends
    PlaySong(true);
    GoOn(1000);
    EXPECT_NEAR(Value("Gain 6"), bottom, 0.01);

    PlaySong(false);
    Click(At(200, 20));  // the wheel counts only in the active window
    // Button 4 is the wheel turned up by one notch.
    Click(At("upsampling"), 4);
    GoOn();
    const ProjectSettings done = State();
    Reopen();
    PlaySong(true);
    EXPECT_THAT(Lost(done, State()), IsEmpty()) << "reopened";
    // Without this check, a wheel that did nothing would pass, since nothing would then be lost.
    EXPECT_EQ(done.at("upsampling"), "2");
}

TEST_P(ForeignHost, LosesNoPixelNoNotchAndNoStepOfTheAutomation) {
    // What one pixel of a drag and one wheel notch are worth on the parameter's scale from 0 to 1.
    // 200 pixels make 0.4 and 100 notches 0.05. The checks divide by these and allow half a step,
    // so a single lost one fails.
    constexpr double kPixel = 0.002, kNotch = 0.0005;
    YAudioPlugin& inside = Plugin();
    const int automated = Parameter("Soft saturation");
    int steps = 0, lost = 0;
    const auto automate = [&] {
        // Runs through 1/7, 2/7 and so on to 6/7, then 0, so neighbouring values differ and a step
        // that isn't taken over shows.
        const double value = ++steps % 7 / 7.0;
        BetweenBlocks([&] {
            if (std::get<1>(GetParam()).has_flat_lane) {
                TheHost().automation_lanes[automated] = value;
            } else {
                plugin->SetParameter(automated, value);
            }
            // The block is rendered here, between the host's own, so the value read next is the
            // one that this very block has left.
            plugin->Render(Audio(2, std::vector<float>(64)));
            lost += std::abs(inside.GetParameter(automated) - value) > 1e-6;
        });
    };
    // The second pass starts from where the first one ended, so together they need 0.8 of the
    // range below the first value.
    for (const bool plays : {false, true}) {
        PlaySong(plays);
        const double dry_wet = Value("Dry/wet");
        Work(DragUp(At("Group0_depth"), 100, -2));
        GoOn();
        EXPECT_NEAR((dry_wet - Value("Dry/wet")) / kPixel, 200, 0.5) << (plays ? "playing" : "standing still");
    }
    const double gain = Value("Gain");
    Work(XDesktop::MoveTo(At("Group0_gain")) + "sleep 0.5 click --repeat 100 --delay 60 4", automate);
    GoOn();
    EXPECT_NEAR((Value("Gain") - gain) / kNotch, 100, 0.5);
    if (std::get<1>(GetParam()).habits.loads_at_play) return;  // the host that does so has no automation
    EXPECT_EQ(lost, 0) << "of " << steps;
}

INSTANTIATE_TEST_SUITE_P(, ForeignHost,
                         testing::Combine(testing::Values("Veltrim.vst3", "VeltrimLinearPhase.vst3"),
                                          testing::ValuesIn(kHabits)),
                         [](const auto& run) {
                             const std::string file = std::get<0>(run.param);
                             return file.substr(0, file.find('.')) + "_" + std::get<1>(run.param).name;
                         });

struct FlatLane : HostJourney, testing::WithParamInterface<std::string> {
    FlatLane() : HostJourney(GetParam(), {}) {}
};
INSTANTIATE_JOURNEYS(FlatLane, "Veltrim.vst3", "VeltrimLinearPhase.vst3");

// A lane that stands at 0.5 must not pull at the parameter while the button is held, and takes it
// back after the release. Twenty moves of 5 pixels at 0.002 each bring it to about 0.3 in between.
TEST_P(FlatLane, IsBackHalfASecondAfterADrag) {
    constexpr double kLane = 0.5;
    const int dry_wet = Parameter("Dry/wet");
    BetweenBlocks([&] { TheHost().automation_lanes[dry_wet] = kLane; });
    PlaySong(true);
    YAudioPlugin& inside = Plugin();
    Press(At("Group0_depth"));
    double last = kLane;
    int64_t last_move = 0;
    for (int step = 0; step < 20; ++step) {
        last_move = YGuiThread::Now();
        BetweenBlocks([&] {
            User("mousemove_relative 0 5");
            // No block is made here, so the move has to reach the parameter without the host's
            // help.
            EXPECT_TRUE(Eventually([&] { return inside.GetParameter(dry_wet) < last; }));
        });
        last = inside.GetParameter(dry_wet);
        // The long pause at step 10 exceeds the half second, so it shows that a hand which rests
        // with the button down still holds the value.
        GoOn(step == 10 ? 1200 : 30);  // once the hand rests
        EXPECT_EQ(inside.GetParameter(dry_wet), last) << step;
    }
    User("mouseup 1");
    EXPECT_TRUE(Soon([&] { return inside.GetParameter(dry_wet) == kLane; }));
    EXPECT_GE(YGuiThread::Now() - last_move, 500);
}

struct RestingHost : HostJourney {
    RestingHost() : HostJourney("Veltrim.vst3", {.rests = true}) {}
};

TEST_F(RestingHost, MovesWhatTheEditorShows) {
    Click("eq_Collapse");
    GoOn(600);
    // The gain runs from -24 to +24 dB, so 0.75 is 48 * 0.75 - 24 = +12. The values alternate, so
    // each wait needs a real change of the text.
    for (const auto& [value, text] : {std::pair{0.75, "+12.00 dB"}, {0.25, "-12.00 dB"}, {0.75, "+12.00 dB"}}) {
        plugin->SetParameter(Parameter("Gain 6"), value);
        EXPECT_TRUE(Soon([&, text = text] { return Shows("gain6") == text; }));
    }
    PlaySong(true);
    EXPECT_EQ(Shows("gain6"), "+12.00 dB");
}

}  // namespace
