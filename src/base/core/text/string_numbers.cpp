#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>

#include "base/core/exception.h"
#include "base/core/text/minus.h"
#include "base/core/text/string.h"

// The process's locale belongs to the host: nothing here depends on it.

namespace {

YString IntegerText(bool negative, uint64_t magnitude, int radix, int width, char16_t fill) {
    char16_t digits[64];  // enough for radix 2
    char16_t* const end = std::end(digits);
    char16_t* first = end;
    do {
        *--first = u"0123456789ABCDEF"[magnitude % radix];
        magnitude /= radix;
    } while (magnitude != 0);

    const auto count = static_cast<int32_t>(end - first);
    YString text;
    text.Reserve(std::max(count, width) + 2);
    return text.AppendRepeated(u'-', negative ? 1 : 0)
        .AppendRepeated(fill, width - count)
        .Append(std::u16string_view(first, count));
}

// std::to_chars rounds exact halves to even, our texts round them away from zero. The next number outwards has the
// same digits but for that, as long as a step is smaller than the last digit: up to about 15 digits.
double AwayFromHalf(double value, int decimals) {
    // ending one decimal further on, in a 5, means ending one binary place further on
    const double scaled = std::ldexp(std::abs(value), decimals);
    if (scaled - std::floor(scaled) != 0.5) return value;
    const double next = std::nextafter(value, std::copysign(HUGE_VAL, value));
    return std::abs(next - value) < std::pow(10, -decimals) ? next : value;
}

int DigitValue(char16_t character) {
    if (character >= u'0' && character <= u'9') return character - u'0';
    if (character >= u'A' && character <= u'F') return character - u'A' + 10;
    if (character >= u'a' && character <= u'f') return character - u'a' + 10;
    return INT_MAX;
}

bool IsSpace(char16_t character) { return character == u' ' || (character >= u'\t' && character <= u'\r'); }

// No letter but the exponent's: std::from_chars would read "nan" and "inf".
bool IsNumberPart(char16_t character) {
    return (character >= u'0' && character <= u'9') || character == u'.' || character == u'+' || character == u'e' ||
           character == u'E' || YIsMinus(character);
}

}  // namespace

YString YString::FromInt(int64_t value, int radix, int width, char16_t fill) {
    const auto bits = static_cast<uint64_t>(value);
    return IntegerText(value < 0, value < 0 ? 0 - bits : bits, radix, width, fill);
}

YString YString::FromUInt(uint64_t value, int radix, int width, char16_t fill) {
    return IntegerText(false, value, radix, width, fill);
}

YString YString::ToHex(int64_t value) { return FromInt(value, 16, 16, u'0'); }

YString YString::FromDouble(double value, int decimals) {
    decimals = std::clamp(decimals, 0, 99);
    const bool significant = decimals >= 10;
    if (std::isfinite(value) && value != 0) {
        const int exponent = significant ? static_cast<int>(std::floor(std::log10(std::abs(value)))) + 1 : 0;
        value = AwayFromHalf(value, decimals - exponent);
    }
    char text[400];  // the largest number has 309 digits
    const auto form = significant ? std::chars_format::general : std::chars_format::fixed;
    const char* const end = std::to_chars(text, std::end(text), value, form, decimals).ptr;
    return Widen({text, end});
}

int64_t YString::ToInteger(int radix, int32_t* used) const {
    const bool negative = length_ > 0 && YIsMinus((*this)[0]);
    int32_t position = negative ? 1 : 0;
    uint64_t value = 0;
    for (; position < length_; ++position) {
        const int digit = DigitValue((*this)[position]);
        if (digit >= radix) break;
        value = value * radix + digit;
    }
    if (used) *used = position;
    return static_cast<int64_t>(negative ? 0 - value : value);
}

double YString::ToDouble() const {
    int32_t position = 0;
    while (IsSpace((*this)[position])) ++position;
    if ((*this)[position] == u'+' && !YIsMinus((*this)[position + 1])) ++position;
    std::string number;
    for (; IsNumberPart((*this)[position]); ++position) {
        const char16_t character = (*this)[position];
        number += YIsMinus(character) ? '-' : static_cast<char>(character);
    }
    double value = 0;
    std::from_chars(number.data(), number.data() + number.size(), value);
    return std::isfinite(value) ? value : 0;
}

int YHexDigitValue(char16_t digit) {
    const int value = DigitValue(digit);
    if (value >= 16) throw YException(YTranslate("Invalid character to be converted to a number."));
    return value;
}
