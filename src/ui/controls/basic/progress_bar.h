#pragma once

#include "ui/gui/control/control.h"

// How far a long operation has come. The style paints the bar, the control the percentage.
class YProgressBar : public YControl {
public:
    explicit YProgressBar(YControl* parent, const YString& id = {}, double minimum = 0, double maximum = 100);

    double GetMinimum() const { return minimum_; }
    double GetMaximum() const { return maximum_; }
    double GetPosition() const { return position_; }
    void SetPosition(double position);  // may lie outside the range
    void SetRange(double minimum, double maximum, double position);

    double GetFraction(double position) const;  // 0 at the minimum, 1 at the maximum; not clamped
    double GetRelativePosition() const { return GetFraction(position_); }

    void LoadFromXml(YXMLItem& element) override;
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptWidth; }
    void Paint(YDrawer& drawer) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;

private:
    double minimum_, maximum_, position_;
};
