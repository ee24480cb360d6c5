#pragma once

#include <optional>

#include "ui/controls/basic/panel.h"
#include "ui/graphs/meters/bar_meter.h"
#include "ui/graphs/meters/panel_options.h"

class YButton;

namespace YMeters {

class YSource;

// A source as bars: its name, a bar for each channel, and as a text its maximum since the last reset.
class YMeter : public YContainer {
public:
    // What of a bar is lit. All but the interval also mark the value that is held.
    enum class Fill { FromBottom, FromTop, FromFloor, Interval };

    YMeter(YControl* parent, const YString& name, const YSource& source, Fill fill,
           const std::vector<YBarMeter::Zone>& zones, const YPanelOptions& options);

    YEvent<YOnNotifyParams> OnMenu;       // raised: a right click
    YEvent<YOnItemParams<bool>> OnReset;  // raised: a click on a text; true for this meter alone

    void SetChannelCount(int count);
    void Update();  // repaints only what has changed

private:
    struct Text {
        void Show(const YSource& source, double value);

        YButton* button = nullptr;
        std::optional<double> shown{};
    };
    struct Lane {
        YBarMeter* bar;
        Text text;
    };

    Text Connect(YButton& button);
    void SetValues(YBarMeter& bar, double value, double second) const;

    const YSource& source_;
    const Fill fill_;
    const bool horizontal_;
    std::vector<Lane> lanes_;
    Text text_;
};

}  // namespace YMeters
