/*
 * Shows and edits a pair of bound numbers, the channel and the controller or note, and can fill
 * them from incoming MIDI. The constructor subscribes to one kind of message, and its handler
 * passes what was last heard to Learn, which drops it unless learning is on.
 */
#include "editor/midi/source_panel.h"

#include "base/values/unit_values.h"
#include "editor/midi/midi_values.h"

namespace {

// clang-format off
constexpr YControlText
    kLearn = {"Learn", "Learn", "<name>Learn</name> enables or disables MIDI learn."},
    kChannel = {"Channel", "Channel", "<name>Channel</name> defines controller MIDI channel."},
    kController = {"Controller", "Controller", "<name>Controller</name> defines source controller."},
    kNote = {"Note", "Note",
             "<name>Note</name> defines controller's target MIDI note. It is used only in the On/off and Switch modes."};
// clang-format on

}  // namespace

YMIDISourcePanel::YMIDISourcePanel(YControl* parent, Kind kind, YMIDIControl& midi, YValueBinding<int32_t> channel,
                                   YValueBinding<int32_t> number)
    : YPanel(parent, "MIDI", true), channel_(channel), number_(number) {
    SetCaption("MIDI", YCaptionType::Small);
    flags.use_parent_help = true;
    controls_.AddCaptionSwitch(*this, kLearn, &learning_);
    controls_.AddSwitcher(*this, kChannel, YMakeMIDIChannelValue(channel));
    if (kind == Kind::Controller) {
        controls_.AddSwitcher(*this, kController, YMakeControllerValue(number));
        // Just the event of the panel's own kind is handled, so a played note can't overwrite a
        // controller number.
        midi.OnMIDIControllerReceived.AddHandler(*this, [this, &midi] { Learn(midi.LastController()); });
    } else {
        auto note = std::make_unique<YValueMIDINote>(number, 0, 127);
        note->default_value = 48;
        controls_.AddSwitcher(*this, kNote, std::move(note));
        midi.OnMIDINoteReceived.AddHandler(*this, [this, &midi] { Learn(midi.LastNote()); });
    }
}

void YMIDISourcePanel::StartLearning() {
    learning_ = true;
    Refresh();
}

// Learning stays on afterwards, so the next message replaces this one. The bindings are written
// directly, hence the refresh of the controls.
void YMIDISourcePanel::Learn(YMIDIControl::Heard heard) {
    if (!learning_) return;
    channel_.Set(heard.channel);
    number_.Set(heard.number);
    Refresh();
}
