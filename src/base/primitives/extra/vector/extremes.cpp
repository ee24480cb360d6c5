/*
 * Finds the smallest and largest of doubles, and where they lie, by running several independent
 * extremes and joining them at the end. Each kernel fills its Lanes in pairs, takes the leftovers,
 * and then compares the lanes with each other. The index comes from a second pass that looks for
 * the extreme's bits.
 */
#include "base/primitives/extra/vector/extremes.h"

#include "base/primitives/levels.h"

// Every comparison yields its second operand for NaN and for equal values, so the order below belongs to the result.
namespace {

// The running extremes of the elements with even and with odd indices.
template <double (*Pick)(double, double)>
struct Lanes {
    // Reads element 0 unasked, so the count must be at least 1. `odd` copies `even`, which
    // therefore has to be declared first.
    explicit Lanes(const double* source) : even(YLoadElement(source, 0)), odd(even) {}

    // The new element is the second operand: for a minimum, 1, NaN, 5 in one lane gives NaN and
    // then 5.
    void TakeOne(const double* source, int32_t i) { even = Pick(even, YLoadElement(source, i)); }
    void TakePair(const double* source, int32_t i) {
        TakeOne(source, i);
        odd = Pick(odd, YLoadElement(source, i + 1));
    }
    Lanes& Join(const Lanes& other) {
        even = Pick(even, other.even);
        odd = Pick(odd, other.odd);
        return *this;
    }

    double even, odd;
};

int32_t Head(const double* source) { return YOffset(source, 16) >= 8; }

template <double (*Pick)(double, double)>
double OnePass(const double* source, int32_t count) {
    Lanes<Pick> lanes(source);
    int32_t i = 0;
    for (; i < (count & ~3); i += 2) lanes.TakePair(source, i);
    // The leftovers all go to the even lane: of 7 elements, 4, 5 and 6.
    for (; i < count; ++i) lanes.TakeOne(source, i);
    return Pick(lanes.odd, lanes.even);
}

template <double (*Pick)(double, double)>
void WithIndex(const double* source, int32_t count, double* extreme, int32_t* index) {
    Lanes<Pick> a(source), b(source);
    // A head of 1 skips no element, as the lanes already start with element 0.
    int32_t i = Head(source);
    for (; count - i >= 4; i += 4) {
        a.TakePair(source, i);
        b.TakePair(source, i + 2);
    }
    for (; i < count; ++i) a.TakeOne(source, i);
    a.Join(b);
    *extreme = Pick(a.even, a.odd);
    *index = YSignal_FindValue_Kernel(source, count, *extreme);
}

}  // namespace

void YSignal_Min_Kernel(const double* source, int32_t count, double* min) {
    Lanes<YLesser<double>> a(source), b(source), c(source), d(source);
    int32_t i = Head(source);
    for (; count - i >= 8; i += 8) {
        a.TakePair(source, i);
        b.TakePair(source, i + 2);
        c.TakePair(source, i + 4);
        d.TakePair(source, i + 6);
    }
    // Joined before the leftovers, so that those are compared last and win over equal values.
    a.Join(b).Join(c.Join(d));
    for (; count - i >= 2; i += 2) a.TakePair(source, i);
    if (i < count) a.TakeOne(source, i);
    *min = YLesser(a.odd, a.even);
}

void YSignal_MinMax_Kernel(const double* source, int32_t count, double* min, double* max) {
    *min = OnePass<YLesser<double>>(source, count);
    *max = OnePass<YGreater<double>>(source, count);
}

void YSignal_MinIndex_Kernel(const double* source, int32_t count, double* min, int32_t* index) {
    WithIndex<YLesser<double>>(source, count, min, index);
}

void YSignal_MaxIndex_Kernel(const double* source, int32_t count, double* max, int32_t* index) {
    WithIndex<YGreater<double>>(source, count, max, index);
}
