#pragma once

#include "base/core/text/string.h"

class YControl;

inline YString YDocumentationOutputFolder;  // for the PDF; unless it exists, that lies beside the page

// Writes the manual of a shown control under a progress window, has it converted to PDF, and opens that. Throws when
// it fails or is cancelled. Any control may be gone afterwards.
void YGenerateDocumentation(YControl& control);
