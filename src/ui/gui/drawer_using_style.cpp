/*
 * Takes the control's draw state once, when the binding is made. Without a control the state is
 * the default, kYFontOfControl means the normal font, and text has no shadow.
 */
#include "ui/gui/drawer_using_style.h"

#include "ui/gui/control/control.h"

YStyleBinding::YStyleBinding(const YControl* control, YStyle& style)
    : control(control), style(style), state(control ? control->GetDrawState() : YDrawState{}) {}

YStyleBinding::YStyleBinding(const YControl& control) : YStyleBinding(&control, control.GetStyle()) {}

YStdFont YStyleBinding::Resolve(YStdFont id) const {
    if (id != kYFontOfControl) return id;
    return control ? control->font : YStdFont::Normal;
}

uint8_t YStyleBinding::TextShadowAlpha() const {
    return control && control->flags.text_shadow ? style.GetTextShadowAlpha(*control) : 0;
}
