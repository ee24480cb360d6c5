#include <algorithm>

#include "base/primitives/processor.h"
#include "base/primitives/status.h"

namespace {

constexpr int32_t KiB(int32_t count) { return count * 1024; }
constexpr int32_t MiB(int32_t count) { return count * 1024 * 1024; }

// Second- and third-level caches that leaf 2 names by one byte, largest first.
constexpr struct {
    uint8_t descriptor;
    int32_t bytes;
} kCaches[] = {
    {0xEC, MiB(24)},  {0xEB, MiB(18)},  {0x4D, MiB(16)},  {0xEA, MiB(12)},  {0x4C, MiB(12)},  {0xE4, MiB(8)},
    {0xDE, MiB(8)},   {0x4B, MiB(8)},   {0x47, MiB(8)},   {0x4E, MiB(6)},   {0x4A, MiB(6)},   {0xE3, MiB(4)},
    {0xDD, MiB(4)},   {0xD8, MiB(4)},   {0x49, MiB(4)},   {0x29, MiB(4)},   {0x46, MiB(4)},   {0x48, MiB(3)},
    {0xE2, MiB(2)},   {0xDC, MiB(2)},   {0xD7, MiB(2)},   {0xD2, MiB(2)},   {0x25, MiB(2)},   {0x7D, MiB(2)},
    {0x85, MiB(2)},   {0x45, MiB(2)},   {0xD6, MiB(1)},   {0xD1, MiB(1)},   {0x23, MiB(1)},   {0x87, MiB(1)},
    {0x7C, MiB(1)},   {0x78, MiB(1)},   {0x84, MiB(1)},   {0x44, MiB(1)},   {0xD0, KiB(512)}, {0x22, KiB(512)},
    {0x7B, KiB(512)}, {0x80, KiB(512)}, {0x86, KiB(512)}, {0x3E, KiB(512)}, {0x7F, KiB(512)}, {0x83, KiB(512)},
    {0x43, KiB(512)}, {0x3D, KiB(384)}, {0x21, KiB(256)}, {0x7A, KiB(256)}, {0x82, KiB(256)}, {0x3C, KiB(256)},
    {0x3F, KiB(256)}, {0x42, KiB(256)}, {0x3A, KiB(192)}, {0x79, KiB(128)}, {0x39, KiB(128)}, {0x3B, KiB(128)},
    {0x41, KiB(128)},
};

using Cpuid = void (*)(uint32_t* registers, int32_t leaf, int32_t subleaf);

int32_t LargestFromParameters(Cpuid cpuid) {
    int32_t largest = 0;
    for (int32_t cache = 0; cache < 32; ++cache) {
        uint32_t r[4];
        cpuid(r, 4, cache);
        const uint32_t type = r[0] & 31;
        if (type == 0) break;
        if (type == 2) continue;  // instructions only
        const uint32_t ways = (r[1] >> 22) + 1, partitions = (r[1] >> 12 & 1023) + 1, line = (r[1] & 4095) + 1;
        largest = std::max(largest, static_cast<int32_t>(ways * partitions * line * (r[2] + 1)));
    }
    return largest;
}

int32_t LargestFromDescriptors(Cpuid cpuid) {
    uint32_t r[4];
    cpuid(r, 2, 0);
    if ((r[0] & 255) != 1) return 0;  // how often the leaf wants to be asked
    r[0] &= ~255u;
    for (const auto& cache : kCaches) {
        for (const uint32_t descriptors : r) {
            if (descriptors >> 31) continue;  // holds none
            for (int shift = 0; shift < 32; shift += 8) {
                if ((descriptors >> shift & 255) == cache.descriptor) return cache.bytes;
            }
        }
    }
    return 0;
}

}  // namespace

int32_t YSignal_FindMaxCacheSize(Cpuid cpuid, int32_t* bytes) {
    *bytes = 0;
    uint32_t r[4];
    cpuid(r, 0, 0);
    const auto leaves = static_cast<int32_t>(r[0]);
    if (leaves < 2 || !YSignal_IsKnownVendor(r)) return kYSignalUnsupported;
    *bytes = leaves >= 4 ? LargestFromParameters(cpuid) : LargestFromDescriptors(cpuid);
    return *bytes ? kYSignalOk : kYSignalNoCacheSize;
}

int32_t YSignal_GetMaxCacheSize(int32_t* bytes) {
    if (!bytes) return kYSignalNullPointer;
    struct Answer {
        int32_t bytes, status;
    };
    static const Answer answer = [] {
        Answer found;
        found.status = YSignal_FindMaxCacheSize(YSignal_CPUID, &found.bytes);
        return found;
    }();
    *bytes = answer.bytes;
    return answer.status;
}
