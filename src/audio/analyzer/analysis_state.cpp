#include "audio/analyzer/analysis_state.h"

#include <algorithm>

// The overlap is a multiple of 4, so that every frame has new samples, and an even number of them: the next band takes
// half as many.
AnalysisState::Bands::Bands(const YAnalysisFormat& format, const Settings& settings)
    : overlap(static_cast<int32_t>(format.settings.size * settings.overlap) & ~3) {
    bands.resize(settings.super_resolution ? YAnalysisFormat::kBands : 1);
    format.decimation_filter.PrepareStates(decimation_filter);
    double rate = format.Rate();
    for (Band& band : bands) {
        band.sample_rate = rate;
        band.frames_per_second = rate / ((1 - settings.overlap) * format.settings.size);
        band.samples.resize(static_cast<size_t>(format.settings.size));
        format.half_band_filter.PrepareStates(band.filter);
        for (int32_t kind = 0; kind < kProcessorKinds; ++kind) {
            if (!settings.kinds[kind]) continue;
            band.processors[kind] = BlockProcessor::Create(static_cast<ProcessorKind>(kind), format.Bins());
            band.processors[kind]->SetFrameRate(band.frames_per_second);
        }
        rate /= 2;
    }
}

void AnalysisState::Exchange(Bands& bands) {
    const YLockGuard lock(lock_);
    std::swap(current_, bands);
    const size_t common = std::min(current_.bands.size(), bands.bands.size());
    for (size_t b = 0; b < common; ++b) {
        if (current_.bands[b].sample_rate != bands.bands[b].sample_rate) continue;  // each bin has another frequency
        for (int32_t kind = 0; kind < kProcessorKinds; ++kind) {
            auto& now = current_.bands[b].processors[kind];
            auto& before = bands.bands[b].processors[kind];
            if (now && before && before->Bins() == now->Bins()) {
                std::swap(now, before);
                now->SetFrameRate(current_.bands[b].frames_per_second);
            }
        }
    }
}

void AnalysisState::SetAverageLength(double seconds) {
    for (Band& band : current_.bands) {
        for (auto& processor : band.processors) {
            if (processor) processor->SetAverageLength(seconds * band.frames_per_second, lock_);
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
