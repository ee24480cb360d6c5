/*
 * Writes an item tree as an XML document, indented or compact, plain or compressed. The size is
 * measured before anything is written. The writer then walks the tree and gathers UTF-16 units in
 * a block, which goes to the codec when the next piece does not fit; Finish has to send the last
 * one. Names are checked on the way, so a bad one throws when part of the document may already
 * have gone out.
 */
#include <algorithm>

#include "base/core/text/format.h"
#include "base/streams/codecs/encoding.h"
#include "base/streams/codecs/unpack.h"
#include "base/streams/codecs/zlib_stream.h"
#include "base/streams/files/safe_file.h"
#include "base/streams/xml/xml_entities.h"
#include "base/streams/xml/xml_parser.h"

namespace {

class XMLWriter {
public:
    XMLWriter(YStream& stream, const YString& encoding)
        : codec_(YEncoding::GetCodec(encoding)), output_(stream, kBlock), block_(kBlock) {
        codec_.WriteHeader(stream);
        Add("<?xml version=\"1.0\" encoding=\"");
        Add(encoding);
        Add("\"?>\n");
    }

    // For people: a line for each tag, a tab for each level, texts in lines of about 60 characters.
    void WriteIndented(const YXMLItem& item, int32_t depth) {
        Indent(depth);
        if (!BeginItem(item)) {
            Add("/>\n");
            return;
        }
        Add(">\n");
        if (!item.GetText().IsEmpty()) WriteWrapped(item.GetText(), depth + 1);
        // From level 32 on the tabs stay the same, while the tree is still followed down.
        for (const auto& subitem : item.SubItems()) WriteIndented(*subitem, std::min(depth + 1, kDeepestIndent));
        Indent(depth);
        EndItem(item);
        Add("\n");
    }

    // For hosts: a line for each subitem of the root.
    void WriteCompact(const YXMLItem& item, int32_t depth) {
        if (BeginItem(item)) {
            Add(">");
            AddEscaped(item.GetText());
            for (const auto& subitem : item.SubItems()) WriteCompact(*subitem, depth + 1);
            EndItem(item);
        } else {
            Add("/>");
        }
        // The root and its direct subitems end a line: a root r with the empty items a and b gives
        // three lines, and its start tag shares the first with a.
        if (depth <= 1) Add("\n");
    }

    // Nothing else sends the last block, so without this call the end of the document is missing.
    void Finish() {
        Encode();
        output_.Flush();
    }

private:
    static constexpr size_t kBlock = 4096;
    static constexpr int32_t kDeepestIndent = 32;
    static constexpr int32_t kLineLength = 60;

    // Where the next units go. What is written at one go is also encoded at one go, so that no character is cut.
    char16_t* Room(size_t count) {
        // With 4000 of 4096 units used, 200 more do not fit into the 96 left, so the block goes
        // out first and writing starts at its front again. A block that has to grow is empty by
        // then.
        if (count > block_.size() - used_) Encode();
        if (count > block_.size()) block_.resize(count);
        return &block_[used_];
    }

    // The end has to lie in the room given last. Callers may ask for the worst case, as only what
    // was written is counted here.
    void Use(const char16_t* end) { used_ = end - block_.data(); }

    static char16_t* Put(const YString& text, char16_t* out) {
        return text.Visit([&](const auto* units) { return std::copy_n(units, text.Length(), out); });
    }

    // Multiplied as size_t, so that a long text cannot overflow an int32_t.
    static size_t EscapedRoom(const YString& text) { return size_t{YMLEntities::kLongestReference} * text.Length(); }

    void Add(const YString& text) { Use(Put(text, Room(text.Length()))); }

    void AddEscaped(const YString& text) { Use(YMLEntities::PutEscaped(text, Room(EscapedRoom(text)))); }

    void Indent(int32_t depth) { Use(std::fill_n(Room(depth), depth, u'\t')); }

    // The start tag without its end. False when there is nothing to stand between a start and an end tag.
    bool BeginItem(const YXMLItem& item) {
        if (item.GetName().IsEmpty()) throw YException(YTranslate("XML entity cannot have empty name."));
        RequireName(item.GetName());
        Add("<");
        Add(item.GetName());
        for (const auto& [name, value] : item.Attributes()) {
            RequireName(name);
            // Four more for the space, the equals sign and the two quotes.
            char16_t* out = Room(name.Length() + EscapedRoom(value) + 4);
            *out++ = u' ';
            out = Put(name, out);
            *out++ = u'=';
            *out++ = u'"';
            out = YMLEntities::PutEscaped(value, out);
            *out++ = u'"';
            Use(out);
        }
        return !item.SubItems().IsEmpty() || !item.GetText().IsEmpty();
    }

    void RequireName(const YString& name) const {
        // The parser does not decode references in names, so each character has to exist in the
        // encoding itself. For UTF-8, IsName makes this check.
        const bool has_all_characters = is_utf8_ || codec_.Decode(codec_.Encode(name)) == name;
        if (!YMLParser::IsName(name) || !has_all_characters) {
            throw YException(YFormat(YTranslate("\"{0}\" can't be the name of an XML entity."), name));
        }
    }

    void EndItem(const YXMLItem& item) {
        Add("</");
        Add(item.GetName());
        Add(">");
    }

    // Breaks at the first space that follows a full line; a longer word stays whole.
    void WriteWrapped(const YString& text, int32_t depth) {
        std::u16string escaped(EscapedRoom(text), u'\0');
        std::u16string_view rest(escaped.data(), YMLEntities::PutEscaped(text, escaped.data()));
        for (;;) {
            // A line ends at the first space from position 60 on; without one, npos is cut down to
            // all that is left.
            const size_t length = std::min(rest.find(u' ', kLineLength), rest.size());
            Indent(depth);
            Use(std::copy_n(rest.data(), length, Room(length)));
            Add("\n");
            if (length == rest.size()) return;
            // The space at the break goes too. The line end stands for it, as the parser reads
            // both as white space.
            rest.remove_prefix(length + 1);
        }
    }

    void Encode() {
        codec_.WriteText(output_, YString(std::u16string_view(block_.data(), used_)));
        used_ = 0;
    }

    const YEncoding::Codec& codec_;
    // Built from codec_, so it has to be declared after it.
    const bool is_utf8_ = codec_.GetName() == "utf8";
    YEncoding::LineWriter output_;
    std::vector<char16_t> block_;  // not yet encoded
    size_t used_ = 0;
};

[[noreturn]] void ThrowTooLarge() { throw YException(YTranslate("The document is too large to be stored.")); }

}  // namespace

void YXMLItem::SaveToStream(YStream& stream, bool compact, const YString& encoding) const {
    if (!Measure().FitsInto(kYLargestDocument)) ThrowTooLarge();
    XMLWriter writer(stream, encoding);
    if (compact) {
        writer.WriteCompact(*this, 0);
    } else {
        writer.WriteIndented(*this, 0);
    }
    writer.Finish();
}

void YXMLItem::SaveToStreamCompressed(YStream& stream, const YString& encoding) const {
    YZLibStream compressed(&stream, true);
    SaveToStream(compressed, true, encoding);
    // The size is known only after writing, so the stream may hold part of the data when this
    // throws.
    if (compressed.GetPosition() > kLargestUnpacked) ThrowTooLarge();
    compressed.Finish();
}

void YXMLItem::SaveToFile(const YString& path, bool compact, const YString& encoding) const {
    YSaveFile(path, [&](YStream& file) { SaveToStream(file, compact, encoding); });
}

void YXMLItem::SaveToFileCompressed(const YString& path, const YString& encoding) const {
    YSaveFile(path, [&](YStream& file) { SaveToStreamCompressed(file, encoding); });
}
