/*
 * Carries the four colours and their switch between memory and XML attributes, keeping them as
 * chosen and inverting one only when InEffect is asked for it.
 */
#include "ui/styles/main_colors.h"

#include "ui/styles/description.h"

YString YMainColors::AttributeName(int role) { return "MainColor" + YString::FromInt(role); }

void YMainColors::Load(const YXMLItem& element) {
    for (int role = 0; role < kCount; ++role) {
        const YString name = AttributeName(role);
        if (YHasAttribute(element, name)) colors[role] = YColor::FromText(element.GetAttribute(name));
    }
    invert = YReadByte(element, "InvertColors");
}

void YMainColors::Store(YXMLItem& element) const {
    for (int role = 0; role < kCount; ++role) element.SetAttribute(AttributeName(role), colors[role].ToText());
    element.SetAttributeInt("InvertColors", invert);
}

YColor YMainColors::InEffect(int role) const {
    YColor color = colors[role];
    // Changes a copy, so that Store still writes the colour as chosen.
    if (invert) color.InvertBrightness();
    return color;
}
