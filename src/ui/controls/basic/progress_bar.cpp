#include "ui/controls/basic/progress_bar.h"

#include <cmath>

#include "ui/controls/control_doc.h"
#include "ui/gui/content.h"
#include "ui/gui/xml_attributes.h"

namespace {

int ToPercent(double fraction) { return YPointF::Truncate(std::floor(100 * fraction + 0.5)); }

}  // namespace

YProgressBar::YProgressBar(YControl* parent, const YString& id, double minimum, double maximum)
    : YControl(parent, id), minimum_(minimum), maximum_(maximum), position_(minimum) {
    flags.tab_stop = false;
    flags.passive = true;
    layout_ratio.height = 0;
    SetControlType(YControlType::ProgressBar);
    ApplyStyleDefaultSizes();
}

double YProgressBar::GetFraction(double position) const {
    return maximum_ == minimum_ ? 1 : (position - minimum_) / (maximum_ - minimum_);
}

void YProgressBar::SetPosition(double position) {
    if (position == position_) return;
    const double before = GetRelativePosition(), after = GetFraction(position);
    position_ = position;
    if (ToPercent(before) != ToPercent(after)) return Invalidate();

    const YRect whole = YRect::Of(GetShownSize());
    InvalidateRect(YRect::Between({YPointF::Truncate(whole.right * before), whole.top},
                                  {YPointF::Truncate(whole.right * after), whole.bottom}));
}

void YProgressBar::SetRange(double minimum, double maximum, double position) {
    minimum_ = minimum;
    maximum_ = maximum;
    position_ = position;
    Invalidate();
}

void YProgressBar::LoadFromXml(YXMLItem& element) {
    YControl::LoadFromXml(element);
    YReadAttribute(element, "min", minimum_);
    YReadAttribute(element, "max", maximum_);
    YReadAttribute(element, "value", position_);
}

void YProgressBar::Paint(YDrawer& drawer) {
    const YString text = YString::FromInt(ToPercent(GetRelativePosition())) + "%";
    YContent(text, TextCenter | TextVCenter | TextSingleLine).Paint(drawer, GetRectangle());
}

void YProgressBar::GenerateDoc(YXMLItem& doc) {
    YControl::GenerateDoc(doc);
    YDescribeControl(doc, "Progress-bar",
                     "Progressbar shows state during a time consuming operation. The operation shall finish when the "
                     "percentage reaches 100%.");
}
