#include "audio/modulation/probe_test.h"

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::FloatEq;
using testing::Ne;

class MultiParameters : public ProbeTest {
protected:
    void Learn(YMultiParameter& multi, int32_t parameter, double from, double to) {
        plugin.SetParameter(parameter, from, false);
        multi.targets.StartLearn(false);
        Move(parameter, {from, to});
        multi.targets.FinishLearn();
    }
    void SetMode(YMultiParameterMode mode, YMultiParameterValueMode value_mode = {}) {
        YMultiParameterOptions options = Multi().GetOptions();
        options.Mode = mode;
        options.ValueMode = value_mode;
        Multi().SetOptions(options);
    }
    std::vector<int32_t> Parameters() {
        std::vector<int32_t> indices;
        for (const auto& target : Multi().targets.CopyTargets()) indices.push_back(target.ParameterIndex);
        return indices;
    }
    std::vector<float> Banks(int32_t target = 0) {
        const auto banks = Multi().targets.CopyTarget(target)->Banks;
        return {banks.begin(), banks.begin() + 4};
    }
    // Of A and B. The first one plays.
    void FillBanks() {
        Learn(Multi(), kA, 0, 1);
        Learn(Multi(), kB, 0, 1);
        SetMode(YMultiParameterMode::Banks);
        for (int32_t bank = 0; const double value : {0.125, 0.375, 0.625, 0.875}) {
            Set("A", value);
            Set("B", 1 - value);
            Multi().SaveBank(bank++);
        }
        Multi().LoadBank(0);
        Play(48000);
    }
    // As hundreds of drawn shapes are.
    void MakeSettingsLarge(size_t characters) {
        YMultiParameterOptions options = Multi().GetOptions();
        options.Information = Text(std::string(characters, 'x'));
        Multi().SetOptions(options);
    }
};

TEST(TargetRanges, MapASwingInEachMode) {
    const struct {
        YTargetRange range;
        double low, high;
    } cases[] = {
        {{0.1, 0, 1, YRangeMode::UpAndDown}, 0, 0.2},    {{0.9, 0, 0.5, YRangeMode::FullRange}, 0.5, 1},
        {{0.7, 0, 0.5, YRangeMode::UpOnly}, 0.7, 1},     {{0.7, 0, 0.5, YRangeMode::DownOnly}, 0.7, 0.2},
        {{0.8, 0.2, 1, YRangeMode::Interval}, 0.8, 0.2},
    };
    for (const auto& c : cases) {
        EXPECT_NEAR(c.range.MapToTarget(-1, false), c.low, 1e-12);
        EXPECT_NEAR(c.range.MapToTarget(1, false), c.high, 1e-12);
        EXPECT_NEAR(c.range.MapToTarget(1, true), c.low, 1e-12);
    }
}

TEST_F(MultiParameters, LearnWhatWasMovedAndLeaveTheFirstParameterAlone) {
    Multi().targets.StartLearn(false);
    Move(kB, {0.2, 0.7, 0.4});
    Move(Index("Amp - Attack"), {0.3});           // only touched
    Move(Index("MultiParameter 1"), {0.2, 0.6});  // tried meanwhile; a copy in another's place would drive this one
    Multi().targets.FinishLearn();
    EXPECT_THAT(Parameters(), ElementsAre(kB));
    EXPECT_EQ(Get("MultiParameter 1 - Value"), 0.2);
    EXPECT_EQ(Get("MultiParameter 1 - MaxValue"), 0.7);

    Multi().targets.Edit(0, [](auto& target) { target.ParameterEnabled = false; });
    Multi().targets.AddTarget(0, Index("Amp - Hold"));
    Learn(Multi(), kA, 0.1, 0.3);
    EXPECT_THAT(Parameters(), ElementsAre(kB, Index("Amp - Hold"), kA));
    EXPECT_FALSE(Multi().targets.CopyTarget(0)->ParameterEnabled);
    EXPECT_EQ(Get("MultiParameter 1 - Parameter 3 MaxValue"), 0.3);

    Multi().targets.StartLearn(false);
    Move(kB, {0.5});  // a touch switches a target on, and leaves its range
    Multi().targets.FinishLearn();
    EXPECT_TRUE(Multi().targets.CopyTarget(0)->ParameterEnabled);
    EXPECT_EQ(Get("MultiParameter 1 - MaxValue"), 0.7);
    EXPECT_EQ(Multi().targets.Count(), 3);

    Multi().targets.StartLearn(true);
    Multi().targets.FinishLearn();
    EXPECT_FALSE(Multi().IsInUse());

    Learn(Multi(), kA, 0.1, 0.3);
    Multi().targets.RemoveTarget(0);
    EXPECT_FALSE(Multi().IsInUse());
}

TEST_F(MultiParameters, AreSavedWhileTheyLearnAsIfTheyHadFinished) {
    const auto leave_for_another_slot = [this] {
        YXMLItem slot;
        plugin.StorePreset(slot);
        EXPECT_TRUE(Multi().targets.IsLearning());
        EXPECT_TRUE(plugin.LoadPreset(slot));
    };
    Set("A", 0.25);
    Set("B", 0.5);
    Multi().targets.StartLearn(false);
    Move(kA, {0.3, 0.75});
    leave_for_another_slot();
    Multi().targets.StartLearn(false);
    Move(kB, {0.505, 0.51});           // sideways, by a hand that means the other direction
    Move(Index("Amp - Hold"), {0.3});  // only touched
    leave_for_another_slot();
    EXPECT_THAT(Parameters(), ElementsAre(kA, kB));
    Set("MultiParameter 1", 0);
    Play(48000);
    EXPECT_EQ(Get("A"), 0.25);
    EXPECT_EQ(Get("B"), 0.5);
}

TEST_F(MultiParameters, LeaveWhatTheyLearnInItsPlaceThoughTheyWereTurnedBefore) {
    Multi().targets.StartLearn(false);
    Set("MultiParameter 1", 0);
    Play(480);
    Move(kB, {0.25, 0.75});
    Multi().targets.FinishLearn();
    Play(48000);
    EXPECT_EQ(Get("B"), 0.75);
}

TEST_F(MultiParameters, LearnWhereADragBeganButNotWhatStoodThereBeforeAJump) {
    for (const auto& [start, learned] : {std::pair{0.125, 0.125}, {0.75, 0.2}, {0.0, 0.2}}) {
        Set("B", start);
        Multi().targets.StartLearn(true);
        Move(kB, {0.2, 0.3, 0.4});
        Multi().targets.FinishLearn();
        EXPECT_EQ(Get("MultiParameter 1 - Value"), learned);
        EXPECT_EQ(Get("MultiParameter 1 - MaxValue"), 0.4);
    }
}

TEST_F(MultiParameters, LearnWhatWasSwitchedOrTypedUnlessSomethingWasDragged) {
    Set("B", 0.25);
    Multi().targets.StartLearn(false);
    Move(kB, {0.75});
    Multi().targets.FinishLearn();
    EXPECT_TRUE(Multi().IsInUse());
    EXPECT_EQ(Get("MultiParameter 1 - Value"), 0.25);
    EXPECT_EQ(Get("MultiParameter 1 - MaxValue"), 0.75);

    Multi().targets.StartLearn(true);
    Move(kA, {1});  // as a new band's switch
    Move(kB, {0.5, 0.6});
    Multi().targets.FinishLearn();
    EXPECT_THAT(Parameters(), ElementsAre(kB));
}

TEST_F(MultiParameters, LearnTheSwitchOfADoubleClickAndNotHowItsFirstPressTrembled) {
    const int32_t hold = Index("Amp - Hold");
    Learn(Multi(), kB, 0.25, 0.75);
    Set("Amp - Hold", 0.5);
    Multi().targets.StartLearn(false);
    Move(kB, {0.76});
    Move(hold, {0.49});
    Move(kB, {0.75});  // taken back
    Move(hold, {0.5});
    Move(kA, {1});
    Multi().targets.FinishLearn();
    EXPECT_THAT(Parameters(), ElementsAre(kB, kA));
    EXPECT_EQ(Get("MultiParameter 1 - Value"), 0.25);

    Set("B", 0.75);
    Multi().targets.StartLearn(true);
    Move(kB, {0.76, 0.75});  // as small, but nothing was switched
    Move(hold, {0.525});     // a notch of the wheel
    Multi().targets.FinishLearn();
    EXPECT_THAT(Parameters(), ElementsAre(kB));
    EXPECT_EQ(Get("MultiParameter 1 - Value"), 0.75);
    EXPECT_EQ(Get("MultiParameter 1 - MaxValue"), 0.76);
}

TEST_F(MultiParameters, CutBlocksOnlyWhileTheyMove) {
    Set("MultiParameter 1", 1);
    Play(512, 512);
    EXPECT_EQ(std::exchange(plugin.Probe().pieces, 0), 1);

    Set("MultiParameter 1", 0);
    Learn(Multi(), kA, 0, 1);
    Set("MultiParameter 1", 1);
    Play(512, 512);
    EXPECT_EQ(std::exchange(plugin.Probe().pieces, 0), 16);
    Play(48000);
    plugin.Probe().pieces = 0;
    EXPECT_EQ(Play(512, 512).back(), 1);
    EXPECT_EQ(plugin.Probe().pieces, 1);
}

TEST_F(MultiParameters, ReachTheirTargetsWhenTheHostStopsThemOnTheWay) {
    Learn(Multi(), kA, 0, 1);
    Play(48000);
    Set("MultiParameter 1", 1);  // while nothing plays
    plugin.InitProcessing();
    EXPECT_EQ(Play(64).back(), 1);

    Set("MultiParameter 1", 0);
    EXPECT_GT(Play(2048).back(), 0.5);
    plugin.InitProcessing();
    EXPECT_EQ(Play(64).back(), 0);

    Set("A", 0.25);  // by hand
    plugin.InitProcessing();
    EXPECT_EQ(Play(64).back(), 0.25);
}

TEST_F(MultiParameters, ReachTheirTargetsInAProjectThatWasSavedOnTheWay) {
    Learn(Multi(), kA, 0, 1);
    for (const auto mode : {YMultiParameterMode::Normal, YMultiParameterMode::Switch}) {
        SetMode(mode);
        for (const int32_t played : {0, 2048}) {
            Set("MultiParameter 1", 0);
            Play(2 * 48000);
            Set("MultiParameter 1", 1);
            Play(played);
            std::vector<uint8_t> project;
            ASSERT_TRUE(plugin.StoreToChunk(project));
            Play(2 * 48000);
            Set("A", 0.5);
            ASSERT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
            EXPECT_EQ(Play(2 * 48000).back(), 1) << played;

            Set("A", 0.25);  // by hand
            ASSERT_TRUE(plugin.StoreToChunk(project));
            ASSERT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
            EXPECT_EQ(Play(48000).back(), 0.25) << played;
        }
    }
}

// Those of the moment when it was saved.
TEST_F(MultiParameters, ReachTheirTargetsWhenTheHostSetsItsCopiesOfAllParametersAfterTheLoad) {
    Learn(Multi(), kA, 0, 1);
    for (const int32_t played : {0, 2048}) {
        Set("MultiParameter 1", 0);
        Play(48000);
        Set("MultiParameter 1", 1);
        Play(played);
        std::vector<uint8_t> project;
        ASSERT_TRUE(plugin.StoreToChunk(project));
        std::vector<double> copies;
        for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) copies.push_back(plugin.GetParameter(i));
        Play(48000);
        ASSERT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
        for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) plugin.SetParameter(i, copies[i], false);
        plugin.InitProcessing();
        EXPECT_NEAR(Get("A"), copies[kA], 1e-6) << played;
        EXPECT_EQ(Play(48000).back(), 1) << played;
    }
}

// It tells no goal. Only a switch or trigger that stood at its value was at rest.
TEST_F(MultiParameters, RestOrGoOnAsAnOlderProjectHasLeftThem) {
    const struct {
        YString mode;
        double value, ends;
    } cases[] = {
        {"Switch", 0.25, 0.25}, {"Switch", 1, 1}, {"Trigger", 0.25, 0.25}, {"Trigger", 0, 0}, {"Normal", 1, 1}};
    Learn(Multi(), kA, 0, 1);
    YXMLItem project;
    Multi().StoreSettings(YStoreContext::Saving(project));
    for (const auto& c : cases) {
        project.SetAttribute("Mode", c.mode);
        project.SetAttributeDouble("Value", c.value);
        project.SetAttributeDouble("Position", 0.25);
        Multi().StoreSettings(YStoreContext::Loading(project));
        Set("A", 0.25);
        EXPECT_EQ(Play(2 * 48000).back(), c.ends) << c.mode.UTF8() << " at " << c.value;
    }
}

// A preset or slot comes while the sound plays on; a project while it stands still, and then processing is prepared.
TEST_F(MultiParameters, GoOnFromWhereALoadHasThemWhetherProcessingIsPreparedOrNot) {
    Learn(Multi(), kA, 0, 1);
    for (const auto mode : {YMultiParameterMode::Trigger, YMultiParameterMode::Normal, YMultiParameterMode::Switch}) {
        SetMode(mode);
        Multi().SpeedInfo.value = Multi().SwitchTimeInfo.value = 0.5;
        for (const bool prepared : {false, true}) {
            SCOPED_TRACE(testing::Message() << static_cast<int>(mode) << ", " << prepared);
            Set("MultiParameter 1", 0);
            Play(48000);
            Set("MultiParameter 1", 1);
            const float stood = Play(12000).back();
            const YMultiParameterSettings settings = Multi().CopySettings();
            const double hosts_copy = Get("MultiParameter 1");
            for (const int32_t played_since : {48000, 2400, 0}) {
                Set("MultiParameter 1", 0);
                Play(played_since);
                Multi().AssignSettings(settings);
                Set("MultiParameter 1", hosts_copy);
                if (prepared) plugin.InitProcessing();
                const std::vector<float> a = Play(48000);
                EXPECT_NEAR(a.front(), stood, 0.01) << played_since;
                EXPECT_EQ(std::ranges::max(a), 1) << played_since;
                EXPECT_EQ(a.back(), mode == YMultiParameterMode::Trigger ? 0 : 1) << played_since;
            }
        }
    }
}

TEST_F(MultiParameters, ReachTheirTargetsInAProjectThatIsSavedAsTheyArrive) {
    Learn(Multi(), kA, 0, 1);
    Set("MultiParameter 1", 0);
    Play(48000);
    Set("MultiParameter 1", 1);
    Play(2048);
    plugin.Probe().while_saving = [this] { Play(48000); };
    std::vector<uint8_t> project;
    ASSERT_TRUE(plugin.StoreToChunk(project));
    plugin.Probe().while_saving = {};
    ASSERT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
    EXPECT_EQ(Play(48000).back(), 1);
}

// Also in a project that was saved as soon as the mode had changed.
TEST_F(MultiParameters, GoOnFromWhereTheyStandToWhereTheyWentWhenTheirModeChanges) {
    using enum YMultiParameterMode;
    const struct {
        YMultiParameterMode before, after;
        double value;
        int32_t played;  // since the value was set
        double stands, ends;
    } cases[] = {
        {Normal, Switch, 0.25, 48000, 0.25, 0.25},
        {Normal, Switch, 0.75, 48000, 0.75, 0.75},
        {Normal, Trigger, 0.25, 48000, 0.25, 0.25},
        {Normal, Trigger, 0.75, 48000, 0.75, 0.75},
        {Normal, Switch, 1, 4800, 0.5, 1},
        {Normal, Trigger, 1, 4800, 0.5, 1},
        {Normal, Switch, 0.25, 1200, 0.125, 0.25},
        {Banks, Trigger, 0.75, 48000, 0.75, 0.75},
        {Switch, Normal, 1, 96000, 1, 1},
        {Switch, Normal, 1, 24000, 0.5, 1},
        {Switch, Normal, 1, 0, 0, 1},
        {Switch, Trigger, 1, 24000, 0.5, 1},
        {Trigger, Switch, 1, 24000, 0.5, 0},
        {Trigger, Banks, 1, 24000, 0.5, 0},
        {Trigger, Normal, 1, 72000, 0.5, 0},
    };
    Learn(Multi(), kA, 0, 1);
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << static_cast<int>(c.before) << " to " << static_cast<int>(c.after) << " at "
                                        << c.stands);
        Multi().targets.Edit(0, [](auto& target) {  // its banks lead as far as its range
            for (int32_t bank = 0; bank < 4; ++bank) target.Banks[bank] = static_cast<float>(bank) / 3;
        });
        SetMode(Normal);
        Set("MultiParameter 1", 0);
        Play(48000);
        SetMode(c.before);
        Set("MultiParameter 1", c.value);
        Play(c.played);

        SetMode(c.after);
        std::vector<uint8_t> project;
        ASSERT_TRUE(plugin.StoreToChunk(project));
        for (const char* when : {"at once", "reopened"}) {
            std::vector<float> a = Play(2 * 48000);
            EXPECT_NEAR(a.front(), c.stands, 0.01) << when;
            EXPECT_EQ(a.back(), c.ends) << when;
            EXPECT_EQ(Get("MultiParameter 1"), c.after == Trigger ? 0 : c.ends) << when;
            const auto [least, most] = std::ranges::minmax(a);
            EXPECT_NEAR(most - least, std::fabs(c.ends - c.stands), 0.01) << when << ": it took a way round";
            ASSERT_TRUE(plugin.LoadFromChunk(project.data(), project.size()));
        }
    }
}

TEST_F(MultiParameters, LoseNeitherValueNorPlaceToALookAtOtherModes) {
    using enum YMultiParameterMode;
    for (const bool in_use : {false, true}) {
        if (in_use) Learn(Multi(), kA, 0, 1);
        for (const double value : {0.25, 0.5, 0.75, 1.0}) {
            for (const int32_t played : {0, 48000}) {  // a host that stands still sends no blocks
                SCOPED_TRACE(testing::Message() << in_use << ", " << value << ", " << played);
                Set("MultiParameter 1", value);
                Play(played);
                const double a = Get("A");
                for (const auto mode : {Switch, Trigger, Banks, Trigger, Normal}) {
                    SetMode(mode);
                    Play(played);
                    EXPECT_EQ(Get("A"), a) << static_cast<int>(mode);
                }
                EXPECT_EQ(Get("MultiParameter 1"), value);
                Play(48000);
                EXPECT_EQ(Get("A"), in_use ? value : a);
            }
        }
    }
}

// It sends no value that it knows already.
TEST_F(MultiParameters, RunAsATriggerAtTheHostsFirstPressWhereverTheyStood) {
    Learn(Multi(), kA, 0, 1);
    for (const double stands : {0.0, 0.25, 0.75, 1.0}) {
        SetMode(YMultiParameterMode::Normal);
        Set("MultiParameter 1", stands);
        Play(48000);
        SetMode(YMultiParameterMode::Trigger);
        EXPECT_EQ(Play(48000).back(), static_cast<float>(stands));
        plugin.SetParameterIfChanged(Index("MultiParameter 1"), 1, false);
        const std::vector<float> a = Play(3 * 48000);
        EXPECT_NEAR(a.front(), stands, 0.01);
        EXPECT_EQ(std::ranges::max(a), 1) << stands;
        EXPECT_EQ(a.back(), 0) << stands;
    }
}

TEST_F(MultiParameters, ASwitchThatStandsInBetweenGoesAllTheWayWhenTheHostOrUserAsks) {
    Learn(Multi(), kA, 0, 1);
    for (const auto& [stands, asked, ends] :
         {std::array{0.75, 1.0, 1.0}, {0.75, 0.0, 0.0}, {0.25, 1.0, 1.0}, {0.25, 0.0, 0.0}}) {
        SetMode(YMultiParameterMode::Normal);
        Set("MultiParameter 1", stands);
        Play(48000);
        SetMode(YMultiParameterMode::Switch);
        EXPECT_EQ(Play(48000).back(), static_cast<float>(stands));
        Set("MultiParameter 1", asked);
        EXPECT_EQ(Play(48000).back(), ends) << stands << " to " << asked;
        EXPECT_EQ(Multi().IsSwitchedOn(), ends == 1);
    }
}

TEST_F(MultiParameters, ASwitchGoesOnFromWhereItsLessonHasEnded) {
    for (const bool reopened : {false, true}) {
        Multi().ResetSettings();
        SetMode(YMultiParameterMode::Switch);
        Play(48000);
        Learn(Multi(), kA, 0, 1);
        if (reopened) Multi().AssignSettings(Multi().CopySettings());
        Multi().ToggleSwitch();
        EXPECT_NEAR(Play(48000).front(), 1, 0.01) << reopened;
    }
}

TEST_F(MultiParameters, LeaveAParameterThatTheyHaveJustLearnedWhereTheUserHasPutIt) {
    for (const int32_t played : {0, 960}) {
        for (int32_t mode = 0; mode < 4; ++mode) {
            SCOPED_TRACE(testing::Message() << mode << ", " << played);
            Multi(mode).ResetSettings();
            Multi(mode).SetValue(0.75);
            YMultiParameterOptions options = Multi(mode).GetOptions();
            options.Mode = static_cast<YMultiParameterMode>(mode);
            Multi(mode).SetOptions(options);
            Play(played);
            Learn(Multi(mode), kA, 0.125, 0.375);
            EXPECT_EQ(Play(2 * 48000).back(), 0.375);
        }
    }
}

TEST_F(MultiParameters, MoveToWhereTheLampOfALoadedPresetSays) {
    using enum YMultiParameterMode;
    Learn(Multi(), kA, 0, 1);
    SetMode(Switch);
    Set("MultiParameter 1", 1);
    Play(96000);
    YXMLItem on("preset");
    Multi().StorePreset(on);
    for (const auto& [mode, value] : {std::pair{Switch, 0.0}, {Switch, 1.0}, {Normal, 0.25}, {Trigger, 0.0}}) {
        SCOPED_TRACE(testing::Message() << static_cast<int>(mode) << " at " << value);
        SetMode(mode);
        Set("MultiParameter 1", value);
        Play(96000);
        Set("A", value / 2);  // by hand
        Multi().LoadPreset(on);
        EXPECT_TRUE(Multi().IsSwitchedOn());
        const std::vector<float> a = Play(96000);
        EXPECT_NEAR(a.front(), value, 0.01);
        EXPECT_EQ(a.back(), 1);
        Multi().ToggleSwitch();
        EXPECT_NEAR(Play(96000).front(), 1, 0.01);
    }
}

TEST_F(MultiParameters, TurnASwitchRoundAndEndItsMovementWithTheMode) {
    Learn(Multi(), kA, 0, 1);
    Set("MultiParameter 1", 0);
    Play(48000);
    SetMode(YMultiParameterMode::Switch);
    EXPECT_TRUE(Multi().ToggleSwitch());
    EXPECT_NEAR(Play(24000).back(), 0.5, 1e-3);
    plugin.InitProcessing();  // it goes on
    Set("MultiParameter 1", 0);
    EXPECT_NEAR(Play(12000).back(), 0.25, 1e-3);
    SetMode(YMultiParameterMode::Normal);
    Play(48000);
    EXPECT_FALSE(Multi().IsMoving());
}

TEST_F(MultiParameters, ShowAndReadTheirValueInTheFirstTargetsUnits) {
    Learn(Multi(), kA, 0.2, 0.8);
    Multi().targets.Edit(0, [](auto& target) { target.Invert = true; });
    SetMode(YMultiParameterMode::Normal, YMultiParameterValueMode::ByFirstParameter);
    EXPECT_EQ(Multi().FormatValue(1).UTF8(), "20.0%");
    for (const auto& [text, value] : {std::pair{"80", 0.0}, {"65", 0.25}, {"50", 0.5}, {"30", 5.0 / 6}, {"20", 1.0}}) {
        EXPECT_NEAR(Multi().ParseValue(Text(text)).value_or(-1), value, 1e-7) << text;
    }
    EXPECT_FALSE(Multi().ParseValue("90"));

    YEnvelope stairs = YLFOTarget().Shape;
    stairs.points[0].type = YEnvelope::SegmentType::Stairs;
    Multi().targets.SetShape(0, stairs);
    Multi().targets.Edit(0, [](auto& target) { target.ShapeEnabled = true; });
    EXPECT_FALSE(Multi().ParseValue("51.234"));

    Multi().targets.Rebind(0, Index("MultiParameter 1"));  // a circle
    EXPECT_FALSE(Multi().GetValueText().IsEmpty());
    SetMode(YMultiParameterMode::Banks);
    EXPECT_EQ(Multi().FormatValue(0.5).UTF8(), "2.50");
    EXPECT_EQ(Multi().ParseValue("4"), 1);
}

TEST_F(MultiParameters, LendTheFirstRangeAndJumpToTheNearestBank) {
    Learn(Multi(), kB, 0.25, 0.75);
    Learn(Multi(), kA, 0, 1);
    Multi().targets.Edit(1, [](auto& target) {
        target.UseFirstRange = true;
        target.Interpolate = false;
        target.Banks[2] = 0.125;
    });
    Set("MultiParameter 1", 1);
    EXPECT_EQ(Play(9600).back(), 0.75);
    SetMode(YMultiParameterMode::Banks);
    Set("MultiParameter 1", 0.55);
    EXPECT_EQ(Play(9600).back(), 0.125);
}

TEST_F(MultiParameters, TakeTheTimeThatTheUserGivesThem) {
    Learn(Multi(), kA, 0, 1);
    Set("MultiParameter 1", 0);
    Play(48000);
    Multi().SpeedInfo.value = 0.5;
    Set("MultiParameter 1", 1);
    EXPECT_NEAR(Play(12000).back(), 0.5, 0.01);
    Play(48000);
    Set("MultiParameter 1", 0);
    Play(48000);

    SetMode(YMultiParameterMode::Switch);
    Multi().SwitchTimeInfo.value = 0.25;
    Multi().ToggleSwitch();
    EXPECT_NEAR(Play(6000).back(), 0.5, 0.01);
}

// One that drove another may have got its place.
TEST_F(MultiParameters, GoWhereTheyAreSentThoughTheirOwnValueIsAmongTheirTargets) {
    const int32_t own_value = Index("MultiParameter 1");
    for (int32_t mode = 0; mode < 4; ++mode) {
        for (const double speed : {0.0, 0.2}) {
            SCOPED_TRACE(testing::Message() << mode << ", " << speed);
            Multi().ResetSettings();
            Learn(Multi(), kA, 0, 1);
            Multi().targets.AddTarget(0, own_value);
            Multi().targets.Edit(0, [](auto& target) { target.Banks[3] = 1; });
            Multi().SpeedInfo.value = speed;
            SetMode(static_cast<YMultiParameterMode>(mode));
            Set("MultiParameter 1", 1);
            EXPECT_EQ(std::ranges::max(Play(3 * 48000)), 1);
            EXPECT_EQ(Get("MultiParameter 1"), mode == 2 ? 0 : 1);
        }
    }
}

TEST_F(MultiParameters, LeaveAnUncheckedTargetAlone) {
    for (const YMultiParameterMode mode :
         {YMultiParameterMode::Normal, YMultiParameterMode::Switch, YMultiParameterMode::Banks}) {
        YMultiParameter& multi = Multi(static_cast<int32_t>(mode));
        Learn(multi, kA, 0, 1);
        Learn(multi, kB, 0, 1);
        multi.targets.Edit(0, [](auto& target) { target.ParameterEnabled = false; });
        multi.targets.Edit(1, [](auto& target) { target.Banks[3] = 1; });
        YMultiParameterOptions options = multi.GetOptions();
        options.Mode = mode;
        multi.SetOptions(options);
        Set("A", 0.25);
        multi.SetValue(1);
        Play(96000);
        EXPECT_EQ(Get("A"), 0.25) << static_cast<int>(mode);
        EXPECT_EQ(Get("B"), 1) << static_cast<int>(mode);
        multi.targets.StartLearn(true);
        multi.targets.FinishLearn();
    }
}

TEST_F(MultiParameters, RearrangeTheirBanks) {
    Learn(Multi(), kA, 0, 1);
    SetMode(YMultiParameterMode::Banks);
    for (int32_t bank = 0; const double value : {0.5, 0.25, 1.0, 0.75}) {
        Set("A", value);
        Multi().SaveBank(bank++);
    }
    Multi().SortBanks(0, false);
    EXPECT_THAT(Banks(), ElementsAre(0.25, 0.5, 0.75, 1));
    Multi().ReverseBanks();
    Multi().MoveBank(0, 2);
    EXPECT_THAT(Banks(), ElementsAre(0.75, 0.5, 1, 0.25));
    EXPECT_THAT(Play(9600).back(), FloatEq(1));

    Set("B", 0.125);
    plugin.Randomizer().RandomizeBank(Multi(), 1, {.alt = true});
    EXPECT_THAT(Banks(), ElementsAre(0.75, testing::Ne(0.5), 1, 0.25));
    EXPECT_THAT(Play(9600).back(), FloatEq(Banks()[1]));
    EXPECT_EQ(Get("B"), 0.125);
}

TEST_F(MultiParameters, KeepTheirBanksInAProjectInWhicheverModeTheirWindowWasLeft) {
    FillBanks();
    YMultiParameterOptions options = Multi().GetOptions();
    options.BankCount = 3;
    Multi().SetOptions(options);
    Multi().targets.Edit(0, [](auto& target) { target.Interpolate = false; });
    for (int32_t mode = 0; mode < 4; ++mode) {
        SetMode(static_cast<YMultiParameterMode>(mode));
        YXMLItem project("preset");
        plugin.StorePreset(project);
        Multi().ResetSettings();
        Multi().targets.Edit(0, [](auto& target) { target.Banks.fill(0); });
        ASSERT_TRUE(plugin.LoadPreset(project));
        EXPECT_FALSE(Multi().targets.CopyTarget(0)->Interpolate) << mode;
        EXPECT_THAT(Banks(0), ElementsAre(0.125, 0.375, 0.625, 0.5)) << mode;
        EXPECT_THAT(Banks(1), ElementsAre(0.875, 0.625, 0.375, 0.5)) << mode;
        EXPECT_EQ(Multi().GetOptions().BankCount, 3) << mode;
    }
}

// While the host stands still, the glide to a loaded bank never arrives.
TEST_F(MultiParameters, SaveALoadedBankWithItsOwnValuesAlsoBeforeTheyAreReached) {
    FillBanks();
    for (const int32_t played : {0, 960}) {
        Multi().LoadBank(2);
        Play(played);
        Set("B", 0.5);  // by hand
        Multi().SaveBank(2);
        EXPECT_THAT(Banks(0), ElementsAre(0.125, 0.375, 0.625, 0.875)) << played;
        EXPECT_THAT(Banks(1), ElementsAre(0.875, 0.625, 0.5, 0.125)) << played;
        Multi().LoadBank(0);
        Play(48000);
    }
}

TEST_F(MultiParameters, GetRandomValuesAlsoOnTheirWayToAnotherBank) {
    FillBanks();
    for (const int32_t played : {0, 960}) {
        Multi().LoadBank(1);
        Play(played);
        plugin.Randomizer().GenerateRandomSettings(0.5);
        EXPECT_NE(Get("A"), 0.375) << played;
        Multi().LoadBank(0);
        Play(48000);

        for (const YRandomizer::Click& click : {YRandomizer::Click{.alt = true}, {.easy_screen = true}}) {
            Multi().LoadBank(1);
            Play(played);
            const double on_its_way = Get("A");
            plugin.Randomizer().RandomizeBank(Multi(), 3, click);
            EXPECT_THAT(Banks(), ElementsAre(0.125, 0.375, 0.625, AllOf(Ne(0.375), Ne(0.875)))) << click.easy_screen;
            EXPECT_NEAR(Get("A"), on_its_way, 1e-6) << "the sound jumps";
            Multi().LoadBank(0);
            Play(48000);
        }
    }
}

TEST_F(MultiParameters, KeepRandomValuesThatComeWhileASwitchOrTriggerIsOnItsWay) {
    Learn(Multi(), kA, 0, 1);
    for (const auto mode : {YMultiParameterMode::Switch, YMultiParameterMode::Trigger}) {
        for (const int32_t played : {0, 24000}) {
            SetMode(mode);
            Set("MultiParameter 1", 1);
            Play(played);
            plugin.Randomizer().GenerateRandomSettings(0.5);
            const double random = Get("A");
            EXPECT_NEAR(Play(4 * 48000).back(), random, 1e-6) << static_cast<int>(mode) << ", " << played;
            Set("MultiParameter 1", 0);
            Play(48000);
        }
    }
}

TEST_F(MultiParameters, ThatAreSwitchesStandWithTheirTargetsAtOnceWhenTheyGetRandomValues) {
    Learn(Multi(), kA, 0, 1);
    SetMode(YMultiParameterMode::Switch);
    std::set<bool> seen;
    while (seen.size() < 2) {
        plugin.Randomizer().GenerateRandomSettingsForMultiParameters(1);
        EXPECT_EQ(Get("A"), Multi().IsSwitchedOn());
        seen.insert(Multi().IsSwitchedOn());
    }
}

TEST_F(MultiParameters, GetARandomBankWithoutAnyOtherChangeAlsoInLargeSettings) {
    FillBanks();
    MakeSettingsLarge(kYLargestPreset.characters);
    const double attack = Get("Amp - Attack");
    plugin.Randomizer().RandomizeBank(Multi(), 0, {.alt = true});
    EXPECT_EQ(Get("Amp - Attack"), attack);
}

TEST_F(MultiParameters, ChangePlacesWithoutMovingTheirTargets) {
    Learn(Multi(0), kA, 0, 1);
    Learn(Multi(1), kB, 0.25, 0.75);
    Multi(0).SetValue(0.125);
    Play(48000);
    Set("A", 0.875);
    plugin.Modulation().MoveMultiParameter(0, 2);
    EXPECT_EQ(Get("MultiParameter 1 - Value"), 0.25);
    EXPECT_FALSE(Multi(1).IsInUse());
    EXPECT_EQ(Get("MultiParameter 3"), 0.125);
    EXPECT_EQ(Play(9600).back(), 0.875);
}

TEST_F(MultiParameters, KeepTheirTextsAndTheNamesOfUnknownParameters) {
    ASSERT_TRUE(LoadProject("<MultiParameters><MultiParameter0 Information='Turn it' Value='7' Speed='-1'>"
                            "<Parameter ParameterName='Of another product'/></MultiParameter0></MultiParameters>"));
    Set("MultiParameter 1", 0);
    EXPECT_EQ(Play(960).back(), 0.5);
    EXPECT_THAT(Preset(), testing::AllOf(testing::HasSubstr("Turn it"), testing::HasSubstr("Of another product")));
}

TEST_F(MultiParameters, AndAllThatAProjectLeavesOutSurviveARefusedOne) {
    Set("MultiParameter 3 - Speed", 0.75);
    Set("MIDI controllers - Controller 1 Value", 0.25);
    Set("LFO 2 - Follower - Attack", 0.5);
    EXPECT_FALSE(
        LoadProject("<Controllers><Controller0 Enabled='1' Value='1'/></Controllers><MultiParameters>"
                    "<MultiParameter3 Mode='Banks'><Parameter>00</Parameter></MultiParameter3></MultiParameters>"));
    EXPECT_DOUBLE_EQ(Get("MultiParameter 3 - Speed"), 0.75);
    EXPECT_EQ(Get("MIDI controllers - Controller 1 Value"), 0.25);
    EXPECT_EQ(Get("MIDI controllers - Controller 1 Enabled"), 0);
    EXPECT_DOUBLE_EQ(Get("LFO 2 - Follower - Attack"), 0.5);
}

TEST_F(MultiParameters, AloneAreRandomisedOnTheEasyScreen) {
    Learn(Multi(), kA, 0, 1);
    plugin.Randomizer().RandomizeByModifiers({.easy_screen = true});
    EXPECT_NE(Get("MultiParameter 1"), 0.5);
    EXPECT_NEAR(Get("A"), Get("MultiParameter 1"), 1e-12);
    EXPECT_EQ(Get("B"), 0.5);
    EXPECT_EQ(Get("MultiParameter 2"), 0.5);
}

}  // namespace
