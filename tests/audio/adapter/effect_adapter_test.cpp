#include "audio/adapter/effect_adapter.h"

#include <gmock/gmock.h>

#include <cmath>
#include <thread>

using testing::ElementsAre;
using testing::Pair;

// What effects ask of their plug-in, and users of both.

namespace {

// Uses what the protocol offers beyond processing.
class DemandingEffect : public YAudioEffectPlugin {
public:
    DemandingEffect() {
        gain.SetFloat("Gain", "gain", "", -24, 24, 0);
        gain.flags |= kYParameterOutputGain;
        extra_group.SetGroup("Extra", "");
        extra.SetInt("Depth", "depth", "", 0, 10);
        extra.flags |= kYParameterInterpolated;
        info_.descriptions = &gain;
        info_.description_count = 1;
        info_.longest_block = 100;
    }
    int32_t Prepare(int32_t, double) override { return 0; }
    void ProcessBlock(const YTimingRecord*, float** inputs, float** outputs, int32_t count) override {
        blocks.push_back(count);
        for (int32_t c = 0; c < 2; ++c) {
            std::copy_n(inputs[c], count, outputs[c]);
            info_.gain_report(c, {inputs[c], static_cast<size_t>(count)});
            info_.level_report(c, {inputs[c], 1});
        }
    }
    void ParameterChanged(int32_t index) override { changed = index; }
    void StoreSettings(const YStoreContext& context) override {
        if (context.item->HasAttribute("damaged")) throw YException("Damaged.");
    }
    using YAudioEffectPlugin::Request;

    YParameterInfo gain, extra_group, extra;
    std::vector<int32_t> blocks;
    int32_t changed = -1;
};

class Host : public YAudioPluginAdapter {
public:
    void SendAutomation(int32_t, double) override {}
    void SendAllAutomation() override { calls += "all "; }
    void ReportValuesChanged() override { calls += "command "; }
    void SendBypassAutomation(bool on) override { calls += on ? "bypass " : "active "; }
    void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return false; }

    std::string calls;
};

class Plugin : public YAudioEffectPluginToAudioPluginAdapter {
public:
    Plugin() : YAudioEffectPluginToAudioPluginAdapter(YCallEffect<DemandingEffect>, "Demanding", "Demanding") {
        SetHostAdapter(&host);
        InitProcessing();
    }
    ~Plugin() override { StopEvents(); }
    DemandingEffect& Demanding() { return static_cast<DemandingEffect&>(Effect()); }
    float Play(int32_t count) {  // answers the lowest sample that comes out; all should be 0.5
        std::vector<float> left(static_cast<size_t>(count), 0.5f), right = left;
        float* channels[kYMaxChannels] = {left.data(), right.data()};
        ProcessBlock(channels, channels, count, true);
        return std::ranges::min(left);
    }

    Host host;
    std::vector<std::pair<int32_t, size_t>> gains, levels;  // channel, samples

private:
    void ReportGain(int32_t channel, std::span<const float> samples) override {
        gains.emplace_back(channel, samples.size());
    }
    void ReportLevel(int32_t channel, std::span<const float> samples) override {
        levels.emplace_back(channel, samples.size());
    }
};

TEST(EffectAdapter, ParametersComeAndGoWithoutTheHostsNotice) {
    Plugin plugin;
    DemandingEffect& effect = plugin.Demanding();
    effect.Info().dynamic_descriptions = {&effect.extra_group, &effect.extra};
    effect.Request(YRequest::CreateDynamicParameters);
    EXPECT_EQ(plugin.GetParameterCount(), 1);
    EXPECT_EQ(plugin.GetParameterID(1).UTF8(), "Extra - Depth");
    plugin.SetParameter(1, 0.7, false);
    EXPECT_EQ(effect.extra.value, 7);
    EXPECT_EQ(effect.changed, 2);

    effect.Request(YRequest::ReleaseDynamicParameters);
    EXPECT_TRUE(plugin.GetParameterName(1).IsEmpty());
    EXPECT_EQ(plugin.GetParameterName(0).UTF8(), "Gain");
}

TEST(EffectAdapter, ParametersAreNamedAfterTheGroupsAroundThem) {
    YParameterInfo list[7];
    list[0].SetGroup("Outer", "");
    list[1].SetGroup("Inner", "");
    list[1].flags &= ~kYParameterTopGroup;
    list[2].SetBool("First", "", "");
    list[3].SetGroup("Next", "");
    list[3].flags &= ~kYParameterTopGroup;
    list[4].SetBool("Second", "", "");
    list[5].flags = kYParameterEndsGroup;  // though it is no parameter
    list[6].SetBool("Third", "", "");

    Plugin plugin;
    for (YParameterInfo& info : list) plugin.Demanding().Info().dynamic_descriptions.push_back(&info);
    plugin.Demanding().Request(YRequest::CreateDynamicParameters);
    EXPECT_EQ(plugin.GetParameterID(1).UTF8(), "Outer - Inner - First");
    EXPECT_EQ(plugin.GetParameterID(2).UTF8(), "Outer - Next - Second");
    EXPECT_EQ(plugin.GetParameterID(3).UTF8(), "Third");
    plugin.Demanding().Request(YRequest::ReleaseDynamicParameters);
}

TEST(EffectAdapter, ParametersMayChangeWhileTheSoundRuns) {
    Plugin plugin;
    plugin.SetOffline(true);  // else a block that comes at a bad moment is silent
    DemandingEffect& effect = plugin.Demanding();
    std::atomic<int> blocks = 0;
    std::atomic<bool> done = false;
    std::thread audio([&] {
        for (; !done; ++blocks) EXPECT_EQ(plugin.Play(64), 0.5f);
    });
    const auto play_on = [&] {
        for (const int until = blocks + 2; blocks < until;) std::this_thread::yield();
    };
    for (int i = 0; i < 300; ++i) {
        YParameterInfo depth;
        depth.SetFloat("Depth", "", "", 0, 1, 0);
        depth.flags |= kYParameterInterpolated;
        effect.Info().dynamic_descriptions = {&depth};
        effect.Request(YRequest::CreateDynamicParameters);
        play_on();
        plugin.SetParameter(1, 1, false);
        play_on();
        EXPECT_EQ(depth.value, 1);
        effect.Request(YRequest::ReleaseDynamicParameters);
    }
    done = true;
    audio.join();
}

TEST(EffectAdapter, GivesTheEffectNoLongerBlocksThanItTakes) {
    Plugin plugin;
    DemandingEffect& effect = plugin.Demanding();
    plugin.Play(256);
    EXPECT_THAT(effect.blocks, ElementsAre(100, 100, 56));
    effect.blocks.clear();
    effect.Info().longest_block = 1000;
    effect.Request(YRequest::LongestBlock);
    plugin.Play(256);
    EXPECT_THAT(effect.blocks, ElementsAre(256));
}

TEST(EffectAdapter, HandsOutWhatTheEffectMeasures) {
    Plugin plugin;
    plugin.Play(64);
    EXPECT_THAT(plugin.gains, ElementsAre(Pair(0, 64), Pair(1, 64)));
    EXPECT_THAT(plugin.levels, ElementsAre(Pair(0, 1), Pair(1, 1)));
}

TEST(EffectAdapter, TellsTheHostWhatItsUserHasChanged) {
    Plugin plugin;
    plugin.SwitchBypass(true);
    EXPECT_TRUE(plugin.IsBypassed());
    plugin.SwitchBypass(false);
    plugin.Randomizer().GenerateRandomSettings(1);
    EXPECT_NE(plugin.GetParameter(0), 0.5);
    EXPECT_EQ(plugin.host.calls, "bypass active all ");
}

TEST(EffectAdapter, PresetsLeaveTheInstanceAsItIs) {
    Plugin plugin;
    YXMLItem preset("preset"), damaged("preset");
    plugin.SetParameter(0, 0.25, false);
    plugin.StorePreset(preset);
    plugin.SetParameter(0, 1, false);
    plugin.SetBypass(true);
    damaged.SetAttribute("damaged", "1");
    EXPECT_FALSE(plugin.LoadPreset(damaged));
    EXPECT_EQ(plugin.GetParameter(0), 1);
    EXPECT_EQ(plugin.host.calls, "");
    EXPECT_TRUE(plugin.LoadPreset(preset));
    EXPECT_EQ(plugin.GetParameter(0), 0.25);
    EXPECT_TRUE(plugin.IsBypassed());
    EXPECT_EQ(plugin.host.calls, "all ");
}

TEST(EffectAdapter, SetsTheOutputGainWithinItsRange) {
    Plugin plugin;
    DemandingEffect& effect = plugin.Demanding();
    EXPECT_TRUE(plugin.SetOutputGain(2));
    EXPECT_EQ(plugin.host.calls, "command ") << "Nobody has turned it: Undo must not take both back.";
    EXPECT_NEAR(effect.gain.value, 6.0206, 1e-4);
    EXPECT_EQ(effect.changed, 0);
    EXPECT_TRUE(plugin.SetOutputGain(1000));
    EXPECT_EQ(effect.gain.value, 24);
    EXPECT_TRUE(plugin.SetOutputGain(NAN));  // rather silent than loud
    EXPECT_EQ(effect.gain.value, -24);
    effect.gain.flags &= ~kYParameterOutputGain;
    EXPECT_FALSE(plugin.SetOutputGain(2));
    EXPECT_EQ(effect.gain.value, -24);
}

}  // namespace
