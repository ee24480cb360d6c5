/*
 * Compiles the shared kernel templates for one and four lanes.
 */
#include "base/primitives/fft/fft_kernels.h"

const FftKernels kFftKernels1 = {Forward<1>, Inverse<1>};
const FftKernels kFftKernels4 = {Forward<4>, Inverse<4>};
