#pragma once

#include <memory>

#include "base/dsp/meters/meter_source.h"

class YTruePeakDetector;

namespace YMeters {

// One sort of level meter.
struct YLevelKind {
    // How a block becomes a number.
    enum class Measure { Magnitude, TruePeak, Mid, Side, SignedMaximum, SmallestGain, Excess };

    Measure measure;
    int lanes;
    bool inverted;      // shows a gain that falls from 1
    bool display_hold;  // the overall value stays for four points, so that no peak slips between two columns
    YDecibelScale scale;
    bool graph_uses_meter_scale = false;
    float pause = 0;  // the sample that stands for missing ones
};

// clang-format off
//                                            measure                            lanes inverted hold   scale
inline constexpr YLevelKind kPeak          = {YLevelKind::Measure::Magnitude,     8,   false,   true,  {-80, 0}};
inline constexpr YLevelKind kTruePeak      = {YLevelKind::Measure::TruePeak,      8,   false,   true,  {-80, 0}};
inline constexpr YLevelKind kMidPeak       = {YLevelKind::Measure::Mid,           1,   false,   true,  {-80, 0}};
inline constexpr YLevelKind kSidePeak      = {YLevelKind::Measure::Side,          1,   false,   true,  {-80, 0}};
inline constexpr YLevelKind kLevelDetector = {YLevelKind::Measure::SignedMaximum, 1,   false,   false, {-40, 0}};
inline constexpr YLevelKind kExcessOver1   = {YLevelKind::Measure::Excess,        8,   true,    false, {-40, 0}};
inline constexpr YLevelKind kGainReduction = {YLevelKind::Measure::SmallestGain,  8,   true,    false, {-40, 0},  false, 1};
inline constexpr YLevelKind kGain          = {YLevelKind::Measure::Magnitude,     8,   false,   false, {-48, 48}, true,  1};
// clang-format on

// Levels that rise at once and fall slowly, for each channel and overall.
class YLevelSource : public YSource {
public:
    explicit YLevelSource(const YLevelKind& kind);
    ~YLevelSource() override;

private:
    // Inverted kinds track the reduction, 1 / gain, so that "more" is "larger" for all kinds.
    struct Lane {
        double level = 0, maximum = 0;
        Hold hold;
    };
    // The factor by which a level falls in so many samples; runs of equal length need it computed only once.
    class Fall {
    public:
        void SetTime(double samples) {
            *this = {};
            samples_ = samples;
        }
        double Over(int count);

    private:
        double samples_ = 1, factor_ = 1;
        int count_ = 0;
    };

    void Prepare() override;
    void Clear() override;
    void Measure(const float* const* channels, int count, int channel_count) override;
    YHistoryPoint FinishPoint() override { return {static_cast<float>(ToShown(value_))}; }
    void Publish() override;

    double MeasureChannel(int channel, const float* samples, int count);
    double MeasurePair(const float* const* channels, int count) const;
    void Track(Lane& lane, double level, int count);
    void HoldForDisplay(double level, int count);
    double ToShown(double level) const;

    const YLevelKind kind_;
    std::unique_ptr<YTruePeakDetector> true_peak_;
    Fall lane_fall_, display_fall_;
    std::array<Lane, kMaxChannels> channels_;
    Lane all_channels_;
    double value_ = 0;
    int64_t value_age_ = 0;  // samples
};

}  // namespace YMeters
