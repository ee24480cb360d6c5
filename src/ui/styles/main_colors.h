#pragma once

#include <array>

#include "base/core/color.h"

class YXMLItem;

// The colours that a user chooses and a style is tinted with. Descriptions, configurations and colour schemes all keep
// them in the attributes "MainColor0" to "MainColor3" and "InvertColors".
struct YMainColors {
    enum Role { kBackground, kTitleAndBorder, kTextAndShapes, kHighlights, kCount };

    static YString AttributeName(int role);
    void Load(const YXMLItem& element);  // a colour that it lacks stays; a missing switch is off
    void Store(YXMLItem& element) const;

    YColor InEffect(int role) const;  // after the inversion

    std::array<YColor, kCount> colors{kYWhite, kYWhite, kYWhite, kYWhite};
    bool invert = false;  // dark becomes light and light dark, in these colours and in the style's images

    bool operator==(const YMainColors&) const = default;
};
