/*
 * Holds the recursive filters to a slow long double recurrence and compares their processor levels
 * bit for bit. Repeatable random taps and noise go into State, which creates, loads, runs and
 * frees one filter state through DoubleTaps or FloatTaps. InPieces cuts the signal, so a state has
 * to carry its memory from call to call. Later tests run chains of one-stage states and pin the
 * status codes of refused calls. Equal seeds give equal taps, noise and cuts, and the comparisons
 * rest on that.
 */
#include "base/primitives/iir/iir.h"

#include <algorithm>

#include "base/primitives/iir/iir_state.h"
#include "base/primitives/level_harness.h"

namespace {

using Taps = std::array<double, 6>;  // b0, b1, b2, a0, a1, a2

// Poles and zeros anywhere up to a radius of 0.999: from soft shelves to peaks that ring for thousands of samples.
Taps RandomStage(std::mt19937& random) {
    // A radius below 1 keeps the poles inside the unit circle, so the stage is stable. A gain of
    // at least 0.5 keeps a0, the divisor, away from zero.
    std::uniform_real_distribution<double> radius(0, 0.999), angle(0, 3.14159), gain(0.5, 2);
    // The roots are a conjugate pair at distance r from zero. With first = 2, r = 0.5 and angle 0
    // this gives {2, -2, 0.5}, a double root at 0.5.
    const auto polynomial = [&](double first) {
        const double r = radius(random);
        return std::array{first, first * -2 * r * std::cos(angle(random)), first * r * r};
    };
    const auto b = polynomial(1), a = polynomial(gain(random));
    return {b[0], b[1], b[2], a[0], a[1], a[2]};
}

// One generator runs through all stages, so RandomTaps(2, 1) begins with the six taps of
// RandomTaps(1, 1).
std::vector<double> RandomTaps(int stages, unsigned seed) {
    std::mt19937 random(seed);
    std::vector<double> taps;
    for (int s = 0; s < stages; ++s) {
        for (const double tap : RandomStage(random)) taps.push_back(tap);
    }
    return taps;
}

// The two families behind one interface.
struct DoubleTaps {
    using Tap = double;
    static constexpr auto kFilters = LEVELS_OF(YSignal_IIRFilterDoubleTaps_F32);
    static constexpr auto kCreate = YSignal_IIRCreateBiquadDoubleTaps_F32;
    static constexpr auto kFree = YSignal_IIRFreeDoubleTaps_F32;
    static int32_t Load(int, const Tap* taps, YSignal_IIRState* state) {
        return YSignal_IIRSetDoubleTaps_F32(taps, state);
    }
};
struct FloatTaps {
    using Tap = float;
    static constexpr auto kFilters = LEVELS_OF(YSignal_IIRFilter_F32);
    static constexpr auto kCreate = YSignal_IIRCreateBiquad_F32;
    static constexpr auto kFree = YSignal_IIRFree_F32;
    static int32_t Load(int level, const Tap* taps, YSignal_IIRState* state) {
        return (LEVELS_OF(YSignal_IIRSetTaps_F32))[level](taps, state);
    }
};

// Owns one filter state and its taps, converted to the family's type. The destructor frees the
// state, so copying is forbidden: two owners would free it twice. The pointer from Get() is good
// only while this object lives.
template <typename Family>
class State {
public:
    using Tap = typename Family::Tap;
    explicit State(const std::vector<double>& taps, int level = YSignal_ProcessorLevel,
                   const std::vector<Tap>& initial = {})
        : taps_(taps.begin(), taps.end()), level_(level) {
        const int stages = static_cast<int>(taps.size() / 6);
        EXPECT_EQ(Family::kCreate(&state_, taps_.data(), stages, initial.empty() ? nullptr : initial.data()), 0);
        // Creation goes by a name without a level, so float taps are loaded again here with the
        // setter of the level under test.
        Load();
    }
    State(const State&) = delete;
    ~State() { EXPECT_EQ(Family::kFree(state_), 0); }

    void Load() { EXPECT_EQ(Family::Load(level_, taps_.data(), state_), 0); }
    void Filter(const float* source, float* destination, int count) {
        EXPECT_EQ(Family::kFilters[level_](source, destination, count, state_), 0);
    }
    YSignal_IIRState* Get() { return state_; }

private:
    std::vector<Tap> taps_;
    int level_;
    YSignal_IIRState* state_ = nullptr;
};

std::vector<float> Noise(int count, unsigned seed = 3) {
    std::mt19937 random(seed);
    std::uniform_real_distribution<float> sample(-1, 1);
    std::vector<float> noise(count);
    for (float& value : noise) value = sample(random);
    return noise;
}

// The difference equation as it stands in the textbook.
std::vector<double> Reference(const std::vector<float>& x, const std::vector<double>& taps) {
    // Each stage runs over the whole signal and leaves its output there as the next one's input.
    // Without taps the input comes back as it was.
    std::vector<long double> signal(x.begin(), x.end());
    for (const double* t = taps.data(); t != taps.data() + taps.size(); t += 6) {
        long double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
        for (long double& value : signal) {
            const long double y = (t[0] * value + t[1] * x1 + t[2] * x2 - t[4] * y1 - t[5] * y2) / t[3];
            // The older values move first, or the previous sample would be lost, and `value` is
            // saved before y replaces it.
            x2 = x1, x1 = value, y2 = y1, y1 = y;
            value = y;
        }
    }
    return {signal.begin(), signal.end()};
}

double Peak(const std::vector<double>& signal) {
    double peak = 0;
    for (const double value : signal) peak = std::max(peak, std::fabs(value));
    return peak;
}

// Calls `work(start, length)` for pieces of random lengths up to `longest`.
template <typename Work>
void InPieces(int count, int longest, unsigned seed, Work work) {
    std::mt19937 random(seed);
    for (int start = 0; start < count;) {
        // The remainder is 0 to longest - 1, so a piece has at least one sample and the loop
        // always moves on. The last piece is cut to what is left.
        const int length = std::min(count - start, 1 + static_cast<int>(random() % longest));
        work(start, length);
        start += length;
    }
}

template <typename Family>
void CheckAgainstReference(double tolerance) {
    const auto x = Noise(20000);
    for (const int stages : {1, 2, 3, 7}) {
        const auto taps = RandomTaps(stages, stages);
        const auto expected = Reference(x, taps);
        for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
            for (const int longest : {1, 12, 2600}) {
                SCOPED_TRACE(testing::Message()
                             << stages << " stages, level " << level << ", pieces up to " << longest);
                // Two states, since each call moves a state's memory on: one filters from x to y,
                // the other overwrites its own input.
                State<Family> state(taps, level), in_place_state(taps, level);
                std::vector<float> y(x.size()), in_place = x;
                InPieces(static_cast<int>(x.size()), longest, 1, [&](int start, int length) {
                    state.Filter(&x[start], &y[start], length);
                    in_place_state.Filter(&in_place[start], &in_place[start], length);
                    state.Load();  // the same taps again: no click
                });
                // Only `state` had its taps loaded again after each piece, so equal bits show two
                // things: filtering in place changes nothing, and loading leaves the memory alone.
                ExpectSameBits(in_place, y);
                double error = 0;
                for (size_t i = 0; i < y.size(); ++i) error = std::max(error, std::fabs(y[i] - expected[i]));
                ASSERT_LE(error, tolerance * Peak(expected));
            }
        }
    }
}

TEST(IIR, FiltersLikeTheDifferenceEquationHoweverTheSignalIsCut) {
    CheckAgainstReference<DoubleTaps>(0x1.001p-24);  // half a unit in the last place of a float
    // State has already rounded these taps to float, which moves the poles, hence the far wider
    // margin.
    CheckAgainstReference<FloatTaps>(1e-3);
}

TEST(IIR, LevelsWithVectorsGiveTheSameBits) {
    const auto x = Noise(5000);
    for (const int stages : {1, 3}) {
        const auto taps = RandomTaps(stages, 9);
        // The unnamed argument only carries the family's type. The cuts always use seed 2, so runs
        // of one family differ in nothing but the level.
        const auto run = [&]<typename Family>(Family, int level) {
            State<Family> state(taps, level);
            std::vector<float> y(x.size());
            InPieces(5000, 1500, 2, [&](int start, int length) { state.Filter(&x[start], &y[start], length); });
            return y;
        };
        for (int level = 2; level <= YSignal_ProcessorLevel; ++level) {
            ExpectSameBits(run(DoubleTaps{}, level), run(DoubleTaps{}, 1));
            if (level < 4) ExpectSameBits(run(FloatTaps{}, level), run(FloatTaps{}, 1));
        }
    }
}

TEST(IIR, FirstOutputsComeFromTheTapsAndTheInitialMemory) {
    const Taps taps = {1, 0.5, 0.25, 2, -1, 0.5};  // a0 = 2 halves them all
    for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
        for (const int count : {4, 8}) {  // sample by sample, and as a block
            State<DoubleTaps> state({taps.begin(), taps.end()}, level, {10, 100});
            std::vector<float> impulse(count), y(count);
            impulse[0] = 1;
            state.Filter(impulse.data(), y.data(), count);
            // Divided by a0 the taps are 0.5, 0.25, 0.125 and -0.5, 0.25, while the initial memory
            // is added undivided. The outputs are 0.5 + 10 = 10.5, then 0.25 + 0.5 * 10.5 + 100 =
            // 105.5, then 0.125 + 0.5 * 105.5 - 0.25 * 10.5 = 50.25. Floats hold these exactly, so
            // plain equality will do.
            EXPECT_EQ(y[0], 10.5f);
            EXPECT_EQ(y[1], 100 + 0.25f + 0.5f * y[0]);
            EXPECT_EQ(y[2], 0.125f + 0.5f * y[1] - 0.25f * y[0]);
        }
    }
}

TEST(IIR, BadArgumentsAreRefusedAndChangeNothing) {
    const std::vector<double> taps = {1, 0, 0, 1, -0.5, 0};
    const std::vector<float> float_taps(taps.begin(), taps.end());
    State<DoubleTaps> state(taps);
    State<FloatTaps> float_state(taps);
    float x[] = {1, 1}, y[] = {7, 7};
    for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
        const auto filter = DoubleTaps::kFilters[level], float_filter = FloatTaps::kFilters[level];
        EXPECT_EQ(filter(x, y, 0, nullptr), -8);
        EXPECT_EQ(filter(nullptr, y, 2, state.Get()), -8);
        EXPECT_EQ(filter(x, nullptr, 2, state.Get()), -8);
        EXPECT_EQ(filter(x, y, 0, state.Get()), -6);
        EXPECT_EQ(filter(x, y, 2, float_state.Get()), -17);
        EXPECT_EQ(float_filter(x, y, 2, state.Get()), -17);
    }
    EXPECT_EQ(y[0] + y[1], 14);

    // A state given to the wrong family's operations stays usable.
    EXPECT_EQ(YSignal_IIRSetTaps_F32(float_taps.data(), state.Get()), -17);
    EXPECT_EQ(YSignal_IIRSetDoubleTaps_F32(taps.data(), float_state.Get()), -17);
    // These must not release anything: `state` filters again below, and the owners still free both
    // states at the end.
    EXPECT_EQ(YSignal_IIRFree_F32(state.Get()), -17);
    EXPECT_EQ(YSignal_IIRFreeDoubleTaps_F32(float_state.Get()), -17);
    EXPECT_EQ(YSignal_IIRFreeKind13_F32(state.Get()), -17);
    EXPECT_EQ(YSignal_IIRFreeDoubleTaps_F32(nullptr), -8);
    state.Filter(x, y, 2);
    // With y[n] = x[n] + 0.5 * y[n - 1] the outputs are 1 and 1.5. That needs a memory of zero, so
    // no refused call may have moved it.
    EXPECT_EQ(y[1], 1.5f);
}

TEST(IIR, CreatingRefusesTapsThatCannotBeNormalised) {
    double taps[24];
    for (int i = 0; i < 24; ++i) taps[i] = 1;
    // Neither null nor ever read, so a pointer left alone can be told from one set to null.
    auto* const untouched = reinterpret_cast<YSignal_IIRState*>(8);
    YSignal_IIRState* state = untouched;
    EXPECT_EQ(YSignal_IIRCreateBiquadDoubleTaps_F32(&state, nullptr, 0, nullptr), -8);
    EXPECT_EQ(YSignal_IIRCreateBiquadDoubleTaps_F32(nullptr, taps, 1, nullptr), -8);
    EXPECT_EQ(YSignal_IIRCreateBiquadDoubleTaps_F32(&state, taps, 0, nullptr), -25);
    EXPECT_EQ(YSignal_IIRCreateBiquadDoubleTaps_F32(&state, taps, 1 << 30, nullptr), -9);
    EXPECT_EQ(state, untouched);
    for (const int zero : {12, 15}) {  // b0 and a0 of the third stage
        // Negative zero equals zero though its sign bit is set, so a test for all bits clear would
        // let it through.
        taps[zero] = -0.0;
        EXPECT_EQ(YSignal_IIRCreateBiquadDoubleTaps_F32(&state, taps, 4, nullptr), -10);
        // Unlike the refusals above, this one clears the caller's pointer.
        EXPECT_EQ(state, nullptr);
        taps[zero] = 1;
    }
}

// The equalizer's road. The first channel is checked against the textbook, and everything against level 0 with other
// cuts: neither a level nor the host's blocks change a bit.
TEST(IIR, AChainFiltersLikeItsSectionsInTurnHoweverTheSignalIsCut) {
    constexpr int kCount = 6000;
    // Sends each channel's noise through its own one-stage states and returns the outputs. The
    // states lie channel by channel: with 2 channels of 3 sections, section 2 of channel 1 is
    // states[5].
    const auto run = [](int level, int channels, int sections, int longest) {
        std::vector<std::unique_ptr<State<DoubleTaps>>> owners;
        std::vector<YSignal_IIRState*> states;
        std::vector<std::vector<float>> x, y;
        for (int c = 0; c < channels; ++c) {
            x.push_back(Noise(kCount, c));
            for (int s = 0; s < sections; ++s) {
                // At most 30 sections fit below the step of 100, so no two channels share a seed.
                // Channel 0 gets seeds 0, 1, 2 and on, which the reference below draws again.
                owners.push_back(std::make_unique<State<DoubleTaps>>(RandomTaps(1, c * 100 + s), level));
                states.push_back(owners.back()->Get());
            }
        }
        // Starts as a copy of the input, so a piece filtered in place finds samples that no
        // earlier piece has touched.
        y = x;
        InPieces(kCount, longest, sections, [&](int start, int length) {
            std::vector<const float*> sources;
            std::vector<float*> destinations;
            for (int c = 0; c < channels; ++c) {
                sources.push_back(start % 2 ? &y[c][start] : &x[c][start]);  // in place, too
                destinations.push_back(&y[c][start]);
            }
            EXPECT_EQ((LEVELS_OF(YSignal_IIRFilterChainDoubleTaps_F32))[level](
                          sources.data(), destinations.data(), length, channels, states.data(), sections, 0),
                      0);
        });
        return y;
    };
    for (const int channels : {1, 2, 3}) {
        for (const int sections : {0, 1, 2, 3, 4, 5, 6, 7, 11, 12, 13, 30}) {
            const auto expected = run(0, channels, sections, 50);
            std::vector<double> taps;
            for (int s = 0; s < sections; ++s) {
                for (const double tap : RandomTaps(1, s)) taps.push_back(tap);
            }
            // Noise with seed 0 is the input of channel 0, the only channel this reference fits.
            const auto reference = Reference(Noise(kCount, 0), taps);
            double error = 0;
            for (int i = 0; i < kCount; ++i) error = std::max(error, std::fabs(expected[0][i] - reference[i]));
            EXPECT_LE(error, 1e-5 * Peak(reference)) << sections << " sections";
            for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
                SCOPED_TRACE(testing::Message()
                             << "level " << level << ", " << channels << " channels, " << sections << " sections");
                const auto y = run(level, channels, sections, 2500);
                for (int c = 0; c < channels; ++c) ExpectSameBits(y[c], expected[c]);
                // A failed ExpectSameBits leaves only itself, so the test has to stop here.
                if (testing::Test::HasFailure()) return;
            }
        }
    }
}

// Denormal numbers would make silence a hundred times as slow as sound.
TEST(IIR, AChainSettlesAtItsOffsetInSilence) {
    constexpr float kOffset = 1e-15f;
    for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
        // The first numerator sums to 1 - 2 + 1 = 0, so this section lets no constant through and
        // ends at the offset alone. For a constant the second has a gain of (1 + 2 + 1) / (1 + 0.1
        // + 0.2), so the chain ends at about 4.08 offsets.
        State<DoubleTaps> high_pass({1, -2, 1, 1, -1.6, 0.65}), low_pass({1, 2, 1, 1, 0.1, 0.2});
        YSignal_IIRState* states[] = {high_pass.Get(), low_pass.Get()};
        std::vector<float> signal(20000);
        signal[0] = 1;
        float* samples = signal.data();
        EXPECT_EQ(
            (LEVELS_OF(YSignal_IIRFilterChainDoubleTaps_F32))[level](&samples, &samples, 20000, 1, states, 2, kOffset),
            0);
        // The second section passes the first one's offset on with its gain of 4 / 1.3.
        EXPECT_NEAR(signal.back() / kOffset, 1 + 4 / 1.3, 1e-3);
    }
}

TEST(IIR, AChainRefusesStatesItCannotRun) {
    const auto taps = RandomTaps(2, 1);
    State<DoubleTaps> one(RandomTaps(1, 1)), two(taps);
    State<FloatTaps> other(RandomTaps(1, 1));
    float x[] = {1, 2}, y[] = {7, 7};
    const float* sources[] = {x};
    float* destinations[] = {y};
    // The first state is always a good one, so the chain has to look beyond it to refuse.
    const auto run = [&](YSignal_IIRState* second, int count = 2) {
        YSignal_IIRState* states[] = {one.Get(), second};
        return YSignal_IIRFilterChainDoubleTaps_F32(sources, destinations, count, 1, states, 2, 0);
    };
    EXPECT_EQ(run(nullptr), -8);
    // A chain takes one stage per state, and this state holds two.
    EXPECT_EQ(run(two.Get()), -17);
    EXPECT_EQ(run(other.Get()), -17);
    EXPECT_EQ(run(one.Get(), 0), -6);
    EXPECT_EQ(y[0] + y[1], 14);
}

TEST(IIR, ResettingSilencesTheMemoryAndKeepsTheTaps) {
    const auto taps = RandomTaps(3, 4);
    State<DoubleTaps> used(taps), fresh(taps);
    auto x = Noise(100);
    std::vector<float> y(100), expected(100);
    used.Filter(x.data(), y.data(), 100);
    EXPECT_EQ(YSignal_IIRResetDoubleTaps_F32(used.Get()), 0);
    used.Filter(x.data(), y.data(), 100);
    fresh.Filter(x.data(), expected.data(), 100);
    // Matching a new state means that the memory is back at zero and that the taps survived, as
    // they were not loaded again.
    ExpectSameBits(y, expected);
    EXPECT_EQ(YSignal_IIRResetDoubleTaps_F32(nullptr), -8);
}

}  // namespace
