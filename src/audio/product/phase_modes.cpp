#include "audio/product/phase_modes.h"

#include <algorithm>
#include <array>
#include <utility>

void YPhaseModes::Prepare(int32_t channels, int32_t capacity) {
    delays_.assign(static_cast<size_t>(channels), {});
    for (auto& delay : delays_) delay.SetLength(YLinearPhaseFilter::kLatency);
    linear_.Prepare(channels, capacity);
    direct_share_ = {};
    is_outdated_ = true;
}

void YPhaseModes::Begin(YPhaseMode mode) {
    linear_.Enter(mode);
    behind_ = 0;
}

// The linear-phase filter keeps the old design until nobody hears it any more, and may take the new one a frame later.
void YPhaseModes::FallBehind() {
    constexpr int32_t kFrames = 2048;  // from one to the next
    const auto [settling, fade] = sections_.switch_times;
    behind_ = settling + 2 * fade + kFrames + YLinearPhaseFilter::kLatency;
}

void YPhaseModes::Process(const Design& design, float* const* inputs, float* const* outputs, int32_t count,
                          const YOutputStage& stage) {
    std::array<float*, YSectionFader::kMaxChannels> in, out;
    for (int32_t done = 0, run; done < count; done += run) {
        run = std::min(count - done, kRun);
        if (const int32_t unready = sections_.UnreadyFor(); unready > 0) run = std::min(run, unready);
        for (size_t c = 0; c < delays_.size(); ++c) {
            in[c] = inputs[c] + done;
            out[c] = outputs[c] + done;
        }
        ProcessRun(design, in.data(), out.data(), run, stage.From(done));
    }
}

// The linear-phase filter is heard unless it is behind, or still in another mode. Then the sections are, as soon as they
// have rung in.
void YPhaseModes::ProcessRun(const Design& design, float* const* inputs, float* const* outputs, int32_t count,
                             const YOutputStage& stage) {
    const bool wants_direct = design.mode == YPhaseMode::Normal || linear_.Mode() != design.mode || IsBehind();
    direct_share_.Follow(wants_direct && sections_.UnreadyFor() == 0 ? 1 : 0, sections_.switch_times.fade, count);
    const bool hears_direct = direct_share_.IsFading() || direct_share_.At(0) > 0;
    const bool hears_linear = direct_share_.IsFading() || direct_share_.At(0) < 1;
    if (!hears_linear && linear_.Mode() != design.mode) {
        linear_.Enter(design.mode);
        FallBehind();
    }
    const bool leaves_linear = wants_direct && hears_linear;
    if (!leaves_linear && std::exchange(is_outdated_, false)) linear_.SetDesign(design.linear, design.mix);

    std::array<std::array<float, kRun>, YSectionFader::kMaxChannels> delayed_samples, direct_samples;
    std::array<float*, YSectionFader::kMaxChannels> delayed, direct;
    for (size_t c = 0; c < delays_.size(); ++c) {
        delayed[c] = delayed_samples[c].data();
        direct[c] = hears_linear ? direct_samples[c].data() : outputs[c];
        delays_[c].Process(inputs[c], delayed[c], count);
    }

    if (linear_.Mode() != YPhaseMode::Normal) {
        linear_.Process(inputs, delayed.data(), outputs, count);
        behind_ = std::max(behind_ - count, 0);
    }
    if (hears_linear) {
        if (!leaves_linear) linear_stage_ = stage;
        for (size_t c = 0; c < delays_.size(); ++c) linear_stage_.Apply(outputs[c], count);
        linear_stage_ = linear_stage_.StillAt(count);
    }

    if (!wants_direct && !hears_direct) return sections_.Rest(delayed.data(), count);
    sections_.Follow(design.direct, delayed.data(), direct.data(), count, stage);
    if (!direct_share_.IsFading()) return;
    for (size_t c = 0; c < delays_.size(); ++c) {
        for (int32_t i = 0; i < count; ++i) outputs[c][i] += direct_share_.At(i) * (direct[c][i] - outputs[c][i]);
    }
}
