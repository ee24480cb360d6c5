#pragma once

#include "base/streams/memory_stream.h"

// A few kilobytes of zlib data can hold gigabytes. Our largest documents have a few megabytes.
inline constexpr int32_t kLargestUnpacked = 32 << 20;

// Appends what the zlib data in `source` holds. When it is damaged, cut or too large, the exception leaves what came
// before in the target.
void YUnpack(YStream& source, YMemoryStream& target, int64_t max_bytes = kLargestUnpacked);
