#pragma once

class YControl;
class YLayout;

// A word of the vocabulary in which XML describes windows, and what it makes in a parent: a control or a layout.
struct YXmlElement {
    const char* name;
    YControl& (*make_control)(YControl& parent) = nullptr;
    YLayout& (*make_layout)(YControl& owner) = nullptr;
};
