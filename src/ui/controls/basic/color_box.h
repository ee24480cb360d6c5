#pragma once

#include "ui/controls/basic/control_content.h"

// A swatch, with its content on top if it has one.
class YColorBox : public YControlContent {
public:
    explicit YColorBox(YControl* parent, const YString& id = {}, YContent content = {});

    YStdColor color = YStdColor::Shape;
    YColor own_color = kYTransparent;  // in its place, unless the alpha is 0
    uint8_t opacity = 255;
    int corner_radius = 0;
    int inset = 0;  // stays free on each side

    YSize GetMinimalSize() override;
    void Paint(YDrawer& drawer) override;
};
