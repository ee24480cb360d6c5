#include "audio/modulation/probe_test.h"

namespace {

class Arpeggiator : public ProbeTest {
protected:
    Arpeggiator() { arp.SetEnabled(true); }

    YArp& arp = *plugin.Modulation().Arp();
};

TEST_F(Arpeggiator, PlaysEachRowsOrder) {
    const struct {
        int32_t row, octaves, sequence_length;
        std::vector<int> expected;
    } cases[] = {
        {YArpPattern::kUp, 2, 32, {48, 52, 55, 60, 64, 67, 48}},
        {YArpPattern::kUp, 2, 4, {48, 52, 55, 60, 48}},
        {YArpPattern::kUpBy2, 2, 32, {48, 55, 64, 52, 60, 67, 48}},
        {YArpPattern::kDown, 2, 32, {67, 64, 60, 55, 52, 48, 67}},
        {YArpPattern::kDownBy2, 1, 32, {55, 48, 52, 55}},
        {YArpPattern::kUpDown, 1, 32, {48, 52, 55, 52, 48}},
        {YArpPattern::kUpDown2, 1, 32, {48, 52, 55, 55, 52, 48, 48}},
        {YArpPattern::kLowest + 4, 1, 32, {52, 52}},
        {5, 1, 32, {55, 55}},
    };
    for (const auto& c : cases) {
        YArpPattern pattern;
        pattern.notes.Fill(1, [&] { return c.row; });
        arp.SetPattern(pattern);
        arp.Octaves.value = c.octaves;
        arp.SequenceLength.value = c.sequence_length;
        plugin.InitProcessing();
        notes.clear();
        for (const uint8_t note : {55, 48, 52}) Send({0x90, note, 100});
        Play(6000 * static_cast<int32_t>(c.expected.size()) - 100);
        EXPECT_EQ(notes, c.expected) << c.row;
    }
    arp.SetEnabled(false);
    Play(1);
    EXPECT_EQ(sounding, 0);
}

TEST_F(Arpeggiator, TakesOctaveLengthAndChanceFromItsMatrices) {
    YArpPattern pattern;
    pattern.octaves.Fill(1, [] { return 0; });
    pattern.lengths.Fill(1, [] { return 2; });
    arp.SetPattern(pattern);
    Send({0x90, 60, 100});
    Play(5000, 5000);
    EXPECT_THAT(notes, testing::ElementsAre(84));
    EXPECT_THAT(offsets, testing::ElementsAre(0, 2999));

    pattern.probabilities.Fill(1, [] { return 3; });  // two in five
    arp.SetPattern(pattern);
    arp.Rate.value = 9;  // steps of 1000 samples
    Play(500000, 5000);
    EXPECT_NEAR(static_cast<double>(notes.size()), 200, 60);
}

TEST_F(Arpeggiator, PlaysAsLoudAsTheKeysUnlessItIgnoresThem) {
    YArpPattern pattern;
    for (const bool ignore : {true, false}) {
        pattern.IgnoreVelocity = ignore;
        arp.SetPattern(pattern);
        Send({0x90, 60, 40});
        Play(6000);
    }
    pattern.velocities.Fill(1, [] { return 2; });  // half
    arp.SetPattern(pattern);
    Play(6000);
    EXPECT_THAT(velocities, testing::ElementsAre(127, testing::AnyOf(39, 40), testing::AnyOf(19, 20)));
}

TEST_F(Arpeggiator, CountsInTheHostsSamplesWhenUpsampled) {
    plugin.SetUpsampling(2);
    Send({0x90, 60, 100});
    Play(8000, 4000);
    EXPECT_THAT(offsets, testing::ElementsAre(0, 1999, 2000));
}

TEST_F(Arpeggiator, APresetKeepsThePatternButNotTheSwitch) {
    arp.Randomize();
    arp.Shuffle.value = 1.5;
    YXMLItem saved("Arp"), again("Arp");
    arp.StorePreset(saved);
    arp.LoadPreset(*Loaded(Requoted("<Arp Steps='99' Rate='-4'><OctaveMatrix>12</OctaveMatrix></Arp>")));
    EXPECT_TRUE(arp.IsEnabled());
    EXPECT_EQ(arp.Steps.value, 32);
    EXPECT_EQ(arp.GetPattern().octaves.FirstRow(31), 2);
    arp.LoadPreset(saved);
    arp.StorePreset(again);
    EXPECT_EQ(Brief(again), Brief(saved));
}

}  // namespace
