#pragma once

#include <concepts>
#include <map>

#include "base/core/text/string.h"

// The reverse of the formatter: matches a text with a pattern in the same notation (see placeholder.h) and reads the
// numbers that stand where the placeholders are, in the order of their numbers.
//
//     YStringScanner scanner("{0},{1}", text);
//     if (scanner.GetFieldCount() == 2) scanner.GetReal(x).GetReal(y);
//
// White space in the pattern stands for any run of white space. A text that stops fitting ends the matching; the fields
// before that are there. Getters without a field left leave their destination alone.
class YStringScanner {
public:
    YStringScanner(const YString& pattern, const YString& text);  // throws when a placeholder has no end

    int32_t GetFieldCount() const { return count_; }

    YStringScanner& GetReal(double& value);
    YStringScanner& GetInteger(int64_t& value) { return ReadInteger(value, false); }
    // Shorter integers keep the low bits. A field without a number gives 0 and ends the reading.
    template <std::integral Integer>
    YStringScanner& GetInteger(Integer& value) {
        auto wide = static_cast<int64_t>(value);
        ReadInteger(wide, true);
        value = static_cast<Integer>(wide);
        return *this;
    }

private:
    struct Field {
        YString text;
        bool hexadecimal = false;
    };

    YStringScanner& ReadInteger(int64_t& value, bool needs_number);

    std::map<int, Field> fields_;  // by their numbers
    int32_t count_ = 0;            // placeholders that the text reached
    int32_t next_ = 0;
};
