/*
 * Declares a font and a style that need no font file and no resource package, for tests that check
 * layout and pixels. Both give the same answers on each run. The style holds one font, icon,
 * bitmap and set of cursors for all controls and returns references to them, so it must outlive
 * whatever keeps such a reference. Metrics and zoom are public and are read afresh on each call;
 * sizes already computed from them do not follow a later change.
 */
#pragma once

#include <array>

#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/cursor.h"
#include "ui/graphics/text/font.h"
#include "ui/gui/style.h"

// Letters as blocks, so that no test depends on a font file.
class BlockFont final : public YFont {
public:
    static constexpr int kWidth = 6, kHeight = 12;  // of every character

    // The first two values, 10 and 2, add up to the height of 12.
    BlockFont() { SetMetrics(kHeight - 2, 2, kHeight); }

private:
    Glyph RenderGlyph(char16_t code) override;
};

// A style of flat colours and round numbers, with which a test can work out places by hand. A frame is 2 pixels wide
// (none for Empty, NoBackground, Static and frameless controls), a caption 20 high in place of the upper frame; it has
// no buttons.
class PlainStyle : public YStyle {
public:
    // Public, so that tests can work out expected places from the same numbers that the style
    // uses.
    static constexpr int kFrame = 2, kCaption = 20, kIcon = 10, kBitmap = 20;
    static constexpr YColor kText = kYBlack, kFrameColor = YColor::Grey(64), kSelection = YColor::FromRGB(90, 140, 250);
    static YColor FaceColor(YControlType type, YDrawState state);  // differs for each type and state

    PlainStyle();

    // A test may change these before it builds its controls.
    std::array<int, kYStdMetricNames.kCount> metrics{};
    // Gives write access to the array that GetMetric reads. The ID is used as an index without a
    // check.
    int& Metric(YStdMetric id) { return metrics[static_cast<size_t>(id)]; }
    // Acts on ScaleX and ScaleY alone; frames, captions and metrics are returned unscaled.
    int zoom_percent = 100;

    YStyleInfo GetInfo() const override { return {0, "Plain", {}, {}}; }
    // Loading and saving do nothing, as the look comes from constants.
    void LoadResources(YStream&) override {}
    void SetResources(std::unique_ptr<YResources> package) override;
    void SaveResources(YStream&) const override {}

    // Any icon is the same covered square of 10 by 10, so a test can see where an icon is but not
    // which one.
    const YAlphaMask& GetIcon(YStdIcon, const YControl*, YDrawState) override { return icon_; }
    const YBitmap& GetBitmap(YStdBitmap, const YControl*, YDrawState) override { return bitmap_; }
    YFont& GetFont(YStdFont, const YControl*, YDrawState) override { return font_; }
    YCursor& GetCursor(YStdCursor id, const YControl*, YDrawState) override;
    YColor GetColor(YStdColor id, const YControl* control, YDrawState state) const override;
    int GetMetric(YStdMetric id) const override { return metrics[static_cast<size_t>(id)]; }
    uint8_t GetTextShadowAlpha(const YControl&) const override { return 0; }
    // Whole numbers, rounded towards zero: 15 at 150 percent gives 22.
    int ScaleX(int size) const override { return size * zoom_percent / 100; }
    int ScaleY(int size) const override { return ScaleX(size); }

    // Adds a frame on both sides, so 10 becomes 14 in a framed control, and OuterToInner takes the
    // same amount off again. A caption is not counted here; GetOuterSize does that.
    int InnerToOuter(const YControl& control, bool, int size) const override { return size + 2 * Frame(control); }
    int OuterToInner(const YControl& control, bool, int size) const override { return size - 2 * Frame(control); }
    YSize GetOuterSize(const YControl& control, YSize inner, bool content) const override;
    YClientRects ComputeClientRects(const YControl& control) const override;
    void AdjustContentRect(const YControl&, YRect&) const override {}
    YSize GetDefaultInnerSize(const YControl& control) const override;
    YSize GetDefaultSize(const YControl& control) const override;
    void CollapseShrink(YControl& control) const override;

    void ApplyCaptionToRect(const YControl& control, YRect& rect) const override;
    bool IsInCaption(const YControl& control, YPoint point) const override { return point.y < Top(control); }
    YSize GetCaptionSize(const YControl& control) const override;
    YControl* GetCaptionButtonControl(const YCaptionButton&) const override { return nullptr; }

    // Nothing to set up or release, because the style keeps no data for single controls.
    void PrepareControl(YControl&) override {}
    void ReleaseControl(YControl&) override {}
    // The style handles no messages itself.
    bool PreviewMessage(YControl&, const YSystemEvent&) override { return false; }

    // The track is the client rectangle. For scroll bars see ControlsTest.
    double GetTrackerValueAt(const YControl& tracker, int x) const override;
    YRect GetTrackerLabelRect(const YControl&) const override { return {}; }
    void HandleScrollBarMouse(YControl&, const YSystemEvent&) const override {}
    YStdCursor GetScrollBarCursor(const YControl&, YPoint) const override { return YStdCursor::Arrow; }

    bool PaintBackground(YControl& control, YDrawer& drawer) override;
    void PaintSelection(YControl&, YDrawer& drawer, const YRect& row, YItemFeatures features, bool current) override;
    void PaintCheckMark(YControl&, YDrawer& drawer, YItemFeatures features, const YRect& box) override;
    void PaintTreeExpander(YControl&, YDrawer& drawer, const YRect& box, YPoint cross, bool expanded) override;
    void PaintTreeLines(YControl&, YDrawer& drawer, YPoint from, YPoint to) override;
    void PaintTabItem(YControl&, YDrawer& drawer, const YRect& tab, bool selected) override;
    void PaintMenuBarItem(YControl&, YDrawer& drawer, const YRect& item, bool selected, bool enabled) override;
    void PaintSplitter(YControl&, YDrawer& drawer, const YRect& bar, bool vertical, bool pressed) override;

private:
    // The width of the frame on one side, either 0 or kFrame.
    static int Frame(const YControl& control);
    // How much is taken at the upper edge: the caption if there is one, else the frame.
    static int Top(const YControl& control);

    BlockFont font_;
    // The constructor gives it full coverage.
    YAlphaMask icon_{{kIcon, kIcon}};
    YBitmap bitmap_{{kBitmap, kBitmap}, kSelection};
    // Indexed by the number of the YStdCursor.
    std::array<YCursor, kYStdCursorNames.kCount> cursors_;
};
