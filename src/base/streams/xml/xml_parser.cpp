/*
 * Turns mark-up into callbacks for elements and texts, in one pass and without building a tree.
 * The reader holds one line, or a whole string, and hands out views into it or into a buffer of
 * its own; the parser makes strings of them before it reads on, and looks up short ones in a small
 * table. Each turn of the main loop takes the text up to the next '<', then the tag. Malformed
 * input ends in an exception, and callbacks may already have run by then.
 */
#include "base/streams/xml/xml_parser.h"

#include <array>
#include <optional>

#include "base/core/text/case_folding.h"
#include "base/streams/codecs/encoding.h"
#include "base/streams/xml/xml_entities.h"

namespace {

enum class CharacterClass : uint8_t { Word, Space, Delimiter };

constexpr auto kClasses = [] {
    // Word is the zero value, so a code that is not set below, such as '&' or '?', counts as part
    // of a word.
    std::array<CharacterClass, 256> classes{};
    for (int code = 0; code <= ' '; ++code) classes[code] = CharacterClass::Space;
    for (const char delimiter : {'<', '>', '"', '/', '!', '='}) classes[delimiter] = CharacterClass::Delimiter;
    return classes;
}();

CharacterClass ClassOf(char16_t unit) { return unit < kClasses.size() ? kClasses[unit] : CharacterClass::Word; }

// Documents repeat their names and most of their values: equal ones share a text.
class SharedTexts {
public:
    // Each text has one slot, and another text with the same slot replaces it, so the reference
    // holds only until the next Get. "a" hashes to 1 * 31 + 97 = 128 and goes to slot 128.
    const YString& Get(std::u16string_view text) {
        size_t hash = text.size();
        for (const char16_t unit : text) hash = hash * 31 + unit;
        YString& known = texts_[hash % texts_.size()];
        const bool equal = known.Visit(
            [&](const auto* units) { return std::equal(units, units + known.Length(), text.begin(), text.end()); });
        if (!equal) known = YString(text);
        return known;
    }

    YString Decode(std::u16string_view text) {
        constexpr size_t kLongestShared = 20;
        // The table is searched by the raw text, so a text with references has to go round it.
        return text.size() <= kLongestShared && text.find(u'&') == text.npos ? Get(text) : YMLEntities::Decode(text);
    }

private:
    std::array<YString, 512> texts_;
};

// By name, as items keep them. Of two with one name, the later one comes first.
void Sort(YList<YAttribute>& attributes) {
    // Equal names count as unordered, so only a strictly ascending list skips the rest.
    const auto unordered = [](const YAttribute& a, const YAttribute& b) { return YCompareNoCase(a.name, b.name) >= 0; };
    if (std::ranges::adjacent_find(attributes, unordered) == attributes.end()) return;
    // a=1 a=2 becomes a=2 a=1 here, and the sort has to be stable to keep it so.
    std::ranges::reverse(attributes);
    attributes.Sort(YByName{&YAttribute::name});
}

enum class TagEnd {
    Opening,  // <a>
    Empty,    // <a/>
    Closing,  // <a ?>
};

}  // namespace

// Cuts the input into words, delimiters and texts. The end of a line counts as white space. Everything it returns is
// valid until the next call.
class YMLReader {
public:
    explicit YMLReader(const YString& text) : line_(text) { BeginLine(); }
    explicit YMLReader(YStream& stream) : source_(stream) {
        const std::string_view utf16_mark = "\xFF\xFE";
        // No line is fetched yet. The mark is taken off first, or it would end up in the first
        // text.
        const bool is_utf16 = source_->Waiting().starts_with(utf16_mark);
        if (is_utf16) source_->Take(utf16_mark.size());
        SetEncoding(is_utf16 ? YString("utf-16") : "utf-8");
    }

    bool HasSource() const { return source_.has_value(); }
    // The line in hand is decoded already, so a new codec acts from the next one.
    void SetEncoding(const YString& name) { codec_ = &YEncoding::GetCodec(name); }

    // A delimiter is consumed; 0 when a word follows or the input has ended.
    char16_t ReadDelimiter() {
        if (!SkipSpace() || ClassOf(*next_) != CharacterClass::Delimiter) return 0;
        return *next_++;
    }

    char16_t ReadNonSpace() { return SkipSpace() ? *next_++ : 0; }

    // Empty at the end of the input. A delimiter in a word's place is returned, but not consumed.
    std::u16string_view ReadWord() {
        if (!SkipSpace()) return {};
        // A word never runs on into the next line. Fetching that would overwrite the line that the
        // view points into.
        const char16_t* const word = next_;
        if (ClassOf(*word) == CharacterClass::Delimiter) return {word, 1};
        while (next_ != end_ && ClassOf(*next_) == CharacterClass::Word) ++next_;
        return {word, next_};
    }

    // Up to the next double quote; the lines of a longer value are joined with nothing between them.
    std::u16string_view ReadQuoted() {
        text_.clear();
        while (HasData()) {
            const char16_t* const start = next_;
            const char16_t* const quote = std::find(next_, end_, u'"');
            next_ = quote;
            if (quote != end_) {
                ++next_;
                // As long as nothing was gathered from earlier lines, the value lies whole in this
                // one and needs no copy.
                if (text_.empty()) return {start, quote};
                return text_.append(start, quote);
            }
            text_.append(start, quote);
        }
        if (!text_.empty()) ThrowNoEnding();
        return {};
    }

    // Reads up to the ending and consumes that, runs of white space become one space. False when the input ended first.
    bool ReadText(std::u16string_view ending, std::u16string_view& text) {
        text_.clear();
        // White space is held back until something follows it or the text ends, so a run that goes
        // on over a line break still gives one space: "a " and " b" become "a b".
        bool space = false;
        bool found = false;
        while (!found && HasData()) {
            // The ending is sought in one line at a time, so one that is split by a line break is
            // not found.
            const size_t length = std::u16string_view(next_, end_).find(ending);
            found = length != std::u16string_view::npos;
            const char16_t* const stop = found ? next_ + length : end_;
            while (next_ != stop) {
                const char16_t* const run = next_;
                if (*run <= u' ') {
                    while (next_ != stop && *next_ <= u' ') ++next_;
                    space = true;
                } else {
                    while (next_ != stop && *next_ > u' ') ++next_;
                    if (space) text_ += u' ';
                    space = false;
                    text_.append(run, next_);
                }
            }
            if (found) {
                next_ += ending.size();
            } else {
                // A line from a stream ended here, which counts as white space. A text given as a
                // string is one line, and its end adds nothing.
                space = space || HasSource();
            }
        }
        if (space) text_ += u' ';
        text = text_;
        return found;
    }

    // The same for what must have an ending. Where nothing at all is left, the text is empty.
    std::u16string_view ReadSection(std::u16string_view ending) {
        std::u16string_view text;
        if (HasData() && !ReadText(ending, text)) ThrowNoEnding();
        return text;
    }

private:
    void BeginLine() {
        next_ = line_.Reserve(line_.Length() + 1);
        end_ = next_ + line_.Length();
    }

    bool HasData() {
        // A loop, since an empty line leaves the pointers equal again. Without a source the one
        // line is all there is.
        while (next_ == end_) {
            if (!source_ || !codec_->ReadLine(*source_, line_)) return false;
            BeginLine();
        }
        return true;
    }

    bool SkipSpace() {
        while (HasData()) {
            while (next_ != end_ && *next_ <= u' ') ++next_;
            if (next_ != end_) return true;
        }
        return false;
    }

    [[noreturn]] static void ThrowNoEnding() { YMLParser::ThrowInvalidContents("No ending delimiter found."); }

    std::optional<YEncoding::LineSource> source_;
    const YEncoding::Codec* codec_ = nullptr;
    YString line_;
    const char16_t* next_ = nullptr;
    const char16_t* end_ = nullptr;
    std::u16string text_;  // what had to be put together
};

namespace {

TagEnd ReadAttributes(YMLReader& reader, SharedTexts& texts, YList<YAttribute>& attributes) {
    const auto require = [&](char16_t delimiter, const YString& failure) {
        if (reader.ReadDelimiter() != delimiter) YMLParser::ThrowInvalidContents(failure);
    };
    for (;;) {
        switch (reader.ReadDelimiter()) {
            // Leaves the switch only, as a name should follow. At the end of the input that name
            // is empty and the missing '=' throws, so the loop cannot run on for ever.
            case 0: break;
            case u'>': return TagEnd::Opening;
            case u'/': require(u'>', "Invalid element finishing sequence."); return TagEnd::Empty;
            default: YMLParser::ThrowInvalidContents("Special character found where attribute expected.");
        }
        // A copy, because decoding the value may put another text into the same slot.
        YString name = texts.Get(reader.ReadWord());
        if (name == "?") {
            require(u'>', "Invalid special element sequence.");
            return TagEnd::Closing;
        }
        require(u'=', "Invalid character found where attribute expected.");
        const std::u16string_view value = reader.ReadDelimiter() == u'"' ? reader.ReadQuoted() : reader.ReadWord();
        attributes.Append({std::move(name), texts.Decode(value)});
    }
}

}  // namespace

bool YMLParser::IsName(const YString& text) {
    if (text.IsEmpty() || text[0] == u'?') return false;
    char16_t bits = 0;
    for (int32_t i = 0; i < text.Length(); ++i) {
        if (ClassOf(text[i]) != CharacterClass::Word) return false;
        // The bits of all units together stay below 0x80 only if each unit does. Other names have
        // to come back unchanged from UTF-8.
        bits |= text[i];
    }
    const bool is_ascii = bits < 0x80;
    return is_ascii || YString::FromUTF8(text.UTF8()) == text;
}

void YMLParser::ThrowInvalidContents(const YString& reason) {
    throw YException(YTranslate("Invalid file contents. ") + YTranslate(reason), YErrorCategory::StreamData);
}

bool YMLParser::Parse(const YString& text) {
    YMLReader reader(text);
    return Parse(reader);
}

bool YMLParser::Parse(YStream& stream) {
    YMLReader reader(stream);
    return Parse(reader);
}

bool YMLParser::Parse(YMLReader& reader) {
    SharedTexts texts;
    YList<YAttribute> attributes;
    bool found_markup = false;
    for (;;) {
        std::u16string_view text;
        const bool more = reader.ReadText(u"<", text);
        if (!text.empty() && OnText(texts.Decode(text))) return found_markup;
        if (!more) return found_markup;

        switch (reader.ReadDelimiter()) {
            case 0: {
                // A copy, not a reference: reading the attributes looks up more texts and may
                // reuse the slot.
                const YString name = texts.Get(reader.ReadWord());
                if (name.IsEmpty()) ThrowInvalidContents("No element name found.");
                const TagEnd end = ReadAttributes(reader, texts, attributes);
                Sort(attributes);
                if (name[0] == u'?') {
                    const int32_t encoding = attributes.FindSorted("encoding", &YAttribute::name);
                    // A string is decoded already, so an encoding named in it is passed over.
                    if (encoding >= 0 && reader.HasSource()) reader.SetEncoding(attributes[encoding].value);
                } else {
                    if (end != TagEnd::Closing && OnElement(name, attributes, false)) return true;
                    // An empty tag passes both tests, a plain opening tag just the first, and one
                    // that ends in '?' just the second.
                    if (end != TagEnd::Opening && OnElement(name, attributes, true)) return true;
                }
                attributes.SetCount(0);  // keeps its memory
                break;
            }
            case u'/': {
                const YString& name = texts.Get(reader.ReadWord());
                if (reader.ReadDelimiter() != u'>') ThrowInvalidContents("Invalid closing element syntax.");
                // The list is empty here, since the other branch clears it after each tag.
                if (OnElement(name, attributes, true)) return true;
                break;
            }
            case u'!': ReadDeclaration(reader); break;
        }
        found_markup = true;
    }
}

void YMLParser::ReadDeclaration(YMLReader& reader) {
    // '-' and '[' belong to words, so ReadDelimiter would return 0 for them.
    switch (reader.ReadNonSpace()) {
        case u'-': reader.ReadSection(u"-->"); break;
        case u'[': {
            std::u16string_view keyword;
            reader.ReadText(u"[", keyword);
            const bool is_text = YCompareNoCase(YString(keyword), "CDATA") == 0;
            YString text(reader.ReadSection(u"]]>"));
            text.Trim();
            // Passed on without decoding, so an '&' in a CDATA section stays as it is.
            if (is_text && !text.IsEmpty()) OnText(text);
            break;
        }
        default: reader.ReadSection(u">");
    }
}
