#include "ui/controls/basic/piano.h"

#include "ui/controls/control_doc.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/layout/stack_layouts.h"
#include "ui/gui/style.h"

namespace {

// A key's right edges, in an octave that is kOctaveWidth wide. Below the black keys, each of them goes on as the line
// between two white ones.
struct YPianoKeyShape {
    int32_t upper, lower;
    bool black;
};

// clang-format off
constexpr YPianoKeyShape kShapes[] = {
    {  9,  13, false}, { 19,  15, true},  // C
    { 28,  29, false}, { 38,  31, true},  // D
    { 46,  46, false},                    // E
    { 55,  61, false}, { 65,  63, true},  // F
    { 73,  77, false}, { 83,  79, true},  // G
    { 91,  92, false}, {101,  94, true},  // A
    {109, 109, false},                    // B
};
// clang-format on

constexpr int32_t kOctaveWidth = 110, kLabelHeight = 14, kHeight = 56;
constexpr int32_t kOctaves = 10, kKeys = 12 * kOctaves, kFirstOctaveNumber = -2;
constexpr int32_t kWheelPixels = 20;
constexpr YColor kLight = YColor::Grey(240), kDark = YColor::Grey(20);

uint8_t Limited(int value) { return static_cast<uint8_t>(std::clamp(value, 0, 255)); }

YColor Brightened(YColor color, int amount) {
    color.SetBrightness(Limited(color.Brightness() + amount));
    return color;
}

}  // namespace

YPiano::YPiano(YControl* parent, const YString& id)
    : YControl(parent, id), scroll_bar_(Add<YScrollBar>("ScrollBar", YDirection::Horizontal)) {
    SetControlType(YControlType::NoBackground);
    scroll_bar_.flags.tab_stop = false;
    scroll_bar_.flags.use_parent_help = true;
    scroll_bar_.layout_ratio = {100, 0};
    scroll_bar_.increase = 16;
    scroll_bar_.OnNotify.AddHandler<&YPiano::Invalidate>(*this);
    AddLayout<YLayoutBottom>().Add(scroll_bar_);
}

void YPiano::SetSelectionVariable(int32_t key) {
    if (!selection_.Set(key)) return;
    ScrollToKey(key);
    Invalidate();
}

void YPiano::SetSelectionVariable(YVariablePointer<int32_t> variable) {
    selection_.Bind(variable);
    ScrollToKey(GetSelection());
    Invalidate();
}

// --- geometry ---

int32_t YPiano::OctaveWidth() const { return GetStyle().ScaleX(kOctaveWidth); }
int32_t YPiano::OctaveLeft(int32_t octave) const {
    return GetContentRect().left - GetScrollPosition() + octave * OctaveWidth();
}
int32_t YPiano::KeysBottom() const { return GetContentRect().bottom - GetStyle().ScaleY(kLabelHeight) + 1; }
int32_t YPiano::BlackKeysBottom() const { return (GetContentRect().top + 2 * KeysBottom()) / 3; }

YPiano::KeyRects YPiano::RectsOf(int32_t key) const {
    const int32_t note = key % 12, left = OctaveLeft(key / 12);
    const bool before_white = !kShapes[note].black && !kShapes[(note + 1) % 12].black;
    const auto part = [&](int32_t YPianoKeyShape::*edge, int32_t top, int32_t bottom) {
        const int32_t start = note == 0 ? 0 : GetStyle().ScaleX(kShapes[note - 1].*edge) + 1;
        return YRect{left + start, top, left + GetStyle().ScaleX(kShapes[note].*edge) - before_white, bottom};
    };
    return {part(&YPianoKeyShape::upper, GetContentRect().top, BlackKeysBottom()),
            part(&YPianoKeyShape::lower, BlackKeysBottom() + 1, KeysBottom())};
}

int32_t YPiano::GetKeyAt(YPoint point) const {
    if (point.y < GetContentRect().top || point.y > KeysBottom()) return -1;
    const auto edge = point.y <= BlackKeysBottom() ? &YPianoKeyShape::upper : &YPianoKeyShape::lower;
    for (int32_t key = 0; key < kKeys; ++key) {
        if (point.x < OctaveLeft(key / 12) + GetStyle().ScaleX(kShapes[key % 12].*edge)) return key;
    }
    return -1;
}

YSize YPiano::GetMinimalSize() { return {1, GetStyle().ScaleY(kHeight)}; }

void YPiano::RecalculateLayout() {
    YControl::RecalculateLayout();
    SetScrollPosition(GetScrollPosition());
    ScrollToKey(GetSelection());
}

// --- scrolling ---

int32_t YPiano::GetScrollPosition() const { return scroll_bar_.GetPosition(); }

void YPiano::SetScrollPosition(int32_t pixels) {
    scroll_bar_.SetRange(0, kOctaves * OctaveWidth(), pixels, GetContentRect().Width());
    Invalidate();
}

void YPiano::ScrollToKey(int32_t key) {
    const int32_t width = GetContentRect().Width();
    const int32_t x = OctaveWidth() * std::clamp(key, 0, kKeys) / 12;
    if (width >= 1 && (x < GetScrollPosition() || x >= GetScrollPosition() + width)) SetScrollPosition(x - width / 2);
}

// --- painting ---

void YPiano::Paint(YDrawer& drawer) {
    const YClipScope clip(drawer, GetContentRect());
    if (!clip) return;
    for (int32_t key = 0; key < kKeys; ++key) PaintKey(drawer, key);

    const uint8_t alpha = drawer.GetColor(YStdColor::Shape).a;
    for (int32_t octave = 0; octave < kOctaves; ++octave) {
        const YRect strip{OctaveLeft(octave), KeysBottom(), OctaveLeft(octave + 1) - 2, GetContentRect().bottom};
        drawer.FillRectangle(strip, kDark.WithAlpha(alpha), YColorOp::Alphablend);
        drawer.AlignedTextOut(GetFont(), strip, YString::FromInt(kFirstOctaveNumber + octave), TextLeft | TextBottom,
                              kLight.WithAlpha(alpha));
    }
}

void YPiano::PaintKey(YDrawer& drawer, int32_t key) const {
    const uint8_t alpha = drawer.GetColor(YStdColor::Shape).a;
    const bool black = kShapes[key % 12].black;
    const YColor plain = (black ? kDark : kLight).WithAlpha(alpha);

    YColor base = plain;
    if (key == GetSelection()) {
        base = drawer.GetColor(YStdColor::Red);
        if (black) base = Brightened(base, -base.Brightness() / 5);
    }
    if (key == hover_) base = Brightened(base, 20).WithAlpha(Limited(base.a + 20));

    const YColor top = Brightened(base, 20).Faded(alpha), bottom = Brightened(black ? plain : base, -40).Faded(alpha);
    const KeyRects rects = RectsOf(key);
    drawer.FillRectangle(rects.upper, top, YColorOp::Alphablend);
    drawer.FillRectangleGradient(rects.lower, top, bottom, YGradientDirection::Vertical, YColorOp::Alphablend);
}

// --- input ---

bool YPiano::OnMessage(const YSystemEvent& event) {
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown: PressKey(ToControl(event.position)); return true;
        case YSystemEvent::MouseMove: SetHover(GetKeyAt(ToControl(event.position))); return true;
        case YSystemEvent::MouseLeave: SetHover(-1); return true;
        case YSystemEvent::MouseWheel:
            SetScrollPosition(GetScrollPosition() + kWheelPixels * event.GetWheelSteps());
            return true;
        default: return YControl::OnMessage(event);
    }
}

void YPiano::PressKey(YPoint point) {
    const int32_t key = GetKeyAt(point);
    if (key < 0) return;
    if (selection_.Set(key)) {
        PostNotify();
        Invalidate();
    }
    OnKey.Post({.sender = this});
}

void YPiano::SetHover(int32_t key) {
    if (std::exchange(hover_, key) != key) Invalidate();
}

void YPiano::GenerateDoc(YXMLItem& doc) {
    YControl::GenerateDoc(doc);
    YDescribeControl(doc, "Piano", "Piano provides easy way to mark a set of keys for some purpose.",
                     {"<control>Left mouse button</control> marks or unmarks particular key.",
                      "<control>Mouse-wheel</control> or <control>border buttons</control> scroll the piano if it "
                      "cannot fit."});
}
