/*
 * Keeps the list of controls that a layout places and offers the arithmetic with which layouts
 * measure them and share out room. A control belongs to one layout at a time and points back to
 * it; AddControl and Remove change both sides together. The list doesn't own the controls, so the
 * destructor just releases them.
 */
#include "ui/gui/layout/layout.h"

#include <algorithm>

#include "base/core/exception.h"
#include "ui/gui/style.h"
#include "ui/gui/xml_attributes.h"

namespace {

constexpr int64_t kLargestSize = 1 << 24;  // sums of many such still fit 32 bits

}  // namespace

YLayout::~YLayout() {
    while (!controls_.empty()) YLayout::Remove(*controls_.back());
}

// The former layout is left through its virtual Remove, so a grid clears its cell as well. Space
// and span return to their defaults and have to be set after adding.
void YLayout::AddControl(YControl& control) {
    if (control.placing_layout_) control.placing_layout_->Remove(control);
    control.placing_layout_ = this;
    control.layout_placed_ = true;
    control.layout_space = 0;
    control.layout_span = {1, 1};
    if (default_border.width >= 0) control.layout_border.width = default_border.width;
    if (default_border.height >= 0) control.layout_border.height = default_border.height;
    controls_.push_back(&control);
}

void YLayout::Remove(YControl& control) {
    if (control.placing_layout_ != this) throw YException("Index out of range.");
    std::erase(controls_, &control);
    control.placing_layout_ = nullptr;
    control.layout_placed_ = false;
}

void YLayout::ShowOnly(YControl* control, bool actualise) {
    if (controls_.empty()) return;
    YControl& parent = *(control ? control : controls_.front())->Parent();
    {
        // The guard's block ends before Actualise is called on the same parent.
        const YActualiseGuard guard(parent);
        for (size_t i = 0; i < controls_.size(); ++i) controls_[i]->SetVisible(controls_[i] == control);
    }
    if (actualise) parent.Actualise();
}

void YLayout::LoadFromXml(YXMLItem& element) {
    YReadAttribute(element, "layoutspace", layout_space);
    YReadAttribute(element, "deflayoutborderx", default_border.width);
    YReadAttribute(element, "deflayoutbordery", default_border.height);
}

int32_t YLayout::Spacing(YStdMetric metric) const {
    return controls_.empty() ? 0 : layout_space + controls_.front()->GetStyle().GetMetric(metric);
}

// A control that isn't plastic, shown at 200 x 30 with a minimum of 80 x 20 and a ratio for the
// width alone, counts as 200 x 30 for Current and 80 x 30 for Minimal, plus borders: it gives way
// just where it stretches.
YSize YLayout::Measure(const YControl& control, YSizeComputer computer) {
    const YSize shown = control.GetShownSize();
    YSize size = control.minimal_size;
    if (!control.flags.plastic) {
        if (computer == YSizeComputer::Current) {
            size = shown;
        } else {
            if (Ratio(control).width == 0) size.width = std::max(size.width, shown.width);
            if (Ratio(control).height == 0) size.height = std::max(size.height, shown.height);
        }
    }
    if (computer == YSizeComputer::Minimal && control.IsShownCollapsed()) {
        size.height = control.GetCollapsedSize().height;
    }
    return size + control.layout_border + control.layout_border;
}

YAdaptSizeFlags YLayout::StretchFlags(YControl& control) {
    const YSize ratio = Ratio(control);
    const int stretches = (ratio.width > 0 ? kYAdaptWidth : 0) | (ratio.height > 0 ? kYAdaptHeight : 0);
    if (!control.HasVisibleFlag() || !stretches) return kYAdaptNone;
    return YAdaptSizeFlags(control.GetAdaptSizeFlags() & stretches);
}

int32_t YLayout::Scale(int32_t size, int64_t numerator, int64_t denominator) {
    if (denominator <= 0) return 0;
    // The product can exceed 64 bits, and a tiny denominator could yield a size beyond 32.
    return static_cast<int32_t>(std::clamp<__int128_t>(__int128_t{size} * numerator / denominator, 0, kLargestSize));
}

// Room of 100 at ratios 1, 1, 1 gives 33, 33 and 34. A lower bound of 70 on the first leaves 15
// for each of the others; a bound on a later one can exceed what is left.
int32_t YShares::Next(int32_t ratio, int32_t at_least) {
    const int64_t share = std::max<int64_t>(ratio_sum_ > 0 ? room_ * ratio / ratio_sum_ : 0, at_least);
    room_ -= share;
    ratio_sum_ -= ratio;
    return static_cast<int32_t>(share);
}
