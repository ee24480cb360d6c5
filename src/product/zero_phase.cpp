/*
 * Collects the stream in hops and filters overlapping frames of it backwards in time. Each full
 * hop, together with the newer taper of the hop before, goes through the shared filter; the older
 * half of the result is added to the newer half kept from the last frame, and the sum is played
 * during the next hop. Prepare must come before Process, on the filter as on each channel.
 */
#include "product/zero_phase.h"

#include <algorithm>

#include "primitives/vector/vector.h"

void YBackwardFilter::Prepare() {
    window_.Generate(2 * kTaper, YSignalWindowShape::Hann);
    runner_.Prepare(1);
}

void YBackwardFilter::Process(const float* signal, float* frame, const YSectionSet* set) {
    const float* rising = window_.Values();  // towards the past, like all here
    const float* falling = rising + kTaper;
    float* ringing = frame + kFrame - kTaper;
    YSignal_Multiply_F32(signal, rising, frame, kTaper);
    std::copy_n(signal + kTaper, kTaper, frame + kTaper);
    YSignal_Multiply_F32(signal + kHop, falling, frame + kHop, kTaper);
    // Cleared even without a set, as `frame` still holds the last result and the caller adds this
    // part to the output.
    std::fill_n(ringing, kTaper, 0.0f);
    if (set && set->Count() > 0) {
        // Frames overlap and channels share the runner, so no state may carry over.
        runner_.Reset();
        runner_.Process(*set, &frame, &frame, kFrame);
        YSignal_Multiply_F32(ringing, falling, ringing, kTaper);
    }
}

void YZeroPhaseChannel::Prepare(double phase) {
    start_ = static_cast<int32_t>(phase * YBackwardFilter::kHop);
    input_.resize(YBackwardFilter::kHop + YBackwardFilter::kTaper);
    frame_.resize(YBackwardFilter::kFrame);
    output_.resize(YBackwardFilter::kHop);
    Reset();
}

void YZeroPhaseChannel::Reset() {
    position_ = start_;
    for (auto* buffer : {&input_, &frame_, &output_}) std::fill(buffer->begin(), buffer->end(), 0.0f);
}

void YZeroPhaseChannel::Process(const float* source, float* destination, int32_t count, YBackwardFilter& filter,
                                const YSectionSet* set) {
    while (count > 0) {
        const int32_t run = std::min(count, YBackwardFilter::kHop - position_);
        position_ += run;
        const int32_t place = YBackwardFilter::kHop - position_;
        // The first sample of an empty hop lands at index 16383. Input is taken before output is
        // written, so both may be the same buffer.
        std::reverse_copy(source, source + run, input_.data() + place);
        std::reverse_copy(output_.data() + place, output_.data() + place + run, destination);
        source += run;
        destination += run;
        count -= run;
        if (place == 0) {
            ProcessFrame(filter, set);
            position_ = 0;
        }
    }
}

void YZeroPhaseChannel::ProcessFrame(YBackwardFilter& filter, const YSectionSet* set) {
    constexpr int32_t hop = YBackwardFilter::kHop;
    // Has to be saved before the filter overwrites the frame.
    std::copy_n(frame_.data(), hop, output_.data());
    filter.Process(input_.data(), frame_.data(), set);
    YSignal_AddInPlace_F32(frame_.data() + hop, output_.data(), hop);
    std::copy_n(input_.data(), YBackwardFilter::kTaper, input_.data() + hop);
}
