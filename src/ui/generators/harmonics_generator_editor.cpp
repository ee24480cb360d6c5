/*
 * Builds a window that generates harmonics from a few parameters and can mix in those analysed
 * from an audio file. The controls write into the harmonics settings inside the owner's shown
 * copy; Generate then analyses the sample and lets the owner apply the result. The owner's OnShown
 * leads back to ShowCopy, which refreshes the log, the graphs and the values. The settings are
 * stored with the path of the sample and not its audio, so the file is loaded again when the
 * window opens or a preset arrives.
 */
#include "ui/generators/harmonics_generator_editor.h"

#include "base/core/exception.h"
#include "base/values/choice.h"
#include "base/values/scale.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/switcher.h"
#include "ui/generators/audio_file_prompt.h"
#include "ui/generators/signal_generator_editor.h"
#include "ui/generators/value_rows.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/layout/layouts.h"

namespace {

using Harmonics = YSignalGeneratorEditorHarmonicsGenerator;
using Settings = YHarmonicsGeneratorSettings;
using Row = YValueRow<Settings>;

// clang-format off
constexpr Row kGenerator[] = {
    {"Harmonicity", "Harmonicity", &Settings::Harmonicity, -1, 0.5,
     "<name>Harmonicity</name> chooses between natural harmonics, which are related to the fundamental by octaves and "
     "other consonant intervals, and disharmonic ones. The higher it is, the more natural the timbre sounds."},
    {"Slope", "Slope", &Settings::Slope, -1, -0.5,
     "<name>Slope</name> controls the level of the higher harmonics against the lower ones. At 0% they are equal, "
     "below that the timbre gets darker and above it brighter."},
    {"Fullness", "Fullness", &Settings::Fullness, 0, 0.5,
     "<name>Fullness</name> controls how many harmonics are generated. The more there are, the richer the timbre."},
    {"FundamentalMinimum", "Fundamental", &Settings::FundamentalMinimum, 0, 0.75,
     "<name>Fundamental</name> defines the minimum level of the first harmonic, which carries the pitch."},
};
constexpr Row kPostProcessor[] = {
    {"Sharpen", "Sharpen", &Settings::Sharpen, -1, 0,
     "<name>Sharpen</name> is a soft compressor or expander of the harmonics' levels. Below 0% it brings them closer "
     "together, above it only the strongest remain."},
    {"Noise", "Noise", &Settings::Noise, 0, 0,
     "<name>Noise</name> defines amount of noise added to the timbre. Noise can make the results dirty providing much "
     "richer timbres."},
    {"Clean", "Clean", &Settings::Clean, 0, 0,
     "<name>Clean</name> is the threshold of a gate. Harmonics below it are attenuated or removed."},
    {"Compress", "Compress", &Settings::Compress, 0, 0,
     "<name>Compress</name> raises the silent harmonics and keeps the loud ones."},
    {"Harmonize", "Harmonize", &Settings::Harmonize, 0, 0,
     "<name>Harmonize</name> adds higher harmonics in the octaves above the existing ones."},
};
// Stands apart from the tables because its control sits in the analyzer panel and is hidden with
// the other sample views while no sample is loaded.
constexpr Row kSampleRatio =
    {"SampleRatio", "Sample ratio", &Settings::SampleRatio, 0, 1,
     "<name>Sample ratio</name> mixes the two sources of harmonics: 0% is only the generator, 100% only the analyzer."};
// clang-format on

}  // namespace

Harmonics::YSignalGeneratorEditorHarmonicsGenerator(YSignalGeneratorEditor& owner)
    : YWindow(nullptr, "SignalGenerator_Harmonics_Generator", YTranslate("Harmonics generator")),
      owner_(owner),
      harmonics_(owner.Shown().Harmonics),
      presets_(*this, "YSignalGenerator_HarmonicGenerator",
               {.store =
                    [this](YXMLItem& item) {
                        // Writes the path of the sample along with the parameters, but not the
                        // audio, which is why LoadPreset has to load the file afterwards.
                        harmonics_.StoreGeneratorSettings(YStoreContext::Saving(item));
                        return true;
                    },
                .load = [this](YXMLItem& item) { return LoadPreset(item); },
                .post_process = [this] { Randomize(); }}) {
    flags.save_values = false;
    SetCaptionType(YCaptionType::Normal);
    SetHelp(
        YTranslate("<name>Harmonics generator</name> is a tool that generates timbres based on harmonics. It can also "
                   "analyze a sample file and extract the harmonics from it."));
    YCloseButtonBar{*this};
    presets_.AddAllButtons();
    AddLayout<YLayoutTop>();  // side by side, so that the analyzer fits below them on a small screen
    AddGeneratorPanel();
    AddPostProcessorPanel();
    AddAnalyzerPanel();

    // The settings may name a file whose audio isn't in memory yet. It is loaded before the owner
    // refreshes, and the handler is added after that, so the window is filled by the explicit
    // ShowCopy at the end. By then the panels exist, which ShowCopy needs for log_.
    LoadSample();
    owner.Refresh();
    owner.OnShown.AddHandler<&Harmonics::ShowCopy>(*this);
    ShowCopy();
}

// --- controls ---

YControl& Harmonics::Connect(YControl& control) {
    // A value control both regenerates and raises the owner's GeneratorChanged. The seed button,
    // the position mark, file loading, presets and Randomize call Generate alone and don't raise
    // that event here.
    control.OnNotify.AddHandler<&Harmonics::Generate>(*this);
    control.OnNotify.AddForwardTo(owner_.GeneratorChanged);
    return control;
}

void Harmonics::AddGeneratorPanel() {
    // LastLayout is the top layout that the constructor has just added. This panel and the
    // post-processor rely on it, so adding another layout to the window between those calls would
    // move them.
    YPanel& panel = LastLayout()->Add(
        YMakePanel(*this, {"Generator", "Generator",
                           "<name>Generator panel</name> contains the parameters of the generator. Each of them "
                           "changes the harmonics, but only <b>Random seed</b> changes their structure completely."}));
    YAddRowsLayout(panel, owner_.Kind());
    for (const Row& row : kGenerator) Connect(YAddValueRow(panel, owner_.Kind(), row, harmonics_));
    panel.AddLayout<YLayoutOccupyBorder>(0, 4);
    panel.AddLayout<YLayoutBottom>();
    YAddButton(panel,
               {"NewSeed", "Random seed",
                "<name>Random seed button</name> generates a new series of harmonics. Pressing this button will create "
                "a whole new timbre."},
               YStdIcon::Randomize)
        .OnButtonClick.AddHandler(*this, [this] {
            // No value control shows the seed, so nothing would react to the assignment by itself
            // and Generate has to be called by hand.
            harmonics_.Seed = YRandomGenerator::NextSeed();
            Generate();
        });
}

void Harmonics::AddPostProcessorPanel() {
    YPanel& panel = LastLayout()->Add(
        YMakePanel(*this, {"PostProcessor", "Post-processor",
                           "<name>Post-processor panel</name> reshapes the harmonics, after those of the generator "
                           "and of the analyzer have been mixed by <b>Sample ratio</b>."}));
    YAddRowsLayout(panel, owner_.Kind());
    for (const Row& row : kPostProcessor) Connect(YAddValueRow(panel, owner_.Kind(), row, harmonics_));
}

void Harmonics::AddAnalyzerPanel() {
    YPanel& panel = YMakePanel(*this, {"SampleAnalyzer", "Sample analyzer",
                                       "<name>Sample analyzer panel</name> extracts harmonics from an audio file, and "
                                       "is off without one. Only the path of the sample is stored with the settings."});
    // The analyzer takes the client area, while the other two panels sit in the top layout.
    SetClientControl(&panel);
    AddAnalyzerControls(panel);

    panel.AddLayout<YLayoutTop>();
    YAddButton(panel, {"File", "Load file", "<name>Load file button</name> lets you select a sample file to analyzer."})
        .OnButtonClick.AddHandler<&Harmonics::OnLoadFile>(*this);

    log_ = &panel.AddLayout<YLayoutBottom>().Add(panel.Add<YMultiLineEdit>("Log"));
    log_->SetControlType(YControlType::Panel);
    log_->SetMinimalLines(2);
    log_->SetReadOnly(true);
    log_->show_scroll_bar = false;
    // Views in this list are shown only while a sample is loaded. The button for loading a file
    // stays out of it, as it must be reachable without one.
    sample_views_.push_back(log_);

    panel.AddLayout<YLayoutHorizontal>();
    sample_image_.mono_color = period_image_.mono_color = YStdColor::Blue;
    // The mark writes the position through this pointer into the owner's settings, so dragging it
    // needs only Generate to take effect.
    position_line_.value = &harmonics_.SamplePosition;
    position_line_.OnChanged.AddHandler<&Harmonics::Generate>(*this);
    YGraphEditor& sample = AddSampleView(panel, "Sample", "Sample",
                                         "<name>Sample graph</name> shows the analyzed sample. Drag the vertical mark "
                                         "to choose the position that is analyzed.");
    sample.AddGraph(position_line_);
    sample.AddGraph(sample_image_);
    YGraphEditor& period =
        AddSampleView(panel, "SamplePeriod", "Period",
                      "<name>Period graph</name> shows the image of one period of the analyzed signal.");
    period.AddGraph(period_image_);
    // Both graphs share one fixed level range, so the heights in them can be compared directly.
    sample.y_axis.range = period.y_axis.range = {-1, 1};
}

void Harmonics::AddAnalyzerControls(YControl& panel) {
    panel.AddLayout<YLayoutGrid>(6);
    YControl& ratio = YAddValueRow(panel, owner_.Kind(), kSampleRatio, harmonics_);

    // The setting is a number of periods from 1 to 256, and a double, so fractions are possible.
    // The square scale is wrapped around it for the control and the setting keeps its plain unit.
    auto periods = YMakeValueOver<YValueNumber<double>>(harmonics_.SampleAveraging, 1, 256, 1);
    periods->format = "{0.1}x";
    YControl& averaging = AddValueControl(panel, owner_.Kind(), YTranslate("Averaging"), "SampleAveraging",
                                          std::make_unique<YValueScaleSqr>(std::move(periods)));
    averaging.SetHelp(
        YTranslate("<name>Averaging</name> controls how many periods are analyzed and averaged, which evens out "
                   "errors of the analysis."));

    auto& detection = panel.Add<YSwitcher>(
        "DetectionMode", std::make_unique<YValueEnum>(&harmonics_.DetectionMode, kYHarmonicDetectionModeNames,
                                                      static_cast<int32_t>(YHarmonicDetectionMode::AccurateByPitch)));
    AddWithLabel(panel, YTranslate("Detection mode"), detection);
    detection.SetHelp(
        YTranslate("<name>Detection mode</name> controls how a period is extracted. <value>Quick</value> is the "
                   "cheapest and the least accurate. The others cost alike and differ in the accuracy of the "
                   "harmonics, so try both."));
    // The cast gives the braced list a single pointer type; without it the loop wouldn't compile.
    // Each control is connected here as well as listed, so AddAnalyzerControls needs no Connect
    // elsewhere.
    for (YControl* control : {&ratio, &averaging, static_cast<YControl*>(&detection)}) {
        sample_views_.push_back(&Connect(*control));
    }
}

// Adds to the last layout of the panel, so the caller has to add the horizontal one first. The
// graph is also entered in sample_views_, which hides it while there is no sample.
YGraphEditor& Harmonics::AddSampleView(YControl& panel, const YString& id, const YString& caption,
                                       const YString& help) {
    YGraphEditor& view = panel.LastLayout()->Add(panel.Add<YGraphEditor>(id));
    view.SetCaption(YTranslate(caption), YCaptionType::Small);
    view.SetHelp(YTranslate(help));
    view.minimal_client_size = {250, 150};
    view.y_axis.renderer = &percent_axis_;
    sample_views_.push_back(&view);
    return view;
}

// --- what they show ---

void Harmonics::ShowCopy() {
    // This runs whenever the owner raises OnShown, so each part is compared first and rebuilt only
    // if it has changed. For the sample and the period it is the pointers that are compared and
    // not the audio, so a new sample has to come as a new object.
    if (log_->GetText() != harmonics_.AnalysisText) log_->SetText(harmonics_.AnalysisText);
    if (sample_ != harmonics_.Sample) {
        // The image gets a bare pointer, so this member keeps a share of the buffer and holds it
        // alive even after the settings drop theirs.
        sample_ = harmonics_.Sample;
        sample_image_.SetSource(sample_.get());
    }
    if (period_ != harmonics_.PeriodView) {
        period_ = harmonics_.PeriodView;
        // The image draws from a sample buffer, so the period is copied into one with a single
        // channel. The copy isn't bounded by the target: a period must not hold more than
        // kYPeriodLength values.
        period_samples_.Allocate(1, kYPeriodLength);
        if (period_) std::ranges::copy(*period_, period_samples_.Channel(0));
        period_image_.SetSource(&period_samples_);
    }
    ActualiseSampleViews();
    YShowValuesAnew(*this);
    // The mark is a graph and not a value control, so it is repainted separately to follow a
    // position changed from elsewhere.
    position_line_.RequestPaint();
}

void Harmonics::ActualiseSampleViews() {
    const bool loaded = sample_ != nullptr;
    // The log stands for the whole list: its views are switched together, so if its flag already
    // matches there is nothing to do. Changing the visibility of one view alone elsewhere would
    // break this test.
    if (log_->HasVisibleFlag() == loaded) return;
    {
        // The guard covers the switching of all views and ends with this block, before the minimal
        // size is computed from the new set.
        const YActualiseGuard guard(*this);
        for (YControl* view : sample_views_) view->SetVisible(loaded);
    }
    if (IsActualised()) RecomputeMinimalSize();
}

// --- commands ---

void Harmonics::Generate() {
    // The analysis writes into the shown copy, so it comes before Apply, or the applied settings
    // would still carry the previous result. This is also reached without a sample, for instance
    // from Randomize.
    owner_.Shown().AnalyseSample();
    owner_.Apply();
}

// The path may be another computer's; the analyzer is then off, without a word.
void Harmonics::LoadSample() {
    // Dropped first, so that a failed load leaves no sample rather than the audio of an earlier
    // path. The path itself is kept, so saving the settings again doesn't lose it.
    harmonics_.Sample.reset();
    try {
        // The progress window goes over the owner, because the constructor calls this before its
        // own window can be on screen.
        if (!harmonics_.SampleFilePath.IsEmpty()) harmonics_.Sample = YLoadSample(harmonics_.SampleFilePath, owner_);
    } catch (const YException&) {
    }
}

void Harmonics::OnLoadFile() {
    // Sample and path are set together, and only after a successful load, so a failure keeps the
    // previous pair. Unlike in LoadSample, the user chose the file just now and is told when it
    // can't be read.
    YAskForSample(*this, YTranslate("Analyse audio file"), [this](const YString& path, YLoadedSample sample) {
        harmonics_.Sample = std::move(sample);
        harmonics_.SampleFilePath = path;
        Generate();
    });
}

bool Harmonics::LoadPreset(YXMLItem& item) {
    harmonics_.StoreGeneratorSettings(YStoreContext::Loading(item));
    // Needs the path that has just been read, and has to precede Generate, which would otherwise
    // analyse the sample of the previous settings.
    LoadSample();
    Generate();
    return true;
}

void Harmonics::Randomize() {
    harmonics_.Randomize(1);
    // Without a sample the analyzer is off, so the random timbre comes from the generator and the
    // post-processor alone. The sample views disappear at the next ShowCopy.
    harmonics_.Sample.reset();
    Generate();
}
