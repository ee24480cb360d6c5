/*
 * Writes an item and its subitems as an XML document, indented for reading or compact. Tags and
 * escaped texts collect in a UTF-16 buffer, which is encoded and passed to the block writer when a
 * new item finds it full, and once more at the end. Files go through YSaveFile, so an exception
 * halfway, such as the one for an empty name, leaves the old file alone. The compressed forms are
 * always compact.
 */
#include <algorithm>

#include "streams/encoding.h"
#include "streams/safe_file.h"
#include "streams/xml_entities.h"
#include "streams/xml_item.h"
#include "streams/zlib_stream.h"

namespace {

class XMLWriter {
public:
    XMLWriter(YStream& stream, const YString& encoding)
        : codec_(YEncoding::GetCodec(encoding)), output_(stream, kBlock) {
        // Must precede the text: the codec's header goes straight to the stream, past the buffers.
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
        // From level 32 on the indent stops growing, but the nesting goes on.
        for (const auto& subitem : item.SubItems()) WriteIndented(*subitem, std::min(depth + 1, kDeepestIndent));
        Indent(depth);
        EndItem(item);
        Add("\n");
    }

    // For hosts: a line for each subitem of the root.
    void WriteCompact(const YXMLItem& item, int32_t depth) {
        if (BeginItem(item)) {
            Add(">");
            YMLEntities::AppendEscaped(text_, item.GetText());
            for (const auto& subitem : item.SubItems()) WriteCompact(*subitem, depth + 1);
            EndItem(item);
        } else {
            Add("/>");
        }
        // The root's start tag gets no line break, so its first subitem follows on the same line.
        if (depth <= 1) Add("\n");
    }

    // Has to be the last call, since the destructor doesn't hand over what is left in text_.
    void Finish() {
        HandOver();
        output_.Flush();
    }

private:
    static constexpr int32_t kBlock = 16384;
    static constexpr int32_t kDeepestIndent = 32;
    static constexpr size_t kLineLength = 60;

    void Add(const YString& text) {
        text.Visit([&](const auto* units) { text_.append(units, units + text.Length()); });
    }

    void Indent(int32_t depth) { text_.append(depth, u'\t'); }

    // The start tag without its end. False when there is nothing to stand between a start and an end tag.
    bool BeginItem(const YXMLItem& item) {
        if (item.GetName().IsEmpty()) throw YException(YTranslate("XML entity cannot have empty name."));
        // Checked only here, between whole pieces of text, so the buffer may outgrow kBlock by a
        // long text but is not cut inside a character.
        if (text_.size() >= kBlock) HandOver();
        Add("<");
        Add(item.GetName());
        for (const YAttribute& attribute : item.Attributes()) {
            Add(" ");
            Add(attribute.name);
            Add("=\"");
            YMLEntities::AppendEscaped(text_, attribute.value);
            Add("\"");
        }
        return !item.SubItems().IsEmpty() || !item.GetText().IsEmpty();
    }

    void EndItem(const YXMLItem& item) {
        Add("</");
        Add(item.GetName());
        Add(">");
    }

    // Breaks at the first space that follows a full line; a longer word stays whole.
    void WriteWrapped(const YString& text, int32_t depth) {
        // Escaping comes first, so references count towards the line length and line feeds of the
        // text itself can't be mistaken for these breaks. With a space after every 9 letters the
        // first line ends at index 69, the first space from 60 on. Each break takes the place of
        // one space.
        std::u16string escaped;
        YMLEntities::AppendEscaped(escaped, text);
        std::u16string_view rest = escaped;
        for (;;) {
            const size_t length = rest.find(u' ', kLineLength);
            Indent(depth);
            text_ += rest.substr(0, length);
            text_ += u'\n';
            if (length == rest.npos) return;
            rest.remove_prefix(length + 1);
        }
    }

    void HandOver() {
        codec_.WriteText(output_, YString(text_));
        text_.clear();
    }

    const YEncoding::Codec& codec_;
    YEncoding::LineWriter output_;
    std::u16string text_;  // not yet encoded; always whole characters
};

}  // namespace

void YXMLItem::SaveToStream(YStream& stream, bool compact, const YString& encoding) const {
    XMLWriter writer(stream, encoding);
    if (compact)
        writer.WriteCompact(*this, 0);
    else
        writer.WriteIndented(*this, 0);
    writer.Finish();
}

void YXMLItem::SaveToStreamCompressed(YStream& stream, const YString& encoding) const {
    YZLibStream compressed(&stream, true);
    SaveToStream(compressed, true, encoding);
    // Ends the compressed data, so it must wait until the document is written in full.
    compressed.Finish();
}

void YXMLItem::SaveToFile(const YString& path, bool compact, const YString& encoding) const {
    YSaveFile(path, [&](YStream& file) { SaveToStream(file, compact, encoding); });
}

void YXMLItem::SaveToFileCompressed(const YString& path, const YString& encoding) const {
    YSaveFile(path, [&](YStream& file) { SaveToStreamCompressed(file, encoding); });
}
