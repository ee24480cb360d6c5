/*
 * Turns blocks of audio into logarithmic spectra and gives them to the processors of each
 * AnalysisState. UpdateDisplay builds buffers and bands ahead and swaps them in under lock_. On
 * the audio thread the input functions choose channels, FeedState fills the first band, and
 * ProcessFrame transforms a full frame, after FeedNextBand has passed its new samples on at half
 * the rate. The buffers in work_ serve all states, so states are fed one after another. Where both
 * locks are needed, display_lock_ comes before lock_.
 */
#include "audio/analyzer/spectral_analyzer.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/vector_block.h"
#include "base/primitives/math/vector_math.h"
#include "base/primitives/vector/vector.h"

namespace {

constexpr float kLargestSample = 1e12f;  // the squares of its spectrum are still floats

}  // namespace

void YSpectralAnalyzer::AddExternalState(AnalysisState& state, std::optional<ProcessorKind> kind) {
    // Keeps the pointer, so the state has to outlive its use here. It gets its bands when the
    // layout next changes, and until then FeedState drops its input; add states before the first
    // UpdateDisplay.
    external_.push_back({&state, kind});
}

// --- settings ---

YSpectralAnalyzer::Layout::Layout(const YAnalyzerSettings& settings, double sample_rate)
    : format{.sample_rate = sample_rate,
             .size = settings.SuperResolution ? 2048 : 1 << std::clamp(settings.FFTSizePow, 10, 18),
             .time_resolution = std::clamp(settings.TimeResolution, 0.0, 1.0),
             .window = settings.WindowType},
      main_state{.overlap = 1 - std::exp2(-std::clamp(settings.OverlapPow, 0, 12)),
                 .super_resolution = settings.SuperResolution},
      two_channels(settings.AnalyzerChannelMode == YSpectralAnalyzerChannelMode::LeftAndRight),
      sonogram(settings.Sonogram.Enabled) {
    auto& kinds = main_state.kinds;
    for (int32_t i = 0; i < kProcessorKinds; ++i) kinds[i] = settings.Enabled && settings.Processors[i].Enabled;
    // The sonogram's rows are read from the average, so it is needed even when the curves are off.
    kinds[static_cast<size_t>(ProcessorKind::Average)] |= sonogram;
}

YSpectralAnalyzer::Workspace::Workspace(const Layout& layout)
    : layout(layout),
      format(layout.format),
      frame(static_cast<size_t>(layout.format.size)),
      magnitudes(static_cast<size_t>(format.Bins())),
      display_reader(format, layout.main_state.super_resolution) {
    fft.SetSize(layout.format.size);
    if (!layout.sonogram) return;
    // A reader of its own for the audio thread, as the display may be using display_reader at the
    // same moment.
    sonogram_reader.emplace(display_reader);
    sonogram_rows.emplace();
}

void YSpectralAnalyzer::UpdateDisplay(const YAnalyzerSettings& settings, double sample_rate) {
    const YLockGuard display_lock(display_lock_);
    // The layout holds what needs new buffers, already in range: a loaded FFTSizePow of 30 counts
    // as 18, or 262144 points, and an OverlapPow of 2 gives an overlap of 0.75. Changing only the
    // gain or the freeze leaves it equal, and nothing is rebuilt.
    const Layout layout(settings, sample_rate);
    if (!work_ || work_->layout != layout) ChangeLayout(layout);
    const double average_length = std::clamp(settings.AverageLength, 0.0, 60.0);
    // Comes after ChangeLayout because a new average covers a single frame until it is told its
    // length. It comes before lock_ is taken because a longer history has to be allocated, and the
    // audio thread shouldn't wait for that. Repeating the same length costs nothing and keeps the
    // history.
    for (AnalysisState& state : own_states_) state.SetAverageLength(average_length);
    for (const External& external : external_) external.state->SetAverageLength(average_length);

    const YLockGuard lock(*lock_);
    // Replaced as a whole under the lock, so a block of audio never sees half of a change.
    switches_ = {.feeds_own_states = settings.Enabled || settings.Sonogram.Enabled,
                 .frozen = settings.Freeze,
                 .channel_mode = settings.AnalyzerChannelMode,
                 .peak_detection = settings.PeakDetection,
                 .peak_threshold_db = settings.PeakDetectionThreshold,
                 .deharmonize = settings.Deharmonize};
}

// Does the slow part, allocating the workspace and the bands, before it takes lock_. The caller
// holds display_lock_, so no display reader is in use while work_ changes.
void YSpectralAnalyzer::ChangeLayout(const Layout& layout) {
    auto work = std::make_unique<Workspace>(layout);
    AnalysisState::Settings settings = layout.main_state;
    std::vector<std::pair<AnalysisState*, AnalysisState::Bands>> states;
    const auto prepare = [&](AnalysisState& state) {
        states.emplace_back(&state, AnalysisState::Bands(work->format, settings));
    };
    prepare(MainState());
    // The right state accumulates only when the channels are shown apart. The same settings object
    // serves the external states below, which set the kinds anew each time.
    if (!layout.two_channels) settings.kinds.fill(false);
    prepare(RightState());
    for (const External& external : external_) {
        // A state registered without a kind gets all four processors, otherwise just the one it
        // asked for.
        settings.kinds.fill(!external.kind);
        if (external.kind) settings.kinds[static_cast<size_t>(*external.kind)] = true;
        prepare(*external.state);
    }

    // Bands and workspace have to change together, as a frame's size must match the transform and
    // the window. The guard is declared last and so released first: the old bands and workspace
    // are freed after the audio thread can go on.
    const YLockGuard lock(*lock_);
    for (auto& [state, bands] : states) state->Exchange(bands);
    std::swap(work_, work);
}

// --- the display ---

void YSpectralAnalyzer::GetSpectrum(AnalysisState& state, YSpectrum& spectrum, ProcessorKind kind, double deharmonize) {
    const YLockGuard lock(display_lock_);
    if (work_) {
        // The lock keeps ChangeLayout from replacing the reader during the call. Before the first
        // UpdateDisplay there is no reader, and the spectrum is filled with zeros.
        work_->display_reader.Read(state, kind, deharmonize, spectrum);
    } else {
        spectrum.fill(0);
    }
}

void YSpectralAnalyzer::TakeSonogramRows(const std::function<void(const YSpectrum&)>& take) {
    const YLockGuard lock(display_lock_);
    // The rows need no lock against the audio thread, but allow one reader only, which
    // display_lock_ ensures. `take` runs with that lock held, so it should be short.
    if (work_ && work_->sonogram_rows) work_->sonogram_rows->PopAll(take);
}

void YSpectralAnalyzer::ResetAll() {
    const YLockGuard lock(*lock_);
    for (AnalysisState& state : own_states_) state.Reset();
    for (const External& external : external_) external.state->Reset();
    for (AnalysisState* state : shown_) state->Reset();
}

// --- the audio thread ---

void YSpectralAnalyzer::ProcessInputMain(const float* const* channels, int32_t frames, int32_t channel_count) {
    if (!switches_.feeds_own_states || !TakesInput()) return;
    const auto mode = switches_.channel_mode;
    // A single channel goes to the first state whatever the mode, and the second then gets
    // nothing.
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
    using enum YSpectralAnalyzerChannelMode;
    // With one channel the mode is ignored, as channels[1] wouldn't exist.
    switch (channel_count < 2 ? Left : switches_.channel_mode) {
        case Left: return FeedState(state, channels[0], frames);
        case Right: return FeedState(state, channels[1], frames);
        case Mix:
        case LeftAndRight:  // a state is one curve, of both
            // The first channel is then the middle, which already is the mix.
            if (middle_and_side_) return FeedState(state, channels[0], frames);
            FeedMix(state, channels, frames, channel_count);
    }
}

void YSpectralAnalyzer::FeedMix(AnalysisState& state, const float* const* channels, int32_t frames,
                                int32_t channel_count) {
    // A mean, not a sum, so identical channels read the same level as one of them.
    const float share = 1 / static_cast<float>(channel_count);
    for (int32_t start = 0; start < frames; start += kChunk) {
        const int32_t count = std::min(frames - start, kChunk);
        // The first channel overwrites the chunk before, so mixed_ needs no clearing.
        YVectorScaleCopy(mixed_.data(), channels[0] + start, count, share);
        for (int32_t c = 1; c < channel_count; ++c) {
            YVectorMultiplyAdd(mixed_.data(), channels[c] + start, count, share);
        }
        FeedState(state, mixed_.data(), count);
    }
}

void YSpectralAnalyzer::FeedState(AnalysisState& state, const float* samples, int32_t count) {
    // Decimation goes through filtered_, so it takes at most kChunk samples at a time. The split
    // comes before the state's lock is taken, so the inner calls don't take it a second time.
    if (work_->format.decimation > 1 && count > kChunk) {
        for (int32_t start = 0; start < count; start += kChunk) {
            FeedState(state, samples + start, std::min(count - start, kChunk));
        }
        return;
    }
    const YLockGuard lock(state.lock_);
    if (state.current_.bands.empty()) return;
    if (work_->format.decimation > 1) {
        // Broken samples are dropped before the filter, because its state lasts from block to
        // block and would carry them on.
        YVectorDropBroken(filtered_.data(), samples, count, kLargestSample, 0);
        work_->format.decimation_filter.Process(state.current_.decimation_filter, filtered_.data(), filtered_.data(),
                                                count);
        const int32_t step = work_->format.decimation;
        int32_t& next = state.current_.next_kept;
        // Rounds up, to count the samples at next, next + step and so on that lie in this block.
        // With a step of 4, 10 samples and next at 1, it keeps 3, at 1, 5 and 9; next becomes 1 +
        // 12 - 10 = 3, the right place in the following block. A block that ends before next keeps
        // none and only moves it closer.
        const int32_t kept = (count - next + step - 1) / step;
        YGatherStrided(filtered_.data(), filtered_.data() + next, kept, step);
        next += kept * step - count;
        samples = filtered_.data();
        count = kept;
    }
    auto& band = state.current_.bands.front();
    const auto size = static_cast<int32_t>(band.samples.size());
    while (count > 0) {
        // Never more than the frame has room for. ProcessFrame sets fill back to the overlap, so a
        // long block can complete several frames here; the loop relies on the overlap being
        // smaller than the frame.
        const int32_t run = std::min(count, size - band.fill);
        YVectorDropBroken(band.samples.data() + band.fill, samples, run, kLargestSample, 0);
        samples += run;
        count -= run;
        band.fill += run;
        if (band.fill == size) ProcessFrame(state, 0);
    }
}

void YSpectralAnalyzer::ProcessFrame(AnalysisState& state, size_t index) {
    // Has to come first: it may process a frame of the next band, which overwrites the shared
    // frame and magnitudes, and it needs the samples before they are moved at the end.
    if (index + 1 < state.current_.bands.size()) FeedNextBand(state, index);

    auto& band = state.current_.bands[index];
    const int32_t bins = work_->format.Bins();
    float* frame = work_->frame.data();
    float* magnitudes = work_->magnitudes.data();
    const int32_t length = work_->format.window.Length();
    YSignal_Multiply_F32(band.samples.data(), work_->format.window.Values(), frame, length);
    // The window can be shorter than the transform, and the buffer still holds the previous
    // spectrum there.
    std::fill(work_->frame.begin() + length, work_->frame.end(), 0.0f);
    work_->fft.Forward(frame);
    // Left in place, it would be taken for the imaginary part of bin 0 and raise its magnitude.
    frame[1] = 0;  // the Nyquist bin, packed beside the constant part
    YSignal_Magnitude_CF32(frame, magnitudes, bins);
    // Takes out the gain of the window, so that levels don't depend on its shape or length.
    YSignal_MultiplyConstantInPlace_F32(1 / work_->format.window.Sum(), magnitudes, bins);
    if (switches_.peak_detection > 0) KeepPeaks();

    if (index == 0 && state.skip_silence) {  // the first band has all frequencies, and decides for the others
        constexpr float kSilence = 3e-6f;    // above the dither of 16-bit recordings
        state.current_.silent = YVectorMaxAbs(magnitudes, bins) <= kSilence;
    }
    if (!state.current_.silent) {
        // The logarithm of 0 is minus infinity, which would never leave a running sum again.
        YSignal_ThresholdBelowInPlace_F32(magnitudes, bins, kYMinMagnitude);
        YSignal_Ln_F32(magnitudes, magnitudes, bins);
        for (auto& processor : band.processors) {
            if (processor) processor->ProcessBlock(magnitudes);
        }
    }
    // One row for each frame of the main state's first band. It is written even when the frame was
    // silent and left out, so the sonogram moves on, and it shows the average, not the frame
    // alone.
    if (index == 0 && &state == &MainState() && work_->sonogram_rows) {
        work_->sonogram_rows->Push([&](YSpectrum& row) {
            work_->sonogram_reader->Read(state, ProcessorKind::Average, switches_.deharmonize, row);
        });
    }
    // The end of this frame becomes the start of the next, which is full once size - overlap new
    // samples have come.
    std::copy(band.samples.end() - state.current_.overlap, band.samples.end(), band.samples.begin());
    band.fill = state.current_.overlap;
}

// The frame's new samples at half their rate.
void YSpectralAnalyzer::FeedNextBand(AnalysisState& state, size_t index) {
    auto& band = state.current_.bands[index];
    auto& next = state.current_.bands[index + 1];
    const auto size = static_cast<int32_t>(band.samples.size());
    // Samples before the overlap went to the next band with the previous frame. With 2048 samples
    // and an overlap of 1536, 512 are new and give 256.
    for (int32_t start = state.current_.overlap; start < size;) {
        // Limited by the input that is left, the room in the next band and the buffer, which takes
        // 2 * run samples. Runs are counted in pairs, so the kept sample is the first of a pair in
        // every run.
        const int32_t run = std::min({(size - start) / 2, size - next.fill, kChunk / 2});
        float half_rate[kChunk];
        work_->format.half_band_filter.Process(band.filter, band.samples.data() + start, half_rate, 2 * run);
        YGatherStrided(next.samples.data() + next.fill, half_rate, run, 2);
        start += 2 * run;
        next.fill += run;
        if (next.fill == size) ProcessFrame(state, index + 1);
    }
}

// Lowers every bin that isn't the top of a peak.
void YSpectralAnalyzer::KeepPeaks() {
    float* m = work_->magnitudes.data();
    const int32_t bins = work_->format.Bins();
    // A setting of -40 dB puts the threshold at a hundredth of the loudest bin.
    const float threshold =
        YVectorMaxAbs(m, bins) * static_cast<float>(std::pow(10, switches_.peak_threshold_db * 0.05));
    // At 1 the other bins fall by 120 dB, at 0.5 by 60 dB.
    const auto lowered = static_cast<float>(std::pow(1e-6, switches_.peak_detection));
    int32_t start = 0;
    for (int32_t i = 2; i < bins - 2; ++i) {
        // A peak has to rise over two bins and fall over two, so two peaks are at least four bins
        // apart. The tests therefore never read a bin that has already been lowered, though the
        // scaling is done in place.
        if (m[i] > threshold && m[i] > m[i - 1] && m[i] > m[i + 1] && m[i - 1] > m[i - 2] && m[i + 1] > m[i + 2]) {
            YVectorScale(m + start, i - start, lowered);
            start = i + 1;
        }
    }
    // Lowers what follows the last peak, or the whole spectrum if none was found.
    YVectorScale(m + start, bins - start, lowered);
}
