/*
 * Holds the FFT kernels for single floats and vectors of 4.
 */
#include "primitives/fft/fft_kernels.h"

const FftKernels kFftKernels1 = FftKernelsFor<1>;
const FftKernels kFftKernels4 = FftKernelsFor<4>;
