#pragma once

#include <cstdint>

// What follows the bands: output gain, which glides over a block when it has changed, and soft saturation.
class YOutputStage {
public:
    void Reset(double gain_db) { last_gain_db_ = gain_db; }  // the next block starts with it
    void Process(float* const* channels, int32_t channel_count, int32_t count, double gain_db, double saturation);

private:
    double last_gain_db_ = 0;
};
