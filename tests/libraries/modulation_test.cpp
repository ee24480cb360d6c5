/*
 * Builds small projects as XML, loads them into a plug-in and checks how parameters move while
 * blocks are rendered. Open sends each project through a first instance and hands out a second one
 * that has loaded what the first saved, so the settings must survive reading and writing before
 * anything is heard. Tests of timing then repeat a run with several block sizes and compare the
 * sound, or compare the output with a formula at known samples. All run for both file endings
 * given at the end.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <fstream>
#include <numbers>

#include "support/eventually.h"
#include "support/host/vst3_host.h"
#include "support/paths.h"
#include "support/single_quotes.h"

// MIDI, multiparameters, modulators and the arpeggiator as a host gets them: the first two from the product, the
// others from the probe, whose left output is its parameter "A" and whose right one is "B".

namespace {

constexpr int kRate = 48000;

Audio Silence(int samples) { return {std::vector<float>(static_cast<size_t>(samples))}; }

std::vector<float> Tone(double frequency, double amplitude, int samples) {
    std::vector<float> tone;
    for (int i = 0; i < samples; ++i) {
        // Evaluated from the left in double, so dividing by the integer rate loses nothing.
        tone.push_back(static_cast<float>(amplitude * std::sin(2 * std::numbers::pi * frequency * i / kRate)));
    }
    return tone;
}

const std::string kTwoBands =
    "<graph><point X='3' Y='-12' q='1' type='Peak'/><point X='3.3' Y='0' q='1' type='Peak'/></graph>";

// The caller keeps `first` across the runs: the first call fills it, the later ones are compared
// with it. Their outputs mustn't be longer than the first.
void ExpectTheFirstSound(const Audio& output, Audio& first) {
    if (first.empty()) first = output;
    for (size_t i = 0; i < output[0].size(); ++i) ASSERT_NEAR(output[0][i], first[0][i], 1e-6) << i;
}

class Modulation : public testing::TestWithParam<std::string> {
protected:
    // An instance with a project that another one has loaded and saved.
    std::unique_ptr<Host> Open(const std::string& library, const std::string& content,
                               const std::string& attributes = "") {
        // The projects are written with single quotes to stay readable in C++, and Requoted
        // prepares them for loading. The block size of 32 is why the oscillator tests look at each
        // 32nd sample.
        const std::string text =
            Requoted("<settings MaxLFOBlockSize='32' " + attributes + ">" + content + "</settings>");
        const auto first = LoadPlugin(library + GetParam());
        auto second = LoadPlugin(library + GetParam());
        EXPECT_TRUE(first->Load({reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
        EXPECT_TRUE(second->Load(first->Save()));
        second->Start(kRate, 4096);
        return second;
    }
    std::unique_ptr<Host> OpenProbe(const std::string& content) {
        return Open(TEST_PLUGINS "/ModulationProbe", content);
    }

    // Number 0 makes LFO0, which moves "A" and so the left output, and number 1 makes LFO1 for "B"
    // on the right. Other numbers have no letter here.
    static std::string Modulator(int number, const std::string& attributes, const std::string& content = "") {
        const std::string name = "LFO" + std::to_string(number);
        return "<" + name + " Enabled='1' " + attributes + "><Parameter Value='0' FullRange='4' ParameterName='" +
               "AB"[number] + "'/>" + content + "</" + name + ">";
    }
    std::unique_ptr<Host> OpenModulator(const std::string& attributes, const std::string& content = "") {
        return OpenProbe("<LFOs>" + Modulator(0, attributes, content) + "</LFOs>");
    }

    static constexpr int kGain1 = 12, kGain2 = 19, kMultiParameter = 80;
};

TEST_P(Modulation, MIDIMovesABandAtTheSameSampleInBlocksOfAnySize) {
    // Each case names a controller, the messages for it and the value where the gain must end. The
    // low four bits of a status byte are the channel counted from zero, so 0xB4 and 0xA4 belong to
    // channel 5. The 0xA5 at sample 3000 is on channel 6 and must change nothing, which is why 0
    // is expected there. Pitch bend with 127 and 127 is the largest 14-bit value, 127 * 128 + 127
    // = 16383, hence 1. In Switch mode the second note takes back the first.
    const struct {
        std::string list, attributes;
        std::vector<MIDIMessage> messages;  // by their sample in the whole
        double expected;
    } cases[] = {
        {"", "Controller='20'", {{0, {0xB0, 20, 90}}, {1000, {0xB0, 20, 0}}, {3000, {0xB0, 20, 127}}}, 1},
        {"", "Controller='128'", {{1000, {0xD0, 0, 0}}}, 0},
        {"", "Controller='129'", {{1000, {0xE0, 127, 127}}}, 1},
        {"", "Channel='5' Controller='20'", {{1000, {0xB4, 20, 127}}}, 1},
        {"", "Channel='5' Controller='128'", {{1000, {0xA4, 60, 0}}, {3000, {0xA5, 60, 127}}}, 0},
        {"Note", "Mode='On/Off' MaxValue='0.75'", {{1000, {0x90, 48, 100}}}, 0.75},
        {"Note", "Mode='Switch' MaxValue='0.75'", {{1000, {0x90, 48, 100}}, {3000, {0x90, 48, 100}}}, 0},
    };
    for (const auto& c : cases) {
        const std::string name = c.list + "Controller";
        Audio expected;
        for (const int block : {32, 512, 4096}) {
            SCOPED_TRACE(c.attributes + " " + std::to_string(block));
            const auto plugin = Open(PLUGINS "/Veltrim",
                                     kTwoBands + "<" + name + "s><" + name + "31 Enabled='1' " + c.attributes +
                                         " ParameterName='Equalizer band 1 - Gain 1'/></" + name + "s>",
                                     name + "sEnabled='1'");
            // VST 3 has no event for incoming MIDI controllers, so a host has to map them to
            // parameters. For the other format the cast gives null and nothing is to be set.
            if (auto* host = dynamic_cast<VST3Host*>(plugin.get())) host->maps_controllers = true;
            plugin->Render(Silence(4096), {block});
            const std::vector<float> tone = Tone(1000, 0.01, 4096);
            Audio output(1);
            for (int start = 0; start < 4096; start += block) {
                for (const auto& [sample, bytes] : c.messages) {
                    // Turns a position in the whole into one in the block: sample 3000 is offset
                    // 440 in the block of 512 that starts at 2560, and offset 24 in the block of
                    // 32 that starts at 2976.
                    if (sample >= start && sample < start + block) plugin->midi_in.push_back({sample - start, bytes});
                }
                // The end is computed from data(), since in the last block tone[4096] would be
                // past the last element.
                const Audio piece = plugin->Render({{&tone[start], tone.data() + start + block}}, {block});
                output[0].insert(output[0].end(), piece[0].begin(), piece[0].end());
            }
            EXPECT_NEAR(plugin->GetParameter(kGain1), c.expected, 1e-6);
            ExpectTheFirstSound(output, expected);
        }
    }
}

// Else it takes the project for saved, and can't set again what it believes to be there.
TEST_P(Modulation, TheHostHearsWhereAMIDIKnobHasComeToRest) {
    const auto plugin = Open(PLUGINS "/Veltrim",
                             "<Controllers><Controller0 Enabled='1' Controller='20' FullRange='4' MaxValue='1' "
                             "ParameterName='Equalizer band 1 - Gain 1'/></Controllers>",
                             "ControllersEnabled='1'");
    if (auto* host = dynamic_cast<VST3Host*>(plugin.get())) {
        host->maps_controllers = true;
        host->TakeUp({.repeats = true});
    }
    plugin->SetParameter(kGain1, 0.25);
    plugin->Render(Silence(512));
    // Both messages fall into one block, and the knob rests where the second one puts it: 127 is
    // the full value, 1.
    plugin->midi_in = {{0, {0xB0, 20, 64}}, {100, {0xB0, 20, 127}}};
    plugin->Render(Silence(512));
    EXPECT_EQ(plugin->GetParameter(kGain1), 1);
    // The host may be told later than the sound changes, so this polls until the value known to it
    // has arrived.
    EXPECT_TRUE(Eventually([&] {
        plugin->Idle();
        plugin->GetParameter(kGain1);
        return plugin->Known(kGain1) == 1;
    }));
    // The knob mustn't hold on to the parameter: a value set afterwards by the host has to stay.
    plugin->SetParameter(kGain1, 0.25);
    plugin->Render(Silence(512));
    EXPECT_EQ(plugin->GetParameter(kGain1), 0.25);
}

TEST_P(Modulation, AMultiParameterBringsItsBandsHomeAtTheSameSampleInBlocksOfAnySize) {
    const std::string targets =
        "<Parameter ParameterName='Equalizer band 1 - Gain 1' FullRange='4' Value='0.25'>0000803E0000803F</Parameter>"
        "<Parameter ParameterName='Equalizer band 2 - Gain 2' FullRange='4' MaxValue='0'>0000003F00000000</Parameter>";
    for (const std::string mode : {"Mode='Normal'", "Mode='Switch'", "Mode='Trigger'", "Mode='Banks'", "Speed='0'"}) {
        // A trigger falls back by itself, so at the end both gains are where they began, 0.25 and
        // 0.5. In the other modes they stay at the far ends, 1 and 0, one rising while the other
        // falls.
        const bool returns = mode == "Mode='Trigger'";
        // Starts anew for each mode, so that only runs with different block sizes are compared.
        Audio expected;
        for (const int block : {32, 512, 4096}) {
            SCOPED_TRACE(mode + " " + std::to_string(block));
            const auto plugin =
                Open(PLUGINS "/Veltrim",
                     kTwoBands + "<MultiParameters><MultiParameter0 Value='0' SwitchTime='0.1' BankCount='2' " + mode +
                         ">" + targets + "</MultiParameter0></MultiParameters>");
            plugin->Render(Silence(4096), {block});
            plugin->SetParameter(kMultiParameter, 1);
            const Audio output = plugin->Render({Tone(1000, 0.01, 4 * 4096)}, {block});
            EXPECT_NEAR(plugin->GetParameter(kGain1), returns ? 0.25 : 1, 1e-7);
            EXPECT_NEAR(plugin->GetParameter(kGain2), returns ? 0.5 : 0, 1e-7);
            ExpectTheFirstSound(output, expected);
        }
    }
}

TEST_P(Modulation, OscillatorsRunFreeInGroupsAndWithTheSong) {
    const Audio grouped = OpenProbe("<LFOs>" + Modulator(0, "Frequency='1' HiSpeed='1' PhaseSyncGroup='2'") +
                                    Modulator(1, "PhaseSyncGroup='2'") + "</LFOs>")
                              ->Render(Silence(9600));
    for (int i = 0; i < 9600; i += 32) {
        // One period is 4800 samples, or 10 Hz at this rate, so two of them are checked. The curve
        // starts at 0.5 and is at 1 after 1200 samples.
        ASSERT_NEAR(grouped[0][i], 0.5 + 0.5 * std::sin(2 * std::numbers::pi * i / 4800), 1e-5);
    }
    // The second modulator has no frequency of its own set, and must take over the group's
    // exactly.
    EXPECT_EQ(grouped[1], grouped[0]);

    const auto synced = OpenModulator("", "<Sync Enabled='1' Length='2' Type='1'/>");  // a quarter triplet
    synced->transport = Transport{.position = 3, .playing = true};
    const Audio output = synced->Render(Silence(16000));
    for (int i = 0; i < 16000; i += 32) {
        // At 120 beats a minute a quarter has 24000 samples and its triplet two thirds of that,
        // 16000. Counted in quarters, position 3 is 3 / (2 / 3) = 4.5 periods into the song, so
        // the wave begins half a period in, here at its lowest.
        ASSERT_NEAR(output[0][i], 0.5 - 0.5 * std::cos(2 * std::numbers::pi * i / 16000), 1e-5);
    }
}

TEST_P(Modulation, FollowerAndGateListenToTheSideChain) {
    // An amplitude of 0.1 times the root of 2 has an RMS of 0.1, or -20 dB. That is halfway
    // between the follower's minimum of -40 dB and 0 dB, so 0.5 is expected below.
    const std::vector<float> none(24000), tone = Tone(1000, 0.1 * std::numbers::sqrt2, 24000),
                                          loud = Tone(1000, 1, 24000);
    const auto follower = OpenModulator("Mode='Envelope' SideChain='1'",
                                        "<Envelope Project='0' FollowerMode='Logarithmic' LevelMin='-40'/>");
    // The first two channels are the main input, the last two the side chain. Sound on the main
    // input alone must leave the modulator at 0.
    EXPECT_EQ(follower->Render({tone, tone, none, none})[0].back(), 0);
    EXPECT_NEAR(follower->Render({none, none, tone, tone})[0].back(), 0.5, 1e-3);

    const auto gate = OpenModulator("Mode='MIDI Envelope' SideChain='1'", "<AudioEnvelope Project='0'/>");
    const Audio output = gate->Render({none, none, loud, loud});
    // The envelope has to peak near 1 and then settle at 0.5 while the tone lasts.
    EXPECT_NEAR(std::ranges::max(output[0]), 1, 0.05);
    EXPECT_NEAR(output[0].back(), 0.5, 1e-6);
    EXPECT_EQ(gate->Render({loud, loud, none, none})[0].back(), 0);
}

TEST_P(Modulation, TheRandomCurveBelongsToThePlaceInTheSong) {
    const auto plugin = OpenModulator("Mode='Random'", "<Random Project='0'/>");
    // The product wraps around at 64 bits, as unsigned arithmetic does. Further down, the shifts
    // bind tighter than the exclusive or, and the low 16 bits divided by 0xFFFF give a value from
    // 0 to 1.
    const uint64_t hash = 6 * 0x7F902C850237D73Dull;
    for (int run = 0; run < 2; ++run) {
        // Goes back to the same place in the second run. A generator that simply ran on would
        // start there with another value.
        plugin->transport = Transport{.position = 5, .playing = true};
        const Audio output = plugin->Render(Silence(9600));
        EXPECT_NEAR(output[0][0], static_cast<double>(((hash >> 18 ^ hash) >> 19 ^ hash) & 0xFFFF) / 0xFFFF, 1e-6);
        EXPECT_NE(output[0].back(), output[0][0]);
    }
}

TEST_P(Modulation, ThePitchIsFollowedWithinFiveCents) {
    // The last case is tuned: 450 Hz is about 39 cents above 440 Hz, less than half a semitone, so
    // 440 is the nearest note.
    for (const auto& [played, tuned, found] :
         {std::tuple{110.0, '0', 110.0}, {632.0, '0', 632.0}, {1500.0, '0', 1500.0}, {450.0, '1', 440.0}}) {
        const auto plugin = OpenModulator("Mode='Pitch'", std::string("<Pitch AutoTuneEnable='") + tuned + "'/>");
        // The output covers 20 Hz to 20 kHz logarithmically: 0 is 20 Hz, 0.5 about 632 Hz and 1 is
        // 20000 Hz.
        const double frequency = 20 * std::pow(1000, plugin->Render({Tone(played, 0.5, 24000)})[0].back());
        EXPECT_NEAR(1200 * std::log2(frequency / found), 0, 5) << played;
    }
}

TEST_P(Modulation, AModulatorPlaysBackAndRecordsAutomation) {
    const auto reading = OpenModulator("AutomationR='1'");
    int parameter = 0;
    while (!reading->ParameterName(parameter).starts_with("LFO 1 - Automated")) ++parameter;
    reading->SetParameter(parameter, 0.25);
    EXPECT_EQ(reading->Render(Silence(512))[0].back(), 0.25);

    const auto writing = OpenModulator("AutomationW='1' Frequency='1'");
    const float last = writing->Render(Silence(4800))[0].back();
    // The index found in the first instance holds for this one, since both come from the same
    // library.
    EXPECT_NEAR(writing->GetParameter(parameter), last, 1e-6);
}

TEST_P(Modulation, TheArpeggioKeepsTimeAndEndsEveryNoteInsideABlock) {
    for (const int shuffle : {0, 1}) {
        const auto plugin = OpenProbe("<Arp Enabled='1' Shuffle='" + std::to_string(shuffle) + "'/>");
        plugin->transport = Transport{.playing = true};
        plugin->midi_in = {{0, {0x90, 60, 100}}, {0, {0x90, 64, 100}}};
        std::vector<int> starts, notes;
        int sounding = 0;
        for (int block = 0; block < 60; ++block) {
            // Block 45 starts at sample 23040, after the fourth note, which comes at 20000 at the
            // latest, and before a fifth would be due at 24000.
            if (block == 45) plugin->midi_in = {{0, {0x80, 60, 0}}, {0, {0x80, 64, 0}}};
            plugin->Render(Silence(512));
            // Takes the messages and leaves the list empty, so that none is counted again in the
            // next block.
            for (const MIDIMessage& message : std::exchange(plugin->midi_out, {})) {
                EXPECT_LT(message.offset, 512);
                sounding += message.bytes[0] == 0x90 ? 1 : -1;
                if (message.bytes[0] != 0x90) continue;
                // The position in the whole: 6000 is offset 368 in block 11, since 512 * 11 =
                // 5632.
                starts.push_back(512 * block + message.offset);
                notes.push_back(message.bytes[1]);
            }
        }
        // Steps are 6000 samples apart, a sixteenth at 120 beats a minute. Shuffle delays each
        // second note by 2000, a third of a step.
        EXPECT_THAT(starts, testing::ElementsAre(0, 6000 + 2000 * shuffle, 12000, 18000 + 2000 * shuffle));
        EXPECT_THAT(notes, testing::ElementsAre(60, 64, 60, 64));
        EXPECT_EQ(sounding, 0);
    }
}

// Hosts keep the indices of parameters in their projects, some their names.
TEST_P(Modulation, HostsSeeTheFrozenListOfParameters) {
    const bool vst2 = GetParam() == ".so";
    for (const std::string edition : {"/Veltrim", "/VeltrimLinearPhase"}) {
        const auto plugin = LoadPlugin(PLUGINS + edition + GetParam());
        std::ifstream list(TESTS "/libraries/data/host_parameters.tsv");
        int count = 0;
        // Four fields end at a tab and the fifth at the end of the line. When no line is left the
        // loop ends with `count` as the number of lines, so a list that can't be opened gives 0
        // and fails against ParameterCount.
        for (std::string index, id, name, kind, usual; std::getline(list, index, '\t'); ++count) {
            for (std::string* field : {&id, &name, &kind}) std::getline(list, *field, '\t');
            std::getline(list, usual);
            EXPECT_EQ(plugin->ParameterName(count), vst2 ? name : id) << index;
        }
        EXPECT_EQ(plugin->ParameterCount(), count);
    }
}

// The ending selects the format for LoadPlugin. Test names mustn't contain a dot, so it is cut
// off.
INSTANTIATE_TEST_SUITE_P(All, Modulation, testing::Values(".so", ".vst3"),
                         [](const auto& info) { return info.param.substr(1); });

}  // namespace
