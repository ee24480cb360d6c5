#pragma once

#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "ui/graphics/bitmap.h"
#include "ui/graphics/contrast.h"
#include "ui/graphics/frame_painter.h"
#include "ui/gui/names.h"

class YControl;

// How an image covers a rectangle: as a nine-patch whose corners keep their size.
struct YImageLayout {
    YSize minimal_size;  // in a smaller rectangle the image is passed over
    YSize corner;
    YBitmapFill top_bottom_fill = YBitmapFill::Stretch;
    YBitmapFill left_right_fill = YBitmapFill::Stretch;
    YBitmapFill center_fill = YBitmapFill::Stretch;
};

// Of the sizes that a skin offers most are never drawn, so an image is unpacked when it is first asked for.
class YElementImage {
public:
    YElementImage(YImageLayout layout, std::function<YBitmap()> load) : layout(layout), load_(std::move(load)) {}

    void Load() const;              // throws when it is damaged
    const YBitmap& Bitmap() const;  // in its final colours; empty when it is damaged

    YImageLayout layout;

private:
    mutable std::function<YBitmap()> load_;
    mutable YBitmap bitmap_;
};

// One part of a control in one state: the first of its images that fits, and over that a rectangle shape.
struct YElement {
    // With `frame`, from 0 to 1, an image is a strip of square frames, one below the other.
    void Draw(YDrawer& drawer, const YRect& rect, uint8_t opacity, std::optional<double> frame = {}) const;
    void DrawCentered(YDrawer& drawer, const YRect& rect, uint8_t opacity) const;  // the image whole, never enlarged

    // Tells the control whether this element is a light ground. True when it leaves that to what lies behind it.
    bool ApplyInversion(YControl& control) const;

    YSize size;
    std::vector<YElementImage> images;
    uint8_t alpha = 255;  // of the images
    YColorOp op = YColorOp::Alphablend;
    YInversion inversion = YInversion::Automatic;  // by how light `color` is, even an invisible one

    // The shape.
    YColor color = kYTransparent;
    YColor rectangle_color = kYTransparent;  // its outline
    YSize rectangle_border;
    YPoint rectangle_offset;
    int line_width = 1;
    int corner_size = 0;
    YCornerType corner_type = YCornerType::Round;
    int gradient = 16;  // how much the brightness changes
    YGradientType gradient_type = YGradientType::VerticalDouble;

private:
    const YElementImage* FindImage(YSize room) const;
    void DrawShape(YDrawer& drawer, const YRect& rect, uint8_t opacity) const;
};

// One part of a control in all its states.
struct YElementSet {
    enum State { kNormal, kFocused, kHot, kFocusedHot, kClicked, kClickedHot, kDisabled, kStateCount };

    const YElement& Normal() const { return *elements[kNormal]; }
    const YElement& GetElement(YDrawState state) const;  // of the nearest state that has one
    uint8_t GetAlpha(YDrawState state) const;
    void Draw(YDrawer& drawer, const YRect& rect, YDrawState state, std::optional<double> frame = {}) const {
        GetElement(state).Draw(drawer, rect, GetAlpha(state), frame);
    }

    YSize Size() const { return Normal().size; }
    YSize ImageSize() const { return Normal().images.empty() ? YSize{} : Normal().images.front().Bitmap().Size(); }

    std::array<std::optional<YElement>, kStateCount> elements{YElement{}};  // the normal one is always there
    std::array<uint8_t, kStateCount> alphas{};

    // For a control that has this set as its background.
    YSize border;
    YPoint content_offset;
    YSize layout_border;
    bool invert_clicked = false;
};
