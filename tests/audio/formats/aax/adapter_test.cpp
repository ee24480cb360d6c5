/*
 * Drives a small test plug-in through the AAX adapter from a simulated host and looks at both
 * ends. An instance builds the host, which makes the plug-in through a plain creator function; the
 * creator leaves a pointer in a global, and so a test reaches the plug-in behind its adapter.
 * Tests change a value on one side and read it on the other, or send blocks of one sample through
 * the rendering. Edits and changes of latency wait until the host idles, so those tests call Idle
 * before they look.
 */
#include "audio/formats/aax/adapter.h"

#include <gmock/gmock.h>

#include "audio/formats/aax/stem_formats.h"
#include "audio/formats/adapter_checks.h"
#include "audio/plugin/parameters/parameter_info.h"
#include "support/eventually.h"
#include "support/host/aax_host.h"
#include "support/plugins/test_plugin.h"

using namespace Aax;
using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;
using testing::Pair;

namespace {

// Doesn't own the plug-in, and the next call of `Make` replaces it. It is valid only as long as
// the host that holds the plug-in.
TestPlugin* last_made = nullptr;

template <int32_t Channels = 2, int32_t InputGroups = 1, int32_t OutputGroups = 1>
std::unique_ptr<YAudioPlugin> Make() {
    auto plugin = std::make_unique<TestPlugin>(Channels, InputGroups, OutputGroups);
    last_made = plugin.get();
    return plugin;
}

// Its third parameter has a long name and a long text, and isn't at its default.
std::unique_ptr<YAudioPlugin> MakeWordy() {
    static YParameterInfo wordy;
    wordy.SetFloat(u"Caf\u00E9 with a name of forty characters ...", "", "", 0, 100, 25, "{0.1} percent");
    // Set on each call because the object is static: 75 of 100 against a default of 25 makes the
    // value differ from the default.
    wordy.value = 75;
    std::unique_ptr<YAudioPlugin> plugin = Make();
    plugin->CreateCustomParameter(wordy, "Bar", 1);
    return plugin;
}

// The small plug-in behind its adapter, so that both ends can be seen.
struct Instance {
    explicit Instance(int inputs = 2, int outputs = 2, YPluginCreator make = Make) : host(inputs, outputs, make) {
        host.Start(48000, 512);
    }

    // The level of each output for inputs of these levels. The outputs hold something before.
    std::vector<float> Levels(std::vector<float> inputs) {
        // The 7 shows up in the result if the adapter leaves an output unwritten.
        std::vector<float> outputs(host.Outputs(), 7);
        std::vector<float*> in, out;
        for (float& sample : inputs) in.push_back(&sample);
        for (float& sample : outputs) out.push_back(&sample);
        host.Process(in.data(), out.data(), 1);
        // Rounded to three places, so that the tests can compare with exact numbers.
        for (float& sample : outputs) sample = std::round(sample * 1000) / 1000;
        return outputs;
    }

    AAXHost host;
    // Must stay declared after the host: members are built in this order, and building the host is
    // what sets the pointer. An array of instances works too, as each one takes its pointer before
    // the next is made.
    TestPlugin& plugin = *last_made;
    AAX_CEffectParameters& effect = *host.effect;
};

TEST(AAXDescription, HasEveryConfigurationWithNoMoreInputsThanOutputs) {
    const AAXHost host;
    const AAXRegistry& registry = host.registry;
    EXPECT_THAT(registry.names, ElementsAre("Test plug-in AAX (UI)", "Test plug-in (UI)", "Test plug-in"));
    EXPECT_EQ(std::tie(registry.effect_id, registry.maker, registry.version),
              std::tuple("Test plug-in", "Korvane", 0x80600u));
    ASSERT_EQ(registry.components.size(), 36u);
    for (int n = 1; n <= 8; ++n) {
        for (int m = 1; m <= n; ++m) {
            // The components are sorted by outputs and then by inputs: 2 in and 3 out have the
            // index 3 + 1 = 4. With up to 8 outputs that makes 36, and the native IDs count up in
            // the same order.
            const int index = n * (n - 1) / 2 + m - 1;
            const AAXRegistry::Component& component = *registry.components[index];
            EXPECT_EQ(component.Channels(AAX_EProperty::InputStemFormat), m);
            EXPECT_EQ(component.Channels(AAX_EProperty::OutputStemFormat), n);
            EXPECT_EQ(component.properties.at(AAX_EProperty::NativeTypeID), YFourCharacters("Krvn") + index);
        }
    }
}

TEST(AAXDescription, AComponentHasTheFieldsThatItsPlugInNeeds) {
    using Property = AAX_EProperty;
    const AAXHost host(1, 2, Make<2, 2>);
    // The second component has 1 input and 2 outputs and no side-chain; the last one has a
    // side-chain.
    const AAXRegistry::Component &plain = *host.registry.components[1], &keyed = *host.registry.components.back();
    // Index 1 is left out here and not filled by the next field, so the other fields have the same
    // index with or without a side-chain.
    EXPECT_THAT(plain.fields, ElementsAre(Pair(0, "in"), Pair(2, "out"), Pair(3, "length"), Pair(4, "port"),
                                          Pair(5, "MIDI in"), Pair(6, "MIDI out"), Pair(7, "private")));
    EXPECT_THAT(keyed.fields, testing::Contains(Pair(1, "side-chain")));
    EXPECT_THAT(plain.nodes, ElementsAre(Pair("Test plug-in", 0xFFFF), Pair("Test plug-in Out", 0xFFFF)));
    EXPECT_THAT(plain.properties,
                ElementsAre(Pair(Property{11}, YFourCharacters("Krvn")), Pair(Property{12}, YFourCharacters("Test")),
                            Pair(Property{13}, YFourCharacters("Krvo")), Pair(Property{14}, YFourCharacters("KrAT")),
                            Pair(Property{51}, 0x1), Pair(Property{52}, 0x10002), Pair(Property{60}, 1),
                            Pair(Property{304}, 1)));
}

TEST(AAXDescription, ReadsMoreLayoutsThanItOffers) {
    std::vector<uint32_t> offered;
    for (int channels = 0; channels <= 9; ++channels) {
        offered.push_back(static_cast<uint32_t>(ChannelCountToStemFormat(channels)));
    }
    // The low 16 bits hold the number of channels. Counts of 0 and 9 lie outside what is supported
    // and give the same value for no format.
    EXPECT_THAT(offered, ElementsAre(0xFF9C0000, 0x1, 0x10002, 0x20003, 0x40004, 0x50005, 0x60006, 0xB0007, 0xC0008,
                                     0xFF9C0000));
    EXPECT_EQ(StemFormatToChannelCount(AAX_EStemFormat::LCRS), 4);
    EXPECT_EQ(StemFormatToChannelCount(AAX_EStemFormat::SDDS71), 8);
    // An unknown format counts as no channels, although its low bits say 2.
    EXPECT_EQ(StemFormatToChannelCount(AAX_EStemFormat{0x00630002}), 0);
}

TEST(AAXInstance, IsNullWhenThePlugInCantBeBuiltAndHasARateWhenTheHostHasNone) {
    // The exception must not leave `Create`; the caller sees a null pointer instead.
    EXPECT_EQ(YAudioPluginAAXAdapter::Create([]() -> std::unique_ptr<YAudioPlugin> { throw YException("No."); }),
              nullptr);
    AAXHost host(2, 2, Make);
    // A host that gives no rate must not leave the plug-in with zero; it gets 44100.
    host.Start(0, 512);
    EXPECT_EQ(last_made->HostSetup().sample_rate, 44100);
    EXPECT_FALSE(host.EditorSize());
    EXPECT_EQ(Instance().plugin.Transport().sample_rate, 48000);
}

TEST(AAXParameters, HaveNamesAndTextsOfTheLengthThatIsAskedFor) {
    Instance instance;
    std::string text;
    const std::tuple<AAX_CParamID, int32_t, std::string> names[] = {{"MasterBypassID", 3, "MByp"},
                                                                    {"MasterBypassID", 5, "MByp"},
                                                                    {"MasterBypassID", 7, "MstByp"},
                                                                    {"MasterBypassID", 8, "Mast Byp"},
                                                                    {"MasterBypassID", 12, "Mast Byp"},
                                                                    {"MasterBypassID", 13, "Master Bypass"},
                                                                    {"0", 2, "Ga"},
                                                                    {"0", 9, "Gain"}};
    // The longest name that fits is taken: 12 characters still give "Mast Byp", and 13 the full
    // name. If none fits, the shortest is returned even though it is longer than asked for. The
    // plug-in's own names have no short forms and are cut off.
    for (const auto& [id, length, name] : names) {
        EXPECT_EQ(instance.effect.GetParameterNameOfLength(id, &text, length), 0);
        EXPECT_EQ(text, name);
    }
    for (const auto& [value, length, expected] : {std::tuple(0.0, 1, "Off"), {1.0, 7, "Byp"}, {1.0, 8, "Bypassed"}}) {
        instance.effect.GetParameterStringFromValue(kAAXMasterBypassID, value, &text, length);
        EXPECT_EQ(text, expected);
    }
    EXPECT_EQ(instance.effect.Parameters().GetParameterByID("0")->GetValueString(0.25), "0.250");
    EXPECT_EQ(instance.effect.Parameters().GetParameterByID(kAAXMasterBypassID)->GetValueString(0), "bypass");
}

TEST(AAXParameters, AreListedWithTheirDefaultAndShortNamesOfPlainBytes) {
    Instance instance(2, 2, MakeWordy);
    const AAX_IParameter& listed = *instance.effect.Parameters().GetParameterByID("2");
    // The accent is dropped, and the name is cut at 32 characters.
    EXPECT_EQ(listed.name, "Cafe with a name of forty charac");
    EXPECT_EQ(listed.default_value, 0.25);
    EXPECT_EQ(listed.GetNormalizedValue(), 0.75);
    std::string text;
    EXPECT_EQ(instance.effect.GetParameterName("2", &text), 0);
    // The group comes first and counts towards the same 32 characters, so less of the name is
    // left.
    EXPECT_EQ(text, "Bar - Cafe with a name of forty ");
    // A length of -1 sets no limit. A value above 1 is brought into range before it becomes text,
    // so 1e300 reads as 100.
    for (const auto& [value, length, expected] :
         {std::tuple(0.5, -1, "50.0 percent"), {0.5, 4, "50.0"}, {1e300, 5, "100.0"}}) {
        EXPECT_EQ(instance.effect.GetParameterStringFromValue("2", value, &text, length), 0);
        EXPECT_EQ(text, expected);
    }
    EXPECT_EQ(instance.effect.GetParameterStringFromValue("2", NAN, &text, -1), -20004);
}

TEST(AAXParameters, TakeTheHostsValuesButNoneOfAnUnknownId) {
    Instance instance;
    AAX_CEffectParameters& effect = instance.effect;
    double value = 0;
    EXPECT_EQ(effect.SetParameterNormalizedValue("0", 0.9), 0);
    EXPECT_EQ(effect.GetParameterDefaultNormalizedValue("0", &value), 0);
    EXPECT_EQ(value, 0.5);
    // The whole ID has to be the number of an existing parameter. "0x" starts with a valid one,
    // "2" is one past the last, and the longest doesn't fit into 32 bits.
    for (const AAX_CParamID id : {"", "x", "0x", "-1", "2", "99999999999"}) {
        EXPECT_EQ(effect.UpdateParameterNormalizedValue(id, 0.1, 0), -20004) << id;
        EXPECT_EQ(effect.SetParameterNormalizedValue(id, 0.1), -20004) << id;
        EXPECT_EQ(effect.GetParameterNormalizedValue(id, &value), -20004) << id;
    }
    EXPECT_EQ(effect.UpdateParameterNormalizedValue("0", NAN, 0), -20004);
    // Still the value from the beginning: neither the unknown IDs nor the NaN have changed it.
    EXPECT_EQ(instance.plugin.GetParameter(0), 0.9);
    effect.SetParameterNormalizedRelative("0", 0.3);
    // 0.9 and 0.3 would make 1.2, so the sum is held at 1.
    EXPECT_EQ(instance.plugin.GetParameter(0), 1);

    // The bypass is on from exactly 0.5. The plug-in and the packet for the rendering have to
    // agree on it.
    for (const double bypass : {0.5, 0.4999}) {
        effect.UpdateParameterNormalizedValue(kAAXMasterBypassID, bypass, 0);
        EXPECT_EQ(instance.plugin.IsBypassed(), bypass == 0.5);
        EXPECT_EQ(instance.host.bypass_packet, bypass == 0.5);
    }
}

TEST(AAXParameters, AreTouchedOnceAndReleasedWithoutAudioAndIgnoreTheEcho) {
    Instance instance;
    AAXHost& host = instance.host;
    // Two values are sent before the host idles; below, they arrive as one edit with the last
    // value.
    for (const double value : {0.2, 0.3}) {
        instance.plugin.SetParameter(1, value, false);
        instance.plugin.SendAutomationToHost(1, value);
    }
    instance.Levels({0, 0});
    // Rendering a block must not call the host's edit functions; the edits wait for Idle.
    EXPECT_THAT(host.edits, IsEmpty());
    // The release comes some time after the last value, without any further audio, so the host has
    // to idle repeatedly.
    EXPECT_TRUE(Eventually([&] {
        host.Idle();
        return host.edits.size() == 3;
    }));
    EXPECT_THAT(host.edits, ElementsAre("touch 1", "set 1", "release 1"));
    // The host's answer to the edit must not overwrite what the plug-in has set.
    EXPECT_EQ(instance.plugin.GetParameter(1), 0.3);

    host.edits.clear();
    instance.plugin.SendAutomationToHost(1, 0.3);
    instance.plugin.SendAllAutomationToHost();
    dynamic_cast<YAudioPluginAdapter&>(instance.effect).SendBypassAutomation(true);
    host.Idle();
    // One Idle delivers everything. Parameter 1 was sent twice but is set once, and parameter 0
    // and the bypass are set without being touched.
    EXPECT_THAT(host.edits, ElementsAre("touch 1", "set 1", "set 0", "release 1", "set MasterBypassID"));
}

TEST(AAXParameters, HaveTheLastValueWhoeverSetIt) {
    Instance instance;
    ExpectTheLastChangeCounts(instance.host, instance.plugin);
}

TEST(AAXInstance, ReportsItsLatencyAtOnceAndEachChangeLater) {
    AAXHost host(2, 2, Make);
    last_made->latency = 10;
    host.Start(48000, 512);
    EXPECT_EQ(host.Latency(), 10);
    last_made->latency = 20;
    last_made->InitProcessing();
    // The plug-in has announced its new latency, but the host hears of it only when it idles.
    EXPECT_EQ(host.Latency(), 10);
    host.Idle();
    EXPECT_EQ(host.Latency(), 20);
}

TEST(AAXChunks, AreTwoAndABadOneChangesNothing) {
    Instance instance;
    AAXHost& host = instance.host;
    int32_t count = 0;
    // Starts at 1 to show that a failed call writes 0 and doesn't leave the ID as it was.
    AAX_CTypeID id = 1;
    instance.effect.GetNumberOfChunks(&count);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(instance.effect.GetChunkIDFromIndex(2, &id), -20006);
    EXPECT_EQ(id, 0u);
    for (int32_t index = 0; index < count; ++index) {
        host.SetParameter(0, 0.25);
        const std::vector<uint8_t> saved = host.SaveChunk(index);
        host.SetParameter(0, 0.75);
        // With its last byte missing the chunk is refused as a whole, so the parameter keeps 0.75.
        // The complete chunk then restores 0.25, and this holds for either of the two.
        EXPECT_EQ(host.LoadChunk(index, {saved.begin(), saved.end() - 1}), -20008);
        EXPECT_EQ(host.GetParameter(0), 0.75);
        EXPECT_EQ(host.LoadChunk(index, saved), 0);
        EXPECT_EQ(host.GetParameter(0), 0.25);
    }

    std::vector<uint8_t> room(100);
    // Three bytes of room are too few for the chunk, and the call has to report that instead of
    // writing past the end.
    AAX_SPlugInChunk chunk{0, room}, small{0, std::span(room).first(3)};
    EXPECT_EQ(instance.effect.GetChunk(kManufacturerCode, &small), -20004);
    EXPECT_EQ(instance.effect.GetChunk(kManufacturerCode, &chunk), 0);
    // Refused are a negative size and one that is larger than the three bytes present.
    for (const int32_t size : {-1, chunk.size}) {
        small.size = size;
        EXPECT_EQ(instance.effect.SetChunk(kManufacturerCode, &small), -20008);
    }
}

TEST(AAXChunks, AreNeverThoseOfASizeThatWasAskedForLongAgo) {
    Instance instance;
    int32_t size = 0;
    // Asks for a size and doesn't fetch the chunk. A state kept from this moment must not turn up
    // in a later chunk.
    instance.effect.GetChunkSize(kManufacturerCode, &size);
    instance.host.SetParameter(0, 0.25);
    const std::vector<uint8_t> saved = instance.host.Save();

    instance.host.SetParameter(0, 0.75);
    std::vector<uint8_t> unannounced(size);
    AAX_SPlugInChunk chunk{0, unannounced};
    // Fetched without asking for the size again, so it has to hold the present 0.75 and not the
    // 0.25 of the last save.
    instance.effect.GetChunk(kManufacturerCode, &chunk);

    EXPECT_TRUE(instance.host.Load(saved));
    EXPECT_EQ(instance.host.GetParameter(0), 0.25);
    EXPECT_TRUE(instance.host.Load(unannounced));
    EXPECT_EQ(instance.host.GetParameter(0), 0.75);
}

TEST(AAXRendering, FillsEveryOutputOfEveryConfiguration) {
    EXPECT_THAT(Instance(1, 1).Levels({0.5f}), ElementsAre(0.5f));
    // One input feeds both outputs.
    EXPECT_THAT(Instance(1, 2).Levels({0.5f}), ElementsAre(0.5f, 0.5f));
    EXPECT_THAT(Instance(1, 2, Make<8>).Levels({0.5f}), ElementsAre(0.5f, 0.5f));  // with "Surround" on
    EXPECT_THAT(Instance(2, 2).Levels({0.5f, 0.25f}), ElementsAre(0.5f, 0.25f));
    // The stereo plug-in uses the first two channels. The third input isn't heard, and the outputs
    // beyond are silenced rather than left at 7.
    EXPECT_THAT(Instance(3, 4).Levels({0.5f, 0.25f, 1}), ElementsAre(0.5f, 0.25f, 0, 0));
    EXPECT_THAT(Instance(8, 8, Make<8>).Levels(std::vector<float>(8)), Each(0));

    Instance buses(1, 1, Make<2, 1, 2>);
    EXPECT_THAT(buses.host.registry.components.back()->stems, ElementsAre("Output 02"));
    // One main output and the two channels of the second bus make three.
    EXPECT_THAT(buses.Levels({0}), ElementsAre(0, 0, 0));
}

// The gains differ, so each pair of samples shows whether its own instance has processed it.
TEST(AAXRendering, OneCallServesSeveralInstances) {
    Instance instances[2];
    instances[0].host.SetParameter(0, 0.25);
    instances[1].host.SetParameter(0, 0.5);
    const int32_t length = 1;
    float samples[2][2] = {{1, 1}, {1, 1}};
    float* channels[2][2] = {{samples[0], samples[0] + 1}, {samples[1], samples[1] + 1}};
    YAudioPluginAAXAdapter* adapters[2];
    // Fields that aren't filled in below stay zero, so this call has no MIDI and no side-chain.
    RenderContext contexts[2] = {};
    for (const int i : {0, 1}) {
        // Lets the effect write its adapter pointer into the field, as the callback finds its
        // instance only through the context.
        instances[i].effect.ResetFieldData(RenderContext::kAdapter, &adapters[i], sizeof(void*));
        // Input and output are the same buffers, so this also covers processing in place.
        contexts[i].inputs = contexts[i].outputs = channels[i];
        contexts[i].length = &length;
        contexts[i].adapter = &adapters[i];
    }
    void* const call[] = {&contexts[0], &contexts[1]};
    YAudioPluginAAXAdapter::YAAXProcessCallback(std::begin(call), std::end(call));
    EXPECT_THAT(samples, ElementsAre(Each(0.25f), Each(0.5f)));
}

TEST(AAXRendering, AFailedBlockIsSilentAndTheNextOneIsNot) {
    Instance instance;
    // One fault lies in the plug-in and the other in the host's MIDI. The outputs hold 7
    // beforehand, so zeros mean that the failed block was cleared, and the following block shows
    // that the fault left nothing behind.
    for (bool* fault : {&instance.plugin.broken, &instance.host.midi_fails}) {
        *fault = true;
        EXPECT_THAT(instance.Levels({1, 1}), ElementsAre(0, 0));
        *fault = false;
        EXPECT_THAT(instance.Levels({1, 1}), ElementsAre(1, 1));
    }
}

TEST(AAXRendering, TheSideChainIsOneChannelOrNone) {
    Instance instance(2, 2, Make<2, 2>);
    EXPECT_THAT(instance.Levels({0.5f, 0.25f}), ElementsAre(0.5f, 0.25f));
    EXPECT_THAT(instance.plugin.side_chain, Each(FloatNear(0, 1e-6f)));
    instance.host.side_chain_connected = true;
    // The third input is the side-chain, and its single channel reaches all side-chain channels of
    // the plug-in.
    EXPECT_THAT(instance.Levels({0.5f, 0.25f, 0.125f, 1}), ElementsAre(0.5f, 0.25f));  // the last isn't ours
    EXPECT_THAT(instance.plugin.side_chain, Each(FloatNear(0.125f, 1e-6f)));
}

TEST(AAXRendering, PassesMIDIBothWaysAndSurvivesAFlood) {
    Instance instance;
    instance.host.midi_in = {{5, {0x91, 60, 127}}};
    instance.host.Render({std::vector<float>(1024)});
    // The test plug-in raises the note by 12 and lowers the velocity by 1, which proves that the
    // message went through it. Time and channel are kept.
    EXPECT_THAT(instance.host.midi_out, ElementsAre(MIDIMessage{5, {0x91, 72, 126}}));
    for (int i = 0; i < 5000; ++i) instance.plugin.GenerateNote(0, 0, 60, 1, true);
    instance.Levels({0, 0});
    // Of the 5000 notes 1024 get out in this block; the one before them is left from the first
    // part.
    EXPECT_EQ(instance.host.midi_out.size(), 1u + 1024);
}

TEST(AAXRendering, FollowsTheTransport) {
    // The steps run in order on one instance. At 9.5 in 3/4 the bar starts at 9; a signature of
    // 0/4 counts as four beats, so 9.75 lies in the bar from 8. The first block is a jump and not
    // yet playing, although the host says that it plays, and going back to 1 while stopped is no
    // jump. Without a cycle its end is -1.
    const struct {
        Transport transport;
        double bar_start, cycle_end;
        bool playing, jumped;
    } steps[] = {
        {{.tempo = 90, .position = 9.5, .signature = {{3, 4}}, .playing = true}, 9, -1, false, true},
        {{.position = 9.75, .signature = {{0, 4}}, .cycle = {{8, 12}}, .playing = true}, 8, 12, true, false},
        {{.position = 1, .signature = {}}, 0, -1, false, false},
    };
    Instance instance;
    const YMIDIState& seen = instance.plugin.Transport();
    for (const auto& step : steps) {
        instance.host.transport = step.transport;
        instance.Levels({0, 0});
        EXPECT_EQ(std::tie(seen.tempo, seen.position), std::tie(*step.transport.tempo, *step.transport.position));
        EXPECT_EQ(std::tie(seen.bar_start, seen.cycle_end, seen.playing, seen.jumped),
                  std::tie(step.bar_start, step.cycle_end, step.playing, step.jumped));
    }
}

}  // namespace
