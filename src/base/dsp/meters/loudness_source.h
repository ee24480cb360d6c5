#pragma once

#include "base/core/text/name_index.h"
#include "base/dsp/filters/smoothing.h"
#include "base/dsp/meters/loudness.h"
#include "base/dsp/meters/meter_source.h"

namespace YMeters {

// The scale of EBU R 128 in loudness units, on which 0 LU is -23 LUFS.
struct YLoudnessScale {
    double minimum = -36, maximum = 18, offset = 0;

    double ToUnits(double mean_square) const;
    double ToPosition(double units) const;  // 0 at the minimum and below, 1 at the maximum
};

enum class YLoudnessMode { Momentary, ShortTerm, Integrated };
inline constexpr YEnumNameIndex kYLoudnessModeNames("Momentary", "ShortTerm", "Integrated");

// Loudness as a position on its scale. Only the active mode is fed: another one goes on where it was left.
class YLoudnessSource : public YSource {
public:
    // With a fixed mode the others take no memory, and the mode is not stored.
    explicit YLoudnessSource(std::optional<YLoudnessMode> fixed_mode = {}, YLoudnessScale units = {});

    YString GetValueText(double value) const override;
    bool HasSettings() const override { return true; }
    void StoreSettings(const YStoreContext& context) override;

    const YLoudnessScale units;
    const bool mode_selectable;
    YShared<YLoudnessMode> mode;
    YShared<bool> prefiltering = true;
    YShared<bool> detect_maximum = false;  // else the maximum is the current loudness

private:
    struct Window {
        void SetLength(double samples);

        int length = 1;
        YMovingSum energy;
    };

    void Prepare() override;
    void Clear() override;
    void Measure(const float* const* channels, int count, int channel_count) override;
    YHistoryPoint FinishPoint() override { return {static_cast<float>(value_)}; }
    void Publish() override { overall_ = {value_, hold_.value, maximum_}; }

    double FeedWindow(Window& window, const float* const* channels, int count);  // answers its mean square

    YKWeighting k_weighting_;
    std::vector<std::array<float, kRun>> weighted_;
    Window momentary_, short_term_;
    YAudioIntegratedLoudnessComputer integrated_;
    double value_ = 0, maximum_ = 0;
    Hold hold_;
};

// An interval: the quiet and the loud end of a programme as positions. Its maximum is their distance in LU.
class YLoudnessRangeSource : public YSource {
public:
    explicit YLoudnessRangeSource(YLoudnessScale units = {}) : YSource(1, WildSamples::SilenceTheRun), units(units) {}

    YString GetValueText(double value) const override;

    const YLoudnessScale units;

private:
    void Prepare() override { range_.SetFormat(ChannelCount(), SampleRate()); }
    void Clear() override { range_.Reset(); }
    void Measure(const float* const* channels, int count, int) override { range_.Feed(channels, count); }
    YHistoryPoint FinishPoint() override;
    void Publish() override;

    YAudioLoudnessRangeComputer range_;
};

}  // namespace YMeters
