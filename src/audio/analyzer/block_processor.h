#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/core/threads/lock.h"

// What an analysis keeps of its frames.
enum class ProcessorKind : int32_t { Average, AverageInfinite, Maximum, MaximumInfinite };
inline constexpr int32_t kProcessorKinds = 4;

// Accumulates frames of natural logarithms of magnitudes into one spectrum. ProcessBlock allocates nothing.
class BlockProcessor {
public:
    // What a spectrum reads that has seen no frame: the logarithm of kYMinMagnitude.
    static constexpr float kEmpty = -23.02585f;

    static std::unique_ptr<BlockProcessor> Create(ProcessorKind kind, int32_t bins);
    virtual ~BlockProcessor() = default;

    virtual void SetFrameRate(double /*frames_per_second*/) {}
    // The number of frames that an average covers; another one starts it afresh. Takes the lock that guards the other
    // calls, but not while it allocates.
    virtual void SetAverageLength(double /*frames*/, YLock& /*lock*/) {}

    virtual void Reset() = 0;
    virtual void ProcessBlock(const float* frame) = 0;
    virtual void GetResult(float* result) const = 0;
    virtual int32_t FrameCount() const = 0;  // since the last reset; a maximum stops at 1

    int32_t Bins() const { return static_cast<int32_t>(values_.size()); }

protected:
    BlockProcessor(int32_t bins, float value) : values_(static_cast<size_t>(bins), value) {}

    std::vector<float> values_;
};
