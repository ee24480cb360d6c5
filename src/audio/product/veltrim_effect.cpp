#include "audio/product/veltrim_effect.h"

#include <algorithm>

#include "audio/analyzer/spectrum_display.h"
#include "audio/analyzer/stored_spectrum.h"
#include "audio/product/analysis_files.h"
#include "base/core/decibels.h"
#include "base/dsp/envelopes/envelope_computer.h"
#include "base/primitives/vector/vector.h"
#include "base/streams/xml/store_limited.h"

namespace {

// In dB, at the points of a spectrum that ends at 10^top Hz
YSpectrum LevelsOf(const YEnvelope& drawn, double top) {
    YEnvelopeComputer curve;
    curve.Build(drawn);
    YSpectrum levels;
    curve.ComputeBlock(levels.data(), kYLog20Hz, (top - kYLog20Hz) / (kYSpectrumPoints - 1), kYSpectrumPoints);
    return levels;
}

}  // namespace

VeltrimAudioEffectPlugin::VeltrimAudioEffectPlugin() {
    YDescribeEffectParameters(parameters_);
    info_.descriptions = parameters_.data();
    info_.description_count = kEffectParameterCount;
    info_.adapters = {&band_automation_};
    SetLock(Lock());
    settings_.revision = 0;
    TakeAnalyzerParameters(settings_.analyzer);
    FullUpdate();

    analyzer_.AddExternalState(output_analysis_, ProcessorKind::Average);
    collector_.AddExternalState(collected_analysis_, ProcessorKind::AverageInfinite);
    collector_.SetViewerAttached(true);
    analyzer_.AddShownState(collected_analysis_);
    collected_analysis_.skip_silence = true;
    analyzer_outdated_.AddHandler<&VeltrimAudioEffectPlugin::UpdateAnalysisState>(*this);
}

// --- the effect protocol ---

void VeltrimAudioEffectPlugin::SetLock(YLock& processing_lock) {
    YAudioEffectPlugin::SetLock(processing_lock);
    equalizer_.SetDesignLock(processing_lock);
    analyzer_.SetLock(processing_lock);
    collector_.SetLock(processing_lock);
}

int32_t VeltrimAudioEffectPlugin::Prepare(int32_t channels, double sample_rate) {
    const YLockGuard lock(Lock());
    channels_ = std::min(channels, YSectionFader::kMaxChannels);
    sample_rate_ = sample_rate;
    equalizer_.PrepareChannels(channels_);
    input_delays_.assign(static_cast<size_t>(channels_), {});
    for (auto& delay : input_delays_) delay.SetLength(equalizer_.Latency());
    output_gain_.Reset();
    saturation_.reset();
    const bool middle_and_side = YGetChannelModeSteps(info_.channel_mode).mid_side;
    for (YSpectralAnalyzer* analyzer : {&analyzer_, &collector_}) analyzer->SetMiddleAndSide(middle_and_side);
    RequestAnalyzerUpdate();
    return 0;
}

// Also before the host has told its sample rate, since an editor shows the curve even then.
void VeltrimAudioEffectPlugin::FullUpdate() {
    const YLockGuard lock(Lock());
    YEqualizerProcessor::Settings settings{.sample_rate = sample_rate_ > 0 ? sample_rate_.load() : AnalysisRate(),
                                           .dry_wet = parameters_[kDryWet].GetEffectiveValue(),
                                           .upsampling = upsampling_};
    if constexpr (kLinearPhaseEdition) settings.mode = static_cast<YPhaseMode>(parameters_[kMode].value.Get());
    equalizer_.SetProcessingSettings(settings);
}

void VeltrimAudioEffectPlugin::FadeToNewSettings() {
    const YLockGuard lock(Lock());
    output_gain_.Reset();
    saturation_.reset();
    equalizer_.FadeToNewSettings();
}

void VeltrimAudioEffectPlugin::ParameterChanged(int32_t index) {
    if (index >= kAnalyserGroup || index < 0) RequestAnalyzerUpdate();
}

void VeltrimAudioEffectPlugin::ProcessBlock(const YTimingRecord*, float** inputs, float** outputs, int32_t count) {
    const YLockGuard lock(Lock());
    const auto saturation = static_cast<float>(parameters_[kSoftSaturation].GetEffectiveValue());
    const float saturation_before = std::exchange(saturation_, saturation).value_or(saturation);
    equalizer_.ProcessChannels(inputs, outputs, count,
                               {.gain = output_gain_.ComputeGainRamp(count),
                                .saturation = {saturation_before, (saturation - saturation_before) / count}});
    if (analysing_) {
        collector_.ProcessInput(inputs, count, channels_, collected_analysis_);
    } else {
        for (int32_t c = 0; c < channels_; ++c) input_delays_[c].Process(inputs[c], inputs[c], count);
    }
    if (!info_.editor_open && !analyse_when_hidden_) return;
    analyzer_.ProcessInputMain(inputs, count, channels_);
    analyzer_.ProcessInput(outputs, count, channels_, output_analysis_);
}

// As if the saturation made everything louder, as it does with quiet sounds
void VeltrimAudioEffectPlugin::GetPowers(std::span<const double> frequencies, std::span<double> powers) {
    const YLockGuard lock(Lock());
    equalizer_.GetPowers(frequencies, powers);
    const double gain = YSoftSaturationGain(saturation_.value_or(0));
    for (double& power : powers) power *= gain * gain;
}

void VeltrimAudioEffectPlugin::StoreSettings(const YStoreContext& context) {
    YProductSettings settings = CopySettings();
    TakeAnalyzerParameters(settings.analyzer);
    if (analysing_) settings.analyzer.Enabled = true;  // it's only off meanwhile
    settings.Store(context);
    equalizer_.StoreBands(YSubContext(context, "graph"));
    if (context.store) return;
    TakeAnalyzerParameters(settings.analyzer);
    {
        const YLockGuard lock(settings_lock_);
        if (settings.source != settings_.source) drawing_source = false;
        std::swap<YProductSettings>(settings_, settings);
        ++settings_.revision;
        ++settings_.loads;
    }
    RequestAnalyzerUpdate();
}

// --- the settings ---

VeltrimAudioEffectPlugin::SettingsCopy VeltrimAudioEffectPlugin::CopySettings() {
    const YLockGuard lock(settings_lock_);
    return settings_;
}

bool VeltrimAudioEffectPlugin::Refresh(SettingsCopy& copy) {
    const YLockGuard lock(settings_lock_);
    if (copy.revision == settings_.revision) return false;
    copy = settings_;
    return true;
}

int64_t VeltrimAudioEffectPlugin::Loads() {
    const YLockGuard lock(settings_lock_);
    return settings_.loads;
}

void VeltrimAudioEffectPlugin::ChangeSettings(const SettingsCopy& before, const YEditedSettings& after) {
    {
        const YLockGuard lock(settings_lock_);
        if (before.loads != settings_.loads) return;
        const auto take = [&](auto YEditedSettings::*part) {
            if (before.*part != after.*part) settings_.*part = after.*part;
        };
        take(&YEditedSettings::matching);
        take(&YEditedSettings::transformation);
        take(&YEditedSettings::drawn_source);
        take(&YEditedSettings::analyzer);
        take(&YEditedSettings::areas);
        settings_.drawn_source.MinY = settings_.analyzer.ResolutiondB;
        TakeAnalyzerParameters(settings_.analyzer);
        ++settings_.revision;
    }
    if (before.analyzer != after.analyzer) UpdateAnalyzer();
    band_automation_.ReportValuesChanged();
}

// --- the analyzer ---

void VeltrimAudioEffectPlugin::SetViewerAttached(bool attached) {
    viewer_attached_ = attached;
    UpdateAnalyzer();
}

void VeltrimAudioEffectPlugin::TakeAnalyzerParameters(YAnalyzerSettings& analyzer) const {
    analyzer.AverageLength = parameters_[kAverageLength].GetEffectiveValue();
    analyzer.Smoothness = parameters_[kSmoothness].GetEffectiveValue();
}

// Also called on the audio thread, so the module's tick does the work.
void VeltrimAudioEffectPlugin::RequestAnalyzerUpdate() { analyzer_outdated_.PostOnce({}); }

void VeltrimAudioEffectPlugin::UpdateAnalysisState() {
    {
        const YLockGuard lock(settings_lock_);
        TakeAnalyzerParameters(settings_.analyzer);
        if (viewer_attached_) settings_.analyzer.Enabled = !analysing_;
        ++settings_.revision;
    }
    UpdateAnalyzer();
}

void VeltrimAudioEffectPlugin::UpdateAnalyzer() {
    const YLockGuard lock(analyzer_update_lock_);
    analyzer_.SetViewerAttached(viewer_attached_);
    if (sample_rate_ <= 0) return;
    const YAnalyzerSettings settings = CopySettings().analyzer;
    analyse_when_hidden_ = settings.EnableWhenHidden;
    analyzer_.UpdateDisplay(settings, sample_rate_);
    collector_.UpdateDisplay(settings.ForRecordings(sample_rate_), sample_rate_);
}

// --- analyses ---

YAnalysis VeltrimAudioEffectPlugin::GetAnalysis(Recording recording) {
    const YLockGuard lock(settings_lock_);
    return AnalysisOf(recording);
}

void VeltrimAudioEffectPlugin::SetAnalysis(Recording recording, const YSpectrum& spectrum) {
    {
        const YLockGuard lock(settings_lock_);
        AnalysisOf(recording) = {spectrum, true};
        if (recording == Recording::Source) drawing_source = false;
    }
    UpdateAnalysisState();
    band_automation_.ReportValuesChanged();
}

void VeltrimAudioEffectPlugin::SetCollecting(std::optional<Recording> recording) {
    {
        const YLockGuard lock(Lock());
        if (recording) collected_recording_ = *recording;
        analysing_ = recording.has_value();
        equalizer_.Active = !recording;
        equalizer_.FadeToNewSettings();
    }
    UpdateAnalysisState();
}

bool VeltrimAudioEffectPlugin::ToggleAnalysis(Recording recording) {
    if (analysing_) {
        SetCollecting(std::nullopt);
        if (!collected_analysis_.HasFrames(ProcessorKind::AverageInfinite)) return false;
        YSpectrum spectrum;
        GetCollected(spectrum);
        SetAnalysis(collected_recording_, spectrum);
        return true;
    }
    collected_analysis_.Reset();
    SetCollecting(recording);
    return true;
}

YString VeltrimAudioEffectPlugin::WhyNotHeard() {
    if (!analysing_) return {};
    return YTranslate("The bands are bypassed while the analysis runs. Please end it first.");
}

void VeltrimAudioEffectPlugin::AbandonAnalysis() {
    if (analysing_) SetCollecting(std::nullopt);
}

void VeltrimAudioEffectPlugin::GetCollected(YSpectrum& spectrum) {
    collector_.GetSpectrum(collected_analysis_, spectrum, ProcessorKind::AverageInfinite);
}

std::shared_ptr<const YXMLItem> VeltrimAudioEffectPlugin::StoreSourceAnalysis() {
    YAnalysis analysis = GetAnalysis(Recording::Source);
    if (!analysis.defined) {
        throw YException(YTranslate("You have to analyse your recording first using Analyse button."));
    }
    auto root = std::make_shared<YXMLItem>(YString("VeltrimSourceAnalysis"));
    YStoreSpectrum(analysis.spectrum, YStoreContext::Saving(*root));
    return root;
}

void VeltrimAudioEffectPlugin::StartDrawing() {
    curve_before_ = CopySettings().drawn_source;
    drawing_source = true;
    UpdateAnalysisState();
}

void VeltrimAudioEffectPlugin::UseDrawnSource() {
    const YProductSettings settings = CopySettings();
    const double top = std::log10(YSpectrumTop(AnalysisRate()));
    YSpectrum spectrum = LevelsOf(settings.drawn_source, top);
    const auto is_same = [](float a, float b) { return std::fabs(a - b) < 0.01f; };  // a project's numbers are rounded
    if (settings.source.defined && std::ranges::equal(spectrum, LevelsOf(curve_before_, top), is_same)) {
        drawing_source = false;
        return UpdateAnalysisState();
    }
    for (float& value : spectrum) value = static_cast<float>(YDecibelsToGain(value));
    YApplySlope(spectrum, -settings.analyzer.Slope, top);  // it was drawn over a display that tilts all spectra
    SetAnalysis(Recording::Source, spectrum);
}

// --- matching ---

bool VeltrimAudioEffectPlugin::RunMatching(YMatchingGoal goal) {
    YProductSettings settings = CopySettings();
    if (!settings.target.defined || !YHasSound(settings.target.spectrum) ||
        (settings.source.defined && !YHasSound(settings.source.spectrum))) {
        throw YException(YTranslate("Invalid source data. Please perform analyzation."));
    }
    if (!settings.source.defined && goal == YMatchingGoal::Equalize) settings.source.spectrum.fill(1);
    const YGaussianKernel kernel(YSmoothingWidth(parameters_[kSmoothness].GetEffectiveValue()));
    YEnvelopeComputer transformation;
    transformation.Build(settings.transformation);
    const auto curve =
        YComputeMatchingCurve(settings.target.spectrum, settings.source.spectrum, goal, settings.matching, kernel,
                              AnalysisRate(), [&](double amount) { return transformation.GetValue(amount); });
    if (!curve) return false;
    const auto adapted = matcher_.Adapt(*curve, AnalysisRate(), settings.matching.MaxAdaptionBars,
                                        !settings.matching.DisablePassNotch, settings.matching.AdaptionAlgorithm);
    equalizer_.EditBands([&](std::span<BandPoint> bands) {
        for (size_t i = 0; i < bands.size(); ++i) {
            bands[i].Enabled = i < adapted.size();
            if (!bands[i].Enabled) continue;
            bands[i].type = adapted[i].type;
            bands[i].X = std::log10(adapted[i].frequency);
            bands[i].Y = adapted[i].gain;
            bands[i].q = equalizer_.QScale().FromFilterQ(adapted[i].q);
            bands[i].Order = 0;
            bands[i].HarmonicsDepth = 0;
        }
    });
    return true;
}

void VeltrimAudioEffectPlugin::ResetBands() {
    const std::vector<BandPoint> defaults = equalizer_.DefaultBands();
    equalizer_.EditBands([&](std::span<BandPoint> bands) { std::ranges::copy(defaults, bands.begin()); });
    UpdateAnalysisState();
}

void VeltrimAudioEffectPlugin::InvertBands() {
    equalizer_.EditBands([](std::span<BandPoint> bands) {
        for (BandPoint& band : bands) band.Y = 0 - band.Y;  // a flat band stays at +0
    });
}

extern "C" int64_t VeltrimAudioEffectPluginInterface(void* effect, int64_t operation, YArgumentSet* arguments) {
    return YCallEffect<VeltrimAudioEffectPlugin>(effect, operation, arguments);
}
