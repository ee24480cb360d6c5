#include <algorithm>
#include <type_traits>

#include "base/primitives/iir/iir_state.h"
#include "base/primitives/status.h"
#include "base/primitives/vector/vector_levels.h"

// A recursive filter spends most of its time waiting for its own last output. So many of them work at once, each in a
// lane of its own: up to twelve sections of one channel or six of two, every section one sample behind the one before
// it. A lane does the same sums at every level, in whatever blocks the signal comes, and so gives the same bits.
namespace {

struct Chain {
    const float* const* sources;
    float* const* destinations;
    int32_t count, channels;
    YSignal_IIRState* const* states;
    int32_t sections;
    float offset;
};

template <int Lanes>
struct Doubles {
    using Vector [[gnu::vector_size(Lanes * sizeof(double))]] = double;
};

// Sections `first` to `end` of the channels from `channel` on. What one row of lanes puts out, the next takes in; what
// the last puts out comes back to the first, moved on by one section.
template <int Lanes, int Channels, int Rows>
YSIGNAL_INLINE void FilterTogether(const Chain& chain, int32_t channel, int32_t first, int32_t end) {
    using Vector = typename Doubles<Lanes>::Vector;
    struct Row {
        Vector b0 = Vector{} + 1, b1{}, b2{}, a1{}, a2{};  // a lane without a section lets the signal pass
        Vector drift{};                                    // what brings a silent output to the offset
        Vector delay{};                                    // samples behind the first section
        Vector s1{}, s2{}, output{};
    };
    Row rows[Rows];
    constexpr int kSections = Rows * Lanes / Channels, kDelay = kSections - 1;
    const auto for_each_lane = [&](int32_t sections, auto act) YSIGNAL_LAMBDA {
        for (int32_t s = 0; s < sections; ++s) {
            const int lane = (kDelay - s) / Rows * Channels;  // the last section's output is at hand in the first lane
            for (int c = 0; c < Channels; ++c) act(rows[s % Rows], lane + c, s, c);
        }
    };
    const auto stage = [&](int32_t s, int c) YSIGNAL_LAMBDA -> YIIRStage<double>& {
        return *YIIRStages<double>(chain.states[(channel + c) * chain.sections + first + s]);
    };
    for_each_lane(kSections, [](Row& row, int lane, int32_t s, int) YSIGNAL_LAMBDA { row.delay[lane] = s; });
    for_each_lane(end - first, [&](Row& row, int lane, int32_t s, int c) YSIGNAL_LAMBDA {
        const auto& from = stage(s, c);
        row.b0[lane] = from.b0;
        row.b1[lane] = from.b1;
        row.b2[lane] = from.b2;
        row.a1[lane] = from.last[0];
        row.a2[lane] = from.before[0];
        row.drift[lane] = chain.offset * (1 - from.last[0] - from.before[0]);
        row.s1[lane] = from.s1;
        row.s2[lane] = from.s2;
    });

    const float* sources[Channels];
    float* destinations[Channels];
    for (int c = 0; c < Channels; ++c) {
        destinations[c] = chain.destinations[channel + c];
        sources[c] = first ? destinations[c] : chain.sources[channel + c];
    }
    const int32_t count = chain.count;
    // At the edges of a block some sections have no sample yet or no more, and keep their memory.
    const auto step = [&](int32_t n, auto edge) YSIGNAL_LAMBDA {
        const Vector& last = rows[Rows - 1].output;
        Vector x{};
        for (int c = 0; c < Channels; ++c) x[c] = edge && n >= count ? 0 : sources[c][n];
        if constexpr (Lanes == 2) {
            x = __builtin_shufflevector(last, x, Channels, Channels + 1);
        } else {
            x = __builtin_shufflevector(last, x, Channels, Channels + 1, Channels + 2, Channels + 3);
        }
#pragma GCC unroll 6
        for (Row& row : rows) {
            const Vector y = row.b0 * x + row.s1;
            const Vector s1 = (row.b1 * x + row.s2) + row.a1 * y;
            const Vector s2 = (row.b2 * x + row.drift) + row.a2 * y;
            if constexpr (edge) {
                const auto active = (row.delay <= double(n)) & (row.delay > double(n - count));
                row.s1 = active ? s1 : row.s1;
                row.s2 = active ? s2 : row.s2;
            } else {
                row.s1 = s1;
                row.s2 = s2;
            }
            x = row.output;
            row.output = y;
        }
        if (edge && n < kDelay) return;
        for (int c = 0; c < Channels; ++c) destinations[c][n - kDelay] = static_cast<float>(last[c]);
    };
    for (int32_t n = 0; n < count + kDelay; ++n) {
        if (n == kDelay) {
            for (; n < count; ++n) step(n, std::false_type{});
        }
        step(n, std::true_type{});
    }

    for_each_lane(end - first, [&](const Row& row, int lane, int32_t s, int c) YSIGNAL_LAMBDA {
        stage(s, c).s1 = row.s1[lane];
        stage(s, c).s2 = row.s2[lane];
    });
}

template <int Lanes, int Channels>
YSIGNAL_INLINE void FilterChannels(const Chain& chain, int32_t channel) {
    constexpr int32_t kMax = 12 / Channels, kFew = 4 / Channels;
    for (int32_t first = 0; first < chain.sections; first += kMax) {
        const int32_t end = std::min(first + kMax, chain.sections);
        if (end - first > kFew) {
            FilterTogether<Lanes, Channels, 12 / Lanes>(chain, channel, first, end);
        } else {
            FilterTogether<Lanes, Channels, 4 / Lanes>(chain, channel, first, end);
        }
    }
}

template <int Lanes>
YSIGNAL_INLINE void Filter(const Chain& chain) {
    int32_t channel = 0;
    for (; channel + 2 <= chain.channels; channel += 2) FilterChannels<Lanes, 2>(chain, channel);
    if (channel < chain.channels) FilterChannels<Lanes, 1>(chain, channel);
}

// SSE2 has all that two lanes need: the levels above it share one copy.
void FilterInTwoLanes(const Chain& chain) { Filter<2>(chain); }
YSIGNAL_TARGET_4 void FilterInFourLanes(const Chain& chain) { Filter<4>(chain); }

YSIGNAL_BODY int32_t FilterChain(const float* const* sources, float* const* destinations, int32_t count,
                                 int32_t channels, YSignal_IIRState* const* states, int32_t sections, float offset) {
    if (!sources || !destinations || (sections > 0 && !states)) return kYSignalNullPointer;
    for (int32_t c = 0; c < channels; ++c) {
        if (!sources[c] || !destinations[c]) return kYSignalNullPointer;
    }
    for (int32_t s = 0; s < channels * sections; ++s) {
        if (!states[s]) return kYSignalNullPointer;
        if (states[s]->kind != kYIIRDoubleTaps || states[s]->stageCount != 1) return kYSignalWrongKind;
    }
    if (count < 1) return kYSignalBadLength;

    if (sections < 1) {
        for (int32_t c = 0; c < channels; ++c) YSIGNAL_AT(Level, YSignal_Move_F32)(sources[c], destinations[c], count);
        return kYSignalOk;
    }
    const Chain chain{sources, destinations, count, channels, states, sections, offset};
    if (Level == 4) {
        FilterInFourLanes(chain);
    } else {
        FilterInTwoLanes(chain);
    }
    return kYSignalOk;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_IIRFilterChainDoubleTaps_F32, FilterChain,
               (const float* const* sources, float* const* destinations, int32_t count, int32_t channels,
                YSignal_IIRState* const* states, int32_t sections, float offset),
               (sources, destinations, count, channels, states, sections, offset))
