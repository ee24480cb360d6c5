/*
 * Cuts audio into overlapping windowed frames, transforms them and hands the logarithms of their
 * magnitudes to the processors of each state. UpdateDisplay prepares format, workspace and bands,
 * and swaps them in under the lock. The ProcessInput functions choose or mix channels for
 * FeedState, which fills the first band and calls ProcessFrame whenever that is full. A state can
 * have further bands, each fed by the one before at half its rate. The workspace and the scratch
 * buffers are shared by all states, so states have to be fed one after another.
 */
#include "analyzer/spectral_analyzer.h"

#include <algorithm>
#include <cmath>

#include "dsp/vector_block.h"
#include "primitives/math/vector_math.h"
#include "primitives/vector/vector.h"

// Only the pointer is kept, so the state must outlive its use here. It gets its bands at the next
// UpdateDisplay.
void YSpectralAnalyzer::AddExternalState(AnalysisState& state, std::optional<ProcessorKind> kind) {
    external_.push_back({&state, kind});
}

void YSpectralAnalyzer::UpdateDisplay(const YAnalyzerSettings& settings, double sample_rate) {
    YAnalyzerSettings now = settings;
    // Super resolution fixes the frame at 2048 samples; otherwise it has 1024 to 262144.
    now.FFTSizePow = now.SuperResolution ? 11 : std::clamp(now.FFTSizePow, 10, 18);
    now.OverlapPow = std::clamp(now.OverlapPow, 0, 12);
    now.AverageLength = std::clamp(now.AverageLength, 0.0, 60.0);
    const int32_t size = 1 << now.FFTSizePow;

    auto format = std::make_shared<const YAnalysisFormat>(YAnalysisFormat::Settings{
        .sample_rate = sample_rate,
        .size = size,
        .time_resolution = std::clamp(now.TimeResolution, 0.0, 1.0),
        .window = now.WindowType,
    });
    auto work = std::make_unique<Workspace>(size);

    // Each step of OverlapPow halves the advance from frame to frame: 0 gives no overlap, 1 gives
    // 0.5, 2 gives 0.75 and 3 gives 0.875.
    AnalysisState::Settings state_settings{
        .average_length = now.AverageLength,
        .overlap = 1 - std::exp2(-now.OverlapPow),
        .super_resolution = now.SuperResolution,
    };
    auto& kinds = state_settings.kinds;
    for (int32_t i = 0; i < kProcessorKinds; ++i) kinds[i] = now.Enabled && now.Processors[i].Enabled;
    // The sonogram needs the average even if the analyzer itself or its average curve is switched
    // off.
    kinds[static_cast<size_t>(ProcessorKind::Average)] |= now.Sonogram.Enabled;
    std::vector<std::pair<AnalysisState*, AnalysisState::Bands>> states;
    const auto prepare = [&](AnalysisState& state) {
        // The bands are built at once from the settings as they stand, so `kinds` can be changed
        // between the calls below.
        states.emplace_back(&state, AnalysisState::Bands(*format, state_settings));
    };
    prepare(MainState());
    // The right state has work only if both channels are shown separately.
    if (now.AnalyzerChannelMode != YSpectralAnalyzerChannelMode::LeftAndRight) kinds.fill(false);
    prepare(RightState());
    for (const External& external : external_) {
        // An external state without a kind gets all processors, one with a kind only that one.
        kinds.fill(!external.kind);
        if (external.kind) kinds[static_cast<size_t>(*external.kind)] = true;
        prepare(*external.state);
    }

    // All building is done by now, so the lock is held only for the exchange. The old objects end
    // up in locals declared before the lock, and are therefore freed after it is released.
    const YLockGuard lock(*lock_);
    for (auto& [state, bands] : states) state->Exchange(bands);
    std::swap(format_, format);
    std::swap(work_, work);
    std::swap(applied_, now);
}

void YSpectralAnalyzer::ResetAll() {
    const YLockGuard lock(*lock_);
    for (AnalysisState& state : own_states_) state.Reset();
    for (const External& external : external_) external.state->Reset();
}

// Works if either the analyzer or the sonogram is on. With separate channels each gets its own
// state, and mono input goes to the first state alone; the other modes use only the first state.
void YSpectralAnalyzer::ProcessInputMain(const float* const* channels, int32_t frames, int32_t channel_count) {
    if ((!applied_.Enabled && !applied_.Sonogram.Enabled) || !TakesInput()) return;
    const auto mode = applied_.AnalyzerChannelMode;
    if (channel_count < 2 || mode == YSpectralAnalyzerChannelMode::LeftAndRight) {
        FeedState(own_states_[0], channels[0], frames);
        if (channel_count >= 2) FeedState(own_states_[1], channels[1], frames);
    } else {
        ProcessInput(channels, frames, channel_count, own_states_[0]);
    }
}

void YSpectralAnalyzer::ProcessInput(const float* const* channels, int32_t frames, int32_t channel_count,
                                     AnalysisState& state) {
    if (!TakesInput()) return;
    // Mono input counts as left whatever the setting, since there is no second channel to read.
    const auto mode = channel_count < 2 ? YSpectralAnalyzerChannelMode::Left : applied_.AnalyzerChannelMode;
    if (mode == YSpectralAnalyzerChannelMode::Mix) {
        FeedMix(state, channels, frames, channel_count);
    } else {
        FeedState(state, channels[mode == YSpectralAnalyzerChannelMode::Right ? 1 : 0], frames);
    }
}

void YSpectralAnalyzer::FeedMix(AnalysisState& state, const float* const* channels, int32_t frames,
                                int32_t channel_count) {
    // Equal shares make the mix a mean: two channels count 0.5 each, so the same signal in both
    // keeps its level.
    const float share = 1 / static_cast<float>(channel_count);
    for (int32_t start = 0; start < frames; start += kChunk) {
        const int32_t count = std::min(frames - start, kChunk);
        YVectorScaleCopy(mixed_.data(), channels[0] + start, count, share);
        for (int32_t c = 1; c < channel_count; ++c) YVectorMultiplyAdd(mixed_.data(), channels[c] + start, count, share);
        FeedState(state, mixed_.data(), count);
    }
}

void YSpectralAnalyzer::FeedState(AnalysisState& state, const float* samples, int32_t count) {
    // Decimation works in the scratch buffer, so longer input is split into chunks first. This
    // happens before the state's lock is taken, so the nested calls don't meet a lock already held
    // here.
    if (format_->decimation > 1 && count > kChunk) {
        for (int32_t start = 0; start < count; start += kChunk) {
            FeedState(state, samples + start, std::min(count - start, kChunk));
        }
        return;
    }
    const YLockGuard lock(state.lock_);
    // A state without bands has nowhere to put samples, and ignores them.
    if (state.current_.bands.empty()) return;
    if (format_->decimation > 1) {
        // The filter runs before samples are dropped, as frequencies too high for the new rate
        // would otherwise fold back into the spectrum. Its memory belongs to the state, so it
        // carries on from block to block.
        format_->decimation_filter.Process(state.current_.decimation_filter, samples, filtered_.data(), count);
        count /= format_->decimation;
        // Gathering in place works because each sample moves to the same or an earlier place: at a
        // decimation of 4, sample 8 goes to place 2.
        YGatherStrided(filtered_.data(), filtered_.data(), count, format_->decimation);
        samples = filtered_.data();
    }
    auto& band = state.current_.bands.front();
    const auto size = static_cast<int32_t>(band.samples.size());
    while (count > 0) {
        const int32_t run = std::min(count, size - band.fill);
        std::copy_n(samples, run, band.samples.data() + band.fill);
        samples += run;
        count -= run;
        band.fill += run;
        // ProcessFrame sets the fill back to the overlap. The overlap must be shorter than the
        // frame, or there would be no room left and this loop would not end.
        if (band.fill == size) ProcessFrame(state, 0);
    }
}

void YSpectralAnalyzer::ProcessFrame(AnalysisState& state, size_t index) {
    // The next band goes first, while this band's new samples are still in place. Its frames also
    // use the shared workspace, which this frame fills only afterwards.
    if (index + 1 < state.current_.bands.size()) FeedNextBand(state, index);

    auto& band = state.current_.bands[index];
    const int32_t bins = format_->Bins();
    float* frame = work_->frame.data();
    float* magnitudes = work_->magnitudes.data();
    const int32_t length = format_->window.Length();
    YSignal_Multiply_F32(band.samples.data(), format_->window.Values(), frame, length);
    // The window may be shorter than the transform; the rest is filled with zeros, as the
    // workspace still holds an earlier result.
    std::fill(work_->frame.begin() + length, work_->frame.end(), 0.0f);
    work_->fft.Forward(frame);
    frame[1] = 0;  // the Nyquist bin, packed beside the constant part
    YSignal_Magnitude_CF32(frame, magnitudes, bins);
    // Dividing by the window's sum keeps levels comparable between window shapes and lengths.
    YSignal_MultiplyConstantInPlace_F32(1 / format_->window.Sum(), magnitudes, bins);
    if (applied_.PeakDetection > 1e-20) KeepPeaks();

    if (index == 0 && state.skip_silence) {  // the first band has all frequencies, and decides for the others
        constexpr float silence = 3e-6f;     // above the dither of 16-bit recordings
        state.current_.silent = YVectorMaxAbs(magnitudes, bins) <= silence;
    }
    // In silence the processors aren't called at all, but the frame still moves on below.
    if (!state.current_.silent) {
        // The floor keeps the logarithm finite: an empty bin gives about -23 instead of minus
        // infinity.
        YSignal_ThresholdBelowInPlace_F32(magnitudes, bins, 1e-10f);
        YSignal_Ln_F32(magnitudes, magnitudes, bins);
        for (auto& processor : band.processors) {
            if (processor) processor->ProcessBlock(magnitudes);
        }
    }
    // The newest samples become the start of the next frame. Copying forwards is right even when
    // the ranges overlap, since the destination lies before the source.
    std::copy(band.samples.end() - state.current_.overlap, band.samples.end(), band.samples.begin());
    band.fill = state.current_.overlap;
}

// The frame's new samples at half their rate.
void YSpectralAnalyzer::FeedNextBand(AnalysisState& state, size_t index) {
    auto& band = state.current_.bands[index];
    auto& next = state.current_.bands[index + 1];
    const auto size = static_cast<int32_t>(band.samples.size());
    // Samples before the overlap are the ones kept from the last frame, so only those after it are
    // passed on.
    for (int32_t start = state.current_.overlap; start < size;) {
        // Counts output samples, each of which takes two input samples: 512 new ones give 256. The
        // number of new samples must be even, because a single one left over would make the run 0
        // and the loop endless.
        const int32_t run = std::min({(size - start) / 2, size - next.fill, kChunk / 2});
        float half_rate[kChunk];
        format_->half_band_filter.Process(band.filter, band.samples.data() + start, half_rate, 2 * run);
        YGatherStrided(next.samples.data() + next.fill, half_rate, run, 2);
        start += 2 * run;
        next.fill += run;
        if (next.fill == size) ProcessFrame(state, index + 1);
    }
}

// Lowers every bin that isn't the top of a peak.
void YSpectralAnalyzer::KeepPeaks() {
    float* m = work_->magnitudes.data();
    const int32_t bins = format_->Bins();
    // The threshold is in decibels relative to the highest bin: -20 gives a tenth of it.
    const float threshold = YVectorMaxAbs(m, bins) *
                            static_cast<float>(std::pow(10, applied_.PeakDetectionThreshold * 0.05));
    // The strength is an exponent: 0 leaves everything as it is, 0.5 scales by 0.001 and 1 by
    // 0.000001.
    const auto lowered = static_cast<float>(std::pow(1e-6, applied_.PeakDetection));
    int32_t start = 0;
    // The test looks two bins to either side, so the outer two at each end can't be peaks.
    for (int32_t i = 2; i < bins - 2; ++i) {
        if (m[i] > threshold && m[i] > m[i - 1] && m[i] > m[i + 1] && m[i - 1] > m[i - 2] && m[i + 1] > m[i + 2]) {
            // Lowers everything since the last peak and spares bin i. Doing so in place doesn't
            // disturb the search: two falling bins follow a peak, so the next one can't come
            // before i + 4, and its test reaches back only to i + 2.
            YVectorScale(m + start, i - start, lowered);
            start = i + 1;
        }
    }
    // Lowers what follows the last peak, or the whole spectrum if no peak was found.
    YVectorScale(m + start, bins - start, lowered);
}
