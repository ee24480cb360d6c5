/*
 * Loads the plug-in libraries into a small host, changes parameters between rendered stretches and
 * measures what comes out. Open gives a fresh instance whose project selects the mode, Set then
 * writes normalized values, and rendering goes on from the state the previous call left, so the
 * order of calls within a test matters. Most tones have half of full scale, hence the -6 dB in the
 * expectations. Clicks are found by filtering the tone away and taking the peak of what remains.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "recordings/noise.h"
#include "support/host/host.h"
#include "support/paths.h"

// What a user does to the equalizer while it plays, in both editions and every mode.

namespace {

constexpr int kRate = 44100;
// Indices of host parameters. Those of the bands follow from 10 on in groups of seven, so the gain
// of band 6 is 10 + 7 * 5 + 2 = 47.
constexpr int kDryWet = 0, kSoftSaturation = 2, kFirstOfBands = 10;
enum Kind { Enable, Frequency, Gain, Q, Type, Harmonics };
constexpr double kPeak = 0, kLowShelf = 1 / 8.0, kLowPass = 3 / 8.0, kHighPass = 4 / 8.0;

struct Mode {
    const char* name;
    const char* library;
    const char* stored;
};

Audio Mono(const std::vector<float>& samples) { return {samples, samples}; }
Audio Noise(double seconds) { return Mono(PinkNoise(static_cast<int>(seconds * kRate), 1)); }
Audio Tone(double frequency, double seconds) {
    std::vector<float> samples(static_cast<size_t>(seconds * kRate));
    for (size_t i = 0; i < samples.size(); ++i) {
        samples[i] = static_cast<float>(0.5 * std::sin(2 * M_PI * frequency / kRate * static_cast<double>(i)));
    }
    return Mono(samples);
}
double PeakDb(std::span<const float> samples) {
    float peak = 1e-10f;
    // A NaN or an infinity makes the peak infinite, and it stays so through all later samples, so
    // a single broken one fails every upper limit. Silence gives -200 dB, as the peak starts at
    // 1e-10.
    for (const float sample : samples) peak = std::isfinite(sample) ? std::max(peak, std::fabs(sample)) : INFINITY;
    return 20 * std::log10(peak);
}
double PeakDb(const Audio& audio) { return std::max(PeakDb(audio[0]), PeakDb(audio[1])); }
// Looks at the last 45 ms of the left channel, when the filters have settled. The audio must have
// at least 2000 samples.
double EndDb(const Audio& audio) { return PeakDb(std::span(audio[0]).last(2000)); }
// What a click leaves of itself far above a tone of 220 Hz.
double ClickDb(std::vector<float> samples) {
    // Works on a copy, as Colour changes the samples in place. The first 2000 are left out below
    // because the high-passes themselves respond to the sudden start of the excerpt.
    for (int pass = 0; pass < 4; ++pass) Colour(samples, YAudioFilters::FilterType::HighPass, 0, 2000, 0.7071);
    return PeakDb(std::span(samples).subspan(2000));
}
// Maps 20 Hz to 0 and 20 kHz to 1 on a logarithmic scale: 200 Hz becomes 1/3.
double Place(double frequency) { return std::log10(frequency / 20) / 3; }

class WhileItPlays : public testing::TestWithParam<Mode> {
protected:
    WhileItPlays() { Open(); }

    // Replaces the instance, so parameters set earlier are gone. The project is written with
    // single quotes for legibility and gets its double quotes before loading; it is loaded before
    // processing starts.
    void Open(const std::string& attributes = "") {
        plugin = LoadPlugin(std::string(PLUGINS "/") + GetParam().library);
        std::string project = "<settings parametermodeEnum='" + (GetParam().stored + ("' " + attributes)) + "/>";
        std::ranges::replace(project, '\'', '"');
        ASSERT_TRUE(plugin->Load({reinterpret_cast<const uint8_t*>(project.data()), project.size()}));
        plugin->Start(kRate, 512);
    }
    void Set(int band, Kind kind, double value) { plugin->SetParameter(kFirstOfBands + 7 * (band - 1) + kind, value); }
    // Switches the band on last, when type and frequency are already in place. Gain and Q keep
    // their values.
    void SetBand(int band, double type, double frequency) {
        Set(band, Type, type);
        Set(band, Frequency, Place(frequency));
        Set(band, Enable, 1);
    }

    // A steady tone, and 0.3 s in its middle over which `automate` gets from 0 to 1.
    double ClickDbOf(const std::function<void(double)>& automate, int block_size = 32) {
        // At 44100 Hz the tone settles for 60000 samples, and automation runs from 64000 to 77000.
        // What is heard is kept from 60000 on; ClickDb drops 2000 of it, which still leaves some
        // steady tone ahead of the first change.
        constexpr int kSettled = 60000, kStart = kSettled + 4000, kLength = 13000;
        const std::vector<float> tone = Tone(220, 2.8)[0];
        std::vector<float> heard;
        for (int at = 0; at + block_size <= std::ssize(tone); at += block_size) {
            // The call at 0 sets the starting value for the settling time. The extra block at the
            // end makes sure that 1 is reached: with blocks of 512 the last call comes at 77312,
            // where the clamp yields exactly 1.
            if (at == 0 || (at >= kStart && at < kStart + kLength + block_size)) {
                automate(std::clamp((at - kStart) / double{kLength}, 0.0, 1.0));
            }
            const Audio block = plugin->Render(Mono({&tone[at], &tone[at] + block_size}));
            if (at >= kSettled) heard.insert(heard.end(), block[0].begin(), block[0].end());
        }
        return ClickDb(heard);
    }

    std::unique_ptr<Host> plugin;
};

TEST_P(WhileItPlays, SwitchingOrThrowingABandGivesNoBurst) {
    const Audio noise = Noise(1);
    // Leaves 6 dB above the input for what filters do to the peaks of noise; a burst from a wrong
    // filter state goes beyond it.
    const double limit = PeakDb(noise) + 6;
    SetBand(5, kLowPass, 8000);
    plugin->Render(noise);
    SetBand(2, kHighPass, 40);
    EXPECT_LT(PeakDb(plugin->Render(noise)), limit) << "switched on ahead of another";
    Set(2, Enable, 0);
    EXPECT_LT(PeakDb(plugin->Render(noise)), limit) << "switched off";
    for (const double type : {kLowPass, kHighPass, 1.0}) {
        Set(5, Type, type);
        for (const int block : {16, 512}) {  // values glide over long blocks only
            // Each jump goes from one end of the range to the other, and the filter keeps its
            // state between the renderings.
            for (const double frequency : {20000.0, 20.0}) {
                Set(5, Frequency, Place(frequency));
                EXPECT_LT(PeakDb(plugin->Render(Noise(0.5), {block})), limit) << type << " to " << frequency << " Hz";
            }
        }
    }
}

TEST_P(WhileItPlays, AGainPassesZeroWithoutAClick) {
    SetBand(9, kLowPass, 8000);  // behind the harmonics, which are gone at 0 dB
    SetBand(6, kLowShelf, 110);
    Set(6, Harmonics, 0.7);
    // The gain falls from 0.75 to 0.25 and crosses 0.5, which is 0 dB, halfway.
    EXPECT_LT(ClickDbOf([&](double part) { Set(6, Gain, 0.75 - part / 2); }), -60);
}

TEST_P(WhileItPlays, ABandIsSwitchedWithoutAClick) {
    SetBand(6, kPeak, 300);
    Set(6, Gain, 0.75);
    // The band is off for the middle 40 % of the automation, about 0.12 s.
    EXPECT_LT(ClickDbOf([&](double part) { Set(6, Enable, part < 0.3 || part > 0.7); }), -60) << "off and on";
    EXPECT_LT(ClickDbOf([&](double part) { Set(6, Type, part); }), -60) << "through all types";
    // Runs through the types forty times in 13000 samples, so a round takes 325 samples or about
    // ten blocks, and nearly each block asks for another type.
    EXPECT_LT(ClickDbOf([&](double part) { Set(6, Type, std::fmod(40 * part, 1.0)); }), -60) << "faster than it fades";
}

TEST_P(WhileItPlays, DryWetJumpsAndSweepsWithoutAClick) {
    SetBand(6, kPeak, 220);
    Set(6, Gain, 0.75);
    for (const int block : {64, 512}) {
        for (const double end : {0.5, 0.01, 0.0}) {
            // Goes from fully wet to `end` and back, each in a single step. Both edges fall within
            // the range that ClickDb hears.
            const auto jump = [&](double part) { plugin->SetParameter(kDryWet, part > 0.3 && part < 0.7 ? end : 1); };
            EXPECT_LT(ClickDbOf(jump, block), -60) << "between 100 % and " << 100 * end << ", block " << block;
        }
        const auto sweep = [&](double part) { plugin->SetParameter(kDryWet, 1 - part); };
        EXPECT_LT(ClickDbOf(sweep, block), -60) << "sweep, block " << block;
    }
}

TEST_P(WhileItPlays, SoftSaturationJumpsAndSweepsWithoutAClick) {
    const auto jump = [&](double part) { plugin->SetParameter(kSoftSaturation, part > 0.3 && part < 0.7 ? 1 : 0.2); };
    const auto sweep = [&](double part) { plugin->SetParameter(kSoftSaturation, part); };
    EXPECT_LT(ClickDbOf(jump, 512), -60);
    EXPECT_LT(ClickDbOf(sweep, 512), -60);
}

TEST_P(WhileItPlays, ASwitchSoundsTheSameInBlocksOfAnySize) {
    const auto play = [&](int block) {
        Open();
        std::vector<float> heard;
        // The low-pass lasts only 220 samples, less than one block of 512, so the next switch
        // follows soon after the last. Seven does not divide these lengths either, which leaves a
        // shorter last block.
        for (const auto& [type, seconds] : {std::pair{kPeak, 0.5}, {kLowPass, 0.005}, {kHighPass, 1.0}}) {
            Set(6, Type, type);
            const Audio part = plugin->Render(Noise(seconds), {block});
            heard.insert(heard.end(), part[0].begin(), part[0].end());
        }
        return heard;
    };
    // Compares sample by sample without tolerance.
    EXPECT_TRUE(play(7) == play(512));
}

TEST_P(WhileItPlays, AFlatBandComesWithoutDisturbingTheOthers) {
    const auto play = [&](double enable) {
        Open();
        SetBand(6, kPeak, 50);
        Set(6, Q, 0);  // it rings for long
        Set(6, Gain, 0.75);
        plugin->Render(Tone(50, 1));
        // Both runs are alike up to here, with band 6 ringing. Only this switch can make them
        // differ, so their difference is what the flat band adds.
        Set(2, Enable, enable);
        return plugin->Render(Tone(50, 1.5))[0];
    };
    std::vector<float> difference = play(1);
    std::ranges::transform(difference, play(0), difference.begin(), std::minus());
    EXPECT_LT(PeakDb(difference), -80);
}

TEST_P(WhileItPlays, ABandThatComesBackRemembersNothing) {
    SetBand(2, kHighPass, 40);
    plugin->Render(Tone(50, 1.01));
    Set(2, Enable, 0);
    const Audio silence = Mono(std::vector<float>(2 * kRate));
    // Two seconds of silence let the tone leave the plug-in. Whatever sounds after switching on
    // again can only come from the state the band had kept.
    plugin->Render(silence);
    Set(2, Enable, 1);
    EXPECT_LT(PeakDb(plugin->Render(silence)), -120);
}

TEST_P(WhileItPlays, AMovedBandIsHeardAndMonoStaysMono) {
    // Band 6 is not switched on here, as it already is in a fresh project. A gain of 0.75 means
    // +12 dB, which lifts the tone from -6 to 6 dB.
    Set(6, Frequency, Place(1000));
    plugin->Render(Tone(1000, 1));
    Set(6, Gain, 0.75);
    const Audio output = plugin->Render(Tone(1000, 1.6), {64});
    EXPECT_TRUE(output[0] == output[1]);
    EXPECT_NEAR(EndDb(output), 6, 0.1);
}

TEST_P(WhileItPlays, ABrokenSampleIsSoonForgotten) {
    for (const char* attributes : {"", "upsampling='2' AGC='1' Limiter='1'"}) {
        Open(attributes);
        Audio input = Tone(1000, 1.5);
        input[0][1000] = NAN;
        input[1][2000] = INFINITY;
        // This one is finite, but doubling it overflows a float, so a check of the input for NaN
        // and infinity alone does not catch its consequences.
        input[0][3000] = 3e38f;
        const Audio output = plugin->Render(input);
        // Holds for the whole output, the broken samples included; the next line shows that the
        // tone has come back at its level.
        EXPECT_LT(PeakDb(output), 0) << attributes;
        EXPECT_NEAR(EndDb(output), -6, 0.3) << attributes;
    }
}

TEST_P(WhileItPlays, TheFirstBeatHasItsFullLevel) {
    for (const char* attributes : {"", "AGC='1'"}) {
        Open(attributes);
        const Audio output = plugin->Render(Tone(1000, 1));
        // Begins where the first input sample comes out. 100 samples hold more than two periods of
        // 1000 Hz, so a peak is among them.
        const auto beat = std::span(output[0]).subspan(static_cast<size_t>(plugin->Latency()), 100);
        EXPECT_NEAR(PeakDb(beat), -6, 0.1) << attributes;
    }
}

// Hosts restart the plug-in before each.
TEST_P(WhileItPlays, WithAGCAnExportBeginsAsLoudAsItGoesOn) {
    Open("AGC='1'");
    SetBand(6, kPeak, 1000);
    Set(6, Gain, 0.25);
    for (int time = 0; time < 2; ++time) {
        const std::vector<float> heard = plugin->Render(Tone(1000, 1))[0];
        // Skips 50 ms after the latency. The second round must give the same level as the first
        // although the plug-in was stopped and started in between.
        const auto start = std::span(heard).subspan(static_cast<size_t>(plugin->Latency()) + kRate / 20, 2000);
        EXPECT_NEAR(PeakDb(start), -6, 0.5) << time;
        plugin->Stop();
        plugin->Start(kRate, 512);
    }
}

TEST_P(WhileItPlays, WithAGCANoteAfterAPauseIsAsLoudAsBefore) {
    Open("AGC='1'");
    SetBand(6, kPeak, 100);
    Set(6, Gain, 0.75);
    plugin->Render(Tone(100, 4));
    // During the pause the gain has nothing to measure. Were it to drift upwards, the next note
    // would come out too loud.
    plugin->Render(Mono(std::vector<float>(2 * kRate)));
    const std::vector<float> note = plugin->Render(Tone(100, 1))[0];
    const size_t rung_in = static_cast<size_t>(plugin->Latency()) + kRate / 50;
    EXPECT_NEAR(PeakDb(std::span(note).subspan(rung_in)), -6, 2);
    // Includes the first 20 ms, which the line above leaves out, so an overshoot at the onset
    // shows here.
    EXPECT_LT(PeakDb(note), -3);
}

// A linear-phase filter rings before a note already, while its input is silent.
TEST_P(WhileItPlays, WithAGCANoteBeginsWithoutAClick) {
    constexpr size_t kBeat = 50000, kNote = 20000, kFade = 4000;
    const std::vector<float> bass = Tone(60, 10)[0], others = Tone(400, 10)[0];  // which need different gains
    std::vector<float> notes(bass.size());
    for (size_t i = 0; i < notes.size(); ++i) {
        const size_t at = i % kBeat;
        // Sample 52000 is 2000 into the second beat, half way up the fade, so it takes half of the
        // 400 Hz tone. From 20000 samples into a beat on there is silence.
        const float fade = at < kNote ? std::min({1.0f, at / float{kFade}, (kNote - at) / float{kFade}}) : 0;
        notes[i] = fade * (i / kBeat % 2 == 0 ? bass : others)[i];
    }
    for (const int block : {16, 256}) {
        Open("AGC='1'");
        SetBand(6, kLowShelf, 110);
        Set(6, Gain, 0.9);
        const std::vector<float> heard = plugin->Render(Mono(notes), {block})[0];
        // Starts with the second note, the first that needs another gain than its predecessor. The
        // excerpt reaches from 6000 samples before the note to the end of its fade; ClickDb drops
        // the first 2000.
        for (size_t note = kBeat + static_cast<size_t>(plugin->Latency()); note + 4000 < heard.size(); note += kBeat) {
            EXPECT_LT(ClickDb({&heard[note - 6000], &heard[note + 4000]}), -70) << note << ", block " << block;
        }
    }
}

TEST_P(WhileItPlays, LoadingInBypassLeavesNoGap) {
    Open("Bypass='1'");
    plugin->Render(Tone(1000, 1));
    ASSERT_TRUE(plugin->Load(plugin->Save()));
    // The 10 ms rendered are 441 samples. If loading emptied a delay longer than that, nothing but
    // silence would come out.
    EXPECT_NEAR(PeakDb(plugin->Render(Tone(1000, 0.01))), -6, 0.1);
}

TEST_P(WhileItPlays, SoftSaturationBendsTheWave) {
    plugin->SetParameter(kSoftSaturation, 1);
    // A peak of 0.5 becomes sin(pi/4) = 0.707, and the square term adds 0.8 * 0.207² = 0.034. The
    // expected 0.741 is about -2.6 dB, against -6 dB at the input.
    const double bent = std::sin(M_PI / 4);
    EXPECT_NEAR(EndDb(plugin->Render(Tone(100, 1))), 20 * std::log10(bent + 0.8 * std::pow(bent - 0.5, 2)), 0.02);
}

// Three of the modes share a library and differ only in the mode stored in the project. The
// separate names exist because GoogleTest does not accept spaces or hyphens in them.
INSTANTIATE_TEST_SUITE_P(All, WhileItPlays,
                         testing::Values(Mode{"MinimumPhase", "Veltrim.so", ""},
                                         Mode{"Normal", "VeltrimLinearPhase.so", "Normal"},
                                         Mode{"LinearPhase", "VeltrimLinearPhase.so", "Linear-phase"},
                                         Mode{"FFT", "VeltrimLinearPhase.so", "Linear-phase FFT based"}),
                         [](const auto& info) { return info.param.name; });

}  // namespace
