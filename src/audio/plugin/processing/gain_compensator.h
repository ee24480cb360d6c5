#pragma once

#include <algorithm>
#include <array>
#include <vector>

#include "audio/plugin/processing/processed_effect.h"
#include "audio/plugin/processing/recent_spectrum.h"
#include "base/dsp/filters/filter_cascade.h"
#include "base/dsp/share_fade.h"

// Makes the output as loud as the input. It compares two K-weighted energies, of the input and of the output as it would be
// without the effect's own gain, in which older sound fades away. In a pause both fade alike, so the gain stays, and the next
// note soon outweighs the old ones. Whatever moves is just measured, and heard for a moment; the effect's gain, too.
//
// Of a new sound, such as another preset, it knows beforehand what that will make of the recent input. So it is about right
// from the start, and it measures on once nothing of the old sound is left. That one keeps its gain while it fades.
//
// In the first two seconds of sound nothing gets louder. One thread at a time.
class YGainCompensator {
public:
    struct Format {
        double window = 0.4;  // seconds; see ListenAnew
        int32_t channels = 2;
        double sample_rate = 44100;
        int32_t longest_block = 256;  // longer ones allocate
        int32_t effect_factor = 1;    // how often the effect's sample rate is that of the output
        int32_t effect_lead = 0;      // samples by which it is ahead of the output
        int32_t latency = 0;          // samples in which the output is silent at first, unlike the input
        YRecentSpectrum::Split split = {};
    };
    explicit YGainCompensator(const Format& format);

    void Start();  // in the middle of the sound, of which it has heard nothing yet
    // After so many seconds hardly anything of a sound counts any more, from now on. What was heard before hardly counts
    // already, but its gain stays until there is more.
    void ListenAnew(double window);
    double Window() const { return format_.window; }

    // Inputs of the same moment as the outputs; null for a plug-in without any. `share`: how much of the gain is given, to the
    // new sound if one is on its way
    void Process(YProcessedEffect& effect, const YSoundReport& sound, const float* const* inputs, float* const* outputs,
                 int32_t count, const YShareFade& share);
    bool IsFading() const { return fade_.position < fade_.length; }  // from one sound to another

    double NeededGain() const;  // of the effect; 0 until enough was heard to be right

private:
    // Mean square. No sound fades to less, or the first moment of the next one would count alone.
    static constexpr double kSoftest = 1e-6;

    struct Side {
        std::array<YAudioFilters::FilterCascade<2>::States, kYGroupSize> states;
        std::array<std::vector<float>, kYGroupSize> weighted;  // of this block
        double energy = kSoftest;
    };
    struct SoundFade {  // from a sound that was too loud by a factor
        double from = 1;
        int32_t position = 1, length = 1;  // samples; below 0 it waits

        float Way(int32_t sample) const;  // from 0 to 1
    };
    int32_t SamplesIn(double seconds) const { return static_cast<int32_t>(seconds * format_.sample_rate); }
    void BeginFade(const YSoundReport& sound);
    void Expect(YProcessedEffect& effect);
    void Weigh(Side& side, const float* const* channels, int32_t count);
    void Fade(int32_t count);
    void Measure(int32_t start, int32_t count, double effect_gain);
    void Follow(float* const* outputs, int32_t start, int32_t count, double effect_gain, float share);
    double MeasuredGain() const { return std::sqrt(input_.energy / output_.energy); }
    double LimitedGain() const;

    Format format_;
    YAudioFilters::FilterCascade<2> weighting_;
    Side input_, output_;
    double fading_;  // what a sample leaves of the energy before it
    YRecentSpectrum spectrum_;
    std::vector<double> powers_;  // of the effect's response
    bool has_started_ = false;
    int32_t unmeasured_;  // samples from now on
    double seconds_heard_ = 0;

    double effect_gain_ = 1, answered_gain_ = 1;  // now, and the one that is made up for, which follows a moment later
    double needed_ = 1;                           // the gain in all
    double excess_ = 1, heard_excess_ = 1;        // by what the newest sound is too loud, and by what all that is heard
    SoundFade last_fade_, fade_;                  // one may begin while the last sound still comes
};
