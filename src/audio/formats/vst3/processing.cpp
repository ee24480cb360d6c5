#include <algorithm>
#include <array>
#include <cmath>

#include "audio/formats/shell/transport.h"
#include "audio/formats/vst3/adapter.h"
#include "base/core/boundary.h"
#include "base/platform/clock.h"

// The audio thread's side.

namespace Vst3 {

tresult YAudioPluginVST3Adapter::process(ProcessData& data) {
    YGuardAudioCall([&] { ProcessBlock(data); });
    return kResultOk;
}

void YAudioPluginVST3Adapter::ProcessBlock(ProcessData& data) {
    last_block_ = YSystemClock::Milliseconds();
    if (ardour_awaits_latency_ && !attached_view_ && std::this_thread::get_id() != main_thread_) TellArdourOfLatency();
    // While no editor is open, Ardour makes no call in which it could hear of edits, and takes the session for saved.
    if (!attached_view_ && ardours_handler_ && instance_.messages.TakeNews()) ardours_handler_->setDirty(true);
    announced_.BeginBlock();
    instance_.SetOffline(data.processMode == kOffline);
    plugin_->Transport().reported = data.processContext != nullptr;
    if (data.processContext && data.numSamples > 0 && plugin_->Description().wants_transport) {
        FollowTransport(*data.processContext, data.numSamples);
    }
    // Hosts flush automation with blocks without sound, so this comes before any look at the buffers.
    YGuardBoundary([&] {
        if (data.inputParameterChanges) ReadParameterChanges(*data.inputParameterChanges);
        const YAudioPlugin::AudioGuard guard(*plugin_);
        if (!guard) return;
        YGuardBoundary([&] {
            for (const ParameterChange& change : parameter_changes_) ApplyParameterChange(change);
        });
        parameter_changes_.clear();  // whatever became of them: a bad one must not come again with every block
        if (data.inputEvents) ProcessEvents(*data.inputEvents);
    });
    if (data.numSamples > 0 && (data.numInputs > 0 || data.numOutputs > 0)) ProcessAudio(data);
    YGuardBoundary([&] { SendMIDI(data.outputEvents); });
}

// A parameter glides to its last point. Each point of a MIDI controller is a message.
void YAudioPluginVST3Adapter::ReadParameterChanges(IParameterChanges& changes) {
    // Changes that are still here come from blocks that found the settings locked: only the last values of those count.
    const bool late = !parameter_changes_.empty();
    for (int32_t i = 0; i < changes.getParameterCount(); ++i) {
        IParamValueQueue* queue = changes.getParameterData(i);
        if (!queue) continue;
        const ParamID id = queue->getParameterId();
        const int32_t last = queue->getPointCount() - 1;
        for (int32_t point = IsController(id) ? 0 : last; point <= last; ++point) {
            if (point < last && parameter_changes_.size() >= kMaxEarlierPoints) continue;
            int32_t offset = 0;
            ParamValue value = 0;
            if (queue->getPoint(point, offset, value) != kResultOk || std::isnan(value)) continue;
            if (late) std::erase_if(parameter_changes_, [id](const auto& change) { return change.id == id; });
            parameter_changes_.push_back({id, std::clamp(value, 0.0, 1.0), offset});
        }
    }
}

void YAudioPluginVST3Adapter::ApplyParameterChange(const ParameterChange& change) {
    const auto& [id, value, offset] = change;
    const double time = plugin_->Description().wants_transport ? plugin_->Transport().position : 0;
    if (HasValue(id)) {
        instance_.HearValue(MessageID(id), value);
        announced_.Withdraw(MessageID(id));
    } else if (id == kFirstControllerID + kPitchBend) {
        plugin_->ProcessPitchBend(offset, time, kYUnknownChannel, value * 2 - 1);
    } else if (IsController(id)) {
        const auto controller = static_cast<uint8_t>(id - kFirstControllerID);
        plugin_->ProcessMIDIController(offset, time, kYUnknownChannel, controller, value);
    }
}

void YAudioPluginVST3Adapter::FollowTransport(const ProcessContext& context, int32_t count) {
    const auto has = [&](uint32_t flag) { return (context.state & flag) != 0; };
    YMIDIState& transport = plugin_->Transport();
    transport.tempo = has(ProcessContext::kTempoValid) ? context.tempo : 120;
    if (has(ProcessContext::kProjectTimeMusicValid)) {
        transport.position = context.projectTimeMusic;
    } else {
        transport.position = own_position_;
        own_position_ += count * transport.tempo / (sample_rate_ * 60);
    }
    const bool signature = has(ProcessContext::kTimeSigValid);
    YSetBar(transport, signature ? context.timeSigNumerator : 4, signature ? context.timeSigDenominator : 4,
            has(ProcessContext::kBarPositionValid) ? std::optional(context.barPositionMusic) : std::nullopt);
    const bool cycle = has(ProcessContext::kCycleActive) && context.cycleEndMusic > context.cycleStartMusic;
    transport.cycle_start = cycle ? context.cycleStartMusic : -1;
    transport.cycle_end = cycle ? context.cycleEndMusic : -1;
    YSetPlaying(transport, has(ProcessContext::kPlaying), std::exchange(last_position_, transport.position));
}

void YAudioPluginVST3Adapter::ProcessEvents(IEventList& events) {
    const YMIDIState& transport = plugin_->Transport();
    const auto process_note = [&](const Event& event, const auto& note, YMIDINoteEvent::Kind kind) {
        if (note.channel < 0 || note.channel > 15 || note.pitch < 0 || note.pitch > 127) return;
        const double time = event.sampleOffset * transport.tempo / (sample_rate_ * 60) + transport.position;
        plugin_->ProcessNotePerform(
            {event.sampleOffset, plugin_->Description().wants_transport ? time : 0, static_cast<int8_t>(note.channel),
             static_cast<int8_t>(note.pitch), kind, note.velocity},
            true);
    };
    for (int32_t i = 0; i < events.getEventCount(); ++i) {
        Event event;
        if (events.getEvent(i, event) != kResultOk) continue;
        switch (event.type) {
            case kNoteOnEvent: process_note(event, event.noteOn, YMIDINoteEvent::Kind::On); break;
            case kNoteOffEvent: process_note(event, event.noteOff, YMIDINoteEvent::Kind::Off); break;
            case kDataEvent: {
                uint8_t message[3] = {};
                std::copy_n(event.data.bytes, std::min<size_t>(event.data.size, sizeof message), message);
                plugin_->ProcessMIDIEvent(event.sampleOffset, message);
                break;
            }
            case kPolyPressureEvent: {  // as the whole channel's aftertouch, since nobody asks for the key
                const auto channel = static_cast<int8_t>(event.polyPressure.channel);
                plugin_->ProcessMIDIController(event.sampleOffset, 0, channel, kAfterTouch,
                                               event.polyPressure.pressure);
                break;
            }
        }
    }
}

void YAudioPluginVST3Adapter::ProcessAudio(ProcessData& data) {
    using ChannelTable = std::array<float*, kYMaxChannels>;
    const auto arrange = [](AudioBusBuffers* buses, int32_t bus_count, int32_t groups) {
        ChannelTable table = {};
        for (int32_t group = 0; group < std::min({bus_count, groups, kYMaxGroups}); ++group) {
            const AudioBusBuffers& bus = buses[group];
            if (!bus.channelBuffers32) continue;
            std::copy_n(bus.channelBuffers32, std::clamp(bus.numChannels, 0, kYGroupSize), &table[group * kYGroupSize]);
        }
        return table;
    };
    ChannelTable inputs = arrange(data.inputs, data.numInputs, plugin_->Description().GetInputGroupCount());
    ChannelTable outputs = arrange(data.outputs, data.numOutputs, plugin_->Description().GetOutputGroupCount());
    plugin_->ProcessBlock(inputs.data(), outputs.data(), data.numSamples, true);
    for (int32_t i = 0; i < data.numOutputs; ++i) data.outputs[i].silenceFlags = 0;
}

uint32_t YAudioPluginVST3Adapter::getTailSamples() {
    const int32_t length = plugin_->GetTailLength();
    return length < 0 ? kInfiniteTail : static_cast<uint32_t>(length);
}

// --- MIDI output ---

void YAudioPluginVST3Adapter::GenerateMIDIEvent(int32_t offset, const uint8_t* message) {
    Event event;
    event.sampleOffset = offset;
    const auto channel = static_cast<int16_t>(message[0] & 0x0F), pitch = static_cast<int16_t>(message[1]);
    const float velocity = message[2] / 127.0f;
    switch (message[0] & 0xF0) {
        case 0x90:
            event.type = kNoteOnEvent;
            event.noteOn = {channel, pitch, 0, velocity, 0, -1};
            break;
        case 0x80:
            event.type = kNoteOffEvent;
            event.noteOff = {channel, pitch, velocity, -1, 0};
            break;
        default: return;
    }
    midi_output_.push_back(event);
}

void YAudioPluginVST3Adapter::SendMIDI(IEventList* events) {
    if (events) {
        for (Event& event : midi_output_) events->addEvent(event);
    }
    midi_output_.clear();
}

}  // namespace Vst3
