#pragma once

// Numbers from elsewhere, such as a web page, may have a true minus sign or a dash in place of the hyphen.
constexpr bool YIsMinus(char16_t character) {
    return character == u'-' || character == u'\u2212' || character == u'\u2013';
}
