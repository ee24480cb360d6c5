/*
 * Computes the mean spectrum of recorded audio with a private analyzer, and reads saved spectra
 * back. A file is loaded, brought to the wanted rate, reduced to the channels that the mode
 * processes and fed in blocks to the analyzer, which gathers frames in a local state. Everything
 * lives in locals, so an exception from `progress` leaves nothing behind in a shared object.
 */
#include "audio/product/analysis_files.h"

#include <algorithm>

#include "audio/analyzer/spectral_analyzer.h"
#include "audio/analyzer/stored_spectrum.h"
#include "base/dsp/sinc_resampler.h"

std::optional<YSpectrum> YAnalyseAudioFile(const YString& path, YAnalyzerSettings settings, double rate,
                                           const std::function<void(const YString& task, double part)>& progress,
                                           YChannelMode mode) {
    progress(YTranslate("Loading the file..."), 0);
    YAudioSampleBuffer audio;
    audio.LoadAudioFile(path);
    return YAnalyseAudio(std::move(audio), std::move(settings), rate, progress, mode);
}

std::optional<YSpectrum> YAnalyseAudio(YAudioSampleBuffer audio, YAnalyzerSettings settings, double rate,
                                       const std::function<void(const YString& task, double part)>& progress,
                                       YChannelMode mode) {
    // Where a slow recording ends, a steep filter would leave a cliff in the audible range, which the matching chases.
    constexpr double kAudibleRate = 40000;
    // A 22050 Hz file is resampled as a whole here; one of 44100 Hz goes to the block resampler
    // below as it is.
    if (audio.sample_rate != rate && audio.sample_rate < kAudibleRate) {
        progress(YTranslate("Resampling..."), 0);
        audio.Resample(rate);
    }

    // By an analyzer of its own, which neither disturbs what is playing nor stands still with a frozen display.
    YSpectralAnalyzer analyzer;
    AnalysisState collected;
    // Quiet passages don't pull the mean down, and a silent file collects no frames, which gives
    // the empty result at the end.
    collected.skip_silence = true;
    analyzer.AddExternalState(collected, ProcessorKind::AverageInfinite);
    analyzer.SetViewerAttached(true);
    // Must precede UpdateDisplay, which takes the settings over. They are a copy, so the caller's
    // stay frozen.
    settings.Freeze = false;
    analyzer.UpdateDisplay(settings.ForRecordings(rate), rate);

    const YChannelModeSteps& steps = YGetChannelModeSteps(mode);
    analyzer.SetMiddleAndSide(steps.mid_side);
    // The mode that inverts a channel is for a track on which one is inverted. In a file it isn't.
    const bool takes_part = audio.Channels() > 1 && !steps.invert_second;

    constexpr int32_t kBlock = 65536;
    const YSincResampler resampler(audio.sample_rate, rate);
    const int64_t length = resampler.Length(audio.Length());
    std::vector<std::vector<float>> samples(static_cast<size_t>(audio.Channels()), std::vector<float>(kBlock));
    std::array<float*, YAudioSampleBuffer::kMaxChannels> channels;
    // Positions count samples at the new rate. A length of 150000 gives blocks of 65536, 65536 and
    // 18928.
    for (int64_t position = 0; position < length; position += kBlock) {
        progress(YTranslate("Analysing..."), static_cast<double>(position) / static_cast<double>(length));
        const auto count = static_cast<int32_t>(std::min<int64_t>(length - position, kBlock));
        for (int32_t c = 0; c < audio.Channels(); ++c) {
            resampler.Read({audio.Channel(c), static_cast<size_t>(audio.Length())}, position, samples[c]);
            channels[c] = samples[c].data();
        }
        // Gets the block's buffers, not the loaded audio. Mono has no second channel to combine.
        if (takes_part) steps.Take(channels[0], channels[1], count);
        analyzer.ProcessInput(channels.data(), count, steps.first_only ? 1 : audio.Channels(), collected);
    }
    if (!collected.HasFrames(ProcessorKind::AverageInfinite)) return std::nullopt;
    YSpectrum spectrum;
    analyzer.GetSpectrum(collected, spectrum, ProcessorKind::AverageInfinite);
    return spectrum;
}

YSpectrum YLoadAnalysis(const YString& path) {
    YXMLItem root;
    YSpectrum spectrum = {};
    // A file that can't be loaded leaves the spectrum at zero, so it ends in the same exception as
    // one without sound.
    if (root.LoadFromFileCompressed(path)) YStoreSpectrum(spectrum, YStoreContext::Loading(root));
    if (!YHasSound(spectrum)) throw YException(YTranslate("The file holds no analysis."));
    return spectrum;
}

// One value above the threshold is enough.
bool YHasSound(const YSpectrum& spectrum) {
    constexpr float kSilence = 1e-20f;
    return *std::max_element(spectrum.begin(), spectrum.end()) > kSilence;
}
