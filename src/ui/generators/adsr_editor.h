#pragma once

#include "base/dsp/envelopes/adsr.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/graphs/envelope/envelope_graph.h"
#include "ui/gui/control/control.h"

// Edits an ADSR envelope, which may be playing: by the numbers of its stages, or by drawing attack and release. It
// shows a copy. OnNotify is raised once the ADSR has an edit. GUI thread.
class YADSREditor : public YControl {
public:
    // The ADSR outlives the editor; without one it edits its own. Where knobs are wanted it shows value buttons.
    YADSREditor(YControl* parent, const YString& id, YADSR* adsr, YEditorMode kind);

    void Refresh();  // after the ADSR was changed from elsewhere; it ends no drag

private:
    enum class Part : int32_t { Preview, Attack, Release };
    struct TimedGraph final : YEnvelopeGraph {
        using YEnvelopeGraph::YEnvelopeGraph;
        void LabelWithTimes(double seconds);  // the time at x = 1

        YAxisRendererList marks;
    };

    void AddCaptionButtons();
    void FillNormalFace(YEditorMode kind);
    void FillCustomFace(YEditorMode kind);
    YGraphEditor& AddGraphEditor(YControl& face, const YString& id, YEnvelopeGraph& graph);

    void Apply();
    void HandOver();
    void ShowCopy(bool replaced);
    void ShowResult(TimedGraph& graph);
    void ShowStage(YEnvelope& stage, double seconds, bool replaced);

    const std::unique_ptr<YADSR> own_adsr_;
    YADSR& adsr_;
    YADSR shown_;
    YADSR agreed_;  // a copy of `shown_` from the last refresh: where the two differ, the user has made a change

    YEnvelope result_;  // the whole curve, x from 0 to 1
    YAxisRendererPercents level_marks_{0, 100, 25};
    TimedGraph normal_graph_{&result_}, custom_graph_{&result_};
    Part part_ = Part::Preview;
    YLayout& faces_;
    YControl& normal_face_;
    YControl& custom_face_;
    YPresetControls presets_;
};
