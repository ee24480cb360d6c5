#pragma once

#include <optional>

#include "base/streams/xml/xml_item.h"

// Attributes of the elements that describe controls and their states. A number is what its leading digits say. A switch
// is on unless the lowest byte of that number is 0.

std::optional<int32_t> YIntegerAttribute(const YXMLItem& element, const YString& name);
std::optional<bool> YSwitchAttribute(const YXMLItem& element, const YString& name);

// These leave the variable alone where the attribute is missing.
inline void YReadAttribute(const YXMLItem& element, const YString& name, int32_t& variable) {
    variable = YIntegerAttribute(element, name).value_or(variable);
}
inline void YReadAttribute(const YXMLItem& element, const YString& name, bool& variable) {
    variable = YSwitchAttribute(element, name).value_or(variable);
}
inline void YReadAttribute(const YXMLItem& element, const YString& name, double& variable) {
    if (element.FindAttributeIndex(name) >= 0) variable = element.GetAttribute(name).ToDouble();
}
