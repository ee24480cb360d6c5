/*
 * Edits the follower and side-chain settings of one modulator through local copies. Check boxes
 * and switchers go through variables of the shared controls, while the two shape graphs draw on
 * envelopes of their own and write back by themselves. Updates from the modulator and edits in the
 * window both end in Refresh, which reloads the copies, the equalizer's view and the controls. The
 * constructor builds all controls before its first Refresh, because that uses the shape editors
 * without checking them.
 */
#include "editor/modulation/lfo/detector_window.h"

#include "base/streams/files/documentation.h"
#include "base/values/choice.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/basic/check_box.h"
#include "ui/graphs/graph_editor.h"

namespace {

// clang-format off
constexpr YString kHelp =
    "<name>Advanced settings</name> contains more esoteric and advanced settings of the level detector. These include "
    "various kinds of detector signal preprocessing, attack & release responses and custom shapes, etc.";

constexpr YControlText
    kLevel = {"RMS", "Signal level detector",
              "<name>Signal level detector panel</name> defines how the level of the input is measured."},
    kTrueRMS = {"TrueRMS", "True RMS", "D_TrueRMS"},
    kTrueHold = {"TrueHold", "True hold", "D_TrueHold"},
    kPrefiltering = {"DynamicsPsychoAcousticPrefiltering", "Psycho-acoustic prefiltering", "D_PsychoAcousticPrefiltering"},
    kSmoothing = {"ThreePhaseFiltering", "Spectral smoothing", "D_SpectralSmoothing"},
    kEnvelope = {"EnvelopeDetector", "Envelope detector",
                 "<name>Envelope detector panel</name> defines how the follower moves towards that level."},
    kAttackMode = {"AttackMode", "Attack shape", "D_AttackShape"},
    kReleaseMode = {"ReleaseMode", "Release shape", "D_ReleaseShape"},
    kAttackShape = {"AttackShape", "Custom attack shape", "D_AttackShape"},
    kReleaseShape = {"ReleaseShape", "Custom release shape", "D_ReleaseShape"},
    kEqualizer = {"SideChainEq", "Side-chain equalizer",
                  "<name>Side-chain equalizer panel</name> filters what the follower listens to. The sound itself "
                  "isn't changed."};
// clang-format on

auto LawChoice(YModelVariable* law) {
    // The default is the same for attack and release.
    return std::make_unique<YValueEnum>(law, kYFollowerLawNames, static_cast<int32_t>(YFollowerLaw::Fast));
}

}  // namespace

YDetectorWindow::YDetectorWindow(YControl& owner, YLFO& lfo)
    : YModelWindow(owner, "AdvancedDetectorSettings", YTranslate("Advanced settings"), kHelp),
      lfo_(lfo),
      follower_(lfo.GetFollowerSettings()),
      side_chain_(lfo.GetSideChainSettings()),
      equalizer_(lfo.SideChainEqualizer(), *this),
      areas_(lfo.SideChainEqualizer().areas) {
    // The column on the left takes the two detector panels, and the equalizer stands beside it in
    // the same row.
    const YOkCancelButtonBar bar(*this, false);
    auto& row = AddLayout<YLayoutHorizontal>();
    YContainer& column = row.Add(Add<YContainer>("left"));
    AddLevelDetector(column);
    AddEnvelopeDetector(column);
    AddEqualizer(row.Add(YMakePanel(*this, kEqualizer)));

    lfo.OnEditorUpdate.AddHandler<&YDetectorWindow::Refresh>(*this);
    controls_.OnEdit.AddHandler<&YDetectorWindow::Refresh>(*this);
    // Edits of the shapes don't pass through these controls, so AddShape reports them itself.
    controls_.OnEdit.AddHandler(*this, [&lfo] { lfo.ReportValuesChanged(); });
    Refresh();
}

// C++ destroys the members before the base class, so leaving the children to the base would be too
// late.
YDetectorWindow::~YDetectorWindow() { DeleteAllChildren(); }  // the graph editors go before their graphs

// The variable gets the local copy together with the getter and setter of the whole settings,
// since the modulator takes them as one block and not field by field.
template <typename Field>
YModelVariable* YDetectorWindow::OfFollower(Field field) {
    return controls_.Variable(follower_, lfo_, &YLFO::GetFollowerSettings, &YLFO::SetFollowerSettings, field);
}

YModelVariable* YDetectorWindow::OfSideChain(bool YSideChainSettings::*field) {
    return controls_.Variable(side_chain_, lfo_, &YLFO::GetSideChainSettings, &YLFO::SetSideChainSettings, field);
}

void YDetectorWindow::AddLevelDetector(YControl& column) {
    YPanel& panel = YAddPanel(column, kLevel);
    panel.AddLayout<YLayoutGrid>(2);
    controls_.AddCheckBox(panel, kTrueRMS, OfFollower(&YFollowerSettings::TrueRMS));
    controls_.AddCheckBox(panel, kTrueHold, OfFollower(&YFollowerSettings::TrueHold));
    controls_.AddCheckBox(panel, kPrefiltering, OfSideChain(&YSideChainSettings::DynamicsPsychoAcousticPrefiltering));
    controls_.AddCheckBox(panel, kSmoothing, OfSideChain(&YSideChainSettings::ThreePhaseFiltering));
}

void YDetectorWindow::AddEnvelopeDetector(YControl& column) {
    YAddGap(column);
    YPanel& panel = YMakePanel(column, kEnvelope);
    // This panel is the column's client control and is therefore not put into a layout, which is
    // why the gap above it is added by hand.
    column.SetClientControl(&panel);
    controls_.AddSwitcher(panel, kAttackMode, LawChoice(OfFollower(attack_.mode)));
    controls_.AddSwitcher(panel, kReleaseMode, LawChoice(OfFollower(release_.mode)));
    panel.AddLayout<YLayoutHorizontal>();
    AddShape(panel, attack_, kAttackShape);
    AddShape(panel, release_, kReleaseShape);
}

// The graph and its handler keep pointers and references into the law, so it has to be a member
// that stays in place, as attack_ and release_ do. The caller must have begun the layout that
// receives the editor.
void YDetectorWindow::AddShape(YControl& panel, Law& law, const YControlText& text) {
    law.drawn = follower_.*law.shape;
    law.graph.SetEnvelope(&law.drawn);
    law.graph.OnChange.AddHandler(*this, [this, &law] {
        // The settings are fetched again before one shape is replaced, so a change made elsewhere
        // in the meantime isn't written back with old values. Storing the result in follower_ also
        // lets the next Refresh find equal points and leave the graph alone.
        follower_ = lfo_.GetFollowerSettings();
        follower_.*law.shape = law.drawn;
        lfo_.SetFollowerSettings(follower_);
        lfo_.ReportValuesChanged();
    });
    law.editor = &panel.LastLayout()->Add(panel.Add<YGraphEditor>(text.id));
    law.editor->SetCaption(YTranslate(text.label), YCaptionType::Small);
    law.editor->SetHelp(text.Help());
    law.editor->minimal_client_size = {200, 200};
    law.editor->show_zoomer_x = law.editor->show_zoomer_y = false;
    law.editor->x_axis.renderer = law.editor->y_axis.renderer = &marks_;
    law.editor->AddGraph(law.graph);
}

void YDetectorWindow::AddEqualizer(YControl& panel) {
    YGraphEditor& editor = panel.Add<YGraphEditor>("EqEditor");
    panel.SetClientControl(&editor);
    editor.SetControlType(YControlType::NoBackground);
    editor.minimal_client_size = {300, 300};
    editor.SetHelp(YLoadDocumentation("E_EqGraph"));
    // The graphs need the finished editor, so they are created here and not with the other
    // members.
    equalizer_graphs_.emplace(editor, equalizer_);
    areas_graph_.top_layer = true;
    editor.AddGraph(areas_graph_);
    controls_.AddEnableSwitch(panel, OfSideChain(&YSideChainSettings::SideChainEqEnabled), &panel,
                              "<name><img icon=enable> button</name> enables or disables the side-chain equalizer. It "
                              "is disabled by default to lower CPU consumption.");
}

// A shape is taken over only when something else than its graph has changed it.
void YDetectorWindow::Refresh() {
    // The old copy is kept for comparing the shapes below. After a drag, the graph's handler has
    // already put the new points into follower_, so both copies agree. After a preset was loaded
    // they can differ, and then the drawn envelope is replaced.
    const YFollowerSettings before = std::exchange(follower_, lfo_.GetFollowerSettings());
    side_chain_ = lfo_.GetSideChainSettings();
    for (Law* law : {&attack_, &release_}) {
        const YFollowerLaw mode = follower_.*law->mode;
        // With the other laws the drawn shape can still be seen but not edited.
        law->editor->SetEnabled(mode == YFollowerLaw::Custom || mode == YFollowerLaw::CustomLogarithmic);
        // Handing the graph its envelope anew at each update would disturb a drag that is under
        // way.
        if ((follower_.*law->shape).points == (before.*law->shape).points) continue;
        law->drawn = follower_.*law->shape;
        law->graph.SetEnvelope(&law->drawn);
    }
    // The graph was made over this member, so the areas are assigned in place.
    areas_ = lfo_.SideChainEqualizer().areas;
    equalizer_.Sync();
    controls_.Refresh();
}
