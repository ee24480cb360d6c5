/*
 * Interleaves two separate vectors of real and imaginary parts, piece by piece, in a buffer on the
 * stack and passes each piece on for its phases.
 */
#include "base/primitives/extra/vector/phase_split.h"

#include <algorithm>

#include "base/primitives/extra/element.h"
#include "base/primitives/vector/vector.h"

void YSignal_PhaseSplit_F32_Kernel(const float* real, const float* imaginary, float* destination, int32_t count) {
    constexpr int32_t kPiece = 256;
    float interleaved[2 * kPiece];
    // 600 elements go in pieces of 256, 256 and 88.
    for (int32_t done = 0; done < count;) {
        const int32_t size = std::min(count - done, kPiece);
        for (int32_t i = 0; i < size; ++i) {
            interleaved[2 * i] = YLoadElement(real, done + i);
            interleaved[2 * i + 1] = YLoadElement(imaginary, done + i);
        }
        YSignal_Phase_CF32(interleaved, destination + done, size);
        done += size;
    }
}
