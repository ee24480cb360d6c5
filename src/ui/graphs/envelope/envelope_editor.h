#pragma once

#include "ui/dialogs/presets/preset_controls.h"
#include "ui/graphs/envelope/envelope_graph.h"
#include "ui/gui/control/control.h"

inline constexpr YString kYEnvelopePresets = "yenvelope";

// The presets that all envelopes share. They are listed by their pictures, and cut to the limits of the graph's envelope.
class YEnvelopeGraphPresets : public YPresetControls {
public:
    YEnvelopeGraphPresets(YControl& editor, YEnvelopeGraph& graph, const YString& name = kYEnvelopePresets);
};

// An envelope graph over axes in percents, with its presets: what the control and the window below have in common.
// The envelope stays its owner's and outlives the editor. OnNotify follows every change.
class YEnvelopeEditorBase : public YControl {
public:
    YEnvelopeGraph& Graph() { return graph_; }
    YGraphEditor& GraphEditor() const { return graph_editor_; }

protected:
    YEnvelopeEditorBase(YControl* parent, const YString& id, YEnvelope* envelope, int graph_size,
                        const YString& presets_name = kYEnvelopePresets);

    void FitAxes();

    YAxisRendererPercents x_marks_{0, 100, 20}, y_marks_{0, 100, 20};
    YEnvelopeGraph graph_;
    YGraphEditor& graph_editor_;
    YEnvelopeGraphPresets presets_;
};

// For a panel. Its preset buttons show once it has a caption.
class YEnvelopeEditorControl : public YEnvelopeEditorBase {
public:
    YEnvelopeEditorControl(YControl* parent, const YString& id, YEnvelope* envelope, int graph_size);

    void SetEnvelope(YEnvelope* envelope);  // as the graph's; without one the control is disabled
};

// A window, modal or not. Cancel puts back the envelope that it was made with, and so do Escape and its close button.
class YEnvelopeEditor : public YEnvelopeEditorBase {
public:
    YEnvelopeEditor(const YString& id, const YString& caption, YEnvelope& envelope,
                    const YString& presets_name = kYEnvelopePresets);

private:
    bool OnCloseRequest() override;
    void OnCancel();

    const YEnvelope backup_;
};
