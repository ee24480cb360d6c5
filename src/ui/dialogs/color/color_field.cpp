/*
 * Shows two of hue, saturation and value as a square and the third as an upright slider beside it,
 * and lets the mouse change them. The mode picks a row of kAxes, and painting and dragging both go
 * through it, so they agree on which component lies where. The levels live in the owner's YHSV,
 * which is held by reference and must outlive the control. DragTo writes there first and then
 * posts the notification; the next paint reads the levels from there.
 */
#include "ui/dialogs/color/color_field.h"

#include "ui/graphics/contrast.h"
#include "ui/graphics/drawer.h"

namespace {

// A pixel for each level, whatever the style's zoom.
constexpr int kLevels = 256, kTop = kLevels - 1;
constexpr int kGap = 16, kSliderLeft = kLevels + kGap, kSliderWidth = 24;
constexpr int kMarkLength = 8, kMarkerRadius = 4;

struct Axes {
    uint8_t YHSV::*slider, YHSV::*x, YHSV::*y;
};
// By mode.
constexpr Axes kAxes[] = {
    {&YHSV::hue, &YHSV::saturation, &YHSV::value},
    {&YHSV::saturation, &YHSV::hue, &YHSV::value},
    {&YHSV::value, &YHSV::hue, &YHSV::saturation},
};
const Axes& AxesOf(YColorEditorField::Mode mode) { return kAxes[static_cast<int>(mode)]; }

// A drag beyond the edge stays at it: -5 gives 0 and 300 gives 255.
uint8_t ToLevel(int number) { return static_cast<uint8_t>(std::clamp(number, 0, kTop)); }

}  // namespace

YColor YColorFromHSV(YHSV hsv) {
    YColor color;
    color.SetHSV(hsv);
    return color;
}

YColorEditorField::YColorEditorField(YControl* parent, const YString& id, YHSV* hsv)
    : YControl(parent, id), hsv_(*hsv), area_({kLevels, kLevels}), slider_({kSliderWidth, kLevels}) {
    SetControlType(YControlType::NoBackground);
    flags.tab_stop = false;
}

void YColorEditorField::SetMode(Mode mode) {
    mode_ = mode;
    // No level is -1, so the next paint renders the square again.
    area_level_ = -1;
    Invalidate();
}

YSize YColorEditorField::GetMinimalSize() { return {kSliderLeft + kSliderWidth + kGap, kLevels}; }

// --- painting ---

void YColorEditorField::RenderArea() {
    const Axes& axes = AxesOf(mode_);
    // The square depends only on the mode and the slider's level. While the user drags within it,
    // its 65,536 conversions are skipped.
    if (std::exchange(area_level_, hsv_.*axes.slider) == hsv_.*axes.slider) return;
    YHSV point = hsv_;
    for (int row = 0; row < kLevels; ++row) {
        point.*axes.y = ToLevel(kTop - row);
        YColor* pixels = area_.EditRow(row);
        for (int x = 0; x < kLevels; ++x) {
            point.*axes.x = ToLevel(x);
            pixels[x] = YColorFromHSV(point);
        }
    }
}

void YColorEditorField::RenderSlider() {
    // In hue mode the slider shows the pure hues, even if the colour itself is grey or black.
    // Otherwise it depends on the other two levels as well, so it is rendered at each paint.
    YHSV point = mode_ == Mode::Hue ? YHSV{0, kTop, kTop} : hsv_;
    for (int row = 0; row < kLevels; ++row) {
        point.*AxesOf(mode_).slider = ToLevel(kTop - row);
        std::fill_n(slider_.EditRow(row), kSliderWidth, YColorFromHSV(point));
    }
}

void YColorEditorField::Paint(YDrawer& drawer) {
    RenderArea();
    RenderSlider();
    const Axes& axes = AxesOf(mode_);
    const YPoint origin = GetRectangle().TopLeft();

    drawer.BitBlt(YRect::At(origin, {kLevels, kLevels}), area_, {}, 255, YColorOp::Copy);
    const YPoint marker{hsv_.*axes.x, kTop - hsv_.*axes.y};
    // The marker's contrast is taken from the rendered pixel, so RenderArea must have run. In hue
    // mode, saturation and value of 255 put it at (255, 0), the top right.
    drawer.Circle(origin + marker, kMarkerRadius, YBlackOrWhiteAgainst(area_.Pixel(marker)), YColorOp::Alphablend);

    const YRect slider = YRect::At(origin + YPoint{kSliderLeft, 0}, {kSliderWidth, kLevels});
    drawer.BitBlt(slider, slider_, {}, 255, YColorOp::Copy);
    const int y = slider.bottom - hsv_.*axes.slider;
    const YColor mark = drawer.GetColor(YStdColor::Shape);
    drawer.HorizontalLine(slider.left - kMarkLength, y, slider.left - 1, mark, YColorOp::Alphablend);
    drawer.HorizontalLine(slider.right + 1, y, slider.right + 1 + kMarkLength, mark, YColorOp::Alphablend);
}

// --- input ---

// A drag stays with the part on which it began, so that the square's right edge can be reached without care.
bool YColorEditorField::OnMessage(const YSystemEvent& event) {
    const bool pressed = event.kind == YSystemEvent::LeftButtonDown;
    if (!pressed && !(event.kind == YSystemEvent::MouseMove && mouse.left_pressed)) return YControl::OnMessage(event);
    const YPoint point = ToControl(event.position) - GetRectangle().TopLeft();
    // The slider's part begins at x = 264, where its left mark starts. Only a press decides this;
    // moves keep to it.
    if (pressed) drags_slider_ = point.x >= kSliderLeft - kMarkLength;
    DragTo(point);
    return true;
}

void YColorEditorField::DragTo(YPoint point) {
    const Axes& axes = AxesOf(mode_);
    hsv_.*(drags_slider_ ? axes.slider : axes.y) = ToLevel(kTop - point.y);
    if (!drags_slider_) hsv_.*axes.x = ToLevel(point.x);
    Invalidate();
    PostNotify();
}
