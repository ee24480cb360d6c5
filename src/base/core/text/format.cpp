#include "base/core/text/format.h"

#include <algorithm>
#include <cmath>

YStringFormatter::YStringFormatter(const YString& format) {
    std::u16string literal;
    for (int32_t i = 0; format[i] != 0;) {
        char16_t character = format[i++];
        if (character == u'{' && format[i] != u'{') {
            const YPlaceholder placeholder = YPlaceholder::Read(format, i);
            slots_.push_back({placeholder, static_cast<int32_t>(literal.size())});
            continue;
        }
        if (character == u'{' || character == u'}') {  // the first of two
            if (format[i] == 0) break;
            character = format[i++];
        }
        literal += character;
    }
    result_ = YString(literal);
}

YStringFormatter& YStringFormatter::AddArgument(const YString& text) {
    if (Slot* const slot = TakeSlot()) Insert(*slot, text);
    return *this;
}

YStringFormatter& YStringFormatter::AddArgument(double value) {
    Slot* const slot = TakeSlot();
    if (!slot) return *this;
    const int decimals = slot->placeholder.precision;
    // What reads as 0 has no sign: a value that was dragged back to 0 may be off by 1e-15.
    if (std::isfinite(value) && YString::FromDouble(value, decimals).ToDouble() == 0) value = 0;
    InsertNumber(*slot, YString::FromDouble(value, decimals), value > 0);
    return *this;
}

YStringFormatter& YStringFormatter::AddInteger(int64_t value, bool is_signed) {
    Slot* const slot = TakeSlot();
    if (!slot) return *this;
    const YPlaceholder& form = slot->placeholder;
    const int radix = form.hexadecimal ? 16 : 10;
    if (is_signed) {
        InsertNumber(*slot, YString::FromInt(value, radix, form.width, form.fill), value > 0);
    } else {
        InsertNumber(*slot, YString::FromUInt(static_cast<uint64_t>(value), radix, form.width, form.fill), value != 0);
    }
    return *this;
}

YStringFormatter::Slot* YStringFormatter::TakeSlot() {
    const int number = next_++;
    const auto slot = std::find_if(slots_.rbegin(), slots_.rend(),
                                   [number](const Slot& each) { return each.placeholder.number == number; });
    return slot == slots_.rend() ? nullptr : &*slot;
}

void YStringFormatter::Insert(Slot& slot, const YString& text) {
    result_.Insert(slot.position, text);
    for (Slot* later = &slot + 1; later != slots_.data() + slots_.size(); ++later) later->position += text.Length();
}

void YStringFormatter::InsertNumber(Slot& slot, const YString& text, bool is_positive) {
    Insert(slot, slot.placeholder.sign && is_positive ? "+" + text : text);
}
