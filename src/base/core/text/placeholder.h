#pragma once

#include "base/core/text/string.h"

// A placeholder of a format text, in the notation that the formatter writes by and the scanner reads by:
//
//     {0}       argument 0; a number without its digits is 0, too, so {+0.2} belongs to argument 0
//     {1:03}    an integer with at least 3 digits, filled up with "0"; {1: 3} fills up with spaces
//     {0x;02}   in hexadecimal
//     {0+}      with a "+" before a positive number
//     {0;.2}    a real with 2 decimals; .10 to .99 mean that many significant digits
//
// Everything else between the braces only separates.
struct YPlaceholder {
    int number = 0;
    bool hexadecimal = false;
    bool sign = false;
    char16_t fill = u' ';
    int width = 0;
    int precision = 4;

    // Reads from behind the opening brace to behind the closing one; throws when that is missing.
    static YPlaceholder Read(const YString& format, int32_t& position);
};
