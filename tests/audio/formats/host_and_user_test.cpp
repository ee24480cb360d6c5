#include <gtest/gtest.h>

#include <random>
#include <thread>

#include "audio/formats/vst2/adapter.h"
#include "audio/formats/vst3/factory.h"
#include "base/core/threads/gui_thread.h"
#include "base/platform/clock.h"
#include "support/host/aax_host.h"
#include "support/host/vst2_host.h"
#include "support/host/vst3_host.h"
#include "support/plugins/test_plugin.h"

// The user and the host turn the same parameters, and the host hands back late what it is told.

namespace {

// Repeating: the host says all that it believes with every block.
enum class Format { VST2, VST3, VST3Repeating, AAX };

TestPlugin* newest = nullptr;

std::unique_ptr<YAudioPlugin> Make() {
    auto plugin = std::make_unique<TestPlugin>();
    newest = plugin.get();
    return plugin;
}

std::unique_ptr<Host> MakeHost(Format format) {
    static Vst3::PluginFactory factory("Test plug-in", 0, Make);
    const auto enter = [](Vst2::audioMasterCallback host) { return Vst2::CreateVST2Instance(host, Make, 0); };
    switch (format) {
        case Format::VST2: return std::make_unique<VST2Host>(enter);
        case Format::VST3: return std::make_unique<VST3Host>(factory);
        case Format::VST3Repeating: {
            auto host = std::make_unique<VST3Host>(factory);
            host->TakeUp({.repeats = true});
            return host;
        }
        default: return std::make_unique<AAXHost>(2, 2, Make);
    }
}

constexpr int kGain = 0, kSwitch = 1;  // the test plug-in's parameters; the second one gets only 0 and 1 here

class HostAndUser : public testing::TestWithParam<Format> {
protected:
    HostAndUser() { host->Start(48000, 2048); }

    void UserSets(int index, double value) {
        YGuiThread::Call([&] {
            plugin.SetParameter(index, value, false);
            plugin.SendAutomationToHost(index, value);
        });
    }
    void HostListens() {
        host->Idle();
        host->GetParameter(kGain);  // the moment for VST 3, which has no idle call without an editor
    }
    float Play(int block = 64) {
        const std::vector<float> ones(block, 1);
        return host->Render({ones, ones}, {block})[0].back();
    }

    std::unique_ptr<Host> host = MakeHost(GetParam());
    TestPlugin& plugin = *newest;
};

INSTANTIATE_TEST_SUITE_P(
    , HostAndUser, testing::Values(Format::VST2, Format::VST3, Format::VST3Repeating, Format::AAX),
    [](const auto& info) {
        return std::string(std::array{"VST2", "VST3", "VST3Repeating", "AAX"}[static_cast<int>(info.param)]);
    });

// Each step of a drag starts from the value that the parameter has by then.
TEST_P(HostAndUser, NoStepOfADragIsUndone) {
    constexpr int64_t kMaxStep = 100;  // ms, so that each value comes back in the half second in which it is recognised
    plugin.SetParameter(kGain, 0, false);
    for (int step = 1; step <= 100; ++step) {
        const int64_t start = YSystemClock::Milliseconds();
        UserSets(kGain, plugin.GetParameter(kGain) + 0.01);
        if (step % 2 == 0) HostListens();
        if (step % 3 == 0) Play();
        if (YSystemClock::Milliseconds() - start > kMaxStep) GTEST_SKIP() << "The machine is too busy.";
    }
    EXPECT_NEAR(plugin.GetParameter(kGain), 1, 1e-9);
}

TEST_P(HostAndUser, AutomationArrivesWhileTheUserTurnsAnotherParameter) {
    host->callback_time = std::chrono::milliseconds(1);
    std::atomic<bool> done = false;
    std::thread user([&] {
        for (int i = 0; !done; ++i) {
            UserSets(kGain, i % 100 / 100.0);
            HostListens();
        }
    });
    int lost = 0;
    for (int step = 0; step < 300; ++step) {
        const double value = step % 10 / 10.0;
        host->SetParameter(kSwitch, value);
        Play();
        lost += std::abs(plugin.GetParameter(kSwitch) - value) > 1e-6;
        std::this_thread::sleep_for(std::chrono::microseconds(300));
    }
    done = true;
    user.join();
    EXPECT_EQ(lost, 0);
}

// It sends none while it randomises all of them.
TEST_P(HostAndUser, AutomationArrivesWhileThePluginItselfSendsNone) {
    const YAudioPlugin::AutomationSuppressor suppressor(plugin);
    host->SetParameter(kSwitch, 1);
    Play();
    EXPECT_EQ(plugin.GetParameter(kSwitch), 1);
}

// Under the thread sanitizer it shows whether they share what the host has set up.
TEST_P(HostAndUser, TheHostChangesTheRateWhileTheEditorPrepares) {
    std::thread editor([&] {
        for (int i = 0; i < 50; ++i) YGuiThread::Call([&] { plugin.InitProcessing(); });
    });
    for (int i = 0; i < 50; ++i) host->Start(i % 2 == 0 ? 44100 : 48000, 512);
    editor.join();
    EXPECT_EQ(Play(), 1);
}

// Until the host listens, it may have set the parameter itself.
TEST_P(HostAndUser, TheHostIsToldTheValueOfTheMomentWhenItListens) {
    UserSets(kGain, 0.25);
    host->SetParameter(kGain, 0.75);
    Play();
    HostListens();
    for (int block = 0; block < 3; ++block) Play();
    EXPECT_EQ(plugin.GetParameter(kGain), 0.75);
    EXPECT_EQ(host->Known(kGain), 0.75);
}

// Any mix, with an editor for whose sake the host listens often, or without one.
TEST_P(HostAndUser, AllAgreeOnTheLastValueThatAnybodySet) {
    constexpr int kSettled = 4;  // blocks after which a value has gone to the host and back
    struct Turned {
        double value;
        bool by_user = true, contested = false;  // both turn it at once: then nobody can say who was last
        int blocks_ago = kSettled;
    };
    for (const int block : {64, 256, 2048}) {
        for (uint32_t seed = 0; seed < 200; ++seed) {
            std::mt19937 random(seed);
            const auto chance = [&](int percent) { return static_cast<int>(random() % 100) < percent; };
            std::array<Turned, 2> turned = {{{plugin.GetParameter(kGain)}, {plugin.GetParameter(kSwitch)}}};
            const auto turn = [&](int index, double value, bool by_user) {
                Turned& last = turned[index];
                const bool settled = last.blocks_ago >= kSettled;
                if (index == kSwitch && !settled) return;             // nobody throws a switch faster
                if (!by_user && host->Known(index) == value) return;  // it has no cause to
                last = {value, by_user, !settled && (last.contested || last.by_user != by_user), 0};
                if (by_user) {
                    UserSets(index, value);
                } else {
                    host->SetParameter(index, value);
                }
            };
            const auto play = [&] {
                Play(block);
                for (Turned& each : turned) ++each.blocks_ago;
            };
            const int listening = chance(50) ? 50 : 2;
            bool runs = true;
            for (int step = 0; step < 60; ++step) {
                const int index = chance(70) ? kGain : kSwitch;
                if (chance(60)) {
                    const bool by_user = chance(60);  // drawn before the value, whatever the compiler
                    turn(index, index == kGain ? random() % 1000 / 1000.0 : random() % 2, by_user);
                }
                if (chance(listening)) HostListens();
                if (runs && chance(70)) play();
                if (chance(5)) {
                    if (runs) {
                        host->Stop();
                    } else {
                        host->Start(48000, block);
                    }
                    runs = !runs;
                }
            }
            if (!runs) host->Start(48000, block);
            for (int i = 0; i < kSettled; ++i) {
                HostListens();
                play();
            }

            TestPlugin saved;
            const std::vector<uint8_t> project = host->Save();
            ASSERT_TRUE(saved.LoadFromChunk(project.data(), project.size()));
            for (const int index : {kGain, kSwitch}) {
                const std::string when = "parameter " + std::to_string(index) + ", seed " + std::to_string(seed) +
                                         ", blocks of " + std::to_string(block);
                const double value = plugin.GetParameter(index);
                ASSERT_NEAR(value, turned[index].contested ? value : turned[index].value, 1e-6) << when;
                ASSERT_NEAR(host->GetParameter(index), value, 1e-6) << when;
                ASSERT_NEAR(host->Known(index).value_or(value), value, 1e-6) << when;
                ASSERT_NEAR(saved.GetParameter(index), value, 1e-6) << when;
            }
            ASSERT_NEAR(Play(block), plugin.GetParameter(kGain), 1e-6);
        }
    }
}

}  // namespace
