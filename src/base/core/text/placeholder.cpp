/*
 * Parses one placeholder in a single pass over the format: the argument number first, then
 * modifiers in any order until the closing brace. A number after a modifier is read through the
 * same moving position, so the loop goes on behind it.
 */
#include "base/core/text/placeholder.h"

#include "base/core/exception.h"

namespace {

// `longest` counts the minus, too: with 3, "-12" is read whole, but "-123" stops before the 3.
// Without digits the result is 0.
int ReadNumber(const YString& format, int32_t& position, int longest) {
    const int32_t end = position + longest;
    const bool negative = format[position] == u'-';
    if (negative) ++position;
    int value = 0;
    for (; position < end && format[position] >= u'0' && format[position] <= u'9'; ++position) {
        value = value * 10 + format[position] - u'0';
    }
    return negative ? -value : value;
}

}  // namespace

YPlaceholder YPlaceholder::Read(const YString& format, int32_t& position) {
    YPlaceholder placeholder;
    placeholder.number = ReadNumber(format, position, 3);
    while (true) {
        const char16_t modifier = format[position];
        if (modifier == 0) throw YException(YTranslate("Formatting string ends in an argument specification."));
        ++position;
        switch (modifier) {
            case u'}': return placeholder;
            case u'x': placeholder.hexadecimal = true; break;
            case u'+': placeholder.sign = true; break;
            case u'.': placeholder.precision = ReadNumber(format, position, 2); break;
            case u'0':
            case u' ':
                placeholder.fill = modifier;
                placeholder.width = ReadNumber(format, position, 2);
                break;
            default: break;
        }
    }
}
