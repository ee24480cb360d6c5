/*
 * Shows a source as bars, one for each lane, with a name and either one common text or a text in
 * each bar. The constructor builds all lanes, and SetChannelCount later hides those the format
 * does not use. Update pulls the values from the source and SetValues turns them into the two
 * ranges of a bar, which repaints itself if its lit cells differ. Clicks are passed on as OnMenu
 * and OnReset.
 */
#include "ui/graphs/meters/meter.h"

#include "base/dsp/meters/meter_source.h"
#include "ui/controls/basic/button.h"
#include "ui/graphs/meters/meter_margins.h"
#include "ui/gui/layout/stack_layouts.h"

namespace YMeters {

YMeter::YMeter(YControl* parent, const YString& name, const YSource& source, Fill fill,
               const std::vector<YBarMeter::Zone>& zones, const YPanelOptions& options)
    : YContainer(parent, name), source_(source), fill_(fill), horizontal_(options.horizontal) {
    if (!name.IsEmpty()) YAddName(*this, "name", name, options);
    // With a single lane the common text is used even when texts per channel are asked for.
    const bool per_channel = options.per_channel_value_text && source.GetLaneCount() > 1;
    if (options.show_value_text && !per_channel) {
        YButton& button = YAddValueText(*this, "Content", options);
        button.minimal_client_size.width = options.value_text_width;
        text_ = Connect(button);
    }

    auto& layout = AddLayout<YLayoutClient>(horizontal_ ? YDirection::Vertical : YDirection::Horizontal);
    for (int i = 0; i < source.GetLaneCount(); ++i) {
        YBarMeter& bar = layout.Add(Add<YBarMeter>(YString("Channel") + YString::FromInt(i)));
        bar.cell_step = 1;
        bar.zones = zones;
        // The level and the held value, in the order in which SetValues takes them.
        bar.ranges.resize(2);
        bar.OnRightClick.AddHandler(*this, [this] { OnMenu.Raise({.sender = this}); });
        lanes_.push_back({&bar, per_channel ? Connect(YAddValueText(bar, "text", options)) : Text()});
    }
}

YMeter::Text YMeter::Connect(YButton& button) {
    button.OnRightClick.AddHandler(*this, [this] { OnMenu.Raise({.sender = this}); });
    button.OnButtonClick.AddHandler(*this, [this] {
        // A plain click resets all meters, one with Shift or Ctrl this one alone.
        OnReset.Raise({.sender = this, .item = (GetKeyState() & (YKeyFlag::Shift | YKeyFlag::Ctrl)) != 0});
    });
    return {&button};
}

void YMeter::SetChannelCount(int count) {
    count = std::min(count, source_.GetLaneCount());
    auto& share = horizontal_ ? layout_ratio.height : layout_ratio.width;
    // One or two channels take a share of 100, six take 300.
    share = std::max(50 * count, 100);
    for (int i = 0; i < source_.GetLaneCount(); ++i) lanes_[i].bar->SetVisible(i < count);
}

void YMeter::Update() {
    text_.Show(source_, source_.GetMaximum());
    // A lone bar shows the value of the source as a whole, not that of its first channel.
    if (lanes_.size() == 1) return SetValues(*lanes_[0].bar, source_.GetValue(), source_.GetHold());
    // Hidden bars are the last ones, so the first of them ends the loop.
    for (int i = 0; i < source_.GetLaneCount() && lanes_[i].bar->HasVisibleFlag(); ++i) {
        SetValues(*lanes_[i].bar, source_.GetChannelValue(i), source_.GetChannelHold(i));
        lanes_[i].text.Show(source_, source_.GetChannelMaximum(i));
    }
}

void YMeter::SetValues(YBarMeter& bar, double value, double second) const {
    constexpr double kRest = 0.01;  // a value at rest lights no cell
    value = source_.ToMeterScale(value);
    second = source_.ToMeterScale(second);
    YBarMeter::Range &level = bar.ranges[0], &hold = bar.ranges[1];
    hold = {second, second};
    switch (fill_) {
        case Fill::FromBottom: level = {0, value}; break;
        case Fill::FromTop:
            // Both ends move up by kRest. A value of 1 gives 1.01 to 1.01, which lies off the
            // scale and lights nothing; 0.7 lights from 0.71 to the top.
            level = {value + kRest, 1 + kRest};
            hold = {second + kRest, second + kRest};
            break;
        case Fill::FromFloor:
            // With the floor at 0.5, a value of 0.3 lights 0.31 to 0.5 and 0.8 lights 0.5 to 0.79.
            // At the floor itself the ends are reversed, and the bar skips such a range.
            level = value < source_.floor ? YBarMeter::Range{value + kRest, source_.floor}
                                          : YBarMeter::Range{source_.floor, value - kRest};
            break;
        case Fill::Interval:
            level = {value, second};
            // Needed on each call, because the assignment of hold above makes it active again.
            hold.active = false;
            break;
    }
    bar.Update();
}

void YMeter::Text::Show(const YSource& source, double value) {
    // The empty optional differs from any number, so the first value always gets through. The
    // comparison of texts below then saves a repaint when two values read alike.
    if (!button || std::exchange(shown, value) == value) return;
    const YString text = source.GetValueText(value);
    if (text == button->GetContentObject().GetText()) return;
    button->ReplaceContent(YLineOfText(text));  // which lays nothing out
    button->Invalidate();
}

}  // namespace YMeters
