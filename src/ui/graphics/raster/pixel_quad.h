#pragma once

#include <cstdint>
#include <cstring>

// Four pixels in one SSE2 register, as eight 16-bit lanes: blue and green share a lane, red and alpha the next. Taking
// the lanes' low bytes and their high bytes apart leaves room for products with weights up to 256.
using YPixelQuad = uint16_t __attribute__((vector_size(16)));
// The same register as one number a pixel.
using YQuadWords = uint32_t __attribute__((vector_size(16)));

inline YPixelQuad YLoadQuad(const void* memory) {
    YPixelQuad quad;
    std::memcpy(&quad, memory, sizeof quad);
    return quad;
}

inline void YStoreQuad(void* memory, YPixelQuad quad) { std::memcpy(memory, &quad, sizeof quad); }

inline YPixelQuad YFillLanes(int value) { return YPixelQuad{} + static_cast<uint16_t>(value); }

// (a * a_weight + b * b_weight) >> 8 in every channel; the weights sum to 256 at most.
inline YPixelQuad YWeighQuads(YPixelQuad a, YPixelQuad a_weight, YPixelQuad b, YPixelQuad b_weight) {
    const YPixelQuad low = (a & 0xFF) * a_weight + (b & 0xFF) * b_weight;
    const YPixelQuad high = (a >> 8) * a_weight + (b >> 8) * b_weight;
    return low >> 8 | (high & 0xFF00);
}
