#pragma once

#include "ui/styles/textured/skin_reader.h"

// The strip at the top of a window or panel, in one of its three sizes.
struct YCaptionSkin {
    YCaptionSkin() = default;
    YCaptionSkin(const YSkinReader& reader, const YXMLItem& element);

    YRect ContentRect(int width) const;  // of text and buttons, in a control that wide

    YElementSet strip;
    YStdFont font = YStdFont::Normal;
    int height = 0;        // what it takes from the control
    int image_height = 0;  // what it covers
    int top_border = 0;    // below it, above the control's content
    int content_left = 0, content_top = 0, content_right = 0, content_bottom = 0;
    int text_offset = 0;  // downwards
    bool black_or_white_text = true;
    bool center_text = true;
    bool background_under_caption = false;  // the background begins below the strip
    bool paint_high_caption = true;         // the strip is the top of a far higher element
};

// A background with its captions: of windows, panels, graphs and lists, edits, and menus.
struct YWindowSkin {
    YWindowSkin() = default;
    YWindowSkin(const YSkinReader& reader, const YXMLItem& section);

    const YCaptionSkin* FindCaption(YCaptionType type) const;    // null for none
    void Paint(const YControl& control, YDrawer& drawer) const;  // without the caption's text
    void PaintSizeGrip(const YControl& window, YDrawer& drawer) const;

    YElementSet image;
    YCaptionSkin small_caption, normal_caption, large_caption;
};
