/*
 * Measures modulators by what they do to the sound: a page is chosen and set by mouse and
 * keyboard, then a tone, silence or a note is played, and the output gives the driven parameter
 * from 0 to 1. Its last sample tells where it settles, its extremes how far it moves. The
 * arpeggiator is read from the outgoing notes instead.
 */
#include <cmath>

#include "journeys/modulation/modulation_journey.h"
#include "ui/controls/basic/check_grid.h"

namespace {

// The first modulator drives "A" over all of its range, and the library's left output is that parameter.
class ModulatorJourney : public ModulationJourney {
protected:
    // The values are tab indices, so their order must be that of the tabs.
    enum Page { kNormal, kFollower, kEnvelope, kRandom, kPitch };

    ModulatorJourney() : ModulationJourney(kProbe) {}

    void OpenPage(Page page) {
        DriveA();
        ClickTab("LFOMode_TabSet", page);
    }
    double Settles(const std::vector<float>& input) { return Play(input).back(); }
    double Swing() {  // in two seconds
        // Given a temporary, ranges::minmax returns copies, so nothing here points into the vector
        // that is gone.
        const auto [low, high] = std::ranges::minmax(Play(Silence()));
        return high - low;
    }
    static std::vector<float> Silence() { return std::vector<float>(2 * kRate); }
};

TEST_F(ModulatorJourney, TheOscillatorRunsAtItsRateAndTheHostHearsOfThat) {
    OpenPage(kNormal);
    EXPECT_LT(Swing(), 0.6);
    Enter("FrequencyMode_Frequency_Frequency", "1");
    // At 1 Hz the two seconds hold two whole periods, enough to reach both ends.
    EXPECT_GT(Swing(), 0.99);
    EXPECT_TRUE(Soon([&] { return Automated().contains("Frequency"); }));
    Set("LFO 1 - Frequency", 0);
    EXPECT_TRUE(SoonShows("FrequencyMode_Frequency_Frequency", "0.0010 Hz"));
    Photograph("modulator");
}

TEST_F(ModulatorJourney, TheFollowerHearsThroughTheDetectorsEqualizer) {
    OpenPage(kFollower);
    const double plain = Settles(Tone(1000));
    EXPECT_NEAR(plain, (50 - 23) / 50.0, 0.05) << "-23 dB between -50 and 0 dB";
    EXPECT_LT(Settles(Silence()), 0.01);

    Raise("Dynamics_Advanced");
    Click("SideChainEq_Enable");
    Drag(SideChainHandle(), 80);
    EXPECT_TRUE(Soon([&] { return Settles(Tone(1000)) > plain + 0.15; }));
    // The drag lifts the region around 1 kHz, so a tone far below it must read as before.
    EXPECT_NEAR(Settles(Tone(100)), plain, 0.03);
}

TEST_F(ModulatorJourney, TheEnvelopeIsPlayedByTheSoundOrByNotes) {
    OpenPage(kEnvelope);
    // Both thresholds lie below the tone and above silence, so the one starts the envelope and the
    // other releases it.
    Enter("Threshold On", "-60");
    Enter("Threshold Off", "-70");
    EXPECT_NEAR(Settles(Tone(1000)), 0.5, 0.01);
    EXPECT_LT(Settles(Silence()), 0.01);
    Click(AtItem("Envelope_Mode", 0));
    EXPECT_LT(Settles(Tone(1000)), 0.01);
    Send({0x90, 60, 100});
    EXPECT_NEAR(Settles(Silence()), 0.5, 0.01);
}

TEST_F(ModulatorJourney, TheRandomCurveMovesAtItsSpeed) {
    OpenPage(kRandom);
    Enter("Random_Speed", "400");
    EXPECT_GT(Swing(), 0.3);
    Enter("Random_Speed", "-1000");
    // Played and dropped, so that the fast movement's remainder does not count as swing.
    Play(Silence());
    EXPECT_LT(Swing(), 0.05);
}

TEST_F(ModulatorJourney, ThePitchIsFollowedAndShifted) {
    OpenPage(kPitch);
    std::vector<float> tone = Tone(200);
    for (float& sample : tone) sample *= 5;
    // The scale is logarithmic from 20 Hz to 20 kHz: log10(200 / 20) / 3 = 1/3. Two octaves up,
    // 800 Hz gives about 0.534.
    EXPECT_NEAR(Settles(tone), 1 / 3.0, 0.01);
    Click(At("Shift_Octaves"), 1, 2);
    Choose("+2");
    EXPECT_NEAR(Settles(tone), std::log10(800 / 20.0) / 3, 0.01);
}

TEST_F(ModulatorJourney, TheArpeggiatorPlaysWhatIsPaintedIntoItsGrids) {
    const auto played = [&] {
        std::set<int> notes;
        BetweenBlocks([&] { plugin->midi_out.clear(); });
        Play(Silence());
        BetweenBlocks([&] {
            for (const MIDIMessage& message : plugin->midi_out) {
                if (message.bytes[0] == 0x90) notes.insert(message.bytes[1]);
            }
        });
        return notes;
    };
    Click("Arp_Enable");
    Raise("Arp");
    Send({0x90, 60, 100});
    EXPECT_EQ(played(), std::set{60});
    Click(At("OctaveMatrix", [](YControl& control) {  // two octaves up in the first step
        // Walks right from the edge until a cell is hit, then four pixels into it. The top row is
        // two octaves up, so 60 also sounds as 84.
        YPoint point{0, control.GetRectangle().top + 4};
        while (!static_cast<YCheckGrid&>(control).CellFromPoint(point)) ++point.x;
        return point + YPoint{4, 0};
    }));
    EXPECT_EQ(played(), (std::set{60, 84}));
}

}  // namespace
