#include <numbers>
#include <random>
#include <set>
#include <thread>

#include "audio/modulation/probe_test.h"
#include "base/streams/memory_stream.h"
#include "support/allocations.h"

namespace {

class Modulators : public ProbeTest {
protected:
    // The first one, on, over the whole of "A".
    void LoadModulator(const std::string& attributes, const std::string& content = "") {
        ASSERT_TRUE(LoadProject("<LFOs><LFO0 Enabled='1' " + attributes +
                                "><Parameter ParameterName='A' Value='0' FullRange='4'/>" + content +
                                "</LFO0></LFOs>"));
    }
    // Something in every group.
    void FillEverything() {
        for (int32_t i = 0; i < 4; ++i) {
            Modulator(i).targets.AddTarget(0, i % 2);
            Modulator(i).SetOptions(
                {.Mode = static_cast<YLFOMode>(i + 1), .AutomationW = true, .AutoTuneEnable = true});
            Modulator(i).SetSideChainSettings(
                {.DynamicsPsychoAcousticPrefiltering = true, .ThreePhaseFiltering = true, .SideChainEqEnabled = true});
            Modulator(i).SetEnabled(true);
            Multi(i).targets.AddTarget(0, Index("LFO 1 - Shape - Smoothness") - i);
            YMultiParameterOptions options;
            options.Mode = static_cast<YMultiParameterMode>(i);
            Multi(i).SetOptions(options);
        }
        Modulator().Generator.CustomSample = std::make_shared<YPeriod>(YGetShapeTable(1));
        plugin.Probe().tone.ConvertToHarmonics(YGetShapeTable(12));
        YMIDIControl& midi = plugin.Modulation().MIDI();
        midi.AssignControllerToParameter("MultiParameter 1");
        midi.NoteControllersEnabled = true;
        midi.note_controllers[0].Enabled.value = 1;
        plugin.Modulation().PresetSteps()->Enabled = true;
        plugin.Modulation().Arp()->SetEnabled(true);
    }
};

TEST_F(Modulators, Have140ParametersEach) {
    int count = 0;
    for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) {
        count += plugin.GetParameterID(i).UTF8().starts_with("LFO 2 - ");
    }
    EXPECT_EQ(count, 140);
    EXPECT_EQ(Index("LFO 1 - Type") + 2, Index("LFO 1 - Phase"));
}

TEST_F(Modulators, GiveTheirTargetsBackWithoutAnEchoToTheHost) {
    Modulator().targets.AddTarget(0, kA);
    Set("A", 0.125);
    Set("LFO 1 - Enabled", 1);
    EXPECT_NE(Play(960).back(), 0.125);
    Set("LFO 1 - Enabled", 0);
    EXPECT_EQ(Play(960).back(), 0.125);
    Tick();
    EXPECT_THAT(automation, testing::IsEmpty());

    Modulator().SetEnabled(true);
    EXPECT_THAT(automation, testing::ElementsAre(std::pair(Index("LFO 1 - Enabled"), 1.0)));
    Play(960);
    plugin.Modulation().Modulators()->SetEnabled(false);
    EXPECT_EQ(Play(960).back(), 0.125);
}

TEST_F(Modulators, ThatAPresetSwitchesOffRestoreTheirTargetsIfTheyShall) {
    for (const bool restore : {false, true}) {
        LoadModulator("Frequency='0.001'");
        Set("A", 0.125);
        Modulator().targets.TakeBackups();
        Modulator().SetOptions({.RestoreWhenDisabled = restore});
        Play(480);
        Modulator().values.Info(YLFOValue::Enabled).value = 0;
        EXPECT_NEAR(Play(480).back(), restore ? 0.125 : 0.5, 1e-3);
    }
}

TEST_F(Modulators, StartTheirEnvelopeWithTheFirstNoteAndStopItWithTheLast) {
    LoadModulator("Mode='MIDI Envelope'", "<AudioEnvelope Threshold='MIDI' Project='0'/>");
    EXPECT_EQ(Play(4800).back(), 0);
    Send({0x90, 60, 100});
    EXPECT_NEAR(Play(4800).back(), 0.5, 1e-6);
    Send({0x90, 64, 100});
    Send({0x80, 60, 0});
    EXPECT_THAT(Play(4800), testing::Each(testing::FloatNear(0.5, 1e-6)));
    Send({0x80, 64, 0});
    EXPECT_EQ(Play(4800).back(), 0);
}

TEST_F(Modulators, GoBackToTheirPhaseWithANoteInRange) {
    LoadModulator("Frequency='0.001'", "<MIDIReset Enabled='1' Phase='0.25' MinNote='60'/>");
    Send({0x90, 59, 100});
    EXPECT_NEAR(Play(32).back(), 0.5, 1e-4);
    Send({0x90, 60, 100});
    EXPECT_NEAR(Play(32).back(), 1, 1e-4);
}

TEST_F(Modulators, GoBackToTheirPhaseOnlyWithTheNotesThatTheUserWants) {
    constexpr std::array<uint8_t, 3> kPress = {0x90, 60, 64}, kRelease = {0x80, 60, 0};
    const struct {
        std::string wanted;
        std::array<uint8_t, 3> message;
        bool alone, resets;
    } cases[] = {
        {"", kPress, true, true},
        {"", kRelease, true, false},
        {"MinNote='61'", kPress, true, false},
        {"MaxNote='59'", kPress, true, false},
        {"MinVelocity='0.6'", kPress, true, false},
        {"MaxVelocity='0.4'", kPress, true, false},
        {"Channel='1'", kPress, true, true},
        {"Channel='2'", kPress, true, false},
        {"NoteOn='0'", kPress, true, false},
        {"NoteOnOnlyFirst='1'", kPress, true, true},
        {"NoteOff='1'", kRelease, false, true},
        {"NoteOff='1' NoteOffOnlyLast='1'", kRelease, true, true},
    };
    for (const auto& c : cases) {
        LoadModulator("");
        Modulator().ResetSettings();  // back to phase 0
        if (!c.alone) Send({0x90, 40, 100});
        if (c.message == kRelease) Send(kPress);
        Play(32);
        LoadModulator("Frequency='0.001'", "<MIDIReset Enabled='1' Phase='0.25' " + c.wanted + "/>");
        Send(c.message);
        EXPECT_EQ(Play(32).back() > 0.9, c.resets) << c.wanted << (c.alone ? " alone" : " with another note");
        for (const uint8_t note : {40, 60}) Send({0x80, note, 0});
        Play(32);
    }
}

TEST_F(Modulators, MoveTheirTargetOtherwiseWithEachSettingOfTheirMode) {
    // Of a new instance, while a tone of 500 Hz plays that ends halfway.
    const auto movement = [&](const std::string& mode, const std::string& content) {
        LoadModulator("Frequency='1' Mode='" + mode + "'", content);
        std::vector<uint8_t> project;
        EXPECT_TRUE(plugin.StoreToChunk(project));
        ProbePlugin fresh;
        fresh.HostSetup().sample_rate = 48000;
        fresh.InitProcessing();
        EXPECT_TRUE(fresh.LoadFromChunk(project.data(), project.size()));
        std::vector<float> all;
        for (int block = 0; block < 50; ++block) {
            std::array<float, 960> samples = {};
            for (int i = 0; i < 960 && block < 25; ++i) samples[i] = 0.5f * std::sin(2 * M_PIf * 500 * i / 48000);
            std::array<float, 960> right = samples;
            float* channels[kYMaxChannels] = {samples.data(), right.data()};
            fresh.ProcessBlock(channels, channels, 960, true);
            all.insert(all.end(), samples.begin(), samples.end());
        }
        return all;
    };
    const struct {
        std::string mode, element, others;
        std::vector<std::string> settings;
    } cases[] = {
        {"Envelope",
         "Envelope",
         "Project='0' LevelMin='-60'",
         {"Attack='0.5'", "Release='0.5'", "Hold='0.2'", "RMSLength='0.1'", "LevelMin='-30'", "LevelMax='-3'",
          "BandPassMin='3'", "BandPassMax='2.5'", "LFOModulation='0.5'", "FollowerMode='Squared'", "Maximize='1'",
          "Project='1'"}},
        {"Envelope", "Envelope", "Project='1'", {"PhaseShift='0.5'", "IntervalSize='1'"}},
        {"Envelope", "Envelope", "Project='0' BandPassMin='3'", {"BandPassQ='3'"}},
        {"Envelope", "Envelope", "Project='0' Maximize='1' RMSLength='0'", {"Threshold='0.4'"}},
        {"MIDI Envelope",
         "AudioEnvelope",
         "Project='0' ThresholdOn='0.1' ThresholdOff='0.05'",
         {"ThresholdOn='0.9'", "ThresholdOff='0.001'", "RMSLength='0.1'", "LFOModulation='0.5'", "Threshold='MIDI'",
          "Project='1'"}},
        {"MIDI Envelope", "AudioEnvelope", "Project='1'", {"PhaseShift='0.5'", "IntervalSize='1'"}},
        {"Random",
         "Random",
         "Project='0'",
         {"Mode='Steps'", "LFOModulation='0.5'", "Speed='1'", "Smoothness='0.5'", "Project='1'"}},
        {"Random", "Random", "Project='1'", {"PhaseShift='0.5'", "IntervalSize='1'"}},
        {"Pitch",
         "Pitch",
         "",
         {"LFOModulation='0.5'", "MinFrequency='2'", "MaxFrequency='3'", "ShiftOctaves='1'", "ShiftSemitones='1'",
          "ShiftCents='50'", "AutoTuneEnable='1'", "MinFrequencyRec='3'", "MaxFrequencyRec='2'", "Threshold='0.9'"}},
        {"Pitch", "Pitch", "AutoTuneEnable='1'", {"AutoTuneSpeed='1'", "AutoTuneDepth='1'"}},
    };
    for (const auto& c : cases) {
        const auto with = [&](const std::string& setting) {
            // The later one of two equal names wouldn't count.
            const std::string name = setting.substr(0, setting.find('='));
            std::string others = c.others;
            if (const size_t at = others.find(name + "='"); !name.empty() && at != others.npos) {
                others.erase(at, others.find('\'', at + name.size() + 2) + 1 - at);
            }
            return movement(c.mode, "<" + c.element + " " + others + " " + setting + "/>");
        };
        const std::vector<float> usual = with("");
        EXPECT_EQ(with(""), usual);
        for (const std::string& setting : c.settings) {
            EXPECT_NE(with(setting), usual) << c.mode << ": " << setting << " does nothing";
        }
    }
    EXPECT_EQ(movement("Pitch", "<Pitch ShiftSemitones='12'/>"), movement("Pitch", "<Pitch ShiftOctaves='1'/>"));
    EXPECT_EQ(movement("Pitch", "<Pitch ShiftCents='100'/>"), movement("Pitch", "<Pitch ShiftSemitones='1'/>"));
}

TEST_F(Modulators, OpenTheirGateAtOneLevelAndCloseItAtAnother) {
    LoadModulator(
        "Mode='MIDI Envelope'",
        "<AudioEnvelope Threshold='Audio' ThresholdOn='0.25' ThresholdOff='0.0625' RMSLength='0' Project='0'/>");
    for (const auto& [heard, opened] : {std::pair{0.3f, false}, {0.6f, true}, {0.3f, true}, {0.1f, false}}) {
        level = heard;
        EXPECT_EQ(Play(9600).back() > 0.4, opened) << heard;
    }
}

TEST_F(Modulators, ScaleALevelInEachFollowerMode) {
    level = 0.1f;  // between the ends 0.01 and 1
    const std::pair<std::string, double> cases[] = {
        {"'Linear'", 0.09 / 0.99},
        {"'Squared'", std::sqrt(0.09 / 0.99)},
        {"'Logarithmic'", 0.5},
        {"'Direct'", 0.11 / 1.01},
        {"'Linear' Maximize='1' Threshold='0.015'", (std::sqrt(0.5) - 0.01) / 0.99},  // 1, shared by two channels
    };
    for (const auto& [mode, expected] : cases) {
        LoadModulator("Mode='Envelope'", "<Envelope Project='0' LevelMin='-40' FollowerMode=" + mode + "/>");
        EXPECT_NEAR(Play(24000).back(), expected, 1e-3) << mode;
    }
}

TEST_F(Modulators, MakeRandomStepsOfAsManyLevelsAsTheSmoothnessSays) {
    LoadModulator("Mode='Random'", "<Random Project='0' Mode='Steps' Smoothness='0.03' Speed='8'/>");
    const std::vector<float> a = Play(9600, 9600);
    EXPECT_THAT(std::set(a.begin(), a.end()), testing::ElementsAre(0, 0.5, 1));
}

TEST_F(Modulators, TakeAutomatedFollowerTimesInTheNextBlock) {
    LoadModulator("Mode='Envelope'", "<Envelope Project='0' RMSLength='0' Attack='0' Release='1' LevelMin='-120'/>");
    level = 0.5;
    EXPECT_NEAR(Play(480).back(), 0.5, 1e-4);
    level = 0;
    Set("LFO 1 - Follower - Release", 0);
    EXPECT_EQ(Play(480).back(), 0);
}

TEST_F(Modulators, FollowTheShapeOfTheirTarget) {
    LoadModulator("Frequency='0.001'");
    YEnvelope high;
    high.AddBoundaryPoints(0.75, 0.75);
    Modulator().targets.SetShape(0, high);
    EXPECT_NEAR(Play(480).back(), 0.5, 1e-3);
    Modulator().targets.Edit(0, [](auto& target) { target.ShapeEnabled = true; });
    EXPECT_NEAR(Play(480).back(), 0.75, 1e-3);
}

TEST_F(Modulators, SendWhatTheyRecordOnceATick) {
    LoadModulator("AutomationW='1' Frequency='1'");
    const float last = Play(4800).back();
    EXPECT_THAT(automation, testing::IsEmpty());
    Tick();
    EXPECT_THAT(automation,
                testing::ElementsAre(testing::Pair(Index("LFO 1 - Automated value"), testing::DoubleNear(last, 1e-6))));
}

TEST_F(Modulators, ReadMissingKeysAsOlderVersionsMeantThem) {
    YXMLItem fresh("LFO"), again("LFO");
    Modulator().StoreSettings(YStoreContext::Saving(fresh));
    Modulator().LoadPreset(*Loaded(Requoted("<LFO PhaseSyncGroup='5'><Envelope Enabled='1'/></LFO>")));
    const YLFOOptions options = Modulator().GetOptions();
    EXPECT_EQ(options.Mode, YLFOMode::Envelope);
    EXPECT_EQ(options.FollowerMode, YLFOFollowerMode::Linear);
    EXPECT_TRUE(options.FollowerProject && options.EnvelopeProject && options.RandomProject);
    EXPECT_EQ(options.PhaseSyncGroup, 0);
    EXPECT_EQ(Modulator().values[YLFOValue::PitchSpeed], 1);
    Modulator().StoreSettings(YStoreContext::Loading(fresh));
    Modulator().StoreSettings(YStoreContext::Saving(again));
    EXPECT_EQ(Brief(again), Brief(fresh));
}

TEST_F(Modulators, FindRandomTargetsOnlyInTheEffect) {
    for (int i = 0; i < 20; ++i) {
        Modulator().Randomize();
        EXPECT_THAT(Modulator().targets.Count(), testing::AllOf(testing::Ge(1), testing::Le(3)));
        for (const YLFOTarget& target : Modulator().targets.CopyTargets()) {
            EXPECT_THAT(target.ParameterName.UTF8(),
                        testing::Not(testing::ContainsRegex("LFO|Multi|MIDI|Preset|Shape")));
        }
    }
}

TEST_F(Modulators, AllocateNothingWhileEverythingMoves) {
    FillEverything();
    plugin.SetHostAdapter(nullptr);
    std::vector<int32_t> automated;
    for (const char* id : {"LFO 1 - Shape - Shape", "LFO 1 - Shape - Custom morph", "LFO 1 - Follower - Hold",
                           "LFO 1 - Follower - RMS length", "LFO 1 - Follower - Bandpass min",
                           "LFO 2 - Envelope - Attack", "LFO 4 - Pitch - Detection accuracy", "MultiParameter 2",
                           "MultiParameter 3", "MultiParameter 4", "Tone - Generator - Slope", "Curve - Point 2 X"}) {
        automated.push_back(Index(Text(id)));
    }
    std::array<float, 512> input, output;
    for (size_t i = 0; i < input.size(); ++i) input[i] = static_cast<float>(std::sin(static_cast<double>(i) / 9));
    float *inputs[kYMaxChannels] = {input.data(), input.data()},
          *outputs[kYMaxChannels] = {output.data(), output.data()};
    const int before = allocations;
    for (int block = 0; block < 20; ++block) {
        for (const int32_t index : automated) plugin.SetParameter(index, block % 5 / 4.0, false);
        for (int i = 0; i < 1000; ++i) {
            Send({static_cast<uint8_t>(0x80 + 0x10 * (i % 7)), static_cast<uint8_t>(i % 64),
                  static_cast<uint8_t>(i % 128)},
                 i / 2);
        }
        plugin.ProcessBlock(inputs, outputs, 512, true);
    }
    EXPECT_EQ(allocations - before, 0);
    EXPECT_EQ(plugin.Probe().pieces, 20 * 16);
}

TEST_F(Modulators, PlayWhileAnotherThreadEditsAndLoads) {
    FillEverything();
    plugin.SetHostAdapter(nullptr);
    std::vector<uint8_t> chunk;
    std::atomic<bool> done = false;
    std::thread audio([&] {
        for (uint8_t i = 0; !done; ++i) {
            Send({0xB0, 1, static_cast<uint8_t>(i % 128)}, i % 64);
            Send({0x90, 60, static_cast<uint8_t>(i % 2)});
            for (const float value : Play(64, 64)) ASSERT_TRUE(value >= 0 && value <= 1);
            std::this_thread::yield();
        }
    });
    for (int32_t i = 0; i < 8; ++i) {
        Multi().targets.StartLearn(i % 2);
        Move(kB, {0.1, 0.9});
        Multi().targets.FinishLearn();
        Multi().targets.RemoveTarget(Multi().targets.AddTarget(0, kA));
        Multi(3).ReverseBanks();
        Multi().GetValueText();
        plugin.Modulation().MoveMultiParameter(0, i % 4);
        Modulator().targets.SetShape(1, YLFOTarget().Shape);
        Modulator().Generator.AssignSettings(Modulator(1).Generator.CopySettings());
        plugin.Modulation().Arp()->Randomize();
        EXPECT_TRUE(plugin.StoreToChunk(chunk) && plugin.LoadFromChunk(chunk.data(), chunk.size()));
        plugin.UpdateEditor();
        Tick();
    }
    done = true;
    audio.join();
}

TEST_F(Modulators, AreSavedWhileTheyLearnAsIfTheyHadFinished) {
    Modulator().targets.StartLearn(false);
    Move(kA, {0.25, 0.75});
    const std::string meanwhile = Preset();
    plugin.Modulation().FinishLearn();
    EXPECT_FALSE(Modulator().targets.IsLearning());
    EXPECT_EQ(Preset(), meanwhile);
}

TEST_F(Modulators, StandAnyNumberInAProject) {
    FillEverything();
    std::vector<uint8_t> chunk;
    ASSERT_TRUE(plugin.StoreToChunk(chunk));
    YMemoryStream stream;
    stream.Attach(chunk.data(), static_cast<int32_t>(chunk.size()));
    YXMLItem settings;
    ASSERT_TRUE(settings.LoadFromStreamCompressed(stream));
    const std::string project = Brief(settings);
    int loaded = 0;
    const char* const numbers[] = {"-1",          "0",      "1e308", "-1e308", "nan", "2147483647",
                                   "-2147483648", "1e-320", "",      "33",     "1"};
    const char* wanted = std::getenv("HOSTILE_PROJECTS");  // for a long run, perhaps under the sanitizers
    level = 0.25;
    for (int round = 0; round < (wanted ? std::atoi(wanted) : 30); ++round) {
        std::mt19937 random(static_cast<unsigned>(round));
        std::string text = project;
        for (size_t at = 0; (at = text.find("=\"", at + 2)) != std::string::npos;) {
            if (random() % 8 == 0) {
                text.replace(at + 2, text.find('"', at + 2) - at - 2, numbers[random() % std::size(numbers)]);
            }
        }
        loaded += plugin.LoadFromChunk(reinterpret_cast<const uint8_t*>(text.data()), text.size());
        Send({0xB0, 1, 100}, 40);
        Send({0x90, 60, 100});
        for (const float value : Play(256)) ASSERT_TRUE(value >= 0 && value <= 1) << round;
        for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) {
            ASSERT_TRUE(plugin.GetParameter(i) >= 0 && plugin.GetParameter(i) <= 1)
                << round << plugin.GetParameterID(i).UTF8();
        }
    }
    EXPECT_GT(loaded, 0);
}

// The references are scipy's freqz of the cookbook's sections.
TEST(SideChainFilter, HasTheResponsesOfItsSections) {
    const struct {
        YSideChainSettings settings;
        std::array<double, 5> decibels;
    } cases[] = {
        {{.DynamicsPsychoAcousticPrefiltering = true}, {-11.967, -1.482, -2.17, 5.321, 8.929}},
        {{true, 300, 3000, 1, 1}, {-18.631, 1.253, 0.992, -8.161, -23.169}},
        {{.SideChainEqEnabled = true}, {5.457, 1.882, 3.356, -1.151, -0.117}},
    };
    for (const auto& c : cases) {
        YSideChainFilter filter;
        for (int i = 0; BandPoint & band : filter.equalizer.Bands()) {
            band = {.X = std::log10(100 << i), .Y = i % 2 ? -6.0 : 6.0, .q = filter.equalizer.QScale().FromFilterQ(2)};
            ++i;
        }
        filter.Prepare(48000, 1);
        filter.SetSettings(c.settings);
        for (size_t k = 0; const double frequency : {100, 500, 1400, 5000, 10000}) {
            double energy = 0;
            std::array<float, 240> block;
            for (int start = 0; start < 48000; start += 240) {
                for (int i = 0; i < 240; ++i) {
                    block[i] = static_cast<float>(std::sin(2 * std::numbers::pi * frequency * (start + i) / 48000));
                }
                const float* input = block.data();
                const float* output = filter.FilterSideChain(&input, 240)[0];
                for (int i = 0; i < 240 && start >= 24000; ++i) energy += output[i] * output[i];
            }
            EXPECT_NEAR(10 * std::log10(energy / 12000), c.decibels[k++], 0.01) << frequency;
        }
    }
}

TEST(SideChainFilter, InThreePhasesTurnsAToneIntoASteadyLevel) {
    for (const double frequency : {200, 1000, 5000}) {
        YSideChainFilter filter;
        filter.Prepare(44100, 1);
        filter.SetSettings({.ThreePhaseFiltering = true});
        std::array<float, 256> block;
        const float *input = block.data(), *output = nullptr;
        for (int sample = 0; sample < 22050;) {
            for (float& value : block) {
                value = static_cast<float>(std::sin(2 * std::numbers::pi * frequency * sample++ / 44100));
            }
            output = filter.FilterSideChain(&input, 256)[0];
        }
        // The mean is 4 * (2 / pi) / (2 * sqrt(2)); a rectified tone alone would touch 0.
        const auto [low, high] = std::minmax_element(output, output + 256);
        EXPECT_NEAR(*low, 0.9, 0.25) << frequency;
        EXPECT_NEAR(*high, 0.9, 0.25) << frequency;
    }
}

}  // namespace
