#include "journeys/equalizer/equalizer_journey.h"
#include "support/paths.h"
#include "ui/controls/basic/piano.h"

// The band window, the list of bands, and listening.

namespace {

using BandJourney = JourneyInEach;
INSTANTIATE_JOURNEYS(BandJourney, "Veltrim.vst3", "VeltrimLinearPhase.so");

TEST_P(BandJourney, TheWindowSetsTypeOrderAndFrequencyAndCarriesThemToAnotherBand) {
    const YString dialog = OpenBandWindow(6);
    Click("HighPass");
    EXPECT_TRUE(Soon([&] { return !IsEnabled("EqBandSettings_Gain"); }));

    const YString prompt = Raise([&] { Click(At("freq"), 1, 2); });
    Click(At("Piano", [](YControl& control) {
        constexpr int kA = 69;
        YPoint point{0, control.GetContentRect().Center().y};
        while (dynamic_cast<YPiano&>(control).GetKeyAt(point) < kA) ++point.x;
        return point + YPoint{3, 0};
    }));
    Photograph("piano");
    Leave(prompt, "Return");
    EXPECT_TRUE(Soon([&] { return Shows("freq") == "440 Hz"; }));

    const int step = IsLinearPhase() ? 24 : 12;
    for (const int slope : {step, 2 * step}) {
        if (slope > step) Click("Order_Right");
        EXPECT_TRUE(Soon([&] { return Shows("Order") == std::to_string(slope) + " dB/oct"; }));
        EXPECT_NEAR(2 * (HeardDb(220) - HeardDb(220 / M_SQRT2)), slope, 0.05 * slope);  // so near, it still bends
    }

    const double heard = HeardDb(330);
    Click("EqBandSettings_copy");
    Leave(dialog, "Escape");
    OpenBandWindow(9);
    Click("EqBandSettings_paste");
    EXPECT_TRUE(Soon([&] { return Shows("freq") == "440 Hz"; }));
    EXPECT_TRUE(Hears(330, 2 * heard));
}

TEST_P(BandJourney, AllBandsAreInvertedResetAndPastedIntoTheOtherEdition) {
    const double frequency = 20 * std::pow(1000, Value("Frequency 6"));
    Click("eq_Collapse");
    Set("Gain 6", 0.75);
    Click("eq_Invert");
    EXPECT_TRUE(Hears(frequency, -12));
    Click("eq_copy");
    Click("eq_reset");
    EXPECT_TRUE(Hears(frequency, 0));
    EXPECT_EQ(XDesktop::Run("xclip -o -selection clipboard -t YEqualizerSettings | grep -ao '<point' | wc -l"), "10\n");

    AnotherInstance(IsLinearPhase() ? PLUGINS "/Veltrim.so" : PLUGINS "/VeltrimLinearPhase.vst3");
    Open();
    Click("eq_paste");
    EXPECT_TRUE(Hears(frequency, -12));
}

using ListeningJourney = EqualizerJourney;

TEST_F(ListeningJourney, ARegionOrABandIsHeardAloneUntilThePressOrTheEditorEnds) {
    const auto listen = [&](YPixelPoint place, double frequency, const std::function<void()>& end) {
        Press(place);
        EXPECT_TRUE(Soon([&] { return HeardDb(40) < -15 && HeardDb(19000) < -15; }));
        EXPECT_NEAR(HeardDb(frequency), 0, 1);
        end();
        EXPECT_TRUE(Hears(40, 0, 0.01));
    };
    const auto release = [] { User("mouseup 1 keyup shift"); };
    const auto close = [&] {
        Close();
        EXPECT_TRUE(Hears(40, 0, 0.01));
        release();
        Open();
    };
    for (const auto& end : std::array<std::function<void()>, 2>{release, close}) {
        User("keydown shift");
        listen(Place(2000, -15), 2000, end);
    }
    Click("AutoListen");
    for (const auto& end : std::array<std::function<void()>, 2>{release, close}) {
        listen(Handle(6), 20 * std::pow(1000, Value("Frequency 6")), end);
    }
}

}  // namespace
