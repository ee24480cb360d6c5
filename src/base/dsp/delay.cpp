/*
 * Keeps as many samples in a ring as the delay is long. position_ marks the oldest one, which
 * Process reads out and then replaces by the newest, so that a sample comes back length_ samples
 * later. Blocks are handled in runs that stop at the ring's end. Write and PeekFrom need a
 * SetLength call first.
 */
#include "base/dsp/delay.h"

#include <algorithm>

#include "base/dsp/audio_files/resample.h"

namespace YAudioFilters {

bool Delay::SetLength(int32_t samples) {
    on_ = samples > 0;
    const int32_t length = std::max(samples, 1);
    if (length == length_) return false;

    // Puts the oldest sample first, since stretching needs the samples in the order of time.
    std::rotate(ring_.begin(), ring_.begin() + position_, ring_.begin() + length_);
    position_ = 0;
    ring_.resize(static_cast<size_t>(std::max(length, length_)));
    YResampleLinearInPlace(ring_.data(), length_, length);
    ring_.resize(static_cast<size_t>(length));
    length_ = length;
    return true;
}

void Delay::Clear() { std::fill(ring_.begin(), ring_.end(), 0.0f); }

void Delay::Process(const float* source, float* destination, int32_t count) {
    if (!on_) {
        if (destination != source) std::copy_n(source, count, destination);
        return;
    }
    for (int32_t i = 0; i < count;) {
        const int32_t run = std::min(count - i, length_ - position_);
        float* ring = ring_.data() + position_;
        if (destination == source) {
            std::swap_ranges(ring, ring + run, destination + i);
        } else {
            std::copy_n(ring, run, destination + i);
            std::copy_n(source + i, run, ring);
        }
        i += run;
        position_ = position_ + run < length_ ? position_ + run : 0;
    }
}

void Delay::PeekFrom(int32_t ago, float* destination, int32_t count) const {
    // With length 4 and position 1, 3 samples ago is index 2, and 4 ago is index 1, the oldest
    // one.
    int32_t position = position_ < ago ? position_ - ago + length_ : position_ - ago;
    for (int32_t i = 0; i < count; position = 0) {
        const int32_t run = std::min(count - i, length_ - position);
        std::copy_n(ring_.data() + position, run, destination + i);
        i += run;
    }
}

int32_t Delay::Write(const float* source, int32_t count) {
    // From position 3 in a ring of 4, 10 samples give 13 / 4 = 3 wraps.
    const int32_t wraps = (position_ + count) / length_;
    for (int32_t i = 0; i < count;) {
        const int32_t run = std::min(count - i, length_ - position_);
        std::copy_n(source + i, run, ring_.data() + position_);
        i += run;
        position_ = position_ + run < length_ ? position_ + run : 0;
    }
    return wraps;
}

}  // namespace YAudioFilters
