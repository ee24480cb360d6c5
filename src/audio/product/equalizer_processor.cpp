#include "audio/product/equalizer_processor.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/core/decibels.h"

using YAudioFilters::FilterType;

void YEqualizerProcessor::SetProcessingSettings(const Settings& settings) {
    const YLockGuard lock(DesignLock());
    if (settings == settings_) return;
    const bool mode_changes = settings.mode != settings_.mode, mix_changes = settings.dry_wet != settings_.dry_wet;
    settings_ = settings;
    response_.sample_rate = settings.sample_rate;
    runner_.switch_times = cut_runner_.switch_times = YSectionFader::SwitchTimes::At(settings.sample_rate);
    if (settings.mode == YPhaseMode::LinearPhase) heard_.SetDryWet(settings.dry_wet);  // its filter follows at once
    Rebuild();
    if (mode_changes) {
        FadeToNewSettings();
    } else if (mix_changes && settings.mode == YPhaseMode::LinearPhase && !FollowsAtOnce()) {
        fade_wait_ = 0;  // only this is heard at once there
        fade_length_ = YLinearPhaseFilter::kMixFade;
    }
}

void YEqualizerProcessor::PrepareChannels(int32_t channels) {
    const YLockGuard lock(DesignLock());
    channels_ = channels;
    runner_.Prepare(channels, response_.bands.Capacity(), kLinearPhaseEdition);
    cut_runner_.Prepare(channels, response_.cuts.Capacity());
    preview_.Prepare(channels, response_.bands.Capacity());
    whole_.bands = YSectionSet(response_.bands.Capacity());
    if constexpr (kLinearPhaseEdition) {
        delays_.assign(static_cast<size_t>(channels), {});
        for (auto& delay : delays_) delay.SetLength(YLinearPhaseFilter::kLatency);
        linear_.Prepare(channels, response_.bands.Capacity());
        direct_sections_ = YSectionSet(response_.bands.Capacity());
        direct_share_ = {};
        linear_is_outdated_ = true;
    }
    started_ = false;
}

void YEqualizerProcessor::FadeToNewSettings() {
    heard_.Choose(Bands(), settings_.dry_wet);
    AnnounceFade(runner_.switch_times.settling);
    linear_is_behind_ = TimeToCatchUp();
    ++switches_;
    NoteBandChange();
}

void YEqualizerProcessor::OnBandMoved(int32_t index) {
    heard_.HearAtOnce(index);
    heard_.SetDryWet(settings_.dry_wet);  // each step of a glide would fade in the sections
    if (!FollowsAtOnce()) AnnounceFade(0);
    linear_is_behind_ = TimeToCatchUp();
}

// It keeps the old design until nobody hears it any more, and may take the new one a frame later.
int32_t YEqualizerProcessor::TimeToCatchUp() const {
    constexpr int32_t kFrames = 2048;  // from one to the next
    const auto [settling, fade] = runner_.switch_times;
    return settling + 2 * fade + kFrames + YLinearPhaseFilter::kLatency;
}

void YEqualizerProcessor::AnnounceFade(int32_t settling) {
    fade_wait_ = runner_.WaitForFade(settling);
    fade_length_ = runner_.switch_times.fade;
}

bool YEqualizerProcessor::FollowsAtOnce() const {
    return !kLinearPhaseEdition || settings_.mode == YPhaseMode::Normal || linear_is_behind_ > 0;
}

YSoundReport YEqualizerProcessor::ReportSound() {
    return {.response = Revision() + late_changes_,
            .whole = !listening.ToPart(),
            .fade_wait = fade_wait_,
            .fade_length = std::exchange(fade_length_, 0)};
}

void YEqualizerProcessor::GetPowers(double sample_rate, std::span<const double> frequencies, std::span<double> powers) {
    whole_.sample_rate = Active && !IsDry() ? sample_rate : 0;  // 0: it stays as it is
    whole_.mix = whole_.bands.variant.mix = MixFor({}, heard_.NowDryWet());
    DesignDirect(whole_.bands, {}, sample_rate);
    std::ranges::transform(frequencies, powers.begin(),
                           [this](double frequency) { return std::pow(whole_.Gain(frequency), 2); });
}

void YEqualizerProcessor::Preview(float* const* channels, int32_t count, bool begins) {
    if (begins) preview_.Reset();
    if (whole_.sample_rate == 0) return;
    if (preview_.Compare(whole_.bands) != YSectionRunner::Change::None) preview_.Load(whole_.bands);
    std::array<std::array<float, kRun>, YSectionFader::kMaxChannels> samples;
    std::array<const float*, YSectionFader::kMaxChannels> in;
    std::array<float*, YSectionFader::kMaxChannels> out;
    for (int32_t start = 0, run; start < count; start += run) {
        run = std::min(kRun, count - start);
        for (int32_t c = 0; c < channels_; ++c) {
            in[c] = samples[c].data();
            out[c] = channels[c] + start;
            std::copy_n(out[c], run, samples[c].data());
        }
        preview_.Process(in.data(), out.data(), run);
    }
}

// --- design ---

void YEqualizerProcessor::Design() {
    response_.bands.variant = {settings_.dry_wet, switches_};
    if (IsDry() && !listening.ListenAtFrequency) {
        response_.bands.Clear();
        return;
    }
    DesignBands([this](const BandPoint& band) { return DesignOf(band, settings_.mode); });
    if (settings_.mode == YPhaseMode::LinearPhase && settings_.upsampling > 1) {
        constexpr double kAudibleShare = 20000.0 / 44100;
        const double rate = settings_.sample_rate;
        response_.bands.SkipTo(LastSlot());
        response_.bands.Append(FilterType::LowPass, 0, kAudibleShare * rate / settings_.upsampling, rate, 0.73);
    }
    response_.mix = MixFor(listening, settings_.dry_wet);
    response_.passes = settings_.mode == YPhaseMode::LinearPhase ? 2 : 1;
    linear_is_outdated_ = true;
    if (settings_.mode == YPhaseMode::Normal) {
        heard_.Set(Bands(), settings_.dry_wet);
    } else {
        heard_.Update(Bands());
        if (linear_is_behind_ > 0) DesignStandIn();
    }
}

void YEqualizerProcessor::DesignStandIn() {
    direct_sections_.variant = {.switches = switches_, .mix = MixFor(listening, heard_.NowDryWet())};
    DesignDirect(direct_sections_, listening, settings_.sample_rate);
}

// In Normal the gains depend on "Dry/wet". What somebody hears alone is mixed with nothing.
double YEqualizerProcessor::MixFor(const Listening& how, double dry_wet) const {
    return settings_.mode == YPhaseMode::Normal || how.ToPart() ? 1 : dry_wet;
}

const YSectionSet& YEqualizerProcessor::DirectSections() const {
    return IfActive(settings_.mode == YPhaseMode::Normal ? response_.bands : direct_sections_);
}

// As sections that run forwards, in every mode. Only in LinearPhase a part that is heard alone goes twice through them.
void YEqualizerProcessor::DesignDirect(YSectionSet& set, const Listening& how, double sample_rate) const {
    const YPhaseMode mode = settings_.mode == YPhaseMode::Normal ? YPhaseMode::Normal : YPhaseMode::LinearPhaseFFT;
    const bool part_twice = settings_.mode == YPhaseMode::LinearPhase && how.ToPart();
    DesignBands(set, heard_.NowBands(), how, sample_rate, [this, mode, part_twice](const BandPoint& band) {
        YBandDesign design = part_twice ? YBandDesign{band.Y / 2, true, true} : DesignOf(band, mode);
        design.with_all_pass = heard_.NowDryWet() > 0;  // the dry signal alone stays as it is
        return design;
    });
    if (part_twice && how.ListenAtFrequency) AppendRegion(set, how);
}

// In the linear-phase edition every mode has the magnitude of sections that run in both directions, with half the gain
// each. The modes that run only forwards hold the sections twice instead, or a peak once with its whole gain.
YBandDesign YEqualizerProcessor::DesignOf(const BandPoint& band, YPhaseMode mode) const {
    const double wet = settings_.dry_wet;
    if constexpr (!kLinearPhaseEdition) return {band.Y * wet};

    if (mode == YPhaseMode::LinearPhase) return {band.Y / 2};
    const bool doubled = band.type != FilterType::Peak;
    const double gain = doubled ? band.Y / 2 : band.Y;
    if (mode == YPhaseMode::LinearPhaseFFT) return {gain, doubled};
    return {YGainToDecibels(wet * YDecibelsToGain(gain) + 1 - wet), doubled};
}

int32_t YEqualizerProcessor::SectionCount() {
    const YLockGuard lock(DesignLock());
    DesignChanges();
    const YSectionSet& set = response_.bands;
    if (settings_.mode != YPhaseMode::LinearPhase) return set.Count();
    const bool whole = !listening.ToPart();
    int32_t count = 0;
    for (int32_t i = 0; i < set.Count() && set.SlotOf(i) < LastSlot(); ++i) {
        count += whole && set[i].type != FilterType::Peak ? 2 : 1;
    }
    return count;
}

// --- a block ---

void YEqualizerProcessor::ProcessChannels(float** inputs, float** outputs, int32_t count, const YOutputStage& stage) {
    if (!std::exchange(started_, true)) {  // there is no old sound, whatever has changed before
        fade_length_ = 0;
        linear_.Enter(settings_.mode);
        linear_is_behind_ = 0;
        heard_.Set(Bands(), settings_.dry_wet);
    }
    heard_.BeginBlock(Bands(), settings_.dry_wet);
    DesignChanges();
    if (fade_length_ == 0 && runner_.FadesTo(DirectSections())) AnnounceFade(runner_.SettlingOf(DirectSections()));
    if constexpr (kLinearPhaseEdition) {
        std::array<float*, YSectionFader::kMaxChannels> in, out;
        for (int32_t done = 0, run; done < count; done += run) {
            run = std::min(count - done, kRun);
            if (const int32_t unready = runner_.UnreadyFor(); unready > 0) run = std::min(run, unready);
            for (int32_t c = 0; c < channels_; ++c) {
                in[c] = inputs[c] + done;
                out[c] = outputs[c] + done;
            }
            ProcessRun(in.data(), out.data(), run, stage.From(done));
        }
    } else {
        runner_.Follow(DirectSections(), inputs, outputs, count, stage);
    }
    ProcessCutFilters(outputs, count);
}

// The linear-phase filter is heard unless it is behind, or still in another mode. Then the sections are, as soon as they
// have rung in.
void YEqualizerProcessor::ProcessRun(float* const* inputs, float* const* outputs, int32_t count,
                                     const YOutputStage& stage) {
    const bool is_normal = settings_.mode == YPhaseMode::Normal;
    const bool wants_direct = is_normal || linear_.Mode() != settings_.mode || linear_is_behind_ > 0;
    direct_share_.Follow(wants_direct && runner_.UnreadyFor() == 0 ? 1 : 0, runner_.switch_times.fade, count);
    const bool hears_direct = direct_share_.IsFading() || direct_share_.At(0) > 0;
    const bool hears_linear = direct_share_.IsFading() || direct_share_.At(0) < 1;
    if (!hears_linear && linear_.Mode() != settings_.mode) {
        linear_.Enter(settings_.mode);
        linear_is_behind_ = TimeToCatchUp();
    }
    const bool leaves_linear = wants_direct && hears_linear;
    if (!leaves_linear && std::exchange(linear_is_outdated_, false)) {
        linear_.SetDesign(HeardSections(), response_.mix);
    }

    std::array<std::array<float, kRun>, YSectionFader::kMaxChannels> delayed_samples, direct_samples;
    std::array<float*, YSectionFader::kMaxChannels> delayed, direct;
    for (int32_t c = 0; c < channels_; ++c) {
        delayed[c] = delayed_samples[c].data();
        direct[c] = hears_linear ? direct_samples[c].data() : outputs[c];
        delays_[c].Process(inputs[c], delayed[c], count);
    }

    if (linear_.Mode() != YPhaseMode::Normal) {
        linear_.Process(inputs, delayed.data(), outputs, count);
        linear_is_behind_ = std::max(linear_is_behind_ - count, 0);
        if (linear_is_behind_ == 0) heard_.HearLate();
        if (heard_.Follow(linear_.Way(), Bands(), settings_.dry_wet)) {
            ++late_changes_;
            if (linear_is_behind_ > 0) DesignStandIn();
        }
    }
    if (hears_linear) {
        if (!leaves_linear) linear_stage_ = stage;
        for (int32_t c = 0; c < channels_; ++c) linear_stage_.Apply(outputs[c], count);
        linear_stage_ = linear_stage_.StillAt(count);
    }

    if (!wants_direct && !hears_direct) return runner_.Rest(delayed.data(), count);
    runner_.Follow(DirectSections(), delayed.data(), direct.data(), count, stage);
    if (!direct_share_.IsFading()) return;
    for (int32_t c = 0; c < channels_; ++c) {
        for (int32_t i = 0; i < count; ++i) outputs[c][i] += direct_share_.At(i) * (direct[c][i] - outputs[c][i]);
    }
}

void YEqualizerProcessor::ProcessCutFilters(float** channels, int32_t count) {
    if (LowCut || HighCut) cut_runner_.Follow(response_.cuts, channels, channels, count);
}
