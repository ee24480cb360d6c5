#include "editor/modulation/lfo/midi_reset_panel.h"

#include "editor/midi/midi_values.h"
#include "editor/modulation/form.h"
#include "modulation/lfo/lfo.h"
#include "values/unit_values.h"

namespace {

using Reset = YMIDIResetProcessor;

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

YPanel& YMakeMIDIResetPanel(YControl& parent, YModelControls& controls, YLFO& lfo, YLFOOptions& shown) {
    YPanel& panel = YMakePanel(parent, kPanel, YCaptionType::Normal);
    const auto variable = [&](auto field) {
        return controls.Variable(
            shown, lfo, &YLFO::GetOptions,
            &YLFO::SetOptions, [field](YLFOOptions & options) -> auto& { return options.MIDIReset.*field; });
    };
    const auto add = [&]<typename Value, typename T>(const Row<T>& row, std::unique_ptr<Value> value) {
        value->default_value = Reset().*row.field;
        controls.AddValue(panel, row.text, std::move(value));
    };

    controls.AddEnableSwitch(panel, variable(&Reset::Enabled), &panel,
                             "<name><img icon=enable> button</name> enables or disables the feature.");
    panel.AddLayout<YLayoutTop>();
    for (const auto& row : kOccasions) controls.AddCheckBox(panel, row.text, variable(row.field));
    panel.AddLayout<YLayoutGrid>(4);
    for (const auto& row : kVelocities) add(row, std::make_unique<YValuePercents>(variable(row.field), 0, 1));
    for (const auto& row : kNotes) add(row, std::make_unique<YValueNumber<int32_t>>(variable(row.field), 0, 127));
    add(kPhase, std::make_unique<YValueDegreesFrom01>(variable(kPhase.field), 0, 1));
    controls.AddSwitcher(panel, kChannel, YMakeMIDIChannelValue(variable(&Reset::Channel)));
    return panel;
}
