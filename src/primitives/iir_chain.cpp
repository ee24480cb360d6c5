/*
 * Filters channels through a chain of recursive sections and adds a constant after each section.
 * FilterChain checks the arguments, then works block by block, and within a block takes one
 * channel or pair through all sections before the next. FilterPair serves level 4, FilterInTurn
 * the other levels and blocks of up to four samples. Both work on the same states, so successive
 * blocks may take different ways.
 */
#include <immintrin.h>

#include <algorithm>
#include <utility>

#include "primitives/iir_state.h"
#include "primitives/status.h"
#include "primitives/vector_levels.h"

// With AVX, two channels go through the sections together. Their samples lie side by side as doubles: a Frame is one
// sample of both channels, Frames are two successive ones. Every sum has the order that the filter of a single state
// has (iir_filter.cpp), so that the results are the same to the last bit.
namespace {

using Frame = __m128d;
using Frames = __m256d;

#define AVX_INLINE YSIGNAL_TARGET_4 YSIGNAL_INLINE

AVX_INLINE Frame First(Frames frames) { return _mm256_castpd256_pd128(frames); }
AVX_INLINE Frames Join(Frame first, Frame second) { return _mm256_set_m128d(second, first); }
AVX_INLINE Frames FirstTwice(Frames frames) { return _mm256_permute2f128_pd(frames, frames, 0x00); }
AVX_INLINE Frames SecondTwice(Frames frames) { return _mm256_permute2f128_pd(frames, frames, 0x11); }

// The weights k, k + 1 and k + 2, k + 3 of both channels, as they fit to Frames.
struct Weights {
    Frames w01, w23;
};
// Unpacking works within the 128-bit halves and yields l0 r0 l2 r2 and l1 r1 l3 r3; the permutes
// then make l0 r0 l1 r1 and l2 r2 l3 r3 of them. Both arrays must start at a 32-byte boundary.
AVX_INLINE Weights Interleave(const double* left, const double* right) {
    const Frames l = _mm256_load_pd(left), r = _mm256_load_pd(right);
    const Frames w02 = _mm256_unpacklo_pd(l, r), w13 = _mm256_unpackhi_pd(l, r);
    return {_mm256_permute2f128_pd(w02, w13, 0x20), _mm256_permute2f128_pd(w02, w13, 0x31)};
}

// One section over a block of at least five frames.
YSIGNAL_TARGET_4 void FilterSection(const double* x, double* y, int32_t count, YIIRStage<double>& left,
                                    YIIRStage<double>& right, float offset) {
    const auto both = [&](double YIIRStage<double>::*value) YSIGNAL_TARGET_4 YSIGNAL_LAMBDA {
        return _mm_set_pd(right.*value, left.*value);
    };
    // The stages are written only at the very end, after everything was read, so left and right
    // may be the same stage.
    const Frame b0 = both(&YIIRStage<double>::b0), b1 = both(&YIIRStage<double>::b1), b2 = both(&YIIRStage<double>::b2);
    const Weights last = Interleave(left.last, right.last), before = Interleave(left.before, right.before);
    const Frames last12 = _mm256_permute2f128_pd(last.w01, last.w23, 0x21);
    // last[k] and before[k] weigh the latest and the second latest output for the output k steps
    // on, so index 0 holds the plain feedback.
    const Frame a1 = First(last.w01), a2 = First(before.w01);

    const __m128 offsets = _mm_set1_ps(offset == 0 ? -0.0f : offset);  // +0 would turn -0 round
    const auto frame = [=](int32_t t) YSIGNAL_TARGET_4 YSIGNAL_LAMBDA { return _mm_load_pd(x + 2 * t); };
    const auto frames = [=](int32_t t) YSIGNAL_TARGET_4 YSIGNAL_LAMBDA { return _mm256_loadu_pd(x + 2 * t); };
    const auto put_frame = [=](int32_t t, Frame v) YSIGNAL_TARGET_4 YSIGNAL_LAMBDA {
        // What the next section reads is rounded to float and then shifted, just as FilterInTurn
        // hands floats on through the destination. The feedback goes on with the double value
        // without the offset.
        _mm_store_pd(y + 2 * t, _mm_cvtps_pd(_mm_cvtpd_ps(v) + offsets));
    };
    const auto put_frames = [=](int32_t t, Frames v) YSIGNAL_TARGET_4 YSIGNAL_LAMBDA {
        // Needs an even t, since a frame has 16 bytes and only every other one lies on a 32-byte
        // boundary. The loads also start at odd frames and are therefore unaligned.
        _mm256_store_pd(y + 2 * t, _mm256_cvtps_pd(_mm256_cvtpd_ps(v) + offsets));
    };

    // The first two outputs come from the memory.
    Frame y_before = b0 * frame(0) + both(&YIIRStage<double>::s1);
    Frame y_last = ((both(&YIIRStage<double>::s2) + a1 * y_before) + b0 * frame(1)) + b1 * frame(0);
    put_frame(0, y_before);
    put_frame(1, y_last);

    // Up to here the b0 and b1 terms are added first, behind it the b2 and b1 terms. With count =
    // 17 it is 10: t = 2 and 6 use the first order, t = 10 the second, and frames 14 to 16 follow
    // singly. Another order could change the last bit.
    const int32_t wide = 2 + ((count - 2) & ~7);
    const Frames b0_twice = Join(b0, b0), b1_twice = Join(b1, b1), b2_twice = Join(b2, b2);
    const Frames nothing = _mm256_set1_pd(-0.0);  // what changes no other number when it is added
    Frames last_twice = Join(y_last, y_last), before_twice = Join(y_before, y_before);
    int32_t t = 2;
    for (; t + 4 <= count; t += 4) {
        Frames e01, e23;
        if (t < wide) {
            e01 = b2_twice * frames(t - 2) + (b0_twice * frames(t) + b1_twice * frames(t - 1));
            e23 = b2_twice * frames(t) + (b0_twice * frames(t + 2) + b1_twice * frames(t + 1));
        } else {
            e01 = (b2_twice * frames(t - 2) + b1_twice * frames(t - 1)) + b0_twice * frames(t);
            e23 = (b2_twice * frames(t) + b1_twice * frames(t + 1)) + b0_twice * frames(t + 2);
        }
        const Frames from01 = e01 + _mm256_insertf128_pd(nothing, a1 * First(e01), 1);
        // The four outputs depend only on the input parts e and the two outputs before the step,
        // not on each other. With a1 = 0.5, a2 = 0.25 and e = 1, 0, 0, 0, the third output gets
        // 0.5 * 0.5 + 0.25 = 0.5 from e, a weight that last[1] holds ready.
        const Frames from23 = (last.w01 * SecondTwice(e01) + last12 * FirstTwice(e01)) +
                              (e23 + _mm256_insertf128_pd(nothing, a1 * First(e23), 1));
        const Frames y01 = (last.w01 * last_twice + before.w01 * before_twice) + from01;
        const Frames y23 = (last.w23 * last_twice + before.w23 * before_twice) + from23;
        put_frames(t, y01);
        put_frames(t + 2, y23);
        before_twice = FirstTwice(y23);
        last_twice = SecondTwice(y23);
    }
    y_before = First(before_twice);
    y_last = First(last_twice);
    for (; t < count; ++t) {
        const Frame e = (b2 * frame(t - 2) + b1 * frame(t - 1)) + b0 * frame(t);
        const Frame next = (a1 * y_last + e) + a2 * y_before;
        put_frame(t, next);
        y_before = y_last;
        y_last = next;
    }

    // s1 is what the samples so far add to the next output, s2 what they add to the one after it;
    // the first two frames of the next block pick them up.
    const Frame s1 = (a2 * y_before + a1 * y_last) + (b2 * frame(count - 2) + b1 * frame(count - 1));
    const Frame s2 = a2 * y_last + b2 * frame(count - 1);
    _mm_storel_pd(&left.s1, s1);
    _mm_storeh_pd(&right.s1, s1);
    _mm_storel_pd(&left.s2, s2);
    _mm_storeh_pd(&right.s2, s2);
}

struct Channel {
    const float* source;
    float* destination;
    YSignal_IIRState* const* states;
};

YSIGNAL_TARGET_4 void FilterPair(const Channel& left, const Channel& right, int32_t count, int32_t sections,
                                 float offset) {
    alignas(32) double buffers[2][2 * kYIIRBlock];
    // x holds the newest result: each swap makes one section's output the next one's input, and
    // without sections the samples pass unchanged. Both channels are copied in before anything is
    // written, so a destination may be its own source.
    double *x = buffers[0], *y = buffers[1];
    for (int32_t i = 0; i < count; ++i) {
        x[2 * i] = left.source[i];
        x[2 * i + 1] = right.source[i];
    }
    for (int32_t s = 0; s < sections; ++s) {
        FilterSection(x, y, count, *YIIRStages<double>(left.states[s]), *YIIRStages<double>(right.states[s]), offset);
        std::swap(x, y);
    }
    for (int32_t i = 0; i < count; ++i) {
        left.destination[i] = static_cast<float>(x[2 * i]);
        right.destination[i] = static_cast<float>(x[2 * i + 1]);
    }
}

YSIGNAL_BODY void FilterInTurn(const Channel& channel, int32_t count, int32_t sections, float offset) {
    if (sections < 1) YSIGNAL_AT(Level, YSignal_Move_F32)(channel.source, channel.destination, count);
    for (int32_t s = 0; s < sections; ++s) {
        // The first section reads the source, the later ones work in place on the destination.
        YSIGNAL_AT(Level, YSignal_IIRFilterDoubleTaps_F32)
        (s ? channel.destination : channel.source, channel.destination, count, channel.states[s]);
        YSIGNAL_AT(Level, YSignal_AddConstantInPlace_F32)(offset, channel.destination, count);
    }
}

YSIGNAL_BODY int32_t FilterChain(const float* const* sources, float* const* destinations, int32_t count,
                                 int32_t channels, YSignal_IIRState* const* states, int32_t sections, float offset) {
    // The checks come before the first sample, so a failing call leaves destinations and states as
    // they were.
    if (!sources || !destinations || (sections > 0 && !states)) return kYSignalNullPointer;
    for (int32_t c = 0; c < channels; ++c) {
        if (!sources[c] || !destinations[c]) return kYSignalNullPointer;
    }
    for (int32_t s = 0; s < channels * sections; ++s) {
        if (!states[s]) return kYSignalNullPointer;
        if (states[s]->kind != kYIIRDoubleTaps || states[s]->stageCount != 1) return kYSignalWrongKind;
    }
    if (count < 1) return kYSignalBadLength;

    for (int32_t start = 0; start < count; start += kYIIRBlock) {
        const int32_t block = std::min(count - start, kYIIRBlock);
        const auto channel = [=](int32_t c) YSIGNAL_LAMBDA {
            // The states lie channel by channel: with 3 sections, section 2 of channel 1 is
            // states[5].
            return Channel{sources[c] + start, destinations[c] + start, states + c * sections};
        };
        if (Level == 4 && block > 4) {
            // An odd last channel runs beside itself: both halves write the same.
            for (int32_t c = 0; c < channels; c += 2) {
                FilterPair(channel(c), channel(std::min(c + 1, channels - 1)), block, sections, offset);
            }
        } else {
            for (int32_t c = 0; c < channels; ++c) FilterInTurn<Level>(channel(c), block, sections, offset);
        }
    }
    return kYSignalOk;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_IIRFilterChainDoubleTaps_F32, FilterChain,
               (const float* const* sources, float* const* destinations, int32_t count, int32_t channels,
                YSignal_IIRState* const* states, int32_t sections, float offset),
               (sources, destinations, count, channels, states, sections, offset))
