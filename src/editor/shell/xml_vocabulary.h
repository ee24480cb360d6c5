#pragma once

#include <span>

#include "ui/gui/xml_elements.h"

// Every layout and control that XML can describe.
std::span<const YXmlElement> YXmlVocabulary();
