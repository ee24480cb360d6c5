#include "ui/dialogs/styles/color_presets.h"

#include "base/streams/xml/xml_item.h"
#include "ui/graphics/drawer.h"
#include "ui/styles/main_colors.h"

namespace {

constexpr int kSquare = 24, kGap = 6;

void PaintSquares(YXMLItem& settings, YDrawer& drawer, const YRect& room) {
    const YRect rect = room.Deflated(drawer.ScaleX(kGap), 0);  // schemes may stand side by side
    YMainColors scheme;
    scheme.colors.fill(kYBlack);
    scheme.Load(settings);
    const auto edge = [&](int role) { return rect.left + role * rect.Width() / YMainColors::kCount; };
    for (int role = 0; role < YMainColors::kCount; ++role) {
        drawer.FillRectangle({edge(role), rect.top, edge(role + 1) - 1, rect.bottom}, scheme.colors[role],
                             YColorOp::Copy);
    }
}

}  // namespace

YPresetOwner YMakePresetOwner(YMainColors& colors) {
    return {.store =
                [&colors](YXMLItem& settings) {
                    colors.Store(settings);
                    return true;
                },
            .load =
                [&colors](YXMLItem& settings) {
                    colors.Load(settings);
                    return true;
                }};
}

YPresetPreview YMainColorsPreview() { return {{YMainColors::kCount * kSquare, kSquare}, PaintSquares}; }
