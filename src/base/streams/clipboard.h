#pragma once

#include "base/streams/memory_stream.h"
#include "base/streams/xml/xml_item.h"

// The desktop's clipboard. The editors copy their settings as documents, each in a format of its own name, which other
// programs pass over:
//
//     const uint32_t format = YClipboard::RegisterFormat("YEqualizerSettings");
//     YClipboard::PutXML(format, bands);
//
// Whatever is put there replaces the last content. Any thread; failures are YException.
class YClipboard {
public:
    static uint32_t RegisterFormat(const YString& name);  // always the same number for the same name

    static void PutData(uint32_t format, const YBuffer& data);  // no bytes: leaves the clipboard as it is
    static void PutStream(uint32_t format, const YMemoryStream& stream) { PutData(format, stream.GetBuffer()); }
    static void PutXML(uint32_t format, const YXMLItem& item);
    static void PutText(const YString& text);

    static YBuffer GetData(uint32_t format);  // throws "No data present in clipboard. ..."
    static void GetStream(uint32_t format, YMemoryStream& stream) { stream.SetBuffer(GetData(format)); }
    static bool GetXML(uint32_t format, YXMLItem& item);  // as YXMLItem::LoadFromStream
    // For a user who pastes: settings of this format, with a name that ends so. Whatever else the clipboard holds, it
    // refuses.
    static void GetSettings(uint32_t format, YXMLItem& settings, const YString& name_end = {});
    static YString GetText();
    [[noreturn]] static void RefusePaste();  // throws a text that says that there is nothing to paste
};
