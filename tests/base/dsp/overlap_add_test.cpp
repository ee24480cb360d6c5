/*
 * Checks that block-wise processing with margins gives the same result as processing the whole
 * signal at once. The test processor adds echoes that reach across block borders, and the expected
 * values come from the same echo function applied to the uncut input. Any seam would therefore
 * show up as a wrong sum.
 */
#include "base/dsp/overlap_add.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

using Margin = YAudioOverlapAdd::Margin;

// Adds to each sample the one so far before it and the one so far behind it; 0: none.
float WithEchoes(std::span<const float> samples, int place, int before, int behind) {
    const auto at = [&](int i) { return i >= 0 && i < std::ssize(samples) ? samples[i] : 0; };
    return at(place) + (before ? at(place - before) : 0) + (behind ? at(place + behind) : 0);
}

struct Case {
    const char* name;
    Margin lead, tail;
    // The lag is how many samples later the output arrives. It is never less than the reach
    // behind, so the expected values need no sample past the end of the input.
    int before, behind, lag;
};

class Echoes : public YAudioOverlapAdd {
public:
    explicit Echoes(const Case& how) : YAudioOverlapAdd(how.lead, how.tail, 20), how_(how) {}

private:
    void ProcessBlock(std::span<float> block) override {
        // Echoes must be taken from the untouched samples; read from the block itself, they would
        // pick up echoes already added.
        const std::vector<float> dry(block.begin(), block.end());
        for (int i = 0; i < std::ssize(block); ++i) block[i] = WithEchoes(dry, i, how_.before, how_.behind);
    }

    Case how_;
};

TEST(OverlapAdd, LeavesNoSeamBetweenBlocks) {
    constexpr Margin kThree{3, true, true}, kFive{5, true, true};
    constexpr Case kCases[] = {
        {"rings out forwards", {}, kFive, 5, 0, 0},
        {"rings out backwards", kThree, {}, 0, 3, 3},
        {"rings out both ways", kThree, kFive, 5, 3, 3},
        {"sees both neighbours", {3}, {5}, 3, 5, 8},
    };
    std::vector<float> input(68);
    std::iota(input.begin(), input.end(), 1.0f);
    for (const Case& each : kCases) {
        Echoes echoes(each);
        std::vector<float> samples = input;
        // Leaves echoes behind that would leak into the run below if Reset kept them.
        echoes.Process(samples.data(), samples.data(), 20);
        echoes.Reset();

        samples = input;
        float* block = samples.data();
        for (const int count : {20, 8, 11, 20, 9}) {
            echoes.Process(block, block, count);
            block += count;
            float too_short[] = {1, 1};
            // Two samples are fewer than the margins of each case add up to. Such a call must not
            // disturb the longer blocks around it.
            echoes.Process(too_short, too_short, 2);
            EXPECT_EQ(too_short[1], 0);
        }
        for (int i = each.lag; i < std::ssize(samples); ++i) {
            // Small whole numbers are exact as floats, so no tolerance is needed. Ringing out both
            // ways at i = 10 gives 8 + 3 + 11 = 22.
            ASSERT_EQ(samples[i], WithEchoes(input, i - each.lag, each.before, each.behind)) << each.name << " " << i;
        }
    }
}

}  // namespace
