#pragma once

#include <vector>

#include "audio/equalizer/output_stage.h"
#include "audio/equalizer/section_runner.h"
#include "base/dsp/delay.h"

// Runs a set of sections, and goes over to a new design of it without a click: for a while the old design runs on
// beside the new one, and fades into it. The first set after Prepare or Reset counts at once. The result doesn't depend
// on the blocks in which the signal comes. Prepare allocates; nothing else does.
//
// Steep and narrow sections at low frequencies ring in for much longer than anybody wants to wait for a new design, and
// what they pass would be missing until then. A fader that remembers its sources lets new designs ring in on the past.
class YSectionFader {
public:
    static constexpr int32_t kMaxChannels = 8;

    // How a switch is heard, in samples
    struct SwitchTimes {
        int32_t settling = 1024;  // in which new sections ring in, unheard
        int32_t fade = 512;

        static SwitchTimes At(double sample_rate);  // about the same time at each
    };
    SwitchTimes switch_times;

    void Prepare(int32_t channels, int32_t capacity, bool remembers = false);
    void Reset();  // silence
    // In place of Follow, while nobody hears the result: costs little, but the next set has to ring in first.
    void Rest(const float* const* sources, int32_t count);
    int32_t UnreadyFor() const { return remaining_ == 0 ? settling_ : 0; }  // samples until it has done so

    // For a set that may change with every block. New coefficients count at once, since they glide anyway; sections
    // that come, go or change their type fade, and so does a new variant of the set, one such change after the other.
    // What follows the sections belongs to the design: an old one keeps its own while it fades.
    // `destinations` may be `sources`.
    void Follow(const YSectionSet& set, const float* const* sources, float* const* destinations, int32_t count,
                const YOutputStage& stage = {});

    // Samples until a set with another number of switches, if it came now, would begin to be heard
    int32_t WaitForSwitch() const { return IsHeard() ? remaining_ + switch_times.settling : settling_; }

    // For a set that is looked at rarely, after the last fade has ended. The new design settles unheard for `wait`
    // samples, and comes in over `length` more.
    void FadeTo(const YSectionSet& set, int32_t wait, int32_t length);
    void Process(const float* const* sources, float* const* destinations, int32_t count);

private:
    static constexpr int32_t kChunk = 256;  // samples that the old design runs at a time

    bool IsHeard() const { return settling_ == 0; }  // the newest design; until then another may take its place
    void ProcessPart(const float* const* sources, float* const* destinations, int32_t start, int32_t count,
                     YOutputStage stage = {});
    void Settle(int32_t wait);
    void RingInOnPast(const float** sources, float* const* unheard, int32_t count);
    void MixLeaving(float* const* destinations, int32_t count);

    int32_t channels_ = 0;
    YSectionRunner current_, leaving_;
    std::vector<float> leaving_samples_;  // a chunk for each channel
    YOutputStage stage_, leaving_stage_;  // as the last block has ended
    bool started_ = false;
    int32_t settling_ = 0;                    // samples until the newest design is heard
    int32_t remaining_ = 0, length_ = 0;      // of its fade
    int32_t passes_ = 0;                      // over the past, for each sample in which a design settles
    std::vector<YAudioFilters::Delay> past_;  // by channel, if it remembers
    std::vector<float> past_samples_;         // a chunk for each
};
