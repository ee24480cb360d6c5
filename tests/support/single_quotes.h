#pragma once

#include <algorithm>
#include <string>

// Documents in tests read better with single quotes; the parser knows only double ones.
inline std::string Requoted(std::string document) {
    std::ranges::replace(document, '\'', '"');
    return document;
}
