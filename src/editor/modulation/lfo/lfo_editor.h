#pragma once

#include "base/streams/xml/xml_item.h"
#include "editor/modulation/model_window.h"
#include "ui/dialogs/presets/preset_controls.h"

class YAudioPlugin;
class YLFO;
class YModePages;

// The window of one modulator: its modes on the left, what it drives on the right.
class YLFOEditor final : public YModelWindow {
public:
    YLFOEditor(YControl& owner, YAudioPlugin& plugin, YLFO& lfo, int32_t index);

private:
    void AddCaptionButtons(YModePages& pages);
    std::unique_ptr<YXMLItem> Save() const;
    void Load(YXMLItem& settings);
    void Randomize();
    void Paste();

    YLFO& lfo_;
    YPresetControls presets_;
    std::unique_ptr<YXMLItem> before_randomizing_;
};
