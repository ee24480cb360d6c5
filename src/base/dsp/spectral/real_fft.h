#pragma once

#include <cstdint>
#include <memory>

#include "base/primitives/fft/fft.h"
#include "base/primitives/memory.h"

// One size of the real Fourier transform with its tables and work buffer. The spectrum is packed: the constant part,
// the Nyquist bin, then real and imaginary parts of the others. SetSize allocates; the transforms don't.
class YRealFFT {
public:
    // Whether the inverse transform divides by the size, so that it undoes the forward one.
    explicit YRealFFT(bool normalise = true) : normalise_(normalise) {}

    void SetSize(int32_t size);  // rounded down to a power of two
    int32_t Size() const { return size_; }

    void Forward(float* block);           // adds kYDenormalGuard to every value
    void InverseScaled(float* spectrum);  // and multiplied by the gain

    void Multiply(float* spectrum, const float* factor) const;  // two packed spectra, bin by bin

    float gain = 1;

private:
    struct SpecDeleter {
        void operator()(YSignal_FFTSpec* spec) const { YSignal_FFTFreeSpec_F32(spec); }
    };
    struct BlockDeleter {
        void operator()(void* block) const { YSignal_Free(block); }
    };

    bool normalise_;
    int32_t size_ = 0;
    std::unique_ptr<YSignal_FFTSpec, SpecDeleter> spec_;
    std::unique_ptr<void, BlockDeleter> work_;
};
