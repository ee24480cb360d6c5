// What YTexturedStyle paints: the backgrounds of controls, and the parts that controls ask for.

#include "ui/controls/basic/check_box.h"
#include "ui/controls/basic/progress_bar.h"
#include "ui/controls/values/control_value.h"
#include "ui/styles/textured/caption_strip.h"
#include "ui/styles/textured/textured_style.h"

namespace {

// For a row or tab, what lies behind is the control's own background.
void InvertForPart(YControl& control, const YElement& face) {
    // When ApplyInversion returns true, its verdict is replaced by background_inverted.
    // UpdateControlInversion ignores that result, because there the face belongs to the whole
    // control.
    if (face.ApplyInversion(control)) control.flags.inverted = control.flags.background_inverted;
}

// Leaves control.flags.inverted as this one tab needs it, so the tab's content has to be drawn
// before the next tab is painted. Drawing and the inversion test use the same state and so look at
// the same element.
void PaintTab(const YTabSetSkin& skin, YControl& control, YDrawer& drawer, const YRect& rect, bool selected,
              YDrawState state) {
    const YElementSet& face = selected ? skin.selected_item : skin.item;
    face.Draw(drawer, rect, state);
    InvertForPart(control, face.GetElement(state));
}

// A single value is selected from the left end on.
bool PaintTracker(const YTrackerSkin& skin, YControl& control, YDrawer& drawer) {
    // A control of another class, or one without a value, passes no positions, and then the
    // selection covers the whole track.
    const auto* tracker = dynamic_cast<const YControlValue*>(&control);
    if (!tracker || !tracker->GetValue()) return skin.Paint(control, drawer, {}, {});
    const double value = tracker->GetValue()->GetNormalized();
    if (!tracker->GetMaximumValue()) return skin.Paint(control, drawer, {}, value);
    // With a maximum the selection lies between the two values: a value of 0.2 and a maximum of
    // 0.7 leave the first fifth and the last three tenths unselected.
    return skin.Paint(control, drawer, value, tracker->GetMaximumValue()->GetNormalized());
}

}  // namespace

bool YTexturedStyle::IsInverted(const YControl& control, YDrawState state) const {
    const YElementSet* frame = skins_->Of(control.GetControlType()).frame;
    // The != works as an exclusive or: pressing a control whose frame has invert_clicked flips the
    // base style's answer, so an inverted one becomes normal. Types without a frame keep the base
    // answer.
    return YBaseStyle::IsInverted(control, state) != (state.pressed && frame && frame->invert_clicked);
}

// A control with a face behind its text takes the inversion from the element for its current
// state. Without such a face it shows its parent's background and copies the parent's flag, or
// false when it has no parent. Controls with fixed_inversion keep what they have.
void YTexturedStyle::UpdateControlInversion(YControl& control) const {
    if (control.flags.fixed_inversion) return;
    if (const YElementSet* face = skins_->Of(control.GetControlType()).behind_text) {
        face->GetElement(control.GetDrawState()).ApplyInversion(control);
    } else {
        control.flags.inverted = control.Parent() && control.Parent()->flags.inverted;
    }
}

// The result tells the caller whether the content is still to be painted. It is false only when a
// tracker or progress bar skin has pointers, since those lie above the content and the skin has
// then painted it already.
bool YTexturedStyle::PaintBackground(YControl& control, YDrawer& drawer) {
    const YControlType type = control.GetControlType();
    const YControlSkin& skin = skins_->Of(type);
    switch (type) {
        case YControlType::Tracker: return PaintTracker(skins_->tracker, control, drawer);
        case YControlType::ProgressBar: {
            const auto* bar = dynamic_cast<const YProgressBar*>(&control);
            // Starts at position 0 instead of passing no position, so the selection begins where
            // the skin's travel starts and not at the edge of the track.
            return skins_->progress_bar.Paint(control, drawer, 0, bar ? bar->GetRelativePosition() : 0);
        }
        case YControlType::CheckBox: {
            const auto* box = dynamic_cast<const YCheckBox*>(&control);
            const YCheckBoxSkin& marks = box && box->LooksLikeRadioButton() ? skins_->radio_button : skins_->check_box;
            marks.Paint(control, drawer, skins_->check_box.on.Size().width);
            break;
        }
        case YControlType::Rotator:
        // The result is dereferenced untested, so FindKnob has to return a skin for both of these
        // types.
        case YControlType::Knob: skins_->FindKnob(type)->Paint(control, drawer); break;
        case YControlType::HScrollBar:
        case YControlType::VScrollBar: skins_->ScrollBarFor(type).Paint(control, drawer); break;
        default:
            // A window skin takes precedence over a plain frame, because it also draws the caption
            // strip. A type with neither gets no background.
            if (skin.window) {
                PaintWindowBackground(control, drawer, *skin.window);
            } else if (skin.frame) {
                skin.frame->Draw(drawer, YRect::Of(control.GetShownSize()), control.GetDrawState());
            }
    }
    return true;
}

void YTexturedStyle::PaintWindowBackground(YControl& control, YDrawer& drawer, const YWindowSkin& skin) {
    skin.Paint(control, drawer);
    const YCaptionSkin* caption = FindCaptionSkin(control);
    // Both tests are needed: PrepareControl only hides the strip when a control loses its caption,
    // so a strip can exist without a caption skin. The text goes on after the skin, which would
    // otherwise cover it.
    if (YCaptionStrip* strip = YCaptionStrip::Of(control); strip && caption) strip->PaintText(*caption, drawer);

    const bool resizable = control.flags.resizable_horizontally || control.flags.resizable_vertically;
    // One resizable direction is enough for the grip, but panels, edits and other types that share
    // this code never show it.
    if (control.GetControlType() == YControlType::Window && resizable) skin.PaintSizeGrip(control, drawer);
}

void YTexturedStyle::PaintSelection(YControl& control, YDrawer& drawer, const YRect& row, YItemFeatures features,
                                    bool current) {
    const YRowSkin& skin = control.GetControlType() == YControlType::Menu ? skins_->menu_row : skins_->list_row;
    YDrawState state = drawer.GetState();
    // Combined with the drawer's state, not assigned, so an enabled row in a disabled control is
    // still painted disabled.
    state.enabled &= features.enabled;
    if (features.selected) skin.selected_item.Draw(drawer, row, state);
    if (current) skin.selector.Draw(drawer, row, state);

    // Each row starts again from the background's flag, as the row painted before may have changed
    // it. A row that is neither selected nor current therefore gets plain background inversion.
    control.flags.inverted = control.flags.background_inverted;
    if (features.selected || current) InvertForPart(control, skin.selected_item.GetElement(control.GetDrawState()));
}

void YTexturedStyle::PaintCheckMark(YControl&, YDrawer& drawer, YItemFeatures features, const YRect& box) {
    // Any state other than unchecked or grayed keeps the mark for checked.
    const YAlphaMask* mark = &skins_->mark_on;
    if (features.check_state == YItemFeatures::kUnchecked) mark = &skins_->mark_off;
    if (features.check_state == YItemFeatures::kGrayed) mark = &skins_->mark_grayed;
    // The masks carry only the shape of the mark. Its colour is the style's Shape colour, and its
    // opacity is mark_alpha adjusted for the drawer's state.
    const uint8_t opacity = Tables().state_alphas.Apply(skins_->mark_alpha, drawer.GetState());
    YDrawBitmapFitted(drawer, box, *mark, mark->Bounds(), ImageCenter,
                      drawer.GetColor(YStdColor::Shape).Faded(opacity));
}

// Shared by the lines and the expander so that they match. With tree_lines_inverted the colour is
// black or white, chosen against the Shape colour.
YColor YTexturedStyle::TreeLineColor(const YControl& control) const {
    const YColor shape = GetColor(YStdColor::Shape, &control, control.GetDrawState());
    return skins_->tree_lines_inverted ? YBlackOrWhiteAgainst(shape) : shape;
}

void YTexturedStyle::PaintTreeExpander(YControl& control, YDrawer& drawer, const YRect& box, YPoint cross,
                                       bool expanded) {
    constexpr uint8_t kDiscAlpha = 36;
    const YColor line = TreeLineColor(control);
    drawer.FillCircle(box.Center(), box.Width() / 2, line.Faded(kDiscAlpha), YColorOp::Alphablend);
    // How far each bar reaches from the middle of the cross, leaving the inset free inside the
    // disc: a box 17 wide with a scaled inset of 3 gives 17 / 2 - 3 = 5.
    const int reach = box.Width() / 2 - drawer.ScaleX(skins_->tree_cross_inset);
    const YRect middle = YRect::Around(cross, drawer.ScaleX(1) / 2);
    drawer.FillRectangle(middle.Inflated(reach, 0), line, YColorOp::Alphablend);
    // The horizontal bar is there in both cases. The vertical one makes it a plus while the node
    // is collapsed, and leaving it out gives the minus.
    if (!expanded) drawer.FillRectangle(middle.Inflated(0, reach), line, YColorOp::Alphablend);
}

void YTexturedStyle::PaintTreeLines(YControl& control, YDrawer& drawer, YPoint from, YPoint to) {
    drawer.Line(from, to, {TreeLineColor(control).Faded(skins_->tree_line_alpha)});
}

void YTexturedStyle::PaintTabItem(YControl& control, YDrawer& drawer, const YRect& tab, bool selected) {
    PaintTab(skins_->tab_set, control, drawer, tab, selected, drawer.GetState());
}

void YTexturedStyle::PaintMenuBarItem(YControl& control, YDrawer& drawer, const YRect& item, bool selected,
                                      bool enabled) {
    YDrawState state = drawer.GetState();
    // An item can only be disabled further here; it cannot be enabled against the drawer's state.
    state.enabled &= enabled;
    PaintTab(skins_->menu_bar, control, drawer, item, selected, state);
}

void YTexturedStyle::PaintSplitter(YControl&, YDrawer& drawer, const YRect& bar, bool vertical, bool pressed) {
    YDrawState state = drawer.GetState();
    // Replaces the drawer's own pressed state, so the bar follows the caller's argument alone.
    state.pressed = pressed;
    const YElementSet& image = vertical ? skins_->v_splitter : skins_->h_splitter;
    image.Draw(drawer, bar, state);
}
