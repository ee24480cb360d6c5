#pragma once

#include <memory>
#include <vector>

#include "base/core/events/event.h"
#include "base/core/weak.h"
#include "ui/graphs/axis/axis_renderers.h"
#include "ui/graphs/meters/meter_view.h"

class YButton;
class YLayoutSwitch;
class YMetersTimeGraphSettings;

namespace YMeters {

// A plug-in's meters in a control of its editor: a strip of buttons, and beside it either the bars or the time graphs.
// It lives as long as the editor; the taps and the lock outlive it. GUI thread.
//
//     YMeters::Panel panel(container, plugin.ProcessingLock());
//     panel.settings.left_axis = YAxisRendererLevelGeneralizedType::Minus80dB;
//     panel.AddAxisPeak();
//     panel.AddView(input_tap, {.type = YViewType::Peak, .name = "In", .long_name = "Input"});
//     panel.FinishGUI();
//     panel.StoreSettings(YStoreContext::Loading(stored));  // and the other way on OnSettingsChanged
//     ...
//     panel.SetFormat(2, 48000, 512);  // each tick
//     panel.UpdateDisplay();
//
// Ticks and paints take no lock. The processing lock is held for a moment when sources are connected, reset or aligned.
class Panel : public YEventTarget {
public:
    Panel(YControl& host, YSynchronizer& processing_lock, const YPanelOptions& options = {});
    ~Panel() override;  // empties the host

    YPanelSettings settings;  // call ApplySettings after a change
    bool visible = true;      // off while the owner has folded the host away: nothing is measured but for the pop-up
    bool freeze = false;
    YEvent<YOnNotifyParams> OnSettingsChanged;  // posted: the user has changed what StoreSettings writes

    // Axes and bars stand in the order of these calls.
    YView& AddView(YTap& tap, const YViewSetup& setup);
    YControl& AddAxisdB(double minimum, double maximum, int step);  // a step below 1: a quarter of the range
    YControl& AddAxisPeak() { return AddAxisdB(-80, 0, 10); }
    YControl& AddAxisGainReduction() { return AddAxisdB(-40, 0, 10); }
    YControl& AddAxisLoudness() { return AddAxisdB(-36, 18, 6); }
    YControl& AddAxisStereo();
    void FinishGUI();

    void SetFormat(int channel_count, double sample_rate, int block_length);  // nothing while they are the same
    void UpdateDisplay();
    void Reset() { ResetSources(nullptr); }
    void StoreSettings(const YStoreContext& context);  // loaded ones are applied
    void ApplySettings();

    void MoveTo(YControl& host);  // an empty one
    void TogglePopup();
    void ClosePopup();  // if it is open
    void OpenTimeGraphSettings();

    std::span<YTimeGraph* const> TimeGraphs() const { return time_graphs_; }  // from the front to the back
    void OnUserChange();  // applies the settings and tells the owner

private:
    struct Format {
        int channel_count = 0;
        double sample_rate = 48000;
        int block_length = 0;

        bool operator==(const Format&) const = default;
    };

    void CreateButtons();
    YButton& AddButton(YControl& strip, const YString& id, YStdIcon icon, const YString& help,
                       std::function<void()> on_click);
    void CreatePages();
    YControl& AddAxis(const YString& id, std::unique_ptr<YAxisRenderer> marks);
    void OpenPopup();
    void ShowPage();
    void Remeasure();
    void ApplyAxes();

    bool IsRunning() const;
    void PrepareSources();
    void ConnectSources(bool connect);
    void ResetSources(const YView* only);
    void PublishLiveness();
    void AlignHistories(bool restart);
    void UpdateMeters();
    void UpdateTimeGraphs(bool changed);

    YSynchronizer& lock_;
    const YPanelOptions options_;
    Format format_;
    std::optional<YPanelSettings> applied_;  // none before FinishGUI
    bool running_ = false;                   // as the taps know it
    int columns_ = 1024;                     // of the histories; a guess until the time graphs have been laid out

    std::vector<std::unique_ptr<YView>> views_;
    std::vector<YTimeGraph*> time_graphs_;
    YPositionMarker marker_;
    YAxisRendererLevelGeneralized left_axis_, right_axis_;

    YWeak<YControl> host_, meters_page_, disabled_page_;
    YWeak<YGraphEditor> graph_editor_;
    YLayoutSwitch* pages_ = nullptr;  // lives as long as the pages
    YWeak<YButton> mode_button_, settings_button_, freeze_button_;
    std::unique_ptr<YMetersTimeGraphSettings> settings_window_;
    std::unique_ptr<YControl> popup_;
    YWeak<YControl> popup_client_;  // while the pop-up is open
};

}  // namespace YMeters
