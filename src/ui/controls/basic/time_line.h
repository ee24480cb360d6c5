#pragma once

#include <optional>
#include <vector>

#include "ui/gui/content.h"
#include "ui/gui/control/control.h"

// The steps of a wizard: their captions in a row, above a line with a dot for each. It only shows.
class YTimeLine : public YControl {
public:
    using YControl::YControl;

    std::vector<YContent> steps;
    int current_step = 0;                       // outside the steps: none
    std::optional<YStdFont> current_step_font;  // else the control's

    YSize GetMinimalSize() override;
    void Paint(YDrawer& drawer) override;

private:
    YContent GetCaptionOf(int step, bool as_current) const;
};
