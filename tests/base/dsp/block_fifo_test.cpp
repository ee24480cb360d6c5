#include "base/dsp/block_fifo.h"

#include <gtest/gtest.h>

#include <numeric>

TEST(BlockFIFO, DelaysByOneBlockWhateverTheLengths) {
    std::vector<float> samples(3000);
    std::iota(samples.begin(), samples.end(), 1.f);
    YBlockFIFO<> fifo;
    float* next = samples.data();
    for (const int32_t count : {1, 511, 513, 0, 1700, 275}) {
        fifo.Transfer(next, next, count,
                      [](float* block) { std::transform(block, block + 512, block, std::negate()); });
        next += count;
    }
    for (int i = 0; i < 3000; ++i) ASSERT_EQ(samples[i], i < 512 ? 0 : 511 - i);
}
