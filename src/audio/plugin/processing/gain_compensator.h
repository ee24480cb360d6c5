#pragma once

#include <array>
#include <cmath>
#include <optional>
#include <vector>

#include "audio/plugin/processing/effect_gain_track.h"
#include "audio/plugin/processing/processed_effect.h"
#include "audio/plugin/processing/recent_spectrum.h"
#include "base/dsp/filters/filter_cascade.h"
#include "base/dsp/filters/smoothing.h"
#include "base/dsp/share_fade.h"

// Makes the output as loud as the input, by K-weighted energy over a window without pauses.
//
// It measures the sound without the effect's output gain, and so knows which one the sound needs, whatever it is now. What
// that one lacks is given here. When the effect's response changes, the measured energy is converted to the new one, by the
// spectrum of what was played at each moment: so the gain is right when the change is heard, and not some time later. As
// long as the newest sound isn't heard, or only a part of it, the effect previews the whole of it for the measurement. The
// old sound has its own gain until it has faded.
//
// Where the effect gets only a part of the sound, its gain can't be taken out: there it is measured like the rest.
//
// A gain that somebody turns is still heard for a moment. In the first two seconds of sound nothing gets louder.
//
// One thread at a time.
class YGainCompensator {
public:
    struct Format {
        int32_t channels = 2;
        double sample_rate = 44100;
        int32_t longest_block = 256;  // longer ones allocate
        double longest_window = 0.4;  // seconds; the same
        int32_t effect_factor = 1;    // how often the effect's sample rate is that of the output
        int32_t effect_lead = 0;      // samples by which it is ahead of the output
        int32_t latency = 0;          // samples until the whole sound comes
        YRecentSpectrum::Split split = {};
    };
    explicit YGainCompensator(const Format& format);

    // It has heard nothing yet. In the middle of the sound it comes in smoothly, and after silence with the first note.
    void Start(double effect_gain, bool after_silence);
    // Compares these seconds from now on. What was heard before hardly counts, but its gain stays until there is more.
    void ListenAnew(double window);
    double Window() const { return window_; }
    void Recall(const YGainCompensator& other);  // begins with the gain of the one before it

    // Whenever the effect has processed a part of a block, up to `end`: where its output gain has gone meanwhile, and its
    // report
    void NotePart(int32_t end, double gain, const YSoundReport& sound);
    // Inputs of the same moment as the outputs; null for a plug-in without any. `share`: how much of the gain is given
    void Process(YProcessedEffect& effect, const float* const* inputs, float* const* outputs, int32_t count,
                 const YShareFade& share);
    // All of the gain is given from now on, but what is heard already keeps this share of it until a new sound comes.
    void KeepShare(double share) { excess_ = std::lerp(1, excess_, share); }

    double NeededGain() const;                   // of the effect; 0 until enough was heard to be right
    void HandOver() { is_handed_over_ = true; }  // the effect's gain changes now, but not what is heard

private:
    struct Side {
        std::array<YAudioFilters::FilterCascade<2>::States, kYGroupSize> states;
        std::array<std::vector<float>, kYGroupSize> weighted;  // of this block
        std::vector<float> squares;
        YMovingSum energy;
    };
    // From a sound that was too loud by a factor to another; a fade may begin while the last one is still heard.
    struct Fade {
        int32_t position = 1, length = 1;  // samples; below 0 it waits
        double from = 1;

        int32_t Left() const { return length - position; }
        float Way(int32_t sample) const;  // from 0 to 1
    };
    int32_t SamplesIn(double seconds) const { return static_cast<int32_t>(seconds * format_.sample_rate); }
    void Remember(const YGainCompensator& other);
    void FadeWithEffect();
    double LeavingExcess() const;
    struct Conversion {  // of energies from one response to another
        double whole;
        std::array<double, YRecentSpectrum::kMoments> moments;
        int32_t newest;  // samples of the first one, which grows on while the response glides
    };
    std::optional<Conversion> FollowResponse(YProcessedEffect& effect, bool fades);
    void Convert(const Conversion& conversion, double way);
    void Preview(YProcessedEffect& effect, int32_t count, bool begins);
    void Weigh(Side& side, int32_t count);
    void SumSquares(Side& side, int32_t count);
    void WeighLeaving(int32_t count);
    void Hear(int32_t start, int32_t count);
    bool HasHeard() const { return output_.energy.Sum() > 0; }
    double MeasuredGain() const;
    double LimitedGain(double answered) const;
    void Follow(int32_t start, int32_t count, const YShareFade& share);  // a part of the block

    Format format_;
    double window_ = 0;
    bool takes_gain_out_ = true;  // since the effect gets all that is heard
    YAudioFilters::FilterCascade<2> weighting_;
    Side input_, output_;                   // the output as it would be with an output gain of 1
    double seconds_heard_ = 0, pause_ = 0;  // the second since the last sound
    bool is_quiet_ = true;                  // the output, at the end of the last block
    int32_t unheard_ = 0;                   // samples until the newest sound is heard

    YSoundReport sound_;       // of this block
    int32_t noted_ = 0;        // samples of it, at the effect's rate
    int32_t change_ends_ = 0;  // likewise, over which the response glides; 0: it jumps at the start

    YEffectGainTrack gain_track_;
    double output_gain_ = 1, measured_gain_ = 1;  // the effect's, now and when its response was followed last
    bool is_handed_over_ = false;

    YRecentSpectrum spectrum_;
    std::vector<double> powers_;  // of the effect's response
    int64_t response_ = -1;

    double needed_ = 1;  // the output gain in all, where the last block has ended
    double excess_ = 1;  // by how much the newest sound is too loud there
    Fade last_fade_, fade_;

    // The old sound, as long as it is heard: a note that begins meanwhile may be far too loud in it. Its energy is weighted,
    // so that for each unit of the input's it is the square of the excess.
    YMovingSum leaving_energy_;
    std::vector<float> leaving_squares_;  // of this block
    float leaving_weight_ = 0;            // 0: it isn't heard any more

    std::vector<float> gains_;
};
