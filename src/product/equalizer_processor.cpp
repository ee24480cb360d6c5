/*
 * Turns the bands into sets of filter sections and runs them over blocks of sound. A change of
 * settings leads to Rebuild, which designs `forward_` for each mode and, in the linear-phase
 * edition, the zero-phase set or the magnitude table as well. ProcessChannels then picks its path
 * by mode and reads those results. In the linear-phase edition each path also carries the latency,
 * by a delay line or by the filter itself, and the dry/wet mix is made in a different place for
 * each mode.
 */
#include "product/equalizer_processor.h"

#include <algorithm>
#include <cmath>

#include "dsp/filters/filter_response.h"
#include "dsp/vector_block.h"

using YAudioFilters::FilterType;

// Holds the design lock while Rebuild takes it again, so the lock must allow the same thread to
// enter twice.
void YEqualizerProcessor::SetProcessingSettings(const Settings& settings) {
    const YLockGuard lock(DesignLock());
    const bool mode_changed = settings.mode != settings_.mode;
    settings_ = settings;
    Rebuild();
    if (mode_changed) EnterMode();
}

void YEqualizerProcessor::PrepareChannels(int32_t channels) {
    const YLockGuard lock(DesignLock());
    channels_ = channels;
    runner_.Prepare(channels);
    if constexpr (kLinearPhaseEdition) {
        // Replaces the states of all channels, so nothing of the old sound remains.
        linear_phase_ = std::vector<LinearPhaseChannel>(static_cast<size_t>(channels));
        for (int32_t c = 0; c < channels; ++c) {
            linear_phase_[c].delay.SetLength(YZeroPhaseChannel::kLatency);
            linear_phase_[c].zero_phase.Prepare(static_cast<double>(c) / channels);
            linear_phase_[c].magnitude.Prepare();
        }
        backward_.Prepare();
        magnitude_.Prepare();
    }
}

// Nothing of the time when the mode was last used is heard again.
void YEqualizerProcessor::EnterMode() {
    runner_.Reset();
    for (auto& channel : linear_phase_) {
        channel.delay.Clear();
        channel.zero_phase.Reset();
        channel.magnitude.Reset();
    }
}

void YEqualizerProcessor::Rebuild() {
    const YLockGuard lock(DesignLock());
    // Before a sample rate is known nothing can be designed, and the sets stay as they are.
    if (settings_.sample_rate <= 0) return;
    DesignBands(forward_, false);
    if constexpr (kLinearPhaseEdition) {
        if (settings_.mode == YPhaseMode::LinearPhase) DesignBands(zero_phase_, true);
        // Follows the design of `forward_`, from which the table's gains are computed.
        magnitude_.Set(forward_, settings_.dry_wet);
    }
}

void YEqualizerProcessor::DesignBands(YSectionSet& set, bool zero_phase) {
    set.Clear();
    // Listening at a frequency replaces all the bands with a single band-pass.
    if (listening.ListenAtFrequency) {
        set.Append(FilterType::BandPass, 0, listening.ListenFrequency, settings_.sample_rate,
                   QScale().ToFilterQ(listening.ListenWidth));
        return;
    }
    // An empty set passes the signal unchanged. The linear-phase edition goes on, because there
    // the mix isn't always part of the section gains.
    if (!kLinearPhaseEdition && settings_.dry_wet <= 0) return;
    for (int32_t i = 0; i < kBands; ++i) {
        const BandPoint& band = Bands()[i];
        // A disabled band stays silent in the design even when it is the one listened to. A
        // ListenBand beyond the last band means the last.
        if (!band.Enabled || (listening.ToBand() && i != std::min(listening.ListenBand, kBands - 1))) continue;
        // In the linear-phase edition, sections other than peaks stand twice in the forward set.
        // The zero-phase set needs no doubling, because it is run once in each direction.
        YDesignBand(band, QScale(),
                    {.gain_db = SectionGain(band, zero_phase),
                     .doubled = kLinearPhaseEdition && !zero_phase && band.type != FilterType::Peak,
                     .alone = listening.ToBand(),
                     .sample_rate = settings_.sample_rate},
                    set);
    }
}

double YEqualizerProcessor::SectionGain(const BandPoint& band, bool zero_phase) const {
    // Here the mix simply scales the dB: a 6 dB band at half wet acts with 3 dB.
    if constexpr (!kLinearPhaseEdition) return band.Y * settings_.dry_wet;

    // Sections that act twice, in both directions or because they stand in the set twice, have half the gain each.
    const bool twice = zero_phase ? YIsPeakOrShelf(band.type)
                                  : band.type == FilterType::LowShelf || band.type == FilterType::HighShelf;
    // A 6 dB shelf gets 3 dB per pass, which add up to 6 again. A peak is halved only in the
    // zero-phase set, as it stands once in the forward one.
    const double gain = twice ? band.Y / 2 : band.Y;
    // The linear-phase modes mix later, in MixDelayedInput or in the magnitude table, so scaling
    // here would apply the mix twice.
    if (settings_.mode != YPhaseMode::Normal) return gain;
    // Mixes the linear gain with 1: 20 dB is a factor of 10, which at half wet becomes 5.5, or
    // about 14.8 dB.
    return 20 * std::log10(settings_.dry_wet * std::pow(10, gain / 20) + 1 - settings_.dry_wet);
}

void YEqualizerProcessor::ProcessChannels(float** inputs, float** outputs, int32_t count) {
    if (settings_.mode != YPhaseMode::Normal) {
        ProcessLinearPhase(inputs, outputs, count);
        return;
    }
    float** sources = inputs;
    if constexpr (kLinearPhaseEdition) {
        // The delayed signal is written to the outputs and filtered there in place. When Active is
        // off it is already the result, so only the other edition has to copy.
        for (int32_t c = 0; c < channels_; ++c) linear_phase_[c].delay.Process(inputs[c], outputs[c], count);
        sources = outputs;
    }
    if (Active) {
        runner_.Process(forward_, sources, outputs, count);
    } else if (sources == inputs) {
        for (int32_t c = 0; c < channels_; ++c) std::copy_n(inputs[c], count, outputs[c]);
    }
}

void YEqualizerProcessor::ProcessLinearPhase(float** inputs, float** outputs, int32_t count) {
    if (settings_.mode == YPhaseMode::LinearPhaseFFT) {
        for (int32_t c = 0; c < channels_; ++c) {
            linear_phase_[c].magnitude.Process(inputs[c], outputs[c], count, Active ? &magnitude_ : nullptr);
        }
        return;
    }
    // The backward pass comes first and the runner then takes the same sections forwards, so their
    // phase shifts cancel. A null set leaves out the filtering, but the channels are still
    // processed to keep the latency.
    const YSectionSet* set = Active ? &zero_phase_ : nullptr;
    for (int32_t c = 0; c < channels_; ++c) {
        linear_phase_[c].zero_phase.Process(inputs[c], outputs[c], count, backward_, set);
    }
    if (set) runner_.Process(*set, outputs, outputs, count);
    MixDelayedInput(inputs, outputs, count);
}

void YEqualizerProcessor::MixDelayedInput(float** inputs, float** outputs, int32_t count) {
    const auto wet = static_cast<float>(settings_.dry_wet);
    for (int32_t c = 0; c < channels_; ++c) {
        auto& delay = linear_phase_[c].delay;
        if (wet >= 1) {
            // Fully wet needs no dry signal, but the delay must still be fed, or a later change of
            // the mix would bring in stale sound.
            delay.Write(inputs[c], count);
            continue;
        }
        YVectorScale(outputs[c], count, wet);
        float dry[256];
        for (int32_t i = 0; i < count;) {
            // Works through a small stack buffer, so any block length goes without allocation: 600
            // samples take runs of 256, 256 and 88.
            const int32_t run = std::min(count - i, static_cast<int32_t>(std::size(dry)));
            delay.Process(inputs[c] + i, dry, run);
            YVectorMultiplyAdd(outputs[c] + i, dry, run, 1 - wet);
            i += run;
        }
    }
}

double YEqualizerProcessor::ResponseDb(double frequency) const {
    const double place = YAudioFilters::SquaredMagnitude::PlaceOf(frequency, settings_.sample_rate);
    // Multiplies squared magnitudes, hence 10 and not 20 before the logarithm. An empty set leaves
    // 1, which is 0 dB.
    double power = 1;
    for (int32_t i = 0; i < forward_.Count(); ++i) {
        power *= NumeratorOf(forward_[i])(place) / DenominatorOf(forward_[i])(place);
    }
    return 10 * std::log10(power);
}
