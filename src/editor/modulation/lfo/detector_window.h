#pragma once

#include "audio/modulation/lfo/lfo.h"
#include "editor/analyzer/areas_graph.h"
#include "editor/equalizer/equalizer_graphs.h"
#include "editor/equalizer/equalizer_view.h"
#include "editor/modulation/model_window.h"
#include "ui/graphs/axis/axis_renderers.h"
#include "ui/graphs/envelope/envelope_graph.h"

// The less common settings of a modulator's level follower: how it measures, the laws of its attack and release, and
// the equalizer in front of it.
class YDetectorWindow final : public YModelWindow {
public:
    YDetectorWindow(YControl& owner, YLFO& lfo);
    ~YDetectorWindow() override;

private:
    // Attack or release
    struct Law {
        YFollowerLaw YFollowerSettings::*mode;
        YEnvelope YFollowerSettings::*shape;
        YEnvelope drawn{};
        YEnvelopeGraph graph{&drawn};
        YGraphEditor* editor = nullptr;
    };

    void AddLevelDetector(YControl& column);
    void AddEnvelopeDetector(YControl& column);
    void AddShape(YControl& panel, Law& law, const YControlText& text);
    void AddEqualizer(YControl& panel);
    template <typename Field>
    YModelVariable* OfFollower(Field field);
    YModelVariable* OfSideChain(bool YSideChainSettings::*field);
    void Refresh();

    YLFO& lfo_;
    YFollowerSettings follower_;
    YSideChainSettings side_chain_;
    Law attack_{&YFollowerSettings::AttackMode, &YFollowerSettings::AttackShape};
    Law release_{&YFollowerSettings::ReleaseMode, &YFollowerSettings::ReleaseShape};

    YAxisRendererPercents marks_{0, 400, 100};  // of both shapes, both ways

    YModelControls controls_;
    YEqualizerView equalizer_;
    YFrequencyAreas areas_;
    YAreasGraph areas_graph_{areas_};
    std::optional<YEqualizerGraphs> equalizer_graphs_;
};
