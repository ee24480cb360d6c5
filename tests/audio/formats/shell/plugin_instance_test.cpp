#include "audio/formats/shell/plugin_instance.h"

#include <future>
#include <map>
#include <random>

#include "audio/formats/mock_editor.h"
#include "base/core/threads/gui_thread.h"
#include "support/eventually.h"
#include "support/forked_child.h"
#include "support/plugins/test_plugin.h"
#include "support/test_clock.h"

namespace {

// Its loads last until they are let go.
struct SlowPlugin : YAudioPlugin {
    bool StoreToChunk(std::vector<uint8_t>&) override { return true; }
    bool LoadFromChunk(const uint8_t*, size_t) override {
        loading = true;
        return Eventually([this] { return !loading; });
    }
    void PrepareEffect(int32_t, double) override {}
    void Process(float**, float**, int32_t) override {}

    std::atomic<bool> loading = false;
};

TEST(PluginInstance, TheFirstEditorWaitsForALoadOnAnotherThread) {
    YPluginInstance instance([]() -> std::unique_ptr<YAudioPlugin> { return std::make_unique<SlowPlugin>(); });
    auto& plugin = static_cast<SlowPlugin&>(instance.Plugin());
    auto editor = std::make_unique<testing::NiceMock<MockEditor>>();
    EXPECT_CALL(*editor, CreateEditor).WillOnce([&] {
        EXPECT_FALSE(plugin.loading);
        return true;
    });
    plugin.SetEditorHost(std::move(editor));

    const std::jthread loader([&] { instance.LoadFromChunk({}); });
    ASSERT_TRUE(Eventually([&] { return plugin.loading.load(); }));
    const auto built = std::async(std::launch::async, [&] { instance.BuildEditor(); });
    built.wait_for(std::chrono::milliseconds(100));
    plugin.loading = false;
}

// --- Qtractor's undo list ---

// It takes an edit of the parameter that its last step is about for a part of that step.
struct PluginInstanceInQtractor : testing::Test {
    class MoreParameters final : public YAutomationAdapter {
    public:
        MoreParameters() : YAutomationAdapter(2) {}
        void SetParameter(int32_t, double, bool) override {}
        double GetParameter(int32_t) override { return 0.5; }
        YString GetParameterName(int32_t) override { return {}; }
    };
    using IDs = std::vector<uint32_t>;

    PluginInstanceInQtractor() {
        plugin.HostSetup().host_name = "Qtractor";
        plugin.SetHostAdapter(nullptr);  // from then on it notes what drives a parameter
        instance.messages.SetListening(true);
    }

    IDs Told() {
        IDs ids;
        instance.Deliver([&](YHostMessages::Message::Kind kind, uint32_t id, double value) {
            if (kind != YHostMessages::Message::Kind::PerformEdit) return;
            ids.push_back(id);
            if (steps.empty() || steps.back().id != id) {
                steps.push_back({id, known[id], value, by_hand});
            } else {
                Step& last = steps.back();
                passes_over |= last.value != value && !(last.by_hand && by_hand);
                last.value = value;
                last.by_hand = by_hand;
            }
            known[id] = value;
        });
        for (const uint32_t id : ids) instance.HearValue(id, known[id]);  // the host hands them back
        return ids;
    }
    IDs Turn(uint32_t id, double value) {
        by_hand = true;
        YGuiThread::Call([&] {
            plugin.SetParameter(static_cast<int32_t>(id), value, false);
            instance.SendTurned(id);
        });
        return Told();
    }
    IDs Command(uint32_t id, double value) {
        by_hand = false;
        YGuiThread::Call([&] {
            plugin.SetParameter(static_cast<int32_t>(id), value, false);
            instance.SendChangedValues();
        });
        return Told();
    }
    void Undo() {
        if (steps.empty()) return;
        const Step step = steps.back();
        steps.pop_back();
        known[step.id] = step.before;
        YGuiThread::Call([&] {
            instance.HearValue(step.id, step.before);
            instance.SetOffline(true);  // so it waits no longer
            instance.SetOffline(false);
        });
        EXPECT_EQ(plugin.GetParameter(static_cast<int32_t>(step.id)), step.before);
    }

    struct Step {
        uint32_t id;
        double before, value;
        bool by_hand;
    };
    YPluginInstance instance{[]() -> std::unique_ptr<YAudioPlugin> {
        auto plugin = std::make_unique<TestPlugin>();
        plugin->AddParameters(std::make_unique<MoreParameters>());
        return plugin;
    }};
    YAudioPlugin& plugin = instance.Plugin();
    const uint32_t quiet = instance.QuietParameter();
    std::vector<Step> steps;
    std::map<uint32_t, double> known = {{0, 1}, {1, 0.5}, {2, 0.5}, {3, 0.5}};
    bool by_hand = false;      // what it hears next
    bool passes_over = false;  // Undo would, a value that somebody may want back
};

TEST_F(PluginInstanceInQtractor, HearsNoEditWithoutEffectThatItsUndoListDoesWithout) {
    Turn(0, 0.25);
    EXPECT_EQ(Command(1, 0.25), IDs{1});
    EXPECT_EQ(Turn(0, 0.75), IDs{0});
    EXPECT_EQ(Command(0, 0.5), (IDs{quiet, 0}));
    EXPECT_EQ(Turn(0, 0.75), (IDs{quiet, 0}));
    EXPECT_EQ(Turn(0, 0.8), IDs{0});
    instance.HearValue(2, 0.25);
    EXPECT_EQ(Turn(0, 0.9), IDs{0}) << "A lane of another parameter makes a step of each pixel.";

    plugin.DriveParameter(0, 0.75);
    instance.SendChangedValues();
    EXPECT_EQ(Told(), IDs{0});
    EXPECT_EQ(Turn(0, 0.25), (IDs{quiet, 0})) << "Undo would pass over what a multiparameter had set.";
}

TEST_F(PluginInstanceInQtractor, UndoPassesOverNoCommand) {
    std::mt19937 random(1);
    std::string actions;  // turns, commands and undos; in capitals those of the second parameter
    while (actions.size() < 3000 && !passes_over) {
        AddMilliseconds(random() % 2 ? 100 : 1100);
        const uint32_t id = random() % 2;
        const double value = random() % 4 / 4.0;
        switch (random() % 3) {
            case 0:
                Turn(id, value);
                actions += id ? 'T' : 't';
                break;
            case 1:
                Command(id, value);
                actions += id ? 'C' : 'c';
                break;
            case 2:
                Undo();
                actions += 'u';
                break;
        }
    }
    EXPECT_FALSE(passes_over) << actions;
}

// --- the host's values ---

struct HeardByPluginInstance : testing::Test {
    HeardByPluginInstance() {
        plugin.SetHostAdapter(nullptr);  // from then on it notes what drives a parameter
        instance.messages.SetListening(true);
    }

    void UserTurns(double value) {
        plugin.SetParameter(0, value, false);
        instance.SendTurned(0);
    }
    // What the host is told
    std::vector<double> Deliver() {
        std::vector<double> told;
        instance.Deliver([&](YHostMessages::Message::Kind kind, uint32_t, double value) {
            if (kind == YHostMessages::Message::Kind::PerformEdit) told.push_back(value);
        });
        return told;
    }
    // The user turns to 0.75, and a tenth of a second later the host has a wish.
    void BothTurn() {
        UserTurns(0.75);
        Deliver();
        AddMilliseconds(100);
        instance.HearValue(0, 0.25);
        ASSERT_EQ(Value(), 0.75);
    }
    double Value() const { return plugin.GetParameter(0); }

    YPluginInstance instance{[]() -> std::unique_ptr<YAudioPlugin> { return std::make_unique<TestPlugin>(); }};
    TestPlugin& plugin = static_cast<TestPlugin&>(instance.Plugin());
};

TEST_F(HeardByPluginInstance, TheHostsValueWaitsWhileAButtonIsHeld) {
    auto editor = MakeMockEditor();
    static std::atomic<bool> held;  // ticks still ask when the test is over
    static std::atomic<int> asked;
    held = true;
    ON_CALL(*editor, HoldsMouse).WillByDefault([] {
        ++asked;
        return held.load();
    });
    plugin.SetEditorHost(std::move(editor));
    instance.BuildEditor();
    BothTurn();
    AddMilliseconds(3000);
    const int before = asked;
    EXPECT_TRUE(Eventually([&] { return asked > before + 2; }));
    EXPECT_EQ(Value(), 0.75);
    held = false;
    EXPECT_TRUE(Eventually([&] { return Value() == 0.25; }));
}

TEST_F(HeardByPluginInstance, AnExportWaitsForNothing) {
    BothTurn();
    instance.SetOffline(false);
    EXPECT_EQ(Value(), 0.75);
    instance.SetOffline(true);
    EXPECT_EQ(Value(), 0.25);
    instance.HearValue(0, 0.5);
    EXPECT_EQ(Value(), 0.5);
}

// Some hosts repeat all that they know, also then.
TEST_F(HeardByPluginInstance, AfterAnExportTheHostHearsWhatWasDrivenMeanwhile) {
    instance.SetOffline(true);
    plugin.DriveParameter(1, 0.75);
    instance.HearValue(1, 0.5);
    instance.SetOffline(false);
    instance.SendChangedValues();
    EXPECT_EQ(Deliver(), std::vector{0.75});
}

// It might write into its automation what the song has long passed.
TEST_F(HeardByPluginInstance, OfAMIDIKnobTheHostHearsNothingDuringAnExport) {
    constexpr auto kSomeTicks = std::chrono::milliseconds(100);
    instance.SetOffline(true);
    plugin.DriveParameter(0, 0.25);
    plugin.NoteMIDIMove();
    std::this_thread::sleep_for(kSomeTicks);
    AddMilliseconds(600);
    std::this_thread::sleep_for(kSomeTicks);
    EXPECT_EQ(Deliver(), std::vector<double>());
    instance.SetOffline(false);
    EXPECT_TRUE(Eventually([&] { return Deliver() == std::vector{0.25}; }));
}

// Else the project would count as changed once the editor closes.
TEST_F(HeardByPluginInstance, WhatTheHostHasHeardIsNoNewsLater) {
    plugin.DriveParameter(0, 0.25);
    instance.SendChangedValues();
    EXPECT_EQ(Deliver(), std::vector{0.25});
    EXPECT_FALSE(instance.messages.TakeNews());
}

TEST_F(HeardByPluginInstance, ASavedStateHasTheHostsLastWord) {
    BothTurn();
    std::vector<uint8_t> state;
    ASSERT_TRUE(instance.StoreToChunk(state));
    TestPlugin reopened;
    ASSERT_TRUE(reopened.LoadFromChunk(state.data(), state.size()));
    EXPECT_EQ(reopened.GetParameter(0), 0.25);
}

TEST_F(HeardByPluginInstance, WhatMayBeOlderIsAnsweredWithTheUsersValue) {
    UserTurns(0.75);
    Deliver();
    instance.HearValue(0, 0.25);
    AddMilliseconds(600);
    EXPECT_TRUE(Eventually([&] { return Deliver() == std::vector{0.75}; }));
    EXPECT_EQ(Value(), 0.75);
}

TEST_F(HeardByPluginInstance, TheBypassSwitchWaitsLikeAnyParameter) {
    plugin.SetBypass(true);
    instance.SendSwitched(YHostMessages::kBypass);
    Deliver();
    AddMilliseconds(100);
    instance.HearValue(YHostMessages::kBypass, 0);
    EXPECT_TRUE(plugin.IsBypassed());
    AddMilliseconds(500);
    EXPECT_TRUE(Eventually([&] { return !plugin.IsBypassed(); }));
}

TEST_F(HeardByPluginInstance, AFlatLaneWinsOnlyOverWhatDrivesItsParameter) {
    using Repetition = YPluginInstance::Repetition;
    for (const Repetition repetition : {Repetition::Lanes, Repetition::All}) {
        instance.ExpectRepetition(repetition);
        instance.HearValue(0, 0.25);
        plugin.DriveParameter(0, 0.75);
        instance.HearValue(0, 0.25);
        EXPECT_EQ(Value(), repetition == Repetition::Lanes ? 0.25 : 0.75);
        instance.HearValue(0, 0.5);
    }
    instance.ExpectRepetition(Repetition::Lanes);
    instance.HearValue(0, 0.25);
    plugin.SetParameter(0, 0.8, false);  // by a preset, of which the host has yet to hear
    instance.HearValue(0, 0.25);
    EXPECT_EQ(Value(), 0.8);

    plugin.DriveParameter(0, 0.5);
    instance.messages.Set(0);
    Deliver();
    plugin.DriveParameter(0, 0.6);
    instance.HearValue(0, 0.5);  // no lane's: the host hands it back
    EXPECT_EQ(Value(), 0.6);

    UserTurns(0.75);
    Deliver();
    plugin.DriveParameter(0, 0.5);
    instance.HearValue(0, 0.25);
    EXPECT_EQ(Value(), 0.5);
}

TEST_F(HeardByPluginInstance, AStepOfALaneRightAfterAPresetCountsAtOnce) {
    UserTurns(0.75);
    Deliver();
    plugin.SetParameter(0, 0.5, false);
    instance.SendAllValues();
    Deliver();
    instance.HearValue(0, 0.25);
    EXPECT_EQ(Value(), 0.25);
}

TEST_F(HeardByPluginInstance, WhatTheHostRepeatsWhileItIsToldUndoesNoPreset) {
    instance.HearValue(0, 0.25);
    plugin.SetParameter(0, 0.5, false);
    instance.SendAllValues();
    instance.Deliver([&](YHostMessages::Message::Kind kind, uint32_t id, double) {
        if (kind == YHostMessages::Message::Kind::PerformEdit && id == 0) instance.HearValue(0, 0.25);
    });
    EXPECT_EQ(Value(), 0.5);
}

// On the audio thread, while the host's user interface is still busy with it
TEST_F(HeardByPluginInstance, WhatTheHostHandsBackWhileItIsToldItUndoesNoNewerPreset) {
    const auto choose_preset = [this](double value) {
        plugin.SetParameter(0, value, false);
        instance.SendAllValues();
    };
    choose_preset(0.75);
    instance.Deliver([&](YHostMessages::Message::Kind kind, uint32_t id, double value) {
        if (kind != YHostMessages::Message::Kind::PerformEdit || id != 0) return;
        choose_preset(0.5);
        instance.HearValue(0, value);
    });
    EXPECT_EQ(Value(), 0.5);
}

TEST_F(HeardByPluginInstance, TheHostHearsTheNewestValueLastAlsoWhenAnotherThreadComesBy) {
    double heard = 0;
    const auto deliver = [&](const std::function<void()>& meanwhile) {
        instance.Deliver([&](YHostMessages::Message::Kind kind, uint32_t, double value) {
            if (kind != YHostMessages::Message::Kind::PerformEdit) return;
            meanwhile();
            heard = value;
        });
    };
    UserTurns(0.25);
    deliver([&] {
        UserTurns(0.5);
        std::async(std::launch::async, [&] { deliver([] {}); }).get();
    });
    deliver([] {});
    EXPECT_EQ(heard, 0.5);
}

TEST_F(HeardByPluginInstance, AGestureLastsWhileAButtonIsHeld) {
    auto editor = MakeMockEditor();
    ON_CALL(*editor, HoldsMouse).WillByDefault(testing::Return(true));
    plugin.SetEditorHost(std::move(editor));
    instance.BuildEditor();
    UserTurns(0.75);
    Deliver();
    AddMilliseconds(1500);
    instance.Deliver([](YHostMessages::Message::Kind kind, uint32_t, double) {
        EXPECT_NE(kind, YHostMessages::Message::Kind::EndEdit);
    });
}

// What was turned before it has nothing to do with the project that it brings.
TEST_F(HeardByPluginInstance, ALoadEndsAllThatTheUserHadBegun) {
    std::vector<uint8_t> project;
    ASSERT_TRUE(instance.StoreToChunk(project));
    UserTurns(0.75);
    plugin.SetBypass(true);
    instance.SendSwitched(YHostMessages::kBypass);
    Deliver();
    ASSERT_TRUE(instance.LoadFromChunk(project));
    plugin.DriveParameter(1, 0.75);
    instance.HearValue(YHostMessages::kBypass, 0);
    EXPECT_FALSE(plugin.IsBypassed());
    AddMilliseconds(600);
    std::this_thread::sleep_for(std::chrono::milliseconds(100));  // some ticks
    EXPECT_EQ(Deliver(), std::vector<double>());
}

TEST_F(HeardByPluginInstance, AValueOutOfRangeCountsAsTheNearest) {
    BothTurn();
    instance.HearValue(0, INFINITY);
    AddMilliseconds(500);
    EXPECT_TRUE(Eventually([&] { return Value() == 1; }));
    YGuiThread::Call([] {});  // which is at rest again
}

// A host may fork. The child has none of our threads at first.
TEST_F(HeardByPluginInstance, AnInheritedInstanceTicksInAForkedWorker) {
    if (!kForksWithThreads) GTEST_SKIP();
    BothTurn();
    EXPECT_TRUE(HoldsInForkedChild([&] {
        instance.InitProcessing();
        AddMilliseconds(600);
        return Eventually([&] { return Value() == 0.25; });
    }));
}

TEST_F(HeardByPluginInstance, AForkedWorkerExportsThoughItsParentHasAnOpenDialog) {
    if (!kForksWithThreads) GTEST_SKIP();
    plugin.SetEditorHost(MakeMockEditor());
    instance.BuildEditor();
    static std::atomic<bool> closed;  // the dialog still asks when the test is over
    closed = false;
    std::promise<void> open;
    YGuiThread::Post([] { YGuiThread::RunUntil([] { return closed.load(); }); });
    YGuiThread::Post([&] { open.set_value(); });
    open.get_future().wait();
    BothTurn();
    EXPECT_TRUE(HoldsInForkedChild([&] {
        instance.SetOffline(true);
        return Value() == 0.25;
    }));
    closed = true;
}

}  // namespace
