#pragma once

#include "audio/equalizer/section_fader.h"
#include "audio/product/linear_phase_filter.h"
#include "base/dsp/delay.h"
#include "base/dsp/share_fade.h"

// Plays the three modes of the linear-phase edition. All delay by the same 32768 samples, so that a change of mode never
// moves the latency. In Normal the sections run over the delayed input.
//
// The modes without phase shift work on long frames of the signal, so a change is heard late in them. After a switch, and
// while the user moves a band, the sections stand in for them until they have caught up. What automation moves is heard at
// once meanwhile, and else late.
class YPhaseModes {
public:
    explicit YPhaseModes(YSectionFader& sections) : sections_(sections) {}

    struct Design {
        YPhaseMode mode;
        const YSectionSet& direct;  // for the sections
        const YSectionSet& linear;  // for a mode without phase shift
        double mix;                 // the share of the filtered signal in that mode
    };
    void Prepare(int32_t channels, int32_t capacity);  // of the sets; allocates
    void Begin(YPhaseMode mode);                       // before the first block: there is no old sound
    void Process(const Design& design, float* const* inputs, float* const* outputs, int32_t count,
                 const YOutputStage& stage);

    void NoteNewDesign() { is_outdated_ = true; }
    void FallBehind();  // the user has switched something, or moves a band
    bool IsBehind() const { return behind_ > 0; }

private:
    static constexpr int32_t kRun = 1024;  // samples that it processes at a time

    void ProcessRun(const Design& design, float* const* inputs, float* const* outputs, int32_t count,
                    const YOutputStage& stage);

    YSectionFader& sections_;
    std::vector<YAudioFilters::Delay> delays_;  // of the unfiltered signal
    YLinearPhaseFilter linear_;                 // keeps its old mode and design while that is heard after a switch
    YOutputStage linear_stage_;                 // likewise
    bool is_outdated_ = true;                   // there is a newer design for it
    int32_t behind_ = 0;                        // samples until it has caught up with the last switch
    YShareFade direct_share_;                   // of what the sections give in what is heard
};
