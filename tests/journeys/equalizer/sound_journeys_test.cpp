/*
 * Plays through the editor and measures or reads back what comes of it, once for each of two
 * libraries. One test matches a recording to a file at half the usual sample rate; the other loads
 * a project with two banks and randomizes it. Both work through Journey's clicks and waits.
 */
#include "journeys/journey.h"
#include "recordings/noise.h"
#include "recordings/wav_writer.h"
#include "support/paths.h"
#include "support/single_quotes.h"

// What only the editor can do to the sound, in both editions.

namespace {

class SoundJourney : public Journey, public testing::WithParamInterface<std::string> {
protected:
    // The .vst3 of the same name must lie beside the .so, since Journey reads the parameter names
    // from it.
    SoundJourney() : Journey(PLUGINS "/" + GetParam() + ".so") {}
};

TEST_P(SoundJourney, AWorkstationsFileIsMatchedAtALowSampleRate) {
    constexpr int kLowRate = kRate / 2;
    std::vector<float> noise = Plain();
    WriteWav(home / "floats", {noise}, kRate);
    // With the extensible header, and like every recording empty just below half its rate.
    XDesktop::Run("cd '" + home.string() + "' && sox -V1 -t wav floats -b 24 -r 22050 source.wav");
    Colour(noise, YAudioFilters::FilterType::HighShelf, -20, 2500, 0.7, kLowRate);
    // The player renders under the same lock, so no block can fall between the stop and the start.
    BetweenBlocks([&] {
        plugin->Stop();
        plugin->Start(kLowRate, 512);
    });
    Open();

    Analyse(kTarget, noise);
    ChooseFile("analyse_analyse");
    WaitFor("the analysis", [&] { return !HasDialog() && IsEnabled("SaveSourceAnalysis"); });
    Click(At(kEqualize));
    WaitFor("the bands", [&] { return Value("Enable 1") == 1; });
    const double bass = HeardDb(2 * 200);  // tones are an octave lower at this rate
    // The shelf took up to 20 dB from the highs of the recording but not of the file, so the bands
    // must lift them by nearly as much.
    EXPECT_NEAR(HeardDb(2 * 4000) - bass, 17.5, 2);
    EXPECT_NEAR(HeardDb(2 * 6000) - bass, 19, 3);
}

TEST_P(SoundJourney, RandomSettingsMoveABandButNotItsHarmonics) {
    const std::string project =
        Requoted("<settings><MultiParameters><MultiParameter0 Value='0' Mode='Banks' BankCount='2'>"
                 "<Parameter ParameterName='Equalizer band 6 - Gain 6'>0000003F0000003F</Parameter>"
                 "<Parameter ParameterName='Equalizer band 6 - Harmonics 6'>0000003F0000003F</Parameter>"
                 "</MultiParameter0></MultiParameters></settings>");
    ASSERT_TRUE(plugin->Load({reinterpret_cast<const uint8_t*>(project.data()), project.size()}));
    Open();
    Click("RightPanel_Collapse");
    Raise([&] { Click(At("multiparam0", [](YControl&) { return YPoint{20, 8}; })); });
    Click("1_Random");
    EXPECT_TRUE(Soon([&] { return Value("Gain 6") != 0.5; }));
    // A wrong change might come later than the right one, so the harmonics are read only after
    // everything posted has run.
    LetItAct();
    EXPECT_EQ(Value("Harmonics 6"), 0.5);
}

// Each value serves as both the library's file name and the suffix of the test's name.
INSTANTIATE_TEST_SUITE_P(, SoundJourney, testing::Values("Veltrim", "VeltrimLinearPhase"),
                         [](const auto& edition) { return edition.param; });

}  // namespace
