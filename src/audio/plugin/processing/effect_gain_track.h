#pragma once

#include <cstdint>
#include <vector>

#include "base/dsp/delay.h"

// The effect's output gain at each sample of the output, so that it can be taken out of the sound. Beside it the answer: the
// gain that is made up for, which follows a moment later, so that a turn is heard. The constructor allocates; the rest only
// for a longer block.
class YEffectGainTrack {
public:
    // `lead`: samples by which the effect is ahead of the output; `factor`: how often its sample rate is that of the output
    YEffectGainTrack(double sample_rate, int32_t longest_block, int32_t lead, int32_t factor);

    void Reset(double gain);  // as if it had always been so
    // Whenever the effect has processed a part of a block, up to `end`: the gain has gone straight to this one.
    void Note(int32_t end, double gain);
    // Before Finish: the answer has no way to go any more. If somebody hands the gain over in this block, it goes with it.
    void AnswerNow(bool handed_over) { answer_.end = handed_over ? gain_.samples[0] : gain_.end; }
    // After the block. `at_once`: the answer keeps its distance, since nobody has turned the gain.
    void Finish(int32_t count, bool at_once);

    // Of the last block
    const float* Gains() const { return gain_.samples.data(); }
    const float* Answers() const { return answer_.samples.data(); }

private:
    struct Line {
        explicit Line(int32_t longest_block, int32_t lead);

        std::vector<float> samples;
        YAudioFilters::Delay delay;  // on the way from the effect to the output
        double end = 1;              // where the last block has ended
    };

    double sample_rate_;
    int32_t lead_, factor_;
    int32_t noted_ = 0;  // samples of this block
    Line gain_, answer_;
};
