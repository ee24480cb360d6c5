#include "audio/formats/shell/korvane_plugin.h"
#include "editor/product/editor_test.h"
#include "recordings/spectrum_distance.h"
#include "recordings/wav_writer.h"
#include "support/dead_mount.h"
#include "ui/controls/basic/button.h"

namespace {

using YAudioFilters::FilterType;

class AnalysisEditor : public ProductEditorTest {
protected:
    enum Large { Source, Target, Equalize, Separate };

    YButton& Button(Large which) { return dynamic_cast<YButton&>(*Find("veltrim").LastLayout()->Controls()[which]); }
    YPoint Face(Large which) { return At(Button(which), {30, Button(which).GetSize().height / 2}); }
    std::string Enabled() {
        std::string text;
        for (const Large which : {Source, Target, Equalize, Separate}) text += Button(which).IsEnabled() ? 'x' : '.';
        return text;
    }
    void Analyse(Large which, const std::vector<float>& recording) {
        Click(Face(which));
        Play(recording);
        Click(Face(which));
    }
    void ExpectBox(const YString& words) {
        Then([this, words] {
            EXPECT_TRUE(Says(*TopWindow(), words)) << words.UTF8();
            Screenshot("box");
            Key(YKey::Escape);
        });
    }
    void CancelProgress() {
        ClickCancel();
        Then([this] { Click("Button0"); });
        ExpectBox("cancelled");
    }
    static bool Says(const YControl& control, const YString& words) {
        const auto* shown = dynamic_cast<const YControlContent*>(&control);
        return (shown && shown->GetContent().GetText().Find(words) >= 0) ||
               std::ranges::any_of(control.Children(), [&](const YControl* child) { return Says(*child, words); });
    }

    void ClickCancel() {  // once it shows
        if (Look("progress")) return Click("cancel");
        YGuiThread::Post([this] { ClickCancel(); });
    }

    static std::vector<float> Plain() { return PinkNoise(10 * kRate, 1); }
    static std::vector<float> Coloured() {
        auto noise = PinkNoise(10 * kRate, 2);
        Colour(noise, FilterType::Peak, 6, 1000, 1);
        Colour(noise, FilterType::HighShelf, -6, 6000, 0.7071);
        return noise;
    }
};

TEST_F(AnalysisEditor, AnalysesTwoRecordingsAndEqualizesOneLikeTheOther) {
    EXPECT_EQ(Enabled(), "xx..");
    EXPECT_FALSE(Find("SaveSourceAnalysis").IsEnabled());
    const YColor handle = Pixel(Handle(6) + YPoint{0, 6});
    Click(Face(Target));
    Tick();
    EXPECT_NE(Pixel(Handle(6) + YPoint{0, 6}), handle);
    Play(Coloured());
    EXPECT_EQ(Enabled(), ".x..");
    Screenshot("collecting");

    CloseEditor();  // the analysis goes on
    OpenEditor();
    EXPECT_TRUE(Button(Target).IsSwitched());
    Click(Face(Target));
    EXPECT_FALSE(Button(Target).IsSwitched());
    Analyse(Source, Plain());
    EXPECT_EQ(Enabled(), "xxxx");

    values_changed = 0;
    Click(Face(Equalize));
    for (int number = 1; number <= 10; ++number) EXPECT_EQ(Band(number).Enabled, number <= 4) << number;
    EXPECT_EQ(values_changed, 1);
    EXPECT_TRUE(automated.empty());
    const std::vector<float> played = Play(Coloured());
    Screenshot("equalized");
    EXPECT_TRUE(IsFullyPainted(*window));

    Analyse(Target, played);
    const auto spectrum = [&](Recording recording) { return effect.GetAnalysis(recording).spectrum; };
    EXPECT_LT(SpectrumDistance(spectrum(Recording::Target), spectrum(Recording::Source)).rms, 0.8);
}

TEST_F(AnalysisEditor, ADoubleClickIsOneClickAndThrowsNoAnalysisAway) {
    for (const auto& [button, recording] : {std::pair{Source, Recording::Source}, {Target, Recording::Target}}) {
        DoubleClick(Face(button));
        EXPECT_EQ(effect.Collecting(), recording);
        Play(Plain());
        DoubleClick(Face(button));
        EXPECT_FALSE(effect.Collecting());
        EXPECT_TRUE(effect.GetAnalysis(recording).defined);
    }
    const YSpectrum source = effect.GetAnalysis(Recording::Source).spectrum;
    DoubleClick(At("DrawSourceAnalysis"));
    EXPECT_TRUE(effect.drawing_source);
    EXPECT_EQ(effect.GetAnalysis(Recording::Source).spectrum, source);
    DoubleClick(At("DrawSourceAnalysis"));
    EXPECT_FALSE(effect.drawing_source);
}

TEST_F(AnalysisEditor, AClickOnAGreySmallButtonNeitherStartsNorEndsAnAnalysis) {
    Click("SaveSourceAnalysis");
    EXPECT_FALSE(effect.Collecting());
    Click("DrawSourceAnalysis");
    Click("SaveSourceAnalysis");  // "I have drawn it, now I save it"
    EXPECT_FALSE(effect.Collecting());
    Click("DrawSourceAnalysis");
    Click(Face(Source));
    Click("SaveSourceAnalysis");
    EXPECT_EQ(effect.Collecting(), Recording::Source);
}

TEST_F(AnalysisEditor, ADroppedFileEndsOnlyTheAnalysisThatItReplaces) {
    const std::string file = DataFolder() / "noise.wav";
    WriteWav(file, {Plain()}, kRate);
    patient = true;
    for (const auto& [running, other] : {std::pair{Source, Target}, {Target, Source}}) {
        const auto recording = running == Source ? Recording::Source : Recording::Target;
        Click(Face(running));
        Play(Coloured());
        Drop(Face(other), {file});
        ASSERT_EQ(effect.Collecting(), recording);
        Click(Face(running));
        const auto spectrum = [&](Recording which) { return effect.GetAnalysis(which).spectrum; };
        EXPECT_GT(SpectrumDistance(spectrum(Recording::Target), spectrum(Recording::Source)).rms, 2);

        Click(Face(running));
        Drop(Face(running), {file});
        EXPECT_FALSE(effect.Collecting());
        EXPECT_EQ(spectrum(Recording::Target), spectrum(Recording::Source));
    }
}

TEST_F(AnalysisEditor, ADroppedFileIsHeardInTheTracksChannelMode) {
    const std::string file = DataFolder() / "noise.wav";
    WriteWav(file, {Coloured(), Plain()}, kRate);
    patient = true;
    plugin.ChangeProcessing([](YProcessingSettings& settings) { settings.channel_mode = YChannelMode::Right; });
    Analyse(Target, Plain());
    Drop(Face(Source), {file});
    EXPECT_EQ(effect.GetAnalysis(Recording::Source), effect.GetAnalysis(Recording::Target));
}

TEST_F(AnalysisEditor, SaysWhenNothingWasHeardOrIsToBeDone) {
    Click(Face(Target));
    ExpectBox("Nothing was heard.");
    Click(Face(Target));
    EXPECT_EQ(Enabled(), "xx..");

    const std::string file = DataFolder() / "noise.wav";
    WriteWav(file, {std::vector<float>(kRate)}, kRate);
    patient = true;
    ExpectBox("The recording is too short, or silent");
    Drop(Face(Source), {file});
    WriteWav(file, {Plain()}, kRate);
    Drop(Face(Source), {file});
    Drop(Face(Target), {file, "other.wav"});
    ExpectBox("There is nothing to equalize");
    Click(Face(Equalize));
    Click(Face(Separate));
    EXPECT_LT(effect.Equalizer().ResponseDb(100), -15);
}

TEST_F(AnalysisEditor, AFileThatIsNoAudioLeavesTheOldAnalysis) {
    Analyse(Source, Plain());
    const YSpectrum before = effect.GetAnalysis(Recording::Source).spectrum;
    const std::string file = DataFolder() / "notes.txt";
    std::ofstream(file) << "Dear diary";
    Click(Face(Source));
    ExpectBox("Unknown audio format");
    Drop(At("LoadSourceAnalysis"), {file});
    EXPECT_FALSE(effect.Collecting());
    EXPECT_EQ(effect.GetAnalysis(Recording::Source).spectrum, before);
}

TEST_F(AnalysisEditor, ARecordingOnADeadNetworkMountCanBeCancelled) {
    const DeadMount nas(DataFolder() / "nas");
    if (!nas.Exists()) GTEST_SKIP() << "Only root may mount.";
    CancelProgress();
    const auto start = std::chrono::steady_clock::now();
    Drop(Face(Source), {DataFolder() / "nas/music.wav"});
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(60));
    EXPECT_FALSE(effect.GetAnalysis(Recording::Source).defined);
}

TEST_F(AnalysisEditor, SavingAnAnalysisToAMountThatDiesCanBeCancelled) {
    if (!DeadMount(DataFolder() / "nas").Exists()) GTEST_SKIP() << "Only root may mount.";
    Analyse(Source, Plain());
    std::optional<DeadMount> dying;
    Then([&] {
        Type("mine");
        Click("ok");
        dying.emplace(DataFolder() / "Korvane/Korvane Veltrim/Comparisons");
        CancelProgress();
    });
    Click("SaveSourceAnalysis");
    EXPECT_TRUE(dying->StillHangs());
}

TEST_F(AnalysisEditor, TheDrawnCurveBecomesTheSourceWhenDrawingEnds) {
    Click("DrawSourceAnalysis");
    EXPECT_EQ(Enabled(), "x...");
    EXPECT_FALSE(effect.Collecting());
    EXPECT_FALSE(effect.GetAnalysis(Recording::Source).defined);
    Screenshot("draw");
    CloseEditor();  // as a change of the style does
    OpenEditor();
    EXPECT_EQ(Enabled(), "x...");
    Click("DrawSourceAnalysis");
    EXPECT_TRUE(effect.GetAnalysis(Recording::Source).defined);
}

TEST_F(AnalysisEditor, ALookAtTheDrawnCurveReplacesNoSource) {
    const auto draw = [this] { Click("DrawSourceAnalysis"); };
    draw();
    DoubleClick(Place(300, 5));
    draw();
    Analyse(Source, Plain());
    const auto source = [this] { return effect.GetAnalysis(Recording::Source).spectrum; };
    const YSpectrum recorded = source();
    const std::pair<const char*, std::function<void()>> looks[] = {
        {"only seen", [] {}},
        {"its points are selected", [this] { Drag(Place(25, 20), Place(15000, -20) - Place(25, 20)); }},
        {"the editor is opened anew", [this] { CloseEditor(), OpenEditor(); }},
        {"the host loads the project again",
         [this] {
             const std::vector<uint8_t> same = Save();
             plugin.LoadFromChunk(same.data(), same.size());
             Tick();
         }},
    };
    for (const auto& [name, look] : looks) {
        SCOPED_TRACE(name);
        draw();
        look();
        EXPECT_TRUE(Find<YButton>("DrawSourceAnalysis").IsSwitched());
        draw();
        EXPECT_FALSE(Find<YButton>("DrawSourceAnalysis").IsSwitched());
        EXPECT_EQ(source(), recorded);
    }
    draw();
    DoubleClick(Place(3000, -5));
    draw();
    EXPECT_NE(source(), recorded);
}

TEST_F(AnalysisEditor, AnotherSourceEndsTheDrawing) {
    const std::string file = DataFolder() / "noise.wav";
    WriteWav(file, {Plain()}, kRate);
    patient = true;
    Analyse(Target, Coloured());
    Analyse(Source, Coloured());
    const std::vector<uint8_t> project = Save();
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"recorded", [&] { Analyse(Source, Plain()); }},
        {"from a file", [&] { Drop(Face(Source), {file}); }},
        {"a slot's", [&] { static_cast<YKorvaneAudioEffectPlugin&>(plugin).SelectSlot(1); }},
        {"a project's", [&] { plugin.LoadFromChunk(project.data(), project.size()); }},
    };
    for (const auto& [source, choose] : ways) {
        SCOPED_TRACE(source);
        Click("DrawSourceAnalysis");
        EXPECT_EQ(Enabled(), "x...");
        const std::vector<uint8_t> same = Save();  // as hosts load it again when they play
        plugin.LoadFromChunk(same.data(), same.size());
        Tick();
        EXPECT_TRUE(Find<YButton>("DrawSourceAnalysis").IsSwitched());
        choose();
        Tick();
        EXPECT_FALSE(Find<YButton>("DrawSourceAnalysis").IsSwitched());
        EXPECT_TRUE(Button(Target).IsEnabled());
    }
}

TEST_F(AnalysisEditor, OpeningAndClosingLeavesTheProjectAlone) {
    Click("Analyzer");
    const auto project = Save();
    CloseEditor();
    OpenEditor();
    EXPECT_FALSE(Find<YButton>("Analyzer").IsSwitched());
    EXPECT_EQ(Save(), project);
    Click("Fill");
    EXPECT_TRUE(effect.CopySettings().analyzer.Enabled);
}

}  // namespace
