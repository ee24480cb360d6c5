#pragma once

#include "audio/modulation/lfo/lfo_options.h"
#include "audio/modulation/lfo/lfo_values.h"
#include "editor/modulation/window_holder.h"
#include "editor/panels/model_controls.h"
#include "ui/controls/containers/container_with_tab_set.h"

class YDetectorWindow;
class YLFO;

// A page for each mode of a modulator. The selected tab is its mode.
class YModePages final : public YContainerWithTabSet {
public:
    // The control of one of the modulator's values, whose description gives it its range, default, scale and text.
    struct Row {
        YLFOValue value;
        YControlText text;
    };

    YModePages(YControl* parent, YLFO& lfo);
    ~YModePages() override;

    // For the switches in its window's captions.
    YModelVariable* Option(bool YLFOOptions::*field);
    YModelControls& Controls() { return controls_; }

    void PrepareForDocumentation() override;  // from then on the tabs only turn the pages

private:
    template <typename Field>
    YModelVariable* Variable(Field field);  // of the options
    template <typename Field, size_t N>
    YValueHandle Choice(Field field, const YEnumNameIndex<N>& names);
    YControl& AddModePage(const YControlText& text);
    YControl& AddRow(YControl& parent, const Row& row);
    void AddRows(YControl& parent, std::span<const Row> rows);
    void AddLeadingRow(YControl& page, const Row& row);
    void AddSideChainCheckBox(YControl& page);
    void FillProjectionPanel(YPanel& panel, bool YLFOOptions::*project, YLFOValue phase, YLFOValue interval);
    void Refresh();

    void AddNormalPage();
    void AddShape(YControl& page);
    void AddRate(YControl& page);
    void AddFollowerPage();
    void AddFollowerAdvanced(YControl& panel);
    void AddEnvelopePage();
    void AddRandomPage();
    void AddPitchPage();

    YLFO& lfo_;
    YLFOOptions options_;
    YModelControls controls_;
    YTabSet* rate_tabs_ = nullptr;
    std::vector<YControl*> gate_controls_;  // of the envelope, while the sound triggers it
    YWindowHolder<YDetectorWindow> detector_window_;
};
