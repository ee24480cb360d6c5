#pragma once

#include <cstdint>
#include <vector>

namespace YAudioFilters {

// Delays a channel. When the length changes, the buffered signal is stretched over the new one, so that a moving delay
// glides instead of clicking. SetLength allocates; the rest doesn't.
class Delay {
public:
    bool SetLength(int32_t samples);  // 0: off, blocks pass unchanged. Whether the length changed
    int32_t Length() const { return length_; }
    void Clear();

    void Process(const float* source, float* destination, int32_t count);  // the two may be the same block
    void Peek(float* destination, int32_t count) const { PeekFrom(length_, destination, count); }  // the oldest samples
    void PeekFrom(int32_t ago, float* destination, int32_t count) const;  // 1 is the newest one
    int32_t Write(const float* source, int32_t count);                    // how often it has passed the ring's end

private:
    bool on_ = false;
    int32_t length_ = 0;  // at least 1 once set
    int32_t position_ = 0;
    std::vector<float> ring_;
};

}  // namespace YAudioFilters
