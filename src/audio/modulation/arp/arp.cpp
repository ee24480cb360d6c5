/*
 * Turns the held notes into timed steps, block by block. Process lets Run find the steps that
 * start inside the block; PlayStep reads the pattern's column for each, PickNote and NextOfRun
 * choose the notes, and Play sends the note-ons and queues their note-offs. Times are kept in
 * quarter notes and converted to sample offsets from the block's start. The queue stays sorted by
 * offset, and Process moves it back by the block's length at the end, so what is left is counted
 * from the next block.
 */
#include "audio/modulation/arp/arp.h"

#include <cmath>

#include "audio/plugin/parameters/parameter.h"
#include "audio/plugin/parameters/stored_description.h"
#include "base/core/random.h"

namespace {

using Kind = YMIDINoteEvent::Kind;

// Both bound the work of the audio thread. Steps beyond the first limit wait for the next block,
// where their past times count as offset 0.
constexpr int32_t kMaxStepsInABlock = 100, kMaxSoundingNotes = 256;
constexpr double kRounding = 1e-6;  // a step that lies on a sample stays on it

int32_t Whole(const YParameterInfo& info) { return static_cast<int32_t>(info.GetEffectiveValue()); }

// Takes the index into the list of rates: each pair doubles the speed, and the odd one of a pair
// is the triplet. Index 4, 1/16, gives 1 << 2 = 4 steps, index 5 gives 4 * 1.5 = 6.
double StepsPerQuarterNote(int32_t rate) { return (1 << rate / 2) * (rate % 2 ? 1.5 : 1); }

// By which part of a step every second one is late: 100 % makes triplets, 200 % dotted notes.
double Lateness(double shuffle) { return shuffle <= 1 ? shuffle / 3 : (shuffle + 1) / 6; }

}  // namespace

YArp::YArp(YAudioPlugin& plugin) : plugin_(plugin) {
    const auto describe_count = [](YParameterInfo& info, const YString& name, int32_t max, int32_t default_value) {
        info.SetInt(name, {}, {}, 1, max);
        info.value = info.default_value = default_value;
    };
    Enabled.SetBool("Enabled", {}, {});
    describe_count(Steps, "Steps", YArpMatrix::kSteps, 8);
    Rate.SetEnum("Rate", {}, {}, {"1/4", "1/4T", "1/8", "1/8T", "1/16", "1/16T", "1/32", "1/32T", "1/64", "1/64T"}, 4);
    describe_count(Octaves, "Octaves", 5, 1);
    NoteLength.SetFloat("Note length", {}, {}, 0, 1, 1, {}, &kYPercentText);
    Shuffle.SetFloat("Shuffle", {}, {}, 0, 2, 0, {}, &kYPercentText);
    describe_count(SequenceLength, "Sequence length", 32, 32);

    for (YParameterInfo* info : {&Enabled, &Steps, &Rate, &Octaves, &NoteLength, &Shuffle, &SequenceLength}) {
        plugin.CreateCustomParameter(*info, "Arpeggiator", kYOrderMIDI).ForwardEditorUpdates(OnEditorUpdate);
    }
    // Play refuses notes at this size, so inserting on the audio thread does not allocate.
    note_offs_.reserve(kMaxSoundingNotes);
    Reset();
}

// --- the audio thread ---

void YArp::Reset() {
    position_ = next_step_time_ = -10;  // far from wherever the host starts
    step_ = 0;
    counters_ = {};
    restart_ = false;
    velocities_.fill(1);
    // Equal offsets keep the queue sorted, and 0 makes all of them due in the next EndNotesBefore.
    for (YMIDINoteEvent& event : note_offs_) event.offset = 0;
}

// Sends nothing itself: the velocity is kept for steps that pick this note, and the flag lets Run
// begin the pattern again at a step. Note-offs need no work, as PlayStep asks the plug-in what is
// held.
void YArp::TakeNote(const YMIDINoteEvent& event) {
    if (event.kind != Kind::On) return;
    velocities_[event.note] = event.value;
    restart_ = true;
}

// While the arpeggiator is off, all waiting note-offs become due at once, so switching it off
// leaves no note sounding. EndNotesBefore has to come before the subtraction: it removes what lies
// in this block, and the offsets that remain stay at 0 or above.
void YArp::Process(int32_t samples) {
    if (IsEnabled()) {
        Run(samples);
    } else {
        for (YMIDINoteEvent& event : note_offs_) event.offset = 0;
    }
    EndNotesBefore(samples);
    for (YMIDINoteEvent& event : note_offs_) event.offset -= samples;
}

void YArp::Run(int32_t samples) {
    const YMIDIState& transport = plugin_.Transport();
    const double rate = StepsPerQuarterNote(Whole(Rate)), lateness = Lateness(Shuffle.GetEffectiveValue());
    // A tempo below 1, or one that is not a number, becomes 120. At 48000 Hz that makes a quarter
    // note of 24000 samples.
    const double tempo = transport.tempo >= 1 ? std::min(transport.tempo, 1e4) : 120;
    const double quarter_note = transport.sample_rate * 60 / tempo;
    // The index of the first step at or after a time. The tolerance keeps a step that rounding has
    // put just behind: at 4 steps a quarter note, 1.0000001 still gives step 4, not 5.
    const auto first_step_from = [rate](double time) { return std::ceil(time * rate - kRounding); };

    const bool follows_host = transport.playing && std::fabs(transport.position) < 1e12;
    const double start = follows_host ? transport.position : position_;
    // A gap of a quarter note or more means that the host has jumped, so the next step is looked
    // up anew. A smaller one leaves next_step_time_ alone, so that jitter neither repeats nor
    // skips a step.
    if (std::fabs(position_ - start) >= 1) {
        position_ = start;
        next_step_time_ = first_step_from(start) / rate;
    }
    position_ += samples / quarter_note;

    for (int32_t count = 0; count < kMaxStepsInABlock; ++count) {
        // With shuffle a restart waits for an even step, because the odd ones are the late ones
        // and step 0 must fall on the straight grid.
        if (restart_ && (lateness == 0 || step_ % 2 == 0)) {
            restart_ = false;
            step_ = 0;
            counters_ = {};
            const double first = first_step_from(start);
            // With shuffle the index is rounded down to an even one, 7 to 6 for instance. If that
            // time has passed, the step plays at offset 0.
            next_step_time_ = (lateness == 0 ? first : 2 * std::floor(first / 2)) / rate;
        }
        // The tolerance here lets an offset of 99.9999999 become sample 100 when the fraction is
        // cut off. A step beyond the block stays in next_step_time_ for a later one.
        const double time = next_step_time_, offset = std::max((time - start) * quarter_note + kRounding, 0.0);
        if (offset >= samples) break;
        // Rounding to a whole index each time keeps errors from adding up. With a lateness of 1/3,
        // step 4 leads to 5.333, and from there 5.333 - 0.333 rounds to 5 and leads to 6.
        const double next = step_ % 2 == 0 ? std::floor(time * rate + 0.5) + 1 + lateness
                                           : std::floor(time * rate - lateness + 0.5) + 1;
        next_step_time_ = next / rate;
        PlayStep({static_cast<int32_t>(offset), time, next_step_time_ - time, quarter_note});
        played_step_ = step_;
        // The remainder also brings the step back into range after Steps was lowered: from 20 with
        // 8 steps it goes to 21 % 8 = 5.
        step_ = (step_ + 1) % Whole(Steps);
        OnStep.PostOnce({});
    }
}

// Collects the held notes from low to high, the order that PickNote relies on. With none held
// nothing plays, but Run still moves on to the next step.
void YArp::PlayStep(const Step& step) {
    std::array<int8_t, 128> held;
    size_t count = 0;
    for (int32_t note = 0; note < 128; ++note) {
        if (plugin_.IsHeld(0, note)) held[count++] = static_cast<int8_t>(note);
    }
    if (count == 0) return;

    const auto level = [this](const YArpMatrix& matrix) { return 1 - 0.25 * matrix.FirstRow(step_); };
    const int32_t octaves = 2 - pattern_.octaves.FirstRow(step_);
    // Row 0 gives 5 chances in 5, row 3 gives 2 in 5. Each note of the step draws for itself.
    const auto chances_in_five = static_cast<uint32_t>(5 - pattern_.probabilities.FirstRow(step_));
    for (int32_t row = 0; row < YArpPattern::kRowCount; ++row) {
        if (!pattern_.notes.IsSet(row, step_)) continue;
        const Pick pick = PickNote(row, std::span(held).first(count));
        const int32_t note = pick.held + pick.semitones + 12 * octaves;
        // PickNote has already moved the row's counter, so a note that is out of range or loses
        // the draw still uses up its place in the run.
        if (note < 0 || note > 127 || YRandomGenerator::Next() % 5 >= chances_in_five) continue;
        Play(step, note, level(pattern_.velocities) * (pattern_.IgnoreVelocity ? 1 : velocities_[pick.held]),
             step.length * level(pattern_.lengths) * NoteLength.GetEffectiveValue());
    }
}

// Needs at least one held note, since it divides by their count. Row 0 adds 12 semitones to the
// lowest note and row 11 adds 1. The rows from kLowest wrap around: with three notes held, row 15
// plays the lowest again. For the others, index 7 of three held notes is the second note, two
// octaves up.
YArp::Pick YArp::PickNote(int32_t row, std::span<const int8_t> held) {
    const auto count = static_cast<int32_t>(held.size());
    if (row < YArpPattern::kLowest) return {held[0], YArpPattern::kLowest - row};
    if (row < YArpPattern::kRandom) return {held[(row - YArpPattern::kLowest) % count], 0};
    const int32_t index = NextOfRun(row, count * Whole(Octaves));
    return {held[index % count], 12 * (index / count)};
}

// The held notes in all octaves form a run from the lowest to the highest. Gives the index in it that a row plays next.
int32_t YArp::NextOfRun(int32_t row, int32_t notes) {
    using P = YArpPattern;
    if (row == P::kRandom) return static_cast<int32_t>(YRandomGenerator::Next()) % notes;
    const bool by_two = row == P::kUpBy2 || row == P::kDownBy2;
    int32_t length = notes;
    // Four notes give 0 1 2 3 2 1 here, and 0 1 2 3 3 2 1 0 for kUpDown2. A single note gives
    // length 0, which resets the counter each time and so repeats index 0.
    if (row == P::kUpDown) length = 2 * notes - 2;
    if (row == P::kUpDown2) length = 2 * notes;
    int32_t& counter = counters_[row - P::kUp];
    // Compared anew at each call, so a counter that is too high after keys were released or a
    // setting was lowered starts over.
    if (counter >= std::min(length, Whole(SequenceLength))) {
        // With five notes the counter runs 0 2 4, reaches 6 and goes on with 1 3, then reaches 5,
        // which is odd, and returns to 0. The minimum keeps a run of one note at index 0.
        counter = by_two && counter % 2 == 0 ? std::min(notes - 1, 1) : 0;  // after the even ones the odd ones
    }
    const int32_t index = counter;
    counter += by_two ? 2 : 1;
    if (row == P::kDown || row == P::kDownBy2) return notes - 1 - index;
    if (index < notes) return index;
    return 2 * notes - index - (row == P::kUpDown ? 2 : 1);  // on the way down
}

void YArp::Play(const Step& step, int32_t note, double velocity, double length) {
    // Ends what is due up to and including this sample first, so that a note struck again is not
    // cut off by its own earlier note-off.
    EndNotesBefore(int64_t{step.offset} + 1);
    // Dropped before the note-on is sent, so each note that sounds has its note-off in the queue.
    if (note_offs_.size() == kMaxSoundingNotes) return;
    YMIDINoteEvent event = {step.offset, step.time, 0, static_cast<int8_t>(note), Kind::On, velocity};
    Send(event);
    event.kind = Kind::Off;
    event.time += length;
    // One sample short of the full length, so a note of 6000 samples ends at 5999, ahead of a step
    // at 6000. It lasts at least one sample, and the upper bound keeps the sum within 32 bits.
    event.offset += static_cast<int32_t>(std::clamp(length * step.samples + kRounding - 1, 1.0, 1e9));
    note_offs_.insert(std::ranges::upper_bound(note_offs_, event.offset, {}, &YMIDINoteEvent::offset), event);
}

// The offset itself is excluded. Sending follows the sorted order, and erasing keeps the reserved
// capacity.
void YArp::EndNotesBefore(int64_t offset) {
    const auto later = std::ranges::lower_bound(note_offs_, offset, {}, &YMIDINoteEvent::offset);
    std::for_each(note_offs_.begin(), later, [this](const YMIDINoteEvent& event) { Send(event); });
    note_offs_.erase(note_offs_.begin(), later);
}

void YArp::Send(const YMIDINoteEvent& event) {
    plugin_.ForwardNote(event);
    // Offsets count samples at the processing rate; the generated note needs the host's, so 64
    // becomes 32 at an upsampling of 2.
    plugin_.GenerateNote(event.offset / plugin_.Upsampling(), event.channel, event.note, event.value,
                         event.kind == Kind::On);
}

// --- settings ---

void YArp::SetEnabled(bool on) {
    Enabled.parameter->SetParameter(0, on, false);
    Enabled.parameter->SendAllAutomation();
}

YArpPattern YArp::GetPattern() const {
    const YLockGuard lock(plugin_.ProcessingLock());
    return pattern_;
}

void YArp::SetPattern(const YArpPattern& pattern) {
    const YLockGuard lock(plugin_.ProcessingLock());
    pattern_ = pattern;
    OnEditorUpdate.PostOnce({});
}

// Works on a copy, so the lock is not held while drawing. Monophonic and IgnoreVelocity come
// through unchanged.
void YArp::Randomize() {
    YArpPattern pattern = GetPattern();
    pattern.Randomize();
    SetPattern(pattern);
}

// The pattern goes through a copy: saving reads it, and loading starts from the current pattern,
// changes the copy and puts it in place under the lock in one go.
void YArp::StoreSettings(const YStoreContext& context, bool with_enabled) {
    if (with_enabled) YStoreDescription(context, "Enabled", Enabled);
    YStoreDescription(context, "Steps", Steps);
    YStoreDescription(context, "Rate", Rate);
    YStoreDescription(context, "Octaves", Octaves);
    YStoreDescription(context, "NoteLength", NoteLength);
    YStoreDescription(context, "Shuffle", Shuffle);
    YStoreDescription(context, "SequenceLength", SequenceLength);
    YArpPattern pattern = GetPattern();
    pattern.Store(context);
    if (!context.store) SetPattern(pattern);
}

void YArp::LoadPreset(YXMLItem& preset) {
    StoreSettings(YStoreContext::Loading(preset), false);
    plugin_.ReportValuesChanged();
}
