#include <cstring>

#include "base/streams/codecs/hexa_stream.h"
#include "base/streams/codecs/unpack.h"
#include "base/streams/codecs/zlib_stream.h"
#include "base/streams/xml/xml_item.h"

void YXMLItem::SetBinaryValue(YStream& source, bool compress) {
    if (!compress) {
        text_ = source.ReadHex();
        return;
    }
    YMemoryStream digits;
    YHexaStream hexa(&digits);
    YZLibStream deflater(&hexa, true);
    source.Seek(0);
    source.CopyTo(deflater);
    deflater.Finish();
    text_ = YString::Widen(digits.Bytes());
}

void YXMLItem::GetBinaryValue(YStream& target, bool compressed) const {
    const int64_t start = target.GetPosition();
    if (compressed) {
        const std::string text = text_.UTF8();
        YMemoryStream digits(text);
        YHexaStream hexa(&digits);
        YMemoryStream bytes;
        YUnpack(hexa, bytes);
        target.Write(bytes.Bytes().data(), static_cast<int32_t>(bytes.GetSize()));
    } else {
        target.WriteHex(text_);
    }
    target.Seek(start);
}

void YXMLItem::SetBinaryData(const void* data, int32_t size, bool compress) {
    YMemoryStream block({static_cast<const char*>(data), static_cast<size_t>(size)});
    SetBinaryValue(block, compress);
}

int32_t YXMLItem::GetBinaryData(void* data, int32_t size, bool compressed, Missing missing) const {
    int32_t count = 0;
    try {
        const std::string text = text_.UTF8();
        YMemoryStream digits(text);
        YHexaStream hexa(&digits);
        count = compressed ? YZLibStream(&hexa, false).Read(data, size) : hexa.Read(data, size);
    } catch (const YException&) {
        if (missing == Missing::Throw) throw;
        std::memset(data, 0, size);
        return 0;
    }
    if (count < size) {
        if (missing == Missing::Throw) throw YException("Value doesn't have correct format.");
        if (missing == Missing::Zero) std::memset(static_cast<char*>(data) + count, 0, size - count);
    }
    return count;
}

void YXMLItem::SetBinaryDocument(const YXMLItem& document) {
    YMemoryStream stream;
    document.SaveToStream(stream, false);
    if (stream.GetSize() > kLargestUnpacked) throw YException(YTranslate("The document is too large to be stored."));
    SetBinaryValue(stream, true);
}

bool YXMLItem::GetBinaryDocument(YXMLItem& document) const {
    YMemoryStream stream;
    GetBinaryValue(stream, true);
    return document.LoadFromStream(stream);
}
