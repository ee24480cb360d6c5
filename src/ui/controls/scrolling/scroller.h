#pragma once

#include "ui/controls/basic/panel.h"

class YScrollBar;

// Shows a part of a container that may be larger. In a direction without a bar it is as large as the container.
//
//     YScroller& scroller = window.Add<YScroller>("List", YScroller::kVerticalBar);
//     scroller.GetContainer().AddLayout<YLayoutVertical>();
class YScroller : public YControl {
public:
    enum Bars : uint8_t { kNoBar = 0, kHorizontalBar = 1, kVerticalBar = 2, kBothBars = 3 };

    explicit YScroller(YControl* parent, const YString& id = {}, Bars bars = kBothBars,
                       YControlType type = YControlType::Empty);

    YContainer& GetContainer() const { return container_; }
    YScrollBar& GetVerticalBar() const { return vertical_bar_; }

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override;
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptBoth; }
    void RecalculateLayout() override;
    void Invalidate() override;  // after the container's children have changed
    bool OnMessage(const YSystemEvent& event) override;

private:
    YScrollBar& horizontal_bar_;
    YScrollBar& vertical_bar_;
    YContainer& container_;
};
