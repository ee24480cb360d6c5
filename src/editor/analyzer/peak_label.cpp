#include "editor/analyzer/peak_label.h"

#include "core/text/value_texts.h"
#include "graphics/contrast.h"
#include "graphics/drawer.h"
#include "graphics/text/font.h"
#include "graphs/graph_editor.h"

void YPaintPeakLabel(YDrawer& drawer, const YRect& plot, YPoint peak, double frequency, uint8_t opacity,
                     std::vector<YRect>& taken) {
    constexpr int kDistance = 20;
    if (!plot.Contains(peak)) return;

    const YString text = YFormatFrequency(frequency) + "\n" + YFormatNoteName(frequency);
    YFont& font = drawer.GetFont(kYFontOfControl);
    const YSize size = font.MeasureText(text) + YSize{4, 4};
    const bool on_the_right = peak.x + kDistance + size.width <= plot.right;
    const YPoint corner{on_the_right ? peak.x + kDistance : peak.x - kDistance - size.width + 1,
                        peak.y - kDistance - size.height / 2};
    const YRect box = YRect::At(corner, size).MovedInto(plot.Deflated(1));
    if (std::ranges::any_of(taken, [&](const YRect& other) { return box.Intersects(other); })) return;
    taken.push_back(box);

    const YColor color = drawer.GetColor(YStdColor::Text).WithAlpha(opacity);
    const YPoint start{on_the_right ? box.left : box.right, box.Center().y};
    const YPoint bend{(start.x + peak.x) / 2, start.y};
    drawer.FillCircle(peak, 2, color, YColorOp::Alphablend);
    drawer.Line(start, bend, {color});
    drawer.LineF(YPointF::From(bend), YPointF::From(peak), {color});
    YGraphEditor::DrawLabelBox(drawer, text, color, YBlackOrWhiteAgainst(color).WithAlpha(opacity), font, box);
}
