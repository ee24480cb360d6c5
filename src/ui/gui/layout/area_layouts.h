#pragma once

#include "ui/gui/layout/layout.h"

// Keeps a margin free around what follows. It takes no controls.
class YLayoutOccupyBorder : public YLayout {
public:
    explicit YLayoutOccupyBorder(int32_t left = 0, int32_t top = 0, int32_t right = 0, int32_t bottom = 0)
        : before_{left, top}, after_{right, bottom} {}

    void LoadFromXml(YXMLItem& element) override;
    void ComputeSize(YControl& owner, YLayoutNeeds& needs, YSizeComputer computer) override;
    YRect Arrange(YControl& owner, const YRect& area) override;

private:
    void Append(YControl& control) override;

    YSize before_, after_;
};

// Pages: the first visible control fills the area. ShowOnly turns them.
class YLayoutSwitch : public YLayout {
public:
    bool include_hidden = true;  // there is room for every page, so that turning them changes no size

    void ComputeSize(YControl& owner, YLayoutNeeds& needs, YSizeComputer computer) override;
    YRect Arrange(YControl& owner, const YRect& area) override;
    YAdaptSizeFlags GetAdaptSizeFlags() override;
};
