#pragma once

#include <new>

#include "base/primitives/extra/iir/iir_step.h"
#include "base/primitives/iir/iir_state.h"
#include "base/primitives/memory.h"
#include "base/primitives/status.h"

// The state of one of the kinds of iir_kinds.h: this record and its arrays in one YSignal_Malloc block.
template <typename T>
struct YIIRRecord : YIIRSelfServed<T> {
    YIIRArrays<T> arrays;
    T* derived = nullptr;  // what the kind's filter wants computed from the taps beforehand

    static YIIRRecord& Of(YSignal_IIRState* state) { return static_cast<YIIRRecord&>(*state); }
};

// In numbers of the taps' type.
struct YIIRRecordSizes {
    int64_t taps, memory, derived;
};

// Gives a copy of `record` its arrays, its memory and its taps. A 0 follows the memory.
template <typename T>
int32_t YIIRCreateRecord(YSignal_IIRState** state, const YIIRRecord<T>& record, YIIRRecordSizes sizes, const T* taps,
                         const T* initial) {
    const int64_t numbers = sizes.taps + sizes.memory + 1 + sizes.derived;
    const int64_t bytes = sizeof(record) + numbers * sizeof(T);
    void* block = bytes <= INT32_MAX ? YSignal_Malloc(static_cast<int32_t>(bytes)) : nullptr;
    if (!block) return kYSignalNoMemory;

    auto* made = new (block) YIIRRecord<T>(record);
    made->arrays.taps = reinterpret_cast<T*>(made + 1);
    made->arrays.delay_line = made->arrays.taps + sizes.taps;
    made->derived = made->arrays.delay_line + sizes.memory + 1;
    std::fill_n(made->arrays.taps, numbers, T{0});
    if (initial) std::copy_n(initial, sizes.memory, made->arrays.delay_line);

    const int32_t status = made->load(taps, made);
    if (status < 0) YSignal_Free(block);
    *state = status < 0 ? nullptr : made;
    return status;
}
