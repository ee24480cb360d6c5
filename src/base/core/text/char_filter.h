#pragma once

#include <cstdint>
#include <string_view>

// Decides which characters a text may contain: edit fields ask for every character that is typed or pasted, and
// YString::Filter keeps the accepted ones. Users keep a pointer to one of the constants below.
class YCharFilter {
public:
    // What an on-screen keyboard has to offer.
    enum Classes : uint8_t { Letters = 1, Digits = 2, Punctuation = 4, HexLetters = 8, Symbols = 16 };

    static const YCharFilter AllFilter;
    static const YCharFilter LettersFilter;
    static const YCharFilter AlphaFilter;
    static const YCharFilter AlphaStrictFilter;
    static const YCharFilter IntegerFilter;
    static const YCharFilter IntegerHexaFilter;
    static const YCharFilter FloatFilter;
    static const YCharFilter FrequencyFilter;
    static const YCharFilter ValueFilter;  // all, too; but an edit field takes a comma for a point

    constexpr bool Accept(char16_t character) const {
        return classes_ & Symbols || (character < 128 && accepted_[character / 64] >> (character % 64) & 1);
    }
    constexpr uint8_t GetClasses() const { return classes_; }

private:
    // Every pair of characters in `ranges` is a first and a last one.
    constexpr YCharFilter(int classes, std::string_view ranges) : classes_(static_cast<uint8_t>(classes)) {
        for (size_t i = 0; i < ranges.size(); i += 2) {
            for (int character = ranges[i]; character <= ranges[i + 1]; ++character) {
                accepted_[character / 64] |= uint64_t{1} << (character % 64);
            }
        }
    }

    uint64_t accepted_[2] = {};  // a bit for each ASCII character
    uint8_t classes_;
};

inline constexpr YCharFilter YCharFilter::AllFilter{Letters | Digits | Punctuation | Symbols, ""};
inline constexpr YCharFilter YCharFilter::LettersFilter{Letters, "AZaz"};
inline constexpr YCharFilter YCharFilter::AlphaFilter{Letters | Digits | Punctuation, "AZaz09  -."};
inline constexpr YCharFilter YCharFilter::AlphaStrictFilter{Letters | Digits, "AZaz09"};
inline constexpr YCharFilter YCharFilter::IntegerFilter{Digits, "09--"};
inline constexpr YCharFilter YCharFilter::IntegerHexaFilter{Digits | HexLetters, "09AFaf"};
inline constexpr YCharFilter YCharFilter::FloatFilter{Digits | Punctuation, "09-."};
inline constexpr YCharFilter YCharFilter::FrequencyFilter{Digits | Punctuation, "09-.KKkk"};
inline constexpr YCharFilter YCharFilter::ValueFilter{Letters | Digits | Punctuation | Symbols, ""};
