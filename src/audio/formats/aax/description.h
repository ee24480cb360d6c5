#pragma once

#include "audio/formats/aax/sdk.h"

struct YPluginDescription;

// What a host learns when it registers the library. Nothing exports it: the format's entry points are a binary
// interface that only its development kit has.
AAX_Result GetEffectDescriptions(AAX_ICollection* collection);

namespace Aax {

// The component with so many channels; its `index` among all components is part of its type ids.
void DescribeAAXConfiguration(AAX_IEffectDescriptor& effect, const YPluginDescription& plugin, int32_t inputs,
                              int32_t outputs, uint32_t index);

}  // namespace Aax
