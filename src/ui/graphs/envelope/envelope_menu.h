#pragma once

#include "ui/controls/values/window_menu.h"
#include "ui/graphs/envelope/envelope_graph.h"

class YButton;
class YCheckBox;

// What a right click on an envelope graph offers: the envelope's switches, commands, and the properties of some of its
// points. Every choice acts at once. It lives for one click.
class YEnvelopeGraphMenu : public YWindowMenu {
public:
    YEnvelopeGraphMenu(YGraphEditor& editor, YEnvelopeGraph& graph, YPoint pixel, YEnvelopeGraph::Indices points,
                       bool with_insert);

    void ExecuteMenu();  // modally, at the pointer

private:
    using Point = YEnvelope::Point;
    struct Texts {
        YString id, title, description;
        YString help{};  // what follows the title; without it, that of the panel
    };

    static void Explain(YControl& control, const Texts& texts);
    YCheckBox& AddSwitch(YControl& parent, const Texts& texts, bool on, std::function<void(bool)> set);
    YButton& AddCommand(YControl& parent, const Texts& texts, YStdIcon icon, std::function<void()> command = {});
    void AddFlagSwitch(YControl& parent, const Texts& texts, uint8_t flag, bool on);
    void AddSnapSwitch(const Texts& texts, int32_t YEnvelope::*snap, const YString& button_id, YStdIcon icon,
                       int32_t YEnvelope::*units);
    YControl& AddPanel(const YString& name, const YString& help);
    void AddSwitches(const YGraphEditor& editor);
    void AddCommands(bool with_insert);
    void AddCurvaturePanel();
    void AddSmoothingPanel();

    YEnvelope& Envelope() const { return graph_->GetEnvelope(); }
    void Edit(const std::function<void()>& work);
    void EditPoints(const std::function<void(Point&)>& change);
    void ChooseGridUnits(int32_t YEnvelope::*units);
    void Distribute();
    void Randomize();
    void ClearPoints();
    void RunStepSequencer();

    YWeak<YEnvelopeGraph> graph_;
    const YPoint pixel_;
    YEnvelopeGraph::Indices points_;
};
