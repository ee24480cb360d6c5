#include "ui/controls/rows/list_box_item.h"

#include "ui/gui/xml_attributes.h"

int YListBoxItem::GetHeight(YDrawer& drawer, int width) const {
    return width > 0 ? GetContent().GetHeightForWidth(drawer, width) : GetContent().GetHeight(drawer);
}

void YListBoxItem::LoadFromXml(const YXMLItem& element) {
    LoadContentAndFeatures(element);
    YReadAttribute(element, "selected", features.selected);
}
