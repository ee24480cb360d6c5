/*
 * Holds the FFT kernels built for vectors of 8 floats.
 */
#include "primitives/fft/fft_kernels.h"

const FftKernels kFftKernels8 = FftKernelsFor<8>;
