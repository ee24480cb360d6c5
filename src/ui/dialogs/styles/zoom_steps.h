#pragma once

#include <cstdint>

class YSelector;
class YString;
class YXMLItem;

// The zooms that a user chooses from, by their index.

void YAddZoomSteps(YSelector& selector);

int32_t YGetSizeIndex(double zoom);  // the first step that is no smaller; beyond the last, that of 100 %

// The attribute is "ResizeX" or "ResizeY".
int32_t YReadSizeIndex(const YXMLItem& configuration, const YString& attribute);
void YWriteSizeIndex(YXMLItem& configuration, const YString& attribute, int32_t index);
