#pragma once

#include "base/streams/xml/xml_item.h"

// A style's ready-made colours are the presets directly under the root of its presets file.

YString YColorSchemeSetName(const YString& style);  // of its preset set

// The settings of each scheme, in their order: see YMainColors. None when the file is missing or broken; a scheme that
// can't be decoded is empty.
YList<YXMLItem, 2> YLoadColorSchemes(const YString& style);
