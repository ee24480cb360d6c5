#include "editor/analyzer/peak_label.h"

#include "base/core/text/value_texts.h"
#include "ui/graphics/contrast.h"
#include "ui/graphics/drawer.h"
#include "ui/graphics/text/font.h"
#include "ui/gui/names.h"

void YPaintPeakLabel(YDrawer& drawer, const YRect& plot, YPoint peak, double frequency, uint8_t opacity,
                     std::vector<YRect>& taken) {
    constexpr int kDistance = 14, kCornerRadius = 4, kDotRadius = 2;
    constexpr YSize kPadding{5, 2};
    constexpr uint8_t kMinTextOpacity = 190;
    if (!plot.Contains(peak)) return;

    const YString text = YFormatFrequency(frequency) + "\n" + YFormatNoteName(frequency);
    YFont& font = drawer.GetFont(YStdFont::Small);
    const YSize size = font.MeasureText(text) + kPadding + kPadding;
    const bool on_the_right = peak.x + kDistance + size.width <= plot.right;
    const YPoint corner{on_the_right ? peak.x + kDistance : peak.x - kDistance - size.width + 1,
                        peak.y - kDistance - size.height / 2};
    const YRect box = YRect::At(corner, size).MovedInto(plot.Deflated(1));
    const YRect with_line = box.United(YRect::Around(peak, kDotRadius));
    if (std::ranges::any_of(taken, [&](const YRect& other) { return with_line.Intersects(other); })) return;
    taken.push_back(with_line);

    const YColor color = drawer.GetColor(YStdColor::Text).WithAlpha(opacity);
    const YPoint start{on_the_right ? box.left : box.right, box.Center().y};
    const YPoint bend{(start.x + peak.x) / 2, start.y};
    drawer.FillCircle(peak, kDotRadius, color, YColorOp::Alphablend);
    drawer.Line(start, bend, {color});
    drawer.LineF(YPointF::From(bend), YPointF::From(peak), {color});
    drawer.FillRoundRectangle(box, kCornerRadius, YBlackOrWhiteAgainst(color).WithAlpha(140), YColorOp::Alphablend);
    drawer.AlignedTextOut(font, box.Deflated(kPadding.width, kPadding.height), text, TextLeft | TextTop,
                          color.WithAlpha(std::max(opacity, kMinTextOpacity)));
}
