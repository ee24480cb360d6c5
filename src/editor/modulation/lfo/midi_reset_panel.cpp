/*
 * Edits the MIDI reset part of a modulator's options, as a panel inside another control or as a
 * separate window. Tables pair fields with their texts, and the constructor turns them into
 * controls in table order. Reading goes through the local copy shown_, while writing goes to the
 * modulator's complete options. Updates from the modulator reload the copy before the controls are
 * refreshed.
 */
#include "editor/modulation/lfo/midi_reset_panel.h"

#include "audio/modulation/lfo/lfo.h"
#include "base/values/unit_values.h"
#include "editor/midi/midi_values.h"

namespace {

using Reset = YMIDIResetProcessor;

// The member pointer lets one loop build the controls for fields of the same type, and it also
// finds the field's default.
template <typename T>
struct Row {
    T Reset::*field;
    YControlText text;
};

// clang-format off
constexpr YControlText kPanel = {"MIDIResetEditor", "MIDI reset - (Re)Trigger",
    "<name>MIDI reset panel</name> configures MIDI reset feature, which will reset the oscillator when a MIDI note is "
    "received. This way you can make the oscillator \"in-sync\" with your playing. Note that once you enable it, the "
    "oscillator will not be in phase-sync with the host."};

// Adding an occasion takes just a row here, since the constructor walks the whole table.
constexpr Row<bool> kOccasions[] = {
    {&Reset::NoteOn, {"NoteOn", "Note-on",
        "<name>Note-on</name> controls if the MIDI reset should occur when a note is pressed."}},
    {&Reset::NoteOnOnlyFirst, {"NoteOnOnlyFirst", "Note-on only first",
        "<name>Note-on only first</name> controls if the MIDI reset should occur when a note is pressed only if it is "
        "the first note (thus no other note is being held)."}},
    {&Reset::NoteOff, {"NoteOff", "Note-off",
        "<name>Note-off</name> controls if the MIDI reset should occur when a note is released."}},
    {&Reset::NoteOffOnlyLast, {"NoteOffOnlyLast", "Note-off only last",
        "<name>Note-off only last</name> controls if the MIDI reset should occur when a note is released only if it is "
        "the last note (thus no other note is being held afterwards)."}},
};
constexpr Row<double> kVelocities[] = {
    {&Reset::MinVelocity, {"MinVelocity", "Min velocity",
        "<name>Min velocity</name> defines the minimum velocity to reset the oscillator."}},
    {&Reset::MaxVelocity, {"MaxVelocity", "Max velocity",
        "<name>Max velocity</name> defines the maximum velocity to reset the oscillator."}},
};
constexpr Row<int32_t> kNotes[] = {
    {&Reset::MinNote, {"MinNote", "Min note", "<name>Min note</name> defines the minimum note to reset the oscillator."}},
    {&Reset::MaxNote, {"MaxNote", "Max note", "<name>Max note</name> defines the maximum note to reset the oscillator."}},
};
constexpr Row<double> kPhase = {&Reset::Phase, {"Phase", "Phase",
    "<name>Phase</name> defines initial oscillator phase after reset."}};
constexpr YControlText kChannel = {"Channel", "Channel",
    "<name>Channel</name> defines note MIDI channel to reset the oscillator."};
// clang-format on

}  // namespace

YMIDIResetProcessorEditor::YMIDIResetProcessorEditor(YControl* parent, YLFO& lfo)
    : YPanel(parent, kPanel.id, true), lfo_(lfo), shown_(lfo.GetOptions().MIDIReset) {
    // Without a parent the panel has to set itself up as a window first. As the settings belong to
    // the modulator, the window doesn't save its values or the state of its controls.
    if (!parent) {
        SetControlType(YControlType::Window);
        InitializeWindow(nullptr, YTranslate("MIDI reset settings"));
        flags.save_sub_control_state = flags.save_values = false;
    }
    SetCaption(YTranslate(kPanel.label));
    SetHelp(kPanel.Help());
    minimal_client_size.width = 200;
    controls_.AddEnableSwitch(*this, Variable(&Reset::Enabled), this,
                              "<name><img icon=enable> button</name> enables or disables the feature.");

    const auto add = [this]<typename Value, typename T>(const Row<T>& row, std::unique_ptr<Value> value) {
        // The default is read from a freshly made processor, so it can't drift away from the one
        // in the audio code. The check boxes and the channel don't pass through here.
        value->default_value = Reset().*row.field;
        controls_.AddValue(*this, row.text, std::move(value));
    };
    AddLayout<YLayoutTop>();
    for (const auto& row : kOccasions) controls_.AddCheckBox(*this, row.text, Variable(row.field));
    // A caption and its control take two of the four columns, which puts two values in a row: the
    // velocities, then the notes, then the phase beside the channel.
    AddLayout<YLayoutGrid>(4);
    for (const auto& row : kVelocities) add(row, std::make_unique<YValuePercents>(Variable(row.field), 0, 1));
    for (const auto& row : kNotes) add(row, std::make_unique<YValueNumber<int32_t>>(Variable(row.field), 0, 127));
    add(kPhase, std::make_unique<YValueDegreesFrom01>(Variable(kPhase.field), 0, 1));
    // Here 0 stands for all channels and 1 to 16 for a single one.
    controls_.AddSwitcher(*this, kChannel, YMakeMIDIChannelValue(Variable(&Reset::Channel)));

    lfo.OnEditorUpdate.AddHandler<&YMIDIResetProcessorEditor::Refresh>(*this);
    controls_.OnEdit.AddHandler(*this, [&lfo] { lfo.ReportValuesChanged(); });
}

// Control values are doubles, so a field is converted both ways: a bool reads as 0 or 1, and any
// value but 0 sets it. An integer loses its fraction, so 64.9 would become 64.
template <typename T>
YModelVariable* YMIDIResetProcessorEditor::Variable(T Reset::*field) {
    return controls_.Variable([this, field] { return static_cast<double>(shown_.*field); },
                              [this, field](double value) {
                                  // The modulator takes its options as a whole. Starting from its
                                  // current ones keeps everything outside this field as it is,
                                  // even if shown_ is out of date.
                                  YLFOOptions options = lfo_.GetOptions();
                                  options.MIDIReset.*field = static_cast<T>(value);
                                  // This must come before the next line, which moves the options
                                  // away. It also lets the control read the new value at once.
                                  shown_ = options.MIDIReset;
                                  lfo_.SetOptions(std::move(options));
                              });
}

void YMIDIResetProcessorEditor::Refresh() {
    shown_ = lfo_.GetOptions().MIDIReset;
    controls_.Refresh();
}
