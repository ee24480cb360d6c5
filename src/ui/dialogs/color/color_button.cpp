/*
 * Draws a button as a swatch of a colour and, in the derived class, lets the user change it
 * through the colour editor. Painting reads the colour through color_ each time, so a bound
 * variable is shown as it stands then, but a change made to it outside SetColor causes no repaint
 * here. SelectColor uses one callback both to follow the open editor and to store the final
 * result.
 */
#include "ui/dialogs/color/color_button.h"

#include "base/streams/xml/xml_item.h"
#include "ui/dialogs/color/color_editor.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/style.h"

namespace {

constexpr YSize kMinimalSize{32, 16};
constexpr int kSwatchMargin = 2;
constexpr uint8_t kOutlineAlpha = 56;

}  // namespace

YColorButton::YColorButton(YControl* parent, const YString& id, YColor color) : YButton(parent, id) {
    color_.Set(color);
}

YColorButton::YColorButton(YControl* parent, const YString& id, YColor* variable) : YColorButton(parent, id) {
    color_.Bind(variable);
}

void YColorButton::SetColor(YColor color) {
    if (color_.Set(color)) Invalidate();
}

void YColorButton::SetColorVariable(YColor* variable) {
    color_.Bind(variable);
    Invalidate();
}

YSize YColorButton::GetMinimalSize() {
    return {GetStyle().ScaleX(kMinimalSize.width), GetStyle().ScaleY(kMinimalSize.height)};
}

// The swatch is as opaque as the style's shapes, whatever the colour's own alpha.
void YColorButton::Paint(YDrawer& drawer) {
    const YRect swatch = GetContentPaintRect().Deflated(kSwatchMargin);
    const YColor outline = drawer.GetColor(YStdColor::Shape);
    drawer.Rectangle(swatch, outline.Faded(kOutlineAlpha), YColorOp::Alphablend);
    drawer.FillRectangle(swatch.Deflated(1), GetColor().WithAlpha(outline.a), YColorOp::Alphablend);
}

void YColorButton::LoadFromXml(YXMLItem& element) {
    YButton::LoadFromXml(element);
    // GetCachedAttribute takes no name: it relies on the HasAttribute just before it.
    if (element.HasAttribute("color")) SetColor(YColor::FromText(element.GetCachedAttribute()));
}

bool YColorButton::SaveState(YXMLItem& state) {
    // Goes past YButton to YControl. LoadState does the same, and the two must stay a pair.
    const bool written = YControl::SaveState(state);
    if (!KeepsColorInState()) return written;
    state.SetAttribute("color", GetColor().ToText());
    return true;
}

void YColorButton::LoadState(YXMLItem& state) {
    YControl::LoadState(state);
    if (KeepsColorInState() && state.HasAttribute("color")) SetColor(YColor::FromText(state.GetCachedAttribute()));
}

// --- the button that opens the editor ---

YColorSelectButton::YColorSelectButton(YControl* parent, const YString& id, YColor color)
    : YColorButton(parent, id, color) {
    usage = YTranslate("<name>Color button</name> shows a color. Click it to choose another, which is shown at once; "
                       "Cancel brings the old one back.");
    OnButtonClick.AddHandler<&YColorSelectButton::SelectColor>(*this);
}

YColorSelectButton::YColorSelectButton(YControl* parent, const YString& id, YColor* variable)
    : YColorSelectButton(parent, id) {
    SetColorVariable(variable);
}

void YColorSelectButton::SelectColor() {
    // The button may be deleted while the modal window runs, so the callback holds it weakly and
    // does nothing once it is gone.
    const auto take = [button = YWeak(this)](YColor color) {
        if (!button) return;
        button->SetColor(color);
        button->PostNotify();
    };
    // Copied first, since the callback overwrites the button's colour while the window is open. If
    // the user starts from red, tries blue and cancels, the result is empty and red goes back in.
    const YColor before = GetColor();
    take(YSelectColor(*this, GetID() + "Editor", before, take).value_or(before));
}
