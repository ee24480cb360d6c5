#pragma once

#include <optional>

#include "ui/controls/basic/static.h"

// A banner: its content on a vertical gradient, with a line along any of its edges. A left press posts OnNotify; an
// owner that listens clears flags.passive, which shows the link cursor.
class YPanelGradient : public YStatic {
public:
    // A colour of the style, brighter or darker.
    struct Shade {
        YStdColor color = YStdColor::Shape;
        float brightness = 1;
    };

    explicit YPanelGradient(YControl* parent, const YString& id = {}, YContent content = {});

    Shade top{.brightness = 0.8f}, bottom{.brightness = 0.2f};
    YColor own_top = kYTransparent, own_bottom = kYTransparent;  // in place of these, unless their alpha is 0
    std::optional<Shade> left_line, top_line, right_line, bottom_line;

    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;

protected:
    virtual void OnClicked() { PostNotify(); }
};

// These two look the same in every style.
class YPanelGradientBlack : public YPanelGradient {
public:
    explicit YPanelGradientBlack(YControl* parent, const YString& id = {}, YContent content = {});
};

class YPanelGradientRed : public YPanelGradientBlack {
public:
    explicit YPanelGradientRed(YControl* parent, const YString& id = {}, YContent content = {});
};
