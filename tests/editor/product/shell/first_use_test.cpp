#include <complex>

#include "editor/product/editor_test.h"
#include "editor/product/shell/shell_test.h"

// What the help says of a feature, tried by somebody who has only read that: in a fresh instance, with clicks and typed
// values alone. What comes out tells whether it is true; the model is only read.

namespace {

class FirstUse : public ShellTest {
protected:
    using Channels = std::array<std::vector<float>, 2>;

    FirstUse() { Begin(); }

    Channels Play(Channels sound) {  // while the editor's time passes
        for (size_t done = 0; done + kSamplesPerTick <= sound[0].size(); done += kSamplesPerTick) {
            float* channels[kYMaxChannels] = {&sound[0][done], &sound[1][done]};
            plugin->ProcessBlock(channels, channels, kSamplesPerTick, true);
            if (done % (4 * kSamplesPerTick) == 0) Tick();
        }
        Tick();
        return sound;
    }
    static std::vector<float> Tone(double frequency, double peak, double seconds = 2) {
        std::vector<float> samples(static_cast<size_t>(seconds * 40) * kSamplesPerTick);
        for (size_t i = 0; i < samples.size(); ++i) {
            samples[i] = static_cast<float>(peak * std::sin(2 * M_PI * frequency / kRate * static_cast<double>(i)));
        }
        return samples;
    }
    // The amplitude at the end of what is heard
    static double Level(const std::vector<float>& heard, double frequency) {
        constexpr int kCount = kRate / 10;
        std::complex<double> sum;
        for (int i = 0; i < kCount; ++i) {
            sum += static_cast<double>(heard[heard.size() - kCount + i]) *
                   std::polar(1.0, 2 * M_PI * frequency / kRate * i);
        }
        return 2 * std::abs(sum) / kCount;
    }
    std::vector<float> PlayTone(double frequency, double peak, double seconds = 2) {  // on both channels
        const std::vector<float> tone = Tone(frequency, peak, seconds);
        return Play({tone, tone})[0];
    }
    double HeardDb(double frequency) { return 20 * std::log10(Level(PlayTone(frequency, 0.1), frequency) / 0.1); }
};

TEST_F(FirstUse, DryWetGainAndSaturationAreHeard) {
    TypeBand("1000", "12");
    EXPECT_NEAR(HeardDb(1000), 12, 0.1);
    Enter("depth", "50");
    const double half = kLinearPhaseEdition ? 7.93 : 6;  // of the sound, or of the band's gain
    EXPECT_NEAR(HeardDb(1000), half, 0.1);
    Enter("gain", "-6");
    EXPECT_NEAR(HeardDb(1000), half - 6, 0.1);
    const auto overtone = [&] { return Level(PlayTone(1000, 0.5), 3000); };
    EXPECT_LT(overtone(), 1e-5);
    Enter("SoftSaturation", "100");
    EXPECT_GT(overtone(), 1e-3);
}

TEST_F(FirstUse, TheLimiterHoldsWhatIsLoudAndLeavesTheRest) {
    TypeBand("1000", "12");
    const auto loudest = [&](double peak) {
        const std::vector<float> heard = PlayTone(1000, peak);
        return *std::max_element(heard.end() - kRate / 2, heard.end());
    };
    const float quiet = loudest(0.1);
    EXPECT_GT(loudest(0.5), 1.9);
    Click("Limiter");
    EXPECT_NEAR(loudest(0.5), 1, 0.05);
    EXPECT_LE(loudest(0.5), 1);
    loudest(0.1);
    EXPECT_NEAR(loudest(0.1), quiet, 1e-4);
}

TEST_F(FirstUse, EachChannelModeTreatsWhatItsNameSays) {
    TypeBand("1000", "12");
    constexpr double l = 0.1, r = 0.05, m = (l + r) / 2, s = (l - r) / 2;
    constexpr double g = 3.981;  // 12 dB
    for (const auto& [mode, left, right] : {std::tuple{"Left", g * l, r},
                                            {"Right", l, g * r},
                                            {"Mid", g * m + s, g * m - s},
                                            {"Side", m + g * s, m - g * s},
                                            {"Mid + Side", g * l, g * r},
                                            {"Left + Right (neg)", g * l, -g * r},
                                            {"Left & zero Right", g * l, 0.0},
                                            {"Right & zero Left", 0.0, g * r},
                                            {"Mid & zero Side", g * m, g * m},
                                            {"Side & zero Mid", g * s, -g * s},
                                            {"Left + Right", g * l, g * r}}) {
        Click("ChannelMode");
        Choose(YString::Widen(mode));
        const Channels heard = Play({Tone(1000, l), Tone(1000, r)});
        std::vector<float> sum = heard[0];
        std::ranges::transform(heard[0], heard[1], sum.begin(), std::plus());
        EXPECT_NEAR(Level(heard[0], 1000), std::abs(left), 0.002) << mode;
        EXPECT_NEAR(Level(heard[1], 1000), std::abs(right), 0.002) << mode;
        EXPECT_NEAR(Level(sum, 1000), std::abs(left + right), 0.004) << mode;
    }
}

TEST_F(FirstUse, EachPhaseModeTreatsThePhaseAsItsNameSays) {
    TypeBand("1000", "12");
    if (kLinearPhaseEdition) Click("mode_Left");
    for (const bool linear : kLinearPhaseEdition ? std::vector{false, true, true} : std::vector{false}) {
        PlayTone(1000, 0);  // until the mode is heard
        Channels impulse{Tone(1000, 0), Tone(1000, 0)};
        impulse[0][0] = 0.5f;
        const std::vector<float> heard = Play(impulse)[0];
        const auto middle = std::ranges::max_element(heard);
        double before = 0, after = 0;
        for (int i = 1; i < kRate / 10; ++i) {
            if (middle - heard.begin() >= i) before += middle[-i] * middle[-i];
            after += middle[i] * middle[i];
        }
        EXPECT_NEAR(before / after, linear, 0.01);
        if (kLinearPhaseEdition) Click("mode_Right");
    }
}

TEST_F(FirstUse, UpsamplingKeepsTheShapeOfAHighBandAndWithoutHighQualityAddsNoLatency) {
    TypeBand("16000", "12");
    const double usual = HeardDb(20000);
    Wheel(At("upsampling"), 1);
    EXPECT_GT(HeardDb(20000), usual + 5);
    const int32_t latency = plugin->ReportedLatency();
    ChooseSetting("Settings");
    Click("hqupsampling");
    HeardDb(1000);
    EXPECT_LT(plugin->ReportedLatency(), latency);
}

TEST_F(FirstUse, ProtectionKeepsAnAutomatedBandFromCrackling) {
    if (kLinearPhaseEdition) Click("mode_Left");
    TypeBand("1000", "0");
    ChooseSetting("Settings");
    const auto crackling = [&] {  // what a tone of 1 kHz doesn't have
        const std::vector<float> tone = Tone(1000, 0.1);
        float largest = 0;
        for (size_t done = 0; done < tone.size(); done += kSamplesPerTick) {
            Automate("Gain 6", done % (2 * kSamplesPerTick) ? YString("0") : YString("12"));
            const std::vector<float> block(&tone[done], &tone[done] + kSamplesPerTick), heard = Play({block, block})[0];
            if (done < tone.size() / 2) continue;  // the latency
            for (size_t i = 2; i < heard.size(); ++i) {
                const float expected = 2 * std::cos(2 * M_PIf * 1000 / kRate) * heard[i - 1] - heard[i - 2];
                largest = std::max(largest, std::abs(heard[i] - expected));
            }
        }
        return largest;
    };
    Click("Minimal protection");
    const float usual = crackling();
    Click("Extreme protection");
    EXPECT_LT(crackling(), usual / 20);
}

TEST_F(FirstUse, PanicEndsWhatRings) {
    TypeBand("30", "24");
    const auto ringing = [&](const std::function<void()>& meanwhile) {
        PlayTone(30, 0.1);
        meanwhile();
        const std::vector<float> rest = PlayTone(30, 0);
        return *std::ranges::max_element(rest);
    };
    EXPECT_GT(ringing([] {}), 0.5);
    EXPECT_LT(ringing([&] { ClickInCaption("Panic"); }), 1e-6);
}

TEST_F(FirstUse, InTabletModeADragLeavesThePointerWhereTheHandHasIt) {
    const YPoint from = At("upsampling"), way{0, -40};
    Drag(from, way);
    EXPECT_EQ(Pointer(), from);
    const std::string dragged = Stored("upsampling");
    EXPECT_NE(dragged, "1");
    Click(from, YKeyFlag::RightButton);
    ChooseSetting("Settings");
    Click("TabletMode");
    Key(YKey::Escape);
    Drag(from, way);
    EXPECT_EQ(Pointer(), from + way);
    EXPECT_EQ(Stored("upsampling"), dragged);
}

TEST_F(FirstUse, TheMetersTellHowLoudAndHowWideItIs) {
    Click("RightPanel_Collapse");
    TypeBand("1000", "6");
    const auto text = [&](const YString& meter) {
        return Find<YButton>(meter + "_Content").GetContent().GetText().UTF8();
    };
    for (const auto& [right, width] : {std::pair{0.1, "mono"}, {0.0, "100.0%"}, {-0.1, "out"}}) {
        Play({Tone(1000, 0.1), Tone(1000, right)});
        Click("In_Content");  // forgets what was before
        Play({Tone(1000, 0.1), Tone(1000, right)});
        EXPECT_NEAR(Reading("In"), -20, 0.1);
        EXPECT_NEAR(Reading("Out"), -14, 0.1);
        EXPECT_EQ(text("Width"), width);
    }
}

TEST_F(FirstUse, TheLevelsOverTimeScrollAndGoOnWhileHiddenIfTheUserWantsIt) {
    const auto be_silent = [&](double seconds) { PlayTone(200, 0, seconds); };
    const auto play = [&] {
        PlayTone(200, 0.9, 0.2);
        be_silent(1.0 * Effect().GetLatency() / kRate);
    };
    const auto sound_at = [&] {  // the first column of it, if any
        const YControl& graph = Find("TimeGraphEditor");
        const YSize size = graph.GetSize();
        for (int x = 0; x < size.width; ++x) {
            const YColor color = Pixel(At(graph, {x, size.height / 4}));
            if (color.r > color.b + 40) return x;
        }
        return -1;
    };
    const auto toggle = [&](const YString& id) {
        Click("TimeGraphSettings");
        ClickInCaption(*TopWindow(), id);
        Key(YKey::Escape);
    };
    Click("RightPanel_Collapse");
    Click("TimeGraphSwitch");
    for (const bool wanted : {false, true}) {
        if (wanted) {
            toggle("TimeGraphStatic");
            toggle("ProcessHiddenGraphs");
        }
        play();
        const int before = sound_at();
        be_silent(0.1);
        EXPECT_EQ(sound_at() != before, wanted) << "they scroll";
        be_silent(2);
        Click("TimeGraphSwitch");
        play();
        Click("TimeGraphSwitch");
        EXPECT_EQ(sound_at() >= 0, wanted) << "they go on";
    }
}

TEST_F(FirstUse, ARandomPresetReplacesTheSoundAndLeavesTheToolbar) {
    TypeBand("1000", "12");
    Wheel(At("upsampling"), 1);
    Hold(YKeyFlag::Ctrl);
    ClickInCaption("PresetsButton");
    Hold(0);
    EXPECT_NEAR(HeardDb(1000), 0, 0.1);
    EXPECT_EQ(Stored("upsampling"), "2");
}

// --- the curves and the matching ---

class FirstUseOfCurves : public ProductEditorTest {
protected:
    enum Large { kSource, kTarget, kEqualize, kSeparate };

    void ClickLarge(Large which) { Click(At(*Find("veltrim").LastLayout()->Controls()[which], {30, 10})); }
    void Analyse(Large which, const std::vector<float>& recording) {
        ClickLarge(which);
        Play(recording);
        ClickLarge(which);
    }
};

TEST_F(FirstUseOfCurves, TheSwitchesAboveThemShowWhatTheirHelpSays) {
    const auto top = [&](double frequency) {  // of the green area
        double gain = 23;
        const auto is_green = [](YColor color) { return color.g > color.r + 20 && color.g > color.b + 20; };
        while (gain > -24 && !is_green(Pixel(Place(frequency, gain)))) gain -= 0.25;
        return gain;
    };
    const auto is_red = [&](double frequency, double gain) {
        const YColor color = Pixel(Place(frequency, gain));
        return color.r > 2 * std::max(color.g, color.b);
    };
    const auto shows_strip = [&] { return is_red(50, -23.7); };
    const auto play = [&] { Play(Tone(50, 3)); };
    play();
    EXPECT_GT(top(50), 22);
    EXPECT_TRUE(shows_strip());
    Click("Analyzer");
    play();
    EXPECT_GT(top(50), 22);
    EXPECT_FALSE(shows_strip());

    Click("Fill");
    play();
    EXPECT_TRUE(is_red(50, -15));
    EXPECT_FALSE(is_red(200, -15));
    Click("Fill");

    EXPECT_GT(top(25), -10);
    Click("Graph_Settings");
    Click("SuperResolution");
    Key(YKey::Escape);
    play();
    EXPECT_GT(top(50), 22);
    EXPECT_EQ(top(25), -24);

    Click("Graph_Normalize");
    Tick();
    EXPECT_LT(top(50), 5);
}

TEST_F(FirstUseOfCurves, EachSettingOfTheMatchingIsHeard) {
    auto coloured = PinkNoise(10 * kRate, 2);
    Colour(coloured, YAudioFilters::FilterType::Peak, 6, 1000, 1);
    Colour(coloured, YAudioFilters::FilterType::HighShelf, -6, 6000, 0.7071);
    Analyse(kTarget, coloured);
    Analyse(kSource, PinkNoise(10 * kRate, 1));
    const std::vector<uint8_t> analysed = Save();
    const struct {
        const char* setting;
        std::function<void()> choose;
        Large command;
        std::array<double, 3> heard;  // dB at 100, 1000 and 9000 Hz
    } rows[] = {
        {"as it begins", [] {}, kEqualize, {0, -6, 5}},
        {"the other algorithm", [&] { Click("Algorithm_Right"); }, kEqualize, {0, -6, 5}},
        {"from 3 kHz", [&] { Enter("bottomfreq", "3k"); }, kEqualize, {0, 0, 5}},
        {"to 3 kHz", [&] { Enter("topfreq", "3k"); }, kEqualize, {0, -6, 0}},
        {"the transformation's right end lowered",
         [&] {
             auto& graph = Find<YGraphEditor>("EnvelopeEditorGraph");
             const YRect plot = graph.Plot();
             Drag(At(graph, {plot.right, plot.top}), {0, plot.Height() / 2});
         },
         kEqualize,
         {0, -3, 3}},
        {"much space", [] {}, kSeparate, {-24, -12, 0}},
        {"little space", [&] { Enter("SpaceInMixLimit", "-20"); }, kSeparate, {-6, 0, 0}},
    };
    for (const auto& row : rows) {
        Then([&] {
            row.choose();
            Click("okbutton");
        });
        Click("veltrim_settings");
        ClickLarge(row.command);
        for (int i = 0; const double frequency : {100, 1000, 9000}) {
            EXPECT_NEAR(HeardDb(frequency), row.heard[i++], 1.5) << row.setting << ", " << frequency << " Hz";
        }
        plugin.LoadFromChunk(analysed.data(), analysed.size());  // each begins with the initial settings
        Tick();
    }
}

}  // namespace
