/*
 * Builds a scale between a blank name and a blank text, made by the same helpers as those of the
 * meters, so that it starts and ends where their bars do.
 */
#include "ui/graphs/meters/meter_axis.h"

#include "ui/controls/basic/button.h"
#include "ui/graphs/axis/static_axis.h"
#include "ui/graphs/meters/meter_margins.h"

namespace YMeters {

YAxis::YAxis(YControl* parent, const YString& scale_id, std::unique_ptr<YAxisRenderer> marks,
             const YPanelOptions& options)
    : YContainer(parent, "Axis"), marks_(std::move(marks)) {
    YControl& name = YAddName(*this, "NameSpace", " ", options);
    if (!options.horizontal) name.minimal_client_size.width = options.axis_width;
    if (options.show_value_text || options.per_channel_value_text) {
        // Common and per-channel texts take the same strip at the end of a bar, so one blank
        // button stands for either.
        YAddValueText(*this, "ContentSpace", options).flags.takes_input = false;
    }
    SetClientControl(&Add<YStaticAxis>(scale_id, marks_.get()));
    auto& share = options.horizontal ? layout_ratio.height : layout_ratio.width;
    share = 0;
}

}  // namespace YMeters
