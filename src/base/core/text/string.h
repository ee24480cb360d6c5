#pragma once

#include <climits>
#include <cstdint>
#include <string>
#include <string_view>

class YCHARBuffer;
class YCharFilter;
class YStringList;
class YWCHARBuffer;

// The system's one text value, passed and returned by value. Copies are cheap: a text either refers to a literal of
// the program, which nobody copies or frees, or shares a counted block of UTF-16 units, which is copied only when a
// holder is about to change it.
//
// A byte of 8-bit text becomes a character by sign extension (0xE9 reads as U+FFE9) and narrows back to the same byte;
// so literals are ASCII, and other characters come from u"..." or from UTF-8.
//
// Texts that share a block may live in several threads; one variable is not synchronised.
class YString {
public:
    constexpr YString() noexcept : characters_(""), length_(0), flags_(kConstant) {}

    // A literal, up to its 0: refers to it. Only literals are accepted; Widen copies any other 8-bit text.
    template <size_t N>
    consteval YString(const char (&literal)[N])  // NOLINT: texts are written as literals everywhere
        : characters_(literal), length_(static_cast<int32_t>(std::string_view(literal).size())), flags_(kConstant) {}

    YString(const char16_t* text);  // up to its 0 unit; null gives the empty text
    explicit YString(std::u16string_view text);
    explicit YString(char16_t character);
    explicit YString(const YWCHARBuffer& buffer);

    YString(const YString& other) noexcept
        : characters_(other.characters_), length_(other.length_), flags_(other.flags_) {
        if (!IsConstant()) Share();
    }
    YString(YString&& other) noexcept : characters_(other.characters_), length_(other.length_), flags_(other.flags_) {
        other.characters_ = "";
        other.length_ = 0;
        other.flags_ = kConstant;
    }
    YString& operator=(YString other) noexcept {
        Swap(other);
        return *this;
    }
    constexpr ~YString() {
        if (!IsConstant()) Release();
    }

    static YString Widen(std::string_view bytes);  // one character a byte, with its sign
    static YString FromUTF8(std::string_view bytes);
    static YString FromBuffer(const YCHARBuffer& buffer);
    static YString FromBuffer(const YWCHARBuffer& buffer);

    // Numbers. The width counts fill and digits, not the sign: -7 with width 3 and fill '0' is "-007".
    static YString FromInt(int64_t value, int radix = 10, int width = 0, char16_t fill = u' ');
    static YString FromUInt(uint64_t value, int radix = 10, int width = 0, char16_t fill = u' ');
    // 0 to 9 decimals in fixed notation, halves away from zero; 10 to 99: that many significant digits, the shorter of
    // fixed and exponent form, as stored values are written.
    static YString FromDouble(double value, int decimals);
    static YString ToHex(int64_t value);  // sixteen digits

    int32_t Length() const noexcept { return length_; }
    bool IsEmpty() const noexcept { return length_ == 0; }
    constexpr bool IsConstant() const noexcept { return (flags_ & kConstant) != 0; }
    char16_t operator[](int32_t index) const noexcept {
        return IsConstant()
                   ? static_cast<char16_t>(static_cast<signed char>(static_cast<const char*>(characters_)[index]))
                   : static_cast<const char16_t*>(characters_)[index];
    }

    // Calls work(units) with a pointer to `char` or `char16_t` units, whichever the text holds, so that a loop over
    // the characters is compiled for both forms. Length() units are valid.
    template <typename Work>
    decltype(auto) Visit(Work&& work) const {
        return IsConstant() ? work(static_cast<const signed char*>(characters_))
                            : work(static_cast<const char16_t*>(characters_));
    }

    YCHARBuffer ToUTF8(bool terminate = false) const;
    std::string UTF8() const;  // the same bytes for the system's own calls
    std::u16string UTF16() const;
    std::string Narrow() const;  // the low byte of every character

    void Clear() noexcept { *this = YString(); }

    // Makes the text private with room for `units` code units, the terminator included; keeps at most units - 1
    // characters of a text that was not private. Returns the units to write to.
    char16_t* Reserve(int32_t units);

    YString& Append(const YString& text);
    YString& Append(std::u16string_view text);
    YString& AppendRepeated(char16_t character, int32_t count);
    YString& AppendLineBreak() { return AppendRepeated(u'\n', 1); }
    YString& operator+=(const YString& text) { return Append(text); }
    friend YString operator+(YString left, const YString& right) { return std::move(left.Append(right)); }

    // Editing and searching. Positions count characters from 0; -1 means not found.
    YString Mid(int32_t start, int32_t count = INT32_MAX) const;
    void Insert(int32_t position, const YString& text);
    void InsertCharacter(int32_t position, char16_t character);
    void Delete(int32_t position, int32_t count);
    int32_t Find(const YString& text) const;
    int32_t FindNoCase(const YString& text, int32_t start = 0) const;  // lowers A to Z on both sides
    int32_t Replace(const YString& find, const YString& replacement);  // ignores case; the number of replacements
    int32_t ReplaceCharacter(char16_t character, const YString& replacement);
    void Split(char16_t separator, YStringList& pieces) const;  // runs of separators count as one
    void SplitWords(YStringList& pieces) const;
    void Split(const YString& separator, YStringList& pieces) const;  // keeps empty pieces
    void TrimLeft();
    void Trim();
    void TrimNumbers();
    void RemoveWhiteSpace();
    void Filter(const YCharFilter& filter);

    YString ToUpper() const;
    YString ToLower() const;
    void RemoveDiacritics();
    YString WithoutDiacritics() const;

    // Reads an optional minus and digits, no white space; `used` receives how many characters belonged to the number.
    int64_t ToInteger(int radix = 10, int32_t* used = nullptr) const;
    double ToDouble() const;  // 0 without a number that a double can hold; never NaN or infinite

    uint32_t HashNoCase() const;
    // As YCompareNoCase, with the part of the other text that begins at `position`.
    int32_t CompareNoCaseAt(const YString& other, int32_t position, int32_t count) const;

    // The same characters, exactly. Names are compared with YCompareNoCase (case_folding.h).
    friend bool operator==(const YString& left, const YString& right) noexcept;

private:
    static constexpr uint8_t kConstant = 1;

    void Swap(YString& other) noexcept {
        std::swap(characters_, other.characters_);
        std::swap(length_, other.length_);
        std::swap(flags_, other.flags_);
    }
    void Share() const noexcept;
    void Release() noexcept;
    char16_t* Extend(size_t added);  // lengthens the text; the caller writes the new characters, which begin here
    void Truncate(int32_t length);   // of a private text
    void CopyTo(char16_t* units) const;
    template <typename Drop>
    void RemoveWhere(Drop drop);

    // In this order: libraries built on the same framework hand texts over as this record.
    const void* characters_;  // bytes of a literal, or UTF-16 units of a counted block
    int32_t length_;
    uint8_t flags_;
};

// The value of a hexadecimal digit; throws for any other character.
int YHexDigitValue(char16_t digit);

// Passes every text that a user sees; returns it unchanged, since no translation table is installed.
inline YString YTranslate(const YString& text, [[maybe_unused]] const YString& context = {}) { return text; }
