/*
 * Builds a tree from the parser's reports and offers it through loaders that differ in what they
 * put up with. The innermost open element is kept in current_: opening goes down, closing goes up,
 * and totals are checked against the limit on the way. Loading fills a separate document, and Take
 * moves it into the item only when there is a root to keep. Loaders for packed data note the
 * stream's position first, to read it again as plain text when unpacking fails.
 */
#include <algorithm>

#include "base/core/boundary.h"
#include "base/core/text/case_folding.h"
#include "base/streams/codecs/unpack.h"
#include "base/streams/files/file_stream.h"
#include "base/streams/xml/xml_parser.h"

// Builds a tree. The parts of a text that is split by subitems or comments are joined by single spaces.
class YXMLParser final : public YMLParser {
public:
    YXMLParser(YXMLItem& root, const YXMLSize& limit) : root_(root), limit_(limit) {}

    bool OnElement(const YString& name, YList<YAttribute>& attributes, bool closing) override {
        if (closing) {
            if (!current_ || YCompareNoCase(current_->name_, name) != 0) {
                ThrowInvalidContents("Invalid closing element name.");
            }
            // The root has no parent, so closing it leaves null, which is how the end is
            // recognized.
            current_ = current_->parent_;
            --size_.levels;
            return !current_;  // the root is complete: whatever follows is not read
        }
        CheckName(name);
        if (++size_.levels > limit_.levels) ThrowInvalidContents("Elements are nested too deeply.");
        if (++size_.elements > limit_.elements) ThrowInvalidContents("There are too many elements.");
        size_.attributes += attributes.Count();
        if (size_.attributes > limit_.attributes) ThrowInvalidContents("There are too many attributes.");
        if (current_) {
            current_ = current_->AddSubItem(name);
        } else {
            current_ = &root_;
            root_.name_ = name;
        }
        current_->attributes_.Reserve(attributes.Count());
        for (YAttribute& attribute : attributes) {
            CheckName(attribute.name);
            CountCharacters(attribute.value);
            // Of two with one name only the first is ever found, and writing both would swap them.
            const int32_t count = current_->attributes_.Count();
            // Comparing with the last one is enough only when attributes arrive sorted by name,
            // and Append relies on that order too.
            const bool is_repeated =
                count > 0 && YCompareNoCase(current_->attributes_[count - 1].name, attribute.name) == 0;
            if (!is_repeated) current_->attributes_.Append(std::move(attribute));
        }
        return false;
    }

    bool OnText(const YString& text) override {
        YString trimmed = text;
        trimmed.Trim();
        // Comes before the test for an open element, so line breaks before the root are no error.
        if (trimmed.IsEmpty()) return false;
        if (!current_) throw YException(YTranslate("Text outside of any element."));
        CountCharacters(trimmed);
        if (current_->text_.IsEmpty()) {
            current_->text_ = std::move(trimmed);
        } else {
            current_->text_ += " " + trimmed;
        }
        return false;
    }

    // Works for a root item that starts without a name, as the callers' do; the first element sets
    // it.
    bool HasRoot() const { return !root_.name_.IsEmpty(); }
    // The current element is null before the root as well as after it, so both tests are needed.
    bool IsComplete() const { return HasRoot() && !current_; }

private:
    void CheckName(const YString& name) {
        if (!IsName(name)) ThrowInvalidContents("An element or attribute has an invalid name.");
        CountCharacters(name);
    }

    void CountCharacters(const YString& text) {
        size_.characters += text.Length();
        if (size_.characters > limit_.characters) ThrowInvalidContents("There is too much text.");
    }

    YXMLItem& root_;
    YXMLItem* current_ = nullptr;
    const YXMLSize limit_;
    YXMLSize size_;  // so far; the levels are those that are open
};

bool YXMLItem::LoadFromStream(YStream& stream) {
    // A false return or an exception drops only this, not the item's content.
    YXMLItem document;
    YXMLParser parser(document, kYLargestDocument);
    if (!parser.Parse(stream)) return false;
    if (!parser.HasRoot()) throw YException(YTranslate("The XML does not contain any elements."));
    Take(document);
    return true;
}

bool YXMLItem::Salvage(YStream& stream, const YXMLSize& limit) {
    YXMLItem document;
    YXMLParser parser(document, limit);
    // An exception ends the reading but keeps the tree built so far; elements left open then make
    // the result false.
    YGuardBoundary([&] { parser.Parse(stream); });
    const bool complete = parser.IsComplete();
    if (parser.HasRoot()) Take(document);
    return complete;
}

bool YLoadWholeDocument(YStream& stream, YXMLItem& document, const YXMLSize& limit) {
    // A limit of 1000 characters allows 12000 bytes, unless kLargestUnpacked is less.
    const int64_t max_bytes = std::min<int64_t>(limit.MaxBytes(), kLargestUnpacked);
    const int64_t start = stream.GetPosition();
    YMemoryStream unpacked;
    // Half-unpacked data is not used: after a failure the stream itself is read as a plain
    // document.
    const bool packed = YGuardBoundary(false, [&] {
        YUnpack(stream, unpacked, max_bytes);
        return true;
    });
    // Done after success too, so a packed stream is left at its start.
    stream.Seek(start);
    unpacked.Seek(0);
    return document.Salvage(packed ? unpacked : stream, limit);
}

bool YXMLItem::LoadFromFile(const YString& path) {
    YStdFileStream file(path);
    return LoadFromStream(file);
}

bool YXMLItem::LoadFromStreamCompressed(YStream& stream) {
    const int64_t start = stream.GetPosition();
    YMemoryStream document;
    try {
        YUnpack(stream, document);
    } catch (const YException&) {
        // So much output means packed data that is too large, not damaged or plain, so the error
        // is passed on.
        if (document.GetSize() > kLargestUnpacked) throw;
        try {
            document.Seek(0);
            if (LoadFromStream(document)) return true;  // damaged, but what came before the damage counts
        } catch (const YException&) {
        }
        // Reached when the unpacked part had no mark-up or failed to load; the item is still
        // unchanged, and an exception from here on concerns the plain reading.
        stream.Seek(start);
        return LoadFromStream(stream);
    }
    document.Seek(0);
    return LoadFromStream(document);
}

bool YXMLItem::LoadFromFileCompressed(const YString& path) {
    YStdFileStream file(path);
    return LoadFromStreamCompressed(file);
}
