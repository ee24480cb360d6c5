#pragma once

#include <optional>

#include "ui/gui/layout/stack_layouts.h"

// Moves a page through a range of units, minimum to maximum inclusive. The user's moves post OnNotify.
class YScrollBar : public YControl {
public:
    explicit YScrollBar(YControl* parent, const YString& id = {}, YDirection direction = YDirection::Vertical);

    int32_t increase = 1;  // units for an arrow, a key or a notch of the wheel

    bool IsVertical() const { return GetControlType() != YControlType::HScrollBar; }
    int32_t GetMinimum() const { return minimum_; }
    int32_t GetMaximum() const { return maximum_; }
    int32_t GetPageSize() const { return page_size_; }
    int32_t GetPosition() const { return position_; }  // of the page's first unit

    // Disables the bar when the page covers the range.
    void SetRange(int32_t minimum, int32_t maximum, int32_t position, int32_t page_size);
    void Reset();
    void SetPosition(int64_t position, bool notify);

    // These notify.
    void StepBack() { MoveBy(-int64_t{increase}); }
    void StepForward() { MoveBy(increase); }
    void PageBack() { MoveBy(-int64_t{page_size_}); }
    void PageForward() { MoveBy(page_size_); }
    void MoveToMinimum() { SetPosition(minimum_, true); }
    void MoveToMaximum() { SetPosition(maximum_, true); }

    // For the style, which knows the sizes. Places are pixels along the bar.
    struct Thumb {
        int start = 0, end = 0;  // inclusive
    };
    enum class Area { BackArrow, ForwardArrow, PageBefore, PageAfter, Thumb };
    Thumb ComputeThumb(int arrow_size, int least_thumb_length);  // before each paint
    Thumb GetThumb() const { return thumb_; }
    Area GetAreaAt(int arrow_size, YPoint point) const;  // during a drag always the thumb
    bool IsDraggingThumb() const { return grab_.has_value(); }
    void HandleMouse(int arrow_size, const YSystemEvent& event);

    void LoadFromXml(YXMLItem& element) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;

private:
    struct Grab {
        int place;  // of the pointer
        int32_t position;
    };

    void SetDirection(YDirection direction);
    int Length() const { return IsVertical() ? GetSize().height : GetSize().width; }
    int Along(YPoint point) const { return IsVertical() ? point.y : point.x; }
    int64_t UnitCount() const { return int64_t{maximum_} - minimum_ + 1; }
    int64_t HiddenCount() const { return UnitCount() - page_size_; }
    int32_t LimitPosition(int64_t position) const;
    void MoveBy(int64_t units) { SetPosition(position_ + units, true); }
    void Press(int arrow_size, YPoint point);
    void Roll(const YSystemEvent& wheel);
    bool HandleKey(const YSystemEvent& event);

    int32_t minimum_ = 0, maximum_ = 100;
    int32_t page_size_ = 10;
    int32_t position_ = 0;
    Thumb thumb_;
    std::optional<Grab> grab_;  // where the drag of the thumb began
};
