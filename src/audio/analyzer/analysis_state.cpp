#include "audio/analyzer/analysis_state.h"

#include <algorithm>

namespace {

// Values that an average keeps of its frames: 64 MB. Large transforms that overlap a thousandfold reach it.
constexpr int32_t kLongestHistory = 1 << 24;

}  // namespace

AnalysisState::Bands::Bands(const YAnalysisFormat& format, const Settings& settings)
    : overlap(static_cast<int32_t>(format.settings.size * settings.overlap) & ~3) {
    bands.resize(settings.super_resolution ? YAnalysisFormat::kBands : 1);
    format.decimation_filter.PrepareStates(decimation_filter);
    double rate = format.Rate();
    for (Band& band : bands) {
        const double frames_per_second = rate / ((1 - settings.overlap) * format.settings.size);
        frame_rates.push_back(frames_per_second);
        const double longest = kLongestHistory / format.Bins();
        average_frames.push_back(
            static_cast<int32_t>(std::clamp(frames_per_second * settings.average_length, 1.0, longest)));
        band.samples.resize(static_cast<size_t>(format.settings.size));
        format.half_band_filter.PrepareStates(band.filter);
        for (int32_t kind = 0; kind < kProcessorKinds; ++kind) {
            if (!settings.kinds[kind]) continue;
            band.processors[kind] =
                BlockProcessor::Create(static_cast<ProcessorKind>(kind), format.Bins(), average_frames.back());
            band.processors[kind]->SetFrameRate(frames_per_second);
        }
        rate /= 2;
    }
}

void AnalysisState::Exchange(Bands& bands) {
    const YLockGuard lock(lock_);
    std::swap(current_, bands);
    const size_t common = std::min(current_.bands.size(), bands.bands.size());
    for (size_t b = 0; b < common; ++b) {
        for (int32_t kind = 0; kind < kProcessorKinds; ++kind) {
            auto& now = current_.bands[b].processors[kind];
            auto& before = bands.bands[b].processors[kind];
            if (now && before && before->Fits(now->Bins(), current_.average_frames[b])) {
                std::swap(now, before);
                now->SetFrameRate(current_.frame_rates[b]);
            }
        }
    }
}

void AnalysisState::Reset() {
    const YLockGuard lock(lock_);
    for (Band& band : current_.bands) {
        band.fill = 0;
        for (auto& processor : band.processors) {
            if (processor) processor->Reset();
        }
    }
}

bool AnalysisState::HasFrames(ProcessorKind kind) {
    const YLockGuard lock(lock_);
    return !current_.bands.empty() && std::ranges::all_of(current_.bands, [kind](const Band& band) {
        const auto& processor = band.processors[static_cast<size_t>(kind)];
        return processor && processor->FrameCount() > 0;
    });
}
