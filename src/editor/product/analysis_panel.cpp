#include "editor/product/analysis_panel.h"

#include "audio/product/analysis_files.h"
#include "base/core/module_identity.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/files/documentation.h"
#include "editor/panels/builders.h"
#include "editor/product/matching_window.h"
#include "editor/product/swatch.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/prompts/background_work.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/dialogs/files/file_commands.h"
#include "ui/dialogs/files/file_dialog.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/windows.h"

namespace {

// Takes audio files that are dropped on it.
class YButtonAnalyse final : public YButton {
public:
    YButtonAnalyse(YControl* parent, YContent content) : YButton(parent, "analyse", std::move(content)) {
        flags.accepts_dropped_files = true;
    }

    YEvent<YOnStringParams> OnFile;  // posted: the program that the file comes from doesn't wait for the analysis

    bool OnFilesDropped(const YStringList& paths) override {
        return !paths.IsEmpty() && OnFile.Post({.text = paths[0]});
    }
    // A press on one of the small buttons in it is not meant for this one, also when that is grey.
    bool OnMessage(const YSystemEvent& event) override {
        const bool press = event.IsButtonDown() || event.IsDoubleClick();
        return !(press && GetChildAt(event.position)) && YButton::OnMessage(event);
    }
};

}  // namespace

YAnalysisPanel::YAnalysisPanel(YControl* parent, VeltrimAudioEffectPlugin& effect, YEditedSettings& settings)
    : YPanel(parent, "veltrim", true), effect_(effect), settings_(settings) {
    MakeSwatches();
    YWindows::Get().OnStyleChange.AddHandler<&YAnalysisPanel::MakeSwatches>(*this);
    flags.tab_stop = false;
    flags.collapsable = true;
    layout_ratio.height = 0;
    SetCaption(YTranslate("Automatic equalizer"), YCaptionType::Small);
    SetHelp(YTranslate(
        "<name>Automatic equalizer panel</name> contains long-term analysis and automatic equalization functions."));
    YCaptionButton& show_settings = YAddCaptionButton(
        *this, "settings", {"Settings", YStdIcon::Settings},
        YTranslate("<name>Settings button</name> shows additional settings of the automatic equalizer algorithm."),
        [this] { OnShowSettings.Raise({}); });
    show_settings.OnDocumentation.AddHandler(*this, [this](const YOnItemParams<YDocumentationContext*>& manual) {
        YDocumentWindow(YMatchingWindow(nullptr, settings_), *manual.item);
    });

    AddLayout<YLayoutTop>();
    analyse_source_ = &AddAnalyseButton(Recording::Source);
    analyse_target_ = &AddAnalyseButton(Recording::Target);
    equalize_ = &AddMatchingButton(YMatchingGoal::Equalize);
    separate_ = &AddMatchingButton(YMatchingGoal::Separate);
    AddSourceButtons();
    for (YControl* button : LastLayout()->Controls()) button->flags.minimal_size_to_layout_ratio = true;
}

void YAnalysisPanel::MakeSwatches() {
    target_swatch_ = YMakeSwatch(kTargetColor, GetStyle());
    source_swatch_ = YMakeSwatch(kSourceColor, GetStyle());
}

YButton& YAnalysisPanel::AddAnalyseButton(Recording recording) {
    const bool source = recording == Recording::Source;
    const YString name = source ? YString("source") : YString("target");
    const YString markup =
        "<tr><td valign=center autosize=1><img number=0></td><td><center><l1>Analyse</l1><p>" + name + "</td></tr>";
    auto& button =
        LastLayout()->Add(Add<YButtonAnalyse>(YMarkupWithImages(markup, {source ? &source_swatch_ : &target_swatch_})));
    button.minimal_client_size.height = 40;
    button.font = YStdFont::Large1;
    button.switchable = true;
    button.double_click_is_one = true;
    button.SetHelp(source ? YLoadDocumentation("A_AnalyseSource") : YLoadDocumentation("A_AnalyseTarget"));
    button.OnButtonClick.AddHandler(*this, [=, this] { Run([=, this] { ToggleAnalysis(recording); }); });
    button.OnFile.AddHandler(
        *this, [=, this](const YOnStringParams& file) { Run([&] { AnalyseAudioFile(recording, file.text); }); });
    return button;
}

YButton& YAnalysisPanel::AddMatchingButton(YMatchingGoal goal) {
    const bool equalize = goal == YMatchingGoal::Equalize;
    const YString markup =
        equalize ? YString("<center><l1>Equalize</l1><center><img number=0> to sound like <img number=1>")
                 : YString("<center><l1>Separate</l1><center><img number=0> to don't sound like <img number=1>");
    YButton& button =
        LastLayout()->Add(Add<YButton>("equalize", YMarkupWithImages(markup, {&target_swatch_, &source_swatch_})));
    button.font = YStdFont::Bold;
    button.SetHelp(equalize ? YLoadDocumentation("A_Equalize") : YLoadDocumentation("A_Separate"));
    button.OnButtonClick.AddHandler(*this, [=, this] { Run([=, this] { Match(goal); }); });
    return button;
}

// Two columns inside the button that analyses the source, from its right edge.
void YAnalysisPanel::AddSourceButtons() {
    const auto add = [this](const YString& id, const YString& text, void (YAnalysisPanel::*command)(),
                            const YString& help) {
        YButton& button =
            analyse_source_->LastLayout()->Add(analyse_source_->Add<YButton>(id, YLineOfText(YTranslate(text))));
        button.SetControlType(YControlType::CaptionButton);  // an ordinary one has the colour of the button under it
        button.font = YStdFont::Small;
        button.SetHelp(YTranslate(help));
        button.OnButtonClick.AddHandler(*this, [=, this] { Run(std::bind_front(command, this)); });
        return &button;
    };
    analyse_source_->AddLayout<YLayoutRight>();
    file_ = add("analyse", "File", &YAnalysisPanel::OnFileClick,
                "<name>File button</name> let's you choose a file in your file system and analyse it completely "
                "resulting in source analysis.");
    draw_ = add("DrawSourceAnalysis", "Draw", &YAnalysisPanel::OnDrawClick,
                "<name>Draw button</name> enables drawing mode, which you can use to draw requested frequency response "
                "instead of comparing it to spectrum of another recording. Drag the curve and its points, or hold "
                "<shortcutnop>Ctrl</shortcutnop> and draw freely. Click the button again to use the curve.");
    draw_->switchable = true;
    draw_->double_click_is_one = true;  // the end of drawing replaces the source analysis

    analyse_source_->AddLayout<YLayoutRight>();
    load_ = add(
        "LoadSourceAnalysis", "Load", &YAnalysisPanel::OnLoadSourceAnalysisClick,
        "<name>Load button</name> loads a source analysis graph which you can then use for automatic equalization.");
    save_ = add("SaveSourceAnalysis", "Save", &YAnalysisPanel::OnSaveSourceAnalysisClick,
                "<name>Save button</name> stores current source analysis graph (orange line). It is generally useful "
                "to save source analyses created using <reference>Draw</reference> button.");
}

void YAnalysisPanel::ShowState(bool target_defined, bool source_defined) {
    const std::optional<Recording> collecting = effect_.Collecting();
    const bool drawing = IsDrawing(), idle = !collecting && !drawing;
    analyse_target_->SetEnabled(collecting != Recording::Source && !drawing);
    analyse_source_->SetEnabled(collecting != Recording::Target);
    analyse_target_->SetSwitched(collecting == Recording::Target);
    analyse_source_->SetSwitched(collecting == Recording::Source);
    YSetControlsEnabled({equalize_, separate_}, idle && target_defined && source_defined);
    YSetControlsEnabled({file_, load_}, idle);
    save_->SetEnabled(idle && source_defined);
    draw_->SetEnabled(!collecting);
    draw_->SetSwitched(drawing);
}

// --- the commands; after a dialog this panel may be gone ---

void YAnalysisPanel::Run(const std::function<void()>& command) {
    const YWeak alive(this);
    OnSync.Raise({});
    YRunCommand(*this, command);
    if (alive) OnSync.Raise({});
}

void YAnalysisPanel::ToggleAnalysis(Recording recording) {
    if (effect_.ToggleAnalysis(recording)) return;
    YMessageDialogWindow::ShowInformation(YTranslate("Nothing was heard. Please play the recording while the analysis "
                                                     "runs, and make sure that the analyzer is not paused."),
                                          this);
}

void YAnalysisPanel::AnalyseAudioFile(Recording recording, const YString& path) {
    const YWeak alive(this);
    VeltrimAudioEffectPlugin& effect = effect_;
    if (effect.Collecting() == recording) effect.AbandonAnalysis();
    const auto analyse = [path, settings = effect.CopySettings().analyzer, rate = effect.AnalysisRate(),
                          mode = effect.Info().channel_mode.Get()](const YReportProgress& report) {
        return YAnalyseAudioFile(path, settings, rate, report, mode);
    };
    const auto spectrum = YLoadInBackground(YTranslate("Loading the file..."), *this, analyse);
    if (spectrum) return effect.SetAnalysis(recording, *spectrum);
    if (!alive) return;
    YMessageDialogWindow::ShowInformation(
        YTranslate("The recording is too short, or silent in this channel mode. Please take another one."), this);
}

void YAnalysisPanel::Match(YMatchingGoal goal) {
    if (effect_.RunMatching(goal)) return;
    YString text = YTranslate("There is nothing to equalize, because the analysis shows it is already perfect.");
    if (goal == YMatchingGoal::Separate) {
        text += "\n\n" + YTranslate("Since you are trying to separate, you may want to use Settings/Space in mix limit "
                                    "controller to increase requested separation limit.");
    }
    YMessageDialogWindow::ShowInformation(text, this);
}

void YAnalysisPanel::OnFileClick() {
    const YWeak alive(this);
    const YFileFilters filters = YMakeFileFilters(YTranslate("Audio files"), "wav;mp3;flac");
    const auto path = YFileDialog("AudioFileAnalysis", false, YTranslate("Analyse audio file"), &filters, {}).Ask(this);
    if (path && alive) AnalyseAudioFile(Recording::Source, *path);
}

void YAnalysisPanel::OnDrawClick() {
    if (IsDrawing()) return effect_.UseDrawnSource();
    effect_.StartDrawing();
}

void YAnalysisPanel::OnLoadSourceAnalysisClick() {
    const auto path = AskForAnalysisFile(false, YTranslate("Load source analysis"));
    if (!path) return;
    VeltrimAudioEffectPlugin& effect = effect_;
    const auto load = [path = *path](const YReportProgress&) { return YLoadAnalysis(path); };
    effect.SetAnalysis(Recording::Source, YLoadInBackground(YTranslate("Loading the file..."), *this, load));
}

void YAnalysisPanel::OnSaveSourceAnalysisClick() {
    const auto path = AskForAnalysisFile(true, YTranslate("Save source analysis"));
    if (!path) return;
    YSaveChosenFile(*this, *path, [analysis = effect_.StoreSourceAnalysis()](YStream& file) {
        analysis->SaveToStreamCompressed(file);
    });
}

std::optional<YString> YAnalysisPanel::AskForAnalysisFile(bool save, const YString& title) {
    const YWeak alive(this);
    const YFileFilters filters = YMakeFileFilters(YTranslate("Source analysis files"), "VeltrimComparison");
    const YString folder = YGetUserDataPath(YFile::CombinePath(YGetProductName(), "Comparisons"));
    const auto path = YFileDialog("SourceAnalysis", save, title, &filters, folder).Ask(this);
    return alive ? path : std::nullopt;
}
