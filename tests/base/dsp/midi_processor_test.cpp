/*
 * Checks how MIDI bytes become note events and how the sustain pedal changes what counts as held.
 * A recorder feeds raw messages into the processor and keeps what comes back through its virtual
 * methods, so the tests can compare events, counts and outgoing bytes. The order of messages
 * matters, because pedal state and note counts carry over from one to the next.
 */
#include "base/dsp/midi_processor.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

using Kind = YMIDINoteEvent::Kind;

class Recorder : public YMIDIProcessor {
public:
    std::vector<YMIDINoteEvent> notes;
    std::vector<int> pressed;
    // Holds just the last message generated, while the two lists above grow until a test clears
    // them.
    std::vector<uint8_t> sent;

    bool Send(int32_t offset, uint8_t a, uint8_t b, uint8_t c) {
        const uint8_t message[] = {a, b, c};
        return ProcessMIDIEvent(offset, message);
    }
    void ProcessNote(const YMIDINoteEvent& event) override { notes.push_back(event); }
    void ProcessAftertouch(const YMIDINoteEvent& event) override { pressed.push_back(event.note); }
    void GenerateMIDIEvent(int32_t, const uint8_t* message) override { sent.assign(message, message + 3); }
};

TEST(MIDIProcessor, DecodesMessages) {
    Recorder midi;
    midi.position = 8;
    midi.sample_rate = 48000;
    EXPECT_TRUE(midi.Send(0, 0x93, 60, 127));
    EXPECT_EQ(midi.notes[0].offset, 1);  // a note-on follows what else happens on its sample
    EXPECT_EQ(midi.notes[0].channel, 3);
    // The highest velocity reads as slightly less than 1.
    EXPECT_DOUBLE_EQ(midi.notes[0].value, 126 / 127.0);
    EXPECT_TRUE(midi.Send(24001, 0x83, 60, 64));
    EXPECT_EQ(midi.notes[1].offset, 24000);
    // Half a second after position 8 is time 9, so time runs at two units per second here rather
    // than in seconds.
    EXPECT_DOUBLE_EQ(midi.notes[1].time, 9);
    midi.Send(0, 0xE0, 0, 64);
    // The data bytes make 64 * 128 = 8192, while the middle of 0 to 16383 is 8191.5; hence the
    // centre position gives 2 * 8192 / 16383 - 1 = 1 / 16383 and not 0.
    EXPECT_NEAR(midi.PitchBend(), 1 / 16383.0, 1e-12);
    midi.Send(0, 0xD0, 100, 0);
    // Channel pressure names no note, which is reported as -1.
    EXPECT_EQ(midi.pressed, std::vector<int>{-1});
    EXPECT_FALSE(midi.Send(0, 0xC0, 5, 0));
    EXPECT_FALSE(midi.Send(0, 0xF8, 0, 0));
    // A first byte below 0x80 is no status byte.
    EXPECT_FALSE(midi.Send(0, 0x40, 0, 0));
    EXPECT_FALSE(midi.Send(0, 0xB0, 74, 5));
}

TEST(MIDIProcessor, ThePedalHoldsNotesUntilItGoesUp) {
    Recorder midi;
    midi.Send(0, 0x90, 60, 100);
    midi.Send(0, 0xB0, 64, 127);
    // A note-on with velocity 0 is a note-off. With the pedal down it is reported as sustained and
    // the count stays at 1.
    midi.Send(0, 0x90, 60, 0);
    ASSERT_EQ(midi.notes.size(), 2u);
    EXPECT_EQ(midi.notes[1].kind, Kind::Off);
    EXPECT_TRUE(midi.notes[1].sustained);
    EXPECT_EQ(midi.notes[1].note_count, 1);
    // Pedal values below 64 mean up, so 63 sends the second Off, the one that brings the count to
    // 0.
    midi.Send(0, 0xB0, 64, 63);
    ASSERT_EQ(midi.notes.size(), 3u);
    EXPECT_EQ(midi.notes[2].kind, Kind::Off);
    EXPECT_EQ(midi.notes[2].note_count, 0);
}

TEST(MIDIProcessor, AResetLiftsThePedal) {
    Recorder midi;
    midi.Send(0, 0xB0, 64, 127);
    midi.Reset();
    midi.Send(0, 0x90, 60, 100);
    midi.Send(0, 0x80, 60, 0);
    EXPECT_EQ(midi.notes.back().note_count, 0);
}

TEST(MIDIProcessor, ThePedalOfAnotherChannelLeavesTheCountsRight) {
    Recorder midi;
    midi.Send(0, 0xB0, 64, 127);
    midi.Send(0, 0x90, 60, 100);
    midi.Send(0, 0x80, 60, 0);
    midi.Send(0, 0xB1, 64, 0);  // one pedal for all channels, but only this channel's notes end
    // The pedal is up by now, so this release must not be held back; the note that the pedal had
    // kept is gone from the count too.
    midi.Send(0, 0x80, 60, 0);
    EXPECT_EQ(midi.notes.back().note_count, 0);
    midi.Send(0, 0xB0, 64, 0);
    midi.Send(0, 0x90, 60, 100);
    EXPECT_EQ(midi.notes.back().note_count, 1);
    EXPECT_EQ(midi.notes.back().channel_count, 1);
}

TEST(MIDIProcessor, APedalOfAnUnknownChannelEndsTheNotesOfAll) {
    Recorder midi, attached;
    midi.Attach(attached);
    // The value is not a data byte here: 1 already puts the pedal down, where a message needs 64.
    midi.ProcessMIDIController(0, 0, kYUnknownChannel, 64, 1);
    for (const uint8_t channel : {0, 4, 15}) {
        midi.Send(0, 0x90 | channel, 60, 100);
        midi.Send(0, 0x80 | channel, 60, 0);
    }
    EXPECT_EQ(midi.HeldNoteCount(), 3);
    midi.ProcessMIDIController(0, 0, kYUnknownChannel, 64, 0);
    EXPECT_EQ(midi.HeldNoteCount(), 0);
    EXPECT_EQ(attached.HeldNoteCount(), 0);
}

TEST(MIDIProcessor, AllNotesOffEndsEveryPressOfANote) {
    Recorder midi;
    for (const int status : {0x90, 0x90, 0x9F}) midi.Send(0, static_cast<uint8_t>(status), 0, 100);
    midi.notes.clear();
    // Sent on channel 5, yet it must end the two presses on channel 0 and the one on channel 15.
    midi.Send(0, 0xB5, 123, 0);
    EXPECT_EQ(midi.notes.size(), 3u);
    midi.Send(0, 0x80, 0, 0);  // of a note that nobody holds
    // A surplus note-off must not take the counts below 0.
    EXPECT_EQ(midi.notes.back().note_count, 0);
    EXPECT_EQ(midi.notes.back().channel_count, 0);
}

TEST(MIDIProcessor, SendsAHostsVelocityAsItCame) {
    Recorder midi;
    for (int velocity = 1; velocity < 128; ++velocity) {
        // A velocity divided by 127 as a float can land just below its true value, so cutting off
        // the fraction when scaling back could send one too little.
        midi.GenerateNote(0, 0, 60, static_cast<float>(velocity) / 127, true);  // VST 3 gives floats
        EXPECT_EQ(midi.sent[2], velocity);
    }
}

TEST(MIDIProcessor, AQuietNoteOnDoesNotBecomeANoteOff) {
    Recorder midi;
    midi.GenerateNote(0, 2, 64, 0.001, true);
    // 0.001 * 127 rounds to 0, and a note-on with velocity 0 would end the note; 1 is the least
    // that may be sent.
    EXPECT_EQ(midi.sent, (std::vector<uint8_t>{0x92, 64, 1}));
}

}  // namespace
