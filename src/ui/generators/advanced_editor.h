#pragma once

#include "ui/dialogs/presets/preset_controls.h"
#include "ui/gui/control/control.h"

class YEnvelope;
class YSignalGeneratorEditor;
struct YSignalGeneratorSettings;

// "Advanced settings" of a signal generator: a sample as a layer, and all that is done to the blended period. It has
// presets of its own. OnNotify follows every edit.
class YSignalGeneratorEditorAdvanced final : public YWindow {
public:
    explicit YSignalGeneratorEditorAdvanced(YSignalGeneratorEditor& owner);

    bool LoadPreset(YXMLItem& item);

private:
    YControl& AddCustomSamplePanel(YControl& parent);
    void AddShapePanel(YControl& parent);
    void AddHarmonicsPanel(YControl& parent);
    void AddTransformationsPanel();
    void AddCurve(YControl& panel, const YString& id, const YString& caption, YEnvelope& curve, bool& enabled,
                  const YString& help);
    YControl& Connect(YControl& control);

    void OnLoadCustomSample();
    void ShowCopy();

    YSignalGeneratorEditor& owner_;
    YSignalGeneratorSettings& settings_;
    YControl* custom_sample_panel_ = nullptr;
    YEvent<YOnNotifyParams> replaced_;  // the curves and their switches, by a preset or from elsewhere
    YPresetControls presets_;
};
