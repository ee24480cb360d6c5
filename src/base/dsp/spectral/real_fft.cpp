/*
 * Wraps the FFT primitives, which work in place on the caller's block. SetSize has to come before
 * any transform, as it creates the tables and the work buffer.
 */
#include "base/dsp/spectral/real_fft.h"

#include <bit>
#include <new>

#include "base/dsp/denormal_guard.h"
#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

void YRealFFT::SetSize(int32_t size) {
    size = static_cast<int32_t>(std::bit_floor(static_cast<uint32_t>(size < 1 ? 1 : size)));
    if (size == size_) return;

    YSignal_FFTSpec* spec = nullptr;
    YSignal_FFTCreateSpec_F32(&spec, std::countr_zero(static_cast<uint32_t>(size)),
                              normalise_ ? kYSignalFftDivideInverse : kYSignalFftDivideNothing, 1);
    if (!spec) throw std::bad_alloc();
    spec_.reset(spec);
    int32_t bytes = 0;
    YSignal_FFTGetBufferSize_F32(spec, &bytes);
    work_.reset(YSignal_Malloc(bytes));
    size_ = size;
}

void YRealFFT::Forward(float* block) {
    YSignal_FFTForwardInPlace_F32(block, spec_.get(), work_.get());
    YSignal_AddConstantInPlace_F32(kYDenormalGuard, block, size_);
}

void YRealFFT::InverseScaled(float* spectrum) {
    YSignal_FFTInverseInPlace_F32(spectrum, spec_.get(), work_.get());
    if (gain != 1) YVectorScale(spectrum, size_, gain);
}

void YRealFFT::Multiply(float* spectrum, const float* factor) const {
    // The first two values are separate real bins, which a complex product would mix: 2, 3 times
    // 4, 5 has to give 8, 15, not -7, 22. They are computed first because the product overwrites
    // them.
    const float constant = spectrum[0] * factor[0], nyquist = spectrum[1] * factor[1];
    YSignal_Multiply_CF32(spectrum, factor, spectrum, size_ / 2);
    spectrum[0] = constant;
    spectrum[1] = nyquist;
}
