#pragma once

#include <optional>

#include "editor/equalizer/band_fields.h"
#include "ui/gui/control/control.h"

class YButton;

// Every setting of one band. It follows the view, and goes before it.
class YBandSettingsWindow final : public YWindow {
public:
    YBandSettingsWindow(YControl* owner, YEqualizerView& view, int32_t index);

private:
    void AddClipboardButtons();
    void AddTypeColumn();
    void AddGeneralPanel();
    void AddHarmonicsPanel();
    YControl& AddPanel(const YString& id, const YString& caption, const YString& help);
    void AddField(YControl& panel, YBandField field, const YString& id, const YString& label);
    void AddBelowFields(YControl& panel, const YString& label, YControl& control);
    void Refresh();
    void LabelTypeButtons();

    YEqualizerView& view_;
    const int32_t index_;
    BandPoint& band_;

    std::vector<YButton*> type_buttons_;
    std::vector<std::pair<YControl*, YBandField>> fields_;
    std::vector<YString> order_labels_;
    YControl* order_ = nullptr;
    YControl* harmonics_ = nullptr;

    // What the buttons show; they are laid out anew only when it changes.
    struct Shown {
        int32_t type, order;
        bool linear;
        bool operator==(const Shown&) const = default;
    };
    std::optional<Shown> shown_;
};
