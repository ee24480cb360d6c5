#include "audio/modulation/modes.h"

#include <gtest/gtest.h>

namespace {

TEST(ModulationModes, AreStoredByTheirNames) {
    const auto expect = [](const auto& names, auto value, const char* name) {
        EXPECT_EQ(names.ToName(static_cast<int>(value)).UTF8(), name);
        EXPECT_EQ(names.Parse(YString::FromUTF8(name)), static_cast<int>(value));
    };
    expect(kYRangeModeNames, YRangeMode::FullRange, "Full range");
    expect(kYRangeModeNames, YRangeMode::DownOnly, "Down only");
    expect(kYLFOModeNames, YLFOMode::MIDIEnvelope, "MIDI Envelope");
    expect(kYLFOModeNames, YLFOMode::Pitch, "Pitch");
    expect(kYLFOFollowerModeNames, YLFOFollowerMode::Logarithmic, "Logarithmic");
    expect(kYLFOEnvelopeModeNames, YLFOEnvelopeMode::Audio, "Audio");
    expect(kYLFOEnvelopeActionNames, YLFOEnvelopeAction::StopSingle, "Stop single");
    expect(kYLFORandomModeNames, YLFORandomMode::Steps, "Steps");
    expect(kYMultiParameterModeNames, YMultiParameterMode::Banks, "Banks");
    expect(kYMultiParameterValueModeNames, YMultiParameterValueMode::ByFirstParameter, "By first parameter");
    expect(kYNoteControllerModeNames, YNoteControllerMode::OnOffAllOctaves, "On/Off (all octaves)");
    expect(kYNoteControllerModeNames, YNoteControllerMode::Switch, "Switch");

    EXPECT_EQ(kYRangeModeNames.Parse("iNTERVAL"), 4);
    EXPECT_EQ(kYNoteControllerModeNames.Parse("on/off"), 2);
    for (const char* unknown : {"", "Intervals", "Interva"}) {
        EXPECT_EQ(kYRangeModeNames.Parse(YString::FromUTF8(unknown)), 0) << unknown;
    }
}

}  // namespace
