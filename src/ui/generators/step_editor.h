#pragma once

#include "base/dsp/generator/step_sequence.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphs/steps/step_sequencer_editor.h"

class YSignalGeneratorEditor;

// The steps of a signal generator, which have shapes as well as values. While a shape is chosen, every step that is
// painted takes it. Cancel puts back the count, the values and the shapes.
class YSignalGeneratorStepSequencerEditor final : public YStepSequencerEditor {
public:
    explicit YSignalGeneratorStepSequencerEditor(YSignalGeneratorEditor& owner);

    bool SavePreset(YXMLItem& item) override;
    bool LoadPreset(YXMLItem& item) override;

private:
    // What the steps sound like, over their bars.
    struct Curve final : YGraph {
        void Paint(YGraphEditor& editor, YDrawer& drawer) override;

        YPeriod period = {};
        std::vector<YPointF> points;  // kept for their memory
    };
    static constexpr int32_t kNoType = -1;

    void AddTypeButtons();
    void AddValueControls();
    void AddRandomButtons();

    bool IsBaseLowest() const override { return steps_.StepBaseLowest; }
    void OnCancel() override;
    void OnStepTouched(int step);
    void OnRandomValues();
    void OnRandomShapes();
    void StoreTypes(const YStoreContext& context);
    void ShowCopy();

    YSignalGeneratorEditor& owner_;
    YStepSequence& steps_;
    const decltype(YStepSequence::StepTypes) saved_types_;
    int32_t selected_type_ = kNoType;
    std::array<YBitmap, kYStepShapeCount> type_icons_;
    Curve curve_;
};
