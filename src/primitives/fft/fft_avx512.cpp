/*
 * Holds the FFT kernels built for vectors of 16 floats.
 */
#include "primitives/fft/fft_kernels.h"

const FftKernels kFftKernels16 = FftKernelsFor<16>;
