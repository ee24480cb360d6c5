#pragma once

#include "ui/controls/values/vertical_dragging.h"

// A dial, which the style paints, and beside it a label above the value's text. A click there edits the text.
class YKnob : public YControlValueVerticalDragging {
public:
    explicit YKnob(YControl* parent, const YString& id = {}, YValueHandle value = {});

    void SetContent(YContent label) override;
    YContent GetExtraCaption() const override { return label_; }

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override;
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptWidth; }
    void Paint(YDrawer& drawer) override;
    void GenerateDoc(YXMLItem& doc) override;

private:
    bool IsTextEditPoint(YPoint point) const override;
    YContent GetShownLabel() const;

    YContent label_;
};

// The large knob.
class YRotator : public YKnob {
public:
    explicit YRotator(YControl* parent, const YString& id = {}, YValueHandle value = {});
};
