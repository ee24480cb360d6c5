#include "audio/analyzer/block_processor.h"

#include <algorithm>

#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

namespace {

constexpr size_t kLongestHistory = 1 << 21;  // values: 8 MB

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
        if (frames_ == 0) {
            std::fill_n(result, Bins(), kEmpty);
        } else {
            YVectorScaleCopy(result, values_.data(), Bins(), 1.0f / static_cast<float>(frames_));
        }
    }
    int32_t FrameCount() const override { return frames_; }

protected:
    int32_t frames_ = 0;
};

// Mean of the last frames. It remembers their sums in groups, and forgets a group at a time. With the usual settings a
// group is a single frame; frames that overlap much are many but alike.
class Average final : public AverageInfinite {
public:
    explicit Average(int32_t bins) : AverageInfinite(bins), history_(values_.size()) {}

    // A host may automate it with every block, so a history that has once been long stays allocated. It is filled with
    // zeros here only because the audio thread would otherwise wait for each new page of memory.
    void SetAverageLength(double frames, YLock& lock) override {
        const auto length = static_cast<int32_t>(std::clamp(frames, 1.0, 1e9));
        if (length == length_) return;
        const int32_t max_groups = static_cast<int32_t>(kLongestHistory) / Bins();
        const int32_t group_length = (length - 1) / max_groups + 1, groups = (length - 1) / group_length + 1;
        const size_t needed = values_.size() * groups;
        std::vector<float> longer;
        if (needed > history_.size()) longer.resize(std::max(needed, std::min(2 * history_.size(), kLongestHistory)));
        const YLockGuard guard(lock);
        if (!longer.empty()) history_.swap(longer);
        length_ = length;
        group_length_ = group_length;
        groups_ = groups;
        Reset();
    }
    void Reset() override {
        AverageInfinite::Reset();
        newest_ = newest_length_ = 0;
    }
    void ProcessBlock(const float* frame) override {
        float* group = history_.data() + static_cast<size_t>(newest_) * values_.size();
        if (newest_length_ > 0) {
            YSignal_AddInPlace_F32(frame, group, Bins());
        } else {
            if (frames_ == groups_ * group_length_) {  // the oldest group makes room
                YSignal_SubtractInPlace_F32(group, values_.data(), Bins());
                frames_ -= group_length_;
            }
            std::copy_n(frame, Bins(), group);
        }
        AverageInfinite::ProcessBlock(frame);
        if (++newest_length_ == group_length_) {
            newest_length_ = 0;
            newest_ = (newest_ + 1) % groups_;
        }
    }

private:
    std::vector<float> history_;              // the groups' sums
    int32_t length_ = 1;                      // in frames, as it was asked for
    int32_t groups_ = 1, group_length_ = 1;   // that make up this length
    int32_t newest_ = 0, newest_length_ = 0;  // the group that is being filled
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

std::unique_ptr<BlockProcessor> BlockProcessor::Create(ProcessorKind kind, int32_t bins) {
    switch (kind) {
        case ProcessorKind::AverageInfinite: return std::make_unique<AverageInfinite>(bins);
        case ProcessorKind::Maximum: return std::make_unique<Maximum>(bins, true);
        case ProcessorKind::MaximumInfinite: return std::make_unique<Maximum>(bins, false);
        default: return std::make_unique<Average>(bins);
    }
}
