#pragma once

#include "ui/gui/style.h"

// What binds a drawer to the control that it draws or measures.
struct YStyleBinding {
    YStyleBinding(const YControl* control, YStyle& style);
    explicit YStyleBinding(const YControl& control);  // with the style of its window

    YStdFont Resolve(YStdFont id) const;  // of kYFontOfControl
    uint8_t TextShadowAlpha() const;

    const YControl* control;  // may be null
    YStyle& style;
    YDrawState state;  // the control's when the drawer was made
};

// A drawer that answers requests for fonts, colours, icons and metrics: it passes them to a style, with the control
// and its state. `Base` does the drawing. It lives for one paint or one measurement of one control.
template <typename Base>
class YDrawerUsingStyle final : public Base {
public:
    template <typename... Arguments>
    explicit YDrawerUsingStyle(const YStyleBinding& binding, Arguments&&... target)
        : Base(std::forward<Arguments>(target)...), bound_(binding) {
        this->SetTextShadowAlpha(bound_.TextShadowAlpha());
    }
    YDrawerUsingStyle(const YControl* control, YStyle& style) : YDrawerUsingStyle(YStyleBinding(control, style)) {}
    explicit YDrawerUsingStyle(const YControl& control) : YDrawerUsingStyle(YStyleBinding(control)) {}

    const YAlphaMask* GetIcon(YStdIcon id) override { return &bound_.style.GetIcon(id, bound_.control, bound_.state); }
    const YBitmap* GetBitmap(YStdBitmap id) override {
        return &bound_.style.GetBitmap(id, bound_.control, bound_.state);
    }
    YFont& GetFont(YStdFont id) override {
        return bound_.style.GetFont(bound_.Resolve(id), bound_.control, bound_.state);
    }
    YColor GetColor(YStdColor id) override { return bound_.style.GetColor(id, bound_.control, bound_.state); }
    YColor AdaptColor(YColor color) override { return bound_.style.AdaptColor(color, bound_.control, bound_.state); }
    int GetMetric(YStdMetric id) override { return bound_.style.GetMetric(id); }
    int ScaleX(int size) override { return bound_.style.ScaleX(size); }
    int ScaleY(int size) override { return bound_.style.ScaleY(size); }
    YDrawState GetState() const override { return bound_.state; }
    void SetState(YDrawState state) override { bound_.state = state; }

private:
    YStyleBinding bound_;
};

// For measuring outside a paint; it can't draw.
//
//     YMeasuringDrawer drawer(*this);
//     return content_.ComputeSize(drawer);
using YMeasuringDrawer = YDrawerUsingStyle<YDrawer>;
