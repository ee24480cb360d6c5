#pragma once

#include "ui/styles/textured/skin_reader.h"

// A dial: an image, or a film strip with a frame for each value; a pointer that circles over it; and beside it a value
// button, on which the control writes its text. Without that the text lies over the dial.
class YKnobSkin {
public:
    YKnobSkin() = default;
    YKnobSkin(const YSkinReader& reader, const YXMLItem& section);

    const YElementSet& Image() const { return image_; }
    const YElementSet& BehindText() const { return value_button_ ? *value_button_ : image_; }
    YSize ValueButtonSize() const { return value_button_ ? value_button_->ImageSize() : YSize{}; }

    YRect GetContentRect(YSize control) const;
    YSize GetOuterSize(YSize inner) const;
    void Paint(const YControl& control, YDrawer& drawer) const;

private:
    YSize FrameSize() const;
    YRect DialSquare(YSize control) const;
    void PaintPointer(YDrawer& drawer, YDrawState state, YPoint center, YSize dial, double value) const;

    YZoom zoom_;
    YElementSet image_;
    std::optional<YElementSet> pointer_, value_button_;
    bool film_strip_ = false;
    double base_angle_ = 0;     // radians that the pointer stays away from straight down
    double pointer_ratio_ = 0;  // of the dial's radius
    YPoint value_button_offset_;
};
