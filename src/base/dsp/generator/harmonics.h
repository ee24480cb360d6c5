#pragma once

#include <array>
#include <memory>
#include <tuple>

#include "base/core/random.h"
#include "base/dsp/generator/period_analysis.h"
#include "base/streams/xml/storable.h"

class YRealFFT;

// What the harmonics generator draws its harmonics by. The same settings always give the same harmonics.
struct YHarmonicsGeneratorSettings {
    void Randomize(double amount);  // moves each by up to this much; 1 draws new ones, and a new seed
    void StoreGeneratorSettings(const YStoreContext& context);

    double Harmonicity = 0.5;          // -1 to 1: from dissonant intervals to consonant ones
    double Slope = -0.5;               // -1 to 1: from dull to bright
    double Fullness = 0.5;             // 1: all harmonics are there; below: fewer and louder ones
    double FundamentalMinimum = 0.75;  // of the first harmonic
    uint64_t Seed = YRandomGenerator::NextSeed();

    double SampleRatio = 1;       // the share of the recording's harmonics
    double SamplePosition = 0.2;  // as a part of its length
    double SampleAveraging = 1;   // periods
    YHarmonicDetectionMode DetectionMode = YHarmonicDetectionMode::AccurateByPitch;
    YString SampleFilePath;  // only an editor opens it

    // Done to the magnitudes afterwards; the first from -1 to 1, the others from 0 to 1
    double Sharpen = 0, Noise = 0, Clean = 0, Compress = 0, Harmonize = 0;

    // Every setting above: one that is missing here can be seen in an editor, but not heard.
    static constexpr auto AllSettings() {
        using S = YHarmonicsGeneratorSettings;
        return std::tuple(&S::Harmonicity, &S::Slope, &S::Fullness, &S::FundamentalMinimum, &S::Seed, &S::SampleRatio,
                          &S::SamplePosition, &S::SampleAveraging, &S::DetectionMode, &S::SampleFilePath, &S::Sharpen,
                          &S::Noise, &S::Clean, &S::Compress, &S::Harmonize);
    }
};

// A period as a sum of sines, which are painted, taken from a recording or drawn at random. Cheap to copy.
struct YHarmonics : YHarmonicsGeneratorSettings {
    static constexpr int32_t kMaxCount = 256;
    using Values = std::array<float, kMaxCount>;

    void Synthesize(YPeriod& period, YRealFFT& fft) const;  // allocates nothing once `fft` has the period's size
    void TakeFrom(const YPeriod& period);                   // all magnitudes and phases
    // Analyses the recording and mixes drawn harmonics in. False: the recording gave nothing, all are drawn.
    bool Generate();
    void StoreHarmonics(const YStoreContext& context);  // those that count

    int32_t Count = 32;
    Values Magnitudes = {1};  // 0 to 1, the square roots of the amplitudes
    Values Phases = {};       // in turns

    std::shared_ptr<const YAudioSampleBuffer> Sample;
    std::shared_ptr<const YPeriod> PeriodView;  // the last one that was analysed
    YString AnalysisText;

    // With those of the generator.
    static constexpr auto AllSettings() {
        using S = YHarmonics;
        return std::tuple_cat(
            YHarmonicsGeneratorSettings::AllSettings(),
            std::tuple(&S::Count, &S::Magnitudes, &S::Phases, &S::Sample, &S::PeriodView, &S::AnalysisText));
    }
};
