#pragma once

#include "base/core/text/string.h"

class YControl;

// Writes the manual of a shown control, one page and its pictures, into a folder of its own below "Documentations" in
// the user's data. Answers the page's path. Ticks may run in here.
YString YWriteDocumentationPages(YControl& control);

YString YGetManualName(const YControl& control);  // of that folder; throws when the control's identifier can't name one

// A picture of its window, as the next numbered file below "SCREENSHOTS" in the user's data.
void YSaveScreenshot(YControl& control);
