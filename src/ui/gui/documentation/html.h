#pragma once

#include "base/core/text/string.h"

// From the mark-up of help texts to the HTML of the manual.

YString YSTMLToHTML(YString text);  // tags that it doesn't know stay as they are

bool YHasIconReference(const YString& text);
// A page has no icons. Where one was the subject of its sentence, "This" takes its place.
void YRemoveIconReferences(YString& text);
bool YReplaceIconReferences(YString& text, const YString& replacement);  // false when there was none

YString YGetHelpTitle(const YString& help);  // what its first <name> holds
