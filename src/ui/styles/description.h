#pragma once

#include "base/core/boundary.h"
#include "base/core/color.h"
#include "base/streams/resources.h"

class YAlphaMask;
class YBitmap;

// Reading a style's description: the index document of its package. It comes from outside, so nothing read here can
// make a later sum overflow.

// The first child of that name, or an empty element.
const YXMLItem& YChildOrEmpty(const YXMLItem& element, const YString& name);
bool YHasAttribute(const YXMLItem& element, const YString& name);

// A missing attribute gives the fallback; a number is what its leading digits say.
int YReadPixels(const YXMLItem& element, const YString& name, int fallback = 0);  // held to +-32767
int YReadRequiredPixels(const YXMLItem& element, const YString& name);
uint8_t YReadByte(const YXMLItem& element, const YString& name, uint8_t fallback = 0);  // the lowest byte
double YReadReal(const YXMLItem& element, const YString& name, double fallback = 0);
double YReadZoom(const YXMLItem& element, const YString& name);  // from 0.5 to 4; 1 without a number

// One pixel of nothing when the package lacks the image; throws when it is neither TGA nor JPEG.
YBitmap YLoadStyleBitmap(const YResources& package, const YString& id);
YAlphaMask YLoadStyleMask(const YResources& package, const YString& id);  // empty when it is missing or broken

// For the steps of loading that have another one to fall back on.
template <typename Work>
bool YSucceeds(Work work) {
    return YGuardBoundary(false, [&] {
        work();
        return true;
    });
}
