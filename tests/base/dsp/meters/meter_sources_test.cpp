/*
 * Tests the sources behind the meters, which take audio in blocks and offer a value, a hold and a
 * maximum, and the histories that collect their points for graphs. Loudness and true peak are
 * checked against published cases and against libebur128. Other tests cover pauses, broken
 * samples, block sizes, allocation and reading while another thread feeds. A source is initialized
 * with channels, rate and block size before it is fed; a history is given a length and then
 * drained. The last test stores and reloads panel settings.
 */
#include <ebur128.h>
#include <gmock/gmock.h>

#include <mutex>
#include <random>
#include <thread>

#include "base/dsp/meters/level_source.h"
#include "base/dsp/meters/loudness_source.h"
#include "base/dsp/meters/meter_history.h"
#include "base/dsp/meters/meter_settings.h"
#include "base/dsp/meters/programme.h"
#include "base/dsp/meters/waveform_source.h"
#include "base/dsp/meters/width_source.h"
#include "base/streams/xml/storable.h"
#include "support/allocations.h"

namespace YMeters {
namespace {

using Samples = std::vector<float>;
using testing::ElementsAre;

// One sample, a small block, and one that at 48 kHz spans 85 ms, so that several internal updates
// can fall into a single call.
constexpr int kBlocks[] = {1, 64, 4096};
// As an amplitude this is 1e-50, below the smallest positive float.
constexpr double kSilent = -1000;

void Play(YSource& source, const std::vector<Passage>& programme, int block) {
    const auto channels = static_cast<int>(programme[0].levels.size());
    source.Initialize(channels, 48000, block);
    PlayProgramme(programme, 48000, block,
                  [&](auto samples, int count) { source.ProcessChannels(samples, count, channels); });
}

// The length is taken from the left channel, so the right one must be at least as long. The last
// block may be shorter.
void Feed(YSource& source, const Samples& left, const Samples& right, int block = 64) {
    for (int done = 0; done < std::ssize(left); done += block) {
        const float* const channels[] = {left.data() + done, right.data() + done};
        source.ProcessChannels(channels, std::min<int>(block, std::ssize(left) - done), 2);
    }
}

// A fixed seed makes the noise repeatable, so two sources or the reference can be given identical
// input.
Samples Noise(int count, unsigned seed) {
    std::minstd_rand random(seed);
    Samples samples(count);
    for (float& sample : samples) sample = std::uniform_real_distribution<float>(-0.5, 0.5)(random);
    return samples;
}

// The loudness source with the default mode must stay last: tests cast sources.back() to
// YLoudnessSource to change its mode.
std::vector<std::unique_ptr<YSource>> AllSources() {
    std::vector<std::unique_ptr<YSource>> sources;
    for (const YLevelKind& kind :
         {kPeak, kTruePeak, kMidPeak, kSidePeak, kLevelDetector, kExcessOver1, kGainReduction, kGain}) {
        sources.push_back(std::make_unique<YLevelSource>(kind));
    }
    sources.push_back(std::make_unique<YWaveformSource>());
    sources.push_back(std::make_unique<YWidthSource>());
    sources.push_back(std::make_unique<YLoudnessRangeSource>());
    sources.push_back(std::make_unique<YLoudnessSource>(YLoudnessMode::Integrated));
    sources.push_back(std::make_unique<YLoudnessSource>());
    // Some tests later feed blocks of 500 or 30000, so sources must cope with more than the 64
    // samples announced here.
    for (const auto& source : sources) source->Initialize(2, 48000, 64);
    return sources;
}

// Undoes the meter's scale, which runs from -36 to +18 LU around -23 LUFS: position 0 is -59, 1 is
// -5 and 2/3 is -23.
double ToLUFS(double position) { return position * 54 - 36 - 23; }

// --- loudness: EBU Tech 3341 and 3342 ---

class Loudness : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Blocks, Loudness, testing::ValuesIn(kBlocks));

TEST_P(Loudness, MomentaryAndShortTermMeetThePublishedCases) {
    // Loud and quiet together last exactly one window, 3 s or 0.4 s, so the mean stays the same
    // wherever the window starts. For 3 s it is (1.34 * 0.01 + 1.66 * 0.001) / 3 = 0.00502, or
    // -23.0.
    const auto repeated = [](Passage loud, Passage quiet) { return std::vector{loud, quiet, loud, quiet, loud}; };
    // The tone just fills one window, and the 0.123 s before it shifts it off the block grid. Only
    // a window lying right on the tone reads -23.
    const auto alone = [](double seconds) {
        return std::vector{Stereo(kSilent, 0.123), Stereo(-23, seconds), Stereo(kSilent, 0.5)};
    };
    // In the five-channel case the last two channels count 1.41 times. Half the weighted sum of
    // the powers is 0.00499, about -23.0; the half comes from the mean square of a sine.
    const struct {
        YLoudnessMode mode;
        std::vector<Passage> programme;
        bool maximum;
    } cases[] = {
        {YLoudnessMode::ShortTerm, repeated(Stereo(-20, 1.34), Stereo(-30, 1.66)), false},
        {YLoudnessMode::Momentary, repeated(Stereo(-20, 0.18), Stereo(-30, 0.22)), false},
        {YLoudnessMode::ShortTerm, alone(3), true},
        {YLoudnessMode::Momentary, alone(0.4), true},
        {YLoudnessMode::Momentary, {{{-28, -28, -24, -30, -30}, 1}}, false},
    };
    for (const auto& test : cases) {
        YLoudnessSource source(test.mode);
        source.detect_maximum = test.maximum;
        if (!test.maximum || GetParam() < 4096) {
            Play(source, test.programme, GetParam());
        } else {  // in one piece, so that no block ends with the tone
            // Both channels of these programmes are equal, so keeping the first is enough.
            Samples all;
            PlayProgramme(test.programme, 48000, 64,
                          [&](auto in, int count) { all.insert(all.end(), in[0], in[0] + count); });
            source.Initialize(2, 48000, GetParam());
            Feed(source, all, all, GetParam());
        }
        // The pointer difference is the index of the failing case.
        EXPECT_NEAR(ToLUFS(source.GetMaximum()), -23, 0.1) << &test - cases;
    }
}

TEST_P(Loudness, IntegratedMeetsThePublishedCases) {
    for (const auto& [programme, loudness] : PublishedIntegratedCases()) {
        YLoudnessSource source(YLoudnessMode::Integrated);
        Play(source, programme, GetParam());
        EXPECT_NEAR(ToLUFS(source.GetValue()), loudness, 0.1) << programme[0].levels[0];
    }
}

TEST_P(Loudness, TheRangeMeetsThePublishedCases) {
    const struct {
        std::vector<double> levels;
        double low, high;
    } cases[] = {
        {{-20, -30}, -30, -20}, {{-20, -15}, -20, -15}, {{-40, -20}, -40, -20}, {{-50, -35, -20, -35, -50}, -35, -20}};
    for (const auto& test : cases) {
        std::vector<Passage> programme;
        for (const double level : test.levels) programme.push_back(Stereo(level, 20));
        YLoudnessRangeSource source;
        Play(source, programme, GetParam());
        // This source uses the common readings in its own way: the maximum is the range itself,
        // the value its lower end and the hold its upper end.
        EXPECT_NEAR(source.GetValueText(source.GetMaximum()).ToDouble(), test.high - test.low, 0.01);
        EXPECT_NEAR(ToLUFS(source.GetValue()), test.low, 0.1);
        EXPECT_NEAR(ToLUFS(source.GetHold()), test.high, 0.1);
    }
}

// What libebur128 says about two equal channels.
double AskReference(int mode, int rate, const Samples& samples,
                    const std::function<int(ebur128_state*, double*)>& ask) {
    Samples frames;
    // The library expects interleaved samples, so each one is written twice in a row; the count
    // passed below is in frames, not in floats.
    for (const float sample : samples) frames.insert(frames.end(), 2, sample);
    ebur128_state* state = ebur128_init(2, rate, mode);
    ebur128_add_frames_float(state, frames.data(), samples.size());
    double answer = 0;
    ask(state, &answer);
    // The library owns the state and must free it; the answer was copied out before.
    ebur128_destroy(&state);
    return answer;
}

TEST(MeterSources, LoudnessOfNoiseFollowsTheReference) {
    // Four seconds fill the 3 s short-term window completely.
    const Samples noise = Noise(4 * 48000, 1);
    for (const auto& [mode, ask] : {std::pair(YLoudnessMode::Momentary, &ebur128_loudness_momentary),
                                    std::pair(YLoudnessMode::ShortTerm, &ebur128_loudness_shortterm)}) {
        YLoudnessSource source(mode);
        source.Initialize(2, 48000, 64);
        Feed(source, noise, noise);
        // EBUR128_MODE_S includes the momentary mode, so one mode serves both queries.
        EXPECT_NEAR(ToLUFS(source.GetValue()), AskReference(EBUR128_MODE_S, 48000, noise, ask), 0.01);
    }
}

// --- true peak ---

Samples FadedTone(double amplitude, double cycles_per_sample, double degrees) {
    // The 2000 zeros after the tone let an interpolation filter with delay bring out its end. The
    // ramps keep an abrupt start or stop from producing a peak higher than the tone.
    constexpr int kLength = 12000, kFade = 2000;
    Samples samples(kLength + kFade);
    for (int i = 0; i < kLength; ++i) {
        // The factor rises from 0 to 1 over the first 2000 samples, stays at 1 and falls again: at
        // i = 500 it is 0.25, and likewise at 11500.
        const double fade = std::min({i, kLength - i, kFade}) / double{kFade};
        samples[i] = static_cast<float>(amplitude * fade *
                                        std::sin(std::numbers::pi * (2 * cycles_per_sample * i + degrees / 180)));
    }
    return samples;
}

double TruePeakDb(const Samples& samples, int rate, int block = 64) {
    YLevelSource source(kTruePeak);
    source.Initialize(2, rate, block);
    Feed(source, samples, samples, block);
    return 20 * std::log10(source.GetMaximum());
}

TEST(MeterSources, TruePeakMeetsThePublishedCases) {
    const struct {
        double amplitude, period, degrees, db;
    } cases[] = {{0.5, 4, 0, -6}, {0.5, 4, 45, -6}, {0.5, 6, 60, -6}, {0.5, 8, 67.5, -6}, {1.41, 4, 45, 3}};
    // With a period of 4 and 45 degrees the samples only reach 0.5 * 0.707, about -9 dB, though
    // the wave peaks at -6. The period is in samples, so the rate changes just how the source
    // treats the signal.
    for (const auto& test : cases) {
        for (const int rate : {44100, 48000, 96000}) {
            for (const int block : kBlocks) {
                const double db = TruePeakDb(FadedTone(test.amplitude, 1 / test.period, test.degrees), rate, block);
                // Shifting the centre by 0.1 makes the permitted error lopsided: from 0.4 below to
                // 0.2 above the published level.
                EXPECT_NEAR(db, test.db - 0.1, 0.3) << rate << " " << block;
            }
        }
    }
}

TEST(MeterSources, TruePeakFollowsTheReferenceAndIsNeverBelowTheSamplePeak) {
    for (const double hertz : {100, 997, 5000, 11000, 18000}) {
        const Samples tone = FadedTone(0.5, hertz / 48000, 30);
        const double reference = AskReference(EBUR128_MODE_TRUE_PEAK, 48000, tone, [](auto state, double* peak) {
            return ebur128_true_peak(state, 0, peak);
        });
        EXPECT_NEAR(TruePeakDb(tone, 48000), 20 * std::log10(reference), 0.15) << hertz;
    }
    // A lone sample of 1 must read exactly 0 dB. Interpolated points alone could fall slightly
    // beside it, so the sample itself has to count too.
    Samples click(1000);
    click[10] = 1;
    EXPECT_EQ(TruePeakDb(click, 44100), 0);
}

// --- levels and width ---

TEST(MeterSources, EachLevelReadsWhatItsNameSays) {
    // Mid and side are half the sum and half the difference: (-0.5 - 0.25) / 2 has the size 0.375.
    // The excess is given as a gain, so a peak of 2 reads 1 / 2. Kinds that stand for a gain rest
    // at 1 and not at 0, which the last column shows.
    const struct {
        YLevelKind kind;
        float left, right;
        double value, after_pause;
    } cases[] = {
        {kPeak, 0.25, -0.5, 0.5, 0},         {kMidPeak, -0.5, -0.25, 0.375, 0}, {kSidePeak, -0.5, 0.25, 0.375, 0},
        {kLevelDetector, -1, 0.25, 0.25, 0}, {kExcessOver1, 0.5, -2, 0.5, 1},   {kGainReduction, 1, 0.5, 0.5, 1},
        {kGain, 0.25, 0.5, 0.5, 1},
    };
    for (const auto& test : cases) {
        YLevelSource source(test.kind);
        source.Initialize(2, 48000, 64);
        source.SetChannelSamples(0, Samples(64, test.left).data(), 64);
        source.SetChannelSamples(1, Samples(64, test.right).data(), 64);
        EXPECT_EQ(source.GetValue(), test.value) << &test - cases;
        EXPECT_EQ(source.GetMaximum(), test.value) << &test - cases;
        // Null channels mean a pause of that many samples; one second is enough to bring the value
        // exactly to rest.
        source.ProcessChannels(nullptr, 48000, 2);
        EXPECT_EQ(source.GetValue(), test.after_pause) << &test - cases;
    }
}

TEST(MeterSources, APeakFallsSlowlyAndIsHeldForTwoSeconds) {
    YLevelSource source(kPeak);
    source.Initialize(2, 48000, 64);
    // A sample this small still counts as silence in the text, though it is not zero.
    Feed(source, {1e-15f}, {1e-15f});
    EXPECT_EQ(source.GetValueText(source.GetMaximum()), u"silence");
    Feed(source, {0.1f}, {0});
    source.ProcessChannels(nullptr, 4800, 2);
    // The pause lasts 0.1 s, in which the square of the level falls by a factor of e; the level
    // itself goes from 0.1 to 0.0607.
    EXPECT_NEAR(source.GetChannelValue(0), 0.1 * std::sqrt(std::exp(-1)), 1e-6);
    // The hold is still 0.1, or -20 dB, which lies three quarters up the meter's scale.
    EXPECT_NEAR(source.ToMeterScale(source.GetChannelHold(0)), 0.75, 1e-6);
    // Now 2.1 s have passed and the hold has expired, while the maximum remains.
    source.ProcessChannels(nullptr, 2 * 48000, 2);
    EXPECT_EQ(source.GetChannelHold(0), 0);
    EXPECT_EQ(source.GetValueText(source.GetMaximum()), u"-20.0");
}

TEST(MeterSources, WidthTellsMonoFromOneSidedAndOpposite) {
    const Samples left = Noise(48000, 1);
    // The right channel is the left times the factor: identical, silent or inverted. Scaling the
    // same noise leaves the relation between the channels as the only difference.
    for (const auto& [factor, text] : {std::pair(1.f, u"mono"), std::pair(0.f, u"100.0%"), std::pair(-1.f, u"out")}) {
        for (const bool prefiltering : {false, true}) {
            Samples right = left;
            for (float& sample : right) sample *= factor;
            YWidthSource source;
            source.prefiltering = prefiltering;
            source.Initialize(2, 48000, 64);
            Feed(source, left, right);
            EXPECT_EQ(source.GetValueText(source.GetValue()), YString(text));
            source.Reset();
            EXPECT_EQ(source.GetMaximum(), 0);
        }
    }
}

TEST(MeterSources, AllRecoverFromSamplesThatAreNoNumbers) {
    // The second set hears the same noise without the bad samples and shows what the readings
    // should have returned to.
    const auto sources = AllSources(), undisturbed = AllSources();
    Samples noise = Noise(5 * 48000, 1), wild = noise;
    // A single NaN in a recursive filter or a running sum would stay there for good. The bad
    // samples lie within the first 3001, leaving almost five seconds to recover.
    wild[0] = wild[1000] = std::nanf("");
    wild[2000] = INFINITY;
    wild[3000] = -1e30f;
    for (size_t i = 0; i < sources.size(); ++i) {
        Feed(*sources[i], wild, noise, 500);
        Feed(*undisturbed[i], noise, noise, 500);
        EXPECT_NEAR(sources[i]->GetValue(), undisturbed[i]->GetValue(), 0.01) << i;
        // The comparison also fails for NaN, and the limit shows that neither the infinity nor the
        // 1e30 was kept as a maximum.
        EXPECT_LE(sources[i]->GetMaximum(), 100000) << i;
    }
}

// --- histories ---

TEST(MeterHistory, AClickShowsInItsColumnWithEveryBlockSize) {
    constexpr int kColumn = 100, kColumns = 50;
    const Samples noise = Noise(kColumn * kColumns, 2);
    Samples click(noise.size());
    // The click lies in column 12, three samples after its start. Blocks of 64 and 4096 do not
    // divide the column length of 100, so points have to be completed in the middle of a block.
    click[12 * kColumn + 3] = -2;
    for (const int block : kBlocks) {
        YLevelSource peak(kPeak);
        YWaveformSource waveform;
        YHistory peaks(peak), intervals(waveform);
        for (YSource* source : std::initializer_list<YSource*>{&peak, &waveform}) {
            // The point length is set before Initialize, so that the first column begins at the
            // first sample.
            source->samples_per_point = kColumn;
            source->Initialize(2, 48000, block);
        }
        Feed(peak, click, click, block);
        Feed(waveform, click, noise, block);
        // The points wait in the source until they are drained, after the whole signal has been
        // fed. The argument of Drain is the floor in dB, which becomes 0 on the graph.
        for (YHistory* history : {&peaks, &intervals}) history->SetLength(kColumns, true), history->Drain(-40);

        EXPECT_LT(peaks.Values()[11], 0);
        // A level of 2 is +6.02 dB, and 1 + 6.02 / 40 = 1.15 lies above the top: the history does
        // not clip it.
        EXPECT_NEAR(peaks.Values()[12], 1 + 20 * std::log10(2) / 40, 1e-6);
        for (int x = 0; x < kColumns; ++x) {
            const auto [lowest, highest] = std::minmax_element(&noise[x * kColumn], &noise[x * kColumn] + kColumn);
            // Waveform values map -1..1 to 0..1, so the click at -2 gives -0.5. A column joins
            // both channels: its extremes come from the noise except for the low end at the click.
            EXPECT_EQ(intervals.Values()[x], x == 12 ? -0.5f : (*lowest + 1) / 2);
            EXPECT_EQ(intervals.SecondValues()[x], (*highest + 1) / 2);
        }
    }
}

TEST(MeterHistory, KeepsItsNewestPointsThroughResizingTurningAndLateness) {
    YWaveformSource source;
    source.samples_per_point = 1;
    source.Initialize(2, 48000, 64);
    YHistory history(source);
    const auto count_up = [&](int from, int to) {
        // Every sample is a point, and 2n - 1 is shown as n, so the history simply holds the
        // numbers counted.
        for (int n = from; n <= to; ++n) Feed(source, {2.f * n - 1}, {2.f * n - 1});
        history.Drain(-40);
    };
    const auto values = [&] { return Samples(history.Values().begin(), history.Values().end()); };

    history.SetLength(5, false);
    count_up(1, 7);
    history.SetLength(3, false);
    EXPECT_THAT(values(), ElementsAre(5, 6, 7));
    // A graph that scrolls grows at its old end: the new place is an empty 0 in front.
    history.SetLength(4, false);
    EXPECT_THAT(values(), ElementsAre(0, 5, 6, 7));
    // The position is the place the next point will take, so the newest value, 7, moves to the
    // place just before it.
    history.SetPosition(1);
    EXPECT_THAT(values(), ElementsAre(7, 0, 5, 6));
    // With true the points stay where they are and the new place is added at the end.
    history.SetLength(5, true);
    EXPECT_THAT(values(), ElementsAre(7, 0, 5, 6, 0));
    count_up(1, 20001);
    // The history is drained only once, after 20001 points. The position still counts them all: (1
    // + 20001) % 5 = 2, with the newest value just before it.
    EXPECT_THAT(values(), ElementsAre(20000, 20001, 19997, 19998, 19999));
    EXPECT_EQ(history.Position(), 2);
}

// --- threads ---

TEST(MeterSources, FeedingAllocatesNothing) {
    const auto sources = AllSources();
    const Samples noise = Noise(30000, 1);
    // The count is taken after the sources and the noise exist, so their own allocations are left
    // out.
    const int before = allocations;
    for (const auto mode : {YLoudnessMode::Momentary, YLoudnessMode::ShortTerm, YLoudnessMode::Integrated}) {
        static_cast<YLoudnessSource&>(*sources.back()).mode = mode;
        for (const auto& source : sources) {
            // The block is far larger than the 64 announced, so buffers that grow on demand would
            // show up here.
            Feed(*source, noise, noise, 30000);
            for (const int channel : {0, 1}) source->SetChannelSamples(channel, noise.data(), 30000);
            source->Reset();
        }
    }
    EXPECT_EQ(allocations, before);
}

TEST(MeterSources, ReadingNeedsNoLock) {
    const auto sources = AllSources();
    const Samples noise = Noise(256, 1);
    std::mutex processing;
    // Declared after the data it uses, the thread is destroyed first; jthread then requests the
    // stop and joins, so the sources outlive it.
    std::jthread audio([&](std::stop_token stop) {
        while (!stop.stop_requested()) {
            for (const auto& source : sources) {
                // The lock is held for one source at a time, which lets the other thread in
                // between to reset.
                const std::lock_guard lock(processing);
                Feed(*source, noise, noise);
            }
            std::this_thread::yield();
        }
    });
    for (const auto& source : sources) {
        YHistory history(*source);
        for (int round = 0; round < 6; ++round) {
            // Mode, point length and history length change while the audio thread is running,
            // without the lock: these are the operations that must bear it.
            static_cast<YLoudnessSource&>(*sources.back()).mode = static_cast<YLoudnessMode>(round % 3);
            source->samples_per_point = 1 + 20 * round;
            // Draining returns false until there is something to take, so the loop below waits for
            // the audio thread to deliver.
            history.SetLength(100 + round, round % 2);
            while (!history.Drain(-40)) std::this_thread::yield();
            // One bad reading makes the whole sum infinite or NaN, so a single check covers the
            // three.
            EXPECT_TRUE(std::isfinite(source->GetValue() + source->GetHold() + source->GetChannelMaximum(1)));
        }
        // Resetting and aligning change what the feeding works on, so unlike reading they need the
        // lock.
        const std::lock_guard lock(processing);
        source->Reset();
        source->AlignPoints();
    }
}

// --- settings ---

TEST(MeterSettings, StoreOnlyWhatDiffersAndLimitWhatTheyLoad) {
    YXMLItem meters("Meters");
    YPanelSettings panel;
    YTimeGraphSettings graph;
    YLoudnessSource loudness;
    // One function serves both directions, so saving and loading use the same names and order.
    const auto store = [&](bool saving) {
        panel.Store({saving, &meters});
        graph.Store({saving, &meters}, "Input waveform");
        YStoreMeter({saving, &meters}, "LU (out)", loudness);
    };
    store(true);
    // Item names are a letter plus the title without its spaces and brackets: "LU (out)" becomes
    // MLUout.
    YXMLItem& graph_item = *meters.GetRequiredSubItem("TInputwaveform");
    YXMLItem& source_item = *meters.GetRequiredSubItem("MLUout")->GetRequiredSubItem("Source");
    EXPECT_EQ(meters.FindAttributeIndex("Axis2"), 1);
    // A missing attribute has the index -1, so -2 means that neither default was written.
    EXPECT_EQ(meters.FindAttributeIndex("SecondsPerPixel") + graph_item.FindAttributeIndex("Alpha"), -2);

    // These values imitate an edited file: a negative scale and an opacity above 1 must be
    // limited, the others taken as they are.
    meters.SetAttribute("SecondsPerPixel", "-3");
    meters.SetAttribute("Axis1", "-80dB");
    graph_item.SetAttribute("Alpha", "7");
    graph_item.SetAttribute("Visible", "0");
    source_item.SetAttribute("Mode", "shortterm");
    source_item.SetAttribute("Prefiltering", "0");
    store(false);
    // The scale of -3 is raised to the smallest allowed, which is 2 samples per pixel at 96 kHz.
    EXPECT_EQ(panel.SamplesPerPixel(96000), 2);
    EXPECT_EQ(panel.TimeGraphFloor(), -80);
    EXPECT_EQ(graph.opacity, 1);
    EXPECT_FALSE(graph.visible || loudness.prefiltering);
    EXPECT_EQ(loudness.mode, YLoudnessMode::ShortTerm);
}

}  // namespace
}  // namespace YMeters
