#pragma once

#include "editor/adapter/editor_options.h"
#include "ui/graphs/meters/meters_panel.h"

class YAudioEffectPluginToAudioPluginAdapter;

// The meters of a plug-in's editor: a panel with the views that the product has chosen, which follows the plug-in's
// format and keeps its settings in the project.
class YAdapterMeters : public YEventTarget {
public:
    YAdapterMeters(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& holder, YMeterOptions options);
    ~YAdapterMeters() override { StopEvents(); }

    void Update();        // each tick
    void LoadSettings();  // the plug-in has loaded others
    void MoveTo(YControl& holder);
    void ClosePopup() { panel_.ClosePopup(); }

private:
    YString AddViews(const YMeterOptions& options);  // answers what the views have to add to the help
    void SaveSettings();

    YAudioEffectPluginToAudioPluginAdapter& plugin_;
    YControl* holder_;
    YMeters::Panel panel_;
    int32_t known_restarts_ = 0;
    int32_t ticks_until_reset_ = 0;  // after a load; 0: none is due
};
