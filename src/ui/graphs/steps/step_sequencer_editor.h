#pragma once

#include "base/values/binding.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/graphs/axis/axis_renderers.h"
#include "ui/graphs/steps/bar_graph.h"
#include "ui/graphs/steps/plain_steps.h"
#include "ui/gui/control/control.h"

// A window in which 2 to 32 steps are drawn, with their presets. It edits its owner's count and values in place, and
// Cancel puts them back. OnNotify follows every change.
class YStepSequencerEditor : public YWindow {
public:
    using Values = std::span<float, YPlainSteps::kMaxSteps>;

    YStepSequencerEditor(const YString& id, const YString& caption, int32_t& count, Values values, YEditorMode kind);

    void SetRange(YGraphRange range, double base);  // at first -1 to 1, from 0. A wider one is of decibels.

    virtual bool SavePreset(YXMLItem& item);
    virtual bool LoadPreset(YXMLItem& item);

protected:
    static constexpr int32_t kMaxLevels = 100;

    // For a window with more controls, which adds its layouts, the count's control among them, and calls ActualiseAxes.
    YStepSequencerEditor(const YString& id, const YString& caption, int32_t& count, Values values,
                         YValueBinding<int32_t> quantization);
    void AddCountControl(YEditorMode kind);  // to the last layout

    virtual bool IsBaseLowest() const { return false; }
    virtual void OnCancel();
    void ActualiseAxes();
    void OnStepsChanged();  // that, and the notification

    int32_t& count_;
    YValueBinding<int32_t> quantization_;  // levels; 1 is off
    YBarGraph bars_;
    YGraphEditor& graph_editor_;

private:
    YPlainSteps saved_;
    double base_ = 0;
    YAxisRendererList step_marks_;
    YAxisRendererPercents value_marks_{-100, 100, 20};
    YControl* count_control_ = nullptr;
    YPresetControls presets_;
};
