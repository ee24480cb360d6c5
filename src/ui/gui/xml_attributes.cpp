/*
 * Reads attributes as numbers or switches, and returns nullopt for a missing one so that callers
 * can tell it from 0.
 */
#include "ui/gui/xml_attributes.h"

std::optional<int32_t> YIntegerAttribute(const YXMLItem& element, const YString& name) {
    const int32_t index = element.FindAttributeIndex(name);
    if (index < 0) return std::nullopt;
    return static_cast<int32_t>(element.Attributes()[index].value.ToInteger());
}

std::optional<bool> YSwitchAttribute(const YXMLItem& element, const YString& name) {
    const auto number = YIntegerAttribute(element, name);
    if (!number) return std::nullopt;
    // Only the lowest byte counts: 256 is off, 257 is on.
    return static_cast<uint8_t>(*number) != 0;
}
