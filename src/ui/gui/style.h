#pragma once

#include <memory>

#include "base/core/events/event_target.h"
#include "base/core/list.h"
#include "ui/graphics/drawer.h"
#include "ui/gui/item_features.h"
#include "ui/gui/names.h"

class YCaptionButton;
class YControl;
class YResources;
class YStream;
class YWindows;
class YXMLItem;
struct YCursor;
struct YSystemEvent;

inline constexpr YString kYDefaultStyleName = "Minimalistic";  // the built-in one

struct YStyleInfo {
    uint32_t version = 0;
    YString name, description, owner;
};

// What lies inside a control's frame, in the control's coordinates.
struct YClientRects {
    YRect client, content;
};

// Decides how every control looks and how large it is; no control holds a colour or a size of its own. Controls ask
// through their drawer while they paint or measure (drawer_using_style.h), and directly for frames and parts.
//
// A style is made empty, gets a package (Load, LoadResources or SetResources), and is read from it by Initialize:
//
//     style.Load(configuration);
//     style.Initialize(windows);
//
// Fonts, icons, bitmaps and cursors are valid until the next Initialize. GUI thread only.
class YStyle : public YEventTarget {
public:
    virtual YStyleInfo GetInfo() const = 0;

    // The package of the description, images and fonts. One that fails to load leaves the former in place.
    virtual void LoadResources(YStream& package) = 0;
    virtual void SetResources(std::unique_ptr<YResources> package) = 0;
    virtual void SaveResources(YStream& package) const = 0;

    // The installed styles.
    virtual YString GetStylesFolder() const { return folder_path_.IsEmpty() ? "YStyles" : folder_path_; }
    void SetStylesFolder(const YString& path) { folder_path_ = path; }
    virtual YStringList ListStyles() const { return {}; }

    // The user's choices: which style, its zoom and its colours. They show after the next Initialize.
    virtual void Load(const YXMLItem& /*configuration*/) {}
    virtual void StoreConfiguration(YXMLItem& /*configuration*/) const {}
    virtual void Initialize(YWindows* owner) { owner_ = owner; }
    YWindows* Owner() const { return owner_; }

    // What the style holds. Without a control the answer is the plain one.
    virtual const YAlphaMask& GetIcon(YStdIcon id, const YControl* control, YDrawState state) = 0;
    virtual const YBitmap& GetBitmap(YStdBitmap id, const YControl* control, YDrawState state) = 0;
    virtual YFont& GetFont(YStdFont id, const YControl* control, YDrawState state) = 0;  // as upper_case_text says
    virtual YCursor& GetCursor(YStdCursor id, const YControl* control, YDrawState state) = 0;
    virtual YColor GetColor(YStdColor id, const YControl* control, YDrawState state) const = 0;
    // The colour at the brightness of the style's shapes.
    virtual YColor AdaptColor(YColor color, const YControl*, YDrawState) const { return color; }
    virtual int GetMetric(YStdMetric id) const = 0;
    virtual uint8_t GetTextShadowAlpha(const YControl&) const { return 255; }
    virtual int ScaleX(int size) const { return size; }  // by the zoom
    virtual int ScaleY(int size) const { return size; }

    // Frames and sizes. "Inner" is without the frame, "outer" with it. A control's content may keep another distance
    // from the control's edges than the frame has: that one is meant by `content`.
    virtual int InnerToOuter(const YControl& control, bool vertical, int size) const = 0;
    virtual int OuterToInner(const YControl& control, bool vertical, int size) const = 0;
    virtual YSize GetOuterSize(const YControl& control, YSize inner, bool content) const = 0;  // with the caption
    virtual YClientRects ComputeClientRects(const YControl& control) const = 0;
    virtual void AdjustContentRect(const YControl& control, YRect& rect) const = 0;  // a pressed button's may move
    virtual YSize GetDefaultInnerSize(const YControl& control) const = 0;
    virtual YSize GetDefaultSize(const YControl& control) const = 0;
    virtual YSize GetDefaultLayoutBorder(const YControl&) const { return {}; }
    virtual void CollapseShrink(YControl& control) const = 0;
    virtual void GetWindowShape(const YControl& /*window*/, YAlphaMask& /*shape*/) const {}  // empty: a rectangle

    // Captions.
    virtual void ApplyCaptionToRect(const YControl& control, YRect& rect) const = 0;  // its top moves below the caption
    virtual bool IsInCaption(const YControl& control, YPoint point) const = 0;
    virtual YSize GetCaptionSize(const YControl& control) const = 0;  // of the collapsed control
    virtual YControl* GetCaptionButtonControl(const YCaptionButton& button) const = 0;

    // A control's life with the style.
    virtual void PrepareControl(YControl& control) = 0;  // before it is measured or laid out
    virtual void ReleaseControl(YControl& control) = 0;  // when it goes, or gets another style
    virtual bool PreviewMessage(YControl& control, const YSystemEvent& event) = 0;  // true ends the event's handling
    virtual void UpdateControlInversion(YControl&) const {}                         // before it is painted

    // Where a control's parts lie.
    virtual double GetTrackerValueAt(const YControl& tracker, int x) const = 0;  // 0 to 1 along the track, not clamped
    virtual YRect GetTrackerLabelRect(const YControl& tracker) const = 0;        // empty when there is no room
    virtual void HandleScrollBarMouse(YControl& scroll_bar, const YSystemEvent& event) const = 0;
    virtual YStdCursor GetScrollBarCursor(const YControl& scroll_bar, YPoint point) const = 0;

    // Painting, in the control's coordinates. Parts take their state from the drawer; those with a face of their own
    // set the control's inversion for what is painted on them next.
    virtual bool PaintBackground(YControl& control, YDrawer& drawer) = 0;  // false: the content is painted already
    virtual void PaintSelection(YControl& control, YDrawer& drawer, const YRect& row, YItemFeatures features,
                                bool current) = 0;
    virtual void PaintCheckMark(YControl& control, YDrawer& drawer, YItemFeatures features, const YRect& box) = 0;
    virtual void PaintTreeExpander(YControl& control, YDrawer& drawer, const YRect& box, YPoint cross,
                                   bool expanded) = 0;
    virtual void PaintTreeLines(YControl& control, YDrawer& drawer, YPoint from, YPoint to) = 0;
    virtual void PaintTabItem(YControl& control, YDrawer& drawer, const YRect& tab, bool selected) = 0;
    virtual void PaintMenuBarItem(YControl& control, YDrawer& drawer, const YRect& item, bool selected,
                                  bool enabled) = 0;
    // A vertical bar stands between columns.
    virtual void PaintSplitter(YControl& control, YDrawer& drawer, const YRect& bar, bool vertical, bool pressed) = 0;

protected:
    YWindows* owner_ = nullptr;
    YString folder_path_;  // empty: the usual one
};
