/*
 * Filters float samples through one section of any order, computing in the type of its taps. Load
 * normalizes the taps and derives the tables that the block passes read. Filter works in pairs at
 * level 0 and otherwise in blocks, which fall back to single steps when short. All paths leave the
 * same kind of delay line behind, so calls of different lengths can follow each other.
 */
#include "base/primitives/extra/iir/iir_blocks.h"
#include "base/primitives/extra/iir/iir_kinds.h"
#include "base/primitives/extra/iir/iir_record.h"
#include "base/primitives/extra/iir/iir_second_order.h"
#include "base/primitives/extra/vector/elementwise.h"

namespace {

// One section of any order, seen through its record.
template <typename T>
class Section {
public:
    // A view made anew for each call. It cuts `derived` into lane taps, matrix and second-order
    // table, with the same lengths that Sizes adds up.
    explicit Section(YSignal_IIRState* state)
        : arrays_(YIIRRecord<T>::Of(state).arrays),
          order_(arrays_.order),
          lane_taps_(YIIRRecord<T>::Of(state).derived),
          matrix_(lane_taps_ + (order_ + 1) * kYIIRLanes<T>),
          second_order_table_(matrix_ + (order_ + 3) * kYIIRMatrixRow) {}

    // For order 2 in float this gives 5 taps, 2 memory values and 12 + 20 + 96 = 128 derived
    // numbers.
    static YIIRRecordSizes Sizes(int64_t order) {
        const int64_t derived = (order + 1) * kYIIRLanes<T> + (order + 3) * kYIIRMatrixRow + kYIIRSecondOrderTable;
        return {.taps = 2 * order + 1, .memory = order, .derived = derived};
    }

    // `given` holds b0 to bN, then a0 to aN. A zero a0 is refused before anything is written, so
    // the previous taps and tables survive. The delay line is left alone.
    int32_t Load(const T* given) {
        const T* feedback = given + order_ + 1;
        if (feedback[0] == 0) return kYSignalDivideByZero;
        const T reciprocal = 1 / feedback[0];
        for (int32_t k = 0; k <= order_; ++k) {
            arrays_.taps[k] = given[k] * reciprocal;
            if (k > 0) arrays_.taps[order_ + k] = feedback[k] * reciprocal;
            std::fill_n(lane_taps_ + k * kYIIRLanes<T>, kYIIRLanes<T>, B(k));
        }
        // Reads the normalized feedback taps, so it has to follow the loop.
        if (order_ > 0) BuildMatrix();
        if constexpr (kFloat) {
            if (order_ == 2) YIIRBuildSecondOrderTable(arrays_.taps, second_order_table_);
        }
        return kYSignalOk;
    }

    void Filter(const float* source, float* destination, int32_t count, int level) {
        if (level == 0) return FilterInPairs(source, destination, count);
        for (int32_t done = 0; done < count;) {
            const int32_t block = std::min(count - done, kYIIRBlock);
            FilterBlock(source + done, destination + done, block, level);
            done += block;
        }
    }

private:
    static constexpr bool kFloat = sizeof(T) == 4;

    T B(int32_t k) const { return arrays_.taps[k]; }
    // Valid from k = 1 on: a0 is not stored, and A(0) would read bN.
    T A(int32_t k) const { return arrays_.taps[order_ + k]; }

    // Each column is the recursion applied to the columns before it. For order 1 with a1 = -0.5,
    // the row of y[t - 1] is 0.5, 0.25, 0.125, 0.0625, and the first excitation row is 1, 0.5,
    // 0.25, 0.125.
    void BuildMatrix() {
        const auto weight = [this](int32_t k) { return k <= order_ ? -A(k) : 0; };  // of y[t - k] in y[t]
        T* row = matrix_;
        for (int32_t k = 1; k <= order_; ++k, row += kYIIRMatrixRow) {
            row[0] = weight(k);
            row[1] = weight(1) * row[0] + weight(k + 1);
            row[2] = (row[1] * weight(1) + weight(2) * row[0]) + weight(k + 2);
            row[3] = ((row[2] * weight(1) + weight(2) * row[1]) + weight(3) * row[0]) + weight(k + 3);
        }
        // The rows of the excitations are the impulse response, each one output later.
        const T response[] = {0, 0, 1, matrix_[0], matrix_[1], matrix_[2]};
        for (int delay = 0; delay < 3; ++delay) row = std::copy_n(response + 2 - delay, kYIIRMatrixRow, row);
    }

    void FilterOneByOne(const float* x, float* y, int32_t count) {
        for (int32_t i = 0; i < count; ++i) YSignal_IIRStep(x + i, y + i, arrays_);
    }

    // Two samples for each pass over the memory.
    void FilterInPairs(const float* x, float* y, int32_t count) {
        T* memory = arrays_.delay_line;
        for (; order_ >= 2 && count >= 2; count -= 2, x += 2, y += 2) {
            const T x0 = x[0], x1 = x[1];
            // y1 uses memory[0] as the first sample would have left it, written out from
            // memory[1], x0 and y0.
            const T y0 = B(0) * x0 + memory[0], y1 = ((B(0) * x1 + memory[1]) + B(1) * x0) - A(1) * y0;
            for (int32_t k = 1; k < order_; ++k) {
                // Going upward, memory[k + 1] still holds its value from before the pair. At k = N
                // - 1 it is the 0 that follows the memory.
                memory[k - 1] = (((B(k) * x1 - A(k) * y1) + B(k + 1) * x0) - A(k + 1) * y0) + memory[k + 1];
            }
            memory[order_ - 1] = B(order_) * x1 - A(order_) * y1;
            y[0] = static_cast<float>(y0);
            y[1] = static_cast<float>(y1);
        }
        FilterOneByOne(x, y, count);
    }

    void FilterBlock(const float* source, float* destination, int32_t count, int level) {
        if (order_ == 0) {
            YSignal_MultiplyConstant_F32(source, static_cast<float>(B(0)), destination, count);
            return;
        }
        const bool by_eights = kFloat && level == 4 && order_ == 2;
        // Blocks pay off only with enough samples: order 3 steps through 12 and takes 13 as a
        // block. The bound also ensures that the first N outputs fit into `y` and that N inputs
        // and outputs exist for RebuildMemory.
        if (count <= (by_eights ? 2 : int64_t{4} * order_)) return FilterOneByOne(source, destination, count);

        T y[kYIIRBlock];  // the source is needed to the end, and may be the destination
        for (int32_t t = 0; t < order_; ++t) {
            float rounded;
            // The passes below need N outputs as history. They are kept unrounded in T, and the
            // float copy is dropped because `destination` must not be written yet.
            y[t] = YSignal_IIRStep(source + t, &rounded, arrays_);
        }
        if (!by_eights) {
            T excitations[kYIIRBlock];
            YSignal_IIRFeedForwardBlock(source, excitations, count - order_, lane_taps_, order_);
            YSignal_IIRFeedbackBlock(excitations, y, count - order_, matrix_, order_);
        } else if constexpr (kFloat) {
            // Output y[t + 2] belongs to source[t + 2], which is why only `y` is shifted.
            YSignal_IIRSecondOrderBlock_F32(source, y + 2, count - 2, arrays_.taps, second_order_table_);
        }
        // Must come before delivery, which may overwrite the inputs it reads.
        RebuildMemory(source + count - order_, y + count - order_);
        YSignal_IIRDeliverBlock(y, count, 0, destination);
    }

    // From the last N inputs and outputs.
    void RebuildMemory(const float* x, const T* y) {
        // Each value collects what past samples still owe to a coming output. For order 2,
        // memory[0] is b2 x[0] + b1 x[1] - a2 y[0] - a1 y[1], and memory[1] is b2 x[1] - a2 y[1].
        for (int32_t j = 0; j < order_; ++j) {
            T sum = 0;
            for (int32_t k = 0; j + k < order_; ++k) sum += B(order_ - k) * x[j + k];
            for (int32_t k = 0; j + k < order_; ++k) sum -= A(order_ - k) * y[j + k];
            arrays_.delay_line[j] = sum;
        }
    }

    // Initialized in this order, which the constructor relies on: each position is computed from
    // the members before it.
    const YIIRArrays<T>& arrays_;
    int32_t order_;
    T *lane_taps_, *matrix_, *second_order_table_;
};

template <typename T>
int32_t Create(YSignal_IIRState** state, const T* taps, int32_t order, const T* initial, YIIRKind kind) {
    if (!taps || !state) return kYSignalNullPointer;
    if (order < 0) return kYSignalBadIirOrder;
    const auto load = [](const T* given, YSignal_IIRState* self) { return Section<T>(self).Load(given); };
    const auto filter = [](const float* source, float* destination, int32_t count, YSignal_IIRState* self, int level) {
        Section<T>(self).Filter(source, destination, count, level);
        return int32_t{kYSignalOk};
    };
    // The order must be in the record before it is loaded, since Section finds its arrays by it.
    const YIIRRecord<T> record{{{kind, 1}, load, filter}, {.order = order}};
    return YIIRCreateRecord(state, record, Section<T>::Sizes(order), taps, initial);
}

}  // namespace

int32_t YSignal_IIRCreate_F32(YSignal_IIRState** state, const float* taps, int32_t order, const float* initial) {
    return Create(state, taps, order, initial, kYIIRFloatSection);
}

int32_t YSignal_IIRCreateDoubleTaps_F32(YSignal_IIRState** state, const double* taps, int32_t order,
                                        const double* initial) {
    return Create(state, taps, order, initial, kYIIRDoubleSection);
}
