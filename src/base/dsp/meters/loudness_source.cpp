/*
 * Shows loudness as a position between the ends of a scale in loudness units. Measure passes each
 * run to the active mode, either a moving sum of energy or the gated computer, and turns the
 * resulting mean square into units and then into a position, which the hold and the maximum
 * follow. The range source takes two percentiles instead and publishes them as an interval.
 * Prepare must set the lengths and filters before the first run.
 */
#include "base/dsp/meters/loudness_source.h"

#include "base/core/text/format.h"
#include "base/core/text/value_texts.h"
#include "base/streams/xml/store_values.h"

namespace YMeters {
namespace {

constexpr double kMomentarySeconds = 0.4, kShortTermSeconds = 3;
constexpr double kSilence = 1e-20;         // stands for 0, which has no logarithm
constexpr double kMaximumInterval = 0.01;  // seconds; looking less often misses the maximum by more than 0.1 LU

// The value decides whether silence is shown, the units are what is printed. For the plain meter,
// a position of 0 therefore reads as silence, not as the minimum of the scale.
YString FormatUnits(double value, double units) {
    return value <= kSilence ? YFormatDecibelValue(0) : YFormat("{0;.1}", units);
}

// The setting passes through a plain bool in both directions; when saving, the same value is
// written back.
void StoreSwitch(const YStoreContext& context, const YString& name, YShared<bool>& shared, bool omitted) {
    bool on = shared;
    YStoreFlag(context, name, on, omitted);
    shared = on;
}

}  // namespace

double YLoudnessScale::ToUnits(double mean_square) const {
    // 22.309 is the -0.691 of the loudness formula plus 23, which puts -23 LUFS at 0 LU.
    return 10 * std::log10(std::max(mean_square, kSilence)) + 22.309 + offset;
}

// On the default scale 0 LU lies at 36 / 54, about 0.67. There is no upper limit: loudness above
// the maximum gives more than 1.
double YLoudnessScale::ToPosition(double units) const { return std::max(0.0, (units - minimum) / (maximum - minimum)); }

void YLoudnessSource::Window::SetLength(double samples) {
    length = std::max(1, static_cast<int>(samples));
    energy.SetLength(length);
}

YLoudnessSource::YLoudnessSource(std::optional<YLoudnessMode> fixed_mode, YLoudnessScale units)
    : YSource(1, WildSamples::SilenceTheRun),
      units(units),
      mode_selectable(!fixed_mode),
      mode(fixed_mode.value_or(YLoudnessMode::Momentary)) {}

void YLoudnessSource::Prepare() {
    const auto needed = [this](YLoudnessMode wanted) { return mode_selectable || mode == wanted; };
    if (needed(YLoudnessMode::Momentary)) momentary_.SetLength(kMomentarySeconds * SampleRate());
    if (needed(YLoudnessMode::ShortTerm)) short_term_.SetLength(kShortTermSeconds * SampleRate());
    if (needed(YLoudnessMode::Integrated)) integrated_.SetFormat(ChannelCount(), SampleRate());
    k_weighting_.SetFormat(ChannelCount(), SampleRate());
    weighted_.resize(ChannelCount());
    // The readings are renewed once a run, so this bounds the interval between looks at the
    // loudness. At 48000 Hz it is 480 samples, unless kRun is less.
    longest_run_ = std::clamp(static_cast<int>(kMaximumInterval * SampleRate()), 1, kRun);
}

void YLoudnessSource::Clear() {
    // Setting the same length again serves to empty the windows.
    for (Window* window : {&momentary_, &short_term_}) window->SetLength(window->length);
    k_weighting_.Reset();
    integrated_.Reset();
    value_ = maximum_ = 0;
    hold_ = {};
}

void YLoudnessSource::Measure(const float* const* channels, int count, int) {
    double mean_square = 0;
    switch (mode) {
        case YLoudnessMode::Momentary: mean_square = FeedWindow(momentary_, channels, count); break;
        case YLoudnessMode::ShortTerm: mean_square = FeedWindow(short_term_, channels, count); break;
        case YLoudnessMode::Integrated:
            // This computer has K-weighting of its own, so the prefiltering switch has no effect
            // in this mode.
            integrated_.Feed(channels, count);
            mean_square = integrated_.Integrated();
            break;
    }
    value_ = units.ToPosition(units.ToUnits(mean_square));
    maximum_ = detect_maximum ? std::max(maximum_, value_) : value_;
    hold_.Track(value_, count, SampleRate());
}

// The channels' weighted energies are added sample by sample first, so one moving sum serves all
// of them. Every channel of the format is read, not just those delivered, which works because the
// base class fills in the missing ones.
double YLoudnessSource::FeedWindow(Window& window, const float* const* channels, int count) {
    float* weighted[kMaxChannels];
    if (prefiltering) {
        for (int c = 0; c < ChannelCount(); ++c) weighted[c] = weighted_[c].data();
        k_weighting_.Process(channels, weighted, count);
        channels = weighted;
    }
    float energy[kRun];
    std::fill_n(energy, count, 0.f);
    for (int c = 0; c < ChannelCount(); ++c) {
        const auto weight = static_cast<float>(YKWeighting::ChannelWeight(c));
        for (int i = 0; i < count; ++i) energy[i] += weight * channels[c][i] * channels[c][i];
    }
    window.energy.Feed(energy, count);
    // Divides by the full length even while the window is still filling, so the loudness climbs at
    // the start: a quarter of the window reads about 6 LU low.
    return window.energy.Sum() / window.length;
}

YString YLoudnessSource::GetValueText(double value) const {
    // Undoes ToPosition: on the default scale 0.5 is 54 * 0.5 - 36 = -9 LU.
    return FormatUnits(value, (units.maximum - units.minimum) * value + units.minimum);
}

void YLoudnessSource::StoreSettings(const YStoreContext& context) {
    if (mode_selectable) {
        YLoudnessMode stored = mode;
        YStoreName(context, "Mode", stored, kYLoudnessModeNames);
        mode = stored;
    }
    StoreSwitch(context, "Prefiltering", prefiltering, true);
    StoreSwitch(context, "DetectMaximum", detect_maximum, false);
}

YString YLoudnessRangeSource::GetValueText(double value) const { return FormatUnits(value, value); }

YHistoryPoint YLoudnessRangeSource::FinishPoint() {
    return {static_cast<float>(units.ToPosition(units.ToUnits(range_.Low()))),
            static_cast<float>(units.ToPosition(units.ToUnits(range_.High())))};
}

void YLoudnessRangeSource::Publish() {
    const double low = units.ToUnits(range_.Low()), high = units.ToUnits(range_.High());
    // The third field is a distance in LU, not a position, and is what GetValueText expects. The
    // scale's offset cancels out in it, and silence gives 0.
    overall_ = {units.ToPosition(low), units.ToPosition(high), high - low};
}

}  // namespace YMeters
