/*
 * Drives a small test plug-in through the VST 3 interfaces and checks both ends: what the host
 * hears and what the plug-in then holds. A factory takes the plug-in from a global slot, and
 * Instance keeps a reference to it beside the host that loads it. Many tests follow one value that
 * comes in by a block, a lane or setParamNormalized, or goes out by SendAutomationToHost or
 * ReportValuesChanged, and compare the two sides afterwards. The order of calls is the substance
 * of these tests: news from another thread waits until the host calls in, for which GetParameter
 * on the host often serves.
 */
#include "audio/formats/vst3/adapter.h"

#include <gmock/gmock.h>

#include <thread>

#include "audio/formats/adapter_checks.h"
#include "audio/formats/mock_editor.h"
#include "audio/formats/shell/create_plugin.h"
#include "audio/formats/transport_steps.h"
#include "audio/formats/vst3/factory.h"
#include "base/core/threads/gui_thread.h"
#include "support/host/vst3_host.h"
#include "support/plugins/test_plugin.h"

using namespace Vst3;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The slot through which a test hands its plug-in to the factory. Creation moves it out, so a
// second creation without a refill gets a null pointer, which the first factory test relies on.
std::unique_ptr<YAudioPlugin> next_plugin;

// Its instances get the next plug-in.
PluginFactory& Factory() {
    // Built on the first call and shared by all tests. The lambda needs no capture because the
    // slot has static storage, and it reads the slot when an instance is created, not when the
    // factory is made.
    static PluginFactory factory("Test plug-in", YFourCharacters("Test"), [] { return std::move(next_plugin); });
    return factory;
}

PluginFactory& FactoryOf(std::unique_ptr<TestPlugin> plugin) {
    // A plug-in that still lay in the slot unclaimed would be destroyed here.
    next_plugin = std::move(plugin);
    return Factory();
}

// The small plug-in behind its adapter in this process, so that both ends can be seen.
struct Instance {
    // The reference is taken from the pointer before the pointer is moved away. This works because
    // members are initialised in the order of their declaration, whatever the order in this list.
    explicit Instance(std::unique_ptr<TestPlugin> made = std::make_unique<TestPlugin>())
        : plugin(*made), host(FactoryOf(std::move(made))) {}

    tresult Arrange(std::vector<SpeakerArrangement> inputs, std::vector<SpeakerArrangement> outputs) {
        // The counts go with the pointers, so empty lists can be passed too: data() of an empty
        // vector may be null, and its count is 0.
        return host.processor->setBusArrangements(inputs.data(), static_cast<int32_t>(inputs.size()), outputs.data(),
                                                  static_cast<int32_t>(outputs.size()));
    }
    std::vector<SpeakerArrangement> Arrangements(BusDirection direction) {
        std::vector<SpeakerArrangement> all;
        SpeakerArrangement one;
        // The number of buses found so far is also the next index to ask for, so the loop ends at
        // the first index that is refused. With one bus, index 0 is taken and index 1 ends it.
        while (host.processor->getBusArrangement(direction, static_cast<int32_t>(all.size()), one) == kResultOk) {
            all.push_back(one);
        }
        return all;
    }

    // Must stay declared before the host. Otherwise the host's initialiser would empty the pointer
    // first and this reference would be bound through null. It owns nothing.
    TestPlugin& plugin;
    VST3Host host;
};

// An arrangement is a mask with one bit for each speaker: 1 << 19 has one bit set and so one
// channel, 0x3F has six.
constexpr SpeakerArrangement kMono = 1 << 19, k51 = 0x3F;

// A host that restarts by storing and loading the state.
class RestartingHost final : public Counted<IComponentHandler> {
public:
    explicit RestartingHost(Instance& instance) : instance_(instance) {
        // Takes the place of the handler that the host has set, so restart requests arrive here.
        // The instance has to outlive this object, which keeps a plain reference to it.
        instance.host.controller->setComponentHandler(this);
    }

    tresult beginEdit(ParamID) override { return kResultOk; }
    tresult performEdit(ParamID, ParamValue) override { return kResultOk; }
    tresult endEdit(ParamID) override { return kResultOk; }
    tresult restartComponent(int32_t flags) override {
        restarts.push_back(flags);
        // Saved before the value changes, so this state is already out of date when it is loaded
        // two lines on. A load that took everything from it would throw away the 0.625.
        const std::vector<uint8_t> state = instance_.host.Save();
        instance_.plugin.SetParameter(0, 0.625, false);  // the user goes on
        instance_.host.Load(state);
        return kResultOk;
    }

    std::vector<int32_t> restarts;  // their flags

private:
    Instance& instance_;
};

}  // namespace

TEST(VST3Factory, GivesNoInstanceThatDoesNotWork) {
    EXPECT_THROW(VST3Host{Factory()}, std::runtime_error);  // nothing was created
    // Here the creating function throws, whereas above it returned null. The host's constructor
    // has to fail in the same way for both.
    PluginFactory failing("", 0, []() -> std::unique_ptr<YAudioPlugin> { throw YException("No effect."); });
    EXPECT_THROW(VST3Host{failing}, std::runtime_error);

    next_plugin = std::make_unique<TestPlugin>();
    // Starts as its own address, just to be something other than null. The null found afterwards
    // then proves that the refusal has cleared it.
    void* object = &object;
    // The wrong id has sixteen characters, the length of a class id, so comparing the full length
    // stays within the literal.
    EXPECT_EQ(Factory().createInstance("another class id", IComponent::iid.bytes.data(), &object), kNoInterface);
    EXPECT_EQ(object, nullptr);
    // The plug-in must still be in the slot, which shows that the id is checked before anything is
    // created. The exchange also empties the slot for the tests that follow.
    EXPECT_TRUE(std::exchange(next_plugin, nullptr));
}

TEST(VST3Factory, TellsWhatThePluginIs) {
    PClassInfo2 info;
    ASSERT_EQ(Factory().getClassInfo2(0, &info), kResultOk);
    // The id fills its sixteen bytes and has no terminating zero, so the length has to be given:
    // "Korvane " is eight characters and "TestTest" another eight.
    EXPECT_EQ(std::string(info.cid, sizeof info.cid), "Korvane TestTest");
    EXPECT_STREQ(info.category, "Audio Module Class");
    EXPECT_STREQ(info.subCategories, "Fx|EQ");
    EXPECT_STREQ(info.vendor, "Korvane");
    // There is one class, so index 1 is already out of range.
    EXPECT_NE(Factory().getClassInfo2(1, &info), kResultOk);
}

TEST(VST3Adapter, IsOneObjectWithManyFaces) {
    Instance instance;
    const auto& component = instance.host.component;
    // By the rules of this object model, asking for FUnknown gives the same pointer from whichever
    // interface one asks. Hosts can compare it to tell whether two interfaces belong to one
    // object.
    const auto identity = Query<FUnknown>(component.get());
    EXPECT_EQ(Query<FUnknown>(instance.host.processor.get()), identity);
    EXPECT_EQ(Query<FUnknown>(instance.host.controller.get()), identity);
    EXPECT_TRUE(Query<IPluginBase>(component.get()));
    EXPECT_TRUE(Query<IMidiMapping>(component.get()));
    EXPECT_EQ(Query<IUnitInfo>(component.get())->getUnitCount(), 0);
    constexpr TUID connection_point{0x70A4156F, 0x6E6E4026, 0x989148BF, 0xAA60D8D1};
    // Not null beforehand, so that the check below shows the refusal writing null.
    void* object = &object;
    EXPECT_EQ(component->queryInterface(connection_point.bytes.data(), &object), kNoInterface);
    EXPECT_EQ(object, nullptr);
    EXPECT_EQ(instance.plugin.HostSetup().GetFormatIndex(), 1);
}

TEST(VST3Adapter, ListsItsBuses) {
    const struct {
        int32_t per_group, input_groups, output_groups;
        // An entry is the bus's name, a space and its channel count, then " aux" for an auxiliary
        // bus. "Stereo Out 1 2" is therefore the bus "Stereo Out 1" with 2 channels.
        std::vector<std::string> buses;
    } cases[] = {
        {2, 1, 1, {"Stereo In 2", "Stereo Out 2", "Midi In 16", "Midi Out 16"}},
        {2, 2, 2, {"Stereo In 2", "Sidechain 2 aux", "Stereo Out 1 2", "Stereo Out 2 2", "Midi In 16", "Midi Out 16"}},
        {2, 0, 1, {"Stereo Out 2", "Midi In 16", "Midi Out 16"}},
    };
    for (const auto& c : cases) {
        Instance instance(std::make_unique<TestPlugin>(c.per_group, c.input_groups, c.output_groups));
        std::vector<std::string> buses;
        // Audio before events, and inputs before outputs within each: the expected lists above are
        // written in this order.
        for (const MediaType type : {kAudio, kEvent}) {
            for (const BusDirection direction : {kInput, kOutput}) {
                BusInfo info;
                // No count is asked for. The first index that is refused ends the list, so a
                // direction without buses, such as the audio inputs of the third case, adds
                // nothing.
                for (int32_t i = 0; instance.host.component->getBusInfo(type, direction, i, info) == kResultOk; ++i) {
                    buses.push_back(YString(info.name).UTF8() + " " + std::to_string(info.channelCount));
                    if (info.busType == kAux) buses.back() += " aux";
                }
            }
        }
        EXPECT_EQ(buses, c.buses);
    }
}

TEST(VST3Adapter, FitsItselfToTheTrack) {
    const struct {
        // The steps run one after the other on the same instance, so what a step leaves is where
        // the next begins. The last step passes empty lists and expects the mono input and stereo
        // output of the step before.
        std::vector<SpeakerArrangement> inputs, outputs, inputs_after, outputs_after;
        // A refusal doesn't mean that nothing changes. In the fifth step the six-channel output is
        // refused, yet the output goes from mono to stereo, and the channels prepared go from 1 to
        // 2.
        tresult result;
        int32_t channels;
    } steps[] = {
        {{k51}, {k51}, {kStereo}, {kStereo}, kResultFalse, 2},
        {{kMono}, {kMono}, {kMono}, {kMono}, kResultOk, 1},
        {{kMono}, {kStereo}, {kMono}, {kStereo}, kResultOk, 2},  // only one side changes
        {{kMono}, {kMono}, {kMono}, {kMono}, kResultOk, 1},
        {{kMono}, {k51}, {kMono}, {kStereo}, kResultFalse, 2},
        {{}, {}, {kMono}, {kStereo}, kResultOk, 2},
    };
    Instance instance;
    instance.host.Start(48000, 64);
    for (const auto& step : steps) {
        // Read before the arrangement, since that may prepare the plug-in anew. Added to the count
        // below as 0 or 1: going from 2 channels to 1 must prepare exactly once more, and staying
        // at 2 not at all.
        const bool changes = instance.plugin.prepared_channels != step.channels;
        const int32_t prepared = instance.plugin.prepared;
        EXPECT_EQ(instance.Arrange(step.inputs, step.outputs), step.result);
        EXPECT_EQ(instance.Arrangements(kInput), step.inputs_after);
        EXPECT_EQ(instance.Arrangements(kOutput), step.outputs_after);
        EXPECT_EQ(instance.plugin.prepared_channels, step.channels);
        EXPECT_EQ(instance.plugin.prepared, prepared + changes);
        for (const auto& channel : instance.host.Render({{0.5f}, {0.5f}})) EXPECT_THAT(channel, ElementsAre(0.5f));
    }
}

TEST(VST3Adapter, KeepsTheSideChainApart) {
    Instance instance(std::make_unique<TestPlugin>(2, 2));
    instance.host.Start(48000, 64);
    // Two groups of two channels go in and just the first two values come out: 0.3 and 0.4 belong
    // to the side chain and must not be mixed into the output.
    EXPECT_EQ(instance.host.Render({{0.1f}, {0.2f}, {0.3f}, {0.4f}}), (Audio{{0.1f}, {0.2f}}));
}

TEST(VST3Adapter, RefusesWhatItCannotProcess) {
    Instance instance;
    // Asks for 64-bit samples. The setup and the query below have to give the same answer, or a
    // host that trusts one of them would send buffers that can't be read.
    ProcessSetup setup = {kRealtime, kSample64, 64, 48000};
    EXPECT_EQ(instance.host.processor->setupProcessing(setup), kResultFalse);
    EXPECT_EQ(instance.host.processor->canProcessSampleSize(kSample64), kResultFalse);
}

TEST(VST3Adapter, IsSilentWhenABlockFails) {
    Instance instance;
    ExpectSilenceWhenABlockFails(instance.host, instance.plugin);
}

// Else the host takes the sound for silence.
TEST(VST3Adapter, TellsThatItsOutputSounds) {
    Instance instance;
    instance.host.Start(48000, 64);
    float in[] = {0.5f}, out[] = {0};
    float *inputs[] = {in, in}, *outputs[] = {out, out};
    // The 3 marks both output channels as silent beforehand, one bit for each. The 0 checked below
    // can then only come from process clearing them.
    AudioBusBuffers input{2, 0, inputs}, output{2, 3, outputs};
    ProcessData data{.numSamples = 1, .numInputs = 1, .numOutputs = 1, .inputs = &input, .outputs = &output};
    instance.host.processor->process(data);
    EXPECT_EQ(out[0], 0.5f);
    EXPECT_EQ(output.silenceFlags, 0u);
}

TEST(VST3Adapter, ListsParametersByTheirIds) {
    Instance instance;
    IEditController& controller = *instance.host.controller;
    // The plug-in's own 2 parameters come first, then the bypass at index 2, then 130 MIDI
    // controllers at indices 3 to 132.
    ASSERT_EQ(controller.getParameterCount(), 2 + 1 + 130);
    const struct {
        int32_t index;
        // An id isn't an index. The controllers count up from 10000, so index 132 has the id 10000
        // + 132 - 3 = 10129.
        ParamID id;
        const char* title;
        // A step count of 0 means a continuous value and 1 a switch with two states.
        int32_t steps, flags;
    } cases[] = {
        {0, 0, "Gain", 0, ParameterInfo::kCanAutomate},
        {2, 32767, "Bypass", 1, ParameterInfo::kCanAutomate | ParameterInfo::kIsBypass},
        {3, 10000, "Controller 1", 0, 0},
        {132, 10129, "Controller 130", 0, 0},
    };
    for (const auto& c : cases) {
        ParameterInfo info;
        ASSERT_EQ(controller.getParameterInfo(c.index, info), kResultOk);
        EXPECT_EQ(info.id, c.id);
        EXPECT_EQ(YString(info.title).UTF8(), c.title);
        EXPECT_EQ(info.stepCount, c.steps);
        EXPECT_EQ(info.flags, c.flags);
    }
    ParameterInfo info;
    // One past the last index, then a negative one: both ends of the range are refused.
    EXPECT_EQ(controller.getParameterInfo(133, info), kResultFalse);
    EXPECT_EQ(controller.getParameterInfo(-1, info), kResultFalse);

    String128 text;
    // A switch has no value between its two states, so 0.7 has to read as the upper one.
    EXPECT_EQ(controller.getParamStringByValue(32767, 0.7, text), kResultOk);
    EXPECT_EQ(YString(text), YString("On"));
}

TEST(VST3Adapter, TakesTheLastValueOfEachParameter) {
    Instance instance;
    VST3Host& host = instance.host;
    host.SetParameter(0, 0.75);  // in a block without sound
    EXPECT_EQ(host.GetParameter(0), 0.75);
    host.Start(48000, 64);
    host.SetParameterById(32767, 1);
    host.SetParameterById(5000, 1);  // nobody's
    // NaN fails all ordered comparisons, so it can slip through a range check. It must be dropped
    // and leave the 0.75 from before in place.
    host.SetParameter(0, std::numeric_limits<double>::quiet_NaN());
    host.Render({{0}});
    EXPECT_EQ(host.GetParameter(0), 0.75);
    EXPECT_TRUE(instance.plugin.IsBypassed());
}

TEST(VST3Adapter, LosesNoParameterChangeWhileTheSettingsAreLocked) {
    Instance instance;
    VST3Host& host = instance.host;
    host.Start(48000, 64);
    {
        // Held by this thread while another one renders. Since this thread waits in join, a render
        // that waited for the lock would never return, and the test would hang.
        const YAudioPlugin::ConfigurationGuard loading(instance.plugin);
        std::thread([&] {
            host.SetParameter(0, 0.25);
            host.SetParameter(1, 0.125);
            // This block brings both values while they can't be applied. Parameter 0 is
            // overwritten by the next block, but 0.125 for parameter 1 comes in this one alone and
            // has to be kept.
            host.Render({{1}});
            host.SetParameter(0, 0.5);
            EXPECT_EQ(host.Render({{1}, {1}}), (Audio{{0}, {0}}));
        }).join();
        // The plug-in still has its old value, and the next line shows the host reading another
        // one. Both are right while the lock is held.
        EXPECT_EQ(instance.plugin.GetParameter(0), 1);
        EXPECT_EQ(host.GetParameter(0), 0.5);  // what the host has announced
    }
    // The first block after the lock is released brings no new values and applies those that
    // waited: an input of 1 at a gain of 0.5 gives 0.5.
    EXPECT_EQ(host.Render({{1}, {1}}), (Audio{{0.5}, {0.5}}));
    EXPECT_EQ(host.GetParameter(1), 0.125);
}

TEST(VST3Adapter, AnExportHasNoSilentHoles) {
    Instance instance;
    ExpectNoHoleInAnExport(instance.host, instance.plugin);
}

TEST(VST3Adapter, AnExportWaitsForNoValue) {
    Instance instance;
    ExpectAnExportWaitsForNoValue(instance.host, instance.plugin);
}

TEST(VST3Adapter, FollowsTheTransport) {
    Instance instance;
    // The second step sends a time signature of 0/0, which can't be used for bars. The numbers
    // expected are those of the first step, and the playing flag alone differs.
    ExpectTransport(instance.host, instance.plugin, Transport{.position = {}},
                    {
                        {"moves while it stands", Transport{.position = 50}, 120, 50, 48, 4, -1, false, false},
                        {"starts there", Transport{.position = 50, .signature = {{0, 0}}, .playing = true}, 120, 50, 48,
                         4, -1, true, false},
                    });
}

TEST(VST3Adapter, PassesNotesBothWays) {
    // The plug-in answers a note with the one an octave higher, 60 with 72, at the same place in
    // the block. Thus an answer can't be mistaken for the input passed through.
    const MIDIMessage on = {3, {0x91, 60, 127}}, off = {40, {0x81, 60, 0}};
    const MIDIMessage answer_on = {3, {0x91, 72, 127}}, answer_off = {40, {0x81, 72, 0}};
    Instance instance;
    VST3Host& host = instance.host;
    host.Start(48000, 64);
    const Audio block = {std::vector<float>(64)};
    // The third message is a MIDI clock tick, not a note, and must bring no answer. It also stands
    // last in the list though its place in the block is the first.
    host.midi_in = {on, off, {0, {0xF8, 0, 0}}};
    host.Render(block);
    EXPECT_THAT(std::exchange(host.midi_out, {}), ElementsAre(answer_on, answer_off));

    host.takes_midi = false;  // what this host doesn't take must not come to the next one
    host.midi_in = {on, off};
    host.Render(block);
    host.takes_midi = true;
    host.Render(block);
    EXPECT_THAT(host.midi_out, IsEmpty());

    ParamID pedal = 0;  // VST 3 has no controllers, only parameters
    const auto mapping = Query<IMidiMapping>(host.component.get());
    // Controllers run from 0 to 129, so 130 and -1 lie just outside on either side.
    EXPECT_EQ(mapping->getMidiControllerAssignment(0, 0, 130, pedal), kResultFalse);
    EXPECT_EQ(mapping->getMidiControllerAssignment(0, 0, -1, pedal), kResultFalse);
    ASSERT_EQ(mapping->getMidiControllerAssignment(0, 0, 64, pedal), kResultOk);
    // The pedal reaches the plug-in through the parameter found for controller 64, the sustain
    // pedal. At 1 it is held down while the note below begins and ends, and the later 0 lifts it.
    host.SetParameterById(pedal, 1);
    host.midi_in = {{0, {0x90, 60, 127}}, {1, {0x80, 60, 0}}};
    host.Render(block);
    EXPECT_EQ(host.midi_out.size(), 2u);
    host.SetParameterById(pedal, 0);
    host.Render(block);
    EXPECT_EQ(host.midi_out.size(), 3u);
}

TEST(VST3Adapter, TellsTheHostWhatTheUserTurns) {
    Instance instance;
    VST3Host& host = instance.host;
    instance.plugin.SendAutomationToHost(0, 0.25);
    instance.plugin.SendAutomationToHost(2, 0.5);  // nobody's
    // No "end 0" yet: the gesture stays open, since more moves may follow. Closing the editor is
    // one thing that ends it.
    EXPECT_THAT(host.edits, ElementsAre("begin 0", "perform 0"));
    EXPECT_EQ(host.GetParameter(0), 1);  // the host's echo is ignored
}

TEST(VST3Adapter, SendsWhatACommandHasChangedAndNothingElse) {
    Instance instance;
    ExpectTheHostHearsWhatACommandHasChanged(instance.host, instance.plugin);
    // Clears what the check above has left, so that the lists and counts below belong to this one
    // command.
    instance.host.edits.clear();
    instance.host.state_changes = 0;
    instance.plugin.SetParameter(0, 0.5, false);
    instance.plugin.ReportValuesChanged();
    // A command is a complete edit, with its end, unlike a move of the user's hand. Parameter 1
    // hasn't changed and so isn't mentioned.
    EXPECT_THAT(instance.host.edits, ElementsAre("begin 0", "perform 0", "end 0"));
    EXPECT_EQ(instance.host.state_changes, 1);  // there may be more than the parameters
}

TEST(VST3Adapter, TheLastChangeCountsWhoeverMadeIt) {
    Instance instance;
    ExpectTheLastChangeCounts(instance.host, instance.plugin);
}

TEST(VST3Adapter, LosesNoPrecisionToRoundedCopies) {
    Instance instance;
    ExpectNoPrecisionIsLostToRoundedCopies(instance.host, instance.plugin);
}

TEST(VST3Adapter, SendsOnceWhatTheUsersMoveHasDriven) {
    for (const bool by_command : {false, true}) {
        Instance instance;
        ExpectTheHostHearsOnceWhatTheUsersMoveHasDriven(instance.host, instance.plugin, by_command);
        EXPECT_THAT(instance.host.edits, testing::Not(testing::Contains("begin 1"))) << "It would be recorded.";
    }
}

// The host's automation may move a multiparameter meanwhile.
TEST(VST3Adapter, LetsTheHostRecordWhatACommandHasChangedAlone) {
    Instance instance;
    instance.plugin.DriveParameter(1, 0.6);
    instance.plugin.SetParameter(0, 0.5, false);
    instance.plugin.ReportValuesChanged();
    // Parameter 1 was driven and not set by the command. It is told without a begin and an end,
    // which tells the host its value but not that a user's gesture should be recorded.
    EXPECT_THAT(instance.host.edits, ElementsAre("begin 0", "perform 0", "end 0", "perform 1"));
    instance.host.edits.clear();
    instance.plugin.SetParameter(1, 0.125, false);
    instance.plugin.ReportValuesChanged();
    // The same parameter is bracketed once a command sets it: what counts is who moved it last,
    // not which one it is.
    EXPECT_THAT(instance.host.edits, ElementsAre("begin 1", "perform 1", "end 1"));
}

// In Latch it has no other value than the control's, which follows our edits.
TEST(VST3Adapter, ALaneThatYieldsToEditsUndoesNoCommand) {
    // The lane either stands still at 0.25 or has moved on to 0.3 by the time the host hears of
    // the command. Neither may win over the 0.75.
    for (const double next : {0.25, 0.3}) {
        Instance instance;
        instance.host.Start(48000, 64);
        const auto play = [&] { instance.host.Render({std::vector<float>(64)}); };
        instance.host.automation_lanes[0] = 0.25;
        play();
        // What is sent from the GUI thread reaches the host later, when it next calls in. That
        // leaves a gap in which the lane can still bring its old value.
        YGuiThread::Call([&] {
            instance.plugin.SetParameter(0, 0.75, false);
            instance.plugin.ReportValuesChanged();
        });
        instance.host.automation_lanes[0] = next;
        play();
        instance.host.GetParameter(0);  // the moment in which it hears of the command
        EXPECT_EQ(instance.host.Known(0), 0.75);
        instance.host.automation_lanes[0] = 0.75;
        play();
        EXPECT_EQ(instance.plugin.GetParameter(0), 0.75);
    }
}

// Ardour does so while it hears that the edit begins.
TEST(VST3Adapter, AHostThatSaysAgainWhatItBelievesUndoesNoCommand) {
    // 1.0 is the value from before the command, and 0.25 is one that the plug-in hasn't had at
    // all. Both are said before the host has heard of the 0.75.
    for (const double said : {1.0, 0.25}) {
        Instance instance;
        instance.host.Start(48000, 64);
        instance.host.Render({std::vector<float>(64)});
        YGuiThread::Call([&] {
            instance.plugin.SetParameter(0, 0.75, false);
            instance.plugin.ReportValuesChanged();
        });
        instance.host.controller->setParamNormalized(0, said);
        instance.host.GetParameter(0);
        EXPECT_EQ(instance.host.Known(0), 0.75);
        EXPECT_EQ(instance.host.GetParameter(0), 0.75);
    }
}

TEST(VST3Adapter, ALaneThatMovesWhileItYieldsUndoesNoCommand) {
    Instance instance;
    instance.host.Start(48000, 64);
    instance.host.automation_lanes[0] = 0.25;
    instance.host.Render({std::vector<float>(64)});
    instance.host.automation_lanes[0] = 0.5;  // which no block has brought yet
    // Called on the host's own thread this time, so the host knows at once, without a call to
    // GetParameter in between.
    instance.plugin.SetParameter(0, 0.75, false);
    instance.plugin.ReportValuesChanged();
    EXPECT_EQ(instance.host.Known(0), 0.75);
    EXPECT_EQ(instance.plugin.GetParameter(0), 0.75);
}

// Ardour reads a lane before the control is touched, and sends that value after what it was told.
TEST(VST3Adapter, TheLastValueOfALaneThatYieldsUndoesNoCommand) {
    Instance instance;
    instance.host.Start(48000, 64);
    const auto play = [&] { instance.host.Render({std::vector<float>(64)}); };
    instance.host.automation_lanes[0] = 0.25;
    play();
    instance.plugin.SetParameter(0, 0.75, false);
    instance.plugin.ReportValuesChanged();
    // The lane brings 0.25 once more, though the host has already been told 0.75.
    play();
    instance.host.automation_lanes.clear();
    instance.host.controller->setParamNormalized(0, 0.75);  // the control's
    play();
    EXPECT_EQ(instance.plugin.GetParameter(0), 0.75);
}

TEST(VST3Adapter, ALaneBetweenTheStepsOfAChoiceUndoesNoCommand) {
    for (const bool puts_back : {false, true}) {
        Instance instance;
        // Values snap to steps of 0.25, so the lane's 0.3 becomes 0.25 in the plug-in. Comparing
        // what the host repeats with the plug-in's own value would find 0.3 unequal to 0.25 and
        // take it for something new.
        instance.plugin.RoundValuesTo(0.25);
        instance.host.Start(48000, 64);
        const auto play = [&] { instance.host.Render({std::vector<float>(64)}); };
        instance.host.automation_lanes[0] = 0.3;
        play();
        YGuiThread::Call([&] {
            instance.plugin.SetParameter(0, 0.75, false);
            instance.plugin.ReportValuesChanged();
        });
        // In this variant a further block brings 0.3 again before the host hears of the command.
        if (puts_back) play();
        instance.host.controller->setParamNormalized(0, 0.3);  // as it hears that the edit begins
        instance.host.GetParameter(0);
        EXPECT_EQ(instance.host.Known(0), 0.75) << puts_back;
    }
}

// By then a lane that yields has had its say: what it brings half a second after the edit, or after a load, is newer.
TEST(VST3Adapter, AStepOfALaneStaysThoughTheHostsControlSaysTheLastEditLate) {
    for (const bool loads : {false, true}) {
        Instance instance;
        VST3Host& host = instance.host;
        host.Start(48000, 64);
        const auto play = [&] { host.Render({std::vector<float>(64)}); };
        // Taken before the edit, so loading it brings back the value 1.
        const std::vector<uint8_t> project = host.State();
        instance.plugin.SetParameter(0, 0.75, false);
        instance.plugin.SendAutomationToHost(0, 0.75);
        if (loads) {
            host.Load(project);
        } else {
            play();
            play();
            AddMilliseconds(100);
        }
        host.automation_lanes[0] = 0.25;
        play();
        host.controller->setParamNormalized(0, 0.75);
        // With the 100 ms above, this makes the half second since the edit. After a load no such
        // wait is needed.
        if (!loads) AddMilliseconds(400);
        // The lane's 0.25 has to win in the end, over the edit's 0.75 that the control has
        // repeated. It needn't do so in the very first block.
        EXPECT_TRUE(Eventually([&] {
            play();
            return instance.plugin.GetParameter(0) == 0.25;
        })) << loads;
    }
}

// A host whose windows are slow says what it was told when the user has long turned on.
TEST(VST3Adapter, AHostThatHasYetToHearOfAMoveUndoesNothing) {
    for (const bool stands_still : {false, true}) {
        Instance instance;
        VST3Host& host = instance.host;
        host.Start(48000, 64);
        const auto turn_to = [&](double value) {
            YGuiThread::Call([&] {
                instance.plugin.SetParameter(0, value, false);
                instance.plugin.SendAutomationToHost(0, value);
            });
        };
        turn_to(0.5);
        host.GetParameter(0);  // the moment in which it hears of it
        host.Render({std::vector<float>(640)}, {64});
        // More than half a second without a block. If none follows the second move either, the
        // host counts as standing still, and what its control says would otherwise be taken at
        // once.
        std::this_thread::sleep_for(std::chrono::milliseconds(600));
        turn_to(0.25);
        if (!stands_still) host.Render({std::vector<float>(64)});
        // The control repeats the first move, 0.5, after the user has gone on to 0.25. It has to
        // be known as an echo though it isn't the latest value sent.
        host.controller->setParamNormalized(0, 0.5);
        host.GetParameter(0);
        host.Render({std::vector<float>(640)}, {64});
        EXPECT_EQ(instance.plugin.GetParameter(0), 0.25) << stands_still;
    }
}

TEST(VST3Adapter, WhatTheUserTurnsRightAfterACommandStays) {
    Instance instance;
    // Two announcements wait at the same time. The 0.25 is the later one and must remain on both
    // sides, so the command's 0.75 can't be told after it.
    YGuiThread::Call([&] {  // from which the host hears of both later
        instance.plugin.SetParameter(0, 0.75, false);
        instance.plugin.ReportValuesChanged();
        instance.plugin.SetParameter(0, 0.25, false);
        instance.plugin.SendAutomationToHost(0, 0.25);
    });
    instance.host.GetParameter(0);
    EXPECT_EQ(instance.host.Known(0), 0.25);
    EXPECT_EQ(instance.plugin.GetParameter(0), 0.25);
}

// Ardour sends its lanes with every block, also while nothing plays.
TEST(VST3Adapter, AFlatLaneWinsOverWhatDrivesItsParameter) {
    Instance instance;
    instance.host.Start(48000, 64);
    instance.host.automation_lanes[0] = 0.25;
    instance.host.PlaySong(false);
    // Ten blocks of the same value while nothing plays. They mustn't make the lane pass for a host
    // that merely repeats itself.
    instance.host.Render({std::vector<float>(640)}, {64});
    instance.host.PlaySong(true);
    for (int block = 0; block < 3; ++block) {
        // The lane's value hasn't changed since the last block, so dropping repeated values would
        // leave 0.75 here. Compare the host below that repeats all it believes, where the driven
        // value has to win.
        instance.plugin.DriveParameter(0, 0.75);
        instance.host.Render({std::vector<float>(64)});
        EXPECT_EQ(instance.plugin.GetParameter(0), 0.25) << block;
    }
}

// AGC and the limiter are none.
TEST(VST3Adapter, EachHostAsksToSaveTheProjectAfterAChangeOfWhatIsNoParameter) {
    // A plain host, then one for each habit by itself.
    const HostHabits hosts[] = {{}, {.repeats = true}, {.loads_at_play = true}, {.reloads = true}};
    for (int i = 0; i < std::ssize(hosts); ++i) {
        SCOPED_TRACE(i);
        Instance instance;
        VST3Host& host = instance.host;
        host.TakeUp(hosts[i]);
        // Goes round several times because a reminder that works once may fail later, when the
        // host already knows the value it is sent.
        for (int save = 0; save < 4; ++save) {
            host.Save();
            host.reasons_to_save = 0;
            instance.plugin.ReportValuesChanged();
            EXPECT_GT(host.reasons_to_save, 0) << save;
            if (save == 1) instance.plugin.SendAllAutomationToHost();  // a preset
        }
        // Whatever was sent as a reminder, the host must not be left with a wrong value for
        // parameter 1. If it was told nothing, it counts as having the 0.5 it began with.
        EXPECT_EQ(host.Known(1).value_or(0.5), 0.5);
    }
}

// Each of its reasons to save is a step there, and ends the list of what can be done again.
TEST(VST3Adapter, ADragOfWhatIsNoParameterFillsNoUndoListOfQtractors) {
    Instance instance;
    VST3Host& host = instance.host;
    host.TakeUp({.reloads = true});
    // No save comes between these, so after the first few reports the host has nothing new to
    // learn from the others.
    for (int pixel = 0; pixel < 30; ++pixel) instance.plugin.ReportValuesChanged();
    EXPECT_LE(host.reasons_to_save, 2);
}

TEST(VST3Adapter, QtractorHearsOfEachChangeAndOfLittleElse) {
    Instance instance;
    instance.host.TakeUp({.reloads = true});
    ExpectQtractorHearsOfEachChangeAndOfLittleElse(instance.host, instance.plugin);
}

TEST(VST3Adapter, UndoInAProjectThatQtractorOpensGoesBackToTheSavedValue) {
    Instance instance;
    instance.host.TakeUp({.reloads = true});
    instance.plugin.SetParameter(0, 0.25, false);
    const std::vector<uint8_t> saved = instance.host.Save();
    // Goes back to the default, so the load really has to change the value, and the host has to be
    // told of the 0.25 that it brings.
    instance.plugin.SetParameter(0, 1, false);
    ASSERT_TRUE(instance.host.Load(saved));
    EXPECT_EQ(instance.host.Known(0), 0.25) << "It would believe the default.";
}

TEST(VST3Adapter, UndoInQtractorLosesNoValue) {
    Instance instance;
    instance.host.TakeUp({.reloads = true});
    ExpectUndoInQtractorLosesNoValue(instance.host, instance.plugin);
}

// Audacity goes on believing the defaults then.
TEST(VST3Adapter, EachHostAsksToSaveAnOpenedProjectAfterItsParametersWentBackToTheirDefaults) {
    using Way = void (*)(TestPlugin&);
    const Way ways[] = {
        [](TestPlugin& plugin) { plugin.SendAutomationToHost(0, 1); },  // the user's hand
        [](TestPlugin& plugin) { plugin.ReportValuesChanged(); },       // a command
        [](TestPlugin& plugin) { plugin.SendAllAutomationToHost(); },   // a preset
    };
    for (int i = 0; i < std::ssize(ways); ++i) {
        SCOPED_TRACE(i);
        Instance instance;
        VST3Host& host = instance.host;
        host.TakeUp({.loads_at_play = true});
        instance.plugin.SetParameter(0, 0.25, false);
        // Loading its own state stands for opening a project in which the value is 0.25.
        ASSERT_TRUE(host.Load(host.State()));
        host.reasons_to_save = 0;
        // The default again. A host that still believes in it sees no difference when it is sent
        // 1, so something else has to make it ask.
        instance.plugin.SetParameter(0, 1, false);
        ways[i](instance.plugin);
        EXPECT_GT(host.reasons_to_save, 0);
        EXPECT_EQ(instance.plugin.GetParameter(0), 1);
    }
}

TEST(VST3Adapter, EachHostAsksToSaveTheProjectAfterTheBypassIsSwitchedAgain) {
    for (const bool qtractor : {true, false}) {
        Instance instance;
        VST3Host& host = instance.host;
        host.TakeUp({.loads_at_play = !qtractor, .reloads = qtractor});
        // One click: switches the bypass, tells the host, and returns how many reasons to save
        // that alone has given.
        const auto reasons_after_click = [&] {
            host.reasons_to_save = 0;
            const bool bypassed = !instance.plugin.IsBypassed();
            instance.plugin.SetBypass(bypassed);
            // The controller interface and the adapter are one object, so the cast across
            // succeeds. On a reference, a failed cast would throw.
            dynamic_cast<YAudioPluginAdapter&>(*host.controller).SendBypassAutomation(bypassed);
            return host.reasons_to_save;
        };
        for (int save = 0; save < 3; ++save) {
            host.Save();
            EXPECT_GT(reasons_after_click(), 0) << save;
        }
        // No save has come since the last click. One kind of host is then left alone, as it
        // already has its reason, and the other is told again.
        EXPECT_EQ(reasons_after_click() > 0, !qtractor) << "Each is an undo step there.";
    }
}

TEST(VST3Adapter, WhatStandsForTheStateMovesNoParameter) {
    Instance instance;
    VST3Host& host = instance.host;
    host.TakeUp({.reloads = true});
    host.Start(48000, 64);
    instance.plugin.ReportValuesChanged();
    // The list is moved out first, as the calls in the loop may add to the host's own while it is
    // being walked through.
    for (const auto& [index, value] : std::exchange(host.automation, {})) {  // each comes back in a block of its own
        host.SetParameter(index, value);
        host.Render({std::vector<float>(64)});
        EXPECT_EQ(instance.plugin.GetParameter(0), 1);
        EXPECT_EQ(instance.plugin.GetParameter(1), 0.5);
    }
}

// A block may begin between any two calls.
TEST(VST3Adapter, APresetKeepsItsValuesWhereEachComesBackWhileTheNextIsTold) {
    class Handler final : public Counted<IComponentHandler> {
    public:
        explicit Handler(VST3Host& host) : host_(host) { host.controller->setComponentHandler(this); }

        tresult beginEdit(ParamID) override { return kResultOk; }
        tresult performEdit(ParamID id, ParamValue value) override {
            // Gives back the previous value before the new one is noted. In the other order a
            // value would return during its own announcement, not during the next.
            HandBack();
            told_ = {id, value};
            return kResultOk;
        }
        tresult endEdit(ParamID) override { return kResultOk; }
        tresult restartComponent(int32_t) override { return kResultOk; }
        void HandBack() {
            if (!told_) return;
            host_.SetParameterById(told_->first, told_->second);
            host_.Render({std::vector<float>(64)});
        }

    private:
        VST3Host& host_;
        std::optional<std::pair<ParamID, ParamValue>> told_;
    };

    Instance instance;
    instance.host.Start(48000, 64);
    const auto handler = Adopt(new Handler(instance.host));
    instance.plugin.SendAllAutomationToHost();
    // No further announcement follows the last value, so it has to be handed back here.
    handler->HandBack();
    EXPECT_EQ(instance.plugin.GetParameter(0), 1);
    EXPECT_EQ(instance.plugin.GetParameter(1), 0.5);
}

TEST(VST3Adapter, GoesOnWhileTheHostReloadsItsStateForANewLatency) {
    Instance instance;
    const auto host = Adopt(new RestartingHost(instance));
    instance.plugin.latency = 100;
    instance.plugin.UpdateLatency();
    // The handler's restart runs within this call: it saves, sets 0.625 and loads the older state,
    // which still has the former value. What was set in between has to stay.
    instance.host.GetParameter(0);  // the moment to tell
    EXPECT_EQ(instance.plugin.GetParameter(0), 0.625);
}

// Ardour hangs in a restart from any call that it makes under its lock.
TEST(VST3Adapter, TellsArdourOfANewLatencyOnlyWhereThatTakesNoLock) {
    auto made = std::make_unique<TestPlugin>();
    made->SetEditorHost(MakeMockEditor());
    Instance instance(std::move(made));
    VST3Host& host = instance.host;
    host.TakeUp({.locks = true});
    host.Start(48000, 64);
    const auto play = [&] { host.Render({std::vector<float>(64)}); };
    const auto play_as_audio_thread = [&] { std::thread(play).join(); };
    // Makes a new latency due and passes through the calls in which the host may hold its lock: a
    // load, a read and a block on this thread. None of them may tell it. A failed ASSERT leaves
    // this lambda, not the test.
    const auto change_latency = [&] {
        ++instance.plugin.latency;
        instance.plugin.UpdateLatency();
        host.latency_changes = 0;
        ASSERT_TRUE(host.Load(host.State()));  // one of its presets
        host.GetParameter(0);
        play();  // its analysis
        EXPECT_EQ(host.latency_changes, 0);
    };
    change_latency();
    // With no editor open and an ordinary block size, a block on a thread of its own is where the
    // host can be told.
    play_as_audio_thread();
    EXPECT_EQ(host.latency_changes, 1);

    change_latency();
    // The large block size has to be enough to hold the news back, although the next block comes
    // from another thread again.
    host.Start(48000, 8192);  // as it does to freeze a track, on a thread that holds the lock
    play_as_audio_thread();
    EXPECT_EQ(host.latency_changes, 0);

    ASSERT_TRUE(host.OpenEditor(0));
    change_latency();
    play_as_audio_thread();  // perhaps one that renders a track, under the lock
    EXPECT_EQ(host.latency_changes, 0);
    // With the editor open the news waits for this call, where no lock is held.
    host.Idle();
    EXPECT_EQ(host.latency_changes, 1);
    EXPECT_EQ(host.hangs, 0);
}

// It calls nothing else then.
TEST(VST3Adapter, HasArdourAskToSaveAfterAMIDIKnobsTurnWhileNoEditorIsOpen) {
    Instance instance;
    instance.host.TakeUp({.locks = true});
    instance.host.Start(48000, 64);
    const auto play = [&] { instance.host.Render({std::vector<float>(640)}, {64}); };
    instance.plugin.DriveParameter(0, 0.25);
    instance.plugin.NoteMIDIMove();
    play();
    // The first blocks after the move bring nothing yet. The reason comes later, from a block,
    // since the test makes no other call to the host.
    EXPECT_EQ(instance.host.reasons_to_save, 0);
    EXPECT_TRUE(Eventually([&] {
        play();
        return instance.host.reasons_to_save > 0;
    }));
    play();
    // Further blocks don't repeat it: one turn of the knob gives one reason.
    EXPECT_EQ(instance.host.reasons_to_save, 1);
}

// The block in which they come is seconds away.
TEST(VST3Adapter, TakesValuesAtOnceFromAHostThatStandsStill) {
    Instance instance;
    IEditController& controller = *instance.host.controller;
    const auto takes = [&](double value) {
        // Says whether the value has arrived as soon as the call returns, without a block to bring
        // it.
        controller.setParamNormalized(0, value);
        return instance.plugin.GetParameter(0) == value;
    };
    EXPECT_TRUE(takes(0.25));
    instance.host.Start(48000, 64);
    AddMilliseconds(1000);
    instance.host.Render({{0}});
    AddMilliseconds(300);  // a long block
    // 300 ms after the last block the host still counts as running, so the value is left for the
    // next block. After 600 ms it counts as standing still, and 0.75 is taken at once.
    EXPECT_FALSE(takes(0.5));
    AddMilliseconds(300);
    EXPECT_TRUE(takes(0.75));
    controller.setParamNormalized(32767, 1);
    EXPECT_TRUE(instance.plugin.IsBypassed());
}

// A script sets a value after the last block, and saves.
TEST(VST3Adapter, StoresAndShowsWhatTheHostHasSetSinceTheLastBlock) {
    for (const bool shows : {false, true}) {
        auto made = std::make_unique<TestPlugin>();
        made->SetEditorHost(MakeMockEditor());
        Instance instance(std::move(made));
        VST3Host& host = instance.host;
        const auto look = [&] {
            if (shows) {
                // The view is let go again at once. Creating it is enough to bring in the values
                // that waited.
                Adopt(host.controller->createView("editor"));
            } else {
                host.State();
            }
            return instance.plugin.GetParameter(0);
        };
        host.Start(48000, 64);
        host.Render({std::vector<float>(64)});
        host.controller->setParamNormalized(0, 0.25);
        host.controller->setParamNormalized(32767, 1);
        EXPECT_EQ(look(), 0.25) << shows;
        EXPECT_TRUE(instance.plugin.IsBypassed()) << shows;
        // This time a block follows and doesn't contain the value. What the control has said is
        // then out of date, and looking must not bring it in.
        host.controller->setParamNormalized(0, 0.75);
        host.Render({std::vector<float>(64)});
        EXPECT_EQ(look(), 0.25) << "That block would have brought it.";
    }
}

TEST(VST3Adapter, ReadsWhatTheHostHasSetLastWhicheverWay) {
    Instance instance;
    VST3Host& host = instance.host;
    host.Start(48000, 64);
    host.controller->setParamNormalized(0, 0.25);
    host.controller->setParamNormalized(0, 1);
    // Two values in a row from the control, with no block between: the later one is read.
    EXPECT_EQ(host.GetParameter(0), 1);
    host.controller->setParamNormalized(0, 0.25);
    // Now the later value comes with a block, and it replaces what the control had announced.
    host.SetParameter(0, 1);
    host.Render({std::vector<float>(64)});
    EXPECT_EQ(host.GetParameter(0), 1);
}

// Carla repeats all that it believes with every block.
TEST(VST3Adapter, AHostThatRepeatsItselfHoldsNoDrivenParameter) {
    Instance instance;
    instance.host.TakeUp({.repeats = true});
    instance.host.Start(48000, 64);
    instance.host.SetParameter(0, 0.25);
    instance.host.Render({std::vector<float>(64)});
    instance.plugin.DriveParameter(0, 0.75);
    // 750 blocks, a whole second, in which the host goes on saying 0.25. This is old belief and
    // not automation, so the driven 0.75 stays.
    instance.host.Render({std::vector<float>(48000)}, {64});
    EXPECT_EQ(instance.plugin.GetParameter(0), 0.75);
}

// A preset file, which the host itself has read
TEST(VST3Adapter, HasTheHostReadTheValuesOfAStateThatItHasLoaded) {
    Instance instance;
    const auto host = Adopt(new RestartingHost(instance));
    // The null stream must do no harm: the controller is the same object as the component and
    // needs no state of its own.
    instance.host.controller->setComponentState(nullptr);
    // One restart with the flag 4, by which VST 3 says that parameter values have changed and
    // should be read again.
    EXPECT_THAT(host->restarts, ElementsAre(4));
}

// Its windows are slow.
TEST(VST3Adapter, ALoadIsNotUndoneByWhatTheHostsControlSaysLate) {
    for (const bool stands_still : {false, true}) {
        Instance instance;
        VST3Host& host = instance.host;
        host.Start(48000, 64);
        const std::vector<uint8_t> project = host.State();
        // Without a block for this long, the host counts as standing still, and its control's
        // values would be taken at once. The other variant renders ten blocks and so counts as
        // running.
        if (stands_still) AddMilliseconds(600);
        instance.plugin.SetParameter(0, 0.75, false);
        instance.plugin.SendAutomationToHost(0, 0.75);
        if (!stands_still) host.Render({std::vector<float>(640)}, {64});
        host.Load(project);
        host.controller->setParamNormalized(0, 0.75);
        EXPECT_EQ(host.GetParameter(0), 1) << stands_still;
        // Storing the state brings in values that still wait, so a late 0.75 that had merely been
        // put aside would show in the next line.
        host.State();
        EXPECT_EQ(instance.plugin.GetParameter(0), 1) << stands_still;
    }
}

// Until then it reads back what it has announced for that block.
TEST(VST3Adapter, ReadsWhatALoadOrACommandHasChangedMeanwhile) {
    Instance instance;
    VST3Host& host = instance.host;
    host.Start(48000, 64);
    const std::vector<uint8_t> project = host.Save();
    // Announces a value and reads it back before a block has brought it: the host has to see its
    // own 0.25.
    const auto announced = [&] {
        host.controller->setParamNormalized(0, 0.25);
        return host.GetParameter(0);
    };
    EXPECT_EQ(announced(), 0.25);
    host.Load(project);
    // The load is newer than the announcement, so reading must not return the 0.25 that still
    // waits.
    EXPECT_EQ(host.GetParameter(0), 1);
    EXPECT_EQ(announced(), 0.25);
    instance.plugin.SetParameter(0, 0.5, false);
    instance.plugin.ReportValuesChanged();
    EXPECT_EQ(host.GetParameter(0), 0.5);
}

TEST(VST3Adapter, EndsTheUsersGestureWithTheEditor) {
    auto made = std::make_unique<TestPlugin>();
    made->SetEditorHost(MakeMockEditor());
    Instance instance(std::move(made));
    ASSERT_TRUE(instance.host.OpenEditor(0));
    instance.plugin.SendAutomationToHost(0, 0.25);
    // The user's last move had no end, and with the editor gone no hand could give it one.
    instance.host.CloseEditor();
    EXPECT_THAT(instance.host.edits, ElementsAre("begin 0", "perform 0", "end 0"));
}

TEST(VST3Adapter, CallsTheHostFromNoWorker) {
    Instance instance;
    ExpectNoWorkerOfOursCallsTheHost(instance.host, instance.plugin);
}

TEST(VST3Adapter, ALoadIsNotUndoneByValuesThatStillWaitedForTheHost) {
    Instance instance;
    VST3Host& host = instance.host;
    const auto project = host.Save();
    // Sent from the GUI thread, so it is queued for the host and still waits when the load comes.
    YGuiThread::Call([&] { instance.plugin.SendAutomationToHost(0, 0.25); });
    ASSERT_TRUE(host.Load(project));
    instance.plugin.SendAutomationToHost(1, 0.5);  // with it goes all that waits
    EXPECT_THAT(host.edits, testing::Contains("perform 1"));
    EXPECT_THAT(host.edits, testing::Not(testing::Contains("perform 0")));
}

TEST(VST3Adapter, CallsTheHostOnItsOwnThreadsOnly) {
    Instance instance;
    VST3Host& host = instance.host;
    std::atomic<int> sent = 0;
    YTimer timer([&] {
        instance.plugin.SendAutomationToHost(0, 0.25);
        ++sent;
    });
    // The callback runs on a thread of the timer's own, which isn't one of the host's. Waiting for
    // the second send makes sure that the first is complete.
    timer.Start(1);  // nobody lends it a thread
    while (sent < 2) std::this_thread::yield();
    // Stopped before the list of edits is read, so that no callback runs beside the checks.
    timer.Stop();
    EXPECT_THAT(host.edits, IsEmpty());
    host.GetParameter(0);
    // However often the timer has fired, the repeated sends of one value come to a single begin
    // and perform.
    EXPECT_THAT(host.edits, ElementsAre("begin 0", "perform 0"));
}

TEST(VST3Adapter, ReportsItsLatencyAfterTheHostsCall) {
    Instance instance;
    VST3Host& host = instance.host;
    instance.plugin.latency = 100;
    host.component->setActive(true);  // the host asks by itself then
    EXPECT_EQ(host.Latency(), 100);
    // The activation has already made the host ask, so nothing may be left to report in this later
    // call.
    host.GetParameter(0);
    EXPECT_EQ(host.latency_changes, 0);

    instance.plugin.latency = 200;
    ProcessSetup setup = {kRealtime, kSample32, 64, 48000};
    host.processor->setupProcessing(setup);
    EXPECT_EQ(host.latency_changes, 0);
    // The news is due here, after setupProcessing has returned. The second call shows that it
    // isn't told twice.
    host.GetParameter(0);
    host.GetParameter(0);
    EXPECT_EQ(host.latency_changes, 1);
    EXPECT_EQ(host.Latency(), 200);
}

TEST(VST3Adapter, LetsGoOfTheHost) {
    Instance instance;
    IComponentHandler& handler = *instance.host.handler;
    // release returns the count that remains, so taking and giving back one reference reads the
    // count without changing it.
    const auto references = [&] {
        handler.addRef();
        return handler.release();
    };
    // One reference is the test host's own and the other is the adapter's.
    EXPECT_EQ(references(), 2u);
    instance.host.controller->setComponentHandler(nullptr);
    EXPECT_EQ(references(), 1u);
    instance.host.controller->setComponentHandler(&handler);
    // Terminating has to release the handler too, even if the host hasn't set it to null first. A
    // reference kept here could hold the handler alive beyond its host.
    instance.host.component->terminate();
    EXPECT_EQ(references(), 1u);
    // With the handler gone there is nobody to tell, and the move has to pass without a call to
    // it.
    instance.plugin.SendAutomationToHost(0, 0.25);
    EXPECT_THAT(instance.host.edits, IsEmpty());
}

TEST(VST3Adapter, RefusesAForeignState) {
    Instance instance;
    ExpectForeignStatesAreRefused(instance.host);
}
