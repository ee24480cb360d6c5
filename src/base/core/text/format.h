#pragma once

#include <concepts>
#include <type_traits>
#include <vector>

#include "base/core/text/placeholder.h"
#include "base/core/text/string.h"

// Fills the placeholders of a format text (see placeholder.h) with arguments, which come in the order of their numbers.
// "{{" and "}}" stand for single braces. An argument without a placeholder is dropped, a placeholder without an
// argument stays empty, and of two with the same number the later one gets the argument.
class YStringFormatter {
public:
    explicit YStringFormatter(const YString& format);  // throws when a placeholder has no end

    YStringFormatter& AddArgument(const YString& text);
    YStringFormatter& AddArgument(const char* text) { return AddArgument(text ? YString::Widen(text) : YString()); }
    YStringFormatter& AddArgument(double value);
    template <std::integral Integer>
    YStringFormatter& AddArgument(Integer value) {
        return AddInteger(static_cast<int64_t>(value), std::is_signed_v<Integer>);
    }

    const YString& GetString() const { return result_; }

private:
    struct Slot {
        YPlaceholder placeholder;
        int32_t position;  // in the result
    };

    YStringFormatter& AddInteger(int64_t value, bool is_signed);
    Slot* TakeSlot();  // the next argument's; null when the format has none
    void Insert(Slot& slot, const YString& text);
    void InsertNumber(Slot& slot, const YString& text, bool is_positive);

    std::vector<Slot> slots_;  // as they stand in the format
    YString result_;
    int next_ = 0;  // number of the next argument
};

// YFormat("{0} of {1}", 3, name)
template <typename... Arguments>
YString YFormat(const YString& format, const Arguments&... arguments) {
    YStringFormatter formatter(format);
    (formatter.AddArgument(arguments), ...);
    return formatter.GetString();
}
