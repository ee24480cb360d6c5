#include "audio/analyzer/block_processor.h"

#include <algorithm>

#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

namespace {

// Mean of the frames since the last reset.
class AverageInfinite : public BlockProcessor {
public:
    explicit AverageInfinite(int32_t bins) : BlockProcessor(bins, 0) {}

    void Reset() override {
        std::fill(values_.begin(), values_.end(), 0.0f);
        frames_ = 0;
    }
    void ProcessBlock(const float* frame) override {
        YSignal_AddInPlace_F32(frame, values_.data(), Bins());
        ++frames_;
    }
    void GetResult(float* result) const override {
        if (frames_ == 0)
            std::fill_n(result, Bins(), kEmpty);
        else
            YVectorScaleCopy(result, values_.data(), Bins(), 1.0f / static_cast<float>(frames_));
    }
    int32_t FrameCount() const override { return frames_; }

protected:
    int32_t frames_ = 0;
};

// Mean of the last frames.
class Average final : public AverageInfinite {
public:
    Average(int32_t bins, int32_t frames)
        : AverageInfinite(bins), history_(static_cast<size_t>(bins) * static_cast<size_t>(frames)), length_(frames) {}

    bool Fits(int32_t bins, int32_t average_frames) const override {
        return bins == Bins() && average_frames == length_;
    }
    void Reset() override {
        AverageInfinite::Reset();
        std::fill(history_.begin(), history_.end(), 0.0f);
        position_ = 0;
    }
    void ProcessBlock(const float* frame) override {
        float* oldest = history_.data() + static_cast<size_t>(position_) * values_.size();
        YSignal_SubtractInPlace_F32(oldest, values_.data(), Bins());
        std::copy_n(frame, Bins(), oldest);
        AverageInfinite::ProcessBlock(frame);
        frames_ = std::min(frames_, length_);
        position_ = (position_ + 1) % length_;
    }

private:
    std::vector<float> history_;
    int32_t length_;
    int32_t position_ = 0;
};

// The largest values, held or falling.
class Maximum final : public BlockProcessor {
public:
    Maximum(int32_t bins, bool falls) : BlockProcessor(bins, kLowest), falls_(falls) {}

    void SetFrameRate(double frames_per_second) override {  // 8.7 dB a second, whatever the rate
        if (falls_) change_ = static_cast<float>(-1 / frames_per_second);
    }
    void Reset() override {
        std::fill(values_.begin(), values_.end(), kLowest);
        frames_ = 0;
    }
    void ProcessBlock(const float* frame) override {
        if (falls_) YSignal_AddConstantInPlace_F32(change_, values_.data(), Bins());
        YSignal_MaxElementwiseInPlace_F32(frame, values_.data(), Bins());
        frames_ = 1;
    }
    void GetResult(float* result) const override { std::copy(values_.begin(), values_.end(), result); }
    int32_t FrameCount() const override { return frames_; }

private:
    static constexpr float kLowest = -400;

    bool falls_;
    float change_ = 0;  // of every value, a frame
    int32_t frames_ = 0;
};

}  // namespace

std::unique_ptr<BlockProcessor> BlockProcessor::Create(ProcessorKind kind, int32_t bins, int32_t average_frames) {
    switch (kind) {
        case ProcessorKind::AverageInfinite: return std::make_unique<AverageInfinite>(bins);
        case ProcessorKind::Maximum: return std::make_unique<Maximum>(bins, true);
        case ProcessorKind::MaximumInfinite: return std::make_unique<Maximum>(bins, false);
        default: return std::make_unique<Average>(bins, average_frames);
    }
}
