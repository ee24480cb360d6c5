/*
 * Converts between characters and their references, in both directions from one table. Decoding
 * jumps from one ampersand to the next and compares what follows with the table's names; what it
 * has decoded is not looked at again, so &amp;lt; becomes &lt; and no further. Escaping asks a bit
 * mask first and searches the table only for characters that are in it.
 */
#include "base/streams/xml/xml_entities.h"

#include <algorithm>

#include "base/core/text/case_folding.h"

namespace {

struct Entity {
    char16_t character;
    std::u16string_view name;
    std::u16string_view reference;
};

constexpr Entity kEntities[] = {
    {u'&', u"amp", u"&amp;"},    {u'<', u"lt", u"&lt;"},     {u'>', u"gt", u"&gt;"},
    {u'\'', u"apos", u"&apos;"}, {u'"', u"quot", u"&quot;"}, {u'\n', u"#10", u"&#10;"},
};

// One bit for each of them, since all their codes are below 64.
constexpr uint64_t kEscaped = [] {
    uint64_t bits = 0;
    for (const Entity& entity : kEntities) bits |= uint64_t{1} << entity.character;
    return bits;
}();

// The range test has to come first, since a shift by 64 or more is undefined.
constexpr bool IsEscaped(char16_t unit) { return unit < 64 && (kEscaped >> unit & 1) != 0; }

// Only the text is folded and lowered, so names in the table must be lower case.
bool BeginsWith(std::u16string_view text, std::u16string_view name) {
    return text.size() >= name.size() && std::equal(name.begin(), name.end(), text.begin(), [](char16_t a, char16_t b) {
               return a == YLowerCharacter(YFoldCharacter(b));
           });
}

}  // namespace

YString YMLEntities::Decode(std::u16string_view text) {
    size_t ampersand = text.find(u'&');
    if (ampersand == text.npos) return YString(text);

    std::u16string decoded;
    decoded.reserve(text.size());
    while (ampersand != text.npos) {
        decoded += text.substr(0, ampersand);
        text.remove_prefix(ampersand + 1);
        const auto entity = std::ranges::find_if(kEntities, [&](const Entity& e) { return BeginsWith(text, e.name); });
        if (entity != std::end(kEntities)) {
            decoded += entity->character;
            // Takes the semicolon too; the limit is for text that ends with the name, as in a
            // final &lt.
            text.remove_prefix(std::min(entity->name.size() + 1, text.size()));
        } else {
            // Only the ampersand is consumed, so what follows an unknown one is copied on as plain
            // text.
            decoded += u'&';
        }
        ampersand = text.find(u'&');
    }
    return YString(decoded += text);
}

char16_t* YMLEntities::PutEscaped(const YString& text, char16_t* out) {
    return text.Visit([&](const auto* unit) {
        for (const auto* const end = unit + text.Length(); unit != end; ++unit) {
            const auto character = static_cast<char16_t>(*unit);
            if (IsEscaped(character)) {
                // Found without fail, because the mask is made from this same table.
                const auto* const entity = std::ranges::find(kEntities, character, &Entity::character);
                out = std::ranges::copy(entity->reference, out).out;
            } else {
                *out++ = character;
            }
        }
        return out;
    });
}
