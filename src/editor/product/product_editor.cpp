#include "editor/product/product_editor.h"

#include "base/streams/files/documentation.h"
#include "editor/analyzer/analyzer_panel.h"
#include "editor/analyzer/areas_window.h"
#include "editor/equalizer/band_panel.h"
#include "editor/panels/builders.h"
#include "editor/panels/settings_presets.h"
#include "editor/product/analysis_panel.h"
#include "editor/product/matching_window.h"
#include "editor/product/swatch.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/scrolling/scroller.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/windows.h"

using Recording = VeltrimAudioEffectPlugin::Recording;

namespace {

constexpr YString kViewerHelp =
    "<name>Spectrum viewer</name> shows spectrum of the input and output signals and various analyses. <value>White or "
    "black line</value> defines the equalizer frequency response. You can use it to edit each eq band or you can use "
    "band editors below. Double-click on a band point to enable or disable it. A faded one is disabled. "
    "Click using the right mouse button on a band point to change its properties. Equalizer follows the units on left "
    "getting from -24dB to 24dB. "
    "<p><value>Green area</value> contains spectrum of the output signal after equalization. <value>Dark green "
    "line</value> describes spectrum of incoming signal before equalization. <value>Blue line</value> displays target "
    "analysis, thus kind of long-term frequency spectrum. <value>Orange line</value> shows source analysis - usually a "
    "requested spectrum. Automatic equalization tries to make the analysis (blue line) similar to source analysis "
    "(orange line).";

constexpr YSize kUsualViewerSize{360, 175};  // 250 high with its buttons and zoomers
constexpr YSize kLeastViewerSize{360, 110};  // fits into 600 pixels beside the list of bands

void ShowInputColor(YControl& panel) {
    const auto swatch = std::make_shared<YBitmap>();
    const auto make_swatch = [&panel, swatch] { *swatch = YMakeSwatch(kInputColor, panel.GetStyle()); };
    make_swatch();
    YWindows::Get().OnStyleChange.AddHandler(panel, make_swatch);
    YContent caption(YTranslate("Analyser"), swatch.get());
    caption.Edit().attachment = swatch;
    panel.SetCaptionContent(caption);
}

}  // namespace

std::unique_ptr<YEffectEditor> YCreateProductEditor(YAudioEffectPlugin& effect, void* containers) {
    return std::make_unique<YProductEditor>(static_cast<VeltrimAudioEffectPlugin&>(effect),
                                            *static_cast<const YEffectContainers*>(containers));
}

YProductEditor::YProductEditor(VeltrimAudioEffectPlugin& effect, const YEffectContainers& containers)
    : effect_(effect),
      parent_(&containers.user),
      known_(effect.CopySettings()),
      settings_(known_),
      analyzer_(effect.Analyzer(), settings_.analyzer),
      equalizer_(effect.Equalizer(), containers.user),
      areas_presets_("YAreas", YPresetOwnerOf(settings_.areas)) {
    if (YControl* panel = containers.control_of ? containers.control_of(kAnalyserGroup) : nullptr) {
        ShowInputColor(*panel);
    }
    parent_->Window().flags.accepts_dropped_files = true;

    auto& column = parent_->AddLayout<YLayoutVertical>();
    AddCurves();
    AddViewer(column);
    analysis_panel_ = &column.Add(parent_->Add<YAnalysisPanel>(effect, settings_));
    AddBandsPanel(column);
    for (YControl* panel : column.Controls()) panel->OnExpand.AddHandler<&YProductEditor::GrowForViewer>(*this);

    analyzer_.OnChanged.AddHandler<&YProductEditor::Sync>(*this);
    analysis_panel_->OnSync.AddHandler<&YProductEditor::Sync>(*this);
    analysis_panel_->OnShowSettings.AddHandler(*this, [this] { ShowDialog<YMatchingWindow>(settings_); });
    equalizer_.is_outdated = [this] { return effect_.Loads() != known_.loads; };
    reloaded_.AddForwardTo(analyzer_.OnReloaded);
    reloaded_.AddHandler(*this, [this] { drawing_graph_.SetEnvelope(&settings_.drawn_source); });
    effect.SetViewerAttached(true);
    ShowSettings();
    Update();
}

YProductEditor::~YProductEditor() {
    StopEvents();
    if (bands_panel_) bands_panel_->SetCollapsed(true);  // as the next editor begins, which needs less height
    if (parent_) parent_->DeleteAllChildren();
    effect_.SetViewerAttached(false);
}

// --- building ---

// The analyses are each normalised by themselves, as the matching compares them.
void YProductEditor::AddCurves() {
    const auto add = [this](YColor color, bool is_analysis, YSpectrumGraph::Source source) {
        YSpectrumGraph& graph = analyzer_.AddGraph(std::move(source));
        graph.shares_maximum = !is_analysis;
        graph.stands_out = true;
        graph.SetStyle({.Fill = !is_analysis, .OverrideColor = true, .Color = color});
        return &graph;
    };
    collected_ = add(kTargetColor, true, [this](YSpectrum& spectrum) { effect_.GetCollected(spectrum); });
    target_ = add(kTargetColor, true, [this](YSpectrum& spectrum) { spectrum = known_.target.spectrum; });
    source_ = add(kSourceColor, true, [this](YSpectrum& spectrum) { spectrum = known_.source.spectrum; });
    output_ = add(kOutputColor, false, analyzer_.SourceOf(effect_.OutputAnalysis(), ProcessorKind::Average));
}

void YProductEditor::AddViewer(YLayout& column) {
    YGraphEditor& viewer = column.Add(analyzer_.CreateGraphEditor(*parent_, YAnalyzerView::Axes::Owners));
    viewer_ = &viewer;
    equalizer_graphs_.emplace(viewer, equalizer_);
    drawing_graph_.color = kSourceColor;
    drawing_graph_.color.SetBrightness(255);
    drawing_graph_.opacity = 0.75f;  // the target shows through
    viewer.AddGraphFirst(drawing_graph_);
    areas_graph_.top_layer = true;
    viewer.AddGraph(areas_graph_);
    viewer.minimal_client_size = kLeastViewerSize;
    viewer.SetHelp(YTranslate(kViewerHelp));
    viewer.SetCaptionType(YCaptionType::None);

    viewer.AddLayout<YLayoutTop>();
    YButton& areas = YAddStripButton(viewer, "Areas", YLineOfText(YTranslate("Areas")), YLoadDocumentation("E_Areas"));
    areas.OnButtonClick.AddHandler(*this, [this, &areas] { YRunCommand(areas, [&] { EditAreas(areas); }); });
    YButton& auto_listen = YAddStripButton(viewer, "AutoListen", YLineOfText(YTranslate("Auto-listen")),
                                           YLoadDocumentation("E_AutoListen"));
    auto_listen.switchable = true;
    auto_listen.SetSwitchedVariable(&equalizer_.Listening().AutoListenEnabled);
    auto_listen.OnButtonClick.AddHandler<&YEqualizerView::Sync>(equalizer_);
    YAddAnalyzerPanel(viewer, analyzer_);
}

void YProductEditor::AddBandsPanel(YLayout& column) {
    YScroller& panel = column.Add(parent_->Add<YScroller>("eq", YScroller::kVerticalBar, YControlType::Panel));
    bands_panel_ = &panel;
    panel.minimal_client_size.width = 400;
    panel.flags.collapsable = true;
    panel.SetCaption(YTranslate("Bands"), YCaptionType::Small);
    panel.SetHelp(YTranslate(
        "<name>Bands panel</name> contains all equalizer bands. You can manipulate them here or use the graph."));
    YCreateBandPanel(panel.GetContainer(), equalizer_);

    YAddCaptionButton(
        panel, "copy", YStdIcon::ClipboardCopy,
        YTranslate(
            "<name><img icon=clipboardcopy> button</name> copies the equalizer settings into the system clipboard."),
        [this] { equalizer_.CopyBands(); });
    YAddCaptionButton(
        panel, "paste", YStdIcon::ClipboardPaste,
        YTranslate(
            "<name><img icon=clipboardpaste> button</name> pastes the equalizer settings from the system clipboard."),
        [this] { equalizer_.PasteBands(); });
    YAddCaptionButton(panel, "reset", YLineOfText(YTranslate("Reset")),
                      YTranslate("<name>Reset button</name> restores the original equalizer settings."),
                      [this] { effect_.ResetBands(); });
    YAddCaptionButton(panel, "Invert", YLineOfText(YTranslate("Invert")),
                      YTranslate("<name>Invert button</name> inverts gains of all bands."),
                      [this] { effect_.InvertBands(); });
    panel.SetCollapsed(true);
}

// When a panel is expanded, the window grows until the curves have their usual height. Where it can't, they give way.
void YProductEditor::GrowForViewer() {
    if (!viewer_) return;
    YControl& window = viewer_->Window();
    viewer_->minimal_client_size = kUsualViewerSize;
    window.MarkMinimalSizesComputed(false);
    window.Actualise();
    viewer_->minimal_client_size = kLeastViewerSize;
}

// --- dialogs; afterwards this editor may be gone. The tick hands over what they change. ---

void YProductEditor::EditAreas(YControl& button) {
    const YWeak alive(&button);
    const bool edit = areas_menu_.ShowPresetsMenu(true);
    if (edit && alive) ShowDialog<YAreasWindow>(settings_.areas, areas_presets_);
}

template <typename Dialog, typename... Arguments>
void YProductEditor::ShowDialog(Arguments&... arguments) {
    auto made = std::make_unique<Dialog>(parent_, arguments...);
    const YWeak dialog(made.get());
    dialog_ = std::move(made);
    reloaded_.AddHandler<&Dialog::Refresh>(*dialog);
    dialog->ShowModal();
    if (dialog) dialog_.reset();
}

// --- keeping in step ---

void YProductEditor::Update() {
    effect_.ApplyPendingUpdate();  // the curve follows Dry/wet and Mode also while the host plays nothing
    Sync();
    analyzer_.Update();
}

void YProductEditor::Sync() {
    if (settings_ != known_) effect_.ChangeSettings(known_, settings_);
    const int64_t loads = known_.loads;
    if (effect_.Refresh(known_)) {
        settings_ = known_;
        ShowSettings();
    }
    if (known_.loads == loads) {
        equalizer_.Sync();
    } else {
        equalizer_.Reload();
        reloaded_.Raise({});
    }
    ShowState();
}

void YProductEditor::ShowSettings() {
    analyzer_.ShowSettings(effect_.AnalysisRate());
    if (!viewer_) return;
    for (YControl* button : viewer_->Children()) button->Invalidate();
}

void YProductEditor::ShowState() {
    if (!analysis_panel_) return;
    const std::optional<Recording> collecting = effect_.Collecting();
    const bool drawing = analysis_panel_->IsDrawing();
    analysis_panel_->ShowState(known_.target.defined, known_.source.defined);

    const auto show = [](YGraph* graph, bool visible) {
        if (std::exchange(graph->visible, visible) != visible) graph->RequestPaint();
    };
    equalizer_graphs_->SetVisible(!collecting && !drawing);
    if (const double floor = settings_.drawn_source.MinY; std::exchange(drawing_graph_.fill_base, floor) != floor) {
        drawing_graph_.SetEnvelope(&settings_.drawn_source);
    }
    show(&drawing_graph_, drawing);
    // A grid of its own comes and goes with it.
    if (std::exchange(drawing_graph_.enabled, drawing) != drawing) drawing_graph_.UpdateAxisRenderers();
    show(output_, !collecting && !drawing);
    show(target_, !collecting && known_.target.defined);
    show(source_, !collecting && !drawing && known_.source.defined);
    show(collected_, collecting.has_value());
    collected_->color = collecting == Recording::Source ? kSourceColor : kTargetColor;
}
