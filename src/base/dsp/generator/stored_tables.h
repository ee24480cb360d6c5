#pragma once

#include <cstdint>
#include <span>

#include "base/streams/xml/storable.h"

// The signal generator's tables in a project, both ways. Loaded values are within `low` and `high`.

// An attribute for each entry, named by the base and its index. A missing one is 0.
void YStoreFloatArray(const YStoreContext& context, const YString& base, std::span<float> values, float low,
                      float high);
void YStoreByteArray(const YStoreContext& context, const YString& base, std::span<uint8_t> values, uint8_t high);

// Compressed, as the text of the context's item. What a damaged text doesn't give stays as it is.
void YStoreFloatTable(const YStoreContext& context, std::span<float> values, float low, float high);
