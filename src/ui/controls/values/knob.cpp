#include "ui/controls/values/knob.h"

#include "ui/controls/control_doc.h"
#include "ui/gui/drawer_using_style.h"

YKnob::YKnob(YControl* parent, const YString& id, YValueHandle value)
    : YControlValueVerticalDragging(parent, id, std::move(value)) {
    flags.mouse_feedback = true;
    layout_ratio = {100, 0};
    SetControlType(YControlType::Knob);
    ApplyStyleDefaultSizes();
}

void YKnob::SetContent(YContent label) {
    label_ = std::move(label);
    OnContentChanged(label_);
    label_.Edit().text_flags = TextCenter | TextVCenter | TextSingleLine;
    Invalidate();
}

YContent YKnob::GetShownLabel() const {
    YContent label = label_;
    if (font == YStdFont::Normal && label.Data().font == kYFontOfControl) label.Edit().font = YStdFont::Bold;
    return label;
}

void YKnob::LoadFromXml(YXMLItem& element) {
    YControlValueVerticalDragging::LoadFromXml(element);
    if (element.HasAttribute("label")) SetContent(element.GetCachedAttribute());
}

// The dial is a square at the left.
bool YKnob::IsTextEditPoint(YPoint point) const { return point.x > GetSize().height && GetRectangle().Contains(point); }

YSize YKnob::GetMinimalSize() {
    Invalidate();
    YMeasuringDrawer drawer(*this);
    return YControlValueVerticalDragging::GetMinimalSize().Max(GetShownLabel().ComputeSize(drawer));
}

void YKnob::Paint(YDrawer& drawer) {
    YRect upper = GetContentPaintRect(), lower = upper;
    lower.top = upper.bottom = upper.Center().y;
    GetShownLabel().Paint(drawer, upper);
    PaintValueText(drawer, lower);
}

void YKnob::GenerateDoc(YXMLItem& doc) {
    YControlValueVerticalDragging::GenerateDoc(doc);
    YDescribeControl(doc, "Knob", "Knob is an alternative to trackers, which simulates physical knobs.");
}

YRotator::YRotator(YControl* parent, const YString& id, YValueHandle value) : YKnob(parent, id, std::move(value)) {
    font = YStdFont::Large2;
    SetControlType(YControlType::Rotator);
    ApplyStyleDefaultSizes();
}
