#pragma once

#include <memory>

#include "base/core/events/event.h"
#include "base/dsp/meters/meter_tap.h"
#include "ui/graphs/meters/panel_options.h"
#include "ui/graphs/meters/time_graph.h"

class YMenu;

namespace YMeters {

class YMeter;

// All have bars and a time graph, but that the true peak has no graph, and level detector and waveform have no bars.
enum class YViewType {
    Peak,
    MidPeak,
    SidePeak,
    TruePeak,
    Gain,
    LevelDetector,
    Saturation,
    GainReduction,
    Waveform,
    Stereo,
    Loudness,
    LoudnessRange,
};

struct YViewSetup {
    YViewType type = YViewType::Peak;
    YString name{};       // over the bars
    YString long_name{};  // of the time graph; empty: the same
    YTimeGraphSettings graph{};
    std::optional<uint8_t> drawing_mode{};  // of YDrawingMode; none: as the type has it
    int sort_key = 0;
    YString groups{}, section{};
    YDecibelScale gain_range = {-48, 48};  // of the type Gain, whose bars grow from 0 dB
};

// One measurement and what shows it: a source, its bars, its time graph and the menu of its settings. Panel::AddView
// makes it. Mid and side are two views.
class YView : public YEventTarget {
public:
    YView(YTap& tap, const YViewSetup& setup, YControl& meters_page, const YPanelOptions& options);
    ~YView() override;

    YEvent<YOnNotifyParams> OnSourceChanged;  // raised: by the menu

    YTap& Tap() const { return tap_; }
    YSource& Source() const { return *source_; }
    YMeter* Meter() const { return meter_; }
    YTimeGraph* TimeGraph() const { return graph_.get(); }
    // Mid, side and width are measured between left and right of the final output, also when an effect gets only one of
    // its channels.
    bool NeedsPair() const {
        return type_ == YViewType::MidPeak || type_ == YViewType::SidePeak || type_ == YViewType::Stereo;
    }

    void SetEnabled(bool enabled);  // of bars and graph; then Panel::ApplySettings
    YString GetHelpText() const;    // of the two loudness types

private:
    void ShowMenu();

    YTap& tap_;
    const YViewType type_;
    const std::unique_ptr<YSource> source_;
    YWeak<YMeter> meter_;
    std::unique_ptr<YTimeGraph> graph_;
    std::unique_ptr<YMenu> menu_;
};

}  // namespace YMeters
