#pragma once

#include <algorithm>
#include <array>
#include <vector>

#include "audio/plugin/processing/processed_effect.h"
#include "audio/plugin/processing/recent_spectrum.h"
#include "base/dsp/filters/filter_cascade.h"
#include "base/dsp/filters/smoothing.h"
#include "base/dsp/share_fade.h"

// Makes the output as loud as the input. What the effect gives out is divided by
//
//     answered gain / needed gain,   needed gain = sqrt(energy of the input / (energy of the output / effect's gain^2))
//
// where the energies are K-weighted means over the last 0.4 s in which anything was heard. The gains change:
// - `effect_gain_`, the output gain that the effect tells, within a block;
// - `answered_gain_` follows that in 0.07 s, so that a turn of it is heard for a moment, and then made up for;
// - `needed_` follows what is measured in 128 samples, and stays in a pause. For a new sound, such as another preset, it is
//   at once what that will make of the recent input;
// - `excess_`, by which the output is too loud, is the quotient of these two, or nearer to 1 while the AGC fades in or out;
// - `heard_excess_` is the same, but from one sound to another it fades as they do.
//
// At first, the gain is that for ordinary music. From there, as after each pause, it soon goes over to what the new sound
// alone needs. One thread at a time.
//
// The last bits of the energies depend on addresses modulo 16. Aligned, it gives the same sound wherever it lies.
class alignas(16) YGainCompensator {
public:
    struct Format {
        double window = 0.4;  // seconds; see ListenAnew
        int32_t channels = 2;
        double sample_rate = 44100;
        int32_t effect_factor = 1;  // how often the effect's sample rate is that of the output
        int32_t effect_lead = 0;    // samples by which it is ahead of the output
        int32_t latency = 0;        // samples in which the output is silent at first, unlike the input
        YRecentSpectrum::Split split = {};
    };
    explicit YGainCompensator(const Format& format);

    void Start();  // in the middle of the sound, of which it has heard nothing yet
    // Measures over so many seconds of sound from now on, and forgets what was heard before. Its gain stays until there is
    // more.
    void ListenAnew(double window);
    double Window() const { return format_.window; }

    // Inputs of the same moment as the outputs; null for a plug-in without any. `share`: how much of the gain is given, to the
    // new sound if one is on its way
    void Process(YProcessedEffect& effect, const YSoundReport& sound, const float* const* inputs, float* const* outputs,
                 int32_t count, const YShareFade& share);
    bool IsFading() const { return fade_.position < fade_.length; }  // from one sound to another

    double NeededGain() const;  // of the effect; 0 until enough was heard to be right

private:
    static constexpr int32_t kRun = 64;  // samples that are measured at a time, whatever the blocks

    struct Energy {  // of the runs that were heard
        void Feed(double run) {
            const auto energy = static_cast<float>(run);
            window.Feed(&energy, 1);
            since_pause += run;
        }

        YMovingSum window;
        double since_pause = 0;
    };
    struct Side {
        std::array<YAudioFilters::FilterCascade<2>::States, kYGroupSize> states;
        std::array<std::array<float, kRun>, kYGroupSize> run;  // weighted
        Energy energy;
    };
    struct SoundFade {  // from a sound that was too loud by a factor
        double from = 1;
        int32_t position = 1, length = 1;  // samples; below 0 it waits

        float Way(int32_t sample) const;  // from 0 to 1
    };
    int32_t SamplesIn(double seconds) const { return static_cast<int32_t>(seconds * format_.sample_rate); }
    void BeginFade(const YSoundReport& sound);
    void Expect(YProcessedEffect& effect);
    void Weigh(Side& side, const float* const* channels, int32_t start, int32_t count);
    double MeanSquare(const Side& side) const;  // of the run
    void Measure(bool has_input, double effect_gain);
    void Follow(float* const* outputs, int32_t start, int32_t count, double effect_gain, float share);
    double MeasuredGain() const;  // over the window
    double GainSincePause() const;
    double LimitedGain() const;

    Format format_;
    YAudioFilters::FilterCascade<2> weighting_;
    Side input_, output_;
    int32_t run_position_ = 0;
    double silence_ = 0;              // seconds since the last run that was heard
    double seconds_since_pause_ = 0;  // of sound
    double gain_before_ = 1;          // that this sound began with
    YRecentSpectrum spectrum_;
    std::vector<double> powers_;  // of the effect's response
    bool has_started_ = false;
    int32_t unmeasured_;        // samples from now on
    double seconds_heard_ = 0;  // without the pauses

    double effect_gain_ = 1, answered_gain_ = 1, needed_ = 1, excess_ = 1, heard_excess_ = 1;
    SoundFade last_fade_, fade_;  // one may begin while the last sound still comes
};
