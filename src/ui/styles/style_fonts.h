#pragma once

#include <array>

#include "ui/graphics/text/font.h"
#include "ui/gui/names.h"
#include "ui/styles/zoom.h"

class YResources;
class YXMLItem;

using YStyleFonts = std::array<YFont, kYStdFontNames.kCount>;

// Sets up the standard fonts from a description's element "fonts". Each is the first of these that can be had: an
// installed family that one of its "face" children names, the font file "id" of the package, a similar family, any font.
void YLoadStyleFonts(YStyleFonts& fonts, const YXMLItem& element, const YResources& package, YZoom zoom);
