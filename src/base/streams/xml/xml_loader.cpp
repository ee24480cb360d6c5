#include "base/core/boundary.h"
#include "base/core/text/case_folding.h"
#include "base/streams/codecs/unpack.h"
#include "base/streams/files/file_stream.h"
#include "base/streams/xml/xml_parser.h"

// Builds a tree. The parts of a text that is split by subitems or comments are joined by single spaces.
class YXMLParser final : public YMLParser {
public:
    explicit YXMLParser(YXMLItem& root) : root_(root) {}

    bool OnElement(const YString& name, YList<YAttribute>& attributes, bool closing) override {
        if (closing) {
            if (!current_ || YCompareNoCase(current_->name_, name) != 0)
                ThrowInvalidContents("Invalid closing element name.");
            current_ = current_->parent_;
            --depth_;
            return !current_;  // the root is complete: whatever follows is not read
        }
        if (++depth_ > kDeepest) ThrowInvalidContents("Elements are nested too deeply.");
        if (++count_ > kMost) ThrowInvalidContents("There are too many elements.");
        if (current_) {
            current_ = current_->AddSubItem(name);
        } else {
            current_ = &root_;
            root_.name_ = name;
        }
        current_->attributes_.Reserve(attributes.Count());
        for (YAttribute& attribute : attributes) current_->attributes_.Append(std::move(attribute));
        return false;
    }

    bool OnText(const YString& text) override {
        YString trimmed = text;
        trimmed.Trim();
        if (trimmed.IsEmpty()) return false;
        if (!current_) throw YException(YTranslate("Text outside of any element."));
        if (current_->text_.IsEmpty())
            current_->text_ = std::move(trimmed);
        else
            current_->text_ += " " + trimmed;
        return false;
    }

    bool HasRoot() const { return !root_.name_.IsEmpty(); }
    bool IsComplete() const { return HasRoot() && !current_; }

private:
    // Copying, writing and destroying a tree recurse: without a limit a small file could exhaust the stack of a host's
    // thread. Our own documents stay far below.
    static constexpr int32_t kDeepest = 1000;
    // Zlib packs a million empty elements into a few kilobytes, and in memory they take 200 MB.
    static constexpr int32_t kMost = 1'000'000;

    YXMLItem& root_;
    YXMLItem* current_ = nullptr;
    int32_t depth_ = 0;
    int32_t count_ = 0;
};

bool YXMLItem::LoadFromStream(YStream& stream) {
    YXMLItem document;
    YXMLParser parser(document);
    if (!parser.Parse(stream)) return false;
    if (!parser.HasRoot()) throw YException(YTranslate("The XML does not contain any elements."));
    Take(document);
    return true;
}

bool YXMLItem::Salvage(YStream& stream) {
    YXMLItem document;
    YXMLParser parser(document);
    YGuardBoundary([&] { parser.Parse(stream); });
    const bool complete = parser.IsComplete();
    if (parser.HasRoot()) Take(document);
    return complete;
}

bool YLoadWholeDocument(YStream& stream, YXMLItem& document) {
    const int64_t start = stream.GetPosition();
    YMemoryStream unpacked;
    const bool packed = YGuardBoundary(false, [&] { return YUnpack(stream, unpacked), true; });
    stream.Seek(start);
    unpacked.Seek(0);
    return document.Salvage(packed ? unpacked : stream);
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
        if (document.GetSize() > kLargestUnpacked) throw;
        try {
            document.Seek(0);
            if (LoadFromStream(document)) return true;  // damaged, but what came before the damage counts
        } catch (const YException&) {
        }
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
