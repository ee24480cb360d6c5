#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "base/streams/memory_stream.h"
#include "base/streams/xml/xml_item.h"

inline YString Text(std::string_view utf8) { return YString::FromUTF8(utf8); }

inline std::string Saved(const YXMLItem& item, bool compact = true) {
    YMemoryStream stream;
    item.SaveToStream(stream, compact);
    return std::string(stream.Bytes());
}

// The same on one line, without the declaration.
inline std::string Brief(const YXMLItem& item) {
    std::string text = Saved(item);
    std::erase(text, '\n');
    return text.substr(text.find("?>") + 2);
}

inline bool Load(YXMLItem& item, std::string_view bytes) {
    YMemoryStream stream(bytes);
    return item.LoadFromStream(stream);
}

inline std::unique_ptr<YXMLItem> Loaded(std::string_view bytes) {
    auto item = std::make_unique<YXMLItem>();
    Load(*item, bytes);
    return item;
}

inline std::string Repeated(int count, std::string_view piece) {
    std::string text;
    while (count-- > 0) text += piece;
    return text;
}
