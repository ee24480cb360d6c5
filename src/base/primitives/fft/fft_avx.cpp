/*
 * Instantiates the forward and inverse transforms for vectors of eight floats.
 */
#include "base/primitives/fft/fft_kernels.h"

const FftKernels kFftKernels8 = {Forward<8>, Inverse<8>};
