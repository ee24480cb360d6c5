#include <ebur128.h>

#include <map>
#include <numeric>

#include "audio/modulation/modulation.h"
#include "editor/equalizer/band_point_graph.h"
#include "editor/panels/gain_listening.h"
#include "editor/product/shell/shell_test.h"
#include "recordings/noise.h"
#include "support/desktop/x_desktop.h"
#include "ui/graphs/graph_editor.h"

// The music goes on while somebody works in the editor: the old sound goes over into the new one, and nothing else is
// heard. What plays is a bar that repeats, so that each moment can be compared with the same one of another bar.

namespace {

using Samples = std::vector<float>;

constexpr int kRate = 44100, kBar = 2 * kRate;

// --- what plays ---

Samples WithLevel(double db, Samples bar) {
    const double energy = std::inner_product(bar.begin(), bar.end(), bar.begin(), 0.0);
    const double factor = std::pow(10, db / 20) / std::sqrt(energy / kBar);
    for (float& sample : bar) sample *= static_cast<float>(factor);
    return bar;
}

Samples Noise() { return WithLevel(-12, PinkNoise(kBar, 1)); }

Samples DeepBass() {
    Samples bar = PinkNoise(kBar, 1);
    for (int i = 0; i < kBar; ++i) bar[i] += static_cast<float>(std::sin(2 * M_PI * 25 * i / kRate));
    return WithLevel(-12, bar);
}

Samples Tone() {
    Samples bar;
    for (int i = 0; i < kBar; ++i) bar.push_back(static_cast<float>(std::sin(2 * M_PI * 300 * i / kRate)));
    return WithLevel(-12, bar);
}

// Chords that die away, and a pause. Their notes are low and begin softly, so that every click stands out.
Samples Music() {
    constexpr double kChords[][3] = {{82, 330, 988},  {110, 440, 1319}, {98, 392, 1175}, {123, 494, 1480},
                                     {82, 415, 1245}, {110, 554, 1661}, {65, 523, 1568}};
    constexpr double kLength = 0.25, kAttack = 0.02, kRelease = 0.04;  // s
    Samples bar;
    for (const auto& chord : kChords) {
        for (int i = 0; i < kLength * kRate; ++i) {
            const double time = static_cast<double>(i) / kRate;
            const double begun = std::min(time / kAttack, 1.0), left = std::min((kLength - time) / kRelease, 1.0);
            const double envelope = std::pow(std::sin(M_PI / 2 * begun) * std::sin(M_PI / 2 * left), 2);
            double sum = 0;
            for (const double note : chord) sum += std::sin(2 * M_PI * note * time);
            bar.push_back(static_cast<float>(envelope * std::exp(-4 * time) * sum));
        }
    }
    bar.resize(kBar);
    return WithLevel(-12, bar);
}

// Hits of 50 ms, one a second, and silence between them
Samples DryPercussion() {
    constexpr double kLength = 0.05;
    Samples bar(kBar);
    for (const int hit : {0, kRate}) {
        for (int i = 0; i < kLength * kRate; ++i) {
            const double time = static_cast<double>(i) / kRate;
            const double envelope = std::exp(-60 * time) * std::min({1.0, time / 0.001, (kLength - time) / 0.005});
            bar[hit + i] = static_cast<float>(0.5 * envelope * std::sin(2 * M_PI * 200 * time));
        }
    }
    return bar;
}

// --- how it is judged ---

double LoudnessOf(std::span<const float> bar) {
    ebur128_state* meter = ebur128_init(1, kRate, EBUR128_MODE_I);
    for (int i = 0; i < 2; ++i) ebur128_add_frames_float(meter, bar.data(), bar.size());
    double loudness = 0;
    ebur128_loudness_global(meter, &loudness);
    ebur128_destroy(&meter);
    return loudness;
}

// What is heard from one settled bar to another. These begin at the samples `before` and `after`, with some more of the
// same sound around each. What is judged begins at `from`. All answers are in dB.
class Change {
public:
    static constexpr int kMargin = 1000;  // samples: so much more

    Change(std::span<const float> heard, int before, int after) : heard_(heard), before_(before), after_(after) {
        energy_.push_back(0);
        for (const float sample : heard) energy_.push_back(energy_.back() + sample * sample);
        loudest_ = std::max(Loudest(before, before + kBar), Loudest(after, after + kBar));
    }

    // By how much 5 ms are quieter than both bars are there
    double Gap(int from) const {
        constexpr int kShort = kRate / 200;
        constexpr double kAudible = -50;
        double deepest = 0;
        for (int start = from; start < after_; start += kShort / 2) {
            double usual = INFINITY;
            for (const int bar : {before_, after_}) {
                const int same = bar + ((start - bar) % kBar + kBar) % kBar;
                for (const int shift : {-kShort, 0, kShort}) {  // each filter delays in its own way
                    usual = std::min(usual, Level(same + shift, kShort));
                }
            }
            if (usual > kAudible) deepest = std::max(deepest, usual - Level(start, kShort));
        }
        return deepest;
    }
    // By how much 20 ms are louder than the loudest of both bars
    double Burst(int from) const { return Loudest(from, after_) - loudest_; }
    // The highest step that neither bar has, compared with the loudest 20 ms
    double Click(int from) const {
        const double usual = std::max(Steepest(before_, before_ + kBar), Steepest(after_, after_ + kBar));
        const double steepest = Steepest(from - 4, after_);  // the first sample may be a step already
        return steepest > 2 * usual ? 20 * std::log10(steepest) - loudest_ : -INFINITY;
    }

private:
    double Level(int start, int count) const {
        return 10 * std::log10((energy_[start + count] - energy_[start]) / count + 1e-12);
    }
    double Loudest(int start, int end) const {
        constexpr int kWindow = kRate / 50;
        double loudest = -INFINITY;
        for (; start + kWindow <= end; start += kWindow / 4) loudest = std::max(loudest, Level(start, kWindow));
        return loudest;
    }
    double Steepest(int start, int end) const {  // the height of a step; low notes give next to nothing
        float steepest = 0;
        for (const float* x = &heard_[start]; x + 4 < &heard_[end]; ++x) {
            steepest = std::max(steepest, std::fabs(x[0] - 4 * x[1] + 6 * x[2] - 4 * x[3] + x[4]) / 3);
        }
        return steepest;
    }

    std::span<const float> heard_;
    int before_, after_;
    std::vector<double> energy_;  // of all samples before each
    double loudest_;
};

class PlayingOn : public ShellTest {
protected:
    static void Nothing() {}

    void Begin(Samples bar, int block) {
        ShellTest::Begin();
        plugin->HostSetup().longest_block = block;
        plugin->InitProcessing();
        bar_ = std::move(bar);
        block_ = block;
        Module()->OnTick.AddHandler(Editor(), [this] {
            if (host_plays) Play(static_cast<double>(kSamplesPerTick) / kRate);
            CloseMessage();
        });
        patient = true;
    }
    void Play(double seconds) {
        due_ += static_cast<int>(seconds * kRate);
        for (; due_ >= block_; due_ -= block_) {
            Samples left, right;
            for (int i = 0; i < block_; ++i, ++next_) {
                left.push_back(bar_[next_ % kBar]);
                right.push_back(bar_[(next_ + right_ahead) % kBar]);
            }
            float* channels[kYMaxChannels] = {left.data(), right.data()};
            plugin->ProcessBlock(channels, channels, block_, true);
            heard_.insert(heard_.end(), left.begin(), left.end());
        }
    }
    void PlayUntilSettled() {
        Tick(4);
        Play(4);
    }

    double HeardLevel(double seconds) {  // of the next ones, in dB
        heard_.clear();
        Play(seconds);
        return 10 * std::log10(std::inner_product(heard_.begin(), heard_.end(), heard_.begin(), 0.0) / heard_.size());
    }

    // What is heard of a change beside the sounds before and after it; empty when nothing is. The user does `turn`
    // first, and wants to hear whatever that makes of the sound.
    std::string FaultsOf(const std::function<void()>& change, const std::function<void()>& turn = Nothing) {
        constexpr double kMargin = static_cast<double>(Change::kMargin) / kRate, kBarAndMore = 2 + 3 * kMargin;
        Play(static_cast<double>(kBar - next_ % kBar) / kRate);  // so that it comes while a chord sounds
        heard_.clear();
        Play(kBarAndMore);
        turn();
        const int from = static_cast<int>(heard_.size());
        change();
        PlayUntilSettled();
        const int after = static_cast<int>(heard_.size()) + Change::kMargin;
        Play(kBarAndMore);

        const Change heard(heard_, Change::kMargin, after);
        added_loudness = LoudnessOf({&heard_[after], static_cast<size_t>(kBar)}) - LoudnessOf(bar_);
        std::string faults;
        const auto judge = [&](const char* fault, double size, double limit) {
            if (size > limit) faults += fault + std::to_string(std::lround(size)) + " dB ";
        };
        judge("gap ", heard.Gap(from), deepest_gap);
        judge("burst ", heard.Burst(from), highest_burst);
        judge("click ", heard.Click(from), -30);
        return faults;
    }

    void SwitchAGC() { Click(At(Find("AGC"), {8, 8})); }
    void SetBand(const char* frequency, const char* q, const char* gain) {
        Automate("Frequency 6", YString::Widen(frequency));
        Automate("Q 6", YString::Widen(q));
        Automate("Gain 6", YString::Widen(gain));
    }
    // Of the second slot; then the first one is chosen.
    void SetOtherSlot(const char* frequency, const char* q, const char* boost, const char* gain = "0") {
        plugin->SelectSlot(1);
        SetBand(frequency, q, boost);
        SetGain(gain);
        plugin->SelectSlot(0);
    }
    void SetGain(const char* gain) { Automate("Gain", YString::Widen(gain)); }

    bool host_plays = true;
    int right_ahead = 0;                         // samples
    double highest_burst = 3, deepest_gap = 10;  // dB that are no fault
    double added_loudness = 0;                   // by the plug-in, after the last change

private:
    void CloseMessage() {  // "Nothing was heard."
        if (closes_message_ || TopWindow()->GetCaptionText() != YString("Information")) return;
        closes_message_ = true;
        Then([this] {
            Click(kOk);
            closes_message_ = false;
        });
    }

    Samples bar_, heard_;
    int block_ = 0, due_ = 0, next_ = 0;
    bool closes_message_ = false;
};

// --- whatever a user chooses ---

class Choices : public PlayingOn {
protected:
    struct Sound {
        const char *frequency, *boost, *gain;
    };

    // Chooses the second sound and then the first one again, in every way that there is.
    void ChooseInTurn(const Sound& first, const Sound& second, bool agc) {
        const struct {
            const char* name;
            std::function<void(int sound)> choose;
        } choices[] = {
            {"slot", [&](int sound) { ClickItem("presets", sound); }},
            {"slots in quick succession",
             [&](int sound) {
                 for (const int each : {sound, 1 - sound, sound}) {
                     plugin->SelectSlot(each);
                     Play(0.015);
                 }
             }},
            {"A/B", [&](int) { Click("AB"); }},
            {"preset", [&](int sound) { ClickForOnlyPreset("PresetNext", sound); }},
            {"Random", [&](int sound) { ClickForOnlyPreset("PresetRandom", sound); }},
            {"Paste",
             [&](int sound) {
                 others_[sound]->CopySettingsToClipboard();
                 Click("cp_paste");
             }},
            {"program",
             [&](int sound) {
                 const uint8_t message[] = {0xC0, static_cast<uint8_t>(sound), 0};
                 plugin->ProcessMIDIEvent(0, message);
             }},
            {"project",
             [&](int sound) {
                 std::vector<uint8_t> project;
                 EXPECT_TRUE(others_[sound]->StoreToChunk(project));
                 EXPECT_TRUE(plugin->LoadFromChunk(project.data(), project.size()));
             }},
            // From "Linear-phase", which only one edition has
            {"mode Normal", [&](int sound) { TurnMode(sound ? -1 : 1); }},
            {"mode FFT", [&](int sound) { TurnMode(sound ? 1 : -1); }},
            {"AGC", [&](int) { SwitchAGC(); }},
            {"Limiter", [&](int) { Click("Limiter"); }},
            {"Set", [&](int) { Click("SetAGC"); }},
        };
        XDesktop::Get();  // has the clipboard
        for (const auto& [sound_name, bar] : {std::pair{"noise", Noise()}, {"music", Music()}}) {
            for (const int block : {64, 1024}) {
                Begin(bar, block);
                if (agc) SwitchAGC();
                Prepare({first, second});
                for (const auto& choice : choices) {
                    for (const int sound : {1, 0}) {
                        EXPECT_EQ(FaultsOf([&] { choice.choose(sound); }), "")
                            << choice.name << (sound ? "" : " back") << ", " << sound_name << " in blocks of " << block;
                    }
                }
            }
        }
    }

private:
    // Slots A and B have the sounds, and so have two other instances, from which settings are taken.
    void Prepare(const std::array<Sound, 2>& sounds) {
        for (const int i : {1, 0}) {
            ClickItem("presets", i);
            SetBand(sounds[i].frequency, "0.5", sounds[i].boost);
            SetGain(sounds[i].gain);
            others_[i] = plugin->MakeTwin();
        }
        PlayUntilSettled();
    }
    void ClickForOnlyPreset(const YString& button, int sound) {
        plugin->Presets().Library().Change([&](YXMLItem& root) {
            root.Clear();
            others_[sound]->StorePreset(*root.AddSubItem(kYPresetElement));
        });
        ClickInCaption(button);
    }
    void TurnMode(int notches) {
        if (kLinearPhaseEdition) Wheel(At("mode"), notches);
    }

    std::array<std::unique_ptr<Plugin>, 2> others_;
};

// Both sounds are about as loud, though their Gains are far apart.
TEST_F(Choices, MakeNoGapBurstOrClick) { ChooseInTurn({"1000", "-18", "8"}, {"150", "18", "-12"}, false); }

// It needs gains for them that are far apart.
TEST_F(Choices, MakeNoGapBurstOrClickWithAGC) { ChooseInTurn({"150", "18", "-12"}, {"1500", "15", "6"}, true); }

// Both slots are about as loud, but only with everything that belongs to them.
TEST_F(PlayingOn, EachSlotSoundsAsItIsUntilTheOtherComes) {
    struct Slot {
        const char *frequency, *boost, *type, *gain, *dry_wet, *saturation;
    };
    const struct {
        const char* name;
        Slot first, second;
        bool agc = false;
    } cases[] = {
        {"one without its bands", {"300", "-24", "Peak", "20", "100", "0"}, {"300", "-24", "Peak", "0", "0", "0"}},
        {"a half-dry one without bass",
         {"3000", "0", "High-pass (12 dB/oct)", "0", "50", "0"},
         {"300", "0", "Peak", "-6", "100", "0"}},
        {"a mostly wet one", {"300", "-24", "Peak", "12", "80", "0"}, {"300", "0", "Peak", "0", "100", "0"}},
        {"a saturated one", {"300", "24", "Peak", "0", "100", "100"}, {"300", "0", "Peak", "6", "100", "0"}},
        {"a saturated one, with AGC",
         {"300", "24", "Peak", "0", "100", "100"},
         {"300", "18", "Peak", "0", "100", "0"},
         true},
    };
    for (const auto& [name, first, second, agc] : cases) {
        Begin(Tone(), 64);
        if (agc) SwitchAGC();
        for (const int slot : {1, 0}) {
            const Slot& it = slot ? second : first;
            ClickItem("presets", slot);
            Automate("Type 6", YString::Widen(it.type));
            SetBand(it.frequency, "0.1", it.boost);
            SetGain(it.gain);
            Automate("Dry/wet", YString::Widen(it.dry_wet));
            Automate("Soft saturation", YString::Widen(it.saturation));
        }
        PlayUntilSettled();
        for (const int slot : {1, 0}) {
            const std::string faults = FaultsOf([&] { ClickItem("presets", slot); });
            if (agc) {  // it can't know what a saturation takes away, so the sound is quieter for a moment
                EXPECT_EQ(faults.find("burst"), std::string::npos) << name << ", to " << slot;
            } else {
                EXPECT_EQ(faults, "") << name << ", to " << slot;
            }
        }
    }
}

// What "Equalize", "Reset" and "Invert" do
TEST_F(PlayingOn, OtherBandsAreThereAtOnceInEveryMode) {
    for (const int notches : {0, -1, 1}) {  // from "Linear-phase"
        for (const bool agc : {false, true}) {
            Begin(Tone(), 64);
            if (agc) SwitchAGC();
            if (kLinearPhaseEdition) Wheel(At("mode"), notches);
            SetBand("300", "0.5", "9");
            PlayUntilSettled();
            const double before = HeardLevel(0.25);
            Effect().Equalizer().EditBands([](std::span<BandPoint> bands) { bands[5].Y = -9; });
            Play(0.06);
            EXPECT_NEAR(HeardLevel(0.25) - before, agc ? 0 : -18, 0.5) << notches << (agc ? ", with AGC" : "");
        }
    }
}

TEST_F(PlayingOn, NobodyHearsTheWayToOtherBandsHoweverLongTheBlocks) {
    Begin(Tone(), 4096);
    SetBand("50", "0.5", "24");
    PlayUntilSettled();
    EXPECT_EQ(FaultsOf([&] { Effect().Equalizer().EditBands([](std::span<BandPoint> bands) { bands[5].X = 4; }); }),
              "");
}

// In normal quality, Normal needs a filter behind the effect, which the other modes don't.
TEST_F(PlayingOn, AModeComesWithoutAClickWhileItIsUpsampled) {
    if (!kLinearPhaseEdition) GTEST_SKIP() << "has no modes";
    for (const int block : {64, 1024}) {
        Begin(Tone(), block);
        plugin->ChangeProcessing([](auto& settings) {
            settings.upsampling = 3;
            settings.high_quality_upsampling = false;
        });
        PlayUntilSettled();
        for (const int notches : {-1, 1}) {
            EXPECT_EQ(FaultsOf([&] { Wheel(At("mode"), notches); }), "")
                << (notches < 0 ? "to" : "from") << " Normal, blocks of " << block;
        }
    }
}

TEST_F(PlayingOn, WithTheAGCWhatJumpsIsSoonLevelAgain) {
    constexpr double kSoon = 0.6 + (kLinearPhaseEdition ? 1.2 : 0);  // what a late filter plays comes that much later
    const auto edit = [&](const std::function<void(BandPoint&)>& change) { Effect().Equalizer().EditBand(5, change); };
    const struct {
        const char* name;
        bool in_normal;
        std::function<void()> change;
        YChannelMode channels = YChannelMode::LeftRight;
    } cases[] = {
        {"a band is turned down", false, [&] { edit([](BandPoint& band) { band.Y = 0; }); }},
        {"a band is switched off", false, [&] { edit([](BandPoint& band) { band.Enabled = false; }); }},
        {"a band gets another type", false,
         [&] { edit([](BandPoint& band) { band.type = YAudioFilters::FilterType::HighPass; }); }},
        {"a controller moves a band at once", false, [&] { plugin->DriveParameter(IndexOf("Gain 6"), 0.5); }},
        {"Dry/wet", false, [&] { Automate("Dry/wet", "0"); }},
        {"Set while a band is switched off", false,
         [&] {
             YTakeOverCompensation(*plugin);
             edit([](BandPoint& band) { band.Enabled = false; });
         }},
        {"Set on the left side", false, [&] { Click("SetAGC"); }, YChannelMode::Left},
        {"Set on the left side while a band is switched off", false,
         [&] {
             YTakeOverCompensation(*plugin);
             edit([](BandPoint& band) { band.Enabled = false; });
         },
         YChannelMode::Left},
    };
    for (const auto& each : cases) {
        for (const int block : {64, 4096}) {
            Begin(Noise(), block);
            SwitchAGC();
            plugin->ChangeProcessing([&](auto& settings) { settings.channel_mode = each.channels; });
            if (kLinearPhaseEdition && each.in_normal) Wheel(At("mode"), -1);
            SetBand("1000", "0.1", "24");
            PlayUntilSettled();
            const BandPoint band = Effect().Equalizer().TakeSnapshot().bands[5];
            const auto place = testing::Message() << each.name << ", blocks of " << block;
            const auto faults_soon_after = [&](const std::function<void()>& change) {
                return FaultsOf(Nothing, [&] {
                    change();
                    Play(kSoon);
                });
            };
            EXPECT_EQ(faults_soon_after(each.change), "") << place;
            EXPECT_EQ(faults_soon_after([&] { edit([&](BandPoint& now) { now = band; }); }), "")
                << place << ", and back";
        }
    }
}

TEST_F(PlayingOn, WithTheAGCABandThatIsSwitchedOrTypedMakesNoBurst) {
    const struct {
        const char* name;
        void (*change)(BandPoint& band);
    } cases[] = {
        {"switched off", [](BandPoint& band) { band.Enabled = false; }},
        {"switched on", [](BandPoint& band) { band.Enabled = true; }},
        {"typed lower", [](BandPoint& band) { band.Y = 0; }},
        {"typed higher", [](BandPoint& band) { band.Y = 18; }},
        {"of another type", [](BandPoint& band) { band.type = YAudioFilters::FilterType::HighPass; }},
        {"of its old type", [](BandPoint& band) { band.type = YAudioFilters::FilterType::Peak; }},
    };
    for (const int block : {64, 1024}) {
        Begin(DryPercussion(), block);
        SwitchAGC();
        SetBand("200", "0.5", "18");
        PlayUntilSettled();
        for (const auto& each : cases) {
            EXPECT_EQ(FaultsOf([&] { Effect().Equalizer().EditBand(5, each.change); }), "")
                << each.name << ", blocks of " << block;
        }
    }
}

// Some hosts play such long blocks that several clicks come between two of them.
TEST_F(PlayingOn, NobodyHearsTheAGCWhenChoicesComeTogether) {
    constexpr int kUsual = 0, kLoud = 1;  // slots
    const struct {
        const char* name;
        int slot;
        std::function<void()> choose;
    } cases[] = {
        {"AGC off and on, then the loud slot", kUsual,
         [&] {
             SwitchAGC();
             Play(0.02);
             SwitchAGC();
             Play(0.02);
             plugin->SelectSlot(kLoud);
         }},
        {"the usual slot and Set", kLoud,
         [&] {
             plugin->SelectSlot(kUsual);
             YTakeOverCompensation(*plugin);
         }},
    };
    for (const auto& [name, slot, choose] : cases) {
        for (const int block : {64, 8192}) {
            Begin(Noise(), block);
            SwitchAGC();
            SetOtherSlot("1000", "0.5", "24", "12");
            plugin->SelectSlot(slot);
            PlayUntilSettled();
            EXPECT_EQ(FaultsOf(choose), "") << name << ", blocks of " << block;
        }
    }
}

// The second one comes before the first slot is heard, or right after it has begun to be.
TEST_F(PlayingOn, NobodyHearsTheAGCWhenOneSlotFollowsAnother) {
    for (const int upsampling : {1, 3}) {
        for (const int block : {64, 1024}) {
            Begin(Noise(), block);
            SwitchAGC();
            plugin->ChangeProcessing([&](auto& settings) { settings.upsampling = upsampling; });
            SetOtherSlot("1000", "0.5", "24", "12");
            PlayUntilSettled();
            for (double delay = 0.02; delay < 0.03; delay += 0.0015) {
                EXPECT_EQ(FaultsOf([&] {
                              plugin->SelectSlot(1);
                              Play(delay);
                              plugin->SelectSlot(0);
                          }),
                          "")
                    << delay << " s, upsampling " << upsampling << ", blocks of " << block;
            }
        }
    }
}

// A tone, and a high note of 50 ms that begins so many seconds after the change that FaultsOf hears
Samples ToneAndNote(double delay) {
    constexpr double kChange = 0.07;  // seconds after the start of a bar
    constexpr int kLatency = kLinearPhaseEdition ? 32768 : 0;
    Samples bar = Tone();
    for (int i = 0; i < kRate / 20; ++i) {
        const double time = static_cast<double>(i) / kRate;
        const double envelope = std::exp(-60 * time) * std::min(1.0, time / 0.001);
        const int sample = static_cast<int>((kChange + delay) * kRate) + i + kBar - kLatency;
        bar[sample % kBar] += static_cast<float>(envelope * std::sin(2 * M_PI * 8000 * time));
    }
    return bar;
}

TEST_F(PlayingOn, TheAGCKnowsWhatASlotMakesOfEachChannel) {
    for (const auto mode : {YChannelMode::Right, YChannelMode::StereoZeroMono}) {
        Begin(Music(), 64);
        SwitchAGC();
        plugin->ChangeProcessing([&](auto& settings) { settings.channel_mode = mode; });
        SetOtherSlot("1000", "0.1", "-24");
        const auto be_mono_for_a_moment = [&] {
            right_ahead = 0;
            Play(0.5);
            right_ahead = 2;
            Play(0.01 + (kLinearPhaseEdition ? 32768.0 / kRate : 0));  // until that has left the plug-in
        };
        right_ahead = 2;
        PlayUntilSettled();
        for (const int slot : {1, 0}) {
            EXPECT_EQ(FaultsOf([&] { plugin->SelectSlot(slot); }, be_mono_for_a_moment), "")
                << static_cast<int>(mode) << ", to " << slot;
        }
    }
}

// The slots are 39 dB apart. While one goes over to the other, the AGC doesn't listen. It remembers a note of just before, and
// makes the tone as soft as every such note does in that slot.
TEST_F(PlayingOn, TheAGCHearsANoteThatBeginsAroundAChoice) {
    for (const double delay : {-0.35, -0.3, -0.25, -0.2,  -0.15, -0.1,  -0.05, -0.004, 0.0,   0.004, 0.008, 0.012,
                               0.016, 0.02, 0.024, 0.028, 0.032, 0.036, 0.04,  0.044,  0.048, 0.052, 0.056}) {
        Begin(ToneAndNote(delay), 64);
        SwitchAGC();
        for (const int slot : {1, 0}) {
            plugin->SelectSlot(slot);
            SetBand("8000", "0.5", slot ? "24" : "-15");
        }
        PlayUntilSettled();
        highest_burst = delay < 0 ? 3 : 11;
        deepest_gap = delay < 0 ? 17 : 10;
        for (const int slot : {1, 0}) {
            EXPECT_EQ(FaultsOf([&] { plugin->SelectSlot(slot); }), "") << delay << " s, to " << slot;
        }
    }
}

TEST_F(PlayingOn, TheAGCRemembersANoteWhenTheModeChanges) {
    if (!kLinearPhaseEdition) GTEST_SKIP() << "has no modes";
    for (const double delay : {-0.005, -0.02, -0.04}) {
        Begin(ToneAndNote(delay), 64);
        SwitchAGC();
        SetBand("8000", "0.5", "24");
        PlayUntilSettled();
        double gains[2];
        for (const bool changes : {false, true}) {
            FaultsOf([&] {
                if (changes) Wheel(At("mode"), -1);
                Play(0.25);
                gains[changes] = plugin->CompensationGain();
            });
        }
        EXPECT_NEAR(20 * std::log10(gains[1] / gains[0]), 0, 2) << delay;
    }
}

TEST_F(PlayingOn, TheAGCForgetsTheBassOfTheOldSlot) {
    Begin(DeepBass(), 64);
    SwitchAGC();
    SetBand("25", "0.5", "12");
    SetGain("6");
    plugin->SelectSlot(1);
    SetBand("25", "0.1", "-12");
    SetGain("-6");
    plugin->SelectSlot(0);
    PlayUntilSettled();
    for (const int slot : {1, 0}) EXPECT_EQ(FaultsOf([&] { plugin->SelectSlot(slot); }), "") << slot;
}

TEST_F(PlayingOn, ASlotInAnotherModeHasItsBandsFromTheStart) {
    if (!kLinearPhaseEdition) GTEST_SKIP() << "has no modes";
    for (const int more : {0, 1, 2, 3, 4, 5}) {
        Begin(Tone(), 64);
        plugin->SelectSlot(1);
        SetBand("300", "0.5", "24");
        SetGain("-24");
        plugin->SelectSlot(0);
        Wheel(At("mode"), -1);
        for (int slot = 2; slot < 2 + more; ++slot) {
            plugin->SelectSlot(slot);
            PlayUntilSettled();
        }
        plugin->SelectSlot(0);
        PlayUntilSettled();
        EXPECT_EQ(FaultsOf([&] { plugin->SelectSlot(1); }), "") << more;
    }
}

TEST_F(PlayingOn, WithTheAGCEveryStartIsAsLoudAsTheRest) {
    Begin(Noise(), 64);
    SwitchAGC();
    SetGain("20");
    SetBand("60", "0.1", "24");
    const auto play_at = [&](double rate) {
        plugin->HostSetup().sample_rate = rate;
        plugin->InitProcessing();
    };
    const auto start_with = [&](double band_gain) {
        Effect().Equalizer().EditBands([=](std::span<BandPoint> bands) { bands[5].Y = band_gain; });
        plugin->InitProcessing();
    };
    const struct {
        const char* name;
        std::function<void()> restart;
    } cases[] = {
        {"the same", [&] { plugin->InitProcessing(); }},
        {"with quieter bands", [&] { start_with(-24); }},
        {"with louder bands", [&] { start_with(24); }},
        {"after an export at another sample rate",
         [&] {
             play_at(96000);
             play_at(kRate);
         }},
        {"with another channel mode",
         [&] { plugin->ChangeProcessing([](auto& settings) { settings.channel_mode = YChannelMode::Left; }); }},
        {"with the old channel mode",
         [&] { plugin->ChangeProcessing([](auto& settings) { settings.channel_mode = YChannelMode::LeftRight; }); }},
    };
    for (const auto& [name, restart] : cases) {
        const std::string faults = FaultsOf(restart);  // which clicks, as noise does that begins at once
        EXPECT_EQ(faults.find("burst"), std::string::npos) << name;
        if (kLinearPhaseEdition) continue;  // it is silent at first
        EXPECT_EQ(faults.find("gap"), std::string::npos) << name;
    }
}

// --- Gain, Set and the AGC ---

class Gains : public PlayingOn {
protected:
    void Set() { Click("SetAGC"); }

    void HearABandAloneAndDragItUp() {
        Click("AutoListen");
        const YGraphEditor& graph = Find<YGraphEditor>("user_Graph");
        YGraphMapping mapping;
        mapping.Update(kYEqualizerRanges, graph.View(), graph.Plot());
        const BandPoint band = Effect().Equalizer().TakeSnapshot().bands[5];
        const YPoint handle = mapping.ToPixel({band.X, band.Y}), top = mapping.ToPixel({band.X, BandPoint::kMaxGain});
        constexpr int kSteps = 20;
        Wait(500);  // or the press would be a double click
        MoveTo(At(graph, handle));
        Press();
        for (int step = 1; step <= kSteps; ++step) {
            MoveTo(At(graph, handle + YPoint{0, (top.y - handle.y) * step / kSteps}));
            Tick();
        }
        Play(1.5);
        Release();
        Play(0.03 + (kLinearPhaseEdition ? 32768.0 / kRate : 0));  // until the whole sound is back
    }
    void LetAMultiparameterLowerGain() {
        YMultiParameter& multi = plugin->Modulation().MultiParameters()[0];
        const int target = multi.targets.AddTarget(0, IndexOf("Gain"));
        multi.targets.Edit(target, [](YMultiParameterTarget& gain) {
            gain.ParameterEnabled = true;
            gain.RangeMode = YRangeMode::Interval;
            gain.Value = 0;
            gain.MaxValue = 1;
        });
        multi.SpeedInfo.value = kGlide;
        multi.SetValue(1);
        Play(kGlide);
        multi.SetValue(0);
        Play(0.25);
    }

    static constexpr double kGlide = 8;  // s
};

TEST_F(Gains, AreFoundUnheardWhateverTheUserTurns) {
    const auto to_normal = [&] {  // from "Linear-phase", which rings before each hit
        if (kLinearPhaseEdition) Wheel(At("mode"), -1);
        PlayUntilSettled();
    };
    const struct {
        const char* name;
        Samples bar;
        const char *frequency, *boost;
        bool agc;
        std::function<void()> turn, change;
    } cases[] = {
        {"Gain and Set in turn", Noise(), "1000", "0", true,
         [&] {
             for (int i = 0; i < 5; ++i) {
                 SetGain("12");
                 Play(1);
                 Set();
                 Play(1);
             }
         },
         [&] { SwitchAGC(); }},
        {"Set in a quiet passage", WithLevel(-52, Music()), "1000", "12", false, Nothing, [&] { Set(); }},
        {"Set with dry percussion", DryPercussion(), "200", "12", false, to_normal, [&] { Set(); }},
        {"AGC with dry percussion", DryPercussion(), "200", "-12", false, Nothing, [&] { SwitchAGC(); }},
        {"a band is dragged up while it is heard alone", Noise(), "1000", "0", true,
         [&] { HearABandAloneAndDragItUp(); }, Nothing},
        {"Set while a multiparameter moves Gain", Noise(), "1000", "0", true, [&] { LetAMultiparameterLowerGain(); },
         [&] {
             Set();
             Play(kGlide);
         }},
        {"Dry/wet in Normal", Noise(), "300", "24", true,
         [&] {
             to_normal();
             Automate("Dry/wet", "0");
             Play(0.5);
         },
         Nothing},
        {"a loud slot right after the AGC", Noise(), "1000", "0", false,
         [&] {
             SetOtherSlot("1000", "0.1", "24");
             Play(1);
         },
         [&] {
             SwitchAGC();
             plugin->SelectSlot(1);
         }},
        {"another slot while the AGC fades in", Tone(), "300", "2.5", false,
         [&] {
             SetOtherSlot("300", "0.1", "0");
             Play(1);
         },
         [&] {
             SwitchAGC();
             Play(0.02);
             plugin->SelectSlot(1);
         }},
        {"Set with deep bass", DeepBass(), "25", "24", true, Nothing, [&] { Set(); }},
        {"Soft saturation", WithLevel(-40, Tone()), "300", "0", true,
         [&] {
             Automate("Soft saturation", "100");
             Play(0.5);
         },
         Nothing},
        {"Gain is turned while the host stands still, then Set", Noise(), "1000", "12", true, Nothing,
         [&] {
             host_plays = false;
             SetGain("12");
             Tick(4);
             Set();
             host_plays = true;
             Play(1);
             SwitchAGC();
         }},
    };
    for (const auto& each : cases) {
        for (const int block : {64, 1024}) {
            const auto place = testing::Message() << each.name << ", blocks of " << block;
            Begin(each.bar, block);
            if (each.agc) SwitchAGC();
            SetBand(each.frequency, "0.1", each.boost);
            PlayUntilSettled();
            EXPECT_EQ(FaultsOf(each.change, each.turn), "") << place;
            EXPECT_NEAR(added_loudness, 0, 1.5) << place;
        }
    }
}

TEST_F(Gains, AreThoseOfTheWholeSoundWhileABandIsHeardAlone) {
    const struct {
        YChannelMode channels;
        int upsampling;
    } cases[] = {{YChannelMode::LeftRight, 1}, {YChannelMode::Left, 1}, {YChannelMode::Mono, 4}};
    for (const auto& each : cases) {
        Begin(WithLevel(-40, Noise()), 64);
        SwitchAGC();
        plugin->ChangeProcessing([&](auto& settings) {
            settings.channel_mode = each.channels;
            settings.upsampling = each.upsampling;
        });
        SetBand("1000", "0.1", "12");
        SetGain("-12");
        Automate("Soft saturation", "100");
        PlayUntilSettled();
        const double usual = plugin->CompensationGain();
        Effect().Equalizer().Listen({.AutoListenEnabled = true, .ListenBand = 5});
        PlayUntilSettled();
        EXPECT_NEAR(20 * std::log10(plugin->CompensationGain() / usual), 0, 0.5) << static_cast<int>(each.channels);
    }
}

}  // namespace
