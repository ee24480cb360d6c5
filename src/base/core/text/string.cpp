/*
 * Creates, grows and compares the storage behind YString. Writers call Extend, which has Reserve
 * make the block private and large enough, then sets the new length and the terminator before the
 * caller has filled in the characters. Where fewer characters turn out to be needed, Truncate cuts
 * the text afterwards. Readers go through Visit, so that they work on the bytes of a literal as
 * well as on 16-bit units.
 */
#include "base/core/text/string.h"

#include <algorithm>

#include "base/core/memory/buffer.h"
#include "base/core/memory/counted_block.h"

YString::YString(const char16_t* text) : YString() {
    if (text) Append(std::u16string_view(text));
}

YString::YString(std::u16string_view text) : YString() { Append(text); }

// The character 0 gives the empty text, which InsertCharacter and ReplaceCharacter then treat as
// nothing to do.
YString::YString(char16_t character) : YString() { AppendRepeated(character, character ? 1 : 0); }

YString::YString(const YWCHARBuffer& buffer) : YString(FromBuffer(buffer)) {}

YString YString::Widen(std::string_view bytes) {
    YString text;
    if (!bytes.empty()) {
        std::transform(bytes.begin(), bytes.end(), text.Extend(bytes.size()),
                       [](char byte) { return static_cast<char16_t>(static_cast<signed char>(byte)); });
    }
    return text;
}

YString YString::FromBuffer(const YCHARBuffer& buffer) {
    const std::string_view bytes = buffer.Bytes();
    return Widen(bytes.substr(0, bytes.find('\0')));
}

YString YString::FromBuffer(const YWCHARBuffer& buffer) {
    YString text;
    // An odd last byte is dropped: 5 bytes give 2 units. With less than one unit the text stays
    // the constant empty one and nothing is allocated.
    if (const size_t count = buffer.Size() / sizeof(char16_t)) {
        char16_t* const units = text.Extend(count);
        std::memcpy(units, buffer.Data(), count * sizeof(char16_t));  // the bytes may stand at an odd address
        text.Truncate(static_cast<int32_t>(std::find(units, units + count, u'\0') - units));
    }
    return text;
}

std::u16string YString::UTF16() const {
    std::u16string units(length_, u'\0');
    CopyTo(units.data());
    return units;
}

std::string YString::Narrow() const {
    return Visit([this](const auto* units) {
        std::string bytes(length_, '\0');
        std::transform(units, units + length_, bytes.begin(), [](auto unit) { return static_cast<char>(unit); });
        return bytes;
    });
}

void YString::Share() const noexcept { YCountedBlock::Share(characters_); }

void YString::Release() noexcept { YCountedBlock::Release(characters_); }

char16_t* YString::Reserve(int32_t units) {
    units = std::max(units, 1);
    const size_t size = units * sizeof(char16_t);
    // Only this text holds the block, so it may be resized; the pointer can change, and length_
    // stays as it was.
    if (!IsConstant() && YCountedBlock::IsPrivate(characters_)) {
        characters_ = YCountedBlock::Grow(const_cast<void*>(characters_), size);
    } else {
        const int32_t kept = std::min(length_, units - 1);
        auto* const copy = static_cast<char16_t*>(YCountedBlock::Allocate(size));
        Visit([&](const auto* from) { std::copy_n(from, kept, copy); });
        copy[kept] = 0;
        // The old block is released only after its characters are copied, and before flags_
        // changes, since IsConstant() tells whether there is a block to release.
        if (!IsConstant()) Release();
        characters_ = copy;
        length_ = kept;
        flags_ = 0;
    }
    return static_cast<char16_t*>(const_cast<void*>(characters_));
}

char16_t* YString::Extend(size_t added) {
    constexpr size_t kLongest = size_t{1} << 30;  // what a block can hold
    // Comparing with the room that is left, instead of adding first, keeps a huge `added` from
    // wrapping around.
    if (added >= kLongest - length_) throw std::bad_alloc();
    const int32_t old = length_;
    // One unit more for the terminator, so Reserve keeps all old characters. Extending the literal
    // "abc" by 2 reserves 6 units, sets the length to 5 and returns the address of unit 3.
    char16_t* const units = Reserve(old + static_cast<int32_t>(added) + 1);
    length_ = old + static_cast<int32_t>(added);
    units[length_] = 0;
    return units + old;
}

void YString::Truncate(int32_t length) {
    length_ = length;
    static_cast<char16_t*>(const_cast<void*>(characters_))[length] = 0;
}

// Copies no terminator. Bytes of a literal are widened with their sign, because Visit hands them
// over as signed char.
void YString::CopyTo(char16_t* units) const {
    Visit([&](const auto* from) { std::copy_n(from, length_, units); });
}

YString& YString::Append(const YString& text) {
    if (text.IsEmpty()) return *this;
    const YString added(text);  // still whole when a text is appended to itself
    added.CopyTo(Extend(added.length_));
    return *this;
}

// The view must not point into this text's own block: Extend may move or release that block before
// the characters are copied.
YString& YString::Append(std::u16string_view text) {
    if (!text.empty()) std::copy(text.begin(), text.end(), Extend(text.size()));
    return *this;
}

YString& YString::AppendRepeated(char16_t character, int32_t count) {
    if (count > 0) std::fill_n(Extend(count), count, character);
    return *this;
}

bool operator==(const YString& left, const YString& right) noexcept {
    if (left.length_ != right.length_) return false;
    if (left.characters_ == right.characters_) return true;
    // Both sides are converted to char16_t, so a literal equals a block with the same characters,
    // its bytes being sign-extended.
    return left.Visit([&](const auto* first) {
        return right.Visit([&](const auto* second) {
            return std::equal(first, first + left.length_, second, [](char16_t a, char16_t b) { return a == b; });
        });
    });
}
