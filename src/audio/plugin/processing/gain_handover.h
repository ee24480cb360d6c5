#pragma once

#include <cstdint>

// The effect's output gain takes over a factor that the gain compensation had until now. The effect glides there over its
// next block, and the filters behind it make that late. What the output still lacks meanwhile it gets here, so that
// nobody hears the change.
class YGainHandover {
public:
    void Begin(double factor, int32_t delay);  // in samples, from the effect to the output
    // For each block, in which the effect has glided over the first `glide` samples.
    void Apply(float* const* outputs, int32_t channels, int32_t count, int32_t glide);

private:
    double MissingAt(int32_t sample) const;  // of this block

    double factor_ = 1;  // 1: there is nothing to do
    int32_t delay_ = 0;
    int32_t glide_ = 0;   // 0 before the first block
    int32_t played_ = 0;  // samples of the blocks before this one
};
