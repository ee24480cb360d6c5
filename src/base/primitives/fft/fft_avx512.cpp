/*
 * Instantiates both transform directions for vectors of sixteen floats.
 */
#include "base/primitives/fft/fft_kernels.h"

const FftKernels kFftKernels16 = {Forward<16>, Inverse<16>};
