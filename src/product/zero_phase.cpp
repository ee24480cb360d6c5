#include "product/zero_phase.h"

#include <algorithm>

#include "primitives/vector.h"

void YBackwardFilter::Prepare() {
    window_.Generate(2 * kTaper, YSignalWindowShape::Hann);
    runner_.Prepare(1);
}

void YBackwardFilter::Process(float* frame, const YSectionSet* set) {
    const float* rising = window_.Values();
    const float* falling = rising + kTaper;
    float* end = frame + kFrame - kTaper;
    std::fill_n(frame, kTaper, 0.0f);
    YSignal_Multiply_F32(frame + kTaper, rising, frame + kTaper, kTaper);
    YSignal_Multiply_F32(end, falling, end, kTaper);
    if (set && set->Count() > 0) {
        runner_.Reset();
        YSignal_ReverseInPlace_F32(frame, kFrame);
        runner_.Process(*set, &frame, &frame, kFrame);
        YSignal_ReverseInPlace_F32(frame, kFrame);
    }
    YSignal_Multiply_F32(frame, rising, frame, kTaper);
}

void YZeroPhaseChannel::Prepare(double phase) {
    start_ = static_cast<int32_t>(phase * YBackwardFilter::kHop);
    for (auto* buffer : {&input_, &frame_, &output_}) buffer->resize(YBackwardFilter::kFrame);
    Reset();
}

void YZeroPhaseChannel::Reset() {
    position_ = start_;
    std::fill(input_.begin(), input_.end(), 0.0f);
    std::fill(output_.begin(), output_.end(), 0.0f);
}

void YZeroPhaseChannel::Process(const float* source, float* destination, int32_t count, YBackwardFilter& filter,
                                const YSectionSet* set) {
    while (count > 0) {
        const int32_t run = std::min(count, YBackwardFilter::kHop - position_);
        std::copy_n(source, run, input_.data() + YBackwardFilter::kHop + position_);
        std::copy_n(output_.data() + position_, run, destination);
        source += run;
        destination += run;
        count -= run;
        position_ += run;
        if (position_ == YBackwardFilter::kHop) {
            ProcessFrame(filter, set);
            position_ = 0;
        }
    }
}

void YZeroPhaseChannel::ProcessFrame(YBackwardFilter& filter, const YSectionSet* set) {
    constexpr int32_t hop = YBackwardFilter::kHop;
    frame_ = input_;
    filter.Process(frame_.data(), set);
    YSignal_Add_F32(frame_.data(), output_.data() + hop, output_.data(), hop);
    std::copy_n(frame_.data() + hop, hop, output_.data() + hop);
    std::copy_n(input_.data() + hop, hop, input_.data());
}
