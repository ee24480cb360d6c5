#include "audio/formats/vst2/adapter.h"

#include <algorithm>
#include <array>
#include <thread>

#include "audio/formats/shell/transport.h"
#include "base/core/boundary.h"
#include "base/core/threads/gui_thread.h"
#include "base/platform/clock.h"
#include "base/platform/thread.h"

namespace Vst2 {

namespace {

constexpr int32_t kFirstSurroundVersion = 2300;  // earlier hosts know nothing wider than stereo
constexpr int32_t kFirstMonoVersion = 100;       // earlier hosts expect at least two inputs
constexpr int64_t kHostSilence = 100;            // ms without an idle call after which the host is taken to make none
constexpr int64_t kMaxWaitForDelivery = 1000;    // ms

using ChannelTable = std::array<float*, kYMaxChannels>;

// The host's channels follow each other; the plug-in's lie in groups.
ChannelTable Arrange(float** host, int32_t count, int32_t per_group) {
    ChannelTable table = {};
    if (!host) return table;
    for (int32_t i = 0; i < std::min(count, kYMaxGroups * per_group); ++i) {
        table[i / per_group * kYGroupSize + i % per_group] = host[i];
    }
    return table;
}

// The calls that go through the GUI thread, and the idle call; none of them comes on the audio thread.
bool MayLeaveMessages(int32_t opcode) {
    constexpr int32_t kOpcodes[] = {effSetSampleRate, effMainsChanged, effSetSpeakerArrangement,
                                    effSetChunk,      effEditOpen,     effEditClose,
                                    effEditIdle,      effEditKeyDown,  effEditKeyUp};
    return std::ranges::count(kOpcodes, opcode) > 0;
}

}  // namespace

AEffect* CreateVST2Instance(audioMasterCallback host, YPluginCreator create_plugin, uint32_t code) {
    return YGuardBoundary(static_cast<AEffect*>(nullptr), [&]() -> AEffect* {
        const auto version = static_cast<int32_t>(host(nullptr, audioMasterVersion, 0, 0, nullptr, 0));
        if (version == 0) return nullptr;
        return &(new YAudioPluginVSTAdapter(host, version, create_plugin, code))->Record();
    });
}

YAudioPluginVSTAdapter::YAudioPluginVSTAdapter(audioMasterCallback host, int32_t host_version,
                                               YPluginCreator create_plugin, uint32_t code)
    : instance_(create_plugin), host_(host) {
    ConnectRecord();

    char host_name[256 + 1] = {};  // ends even if the host fills all that it may
    CallHost(audioMasterGetProductString, 0, 0, host_name);
    plugin_->HostSetup().host_name = YString::FromUTF8(host_name);
    plugin_->HostSetup().format_name = "VST";
    plugin_->SetHostAdapter(this);

    if (host_version < kFirstSurroundVersion && !plugin_->Description().input_names.IsEmpty()) plugin_->LimitToPairs();
    host_inputs_ = plugin_->Description().input_names.Count();
    host_outputs_ = plugin_->Description().output_names.Count();
    channels_ = plugin_->Description().channels_per_group;

    ChooseParameterNames();
    record_.numParams = parameter_names_.Count();
    record_.numInputs = host_version < kFirstMonoVersion ? std::max(host_inputs_, 2) : host_inputs_;
    record_.numOutputs = host_outputs_;
    record_.flags = effFlagsCanReplacing | effFlagsProgramChunks;
    if (plugin_->Description().accepts_midi && host_inputs_ == 0) record_.flags |= effFlagsIsSynth;
    if (instance_.OffersEditor()) record_.flags |= effFlagsHasEditor;
    record_.uniqueID = static_cast<int32_t>(code);
    record_.version = 1;

    instance_.InitProcessing();
    ReportLatency();
    instance_.FollowParentsSize();
    instance_.ExpectRepetition(YPluginInstance::Repetition::Lanes);
    instance_.messages.SetListening(true);
    instance_.Module().OnTick.AddHandler<&YAudioPluginVSTAdapter::DeliverForSilentHost>(*this);
}

// The host may keep the delivery thread waiting, perhaps for the end of this very call. Then that thread deletes the
// instance.
void YAudioPluginVSTAdapter::Close() {
    instance_.messages.SetListening(false);
    StopEvents();
    instance_.DestroyEditor();
    const int64_t end = YSystemClock::Milliseconds() + kMaxWaitForDelivery;
    while (state_ == State::Delivering && YSystemClock::Milliseconds() < end) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (state_.exchange(State::Closed) == State::Open) delete this;
}

void YAudioPluginVSTAdapter::ConnectRecord() {
    static constexpr auto self = [](AEffect* effect) -> YAudioPluginVSTAdapter& {
        return *static_cast<YAudioPluginVSTAdapter*>(effect->object);
    };
    record_.object = this;
    record_.dispatcher = [](AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt) {
        intptr_t answer = 0;
        YGuardAudioCall([&] {
            if (opcode == effClose) {
                self(effect).Close();
                answer = 1;
                return;
            }
            answer = self(effect).Dispatch(opcode, index, value, ptr, opt);
            if (MayLeaveMessages(opcode)) self(effect).Deliver();
        });
        return answer;
    };
    record_.setParameter = [](AEffect* effect, int32_t index, float value) {
        YGuardAudioCall([&] { self(effect).SetParameter(index, value); });
    };
    record_.getParameter = [](AEffect* effect, int32_t index) {
        float value = 0;
        YGuardAudioCall([&] { value = static_cast<float>(self(effect).plugin_->GetParameter(index)); });
        return value;
    };
    record_.processReplacing = [](AEffect* effect, float** inputs, float** outputs, int32_t count) {
        YGuardAudioCall([&] { self(effect).Process(inputs, outputs, count); });
    };
    // Not offered, but there are hosts that call them without looking.
    record_.process = [](AEffect*, float**, float**, int32_t) {};
    record_.processDoubleReplacing = [](AEffect*, double**, double**, int32_t) {};
}

// --- configuration ---

void YAudioPluginVSTAdapter::ReportLatency() {
    record_.initialDelay = plugin_->ReportedLatency();
    if (!host_knows_record_) return;
    instance_.messages.LatencyChanged();
    Deliver();
}

void YAudioPluginVSTAdapter::Resume() {
    own_position_ = 0;
    instance_.InitProcessing();
    if (!host_knows_record_.exchange(true)) CallHost(audioMasterIOChanged);
    if (plugin_->Description().accepts_midi) CallHost(audioMasterWantMidi, 0, 1);
}

void YAudioPluginVSTAdapter::SetSampleRate(double rate) {
    if (!(rate > 100)) return;
    sample_rate_ = rate;
    plugin_->HostSetup().sample_rate = rate;
    instance_.InitProcessing();
}

bool YAudioPluginVSTAdapter::SetSpeakerArrangement(const VstSpeakerArrangement* inputs,
                                                   const VstSpeakerArrangement* outputs) {
    if (!inputs || !outputs) return false;
    const auto fits = [](const VstSpeakerArrangement& wanted, const YStringList& names) {
        return wanted.numChannels >= 0 && wanted.numChannels <= names.Count();
    };
    if (!fits(*inputs, plugin_->Description().input_names) || !fits(*outputs, plugin_->Description().output_names)) {
        return false;
    }

    host_inputs_ = inputs->numChannels;
    host_outputs_ = outputs->numChannels;
    const int32_t width = plugin_->Description().channels_per_group;
    const int32_t used_inputs = std::min(host_inputs_, width);
    const int32_t used_outputs = std::clamp(host_outputs_, 1, width);
    plugin_->HostSetup().inputs = used_inputs;
    if (const int32_t channels = std::max(used_inputs, used_outputs); channels != channels_) {
        channels_ = channels;
        plugin_->HostSetup().forced_channels = channels;
        instance_.InitProcessing();
    }
    return true;
}

// --- the audio thread ---

void YAudioPluginVSTAdapter::Process(float** inputs, float** outputs, int32_t count) {
    if (count < 1 || !outputs) return;
    instance_.SetOffline(CallHost(audioMasterGetCurrentProcessLevel) == kVstProcessLevelOffline);
    if (plugin_->Description().wants_transport) FollowTransport(count);
    const int32_t width = plugin_->Description().channels_per_group;
    ChannelTable in = Arrange(inputs, host_inputs_, width);
    ChannelTable out = Arrange(outputs, host_outputs_, width);
    plugin_->ProcessBlock(in.data(), out.data(), count, true);
    midi_output_.Send(record_, host_);
}

void YAudioPluginVSTAdapter::ProcessEvents(const VstEvents& events) {
    if (events.numEvents < 1) return;
    constexpr int32_t kWanted = kVstPpqPosValid | kVstTempoValid | kVstBarsValid | kVstTimeSigValid;
    if (const VstTimeInfo* time = GetTime(kWanted)) SetPosition(*time);
    for (int32_t i = 0; i < events.numEvents; ++i) {
        const VstMidiEvent& event = *events.events[i];
        if (event.type == kVstMidiType) plugin_->ProcessMIDIEvent(event.deltaFrames, event.midiData);
    }
}

void YAudioPluginVSTAdapter::SetPosition(const VstTimeInfo& time) {
    const auto has = [&](TimeFlags flag) { return (time.flags & flag) != 0; };
    YMIDIState& transport = plugin_->Transport();
    transport.tempo = has(kVstTempoValid) ? time.tempo : 120;
    transport.position = has(kVstPpqPosValid) ? time.ppqPos : own_position_;
    const bool signature = has(kVstTimeSigValid);
    YSetBar(transport, signature ? time.timeSigNumerator : 4, signature ? time.timeSigDenominator : 4,
            has(kVstBarsValid) ? std::optional(time.barStartPos) : std::nullopt);
}

void YAudioPluginVSTAdapter::FollowTransport(int32_t count) {
    constexpr int32_t kWanted = kVstTransportChanged | kVstTransportPlaying | kVstTransportCycleActive |
                                kVstAutomationWriting | kVstAutomationReading | kVstPpqPosValid | kVstTempoValid |
                                kVstBarsValid | kVstCyclePosValid | kVstTimeSigValid;
    const VstTimeInfo unknown;
    const VstTimeInfo* answer = GetTime(kWanted);
    const VstTimeInfo& time = answer ? *answer : unknown;

    SetPosition(time);
    YMIDIState& transport = plugin_->Transport();
    transport.reported = answer != nullptr;
    if (!(time.flags & kVstPpqPosValid)) own_position_ += count * transport.tempo / (sample_rate_ * 60);
    const bool cycle = time.cycleEndPos > time.cycleStartPos;
    transport.cycle_start = cycle ? time.cycleStartPos : -1;
    transport.cycle_end = cycle ? time.cycleEndPos : -1;
    const bool playing = time.flags & kVstTransportPlaying;
    YSetPlaying(transport, playing, last_position_);
    if (playing) last_position_ = transport.position;
}

// --- parameters ---

void YAudioPluginVSTAdapter::SetParameter(int32_t index, float value) {
    if (passes_over_values_ || index < 0 || index >= record_.numParams) return;
    if (passed_over_state_.exchange(false)) instance_.LoadFromChunk(hosts_state_);
    instance_.HearValue(static_cast<uint32_t>(index), value);
}

// --- to the host ---

void YAudioPluginVSTAdapter::SendAutomation(int32_t index, double) {
    if (index < 0 || index >= plugin_->GetParameterCount()) return;
    instance_.SendTurned(static_cast<uint32_t>(index));
    Deliver();
}

void YAudioPluginVSTAdapter::SendAllAutomation() {
    instance_.SendAllValues();
    Deliver();
}

void YAudioPluginVSTAdapter::ReportValuesChanged() {
    const bool sent = instance_.SendChangedValues();
    if (!sent && plugin_->HostSetup().IsQtractor()) instance_.SendStateAsEdit();
    instance_.messages.StateChanged();
    Deliver();
}

// On a thread of its own: the host's callback may wait for a thread that in turn waits for the GUI thread.
void YAudioPluginVSTAdapter::DeliverForSilentHost() {
    if (YSystemClock::Milliseconds() - last_idle_ < kHostSilence || YGuiThread::IsAwaited()) return;
    if (instance_.messages.IsEmpty()) return;
    if (state_.exchange(State::Delivering) == State::Delivering) return;
    const auto run = [](void* adapter) -> void* {
        static_cast<YAudioPluginVSTAdapter*>(adapter)->RunDelivery();
        return nullptr;
    };
    if (!YSystemThread().Start(run, this)) state_ = State::Open;
}

void YAudioPluginVSTAdapter::RunDelivery() {
    YGuardBoundary([this] {
        Deliver();
        DeliverSize();
    });
    State delivering = State::Delivering;
    if (!state_.compare_exchange_strong(delivering, State::Open)) delete this;
}

void YAudioPluginVSTAdapter::Deliver() {
    if (YPluginInstance::IsOwnThread()) return;
    using Kind = YHostMessages::Message::Kind;
    instance_.Deliver([this](Kind kind, uint32_t id, double value) {
        switch (kind) {
            case Kind::PerformEdit:
                CallHost(audioMasterAutomate, static_cast<int32_t>(id), 0, nullptr, static_cast<float>(value));
                break;
            case Kind::LatencyChanged: CallHost(audioMasterIOChanged); break;
            case Kind::StateChanged: CallHost(audioMasterUpdateDisplay); break;
            default: break;  // this format is told of no gestures
        }
    });
}

void YAudioPluginVSTAdapter::DeliverSize() {
    instance_.DeliverSizeRequest(
        [this](YEditorSize size) { return CallHost(audioMasterSizeWindow, size.width, size.height) != 0; });
}

}  // namespace Vst2
