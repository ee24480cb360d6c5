#pragma once

#include <memory>

#include "ui/controls/basic/panel.h"
#include "ui/graphs/axis/axis_renderer.h"
#include "ui/graphs/meters/panel_options.h"

namespace YMeters {

// The scale beside meters. It keeps free the room of their names and texts, so that it is as long as their bars.
class YAxis : public YContainer {
public:
    YAxis(YControl* parent, const YString& scale_id, std::unique_ptr<YAxisRenderer> marks,
          const YPanelOptions& options);

private:
    const std::unique_ptr<YAxisRenderer> marks_;
};

}  // namespace YMeters
