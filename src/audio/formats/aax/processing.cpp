/*
 * Renders audio blocks for the host. For each context Process reads the transport, feeds in the
 * MIDI events, runs the plug-in, silences the channels it left unwritten and posts the MIDI that
 * GenerateMIDIEvent has collected in midi_output_. Transport and MIDI come before the audio, so
 * that the plug-in has them when it renders the block.
 */
#include <utility>

#include "audio/formats/aax/adapter.h"
#include "audio/formats/shell/transport.h"
#include "audio/plugin/processing/channel_groups.h"
#include "base/core/boundary.h"

// The audio thread's side.

namespace Aax {

void YAudioPluginAAXAdapter::YAAXProcessCallback(void* const* contexts, void* const* end) {
    for (const void* fields : std::span(contexts, end)) {
        const auto& context = *static_cast<const RenderContext*>(fields);
        (*context.adapter)->Process(context);
    }
}

void YAudioPluginAAXAdapter::Process(const RenderContext& context) {
    if (*context.length < 1) return;
    // Guarded apart from the audio, so a failure while asking for the transport doesn't cost the
    // block.
    YGuardBoundary([this] { GetPlaybackInfo(); });
    const bool processed = YGuardBoundary(false, [&] {
        if (context.midi_in) {
            for (const AAX_CMidiPacket& packet : context.midi_in->GetNodeBuffer()) {
                plugin_.ProcessMIDIEvent(static_cast<int32_t>(packet.timestamp), packet.data);
            }
        }
        ProcessAudio(context);
        return true;
    });
    // After a failure every output channel is cleared, from 0 up; otherwise only those past
    // channels_, which the plug-in was not given. With channels_ at 2, a bus of six keeps 0 and 1
    // and has 2 to 5 cleared.
    Silence(context, processed ? channels_ : 0);

    // The count goes back to zero even if there is no MIDI output; otherwise old events would fill
    // the array and turn up in a later block.
    const std::span generated(midi_output_.data(), std::exchange(midi_output_count_, 0));
    if (!context.midi_out) return;
    YGuardBoundary([&] {
        for (const AAX_CMidiPacket& packet : generated) context.midi_out->PostMIDIPacket(packet);
    });
}

void YAudioPluginAAXAdapter::GetPlaybackInfo() {
    YMIDIState& transport = plugin_.Transport();
    transport.reported = true;
    if (!plugin_.Description().wants_transport) return;

    // These starting values matter: a question that the host can't answer leaves them as they are,
    // which gives 4/4, stopped, no loop and, through the check below, a tempo of 120.
    double tempo = 0;
    int64_t ticks = 0, loop_start = 0, loop_end = 0;
    int32_t numerator = 4, denominator = 4;
    bool looping = false, playing = false;
    transport.jumped = false;
    Transport().GetCurrentTempo(&tempo);
    transport.tempo = tempo > 0 ? tempo : 120;
    Transport().GetCurrentTickPosition(&ticks);
    // The divisor is a double, so fractions survive: 480000 ticks are 0.5 quarter notes.
    transport.position = ticks / kAAXTicksPerQuarterNote;
    Transport().GetCurrentMeter(&numerator, &denominator);
    YSetBar(transport, numerator, denominator, std::nullopt);
    Transport().GetCurrentLoopPosition(&looping, &loop_start, &loop_end);
    transport.cycle_start = looping ? loop_start / kAAXTicksPerQuarterNote : -1;
    transport.cycle_end = looping ? loop_end / kAAXTicksPerQuarterNote : -1;
    Transport().IsTransportPlaying(&playing);
    // Stores this block's position and passes on the previous block's in one step.
    YSetPlaying(transport, playing, std::exchange(last_position_, transport.position));
}

std::span<float*> YAudioPluginAAXAdapter::OutputBus(const RenderContext& context, int32_t bus) const {
    // The pointers of all buses lie in one row: the main bus has the first outputs_, each further
    // bus the next two. With outputs_ at 6, bus 1 starts at 6 and bus 2 at 8.
    return bus == 0 ? std::span(context.outputs, outputs_) : std::span(context.outputs + outputs_ + 2 * (bus - 1), 2);
}

void YAudioPluginAAXAdapter::ProcessAudio(const RenderContext& context) {
    const YPluginDescription& description = plugin_.Description();
    std::array<float*, kYMaxChannels> inputs = {}, outputs = {};
    if (context.inputs) {
        std::copy_n(context.inputs, std::min(inputs_, channels_), inputs.begin());
        // The side chain is given as an index into the same input pointers. One below inputs_
        // would be a main input, so it doesn't count; a real one goes to the first channel of the
        // second group.
        if (context.side_chain && *context.side_chain >= inputs_) {
            inputs[kYGroupSize] = context.inputs[*context.side_chain];
        }
    }
    for (int32_t bus = 0; bus < std::min(description.GetOutputGroupCount(), kYMaxGroups); ++bus) {
        const std::span<float*> given = OutputBus(context, bus);
        std::copy_n(given.begin(), std::min<size_t>(given.size(), channels_), &outputs[bus * kYGroupSize]);
    }
    plugin_.ProcessBlock(inputs.data(), outputs.data(), *context.length, true);
}

void YAudioPluginAAXAdapter::Silence(const RenderContext& context, int32_t first_channel) const {
    for (int32_t bus = 0; bus < plugin_.Description().GetOutputGroupCount(); ++bus) {
        const std::span<float*> given = OutputBus(context, bus);
        for (size_t channel = first_channel; channel < given.size(); ++channel) {
            std::fill_n(given[channel], *context.length, 0.0f);
        }
    }
}

void YAudioPluginAAXAdapter::GenerateMIDIEvent(int32_t offset, const uint8_t* message) {
    // When the array is full, further events of the block are dropped.
    if (midi_output_count_ == midi_output_.size()) return;
    AAX_CMidiPacket& packet = midi_output_[midi_output_count_++];
    packet = {.timestamp = static_cast<uint32_t>(offset), .length = sizeof packet.data, .data = {}, .immediate = false};
    // Copies four bytes whatever the kind of message, so the caller must provide that many.
    std::copy_n(message, sizeof packet.data, packet.data);
}

}  // namespace Aax
