#include "editor/panels/gradient_editor.h"

#include "editor/panels/settings_presets.h"
#include "ui/dialogs/color/color_button.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/style.h"

namespace {

constexpr int32_t kStripMargin = 4;
constexpr YSize kMinSize{96, 24}, kPreviewSize{200, 24};

// Over dots, by which a translucent colour can be told. The gradient spans `whole`.
void PaintGradient(YDrawer& drawer, const YValueToColor& gradient, const YRect& whole, const YRect& strip,
                   YColorOp op) {
    YBitmap dots({2, 2}, kYTransparent);
    dots.EditPixels()[0] = drawer.GetColor(YStdColor::Shape);
    drawer.PatBlt(strip, dots, YRect::Of({2, 2}), 255, op);
    for (int32_t x = strip.left; x <= strip.right; ++x) {
        const YColor color = gradient.GetColor(static_cast<double>(x - whole.left) / whole.Width());
        drawer.FillVerticalLine(x, strip.top, strip.bottom, color, op);
    }
}

void PaintPreview(YXMLItem& settings, YDrawer& drawer, const YRect& rect) {
    YValueToColor gradient;
    gradient.StoreSettings(YStoreContext::Loading(settings));
    PaintGradient(drawer, gradient, rect, rect, YColorOp::Overlay);
}

}  // namespace

YGradientEditor::YGradientEditor(YControl* parent, const YString& id, YValueToColor& gradient)
    : YControl(parent, id),
      gradient_(gradient),
      presets_(*parent, "YValueToColor5", YPresetOwnerOf(gradient, &YValueToColor::StoreSettings),
               {kPreviewSize, PaintPreview}) {
    presets_.AddPresetMenuButtons();
    presets_.Manager().OnPresetLoaded.AddHandler<&YGradientEditor::OnGradientChanged>(*this);

    YLayout& row = AddLayout<YLayoutTop>();
    for (size_t i = 0; i < gradient.colors.size(); ++i) {
        auto& button = row.Add(Add<YColorSelectButton>(YString::FromUInt(i), &gradient.colors[i]));
        button.layout_ratio.width = 100;
        button.flags.use_parent_help = true;
        button.OnNotify.AddHandler<&YGradientEditor::OnGradientChanged>(*this);
    }
}

void YGradientEditor::OnGradientChanged() {
    Actualise();
    RaiseNotify();
}

YSize YGradientEditor::GetMinimalSize() {
    return {GetStyle().ScaleX(kMinSize.width), GetStyle().ScaleY(kMinSize.height)};
}

void YGradientEditor::Paint(YDrawer& drawer) {
    PaintGradient(drawer, gradient_, GetContentRect(), GetContentRect().Inflated(-kStripMargin), YColorOp::Alphablend);
}
