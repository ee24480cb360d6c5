/*
 * Makes the sines of a quarter circle and derives the factor tables from them. FftFillSines or
 * FftSharedSines comes first; an FftTableWriter then steps through those sines, so their order
 * must be at least that of any table it writes.
 */
#include "base/primitives/fft/fft_tables.h"

#include <array>
#include <cmath>
#include <numbers>

#include "base/primitives/fft/fft_spec.h"

// The low bits give the place in a quarter, the next bit mirrors it, the one above negates. With
// order 4, i = 13 has rest 1 and both bits set: -quarter[3].
float FftSines::Sine(int64_t i) const {
    const int64_t turn = int64_t{1} << (order - 2), rest = i & (turn - 1);
    const float value = quarter[i & turn ? turn - rest : rest];
    return i & 2 * turn ? 0 - value : value;
}

FftSines FftFillSines(float* quarter, int order) {
    const double step = 2 * std::numbers::pi / (1 << order);
    // Beyond 45 degrees the cosine of the remaining angle is used, which makes the last entry
    // exactly 1.
    const int last = 1 << (order - 2);
    for (int i = 0; i <= last; ++i) {
        quarter[i] = static_cast<float>(i <= last / 2 ? std::sin(i * step) : std::cos((last - i) * step));
    }
    return {quarter, order};
}

FftSines FftSharedSines() {
    // The returned copies all point into this array, so it must be static.
    static std::array<float, (1 << kFftSharedSines) / 4 + 1> quarter;
    static const FftSines sines = FftFillSines(quarter.data(), kFftSharedSines);
    return sines;
}

float* FftTableWriter::Passes(float* to, int plan, int m) const {
    for (int done = FftFirstStages(width_); done < m;) {
        const int stages = FftPassStages(plan, m, done);
        // For m = 6, width 4 and plan 1 there are two passes of 2 stages, with 1 and 4 groups of
        // points: 15 groups of factors, 480 bytes.
        for (int i = 0; i < 1 << done; i += width_) to = Twiddles(to, i, stages, done + stages);
        done += stages;
    }
    return to;
}

float* FftTableWriter::Columns(float* to, int split, int piece, int row) const {
    const int columns = 1 << (piece - split);
    // One piece of columns gets the factors of all its passes before the next piece begins.
    for (int column = 0; column < 1 << row; column += columns) {
        for (int done = 0; done < split;) {
            const int stages = FftColumnStages(split - done);
            for (int64_t joined = 0; joined < 1 << done; ++joined) {
                const int64_t first = (joined << row) + column;
                for (int i = 0; i < columns; i += width_) to = Twiddles(to, first + i, stages, row + done + stages);
            }
            done += stages;
        }
    }
    return to;
}

float* FftTableWriter::Recombination(float* to, int order, bool inverse) const {
    for (int first = 1; first <= (1 << order) / 4; first += width_, to += 2 * width_) {
        for (int lane = 0; lane < width_; ++lane) {
            const int64_t i = int64_t{first + FftPointInLane(width_, lane)} << (sines_.order - order);
            const float cosine = sines_.Cosine(i), sine = sines_.Sine(i);
            // The forward table holds cos / 2 and (1 - sin) / 2, the inverse one cos and -sin;
            // they are not interchangeable.
            to[lane] = inverse ? cosine : 0.5f * cosine;
            to[lane + width_] = inverse ? 0 - sine : static_cast<float>(0.5 - 0.5 * sine);
        }
    }
    return to;
}

float* FftTableWriter::Twiddles(float* to, int64_t first, int stages, int order) const {
    for (int factor = 1; factor < 1 << stages; ++factor, to += 2 * width_) {
        for (int lane = 0; lane < width_; ++lane) {
            // The shift turns steps of 2^order into steps of the sine table. A factor times its
            // point stays below 2^order, which keeps Cosine within the range of Sine.
            const int64_t i = factor * (first + FftPointInLane(width_, lane)) << (sines_.order - order);
            to[lane] = sines_.Cosine(i);
            to[lane + width_] = 0 - sines_.Sine(i);
        }
    }
    return to;
}
