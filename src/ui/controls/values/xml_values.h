#pragma once

#include <memory>

class YValue;
class YXMLItem;

// The value that an element describes: <value type="volume" value="0.7"/>. Null for a type that isn't known; throws
// without one.
std::unique_ptr<YValue> YCreateValueFromXml(YXMLItem& element);
