/*
 * Turns harmonics into a period and back, and makes new ones from a recording and a seed. Generate
 * runs the whole chain: it analyses the recording, takes its harmonics, mixes drawn ones in,
 * scales the largest to 1 and post-processes the result. One Draws object passes through mixing
 * and noise, so the order and number of draws are part of what a seed means. Synthesize and
 * TakeFrom share one convention: magnitudes are square roots of amplitudes, and a phase of 0 is a
 * sine.
 */
#include "base/dsp/generator/harmonics.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

#include "base/dsp/generator/stored_tables.h"
#include "base/dsp/spectral/real_fft.h"
#include "base/dsp/vector_block.h"
#include "base/streams/xml/store_limited.h"

namespace {

using Settings = YHarmonicsGeneratorSettings;
using Values = YHarmonics::Values;

constexpr double kTurn = 2 * std::numbers::pi;
constexpr int32_t kCount = YHarmonics::kMaxCount;
constexpr float kNothing = 1e-20f;  // what is smaller isn't divided by, and isn't mixed in

// A row serves both storing and randomizing, so the limits agree; the upper one is 1 throughout.
struct Amount {
    YString key;
    double Settings::*field;
    double low;
};
constexpr Amount kCharacter[] = {
    {"Harmonicity", &Settings::Harmonicity, -1},
    {"Slope", &Settings::Slope, -1},
    {"Fullness", &Settings::Fullness, 0},
    {"FundamentalMinimum", &Settings::FundamentalMinimum, 0},
};
constexpr Amount kPostProcessing[] = {
    {"PostProcess.Sharpen", &Settings::Sharpen, -1},    {"PostProcess.Noise", &Settings::Noise, 0},
    {"PostProcess.Clean", &Settings::Clean, 0},         {"PostProcess.Compress", &Settings::Compress, 0},
    {"PostProcess.Harmonize", &Settings::Harmonize, 0},
};

// The numbers of one seed, from 0 up to 1.
class Draws {
public:
    // The products wrap at 64 bits. Other constants here or in Next would give every stored seed
    // different harmonics.
    explicit Draws(uint64_t seed) : state_((seed + 1) * (seed * 0xABCDEF12)) {}
    double Next() {
        state_ = state_ * 214013 + 2531011;
        return static_cast<double>(state_) * 0x1p-64;
    }

private:
    uint64_t state_;
};

// How well a harmonic suits the wanted harmonicity, by its interval to the fundamental.
double IntervalWeight(int32_t harmonic, double harmonicity) {
    constexpr double kConsonance[12] = {1.0, 0.1, 0.6, 0.3, 0.3, 0.5, 0.15, 0.8, 0.15, 0.4, 0.45, 0.2};
    const double semitones = 12 * std::log2(harmonic), nearest = std::floor(semitones + 0.5);
    const double detuned = 2 * (semitones - nearest);
    // The table goes by semitones within the octave, and being out of tune costs the square of
    // twice the deviation. Harmonic 3 lies 19.02 semitones up: entry 7, 0.8, hardly reduced.
    // Harmonic 7 lies at 33.69: entry 10, 0.45, less 0.39, leaves 0.06.
    const double consonance = std::max(0.0, kConsonance[static_cast<int32_t>(nearest) % 12] - detuned * detuned);
    const double fit = harmonicity >= 0 ? consonance : 1 - consonance, strength = std::fabs(harmonicity);
    // At strength 0 each harmonic weighs 1. Up to 0.5 the weight blends towards the fit, and from
    // there the fit is raised to a power that grows from 1 to 5, so both parts meet at 0.5.
    return strength >= 0.5 ? std::pow(fit, (strength - 0.5) * 8 + 1) : std::lerp(1.0, fit, 2 * strength);
}

void MixDrawn(YHarmonics& harmonics, Draws& draws, double share) {
    const auto mix = [share](float& value, double drawn) {
        value = static_cast<float>(value * (1 - share) + drawn * share);
    };
    mix(harmonics.Magnitudes[0], std::lerp(harmonics.FundamentalMinimum, 1.0, draws.Next()));
    mix(harmonics.Phases[0], 0);
    const double sparseness = std::pow(1 - harmonics.Fullness, 10);
    for (int32_t k = 1; k < kCount; ++k) {
        mix(harmonics.Phases[k], draws.Next());
        // With Fullness 1 this is the plain draw. With 0.5 the sparseness is about 0.001 and the
        // range -0.98 to 1.2, so some 45% of the harmonics vanish and 9% reach full height. With 0
        // about 17% remain, nearly all at full height.
        const double presence = std::clamp(std::lerp(-1000 * sparseness, 200 * sparseness + 1, draws.Next()), 0.0, 1.0);
        const double height = 1.0 * k / kCount, slope = harmonics.Slope;
        // Slope 0 gives 1 everywhere. At -0.5 the power is 2.5, which leaves 0.18 halfway up.
        const double tilt = std::pow(slope >= 0 ? height : 1 - height, 10 * slope * slope);
        mix(harmonics.Magnitudes[k], presence * tilt * IntervalWeight(k + 1, harmonics.Harmonicity));
    }
}

void PostProcess(const Settings& settings, Draws& draws, Values& magnitudes) {
    constexpr double kOff = 1e-5;
    const auto change = [&](int32_t first, auto curve) {
        for (int32_t k = first; k < kCount; ++k) magnitudes[k] = static_cast<float>(curve(magnitudes[k]));
    };
    // The power runs from 1/4 to 4, and 0 leaves all as it is. At 1 a magnitude of 0.5 falls to
    // 0.06, at -1 it rises to 0.84.
    change(0, [power = std::pow(4, settings.Sharpen)](double m) { return std::pow(m, power); });
    if (settings.Noise > kOff) {
        // Starts at 1 to spare the fundamental.
        change(1, [&](double m) { return std::clamp(m + (2 * draws.Next() - 1) * settings.Noise, 0.0, 1.0); });
    }
    if (const double clean = settings.Clean; clean > kOff) {
        // A steep ramp instead of a step: with 0.5, all up to 0.45 becomes 0, 0.48 becomes 0.3,
        // and 0.5 stays.
        change(0, [clean](double m) { return m < clean ? std::max(m - 0.9 * clean, 0.0) * 10 : m; });
    }
    if (settings.Compress > kOff) {
        // Two straight lines, from 0 to the raised knee and on to 1. The factor 0.499 keeps the
        // knee above 0, as it is divided by.
        const double knee = 0.5 - 0.499 * settings.Compress, raised = 1 - knee;
        change(0, [=](double m) { return m < knee ? m * raised / knee : (m - knee) * knee / raised + raised; });
    }
    // Goes downwards so that a harmonic is read before lower ones add to it; upwards, echoes would
    // echo again. With 0.5, a lone fundamental of 1 gives harmonics 2, 4 and 8 the values 0.5,
    // 0.25 and 0.125.
    for (int32_t harmonic = kCount / 2; harmonic >= 1 && settings.Harmonize > kOff; --harmonic) {
        double echo = magnitudes[harmonic - 1];
        for (int32_t octave = 2 * harmonic; octave <= kCount && echo >= kOff; octave *= 2) {
            echo *= settings.Harmonize;
            magnitudes[octave - 1] += static_cast<float>(echo);
        }
    }
    YVectorClamp(magnitudes.data(), kCount, 0, 1);
}

}  // namespace

void YHarmonicsGeneratorSettings::Randomize(double amount) {
    if (amount < 1) {
        const auto nudge = [amount](double& value, double low) {
            const double offset = ((YRandomGenerator::Next() & 0x7FFF) - 16383.0) / 16384;
            value = std::clamp(value + offset * amount, low, 1.0);
        };
        for (const Amount& each : kCharacter) nudge(this->*each.field, each.low);
        for (const Amount& each : kPostProcessing) nudge(this->*each.field, each.low);
        return nudge(SampleRatio, 0);
    }
    const auto draw = YRandomGenerator::NextFraction;
    // The root favours consonance, with a median of 0.41; the square below favours dull slopes,
    // with a median of -0.5.
    Harmonicity = 2 * std::sqrt(draw()) - 1;
    Slope = 2 * std::pow(draw(), 2) - 1;
    Fullness = draw();
    FundamentalMinimum = std::sqrt(draw());
    Seed = YRandomGenerator::NextSeed();
    const auto every_other_time = [&] { return draw() <= 0.5 ? draw() : 0; };
    for (const Amount& each : kPostProcessing) this->*each.field = std::lerp(each.low, 1.0, every_other_time());
    SampleRatio = every_other_time();
}

void YHarmonicsGeneratorSettings::StoreGeneratorSettings(const YStoreContext& context) {
    for (const Amount& each : kCharacter) YStoreAlwaysLimited(context, each.key, this->*each.field, each.low, 1.0);
    if (context.store) {
        context.item->SetAttributeUInt64("Seed", Seed);
    } else {
        const std::string digits = context.item->GetAttribute("Seed").UTF8();
        // Missing or unreadable digits leave the seed as it was.
        std::from_chars(digits.data(), digits.data() + digits.size(), Seed);
    }
    YStoreAlwaysLimited(context, "SampleRatio", SampleRatio, 0.0, 1.0);
    YStoreAlwaysLimited(context, "SamplePosition", SamplePosition, 0.0, 1.0);
    YStoreLimited(context, "SampleAveraging", SampleAveraging, 1.0, 0, 1000);
    YStoreKnownName(context, "DetectionMode", DetectionMode, kYHarmonicDetectionModeNames,
                    YHarmonicDetectionMode::AccurateByPitch);
    YStoreAlways(context, "SampleFilePath", SampleFilePath);
    for (const Amount& each : kPostProcessing) YStoreLimited(context, each.key, this->*each.field, 0.0, each.low, 1);
}

void YHarmonics::Synthesize(YPeriod& period, YRealFFT& fft) const {
    period.fill(0);
    for (int32_t k = 0; k < Count; ++k) {
        const float amplitude = Magnitudes[k] * Magnitudes[k], angle = Phases[k] * static_cast<float>(kTurn);
        // The period first serves as the spectrum: harmonic k + 1 has its real part at 2k + 2 and
        // its imaginary part at 2k + 3. Phase 0 gives (0, -amplitude), a sine.
        period[2 * k + 2] = amplitude * std::sin(angle);
        period[2 * k + 3] = -amplitude * std::cos(angle);
    }
    fft.SetSize(kYPeriodLength);
    fft.InverseScaled(period.data());
}

void YHarmonics::TakeFrom(const YPeriod& period) {
    YPeriod spectrum = period;
    YRealFFT fft;
    fft.SetSize(kYPeriodLength);
    fft.Forward(spectrum.data());
    for (int32_t k = 0; k < kCount; ++k) {
        Magnitudes[k] = std::sqrt(std::hypot(spectrum[2 * k + 2], spectrum[2 * k + 3]));
    }

    const auto [smallest, largest] = std::ranges::minmax(Magnitudes);
    for (int32_t k = 0; k < kCount; ++k) {
        if (largest - smallest >= kNothing) Magnitudes[k] = (Magnitudes[k] - smallest) / (largest - smallest);
        const double of_cosine = std::atan2(spectrum[2 * k + 3], spectrum[2 * k + 2]) / kTurn;
        // A quarter turn leads from cosine to sine, and a whole one keeps the sum positive. A sine
        // has -0.25 here, which becomes 1 and then 0. Rounding may end just below 1 instead, so
        // the next line makes that 0, as it does the phase of near silence.
        const double of_sine = std::fmod(of_cosine + 1.25, 1);
        Phases[k] = Magnitudes[k] > 0.001f && of_sine < 0.99999 ? static_cast<float>(of_sine) : 0;
    }
}

bool YHarmonics::Generate() {
    const YPeriodAnalysis analysis = YAnalysePeriod(Sample.get(), SamplePosition, SampleAveraging, DetectionMode);
    AnalysisText = analysis.text;
    if (analysis.period) {
        PeriodView = std::make_shared<YPeriod>(*analysis.period);
        TakeFrom(*analysis.period);
    }
    Draws draws(Seed);
    const double drawn_share = analysis.period ? 1 - SampleRatio : 1;
    if (drawn_share >= kNothing) MixDrawn(*this, draws, drawn_share);
    // The curves of PostProcess expect 0 to 1. Silence is left undivided.
    if (const float largest = std::ranges::max(Magnitudes); largest > 1e-10f) {
        for (float& magnitude : Magnitudes) magnitude /= largest;
    }
    PostProcess(*this, draws, Magnitudes);
    return analysis.period.has_value();
}

void YHarmonics::StoreHarmonics(const YStoreContext& context) {
    YStoreAlwaysLimited(context, "Count", Count, 1, kMaxCount);
    // Needs the count already loaded. Values beyond it are neither stored nor changed.
    const auto magnitudes = std::span(Magnitudes).first(Count), phases = std::span(Phases).first(Count);
    if (context.store || context.item->HasSubItem("Magnitudes")) {
        YStoreFloatTable(YSubContext(context, "Magnitudes"), magnitudes, 0, 1);
        YStoreFloatTable(YSubContext(context, "Phases"), phases, 0, 1);
    } else {  // as older versions wrote them
        YStoreFloatArray(context, "X", magnitudes, 0, 1);
        YStoreFloatArray(context, "Y", phases, 0, 1);
    }
}
