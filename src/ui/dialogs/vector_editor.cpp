#include "ui/dialogs/vector_editor.h"

#include <cmath>

#include "ui/controls/control_doc.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/style.h"
#include "ui/gui/xml_attributes.h"

namespace {

constexpr int kSide = 64, kHubRadius = 3;
constexpr uint8_t kFaint = 120;

}  // namespace

YDirection2D YDirection2D::Normalized() const {
    const double length = std::hypot(x, y);
    return length > 0 ? YDirection2D{x / length, y / length} : *this;
}

YVector2DEditor::YVector2DEditor(YControl* parent, const YString& id, YDirection2D value) : YControl(parent, id) {
    layout_ratio.width = 0;
    ApplyStyleDefaultSizes();
    SetValue(value);
}

YVector2DEditor::YVector2DEditor(YControl* parent, const YString& id, YDirection2D* variable)
    : YVector2DEditor(parent, id) {
    SetValueVariable(variable);
}

void YVector2DEditor::SetValue(YDirection2D value) {
    if (std::isfinite(value.x) && std::isfinite(value.y) && value_.Set(value.Normalized())) Invalidate();
}

void YVector2DEditor::SetValueVariable(YDirection2D* variable) {
    value_.Bind(variable);
    SetValue(GetValue());
    Invalidate();
}

YDirection2D YVector2DEditor::ParseValue(const YString& text) {
    const int32_t separator = text.Find(",") >= 0 ? text.Find(",") : text.Find(";");
    if (separator < 0) return {text.ToDouble(), 0};
    return {text.Mid(0, separator).ToDouble(), text.Mid(separator + 1, text.Length()).ToDouble()};
}

// --- look and input ---

YSize YVector2DEditor::GetMinimalSize() { return {GetStyle().ScaleX(kSide), GetStyle().ScaleY(kSide)}; }

void YVector2DEditor::Paint(YDrawer& drawer) {
    const YColor color = drawer.GetColor(YStdColor::Shape);
    const YPoint center = GetRectangle().Center();
    const int radius = std::min(GetRectangle().Width(), GetRectangle().Height()) / 2;
    drawer.FillCircle(center, kHubRadius, color.Faded(kFaint), YColorOp::Alphablend);
    drawer.Circle(center, radius, color.Faded(kFaint), YColorOp::Alphablend);

    const YDirection2D direction = GetValue().Normalized();  // a bound one may be anything
    if (!std::isfinite(direction.x + direction.y)) return;
    const YPoint tip{static_cast<int>(center.x + radius * direction.x),
                     static_cast<int>(center.y + radius * direction.y)};
    drawer.Line(center, tip, {color});
}

bool YVector2DEditor::OnMessage(const YSystemEvent& event) {
    if (event.kind != YSystemEvent::LeftButtonDown && event.kind != YSystemEvent::MouseMove) {
        return YControl::OnMessage(event);
    }
    if (mouse.left_pressed) SetFromPoint(event.position);
    return true;
}

void YVector2DEditor::SetFromPoint(YPoint in_window) {
    const YPoint way = ToControl(in_window) - GetRectangle().Center();
    SetValue({static_cast<double>(way.x), static_cast<double>(way.y)});
    PostNotify();
}

// --- XML ---

void YVector2DEditor::LoadFromXml(YXMLItem& element) {
    YControl::LoadFromXml(element);
    if (element.HasAttribute("value")) SetValue(ParseValue(element.GetCachedAttribute()));
}

bool YVector2DEditor::SaveState(YXMLItem& state) {
    const bool written = YControl::SaveState(state);
    if (!SavesValues()) return written;
    state.SetAttributeDouble("x", GetValue().x);
    state.SetAttributeDouble("y", GetValue().y);
    return true;
}

void YVector2DEditor::LoadState(YXMLItem& state) {
    YControl::LoadState(state);
    if (!SavesValues()) return;
    YDirection2D stored = GetValue();
    YReadAttribute(state, "x", stored.x);
    YReadAttribute(state, "y", stored.y);
    SetValue(stored);
}

void YVector2DEditor::GenerateDoc(YXMLItem& doc) {
    YControl::GenerateDoc(doc);
    YDescribeControl(doc, "Vector editor", "Vector editor is a simple control used to specify a 2D vector.",
                     {"<control>Click/drag using left mouse button</control> to set the vector direction."});
}
