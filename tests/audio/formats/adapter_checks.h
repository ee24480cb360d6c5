#pragma once

#include <gmock/gmock.h>

#include <future>
#include <set>

#include "base/core/threads/gui_thread.h"
#include "base/core/threads/thread.h"
#include "support/eventually.h"
#include "support/host/host.h"
#include "support/plugins/test_plugin.h"
#include "support/test_clock.h"

// What every format's adapter has to do in the same way.

// A host that exports faster than real time finds the settings locked, as when the user changes them meanwhile. Some
// hosts don't say that they export.
inline void ExpectNoHoleInAnExport(Host& host, TestPlugin& plugin) {
    host.Start(48000, 64);
    for (const bool host_says_so : {true, false}) {
        host.offline = host_says_so;
        host.Render({std::vector<float>(10 * 48000)});
        std::future<Audio> exported;
        {
            const YAudioPlugin::ConfigurationGuard loading(plugin);
            exported = std::async(std::launch::async, [&] { return host.Render({std::vector<float>(64, 0.5f)}); });
            EXPECT_EQ(exported.wait_for(std::chrono::milliseconds(100)), std::future_status::timeout);
        }
        EXPECT_THAT(exported.get()[0], testing::Each(0.5f)) << host_says_so;
    }
}

inline void ExpectSilenceWhenABlockFails(Host& host, TestPlugin& plugin) {
    host.Start(48000, 64);
    plugin.broken = true;
    float in[] = {0.25f}, left[] = {9}, right[] = {9};
    float* inputs[] = {in, in};
    float* outputs[] = {left, right};
    host.Process(inputs, outputs, 1);
    EXPECT_EQ(left[0], 0);
    EXPECT_EQ(right[0], 0);
}

inline void ExpectForeignStatesAreRefused(Host& host) {
    host.SetParameter(0, 0.75);
    const std::vector<uint8_t> state = host.Save();
    for (size_t size = 0; size < state.size(); ++size) EXPECT_FALSE(host.Load({state.data(), size})) << size;
    EXPECT_EQ(host.GetParameter(0), 0.75);
    host.SetParameter(0, 0.5);
    EXPECT_TRUE(host.Load(state));
    EXPECT_EQ(host.GetParameter(0), 0.75);
}

// Many hosts believe nothing else, and write their own values over the state that they load.
inline void ExpectTheHostHearsWhatACommandHasChanged(Host& host, TestPlugin& plugin) {
    const auto change = [&](int index, double value) {
        plugin.SetParameter(index, value, false);
        plugin.ReportValuesChanged();
        return std::exchange(host.automation, {});
    };
    using testing::ElementsAre, testing::Pair;
    EXPECT_THAT(change(0, 0.25), ElementsAre(Pair(0, 0.25)));
    EXPECT_THAT(change(0, 0.25), ElementsAre());
    host.SetParameter(0, 0.75);
    EXPECT_THAT(change(1, 0.125), ElementsAre(Pair(1, 0.125)));
    const std::vector<uint8_t> project = host.Save();
    host.SetParameter(0, 1);
    ASSERT_TRUE(host.Load(project));
    EXPECT_THAT(change(1, 0.125), ElementsAre());
}

// Some hosts write them over each state that they load. A multiparameter that seems to move drives others again.
inline void ExpectNoPrecisionIsLostToRoundedCopies(Host& host, TestPlugin& plugin) {
    constexpr double kPrecise = 0.123456789;
    plugin.SetParameter(0, kPrecise, false);
    host.SetParameter(0, 0.123457);
    EXPECT_EQ(plugin.GetParameter(0), kPrecise);
    host.SetParameter(0, 0.12346);
    EXPECT_NEAR(plugin.GetParameter(0), 0.12346, 1e-8);
    double slow = 0.5;
    while (slow < 0.50001) host.SetParameter(0, slow += 3e-7);
    EXPECT_NEAR(plugin.GetParameter(0), slow, 1e-6);
}

// As a multiparameter does for a while.
inline void ExpectTheHostHearsOnceWhatTheUsersMoveHasDriven(Host& host, TestPlugin& plugin, bool by_command) {
    using testing::ElementsAre, testing::Pair;
    host.OpenEditor(0);  // from now on this thread hears what others tell
    plugin.SetParameter(0, 0.25, false);
    if (by_command) {
        plugin.ReportValuesChanged();
    } else {
        plugin.SendAutomationToHost(0, 0.25);
    }
    for (const double driven : {0.6, 0.7, 0.8}) plugin.DriveParameter(1, driven);
    EXPECT_THAT(host.automation, ElementsAre(Pair(0, 0.25)));
    EXPECT_TRUE(Eventually([&] {
        host.Idle();
        host.GetParameter(0);
        return host.automation.size() > 1;
    }));
    EXPECT_THAT(host.automation, ElementsAre(Pair(0, 0.25), Pair(1, testing::DoubleNear(0.8, 1e-6))));
}

// The host may hear of several commands at once, and have a wish of its own right after that.
inline void ExpectTheLastChangeCounts(Host& host, TestPlugin& plugin) {
    const auto play = [&] { host.Render({std::vector<float>(64)}); };
    host.Start(48000, 64);
    play();
    const double initial = plugin.GetParameter(0);
    const auto change = [&](double value) {
        plugin.SetParameter(0, value, false);
        plugin.ReportValuesChanged();
    };
    const auto value_once_heard = [&] {
        host.Idle();
        host.GetParameter(0);
        return plugin.GetParameter(0);
    };
    YGuiThread::Call([&] {
        change(0.25);
        change(initial);  // undone
    });
    EXPECT_EQ(value_once_heard(), initial);
    YGuiThread::Call([&] {
        change(0.25);
        plugin.SetParameter(0, 0.75, false);  // by a preset
        plugin.SendAllAutomationToHost();
    });
    EXPECT_EQ(value_once_heard(), 0.75);
    YGuiThread::Call([&] { change(0.5); });
    EXPECT_EQ(value_once_heard(), 0.5);
    AddMilliseconds(100);
    host.SetParameter(0, 0.25);
    play();
    EXPECT_EQ(value_once_heard(), 0.5);
    AddMilliseconds(500);
    EXPECT_TRUE(Eventually([&] { return value_once_heard() == 0.25; }));
}

// Qtractor keeps each edit as a step that can be undone. But it takes a further one of the same parameter for a part of
// the last step, even when it has saved meanwhile: then it wouldn't ask to save again.
inline void ExpectQtractorHearsOfEachChangeAndOfLittleElse(Host& host, TestPlugin& plugin) {
    using testing::ElementsAre;
    int first_edited = -1;
    const auto edited = [&] {
        std::set<int> parameters;
        if (!host.automation.empty()) first_edited = host.automation[0].first;
        for (const auto& [index, value] : std::exchange(host.automation, {})) parameters.insert(index);
        return parameters;
    };
    const auto turn = [&](int index, double value) {
        plugin.SetParameter(index, value, false);
        plugin.SendAutomationToHost(index, value);
        return edited();
    };
    const auto choose_preset = [&](double value) {
        plugin.SetParameter(0, value, false);
        plugin.SendAllAutomationToHost();
        return edited();
    };
    for (const int index : {0, 1}) {
        turn(index, 0.25);
        host.Save();
        EXPECT_THAT(edited(), ElementsAre());
        EXPECT_THAT(turn(index, 0.75), ElementsAre(0, 1));
        EXPECT_THAT(turn(index, 0.25), ElementsAre(index));
    }
    EXPECT_THAT(choose_preset(0.25), ElementsAre(1));  // it may differ in what is no parameter
    EXPECT_THAT(choose_preset(0.5), ElementsAre(0));
    turn(0, 0.75);
    choose_preset(0.25);
    EXPECT_EQ(first_edited, 1) << "Undo would pass over what the user has turned.";
    host.Save();
    EXPECT_THAT(choose_preset(0.25), ElementsAre(0, 1));
}

// It goes back to the value from before the last step.
inline void ExpectUndoInQtractorLosesNoValue(Host& host, TestPlugin& plugin) {
    int last_edited = -1, steps = 0;
    std::map<int, double> values, undone;
    const auto read_edits = [&] {
        for (const auto& [index, value] : std::exchange(host.automation, {})) {
            if (index != std::exchange(last_edited, index)) {
                ++steps;
                undone[index] = values[index];
            }
            values[index] = value;
        }
    };
    enum Way { Turn, Command, Preset };
    const auto set = [&](Way way, double value) {
        plugin.SetParameter(0, value, false);
        switch (way) {
            case Turn: plugin.SendAutomationToHost(0, value); break;
            case Command: plugin.ReportValuesChanged(); break;
            case Preset: plugin.SendAllAutomationToHost(); break;
        }
    };
    for (const Way first : {Turn, Command, Preset}) {
        for (const Way second : {Turn, Command, Preset}) {
            if (first == Turn && second == Turn) continue;  // a drag
            set(first, 0.25);
            read_edits();
            set(second, 0.5);
            read_edits();
            EXPECT_EQ(undone[0], 0.25) << first << " and " << second;
        }
    }
    steps = 0;
    for (int pixel = 1; pixel <= 30; ++pixel) {
        YGuiThread::Call([&] {
            set(Turn, pixel / 32.0);
            plugin.ReportValuesChanged();  // as a control does that also changes what is no parameter
        });
        host.Idle();
        host.GetParameter(0);
        read_edits();
    }
    EXPECT_LE(steps, 2);
}

// Half a second may be half a minute of the song there.
inline void ExpectAnExportWaitsForNoValue(Host& host, TestPlugin& plugin) {
    host.Start(48000, 64);
    const auto play = [&] { host.Render({std::vector<float>(64)}); };
    plugin.SetParameter(0, 0.75, false);
    plugin.SendAutomationToHost(0, 0.75);
    play();
    AddMilliseconds(100);
    host.SetParameter(0, 0.25);
    play();
    EXPECT_EQ(plugin.GetParameter(0), 0.75);
    host.offline = true;
    play();
    EXPECT_EQ(plugin.GetParameter(0), 0.25);
}

// Hosts refuse what comes on a thread that they don't know.
inline void ExpectNoWorkerOfOursCallsTheHost(Host& host, TestPlugin& plugin) {
    host.OpenEditor(0);
    bool called = false;
    YThread worker;
    worker.OnRun.AddHandler(plugin, [&] {
        plugin.SetParameter(0, 0.25, false);
        plugin.SendAutomationToHost(0, 0.25);
        called = host.Known(0) == 0.25;
    });
    worker.Start();
    worker.Wait();
    EXPECT_FALSE(called);
    EXPECT_TRUE(Eventually([&] {
        host.Idle();
        host.GetParameter(0);
        return host.Known(0) == 0.25;
    }));
}
