/*
 * Makes the name at the start of a bar and the value text at its end, and docks both to the sides
 * of the parent. The direction of the panel picks the sides: left and right for horizontal bars,
 * top and bottom for upright ones.
 */
#include "ui/graphs/meters/meter_margins.h"

#include "ui/controls/basic/button.h"
#include "ui/controls/basic/static.h"
#include "ui/gui/layout/stack_layouts.h"

namespace YMeters {

YControl& YAddName(YControl& parent, const YString& id, const YString& name, const YPanelOptions& options) {
    auto& label = parent.Add<YStatic>(id, YLineOfText(name));
    label.font = options.label_font;
    if (options.horizontal) {
        // The same width for all names, whatever their length, or horizontal bars would start at
        // different places.
        label.minimal_client_size.width = options.label_width;
    } else {
        label.layout_ratio.width = 100;
        label.GetContentObject().Edit().alignment = YAlignment::Center;
    }
    return parent.AddLayout<YLayoutSide>(options.horizontal ? YSide::Left : YSide::Top).Add(label);
}

YButton& YAddValueText(YControl& parent, const YString& id, const YPanelOptions& options) {
    constexpr int kHeight = 16;
    auto& button = parent.Add<YButton>(id, " ");
    button.SetControlType(YControlType::NoBackground);
    button.ApplyStyleDefaultSizes();
    button.font = options.value_text_font;
    button.flags.upper_case_text = false;
    button.flags.use_parent_help = true;
    // Upright bars fix only the height here and let the text share the width; a caller can still
    // set a least width afterwards.
    button.minimal_client_size = {options.horizontal ? options.value_text_width : 0, kHeight};
    button.layout_ratio = options.horizontal ? YSize{0, 100} : YSize{100, 0};
    return parent.AddLayout<YLayoutSide>(options.horizontal ? YSide::Right : YSide::Bottom).Add(button);
}

}  // namespace YMeters
