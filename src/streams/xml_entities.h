#pragma once

#include <string>
#include <string_view>

#include "core/string.h"

// The characters that documents write as a reference: & < > ' " and the line feed.
namespace YMLEntities {

// Names ignore letter case, the character after a name is taken for its semicolon. Other references stay as written.
YString Decode(std::u16string_view text);

void AppendEscaped(std::u16string& target, const YString& text);

}  // namespace YMLEntities
