#pragma once

#include <cstdint>

// Audio travels in groups of 8 channels: channel c of group g is entry g * 8 + c. Group 1 of the inputs is the
// side-chain. A null entry is a channel that the host didn't give.
inline constexpr int32_t kYGroupSize = 8;
inline constexpr int32_t kYMaxGroups = 16;
inline constexpr int32_t kYMaxChannels = kYGroupSize * kYMaxGroups;
