#include "ui/controls/control_doc.h"

#include "base/streams/xml/xml_item.h"

void YDescribeControl(YXMLItem& doc, const YString& name, const YString& description,
                      std::initializer_list<YString> sentences) {
    doc.SetAttribute("controlname", YTranslate(name));
    doc.SetAttribute("control", YTranslate(description));
    YAddDocSentences(doc, sentences);
}

void YAddDocSentences(YXMLItem& doc, std::initializer_list<YString> sentences) {
    for (const YString& sentence : sentences) {
        if (!sentence.IsEmpty()) doc.AddSubItem("controlitem")->SetText(YTranslate(sentence));
    }
}
