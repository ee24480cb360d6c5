/*
 * Computes sizes and paints controls from a few constants, so that tests can predict places and
 * colours by hand. Frame and Top are the base of the size methods, which therefore agree on how
 * much of a control its frame and caption take. Painting uses filled and outlined boxes whose
 * colours tell type and state apart. The constructor fills the metrics, the icon and the cursors
 * that the getters in the header then hand out.
 */
#include "support/screen/plain_style.h"

#include "base/streams/resources.h"
#include "ui/gui/control/control.h"

namespace {

constexpr YColorOp kBlend = YColorOp::Alphablend;

// Metrics that are not listed here stay 0.
constexpr std::pair<YStdMetric, int> kMetrics[] = {
    {YStdMetric::XSpaceInContent, 4},
    {YStdMetric::YSpaceInContent, 2},
    {YStdMetric::DefLayoutSpace, 4},
    {YStdMetric::DefGridLayoutSpace, 4},
    {YStdMetric::LabelSpace, 4},
    {YStdMetric::DefaultListBoxItemHeight, 20},
    {YStdMetric::ListBoxItemCheckBoxSize, 16},
    {YStdMetric::DefaultTreeItemHeight, 20},
    {YStdMetric::TreeItemCheckBoxSize, 16},
    {YStdMetric::TabSetLeftSize, 5},
    {YStdMetric::TabSetRightSize, 5},
    {YStdMetric::MenuBarLeftSize, 5},
    {YStdMetric::MenuBarRightSize, 5},
    {YStdMetric::MaxStdIconSizeX, PlainStyle::kIcon},
    {YStdMetric::MaxStdIconSizeY, PlainStyle::kIcon},
    {YStdMetric::MaxStdBitmapSizeX, PlainStyle::kBitmap},
    {YStdMetric::MaxStdBitmapSizeY, PlainStyle::kBitmap},
    {YStdMetric::HSplitterSize, 4},
    {YStdMetric::VSplitterSize, 4},
};

bool HasCaption(const YControl& control) { return control.GetCaptionType() != YCaptionType::None; }

void PaintBox(YDrawer& drawer, const YRect& box, bool filled, YColor color) {
    if (filled) drawer.FillRectangle(box, color, kBlend);
    drawer.Rectangle(box, PlainStyle::kFrameColor, kBlend);
}

}  // namespace

YFont::Glyph BlockFont::RenderGlyph(char16_t code) {
    const auto block = std::make_shared<YAlphaMask>(YSize{kWidth - 1, kHeight - 4});
    std::ranges::fill(block->EditCoverage(), 255);
    // The mask is 5 by 8, which makes 40 pixels. The letter A, code 65, clears pixel 65 % 40 = 25,
    // and B clears 26; characters whose codes are 40 apart look the same.
    block->EditCoverage()[code % block->EditCoverage().size()] = 0;  // so that other texts give other pictures
    return {.advance = {kWidth, 0}, .offset = {0, 2}, .mask = code > u' ' ? block : nullptr};
}

PlainStyle::PlainStyle() {
    for (const auto& [id, value] : kMetrics) Metric(id) = value;
    std::ranges::fill(icon_.EditCoverage(), 255);
    // The index lets a test tell which standard cursor was handed out.
    for (size_t i = 0; i < cursors_.size(); ++i) cursors_[i].index = static_cast<int>(i);
}

// The package is dropped: the parameter owns it and destroys it on return.
void PlainStyle::SetResources(std::unique_ptr<YResources>) {}

YCursor& PlainStyle::GetCursor(YStdCursor id, const YControl*, YDrawState) { return cursors_[static_cast<size_t>(id)]; }

YColor PlainStyle::FaceColor(YControlType type, YDrawState state) {
    // Each flag has its own bit, so the 16 states give 16 different moods. An enabled control that
    // is focused and hot has 2 + 4 = 6 and so a green of 230 - 24 = 206; the lowest green is 230 -
    // 60 = 170. The type goes into the red part, so the two do not mix.
    const int mood = !state.enabled + 2 * state.focused + 4 * state.hot + 8 * state.pressed;
    return YColor::FromRGB(static_cast<uint8_t>(240 - 3 * static_cast<int>(type)), static_cast<uint8_t>(230 - 4 * mood),
                           220);
}

YColor PlainStyle::GetColor(YStdColor id, const YControl* control, YDrawState state) const {
    constexpr YColor kColors[] = {kText, YColor::Grey(32), YColor::FromRGB(255, 0, 0), YColor::FromRGB(0, 255, 0),
                                  YColor::FromRGB(0, 0, 255)};
    // A colour set on the control wins unless it is fully transparent, which stands for unset.
    const YColor own = control ? control->GetOwnColor(id) : kYTransparent;
    // The table is indexed by the number of the YStdColor, so its order must follow that enum.
    const YColor color = own.a != 0 ? own : kColors[static_cast<size_t>(id)];
    // Without a control the state is ignored, and the colour is not faded.
    return control && !state.enabled ? color.Faded(127) : color;
}

// --- sizes ---

int PlainStyle::Frame(const YControl& control) {
    const YControlType type = control.GetControlType();
    const bool bare = type == YControlType::Empty || type == YControlType::NoBackground || type == YControlType::Static;
    return bare || control.flags.frameless ? 0 : kFrame;
}

// A caption replaces the upper frame and is not added to it.
int PlainStyle::Top(const YControl& control) { return HasCaption(control) ? kCaption : Frame(control); }

YSize PlainStyle::GetOuterSize(const YControl& control, YSize inner, bool) const {
    // An inner size of 100 by 50 in a framed control becomes 104 by 54, or 104 by 72 with a
    // caption: 20 above and 2 below.
    return inner + YSize{2 * Frame(control), Top(control) + Frame(control)};
}

YClientRects PlainStyle::ComputeClientRects(const YControl& control) const {
    YRect client = YRect::Of(control.GetShownSize()).Deflated(Frame(control));
    // Must follow the deflation, since it sets the top to 20 outright. The other way round the
    // frame would be taken off below the caption again, and the result would no longer match
    // GetOuterSize.
    ApplyCaptionToRect(control, client);
    return {client, client};
}

void PlainStyle::ApplyCaptionToRect(const YControl& control, YRect& rect) const {
    if (HasCaption(control)) rect.top = kCaption;
}

YSize PlainStyle::GetCaptionSize(const YControl& control) const {
    return {0, HasCaption(control) ? kCaption : 2 * Frame(control)};
}

YSize PlainStyle::GetDefaultSize(const YControl& control) const {
    switch (control.GetControlType()) {
        case YControlType::Button:
        case YControlType::CaptionButton:
        case YControlType::CheckBox:
        case YControlType::Edit:
        case YControlType::Switcher: return {20, 20};
        case YControlType::Tracker:
        case YControlType::ProgressBar: return {100, 20};
        case YControlType::Rotator:
        case YControlType::Knob: return {40, 40};
        case YControlType::HScrollBar: return {40, 10};
        case YControlType::VScrollBar: return {10, 40};
        default: return {};
    }
}

YSize PlainStyle::GetDefaultInnerSize(const YControl& control) const {
    // A framed button of 20 by 20 leaves 16 by 16. Types without a default size would come out at
    // -4, so the result is held at 0 or more.
    return (GetDefaultSize(control) - YSize{2 * Frame(control), 2 * Frame(control)}).Max({});
}

void PlainStyle::CollapseShrink(YControl& control) const {
    control.StoreSize({control.GetSize().width, 0});
    // The minimal height has to go as well, or it would contradict the stored height of 0. The
    // width stays as it is.
    control.minimal_size.height = 0;
}

double PlainStyle::GetTrackerValueAt(const YControl& tracker, int x) const {
    const YRect& track = tracker.GetRectangle();
    // The first pixel of the track gives 0 and the last one 1: on a track 101 wide, 50 pixels from
    // the left make 50 / 100 = 0.5. The maximum avoids a division by zero on a track one pixel
    // wide. Places outside the track are not clamped and give values below 0 or above 1.
    return static_cast<double>(x - track.left) / std::max(track.Width() - 1, 1);
}

// --- painting ---

bool PlainStyle::PaintBackground(YControl& control, YDrawer& drawer) {
    const YControlType type = control.GetControlType();
    const YRect all = YRect::Of(control.GetShownSize());
    // Windows get a box even if they have no frame; other controls without a frame leave their
    // background unpainted.
    if (Frame(control) > 0 || control.IsWindow()) PaintBox(drawer, all, true, FaceColor(type, control.GetDrawState()));
    // Painted after the box, so that it covers the face and the upper frame.
    if (HasCaption(control)) drawer.FillRectangle({0, 0, all.right, kCaption - 1}, kFrameColor, kBlend);
    return true;
}

void PlainStyle::PaintSelection(YControl&, YDrawer& drawer, const YRect& row, YItemFeatures features, bool current) {
    if (features.selected) drawer.FillRectangle(row, kSelection, kBlend);
    // The outline comes last, so the current row stays recognisable when it is selected too.
    if (current) drawer.Rectangle(row, kFrameColor, kBlend);
}

void PlainStyle::PaintCheckMark(YControl&, YDrawer& drawer, YItemFeatures features, const YRect& box) {
    // Unchecked is an empty box, grayed is filled in the frame's colour and checked in the text's
    // colour, so a test can tell the three apart by the middle pixel.
    PaintBox(drawer, box, features.check_state != YItemFeatures::kUnchecked,
             features.check_state == YItemFeatures::kGrayed ? kFrameColor : kText);
}

void PlainStyle::PaintTreeExpander(YControl&, YDrawer& drawer, const YRect& box, YPoint, bool expanded) {
    // A collapsed item has a filled box, an expanded one an empty box.
    PaintBox(drawer, box, !expanded, kText);
}

void PlainStyle::PaintTreeLines(YControl&, YDrawer& drawer, YPoint from, YPoint to) {
    drawer.Line(from, to, {kFrameColor});
}

void PlainStyle::PaintTabItem(YControl&, YDrawer& drawer, const YRect& tab, bool selected) {
    PaintBox(drawer, tab, selected, kSelection);
}

void PlainStyle::PaintMenuBarItem(YControl&, YDrawer& drawer, const YRect& item, bool selected, bool) {
    PaintBox(drawer, item, selected, kSelection);
}

void PlainStyle::PaintSplitter(YControl&, YDrawer& drawer, const YRect& bar, bool, bool pressed) {
    drawer.FillRectangle(bar, pressed ? kSelection : kFrameColor, kBlend);
}
