/*
 * Drives a small plug-in through the VST2 interface as a host would, and looks at both ends. A
 * test makes an Instance, which leaves its plug-in in a global variable, from where the entry
 * point hands it to the new adapter. From then on the host's calls go in through the adapter, and
 * what the plug-in reports comes back into the host's records, such as `automation` and
 * `value_changes`. Several tests only hand the instance to a check from an included header.
 */
#include "audio/formats/vst2/adapter.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <limits>

#include "audio/formats/adapter_checks.h"
#include "audio/formats/mock_editor.h"
#include "audio/formats/transport_steps.h"
#include "support/eventually.h"
#include "support/host/vst2_host.h"
#include "support/plugins/test_plugin.h"

using namespace Vst2;
using testing::_;
using testing::ElementsAre;
using testing::Pair;

namespace {

// The entry point is called with the host's callback alone, so the plug-in has to wait here. There
// is room for one, and taking it out leaves null for the next creation unless EntryTo() is called
// again.
std::unique_ptr<YAudioPlugin> next_plugin;
int created = 0;

// The library's entry point. The instance gets the next plug-in.
AEffect* Enter(audioMasterCallback host) {
    const auto create = []() -> std::unique_ptr<YAudioPlugin> {
        ++created;
        return std::move(next_plugin);
    };
    return CreateVST2Instance(host, create, YFourCharacters("Test"));
}

VST2Host::EntryPoint EntryTo(std::unique_ptr<TestPlugin> plugin) {
    next_plugin = std::move(plugin);
    return Enter;
}

// The small plug-in behind its adapter in this process, so that both ends can be seen.
struct Instance {
    // The order of the members matters: `plugin` is bound while `made` still owns the object, and
    // only then does the host's initializer move it away. The object stays at its address, so the
    // reference holds as long as the instance behind the host lives.
    explicit Instance(std::unique_ptr<TestPlugin> made = std::make_unique<TestPlugin>(), int32_t host_version = 2400)
        : plugin(*made), host(EntryTo(std::move(made)), host_version) {}

    // The inputs' arrangement travels as a number in the value argument, the outputs' in the
    // pointer argument. Only the channel counts are filled in; the rest stays zero.
    bool Arrange(int32_t inputs, int32_t outputs) {
        VstSpeakerArrangement in = {}, out = {};
        in.numChannels = inputs;
        out.numChannels = outputs;
        return host.Call(effSetSpeakerArrangement, 0, reinterpret_cast<intptr_t>(&in), &out) != 0;
    }

    TestPlugin& plugin;
    VST2Host host;
};

}  // namespace

// Three ways to fail: the host tells no version, and then the factory is not even called; the
// factory returns null; the factory throws. Each has to end as a creation that failed, which the
// host reports as std::runtime_error.
TEST(VST2Adapter, GivesNoInstanceThatDoesNotWork) {
    created = 0;
    EXPECT_THROW(VST2Host(Enter, 0), std::runtime_error);  // a host without a version
    EXPECT_EQ(created, 0);
    EXPECT_THROW(VST2Host{Enter}, std::runtime_error);  // nothing was created
    const auto fail = [](audioMasterCallback host) {
        return CreateVST2Instance(
            host, []() -> std::unique_ptr<YAudioPlugin> { throw YException("No effect."); }, 0);
    };
    EXPECT_THROW(VST2Host{fail}, std::runtime_error);
}

TEST(VST2Adapter, TellsWhatThePluginIs) {
    Instance instance;
    VST2Host& host = instance.host;
    EXPECT_EQ(host.Name(), "Test plug-in");
    EXPECT_EQ(host.Maker(), "Korvane");
    EXPECT_EQ(host.GetText(effGetProductString, 0, 64), "Test plug-in");
    EXPECT_EQ(host.Call(effGetVendorVersion), 0x10203);
    // The characters of "Test" from the highest byte down: 0x54, 0x65, 0x73, 0x74.
    EXPECT_EQ(host.Effect().uniqueID, 0x54657374);
    EXPECT_EQ(host.Effect().flags, effFlagsCanReplacing | effFlagsProgramChunks);
    EXPECT_EQ(instance.plugin.HostSetup().GetFormatIndex(), 0);

    // 1 means yes, -1 no, and 0 that the plug-in does not know the question. The last entry shows
    // that upper and lower case count.
    const std::pair<const char*, intptr_t> abilities[] = {{"receiveVstMidiEvent", 1},
                                                          {"sendVstEvents", 1},
                                                          {"plugAsSend", 1},
                                                          {"bypass", -1},
                                                          {"offline", 0},
                                                          {"Bypass", 0}};
    for (const auto& [text, answer] : abilities) {
        EXPECT_EQ(host.Call(effCanDo, 0, 0, const_cast<char*>(text)), answer) << text;
    }

    VstPinProperties pin;
    EXPECT_TRUE(host.Call(effGetInputProperties, 1, 0, &pin));
    EXPECT_STREQ(pin.label, "In 2");
    EXPECT_EQ(pin.flags, kVstPinIsActive | kVstPinIsStereo);
    EXPECT_FALSE(host.Call(effGetInputProperties, 2, 0, &pin));
    EXPECT_FALSE(host.Call(effGetOutputProperties, -1, 0, &pin));
    // The adapter may write 80 bytes of the record. The other 48 of these 128 have to keep their
    // 'x'.
    std::array<char, 128> record;
    record.fill('x');
    EXPECT_TRUE(host.Call(effGetInputProperties, 1, 0, record.data()));
    EXPECT_EQ(std::count(record.begin() + 80, record.end(), 'x'), 48) << "Not every host has room for these bytes.";
}

TEST(VST2Adapter, IsASynthesizerWithoutInputs) {
    Instance instance(std::make_unique<TestPlugin>(2, 0));
    EXPECT_TRUE(instance.host.Effect().flags & effFlagsIsSynth);
    EXPECT_EQ(instance.host.Call(effGetPlugCategory), kPlugCategSynth);
}

TEST(VST2Adapter, ShowsOldHostsNoMoreChannelsThanTheyKnow) {
    // A host of version 2400 sees all channels: 8 * 2 = 16 inputs and 8 outputs. At 2000 a group
    // of 8 shrinks to 2, which gives 2 * 2 = 4 inputs, and only one of the two output groups is
    // left. At version 2 the single input appears as two.
    const struct {
        int32_t version, per_group, input_groups, output_groups, inputs, outputs;
    } cases[] = {
        {2400, 8, 2, 1, 16, 8},
        {2000, 2, 2, 1, 4, 2},
        {2000, 8, 2, 2, 4, 2},
        {2, 1, 1, 1, 2, 1},
    };
    for (const auto& c : cases) {
        Instance instance(std::make_unique<TestPlugin>(c.per_group, c.input_groups, c.output_groups), c.version);
        EXPECT_EQ(instance.host.Inputs(), c.inputs) << c.version << ", " << c.per_group;
        EXPECT_EQ(instance.host.Outputs(), c.outputs) << c.version << ", " << c.per_group;
    }
}

TEST(VST2Adapter, FitsItselfToTheTrack) {
    Instance instance;
    TestPlugin& plugin = instance.plugin;
    instance.host.Start(48000, 64);
    const int32_t prepared = plugin.prepared;
    // A refused arrangement and the one already in use must not prepare the plug-in anew. The
    // change to mono does so once, though the host asks for it twice.
    EXPECT_FALSE(instance.Arrange(3, 2));
    EXPECT_TRUE(instance.Arrange(2, 2));
    EXPECT_EQ(plugin.prepared, prepared);
    EXPECT_TRUE(instance.Arrange(1, 1));
    EXPECT_TRUE(instance.Arrange(1, 1));
    EXPECT_EQ(plugin.prepared, prepared + 1);
    EXPECT_EQ(plugin.prepared_channels, 1);

    // What lies behind the first pointer of a mono track is anybody's.
    float in[] = {0.25f, 0.5f}, out[2];
    float* inputs[] = {in, reinterpret_cast<float*>(8)};
    float* outputs[] = {out, reinterpret_cast<float*>(8)};
    instance.host.Process(inputs, outputs, 2);
    EXPECT_THAT(out, ElementsAre(0.25f, 0.5f));

    EXPECT_TRUE(instance.Arrange(1, 2));  // from mono to stereo: both sides get the one input
    float right[2];
    // The second output is needed now, while the second input still has the address 8 and must not
    // be read.
    outputs[1] = right;
    instance.host.Process(inputs, outputs, 2);
    EXPECT_THAT(out, ElementsAre(0.25f, 0.5f));
    EXPECT_THAT(right, ElementsAre(0.25f, 0.5f));
}

TEST(VST2Adapter, KeepsTheSideChainApart) {
    Instance instance(std::make_unique<TestPlugin>(2, 2));
    instance.host.Start(48000, 64);
    // The third and fourth channel belong to the second input group. Mixed into the main one, they
    // would change the output, which has to equal the first two.
    EXPECT_EQ(instance.host.Render({{0.1f}, {0.2f}, {0.3f}, {0.4f}}), (Audio{{0.1f}, {0.2f}}));
}

TEST(VST2Adapter, IsSilentWhenABlockFails) {
    Instance instance;
    ExpectSilenceWhenABlockFails(instance.host, instance.plugin);
}

TEST(VST2Adapter, AnExportHasNoSilentHoles) {
    Instance instance;
    ExpectNoHoleInAnExport(instance.host, instance.plugin);
}

TEST(VST2Adapter, AnExportWaitsForNoValue) {
    Instance instance;
    ExpectAnExportWaitsForNoValue(instance.host, instance.plugin);
}

TEST(VST2Adapter, FollowsTheTransport) {
    Instance instance;
    // Position 50 in bars of 4 quarter notes lies in the one that begins at 12 * 4 = 48. The
    // signature 0/0 would make a bar without length, so 4/4 has to be taken in its place.
    ExpectTransport(
        instance.host, instance.plugin, {},
        {
            {"starts elsewhere", Transport{.position = 50, .playing = true}, 120, 50, 48, 4, -1, false, true},
            {"impossible signature", Transport{.position = 50, .signature = {{0, 0}}, .playing = true}, 120, 50, 48, 4,
             -1, true, false},
        });
}

TEST(VST2Adapter, PassesNotesBothWays) {
    Instance instance;
    VST2Host& host = instance.host;
    host.Start(48000, 64);
    EXPECT_TRUE(host.wants_midi);
    // The notes come back 12 semitones higher, which proves that they went through the plug-in.
    // The low half of the status byte, the channel, has to survive.
    host.midi_in = {{3, {0x91, 60, 127}}, {40, {0x81, 60, 0}}};
    host.Render({std::vector<float>(64)});
    ASSERT_EQ(host.midi_out.size(), 2u);
    EXPECT_EQ(host.midi_out[0].bytes, (std::array<uint8_t, 3>{0x91, 72, 126}));  // full velocity loses a step
    EXPECT_EQ(host.midi_out[1].bytes, (std::array<uint8_t, 3>{0x81, 72, 0}));
    host.Render({std::vector<float>(64)});
    EXPECT_EQ(host.midi_out.size(), 2u);  // each message goes out once
}

TEST(VST2Adapter, CutsTextsToWhatHostsHaveRoomFor) {
    Instance instance;
    // 24 characters, which with the closing zero fill 25 bytes. The label below ends after 23,
    // since its next character would not fit whole.
    EXPECT_EQ(instance.host.ParameterName(1), "A parameter with a longe");
    EXPECT_EQ(instance.host.GetText(effGetParamLabel, 1, 25), "12345678901234567890123");  // no half of a character
    EXPECT_EQ(instance.host.ParameterText(1), "0.50");
    EXPECT_EQ(instance.host.ParameterName(2), "");
}

TEST(VST2Adapter, TellsTheHostWhatTheUserTurns) {
    Instance instance;
    VST2Host& host = instance.host;
    auto& adapter = *static_cast<YAudioPluginVSTAdapter*>(host.Effect().object);
    adapter.SendAutomation(2, 0.25);  // there is none
    adapter.SendAllAutomation();
    EXPECT_THAT(host.automation, ElementsAre(Pair(0, 1), Pair(1, 0.5)));
    EXPECT_EQ(host.value_changes, 1);  // presets may differ in what is no parameter
    host.automation.clear();
    instance.host.SetParameter(0, 0.75);
    EXPECT_EQ(host.GetParameter(0), 0.75);
    // A value that the host sets is not sent back to it, or it would hear its own change as one by
    // the user.
    EXPECT_TRUE(host.automation.empty());
    EXPECT_EQ(host.value_changes, 1);
    adapter.SendBypassAutomation(true);  // it is no parameter here, but the project stores it
    EXPECT_EQ(host.value_changes, 2);
}

TEST(VST2Adapter, SendsWhatACommandHasChangedAndNothingElse) {
    Instance instance;
    ExpectTheHostHearsWhatACommandHasChanged(instance.host, instance.plugin);
}

TEST(VST2Adapter, TheLastChangeCountsWhoeverMadeIt) {
    Instance instance;
    ExpectTheLastChangeCounts(instance.host, instance.plugin);
}

TEST(VST2Adapter, SendsOnceWhatTheUsersMoveHasDriven) {
    for (const bool by_command : {false, true}) {  // as when a bank is loaded
        // A new instance for each round, so that the host's records from the first don't count in
        // the second.
        Instance instance;
        ExpectTheHostHearsOnceWhatTheUsersMoveHasDriven(instance.host, instance.plugin, by_command);
    }
}

TEST(VST2Adapter, CallsTheHostFromNoWorker) {
    Instance instance;
    ExpectNoWorkerOfOursCallsTheHost(instance.host, instance.plugin);
}

TEST(VST2Adapter, LosesNoPrecisionToRoundedCopies) {
    Instance instance;
    ExpectNoPrecisionIsLostToRoundedCopies(instance.host, instance.plugin);
}

// Such a host repeats only what it was told; the rest is its own wish, however often.
TEST(VST2Adapter, TakesAnOldValueAgainFromAHostThatRepeatsItself) {
    Instance instance;
    AEffect& effect = instance.host.Effect();
    instance.plugin.SetParameter(1, 0.25, false);
    instance.plugin.SendAutomationToHost(1, 0.25);
    for (int block = 0; block < 3; ++block) effect.setParameter(&effect, 1, 0.25f);
    effect.setParameter(&effect, 0, 0.75f);
    instance.plugin.DriveParameter(0, 0.5);  // as a MIDI controller does
    // The host was never told 0.75 by the plug-in, so this is no echo, though it equals the host's
    // last value. If it were dropped as a repetition, the 0.5 would stay.
    effect.setParameter(&effect, 0, 0.75f);
    EXPECT_EQ(instance.plugin.GetParameter(0), 0.75);
}

TEST(VST2Adapter, TakesNoSenselessValue) {
    Instance instance;
    instance.host.SetParameter(0, 0.75);
    // Comparisons with NaN are false, so limiting to 0 and 1 by comparing need not catch it. It
    // has to leave the old value, while 1.5 becomes 1. The indices out of range below must merely
    // do no harm.
    instance.host.SetParameter(0, std::numeric_limits<double>::quiet_NaN());
    EXPECT_EQ(instance.host.GetParameter(0), 0.75);
    instance.host.SetParameter(0, 1.5);
    EXPECT_EQ(instance.host.GetParameter(0), 1);
    instance.host.SetParameter(-1, 0.5);
    instance.host.SetParameter(1000, 0.5);
}

TEST(VST2Adapter, TellsItsDelayOnceTheHostKnowsIt) {
    auto made = std::make_unique<TestPlugin>();
    made->latency = 100;
    Instance instance(std::move(made));
    VST2Host& host = instance.host;
    EXPECT_EQ(host.Latency(), 100);
    EXPECT_EQ(host.latency_changes, 0);
    host.Start(48000, 64);
    EXPECT_EQ(host.latency_changes, 1);
    instance.plugin.latency = 200;
    // Two updates with the same delay give one message: the count goes from 1 to 2, not to 3.
    instance.plugin.UpdateLatency();
    instance.plugin.UpdateLatency();
    EXPECT_EQ(host.Latency(), 200);
    EXPECT_EQ(host.latency_changes, 2);
}

TEST(VST2Adapter, WorksInTheHostsIdleTime) {
    Instance instance;
    const int32_t prepared = instance.plugin.prepared;
    instance.plugin.ProcessPanic();  // asks for a new start, away from the audio thread
    EXPECT_TRUE(Eventually([&] {
        instance.host.Call(effEditIdle);
        return instance.plugin.prepared == prepared + 1;
    }));
}

// It hears of edits alone. Others would record them.
TEST(VST2Adapter, QtractorAsksToSaveTheProjectAfterAChangeOfWhatIsNoParameter) {
    Instance instance;
    std::vector<std::pair<int, double>>& edits = instance.host.automation;
    instance.plugin.ReportValuesChanged();
    EXPECT_TRUE(edits.empty());
    // The name changes on a living instance, so the adapter can't have settled on its behaviour at
    // creation.
    instance.plugin.HostSetup().host_name = "Qtractor";
    for (int save = 0; save < 3; ++save) {
        instance.plugin.ReportValuesChanged();
        // One edit for each of the two parameters, with whatever value. The exchange empties the
        // list, so that the next report is judged alone; only a save makes the edits due again.
        EXPECT_THAT(std::exchange(edits, {}), ElementsAre(Pair(0, _), Pair(1, _))) << save;
        instance.plugin.ReportValuesChanged();  // else Undo would first have to pass over this
        EXPECT_TRUE(edits.empty()) << save;
        instance.host.Save();
    }
    // One report before the loop and two in each of its three rounds: 1 + 3 * 2 = 7, with edits or
    // without.
    EXPECT_EQ(instance.host.value_changes, 7);
}

TEST(VST2Adapter, QtractorHearsOfEachChangeAndOfLittleElse) {
    Instance instance;
    instance.plugin.HostSetup().host_name = "Qtractor";
    ExpectQtractorHearsOfEachChangeAndOfLittleElse(instance.host, instance.plugin);
}

TEST(VST2Adapter, UndoInQtractorLosesNoValue) {
    Instance instance;
    instance.plugin.HostSetup().host_name = "Qtractor";
    ExpectUndoInQtractorLosesNoValue(instance.host, instance.plugin);
}

// It loads the state from before the editor was open whenever it starts to play.
TEST(VST2Adapter, KeepsWhatTheUserDidFromAudacitysOldState) {
    // The second round is the control: under another name the same states have to be loaded as
    // they are.
    for (const bool audacity : {true, false}) {
        auto made = std::make_unique<TestPlugin>();
        made->SetEditorHost(MakeMockEditor());
        Instance instance(std::move(made));
        if (audacity) instance.plugin.HostSetup().host_name = "Audacity";
        instance.host.SetParameter(0, 0.25);
        const std::vector<uint8_t> old = instance.host.Save();
        instance.host.SetParameter(0, 0.75);
        const std::vector<uint8_t> other = instance.host.Save();
        EXPECT_TRUE(instance.host.Load(old));
        EXPECT_EQ(instance.host.GetParameter(0), 0.25);

        instance.host.OpenEditor(0);
        const std::vector<double> copies = instance.host.CopyParameters();
        instance.plugin.SetParameter(0, 0.5, false);
        instance.plugin.SendAutomationToHost(0, 0.5);
        // The state and the copies both hold 0.25 for parameter 0, from before the user's 0.5. The
        // copies must not bring it back either where the state is held off.
        instance.host.LoadWithCopies(old, copies);
        EXPECT_EQ(instance.host.GetParameter(0), audacity ? 0.5 : copies[0]);

        // Not reported to the host, so the adapter has to find this change in the plug-in itself.
        // The old state holds 0.5 here.
        instance.plugin.SetParameter(1, 0.875, false);
        EXPECT_TRUE(instance.host.Load(old));
        EXPECT_EQ(instance.host.GetParameter(1), audacity ? 0.875 : 0.5);
        instance.host.SetParameter(0, 0.25);  // so the user has chosen the same preset of the host's again
        EXPECT_EQ(instance.host.GetParameter(1), 0.5);
        instance.host.Call(effBeginSetProgram);
        instance.host.SetParameter(0, 0.125);
        instance.host.Call(effEndSetProgram);
        EXPECT_EQ(instance.host.GetParameter(0), 0.125);

        // A state saved while the editor is open grows old as well: it holds 0.125, and the user's
        // 0.5 comes after it.
        const std::vector<uint8_t> fetched = instance.host.Save();
        instance.plugin.SetParameter(0, 0.5, false);
        EXPECT_TRUE(instance.host.Load(fetched));
        EXPECT_EQ(instance.host.GetParameter(0), audacity ? 0.5 : 0.125);

        EXPECT_TRUE(instance.host.Load(other));
        EXPECT_EQ(instance.host.GetParameter(0), 0.75);
        instance.host.CloseEditor();
        // With the editor closed nothing is held off, so the state that was loaded last is taken
        // again, over the 0.5 set here.
        instance.host.SetParameter(0, 0.5);
        EXPECT_TRUE(instance.host.Load(other));
        EXPECT_EQ(instance.host.GetParameter(0), 0.75);
    }
}

TEST(VST2Adapter, RefusesAForeignState) {
    Instance instance;
    ExpectForeignStatesAreRefused(instance.host);
}
