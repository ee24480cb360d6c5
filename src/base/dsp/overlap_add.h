#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/core/object.h"

// Runs an operation without memory over a stream of one channel: each block gets a margin before and behind it, and the
// results are joined where they overlap. The output lags by the lead, and by the tail too unless that is silent.
// Only the constructor allocates.
class YAudioOverlapAdd : public YObject {
public:
    struct Margin {
        int32_t length = 0;   // samples
        bool silent = false;  // zeros, into which the operation can ring out; else the neighbouring block's samples
        // The results of both blocks are added here. Else that of the margin is dropped.
        bool added = false;
    };

    YAudioOverlapAdd(Margin lead, Margin tail, int32_t longest_block);

    void Reset();
    // A block that is shorter than both margins together gives silence and is forgotten. `destination` may be `source`.
    void Process(const float* source, float* destination, int32_t count);

protected:
    virtual void ProcessBlock(std::span<float> block) = 0;  // in place, with its margins

private:
    Margin lead_, tail_;
    std::vector<float> history_;  // the latest input, for the margins that aren't silent
    std::vector<float> overlap_;  // the end of the last result
    std::vector<float> work_;
};
