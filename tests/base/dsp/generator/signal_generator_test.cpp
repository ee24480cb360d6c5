/*
 * Builds one-period wave tables from settings and compares chosen points with values worked out by
 * formula or by other numeric libraries. Settings also pass through XML, so that a reloaded
 * generator must give the same wave. Further tests derive harmonics from a recording or from a
 * random seed, and load settings that are out of range.
 */
#include "base/dsp/generator/signal_generator.h"

#include <gmock/gmock.h>

#include <cmath>
#include <functional>
#include <numbers>

#include "base/dsp/audio_files/sample_buffer.h"
#include "base/streams/documents.h"
#include "support/single_quotes.h"

namespace {

using Settings = YSignalGeneratorSettings;

// The phase is counted in periods, so 0.25 is the crest.
double Sine(double phase) { return std::sin(2 * std::numbers::pi * phase); }

TEST(SignalGenerator, BuildsEachLayerAndOperation) {
    // Places count 8192 to the period. Noise maps a 15-bit integer to -1..1, so 38 becomes
    // -0.9977. The morph value is the mean of two shapes, (0.0625 + 0.5) / 2 = 0.28125. The two
    // phases have opposite senses: -0.25 in Operations.Phase moves the crest to place 0, while
    // -0.25 for an added harmonic starts it at its trough. Entry 0 of the added harmonics is the
    // second harmonic: at place 2048 its phase is 2 * 0.25 - 0.25 = 0.25, which adds 0.5 to the
    // sine's 1.
    const struct {
        const char* what;
        std::function<void(Settings&)> set;
        std::vector<std::pair<int, double>> samples;
    } cases[] = {
        {"sine", [](Settings&) {}, {{0, 0}, {1024, Sine(0.125)}, {2048, 1}, {6144, -1}}},
        {"morph", [](Settings& s) { s.Shape = 0.5; }, {{1024, (0.0625 + 0.5) / 2}, {5120, -(0.0625 + 0.5) / 2}}},
        {"noise", [](Settings& s) { s.Shape = 14; }, {{0, 38 * 2.0 / 32767 - 1}, {2, 21238 * 2.0 / 32767 - 1}}},
        {"drawn", [](Settings& s) { s.EnvelopeDepth = 1; }, {{1024, 0.5}, {6144, -1}}},
        {"steps", [](Settings& s) { s.StepDepth = 0.5, s.StepCount = 3; }, {{2048, 0.75}, {4096, -0.25}}},
        {"step shape", [](Settings& s) { s.StepDepth = 1, s.StepTypes[0] = 2; }, {{0, 1}, {1023, -1}}},
        {"phase", [](Settings& s) { s.Operations.Phase = -0.25; }, {{0, 1}}},
        {"skew", [](Settings& s) { s.Shape = 12, s.Operations.Skew = 1; }, {{2048, 1 - 0.4375}}},
        {"full skew", [](Settings& s) { s.Shape = 12, s.Operations.FullSkew = std::log10(2); }, {{4096, 0.75}}},
        {"halve", [](Settings& s) { s.Operations.Halve = 0.5; }, {{3071, 1}, {6143, 0}}},
        {"added",
         [](Settings& s) { s.Operations.HarmonicAmplitudes[0] = 0.5, s.Operations.HarmonicPhases[0] = -0.25; },
         {{0, -0.5}, {2048, 1.5}}},
        {"phase map",
         [](Settings& s) { s.Operations.TransformEnable = true, s.Operations.Transform.points[1].y = 0.25; },
         {{8191, 1}}},
        {"value map",
         [](Settings& s) {
             // With the first point's y at 0, the sine's 0 at place 0 comes out as 0.5.
             s.Operations.AmplitudeTransformEnable = true, s.Operations.AmplitudeTransform.points[0].y = 0;
         },
         {{0, 0.5}}},
        // scipy's convolve1d with mode="wrap"
        {"smoothing",
         [](Settings& s) { s.Shape = 13, s.Smoothness = 0.5; },
         {{0, 0.008855}, {10, 0.181872}, {100, 0.95364}, {1000, 0.755859}, {8100, -0.938697}, {8191, -0.008611}}},
        // numpy's irfft
        {"harmonics",
         [](Settings& s) {
             s.Mode = YSignalGeneratorMode::Harmonics;
             // The loop below turns normalizing off before it applies the case, so this case has
             // to turn it on again.
             s.Normalize = true;
             s.Harmonics.Magnitudes = {1, 0.5, 0, 0.75};
             s.Harmonics.Phases = {0, 0.25, 0, 0.6f};
         },
         {{0, -0.045621}, {100, -0.072954}, {1000, 0.565485}, {2048, 0.237283}, {5000, -0.25386}}},
    };
    for (const auto& c : cases) {
        YSignalGenerator generator, loaded;
        // The other expected values are raw levels, which scaling to full range would change.
        generator.Normalize = false;
        c.set(generator);
        generator.Actualise();
        YXMLItem item;
        // The first flag chooses the direction: true writes the settings to the item, false reads
        // them. The table is not compared until Update has rebuilt it from what was read.
        generator.Store({true, &item});
        loaded.Store({false, &item});
        loaded.Update();
        for (const auto& [place, value] : c.samples) {
            EXPECT_NEAR(generator.Table()[place], value, 2e-4) << c.what << " at " << place;
            // Reading one period early checks that negative phases wrap: place 2048 is read at
            // -0.75 and must equal phase 0.25.
            EXPECT_NEAR(loaded.Read(place / 8192.0 - 1), value, 2e-4) << c.what << " at " << place;
        }
    }
}

TEST(SignalGenerator, TakesTheHarmonicsOfARecording) {
    const auto analyse = [](int32_t length, double offset, YHarmonicDetectionMode mode) {
        const auto sample = std::make_shared<YAudioSampleBuffer>();
        sample->Allocate(1, length);
        for (int32_t i = 0; i < length; ++i) {
            // A period of 200.45 samples is 220 Hz at 44100, and it is not a whole number, so the
            // analysis cannot rely on whole-sample periods.
            sample->Channel(0)[i] = static_cast<float>(offset + 0.4 * Sine(i / 200.45) + 0.1 * Sine(3 * i / 200.45));
        }
        YSignalGenerator generator;
        generator.Harmonics.Sample = sample;
        generator.Harmonics.DetectionMode = mode;
        generator.AnalyseSample();
        return generator.Harmonics;
    };
    for (int mode = 0; mode < 3; ++mode) {
        const YHarmonics found = analyse(44100, 0, static_cast<YHarmonicDetectionMode>(mode));
        EXPECT_THAT(found.AnalysisText.UTF8(), testing::HasSubstr("Detected pitch 220"));
        EXPECT_NEAR(found.Magnitudes[0], 1, 1e-6);
        EXPECT_LT(found.Magnitudes[1], 0.15);
        // The third harmonic has 0.1 / 0.4 = 0.25 of the fundamental's amplitude and is expected
        // as 0.5, the square root of that.
        EXPECT_NEAR(found.Magnitudes[2], 0.5, 0.03);
    }
    EXPECT_EQ(analyse(8191, 0, {}).AnalysisText.UTF8(), "Sample not loaded or too short.");
    // The offset of 0.6 exceeds the tones' greatest possible sum of 0.5, so the signal does not
    // cross zero.
    EXPECT_EQ(analyse(44100, 0.6, {}).AnalysisText.UTF8(), "Unable to detect sample pitch.");
}

TEST(SignalGenerator, DrawsTheSameHarmonicsFromAStoredSeed) {
    YHarmonics first, second;
    first.Randomize(1);
    // Such a seed needs all 64 bits; passing through a signed integer or a double would change it.
    first.Seed = UINT64_MAX - 5;
    YXMLItem item;
    first.StoreGeneratorSettings({true, &item});
    second.StoreGeneratorSettings({false, &item});
    first.Generate();
    second.Generate();
    // Only the settings were stored, so both objects draw for themselves. Magnitudes have a small
    // tolerance, whereas the phases must agree exactly.
    EXPECT_THAT(second.Magnitudes, testing::Pointwise(testing::FloatNear(1e-5), first.Magnitudes));
    EXPECT_EQ(second.Phases, first.Phases);
    // Without this, two generators that drew nothing would pass as equal.
    EXPECT_GT(first.Phases[1], 0);
}

TEST(SignalGenerator, BringsADamagedProjectIntoRange) {
    YSignalGenerator generator;
    // The loaded document is a temporary that lives until the end of the statement, so its item is
    // valid during Store.
    generator.Store(
        {false, Loaded(Requoted("<g value='99'><Step StepItemCount='99' StepDepth='1' Item0='5' Types0='200'/>"
                                "<Operations Halve='7'/><CustomSample Depth='0.5'>zz</CustomSample></g>"))
                    .get()});
    generator.Update();
    EXPECT_THAT(generator.Table(), testing::Each(testing::FloatNear(0, 1.0001f)));
    generator.Store(
        {false, Loaded(Requoted("<g Mode='harmonics'><Harmonics Count='9999' X1='0.5' DetectionMode=''/></g>")).get()});
    // The count is limited to 256 instead of the load being rejected, and the valid magnitude
    // beside it survives.
    EXPECT_EQ(generator.Harmonics.Count, 256);
    EXPECT_EQ(generator.Harmonics.Magnitudes[1], 0.5);
    EXPECT_EQ(generator.Harmonics.DetectionMode, YHarmonicDetectionMode::AccurateByPitch);
}

}  // namespace
