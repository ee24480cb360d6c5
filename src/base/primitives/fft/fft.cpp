/*
 * Manages the life of an FFT spec and runs transforms with it. Creation asks for the sizes,
 * allocates, initializes and marks the spec as owned by the library, which decides later whether
 * freeing it releases memory. Both transforms go through Run, which picks the small-order routine
 * or the kernels stored in the spec. The kind field guards each use of an existing spec.
 */
#include "base/primitives/fft/fft.h"

#include "base/primitives/fft/fft_spec.h"
#include "base/primitives/memory.h"
#include "base/primitives/processor.h"

int FftBestLevel() {
    // Processors with AVX-512 but without its VBMI slow down everything while they use 512-bit vectors.
    static const bool wide = __builtin_cpu_supports("avx512vbmi");
    // Level 4 becomes 5 only with VBMI; other levels pass through unchanged.
    return YSignal_ProcessorLevel == 4 && wide ? 5 : YSignal_ProcessorLevel;
}

int32_t YSignal_FFTCreateSpec_F32(YSignal_FFTSpec** spec, int32_t order, int32_t flag, int32_t hint) {
    return YSignal_FFTCreateSpec_F32(FftBestLevel(), spec, order, flag, hint);
}

int32_t YSignal_FFTCreateSpec_F32(int level, YSignal_FFTSpec** spec, int32_t order, int32_t flag, int32_t hint) {
    if (!spec) return kYSignalNullPointer;
    int32_t spec_bytes, setup_bytes, work_bytes;
    int32_t status = YSignal_FFTGetSpecSize_F32(level, order, flag, hint, &spec_bytes, &setup_bytes, &work_bytes);
    if (status != kYSignalOk) return status;

    void* memory = YSignal_Malloc(spec_bytes);
    void* setup = YSignal_Malloc(setup_bytes);
    YSignal_FFTSpec* made = nullptr;
    // A null `setup` is a failure only if bytes were asked for.
    status = memory && (setup || setup_bytes == 0)
                 ? YSignal_FFTInitSpec_F32(level, &made, order, flag, hint, memory, setup)
                 : kYSignalNoMemory;
    // Setup memory serves initialization alone, so it goes on success and failure alike.
    YSignal_Free(setup);
    if (status != kYSignalOk) {
        YSignal_Free(memory);
        return status;
    }
    // YSignal_FFTFreeSpec_F32 will pass the spec's own address to YSignal_Free, so `made` has to
    // equal `memory`.
    made->libraryAllocated = 1;
    *spec = made;
    return kYSignalOk;
}

int32_t YSignal_FFTFreeSpec_F32(YSignal_FFTSpec* spec) {
    if (!spec) return kYSignalNullPointer;
    if (spec->kind != kFftKind) return kYSignalWrongKind;
    // In memory the library did not allocate, the spec stays readable, and the cleared kind makes
    // later calls return kYSignalWrongKind.
    spec->kind = 0;
    if (spec->libraryAllocated) YSignal_Free(spec);
    return kYSignalOk;
}

int32_t YSignal_FFTGetBufferSize_F32(const YSignal_FFTSpec* spec, int32_t* bytes) {
    if (!spec || !bytes) return kYSignalNullPointer;
    if (spec->kind != kFftKind) return kYSignalWrongKind;
    *bytes = spec->workSize > 0 ? spec->workSize + 32 : 0;  // for the rounding up in Run
    return kYSignalOk;
}

static int32_t Run(float* block, const YSignal_FFTSpec* spec, void* work, bool inverse) {
    if (!spec) return kYSignalNullPointer;
    if (spec->kind != kFftKind) return kYSignalWrongKind;
    if (!block) return kYSignalNullPointer;
    // Small orders return before `work` is looked at.
    if (spec->order <= spec->level->small) {
        const bool scaled = inverse ? spec->inverseScaled : spec->forwardScaled;
        FftSmallReal(block, spec->order, inverse, scaled ? spec->scale : 1);
        return kYSignalOk;
    }
    void* own = nullptr;
    if (spec->workSize > 0) {
        // `own` keeps the address to free, because `work` is rounded below; it stays null for a
        // caller's buffer.
        if (!work) work = own = YSignal_Malloc(spec->workSize);
        if (!work) return kYSignalNoMemory;
        // Rounds up to a multiple of 32, by at most 31 bytes: 40 becomes 64, and 64 stays.
        work = reinterpret_cast<void*>((reinterpret_cast<uintptr_t>(work) + 31) & ~uintptr_t{31});
    }
    (inverse ? spec->kernels->inverse : spec->kernels->forward)(*spec, block, static_cast<float*>(work));
    YSignal_Free(own);
    return kYSignalOk;
}

int32_t YSignal_FFTForwardInPlace_F32(float* block, const YSignal_FFTSpec* spec, void* work) {
    return Run(block, spec, work, false);
}

int32_t YSignal_FFTInverseInPlace_F32(float* block, const YSignal_FFTSpec* spec, void* work) {
    return Run(block, spec, work, true);
}
