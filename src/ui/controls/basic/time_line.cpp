/*
 * Gives each step an equal share of the width and draws its caption, its dot and the line through
 * the dots. Measuring and painting both take their captions from GetCaptionOf, and both return
 * early without steps, which also keeps Paint from dividing by zero.
 */
#include "ui/controls/basic/time_line.h"

#include "ui/gui/drawer_using_style.h"

namespace {

constexpr int kLineRoom = 16;  // below the captions; the line runs through its middle
constexpr int kDotRadius = 2, kCurrentDotRadius = 4;
constexpr uint8_t kFaded = 150;

}  // namespace

YContent YTimeLine::GetCaptionOf(int step, bool as_current) const {
    YContent caption = steps[step];
    YContentData& data = caption.Edit();
    data.alignment = YAlignment::Center;
    data.alpha = data.image_alpha = as_current ? 255 : kFaded;
    // A caption that brings its own font keeps it.
    if (as_current && current_step_font && data.font == kYFontOfControl) data.font = *current_step_font;
    return caption;
}

YSize YTimeLine::GetMinimalSize() {
    const int count = static_cast<int>(steps.size());
    if (count == 0) return {};
    YMeasuringDrawer drawer(*this);
    YSize largest;
    // Measured as if each step were the current one, so the size still suffices when another step
    // gets that font.
    for (int i = 0; i < count; ++i) largest = largest.Max(GetCaptionOf(i, true).ComputeSize(drawer));
    return {count * largest.width, largest.height + kLineRoom};
}

void YTimeLine::Paint(YDrawer& drawer) {
    const int count = static_cast<int>(steps.size());
    if (count == 0) return;
    const YRect rect = GetRectangle();
    const YColor color = drawer.GetColor(YStdColor::Shape);
    const int width = rect.Width() / count, y = rect.bottom - kLineRoom / 2;
    drawer.Line({rect.left + width / 2, y}, {rect.right - width / 2, y}, {color});
    for (int i = 0; i < count; ++i) {
        const bool current = i == current_step;
        // Multiplying before dividing spreads the remainder: 200 pixels for 3 steps begin at 0, 66
        // and 133.
        const int x = rect.left + i * (rect.right - rect.left) / count;
        drawer.FillCircle({x + width / 2, y}, current ? kCurrentDotRadius : kDotRadius, color, YColorOp::Alphablend);
        GetCaptionOf(i, current).Paint(drawer, {x, rect.top, x + width, rect.bottom - kLineRoom});
    }
}
