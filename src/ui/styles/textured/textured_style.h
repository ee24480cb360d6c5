#pragma once

#include "ui/styles/base_style.h"
#include "ui/styles/textured/skins.h"

// Gives the GUI manager a textured style, loaded as the user's settings say: its YWindowsServices::make_style.
void YCreateStyle(YWindows& windows, const YXMLItem* own_configuration);

// The style that every editor is drawn with: each kind of control has a skin of images and shapes in the description.
// Whatever is wrong with the installed styles, the first Initialize ends with a usable one: the built-in style.
class YTexturedStyle final : public YBaseStyle {
public:
    YStyleInfo GetInfo() const override;

    // Takes the installed style "Style"; failing that, what the styles folder recommends for the screen, any style in
    // it, or the built-in one.
    void Load(const YXMLItem& configuration) override;
    void StoreConfiguration(YXMLItem& configuration) const override;
    void Initialize(YWindows* owner) override;
    const YString& GetName() const { return source_.name; }

    YSize GetOuterSize(const YControl& control, YSize inner, bool content) const override;
    YClientRects ComputeClientRects(const YControl& control) const override;
    void AdjustContentRect(const YControl& control, YRect& rect) const override;
    YSize GetBorderSize(YControlType type, bool content) const override;

    const YCaptionSkin* FindCaptionSkin(const YControl& control) const;
    int GetCaptionHeight(YControlType type, YCaptionType caption, bool frameless) const override;
    YSize GetCaptionSize(const YControl& control) const override;
    YControl* GetCaptionButtonControl(const YCaptionButton& button) const override;
    void PrepareControl(YControl& control) override;
    void ReleaseControl(YControl& control) override;

    double GetTrackerValueAt(const YControl& tracker, int x) const override;
    YRect GetTrackerLabelRect(const YControl& tracker) const override;
    void HandleScrollBarMouse(YControl& scroll_bar, const YSystemEvent& event) const override;
    YStdCursor GetScrollBarCursor(const YControl& scroll_bar, YPoint point) const override;

    // textured_painting.cpp
    bool IsInverted(const YControl& control, YDrawState state) const override;
    void UpdateControlInversion(YControl& control) const override;
    bool PaintBackground(YControl& control, YDrawer& drawer) override;
    void PaintSelection(YControl& control, YDrawer& drawer, const YRect& row, YItemFeatures features,
                        bool current) override;
    void PaintCheckMark(YControl& control, YDrawer& drawer, YItemFeatures features, const YRect& box) override;
    void PaintTreeExpander(YControl& control, YDrawer& drawer, const YRect& box, YPoint cross, bool expanded) override;
    void PaintTreeLines(YControl& control, YDrawer& drawer, YPoint from, YPoint to) override;
    void PaintTabItem(YControl& control, YDrawer& drawer, const YRect& tab, bool selected) override;
    void PaintMenuBarItem(YControl& control, YDrawer& drawer, const YRect& item, bool selected, bool enabled) override;
    void PaintSplitter(YControl& control, YDrawer& drawer, const YRect& bar, bool vertical, bool pressed) override;

private:
    void ReadSkins(const YXMLItem& description, const YResources& package, YStyleTables& tables) override;
    void ChoosePackage(const YString& name);
    void UsePackage(YStream& package, const YString& name);
    void PaintWindowBackground(YControl& control, YDrawer& drawer, const YWindowSkin& skin);
    YColor TreeLineColor(const YControl& control) const;

    std::unique_ptr<const YSkins> skins_ = std::make_unique<YSkins>();
    YXMLItem configuration_;  // of the last Load
};
