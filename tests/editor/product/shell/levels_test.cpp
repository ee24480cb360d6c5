#include <ebur128.h>

#include <numeric>

#include "base/streams/temporary_folder.h"
#include "editor/product/shell/shell_test.h"
#include "recordings/noise.h"
#include "recordings/wav_writer.h"
#include "support/desktop/x_desktop.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/prompts/progress_window.h"

// What the editor says about levels and does to them, judged by other people's tools.

namespace {

class Levels : public ShellTest {
protected:
    Levels() {
        Begin();
        TypeBand("3000", "12");
    }

    std::vector<float> Play(std::vector<float> left) {  // whole ticks of it
        std::vector<float> right = left;
        for (size_t done = 0; done < left.size(); done += kSamplesPerTick) {
            float* channels[kYMaxChannels] = {&left[done], &right[done]};
            plugin->ProcessBlock(channels, channels, kSamplesPerTick, true);
        }
        return left;
    }
    double AddedLoudness() {
        Play(noise);
        return Loudness(Play(noise)) - Loudness(noise);
    }

    void ClickSetWhileItPlays() {
        YEventTarget host;
        auto next = noise.begin();
        Module()->OnTick.AddHandler(host, [&] {
            if (next == noise.end()) next = noise.begin();
            Play({next, next + kSamplesPerTick});
            next += kSamplesPerTick;
        });
        patient = true;
        Click("SetAGC");
    }
    // There is one, and afterwards it still has its band.
    void SetForAllPresets(const std::function<void()>& meanwhile) {
        Boost("6");
        plugin->Presets().Library().Change([&](YXMLItem& root) {
            root.Clear();
            plugin->StorePreset(*root.AddSubItem(kYPresetElement));
        });
        const double boost = plugin->GetParameter(IndexOf("Gain 6"));
        Then(meanwhile);
        Hold(YKeyFlag::Ctrl | YKeyFlag::Alt | YKeyFlag::Shift);
        ClickSetWhileItPlays();
        Hold(0);
        ASSERT_TRUE(plugin->Presets().LoadPresetByIndex(0));
        EXPECT_EQ(plugin->GetParameter(IndexOf("Gain 6")), boost);
    }

    static double Loudness(const std::vector<float>& samples) {
        ebur128_state* meter = ebur128_init(1, kRate, EBUR128_MODE_I);
        ebur128_add_frames_float(meter, samples.data(), samples.size());
        double loudness = 0;
        ebur128_loudness_global(meter, &loudness);
        ebur128_destroy(&meter);
        return loudness;
    }
    static double PeakBySox(const std::vector<float>& samples) {
        const TemporaryFolder folder;
        const std::string file = folder.path / "sound.wav", label = "Pk lev dB";
        WriteWav(file, {samples}, kRate);
        const std::string statistics = XDesktop::Run("sox " + file + " -n stats 2>&1");
        return std::stod(statistics.substr(statistics.find(label) + label.size()));
    }

    std::vector<float> noise = PinkNoise(100 * kSamplesPerTick, 1);
};

TEST_F(Levels, InAndOutReadWhatSoxFinds) {
    Click("RightPanel_Collapse");
    Tick();
    std::vector<float> input = noise;
    input.resize(2 * noise.size());  // the latency and the filters' ringing
    const std::vector<float> output = Play(input);
    Tick(2);
    EXPECT_NEAR(Reading("In"), PeakBySox(input), 0.1);
    EXPECT_NEAR(Reading("Out"), PeakBySox(output), 0.1);
}

TEST_F(Levels, InAndOutShowAnImpulseInTheSameTickInEveryMode) {
    for (int mode = 0; mode < (kLinearPhaseEdition ? 3 : 1); ++mode) {
        Begin();
        Click("RightPanel_Collapse");
        Play(std::vector<float>(kSamplesPerTick));
        if (kLinearPhaseEdition) Effect().Info().descriptions[kMode].value = mode;
        Effect().Info().full_update_pending = true;
        Play(std::vector<float>(noise.size()));
        Tick();
        const auto shows_it = [&](const YString& meter) {
            return Find<YButton>(meter + "_Content").GetContent().GetText() == YString("-6.02");
        };
        std::vector<float> block(kSamplesPerTick);
        block[0] = 0.5f;
        int ticks = 0;
        for (; ticks < 100 && !shows_it("In") && !shows_it("Out"); ++ticks) {
            Play(std::exchange(block, std::vector<float>(kSamplesPerTick)));
            Tick();
        }
        EXPECT_TRUE(shows_it("In") && shows_it("Out")) << "mode " << mode << ", tick " << ticks;
        EXPECT_EQ(ticks > 20, kLinearPhaseEdition);
    }
}

TEST_F(Levels, PanicRestartsProcessingSoThatInAndOutForgetTheirMaxima) {
    Click("RightPanel_Collapse");
    Tick();
    std::vector<float> played = noise;
    played.resize(2 * noise.size());
    Play(played);
    Tick(2);
    const double in = Reading("In"), out = Reading("Out");
    ClickInCaption("Panic");
    Tick(2);
    for (float& sample : played) sample *= 0.1f;
    Play(played);
    Tick(2);
    EXPECT_NEAR(Reading("In"), in - 20, 0.1);
    EXPECT_NEAR(Reading("Out"), out - 20, 0.1);
}

TEST_F(Levels, WithAGCNoiseLeavesAsLoudAsItCame) {
    EXPECT_GT(AddedLoudness(), 3);
    Click(At(Find("AGC"), {8, 8}));
    EXPECT_NEAR(AddedLoudness(), 0, 0.5);
}

TEST_F(Levels, AfterSetNoiseLeavesAsLoudAsItCame) {
    ClickSetWhileItPlays();
    ASSERT_EQ(Stored("AGC"), "0");
    EXPECT_NEAR(AddedLoudness(), 0, 0.5);
}

TEST_F(Levels, AfterSetForAllPresetsEachIsAsLoud) {
    for (const char* gain : {"12", "-12"}) {
        TypeBand("3000", YString::Widen(gain));
        ClickInCaption("PresetsButton");
        Then([&] {
            Type(YString::Widen(gain));
            Click("Ok");
        });
        Click("listbox_add");
    }
    Hold(YKeyFlag::Ctrl | YKeyFlag::Alt | YKeyFlag::Shift);
    ClickSetWhileItPlays();
    Hold(0);
    Click(At(Find("AGC"), {8, 8}));  // it has been switched on, and would level them, too
    EXPECT_NEAR(AddedLoudness(), 0, 0.5);
    ClickInCaption("PresetPrevious");
    EXPECT_NEAR(AddedLoudness(), 0, 0.5);
}

TEST_F(Levels, SetHearsAWholeBarAndNotItsLastBeat) {
    for (size_t i = 0; i < noise.size(); ++i) {  // one note that is boosted, then a longer one that isn't
        const double frequency = i % (60 * kSamplesPerTick) < 10 * kSamplesPerTick ? 3000 : 400;
        noise[i] = static_cast<float>(0.05 * std::sin(2 * M_PI * frequency / kRate * static_cast<double>(i)));
    }
    noise.resize(60 * kSamplesPerTick);
    ClickSetWhileItPlays();
    const std::vector<float> bar = noise;
    for (int i = 0; i < 5; ++i) noise.insert(noise.end(), bar.begin(), bar.end());
    EXPECT_NEAR(AddedLoudness(), 0, 1);
    EXPECT_FALSE(plugin->ProcessingSettings().gain_listening);
}

TEST_F(Levels, SetTellsWhenTheHostPlaysOnlySilence) {
    std::ranges::fill(noise, 0.0f);
    std::string told;
    const std::function<void()> read = [&] {
        if (dynamic_cast<YProgressWindow*>(TopWindow())) return Then(read);
        told = Find<YStatic>("Info").GetContent().GetText().UTF8();
        EXPECT_FALSE(plugin->ProcessingSettings().gain_listening) << "while the user reads";
        Click(kOk);
    };
    Then(read);
    ClickSetWhileItPlays();
    EXPECT_EQ(told, "Nothing was heard.");
}

// What is heard then says nothing about the bands.
TEST_F(Levels, SetLeavesAllGainsAloneWhileAnAnalysisRuns) {
    Automate("Gain", "-6");
    const double gain = plugin->GetParameter(IndexOf("Gain"));
    plugin->Presets().Library().Change([&](YXMLItem& root) {
        root.Clear();
        plugin->StorePreset(*root.AddSubItem(kYPresetElement));
    });
    Effect().ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target);
    for (const bool agc : {false, true}) {
        plugin->ChangeProcessing([agc](YProcessingSettings& settings) { settings.gain_compensation = agc; });
        Play(noise);
        for (const YKeyFlags keys : {0, YKeyFlag::Ctrl | YKeyFlag::Alt | YKeyFlag::Shift}) {
            Then([this] { Click(kOk); });  // the box that says why
            Hold(keys);
            ClickSetWhileItPlays();
            Hold(0);
            EXPECT_EQ(plugin->GetParameter(IndexOf("Gain")), gain)
                << "AGC: " << agc << ", all presets: " << (keys != 0);
        }
    }
    ASSERT_TRUE(plugin->Presets().LoadPresetByIndex(0));
    EXPECT_EQ(plugin->GetParameter(IndexOf("Gain")), gain);
}

TEST_F(Levels, SetLeavesGainAndAGCOfAProjectThatIsLoadedMeanwhile) {
    std::vector<uint8_t> project;
    plugin->ChangeProcessing([](YProcessingSettings& settings) { settings.gain_compensation = true; });
    plugin->StoreToChunk(project);
    Begin();
    Then([&] { plugin->LoadFromChunk(project.data(), project.size()); });
    ClickSetWhileItPlays();
    EXPECT_EQ(plugin->GetParameter(IndexOf("Gain")), 0.5);
    EXPECT_TRUE(plugin->ProcessingSettings().gain_compensation);
}

TEST_F(Levels, SetLeavesTheUsersAGCToASlotThatIsSelectedAndAProjectThatIsSavedMeanwhile) {
    Then([&] {
        EXPECT_EQ(Stored("AGC"), "0");
        plugin->SelectSlot(1);
    });
    ClickSetWhileItPlays();
    EXPECT_EQ(Stored("AGC"), "0");
    EXPECT_NEAR(AddedLoudness(), 0, 0.1);  // in that slot, which Set has not heard
}

TEST_F(Levels, SetWaitsWhileItAsksWhetherToCancel) {
    for (const bool cancels : {false, true}) {
        plugin->SetOutputGain(1);
        Then([&] {
            Wait(2000);
            Then([&] {
                Wait(5000);
                Click(cancels ? kOk : kNo);
            });
            Click("cancel");
        });
        ClickSetWhileItPlays();
        EXPECT_EQ(plugin->GetParameter(IndexOf("Gain")) == 0.5, cancels);
    }
}

// All instances share one thread, and a dialog that was opened later returns first.
TEST_F(Levels, SetEndsInTimeWhileAnotherInstanceShowsADialog) {
    const std::unique_ptr<Plugin> other = NewInstance();
    Then([&] {
        ASSERT_TRUE(other->EditorHost()->Open(0));
        Then([&] {
            Wait(5000);
            EXPECT_NEAR(AddedLoudness(), 0, 0.5);
            EXPECT_NE(plugin->GetParameter(IndexOf("Gain")), 0.5);
            EXPECT_FALSE(plugin->ProcessingSettings().gain_listening);
            plugin->SetOutputGain(1);
            Wait(5000);
            Click("cancelbutton");
        });
        Click("Morph");
    });
    ClickSetWhileItPlays();
    EXPECT_EQ(plugin->GetParameter(IndexOf("Gain")), 0.5) << "what the user has chosen since";
}

TEST_F(Levels, SetForAllPresetsStoresNothingThatTheUserTurnsWhileAnotherInstanceShowsADialog) {
    const std::unique_ptr<Plugin> other = NewInstance();
    SetForAllPresets([&] {
        ASSERT_TRUE(other->EditorHost()->Open(0));
        Then([&] {
            Wait(5000);
            Boost("20");
            Click("cancelbutton");
        });
        Click("Morph");
    });
    plugin->ChangeProcessing([](YProcessingSettings& settings) { settings.gain_compensation = false; });
    EXPECT_NEAR(AddedLoudness(), 0, 0.5);
}

TEST_F(Levels, SetForAllPresetsStoresNothingThatTheHostLoadsMeanwhile) {
    SetForAllPresets([&] {
        Boost("20");
        const std::vector<uint8_t> project = Save();
        EXPECT_TRUE(plugin->LoadFromChunk(project.data(), project.size()));
    });
}

// What a user does while the AGC is on. A low band that rings for long shows best what it has heard too early.
class WithAGC : public Levels {
protected:
    struct Action {
        std::string name;
        std::function<void()> act;
    };

    void BeginSettled(const YString& gain) {
        Begin();
        Automate("Frequency 6", "40");
        Automate("Q 6", "10");
        Automate("Gain 6", "12");
        Automate("Gain", gain);
        SwitchAGC();
        Hear(3.5);
    }
    void SwitchAGC() { Click(At(Find("AGC"), {8, 8})); }
    void Listen() {
        Hold(YKeyFlag::Shift);
        MoveTo(At("Graph"));
        Press();
        Hold(0);
        Hear(0.8);
        Release();
    }
    void Analyse() {
        Effect().ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target);
        Hear(0.8);
        Effect().ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target);
    }
    void SetMode(int mode) {
        Effect().Info().descriptions[kMode].value = mode;
        Effect().Info().full_update_pending = true;
    }
    double Gain() { return 48 * plugin->GetParameter(IndexOf("Gain")) - 24; }

    // Plays on for some seconds, and gives the loudest 20 ms of them in dB.
    double Hear(double seconds) {
        constexpr int kWindow = kRate / 50;
        std::vector<float> heard;
        for (int tick = 0; tick < 40 * seconds; ++tick) {
            const auto next = noise.begin() + next_tick_++ % 100 * kSamplesPerTick;
            const std::vector<float> block = Play({next, next + kSamplesPerTick});
            heard.insert(heard.end(), block.begin(), block.end());
            if (tick % 4 == 0) Tick();
        }
        double loudest = 0;
        for (size_t start = 0; start + kWindow <= heard.size(); start += kWindow / 4) {
            const std::span part(&heard[start], kWindow);
            loudest = std::max(loudest, std::inner_product(part.begin(), part.end(), part.begin(), 0.0));
        }
        return 10 * std::log10(loudest / kWindow);
    }

private:
    int next_tick_ = 0;
};

TEST_F(WithAGC, NoClickMakesABurstOrMisleadsSet) {
    std::vector<Action> actions = {
        {"nothing", [] {}},
        {"AGC off and on", [this] { SwitchAGC(), SwitchAGC(); }},
        {"limiter", [this] { Click("Limiter"); }},
        {"channel mode", [this] { Click("ChannelMode"), Choose("Mid + Side"); }},
        {"upsampling", [this] { Wheel(At("upsampling"), 1); }},
        {"the host restarts it", [this] { plugin->InitProcessing(); }},
        {"listening to a frequency", [this] { Listen(); }},
        {"listening to a band",
         [this] {
             Effect().Equalizer().Listen({.AutoListenEnabled = true, .ListenBand = 5});
             Hear(0.8);
             Effect().Equalizer().Listen({});
         }},
        {"an analysis", [this] { Analyse(); }},
        {"six clicks on Set",
         [this] {
             for (int i = 0; i < 6; ++i) Click("SetAGC");
         }},
    };
    for (const auto& [from, to] : {std::pair{0, 1}, {1, 2}, {2, 0}, {0, 2}, {2, 1}, {1, 0}}) {
        if (!kLinearPhaseEdition) break;
        const auto change = [this, from = from, to = to] { SetMode(from), Hear(3), SetMode(to); };
        actions.push_back({"mode " + std::to_string(from) + " to " + std::to_string(to), change});
    }
    for (const Action& action : actions) {
        for (const double seconds_until_set : {0.1, 0.9}) {
            BeginSettled("-12");
            double usual = Hear(1);
            action.act();
            double loudest = Hear(seconds_until_set);
            ClickSetWhileItPlays();
            const double gain = Gain();
            loudest = std::max(loudest, Hear(3));
            usual = std::max(usual, Hear(1));
            ClickSetWhileItPlays();
            const auto place = testing::Message() << action.name << ", Set after " << seconds_until_set << " s";
            EXPECT_LT(loudest, usual + 3) << place;
            EXPECT_NEAR(gain, Gain(), 1) << place;
        }
    }
}

TEST_F(WithAGC, NeitherTheBeginNorTheEndOfAnAnalysisMakesABurst) {
    for (const char* band_gain : {"-24", "24"}) {
        BeginSettled("12");
        Automate("Frequency 6", "200");
        Automate("Q 6", "0.1");
        Automate("Gain 6", YString::Widen(band_gain));
        Hear(3);
        const double usual = Hear(1);
        for (const char* moment : {"begin", "end"}) {
            Effect().ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target);
            EXPECT_LT(Hear(2), usual + 3) << band_gain << " dB, " << moment;
        }
    }
}

TEST_F(WithAGC, NobodyHearsSet) {
    for (const int upsampling : {1, 2}) {
        for (const bool band_moves : {false, true}) {  // then the effect gets the blocks in short pieces
            const auto play = [&](int block) {
                if (band_moves) Automate("Frequency 6", block % 2 ? YString("40") : YString("45"));
                return PlayBlock();
            };
            BeginSettled("-12");
            plugin->SetUpsampling(upsampling);
            for (int i = 0; i < 200; ++i) play(i);
            const double before = play(0);
            Click("SetAGC");
            for (int i = 1; i < 20; ++i) {
                EXPECT_NEAR(play(i), before, 0.2) << upsampling << "x, band moves: " << band_moves << ", block " << i;
            }
        }
    }
}

}  // namespace
