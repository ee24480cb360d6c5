#pragma once

#include <string_view>

#include "base/core/text/string.h"

// The characters that documents write as a reference: & < > ' " and the line feed.
namespace YMLEntities {

// Names ignore letter case, the character after a name is taken for its semicolon. Other references stay as written.
YString Decode(std::u16string_view text);

// Writes the text as it stands in a document, at most kLongestReference units for each of its own; returns the end.
char16_t* PutEscaped(const YString& text, char16_t* out);
inline constexpr int32_t kLongestReference = 6;

}  // namespace YMLEntities
