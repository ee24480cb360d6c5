// The equalizer's filters beside the best cascades in plain code.
#ifndef __clang__
#pragma GCC optimize("O3")
#endif
#include "base/primitives/iir/iir.h"

#include <cmath>
#include <vector>

#include "bench.h"

namespace {

constexpr int kSections = 10, kBlock = 64;

using Pair = double __attribute__((vector_size(16)));

// The library gets these taps through the address of b0 and reads them as an array of doubles. The
// order of the members matters, and nothing may come between them.
struct Taps {
    double b0, b1, b2, a0, a1, a2;
};

// A peak of 3 dB, an octave higher for each section.
Taps Peak(int section) {
    // The centre is in radians per sample: 0.005 for section 0 and 2.56 for section 9, still below
    // pi. The factor a is 10^(3/40), about 1.189, and the gain at the centre is its square, about
    // 1.413 or 3 dB.
    const double w = 0.005 * std::exp2(section), alpha = std::sin(w) / 2, a = std::pow(10, 3 / 40.0);
    // All taps are divided by a0, so it becomes 1 and Section can leave it out. In a peak filter
    // b1 equals a1, hence the same value twice below.
    const double a0 = 1 + alpha / a, a1 = -2 * std::cos(w) / a0;
    return {(1 + alpha * a) / a0, a1, (1 - alpha * a) / a0, 1, a1, (1 - alpha / a) / a0};
}

// Transposed direct form II for one sample. A value is a double or a vector with a channel in each half.
template <typename Value>
struct Section {
    Value b0, b1, b2, a1, a2, s1, s2;
    // The value one spreads each tap over the type: 1 for a double, {1, 1} for a pair, so that
    // both channels get the same filter. one - one is a zero of the same type for the two states.
    Section(const Taps& taps, Value one)
        : b0(one * taps.b0),
          b1(one * taps.b1),
          b2(one * taps.b2),
          a1(one * taps.a1),
          a2(one * taps.a2),
          s1(one - one),
          s2(one - one) {}
    Value Next(Value x) {
        const Value y = b0 * x + s1;
        // This needs the s2 of the previous sample, so it has to come before s2 gets its new
        // value.
        s1 = (b1 * x + s2) - a1 * y;
        s2 = b2 * x - a2 * y;
        return y;
    }
};

// Signals and filter states for the library's side. The pointers aim at arrays within the object
// and the destructor frees the states, so a Bench has to stay where it was built and mustn't be
// copied.
struct Bench {
    YSignal_IIRState* states[2 * kSections] = {};
    float left[kBlock], right[kBlock], left_out[kBlock], right_out[kBlock];
    const float* sources[2] = {left, right};
    float* destinations[2] = {left_out, right_out};

    Bench() {
        for (int s = 0; s < 2 * kSections; ++s) {
            // The ten peaks twice over: state 13 has the taps of Peak(3), as state 3 has. Two
            // channels can't share states, because each filter remembers its own signal.
            const Taps taps = Peak(s % kSections);
            YSignal_IIRCreateBiquadDoubleTaps_F32(&states[s], &taps.b0, 1, nullptr);
        }
        for (int i = 0; i < kBlock; ++i) {
            left[i] = static_cast<float>(std::sin(0.1 * i));
            right[i] = static_cast<float>(std::cos(0.3 * i));
        }
    }
    ~Bench() {
        for (auto* state : states) YSignal_IIRFreeDoubleTaps_F32(state);
    }
};

const Benchmark one("iir one section, 64 samples", [](const std::string& name) {
    Bench bench;
    // The same taps as in states[3], so both sides compute the same filter.
    Section<double> section(Peak(3), 1);
    const auto seconds = BestSeconds(
        [&] {
            YSignal_IIRFilterDoubleTaps_F32(bench.left, bench.left_out, kBlock, bench.states[3]);
            Keep(bench);
        },
        [&] {
            // The filter runs in double and rounds to float just for the output. Its state carries
            // on from one repetition to the next.
            for (int i = 0; i < kBlock; ++i) bench.left_out[i] = static_cast<float>(section.Next(bench.left[i]));
            Keep(bench);
        });
    Report(name, seconds, "sample by sample");
});

const Benchmark ten("iir ten sections in stereo, 64 samples", [](const std::string& name) {
    Bench bench;
    std::vector<Section<Pair>> sections;
    for (int s = 0; s < kSections; ++s) sections.emplace_back(Peak(s), Pair{1, 1});
    const auto seconds = BestSeconds(
        [&] {
            YSignal_IIRFilterChainDoubleTaps_F32(bench.sources, bench.destinations, kBlock, 2, bench.states, kSections,
                                                 1e-15f);
            Keep(bench);
        },
        [&] {
            for (int i = 0; i < kBlock; ++i) {
                // Left and right go through the cascade side by side, one in each half, so ten
                // steps of the recursion serve both channels.
                Pair value = {bench.left[i], bench.right[i]};
                // Each section takes the output of the one before it.
                for (auto& section : sections) value = section.Next(value);
                bench.left_out[i] = static_cast<float>(value[0]);
                bench.right_out[i] = static_cast<float>(value[1]);
            }
            Keep(bench);
        });
    Report(name, seconds, "cascade with a channel in each half of a vector");
});

// What a linear-phase equalizer has to do within one block of the host.
const Benchmark frame("iir ten sections in mono, 32768 samples", [](const std::string& name) {
    Bench bench;
    std::vector<Section<double>> sections;
    for (int s = 0; s < kSections; ++s) sections.emplace_back(Peak(s), 1);
    std::vector<float> source(32768), destination(source.size());
    for (size_t i = 0; i < source.size(); ++i) source[i] = static_cast<float>(std::sin(0.1 * static_cast<double>(i)));
    // The chain takes an array of channel pointers. With one channel, the address of a single
    // pointer serves as that array.
    const float* x = source.data();
    float* y = destination.data();
    const auto seconds =
        BestSeconds([&] { YSignal_IIRFilterChainDoubleTaps_F32(&x, &y, 32768, 1, bench.states, kSections, 1e-15f); },
                    [&] {
                        for (size_t i = 0; i < source.size(); ++i) {
                            double value = source[i];
                            for (auto& section : sections) value = section.Next(value);
                            destination[i] = static_cast<float>(value);
                        }
                        Keep(destination);
                    });
    Report(name, seconds, "cascade sample by sample");
});

}  // namespace
