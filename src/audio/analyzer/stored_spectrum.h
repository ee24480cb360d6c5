#pragma once

#include "audio/analyzer/spectrum.h"
#include "base/streams/xml/storable.h"

// A spectrum as the text of an element, both ways: its values as bytes in hexadecimal. Older ones of another length are
// stretched; an element without values leaves the spectrum as it was.
void YStoreSpectrum(YSpectrum& spectrum, const YStoreContext& context);
