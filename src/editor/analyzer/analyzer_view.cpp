/*
 * Shows an analyzer's spectra as curves in one graph editor, together with a sonogram and a stored
 * spectrum to compare with. The owner passes settings in through ShowSettings, which renews the
 * look, visibility, styles and strip rows; a paste writes to the shared settings and is announced
 * by OnChanged. Update then fetches new data for the visible curves on each tick. Until
 * CreateGraphEditor has run there is no editor, and ShowLevelAxis and Update leave out what needs
 * one.
 */
#include "editor/analyzer/analyzer_view.h"

#include "audio/analyzer/stored_spectrum.h"
#include "base/core/text/value_texts.h"
#include "base/streams/clipboard.h"
#include "editor/analyzer/analyzer_settings_window.h"
#include "ui/graphs/graph_editor.h"

namespace {

uint32_t ClipboardFormat() { return YClipboard::RegisterFormat("YAnalyzerResults"); }

}  // namespace

YAnalyzerView::YAnalyzerView(YSpectralAnalyzer& analyzer, YAnalyzerSettings& settings)
    : analyzer_(analyzer), settings_(settings) {
    // The source reads the settings when it is called, so a pasted comparison needs no new graph.
    AddGraph([this](YSpectrum& spectrum) { spectrum = settings_.comparison; });
    // The order must match GraphOf: the comparison is at 0, then come main and right for each
    // kind. Kind 1, right, is at 1 + 1 * 2 + 1 = 4.
    for (int32_t kind = 0; kind < kProcessorKinds; ++kind) {
        AddGraph(SourceOf(analyzer.MainState(), static_cast<ProcessorKind>(kind)));
        AddGraph(SourceOf(analyzer.RightState(), static_cast<ProcessorKind>(kind)));
    }
}

YSpectrumGraph& YAnalyzerView::AddGraph(YSpectrumGraph::Source source) {
    // Appending to a deque leaves references to its elements valid, so callers may keep the one
    // returned here.
    return graphs_.emplace_back(look_, std::move(source));
}

YSpectrumGraph::Source YAnalyzerView::SourceOf(AnalysisState& state, ProcessorKind kind) {
    return [this, &state, kind](YSpectrum& spectrum) {
        analyzer_.GetSpectrum(state, spectrum, kind, settings_.Deharmonize);
    };
}

YGraphEditor& YAnalyzerView::CreateGraphEditor(YControl& parent, Axes axes) {
    YGraphEditor& editor = parent.Add<YGraphEditor>("Graph");
    editor_ = &editor;
    axes_ = axes;
    editor.SetHelp(YTranslate("<name>Analyzer view</name> contains the different forms of analysis you can display at "
                              "once. This mainly consists of powerful spectrum analyzer and sonogram."));
    editor.minimal_client_size = {250, 250};
    for (YSpectrumGraph& graph : graphs_) {
        editor.AddGraph(graph);
        // Only graphs that exist by now reach the editor, which is why the owner's must be added
        // earlier. The sonogram follows the last processor's curve and precedes the owner's.
        if (&graph == &GraphOf(kProcessorKinds - 1, kChannels - 1)) editor.AddGraph(sonogram_);
    }

    YGraphAxis& levels = axes == Axes::Own ? editor.y_axis : editor.right_axis;
    levels.show_labels = true;
    levels.renderer = &level_marks_;
    levels.SetFormatter(YGraphFormatSignedDecibel);
    if (axes == Axes::Own) {
        editor.x_axis.range = kYAudibleLogRange;
        editor.x_axis.renderer = &frequency_marks_;
        editor.x_axis.SetFormatter(YFormatFrequencyLog);
        // The x axis holds the base-10 logarithm of the frequency, so a point at x = 3 is passed
        // on as 10^3 = 1000 Hz.
        editor.point_formatter = [&editor](YPointF point) {
            return YFormatFrequencyLog(point.x) + "\n" + YFormatCents(std::pow(10, point.x)) + "\n" +
                   editor.GetYValueText(point.y);
        };
    }
    // ShowSettings may have run before there was an editor, so the range is applied here as well.
    ShowLevelAxis();
    return editor;
}

// --- the settings ---

void YAnalyzerView::ShowSettings(double sample_rate) {
    YSpectrumDisplay display(settings_, sample_rate);
    // The sonogram hears of a new look only if the display or the colours differ; a change of
    // curve style alone doesn't reach it.
    if (display != look_.display || settings_.Sonogram.Colors != look_.colors) {
        look_ = {std::move(display), settings_.Sonogram.Colors};
        sonogram_.OnLookChanged();
    }
    UpdateAppearance();
    ShowLevelAxis();
    OnShown.Raise({});
}

void YAnalyzerView::ShowSettingsWindow() {
    // Destroys the old window before the new one is constructed; the assignment alone would have
    // both alive for a moment.
    settings_window_.reset();
    settings_window_ = std::make_unique<YAnalyzerSettingsWindow>(editor_, *this);
    settings_window_->ShowModeless();
}

void YAnalyzerView::UpdateAppearance() {
    const bool two_channels = settings_.AnalyzerChannelMode == YSpectralAnalyzerChannelMode::LeftAndRight;
    for (int32_t kind = 0; kind < kProcessorKinds; ++kind) {
        // This is a copy, so the brightness shift below affects the second channel's curve but not
        // the stored settings.
        auto [enabled, style] = settings_.Processors[kind];
        GraphOf(kind, 0).visible = settings_.Enabled && enabled;
        GraphOf(kind, 0).SetStyle(style);
        style.Color.ShiftBrightnessToContrast(90);
        GraphOf(kind, 1).visible = settings_.Enabled && enabled && two_channels;
        GraphOf(kind, 1).SetStyle(style, YStdColor::Green);
    }
    Comparison().visible = settings_.ComparisonEnable;
    Comparison().SetStyle(settings_.comparison_style);

    int32_t row = 0;
    for (YSpectrumGraph& graph : graphs_) {
        graph.opacity = static_cast<float>(settings_.Alpha);
        // Processors and owner's curves that have a strip are numbered from 0 without gaps, and
        // the comparison takes the row after them.
        if (&graph != &Comparison() && graph.HasStripRow()) graph.SetStripRow(row++);
    }
    Comparison().SetStripRow(row);

    sonogram_.visible = settings_.Sonogram.Enabled;
    // The two opacities multiply: 0.5 for the sonogram and 0.5 overall give 0.25.
    sonogram_.opacity = static_cast<float>(settings_.Sonogram.Alpha * settings_.Alpha);
    if (!sonogram_.visible) sonogram_.Clear();
}

void YAnalyzerView::ShowLevelAxis() {
    if (!editor_) return;
    YGraphAxis& axis = axes_ == Axes::Own ? editor_->y_axis : editor_->right_axis;
    const YGraphRange range{look_.display.FloorDb(), 0};
    // The marks are rebuilt only for a new range, but the editor is invalidated either way, as
    // styles may have changed.
    if (axis.range != range) {
        axis.range = range;
        level_marks_.SetIntegerRange(range.min, range.max, 10, "dB");
    }
    editor_->Invalidate();
}

// --- the spectra ---

void YAnalyzerView::Update() {
    // This takes two passes, because the shared maximum is known only once each visible graph has
    // been fetched. Hidden graphs count as 0.
    float shared_maximum = 0;
    for (YSpectrumGraph& graph : graphs_) {
        const float maximum = graph.visible ? graph.Update() : 0;
        if (graph.shares_maximum) shared_maximum = std::max(shared_maximum, maximum);
    }
    bool moved = false;
    // The |= evaluates its right side even when moved is already true, so no visible graph misses
    // its scaling; a || would skip the rest.
    for (YSpectrumGraph& graph : graphs_) moved |= graph.visible && graph.Scale(shared_maximum);
    analyzer_.TakeSonogramRows([&](const YSpectrum& row) {
        sonogram_.AddRow(row);
        moved = true;
    });
    if (moved && editor_) editor_->RequestPaint();
}

void YAnalyzerView::CopySpectrum(std::optional<ProcessorKind> kind) {
    for (int32_t i = 0; i < kProcessorKinds; ++i) {
        const auto each = static_cast<ProcessorKind>(i);
        // Without a kind, value_or yields the current one and the first visible main curve is
        // taken. A kind that is hidden matches nothing and ends in the exception.
        if (!GraphOf(i, 0).visible || kind.value_or(each) != each) continue;
        YSpectrum spectrum;
        SourceOf(analyzer_.MainState(), each)(spectrum);
        YXMLItem item("YAnalyzerSpectrum");
        YStoreSpectrum(spectrum, YStoreContext::Saving(item));
        return YClipboard::PutXML(ClipboardFormat(), item);
    }
    throw YException(YTranslate("There is nothing to copy while the analysis is off. Please switch it on first."));
}

void YAnalyzerView::PasteComparison() {
    YXMLItem item;
    YClipboard::GetSettings(ClipboardFormat(), item);
    YStoreSpectrum(settings_.comparison, YStoreContext::Loading(item));
    // Reached only if loading didn't throw, so a failed paste neither switches the comparison on
    // nor raises OnChanged.
    settings_.ComparisonEnable = true;
    OnChanged.Raise({});
}
