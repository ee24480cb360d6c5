/*
 * Runs the recursive pass of a block filter, in which each output is a weighted sum of excitations
 * and of the outputs before it. Recurse takes whole fours through OneOfFour and hands what remains
 * to Alone. Sums within a four reach back only to outputs before that four, so none depends on its
 * neighbours. The brackets decide how each sum rounds, so regrouping them changes results.
 */
#include "base/primitives/extra/iir/iir_blocks.h"

namespace {

// The terms of one output of a step that begins at `y` and `e`.
template <typename T>
struct Terms {
    // Both point at the step's first output: y[-1] is the newest finished value, and `lane`, 0 to
    // 3, counts on from there.
    const T *e, *y, *matrix;
    int32_t order, lane;

    T Past(int32_t k) const { return YLoadElement(y, -k) * matrix[(k - 1) * kYIIRMatrixRow + lane]; }
    T Excitation(int32_t k) const { return e[k] * matrix[(order + k) * kYIIRMatrixRow + lane]; }
    T FourPast(int32_t oldest) const {
        return (Past(oldest) + Past(oldest - 1)) + (Past(oldest - 2) + Past(oldest - 3));
    }
};

// Skips excitations of weight 0 and adds the one of weight 1 unmultiplied: lane 1 takes weighted
// e[0] plus e[1].
template <typename T>
T OneOfFourInDoubleBiquad(const Terms<T>& terms) {
    const T past = terms.Past(1) + terms.Past(2);
    switch (terms.lane) {
        case 0: return past + terms.e[0];
        case 1: return past + (terms.e[1] + terms.Excitation(0));
        case 2: return past + ((terms.Excitation(1) + terms.Excitation(0)) + terms.e[2]);
        default: return past + ((terms.Excitation(1) + terms.Excitation(0)) + (terms.Excitation(2) + terms.e[3]));
    }
}

template <typename T>
T OneOfFour(const Terms<T>& terms) {
    if (sizeof(T) == 8 && terms.order == 2) return OneOfFourInDoubleBiquad(terms);
    const T e0 = terms.Excitation(0), e1 = terms.Excitation(1), e2 = terms.Excitation(2);
    // The matrix has no row for the fourth excitation, which reaches only the last lane, with
    // weight 1.
    const T e3 = terms.lane == 3 ? terms.e[3] : 0;
    const T all = (e0 + e1) + (e2 + e3), newest = terms.Past(1) + e0;
    switch (terms.order) {
        case 1: return newest + ((e1 + e2) + e3);
        case 2: return (terms.Past(2) + terms.Past(1)) + all;
        case 3: return ((terms.Past(3) + terms.Past(2)) + e3) + (newest + (e1 + e2));
        case 4: return terms.FourPast(4) + all;
    }
    // From order 5 on, oldest first: order 9 sums y[t - 9] to y[t - 6], then y[t - 5] to y[t - 2],
    // and leaves one for the switch.
    T sum = 0;
    int32_t left = terms.order;
    for (; left > 4; left -= 4) sum += terms.FourPast(left);
    switch (left) {
        case 1: return sum + ((newest + e3) + (e1 + e2));
        case 2: return sum + ((terms.Past(2) + terms.Past(1)) + all);
        case 3: return (sum + e3) + ((e1 + e2) + ((terms.Past(3) + terms.Past(2)) + newest));
        default: return sum + (terms.FourPast(4) + all);
    }
}

template <typename T>
T Alone(const Terms<T>& terms, bool newest_first) {
    const T e = terms.e[0];
    switch (terms.order) {
        case 1: return terms.Past(1) + e;
        case 2: return newest_first ? (terms.Past(1) + e) + terms.Past(2) : (e + terms.Past(2)) + terms.Past(1);
        case 3: return (terms.Past(1) + terms.Past(2)) + (e + terms.Past(3));
        case 4: return (terms.Past(1) + terms.Past(2)) + ((terms.Past(3) + terms.Past(4)) + e);
    }
    T sum = 0;
    for (int32_t k = terms.order; k >= 1; --k) sum += terms.Past(k);
    return sum + e;
}

template <typename T>
void Recurse(const T* excitations, T* y, int32_t count, const T* matrix, int32_t order, bool newest_first) {
    for (int32_t i = 0; i < count; ++i) {
        // With a count of 6, outputs 0 to 3 share step 0; 4 and 5 each start their own step as
        // lane 0.
        const bool in_four = i < (count & ~3);
        const int32_t step = in_four ? i & ~3 : i;
        const Terms<T> terms{excitations + step, y + order + step, matrix, order, i - step};
        YStoreElement(y, order + i, in_four ? OneOfFour(terms) : Alone(terms, newest_first));
    }
}

}  // namespace

template <std::floating_point T>
void YSignal_IIRFeedbackBlock(const T* excitations, T* y, int32_t count, const T* matrix, int32_t order) {
    Recurse(excitations, y, count, matrix, order, sizeof(T) == 8);
}

template <std::floating_point T>
void YSignal_IIRBiquadFeedbackBlock(const T* excitations, T* y, int32_t count, const T* matrix) {
    Recurse(excitations, y, count, matrix, 2, false);
}

template void YSignal_IIRFeedbackBlock(const float*, float*, int32_t, const float*, int32_t);
template void YSignal_IIRFeedbackBlock(const double*, double*, int32_t, const double*, int32_t);
template void YSignal_IIRBiquadFeedbackBlock(const float*, float*, int32_t, const float*);
template void YSignal_IIRBiquadFeedbackBlock(const double*, double*, int32_t, const double*);
