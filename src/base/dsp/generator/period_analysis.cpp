/*
 * Turns a stretch of a recording into one period of kYPeriodLength samples. The pitch gives a
 * rough period length, then the signal is cut where it rises through the level it had at its first
 * upward crossing of zero. The pieces are stretched to the table and added up, and the sum is
 * scaled by its peak instead of being divided by the weights. A recording that is too short or has
 * no usable pitch gives a text without a period.
 */
#include "base/dsp/generator/period_analysis.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "base/core/text/format.h"
#include "base/core/text/unit_texts.h"
#include "base/core/text/value_texts.h"
#include "base/dsp/audio_files/sample_buffer.h"
#include "base/dsp/catmull_rom.h"
#include "base/dsp/spectral/pitch_detector.h"
#include "base/dsp/vector_block.h"

namespace {

using Samples = std::span<const float>;

// Looks at about one second from the start of the samples, or at a table's length if the rate is
// lower than that.
double DetectPitch(Samples samples, double sample_rate) {
    YPitchDetectorFFT detector;
    detector.SetFormat(sample_rate);
    detector.min_frequency = 20;
    const double second = std::max(std::round(sample_rate), double{kYPeriodLength});
    detector.Write(samples.data(), static_cast<int32_t>(std::min(second, static_cast<double>(samples.size()))));
    return detector.Pitch();
}

// The first sample from `from` on with which the signal has risen to the level; the size when there is none.
size_t FindRise(Samples samples, size_t from, float level) {
    // Starts at 1 at the least, because the test looks at the sample before.
    for (size_t i = std::max<size_t>(from, 1); i < samples.size(); ++i) {
        if (samples[i - 1] < level && samples[i] >= level) return i;
    }
    return samples.size();
}

void ResampleLinear(Samples source, YPeriod& target) {
    const size_t last = source.size() - 1;
    for (int32_t i = 0; i < kYPeriodLength; ++i) {
        const double position = static_cast<double>(last) * i / (kYPeriodLength - 1);
        const auto index = static_cast<size_t>(position);
        const auto fraction = static_cast<float>(position - std::floor(position));
        // At the last i the position is exactly `last`, so the upper neighbour has to be held
        // there.
        target[i] = std::lerp(source[index], source[std::min(index + 1, last)], fraction);
    }
}

// Reads the source as a circle.
void ResampleCubic(Samples source, YPeriod& target, double span) {
    const size_t size = source.size();
    for (int32_t i = 0; i < kYPeriodLength; ++i) {
        const double position = std::max(span, 0.0) * i / (kYPeriodLength - 1), f = position - std::floor(position);
        // Adding size - 1 before the modulo steps back one sample without a negative index. With
        // 100 samples, position 100.3 reads as 0.3.
        const auto at = [&](size_t ahead) -> double { return source[(static_cast<size_t>(position) + ahead) % size]; };
        target[i] = static_cast<float>(YCatmullRom(at(size - 1), at(0), at(1), at(2), f));
    }
}

}  // namespace

void YNormalizePeriod(YPeriod& period, float silence) {
    const float peak = YVectorMaxAbs(period.data(), kYPeriodLength);
    // With a limit of 0 or more, the test also keeps 1 / peak from dividing by zero.
    if (peak > silence) YVectorScale(period.data(), kYPeriodLength, 1 / peak);
}

YPeriodAnalysis YAnalysePeriod(const YAudioSampleBuffer* sample, double position, double periods,
                               YHarmonicDetectionMode mode) {
    if (!sample || sample->Length() < kYPeriodLength) return {{}, YTranslate("Sample not loaded or too short.")};
    const int32_t length = sample->Length();
    // Leaves two table lengths to work on where the recording has them: with 20000 samples and
    // position 0.9 it starts at 3616, not at 18000.
    const int32_t start = std::max(std::min(length - 2 * kYPeriodLength, static_cast<int32_t>(length * position)), 0);
    std::vector<float> finite(sample->Channel(0) + start, sample->Channel(0) + length);
    // A single NaN would otherwise spread through the sum of the periods.
    std::ranges::replace_if(
        finite, [](float value) { return !std::isfinite(value); }, 0.0f);

    const double rate = sample->sample_rate, pitch = DetectPitch(finite, rate);
    const size_t first_rise = FindRise(finite, 1, 0);
    if (pitch <= 10 || first_rise == finite.size()) return {{}, YTranslate("Unable to detect sample pitch.")};

    Samples rest = Samples(finite).subspan(first_rise);
    const float level = rest[0];
    // Skips almost a whole period before the next rise is looked for, so that a crossing inside it
    // isn't taken for its end: at 44100 Hz and a pitch of 441 Hz the search starts at 98. The
    // result is at least 1, so no piece is empty.
    const auto shortest = static_cast<size_t>(std::clamp<double>(rate / pitch, 3, kYPeriodLength)) - 2;
    YPeriod sum = {}, one;
    size_t period_length = 0, count = 0;
    // Whole periods weigh 1 and the last one counts by what is left: 2.5 gives 1, 1 and 0.5. A
    // rest below 0.1 is dropped.
    for (double weight = periods; weight > 0.1; --weight, ++count) {
        const size_t next = FindRise(rest, shortest, level);
        if (next + 1 >= rest.size()) break;
        period_length = next;
        // The modes differ in where the table's last entry reads: Quick at the last sample of the
        // piece, detection up to one sample later, and pitch at the detector's period length,
        // whatever the piece measures.
        switch (mode) {
            case YHarmonicDetectionMode::Quick: ResampleLinear(rest.first(next), one); break;
            case YHarmonicDetectionMode::AccurateByDetection:
                ResampleCubic(rest.first(next), one, static_cast<float>(next) + std::min(level, 1.0f) - 1);
                break;
            case YHarmonicDetectionMode::AccurateByPitch: ResampleCubic(rest.first(next), one, rate / pitch); break;
        }
        YVectorMultiplyAdd(sum.data(), one.data(), kYPeriodLength, static_cast<float>(std::min(weight, 1.0)));
        rest = rest.subspan(next);
    }
    YNormalizePeriod(sum, 1e-4f);
    const double seconds = static_cast<double>(period_length) / rate;
    return {sum,
            YFormat(YTranslate("Sample analyzed successfully.\nDetected pitch {0} Hz ({4}), length of a period {1} "
                               "samples ({2}), analyzed {3}"),
                    pitch, period_length, YFormatTimeMs(seconds), YFormatTimeMs(static_cast<double>(count) * seconds),
                    YFormatCents(pitch))};
}
