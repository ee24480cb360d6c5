#include "ui/controls/rows/row_item.h"

#include "ui/gui/xml_attributes.h"

YContent YRowItem::LeftAligned(YString text) {
    YContent line = text.IsEmpty() ? YContent() : YContent(std::move(text));
    line.Edit().text_flags = TextVCenter | TextSingleLine;
    line.Edit().alignment = YAlignment::Left;
    return line;
}

void YRowItem::LoadContentAndFeatures(const YXMLItem& element) {
    content.LoadFromXml(element);
    features.check_state = YIntegerAttribute(element, "check").value_or(features.check_state) & 3;
    YReadAttribute(element, "hascheckbox", features.has_check_box);
    YReadAttribute(element, "enabled", features.enabled);
}
