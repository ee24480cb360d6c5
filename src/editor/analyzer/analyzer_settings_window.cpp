#include "editor/analyzer/analyzer_settings_window.h"

#include "base/core/text/value_texts.h"
#include "base/streams/files/documentation.h"
#include "base/values/choice.h"
#include "base/values/unit_values.h"
#include "editor/analyzer/analyzer_settings_help.h"
#include "editor/analyzer/analyzer_view.h"
#include "editor/panels/builders.h"
#include "editor/panels/gradient_editor.h"
#include "editor/panels/settings_presets.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/basic/check_box.h"
#include "ui/controls/containers/container_with_tab_set.h"
#include "ui/controls/values/labelled_controls.h"
#include "ui/controls/values/selector.h"
#include "ui/controls/values/switcher.h"
#include "ui/dialogs/color/color_button.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/layout/layouts.h"

namespace Help = YAnalyzerSettingsHelp;

struct YAnalyzerSettingsWindow::Slider {
    YString id, label;
    double* setting;
    double default_value;
    YString help;
    std::optional<YGraphRange> decibels{};  // else percents
};

namespace {

constexpr YEnumNameIndex kViewTypes("Normal", "1/3 oct", "1 oct");

YControl& AddPanel(YControl& page, const YString& id, const YString& caption, int32_t columns = 0) {
    YPanel& panel = page.AddLayout<YLayoutTop>().Add(page.Add<YPanel>(id, true));
    panel.SetCaption(YTranslate(caption), YCaptionType::Small);
    panel.flags.use_parent_help = true;
    if (columns > 0) panel.AddLayout<YLayoutGrid>(columns);
    return panel;
}

auto Choice(YValueBinding<int32_t> setting, const auto& names, auto default_value, int32_t unknown_index = 0) {
    auto value = std::make_unique<YValueEnum>(setting, names, unknown_index);
    value->default_index = static_cast<int32_t>(default_value);
    return value;
}

}  // namespace

YAnalyzerSettingsWindow::YAnalyzerSettingsWindow(YControl* owner, YAnalyzerView& view)
    : YWindow(owner, "AnalyzerSettings", YTranslate("Analyzer settings")),
      view_(view),
      settings_(view.Settings()),
      pages_(Add<YContainerWithTabSet>("Header")),
      prefilter_graph_(&settings_.Prefiltering),
      presets_(*this, "YSpectralAnalyzer", YPresetOwnerOf(settings_)) {
    flags.save_values = false;
    minimal_client_size.width = 300;
    const YOkCancelButtonBar bar(*this, false);
    presets_.AddPresetButtons();
    SetClientControl(&pages_);

    YControl& main = AddPage("Main", "Main settings", Help::kMainPage);
    AddViewPanel(main);
    AddAnalysisPanel(main);
    AddAnalysisPage();
    AddGraphsPage();
    AddSonogramPage();
    AddPrefilteringPage();

    for (YPresetControls* presets : {&presets_, &*prefilter_presets_}) {
        presets->Manager().OnPresetLoaded.AddHandler(*this, [this] {
            OnReplaced();
            HandOver();
            PostNotify();
        });
    }
    view.OnShown.AddHandler<&YAnalyzerSettingsWindow::Refresh>(*this);
    view.OnReloaded.AddHandler<&YAnalyzerSettingsWindow::OnReplaced>(*this);
    Refresh();
}

// --- the pages ---

YControl& YAnalyzerSettingsWindow::AddPage(const YString& id, const YString& caption, const YString& help,
                                           bool framed) {
    YPanel& page = pages_.GetContainer().Add<YPanel>(id, framed);
    if (framed) page.SetCaption({}, YCaptionType::Small);
    page.flags.use_parent_help = false;
    page.SetHelp(YTranslate(help));
    pages_.AddPage(YLineOfText(YTranslate(caption)), &page);
    return page;
}

void YAnalyzerSettingsWindow::AddViewPanel(YControl& page) {
    YControl& panel = AddPanel(page, "View", "View");
    YLayout& row = panel.AddLayout<YLayoutTop>();
    const auto add_button = [&](const YString& id, const YString& text, YStdIcon icon, bool* setting,
                                const YString& help) -> YButton& {
        YButton& button = row.Add(panel.Add<YButton>(id, YContent(YTranslate(text), icon)));
        button.minimal_client_size = {32, 32};
        button.switchable = setting != nullptr;
        button.SetSwitchedVariable(setting);
        Connect(button, help);
        return button;
    };
    add_button("freeze", "Freeze", YStdIcon::Pause, &settings_.Freeze, Help::kFreeze);
    add_button("Normalize", "Normalize", YStdIcon::Normalize, &settings_.Normalize,
               YLoadDocumentation("F_AnalyzerNormalize"));
    add_button("Reset", "Reset", YStdIcon::Reset, nullptr, Help::kReset).OnButtonClick.AddHandler(*this, [this] {
        view_.Analyzer().ResetAll();
    });

    panel.AddLayout<YLayoutOccupyBorder>(0, 8);
    panel.AddLayout<YLayoutGrid>(2);
    AddLabelled("View type", panel.Add<YSelector>("ViewType", Choice(&settings_.ViewType, kViewTypes, 0)),
                Help::kViewType);
    AddSliders(panel, {{{"Opacity", "Opacity", &settings_.Alpha, 0.5, Help::kOpacity}}});

    auto resolution = std::make_unique<YValueNumber<int32_t>>(&settings_.ResolutiondB, -180, -30);
    resolution->default_value = -60;
    resolution->fine_step = 1;
    resolution->coarse_step = 10;
    resolution->format = "{+0.2} dB";
    AddSlider(panel, "Resolution", "Resolution", std::move(resolution), Help::kResolution);
}

void YAnalyzerSettingsWindow::AddAnalysisPanel(YControl& page) {
    YControl& panel = AddPanel(page, "Analysis", "Analysis", 2);
    constexpr auto kMix = static_cast<int32_t>(YSpectralAnalyzerChannelMode::Mix);
    auto modes = Choice(&settings_.AnalyzerChannelMode, kYAnalyzerChannelModeNames, kMix, kMix);
    AddLabelled("Channel mode", panel.Add<YSelector>("ChannelMode", std::move(modes)), Help::kChannelMode);
    AddSliders(panel, {{{"Decay", "Decay", &settings_.Decay, 0, Help::kDecay}}});

    panel.AddLayout<YLayoutTop>();
    AddCheckBox(panel, "SuperResolution", "Super-resolution mode", settings_.SuperResolution,
                YLoadDocumentation("FA_SuperResolution"));
    AddCheckBox(panel, "EnableWhenHidden", "Enable when hidden", settings_.EnableWhenHidden, Help::kEnableWhenHidden);
}

void YAnalyzerSettingsWindow::AddAnalysisPage() {
    YControl& page = AddPage("Analysis", "Analysis", Help::kAnalysisPage);
    const Slider basic[] = {
        {"Slope", "Slope", &settings_.Slope, 3, Help::kSlope, {{-9, 9}}},
        {"Gain", "Gain", &settings_.Gain, 0, Help::kGain, {{-48, 48}}},
        {"TimeResolution", "Time resolution", &settings_.TimeResolution, 0, Help::kTimeResolution},
        {"Deharmonize", "Deharmonize", &settings_.Deharmonize, 0, Help::kDeharmonize},
    };
    const Slider peaks[] = {
        {"PeakDetection", "Peak detection", &settings_.PeakDetection, 0, Help::kPeakDetection},
        {"PeakDetectionThreshold",
         "Peak threshold",
         &settings_.PeakDetectionThreshold,
         -40,
         Help::kThreshold,
         {{-100, 0}}},
    };
    AddSliders(AddPanel(page, "Basic", "Basic settings", 4), basic);
    AddSliders(AddPanel(page, "PeakDetection", "Peak detection", 4), peaks);

    YControl& panel = AddPanel(page, "Scientific", "Scientific settings", 4);
    auto overlap = std::make_unique<YValue2Pow>(&settings_.OverlapPow, 0, 12);
    overlap->default_value = 2;
    overlap->format = "{0}x";
    auto size = std::make_unique<YValue2Pow>(&settings_.FFTSizePow, 10, 18);
    size->default_value = 12;
    auto windows = Choice(&settings_.WindowType, kYSignalWindowNames, YSignalWindowShape::Hann);
    AddLabelled("Overlap", panel.Add<YSwitcher>("Overlap", std::move(overlap)), Help::kOverlap);
    AddLabelled("FFT size", panel.Add<YSwitcher>("FFTSize", std::move(size)), Help::kFFTSize);
    AddLabelled("Window type", panel.Add<YSwitcher>("WindowType", std::move(windows)), Help::kWindowType);
    YControl& smoothing = AddCheckBox(panel, "MaximizedSmoothing", "Analytical smoothing", settings_.MaximizedSmoothing,
                                      Help::kSmoothing);
    panel.LastLayout()->SetSpan(smoothing, 2);
}

void YAnalyzerSettingsWindow::AddGraphsPage() {
    constexpr YString kNames[kProcessorKinds] = {"Average", "Average (infinite)", "Maximum", "Maximum (infinite)"};
    YControl& page = AddPage("Graphs", "Graphs", Help::kGraphsPage);
    for (int32_t kind = 0; kind < kProcessorKinds; ++kind) {
        YAnalyzerSettings::Processor& processor = settings_.Processors[kind];
        YAddCaptionButton(AddGraphPanel(page, kNames[kind], processor.Enabled, processor.style), "Copy",
                          {YTranslate("Copy analysis"), YStdIcon::ClipboardCopy}, YTranslate(Help::kCopy),
                          [this, kind] { view_.CopySpectrum(static_cast<ProcessorKind>(kind)); });
    }
    YAddCaptionButton(AddGraphPanel(page, "Comparison", settings_.ComparisonEnable, settings_.comparison_style),
                      "Paste", {YTranslate("Paste analysis"), YStdIcon::ClipboardPaste}, YTranslate(Help::kPaste),
                      [this] { view_.PasteComparison(); });
}

// Only the first panel explains its controls, or the help would say everything five times.
YControl& YAnalyzerSettingsWindow::AddGraphPanel(YControl& page, const YString& name, bool& enabled,
                                                 YCurveStyle& style) {
    struct Check {
        YString id, label;
        bool YCurveStyle::*setting;
        YString help;
    };
    static const Check kChecks[] = {
        {"ShowPeaks", "Track peaks", &YCurveStyle::Peaks, Help::kTrackPeaks},
        {"ShowColorValues", "Micro-sonogram", &YCurveStyle::ShowColorValues, Help::kMicroSonogram},
        {"ShowColorValuesFill", "Sonogram fill", &YCurveStyle::ShowColorValuesFill, Help::kSonogramFill},
        {"Thick", "Thick", &YCurveStyle::Thick, Help::kThick},
        {"FillInterior", "Fill area", &YCurveStyle::Fill, Help::kFillArea},
        {"OverrideColor", "Color", &YCurveStyle::OverrideColor, Help::kColor},
    };
    YControl& panel = AddPanel(page, name, name);
    YCaptionButton& enable =
        YAddCaptionButton(panel, "Enable", {YTranslate("Enable"), YStdIcon::Enable},
                          YTranslate("<name>Enable button</name> shows or hides this graph."), [this] { HandOver(); });
    enable.stateful = true;
    enable.state = &enabled;

    YLayout& row = panel.AddLayout<YLayoutTop>();
    for (const Check& check : kChecks) {
        AddCheckBox(panel, check.id, check.label, style.*check.setting, graph_panels_.empty() ? check.help : YString())
            .flags.minimal_size_to_layout_ratio = true;
    }
    Connect(row.Add(panel.Add<YColorSelectButton>("Color", &style.Color)), {});
    graph_panels_.emplace_back(&panel, &enabled);
    return panel;
}

void YAnalyzerSettingsWindow::AddSonogramPage() {
    YControl& page = AddPage("Sonogram", "Sonogram", Help::kSonogramPage, true);
    auto& colors = page.Add<YGradientEditor>("Colors", settings_.Sonogram.Colors);
    Connect(colors, {});
    page.SetClientControl(&colors);
    AddSliders(page, {{{"Opacity", "Opacity", &settings_.Sonogram.Alpha, 1, Help::kSonogramOpacity}}});
}

void YAnalyzerSettingsWindow::AddPrefilteringPage() {
    YControl& page = AddPage("Prefiltering", "Prefiltering", Help::kPrefilteringPage, true);
    AddSliders(page, {{{"Depth", "Depth", &settings_.Depth, 1, Help::kDepth}}});

    auto& editor = page.Add<YGraphEditor>("Prefiltering");
    page.SetClientControl(&editor);
    editor.SetCaption(YTranslate("Prefiltering"));
    editor.minimal_client_size = {480, 200};  // 500 by 300 with its caption and zoomers
    editor.AddGraph(prefilter_graph_);
    editor.x_axis.range = kYAudibleLogRange;
    editor.x_axis.renderer = &frequency_marks_;
    editor.x_axis.SetFormatter(YFormatFrequencyLog);
    editor.y_axis.renderer = &level_marks_;
    editor.y_axis.SetFormatter(YGraphFormatSignedDecibel);
    prefilter_graph_.OnChange.AddHandler<&YAnalyzerSettingsWindow::HandOver>(*this);

    prefilter_presets_.emplace(editor, YString("YSpectralAnalyzerPrefilter"), YPresetOwnerOf(settings_.Prefiltering));
    prefilter_presets_->AddPresetMenuButtons();
}

// --- their rows ---

void YAnalyzerSettingsWindow::AddSliders(YControl& panel, std::span<const Slider> sliders) {
    for (const Slider& slider : sliders) {
        std::unique_ptr<YValueNumber<double>> value;
        if (slider.decibels) {
            value = std::make_unique<YValueGain>(slider.setting, slider.decibels->min, slider.decibels->max);
        } else {
            value = std::make_unique<YValuePercents>(slider.setting, 0, 1);
        }
        value->default_value = slider.default_value;
        AddSlider(panel, slider.id, slider.label, std::move(value), slider.help);
    }
}

void YAnalyzerSettingsWindow::AddSlider(YControl& panel, const YString& id, const YString& label, YValueHandle value,
                                        const YString& help) {
    Connect(AddValueControl(panel, YEditorMode::Sliders, YLineOfText(YTranslate(label)), id, std::move(value)), help);
}

void YAnalyzerSettingsWindow::AddLabelled(const YString& label, YControl& control, const YString& help) {
    AddWithLabel(*control.Parent(), YLineOfText(YTranslate(label)), control);
    Connect(control, help);
}

YControl& YAnalyzerSettingsWindow::AddCheckBox(YControl& panel, const YString& id, const YString& label, bool& setting,
                                               const YString& help) {
    YCheckBox& box = panel.LastLayout()->Add(panel.Add<YCheckBox>(id, YLineOfText(YTranslate(label)), &setting));
    Connect(box, help);
    return box;
}

// --- keeping in step ---

void YAnalyzerSettingsWindow::Connect(YControl& control, const YString& help) {
    control.SetHelp(YTranslate(help));
    control.flags.use_parent_help = help.IsEmpty();
    control.OnNotify.AddHandler<&YAnalyzerSettingsWindow::HandOver>(*this);
}

void YAnalyzerSettingsWindow::HandOver() { view_.OnChanged.Raise({}); }

void YAnalyzerSettingsWindow::Refresh() {
    for (const auto& [panel, enabled] : graph_panels_) panel->flags.switched_on = *enabled;
    if (IsOSWindowVisible()) Actualise();
}

void YAnalyzerSettingsWindow::OnReplaced() {
    prefilter_graph_.SetEnvelope(&settings_.Prefiltering);
    Refresh();
}
