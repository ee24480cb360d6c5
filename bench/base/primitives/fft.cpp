/*
 * Times our real transform, forward and inverse, against FFTW's for lengths from 1024 to 262144.
 * Each comparison makes its own plans and buffers, runs both transforms in place over and over,
 * and frees the plans at the end. The cases are registered while static objects are initialized.
 */
#include "base/primitives/fft/fft.h"

#include <fftw3.h>

#include <memory>
#include <string>

#include "base/primitives/memory.h"
#include "bench.h"

// In-place real transforms against FFTW's, on one thread. The blocks hold zeros: repeated transforms keep them finite,
// and the time doesn't depend on the values.

namespace {

using Buffer = std::unique_ptr<float[], decltype([](float* block) { YSignal_Free(block); })>;

// The size is in bytes, and a float has four of them.
Buffer MakeBuffer(int32_t bytes) {
    Buffer buffer(static_cast<float*>(YSignal_Malloc(bytes)));
    for (int32_t i = 0; i < bytes / 4; ++i) buffer[i] = 0;
    return buffer;
}

void Compare(const std::string& name, int order, bool inverse) {
    const int length = 1 << order;
    YSignal_FFTSpec* spec = nullptr;
    YSignal_FFTCreateSpec_F32(&spec, order, kYSignalFftDivideInverse, 1);
    int32_t bytes = 0;
    YSignal_FFTGetBufferSize_F32(spec, &bytes);
    // Ours works within as many floats as there are samples. FFTW's bins need two more: 1024 real
    // samples give 513 complex bins, which are 1026 floats.
    const Buffer block = MakeBuffer(length * 4), work = MakeBuffer(bytes), theirs = MakeBuffer((length + 2) * 4);

    auto* bins = reinterpret_cast<fftwf_complex*>(theirs.get());
    const fftwf_plan plan = inverse ? fftwf_plan_dft_c2r_1d(length, bins, theirs.get(), FFTW_MEASURE)
                                    : fftwf_plan_dft_r2c_1d(length, theirs.get(), bins, FFTW_MEASURE);
    for (int i = 0; i < length + 2; ++i) theirs[i] = 0;  // planning leaves numbers behind

    // The direction is chosen before the measurement, so no branch on it is timed.
    const auto transform = inverse ? YSignal_FFTInverseInPlace_F32 : YSignal_FFTForwardInPlace_F32;
    Report(name,
           BestSeconds([&] { transform(block.get(), spec, work.get()); }, [&] { fftwf_execute(plan); }, 100, 0.001),
           "FFTW");
    fftwf_destroy_plan(plan);
    YSignal_FFTFreeSpec_F32(spec);
}

const bool kRegistered = [] {
    for (int order = 10; order <= 18; ++order) {
        for (const bool inverse : {false, true}) {
            // Order and direction are copied into the closure, since the loop variables are gone
            // when it runs.
            Benchmark("fft " + std::to_string(order) + (inverse ? " inverse" : " forward"),
                      [=](const std::string& name) { Compare(name, order, inverse); });
        }
    }
    return true;
}();

}  // namespace
