#include "editor/shell/morph_window.h"

#include <cmath>

#include "audio/formats/shell/korvane_plugin.h"
#include "audio/formats/shell/preset_morph.h"
#include "base/core/text/format.h"
#include "ui/controls/basic/button_bars.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/style.h"

namespace {

constexpr YSize kMinSize{300, 300};
constexpr int kRadius = 8;  // of the handle and of the corners' squares
constexpr YColorOp kBlend = YColorOp::Alphablend;

constexpr YString kQuestion =
    "Preset {0} is currently selected, which means that the changes you have made using ABCD morphing will replace it. "
    "ABCD morphing uses presets A,B,C and D, so next time you use it you would be morphing different presets, because "
    "you are going to change one of them.<p><p><b>Would you like to select preset {1}, so that the ABCD settings will "
    "be preseved?";

YString LetterOf(int32_t slot) { return YString(static_cast<char16_t>(u'A' + slot)); }

class YMorphPad final : public YControl {
public:
    YMorphPad(YControl* parent, YPresetMorph& morph) : YControl(parent, "Pad"), morph_(morph) {
        minimal_client_size = kMinSize;
        SetHelp(YTranslate("<name>Morphing pad</name> blends the presets A, B, C and D, which lie in its corners. Drag "
                           "the handle: the nearer it is to a corner, the more you hear of that preset."));
    }

    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptBoth; }

    void Paint(YDrawer& drawer) override {
        const YColor guide = drawer.GetColor(YStdColor::Blue), shape = drawer.GetColor(YStdColor::Shape);
        const YLineStyle faint{guide.Faded(80)};
        for (const auto& [x, y] : {YPresetMorph::Place{0, 0}, {1, 0}, {0.5, 0}, {0, 0.5}}) {
            drawer.Line(ToPoint({x, y}), ToPoint({1 - x, 1 - y}), faint);
        }
        drawer.FillCircle(ToPoint({0.5, 0.5}), 3, guide, kBlend);
        for (int32_t slot = 0; slot < YPresetMorph::kCorners; ++slot) {
            const YRect square = YRect::Around(ToPoint(YPresetMorph::CornerOf(slot)), Radius());
            drawer.FillRoundRectangle(square, Radius() / 2, guide.Faded(80), kBlend);
            drawer.AlignedTextOut(GetFont(), square, LetterOf(slot), TextCenter | TextVCenter, shape, kBlend);
        }
        drawer.FillCircle(Handle(), Radius(), shape.Faded(90), kBlend);
        drawer.Circle(Handle(), Radius(), shape, kBlend);
    }

    bool OnMessage(const YSystemEvent& event) override {
        const YPoint point = ToControl(event.position);
        if (event.EndsGestures()) grab_.reset();
        if (event.kind == YSystemEvent::LeftButtonDown) {
            if (!IsOnHandle(point)) MoveHandle(point);
            grab_ = point - Handle();
        } else if (event.kind == YSystemEvent::MouseMove && grab_) {
            MoveHandle(point - *grab_);
        } else if (event.kind == YSystemEvent::LeftButtonUp) {
            grab_.reset();
        } else {
            return YControl::OnMessage(event);
        }
        return true;
    }

    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override {
        if (grab_) return YStdCursor::Hollow;
        return IsOnHandle(point) ? YStdCursor::Move : YControl::GetCursorAt(point, own);
    }

private:
    int Radius() const { return GetStyle().ScaleX(kRadius); }
    YRect Field() const { return GetRectangle().Deflated(Radius()); }  // where the handle's centre can be
    YPoint ToPoint(YPresetMorph::Place place) const {
        const YRect field = Field();
        return {static_cast<int>(std::lerp(field.left, field.right, place.x)),
                static_cast<int>(std::lerp(field.top, field.bottom, place.y))};
    }
    YPoint Handle() const { return ToPoint(morph_.Position()); }
    bool IsOnHandle(YPoint point) const { return YRect::Around(Handle(), Radius()).Contains(point); }

    void MoveHandle(YPoint point) {
        const YRect field = Field();
        morph_.MoveTo({(point.x - field.left) / (field.Width() - 1.0), (point.y - field.top) / (field.Height() - 1.0)});
        Invalidate();
    }

    YPresetMorph& morph_;
    std::optional<YPoint> grab_;  // while it is dragged: the pointer's place, seen from the handle
};

bool RunPad(YPresetMorph& morph, YControl& editor) {
    YWindow window(&editor, "ABCDEditor", YTranslate("ABCD morphing"));
    const YOkCancelButtonBar buttons(window);
    window.SetClientControl(&window.Add<YMorphPad>(morph));
    return window.ShowModal() == YModalValue::Ok;
}

}  // namespace

void YMorphPresets(YKorvaneAudioEffectPlugin& plugin, YControl& editor) {
    YPresetMorph morph(plugin);
    if (!RunPad(morph, editor)) return plugin.CancelTrial();

    const int32_t slot = plugin.CurrentSlot();
    const bool replaces_a_corner = plugin.IsTrial() && slot < YPresetMorph::kCorners;
    if (!replaces_a_corner) return plugin.KeepTrial();

    const std::optional<int32_t> unused = plugin.FindUnusedSlot(YPresetMorph::kCorners);
    const int32_t other = unused.value_or(YPresetMorph::kCorners);
    YString question = YFormat(YTranslate(kQuestion), LetterOf(slot), LetterOf(other));
    if (!unused) question += YTranslate(" What preset E holds now will be lost.");
    const bool loses_nothing = unused.has_value();  // a second Enter for the pad answers before the user has read it
    const YModalValue answer = YMessageDialogWindow::Ask(YContent::FromSTML(question), &editor, loses_nothing);
    if (answer == YModalValue::Yes) return plugin.KeepTrialIn(other);
    if (answer == YModalValue::No) return plugin.KeepTrial();
    if (unused) {  // nobody has answered
        plugin.KeepTrialIn(*unused);
    } else {
        plugin.CancelTrial();
    }
}
