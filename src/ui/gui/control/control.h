#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "base/core/color.h"
#include "base/core/events/event.h"
#include "base/core/list.h"
#include "base/core/weak.h"
#include "ui/graphics/geometry.h"
#include "ui/gui/control/control_flags.h"
#include "ui/gui/keyboard_shortcut.h"
#include "ui/gui/names.h"
#include "ui/gui/window_growth.h"
#include "ui/windowing/system_event.h"

class YBitmap;
class YCaptionButton;
class YContent;
class YDocumentationContext;
class YDrawer;
class YFont;
class YLayout;
class YRenderer;
class YStyle;
class YWindowData;
class YXMLItem;
struct YCursor;
struct YDrawState;

// In which directions a control has a use for more room than it needs.
enum YAdaptSizeFlags : uint8_t { kYAdaptNone = 0, kYAdaptWidth = 1, kYAdaptHeight = 2, kYAdaptBoth = 3 };
constexpr YAdaptSizeFlags operator|(YAdaptSizeFlags a, YAdaptSizeFlags b) { return YAdaptSizeFlags(+a | +b); }

// Which side of a plastic control is asked for, the other being given.
enum class YPlastic { HeightForWidth, WidthForHeight };

// The edges of a window that the pointer holds.
enum YEdges : uint8_t { kYNoEdge = 0, kYLeftEdge = 1, kYRightEdge = 2, kYTopEdge = 4, kYBottomEdge = 8 };

// The style's own buttons in a caption strip.
enum YCaptionButtonFlags : uint8_t {
    kYCloseButton = 1,
    kYMaximizeButton = 2,
    kYMinimizeButton = 4,
    kYHelpButton = 8,
    kYAllCaptionButtons = 15,
};

enum class YHelpReason { Key, Button };

// Anything that is seen: a button, a panel, a graph, a window. Controls form trees, whose root is the window. A control
// belongs to its parent from its construction on, a window to whoever made it:
//
//     YWindow window(&owner, "Fade", "Fade settings");
//     auto& column = window.AddLayout<YLayoutVertical>();
//     YButton& reset = column.Add(window.Add<YButton>("Reset", ...));
//     reset.OnButtonClick.AddHandler<&YFadeEditor::Reset>(*this);
//     if (window.ShowModal(&owner) == YModalValue::Ok) ...
//
// Until its window is first shown, a control's setters only store. From then on they lay out and invalidate what they
// affect, and the next tick paints it. A control holds no colour and no size of its own: it asks the style.
//
// GUI thread only. Any handler may delete any control, so a pointer to a control that is kept, or used after foreign
// code has run, is a YWeak. Rectangles are inclusive; points in messages are in window coordinates.
class YControl : public YEventTarget, public YWeakTarget {
public:
    // Without an identifier the control gets a number. Without a parent it is the root of a tree: see YWindow.
    explicit YControl(YControl* parent, const YString& id = {});
    ~YControl() override;

    YControlFlags flags;

    // All are posted, so their handlers run in the next tick.
    YEvent<YOnClickParams> OnClick, OnRightClick, OnMiddleClick;
    YEvent<YOnClickParams> OnDoubleClick, OnRightDoubleClick, OnMiddleDoubleClick;
    YEvent<YOnClickParams> OnPress;  // with flags.link_cursor
    YOnKeyboardShortcut OnKeyboardShortcut;
    YEvent<YOnNotifyParams> OnCloseNotify;  // the window has closed

    YEvent<YOnNotifyParams> OnNotify;           // the user has changed the control
    YEvent<YOnNotifyParams> OnAuxiliaryNotify;  // its state was loaded or reset
    YEvent<YOnNotifyParams> OnExpand;           // raised at once, before the window is measured anew
    virtual void PostNotify();
    virtual void RaiseNotify();

    // --- The tree ---

    // A new child, made by T's constructor with this control as its first argument.
    template <typename T, typename... Arguments>
    T& Add(Arguments&&... arguments) {
        return *new T(this, HandOn(std::forward<Arguments>(arguments))...);
    }
    void DeleteChild(YControl& child) { delete &child; }
    bool DeleteAllChildren();                   // and the layouts; true when a child had the focus
    void TransferChildrenTo(YControl& target);  // with the layouts, in place of the target's own

    YControl* Parent() const { return parent_; }
    YControl& Window() const { return *window_; }
    bool IsWindow() const { return window_ == this; }
    std::span<YControl* const> Children() const { return children_; }  // in the order of painting and of the Tab key

    const YString& GetID() const { return id_; }
    void SetID(const YString& id) { id_ = id; }
    YString GetIDPath() const;  // from the window down, joined by "_"

    bool HasVisibleFlag() const { return visible_; }
    bool IsVisible() const;  // with all its ancestors, and not without a size
    void SetVisible(bool visible);
    bool HasEnabledFlag() const { return enabled_; }
    bool IsEnabled() const;  // with all its ancestors
    void SetEnabled(bool enabled);
    YWeak<YControl> linked_control;  // is shown, enabled and collapsed with this one: its label

    virtual void LoadFromXml(YXMLItem& element);
    void LoadChildrenFromXml(YXMLItem& element, bool add_to_layout);

    // --- Look ---

    YStyle& GetStyle() const;  // the window's, else the GUI manager's
    void SetStyle(YStyle* style);
    void SetStyleFrom(const YControl& other);
    YSize GetZoomedThousand() const;  // what the style's zoom makes of 1000 pixels
    YControlType GetControlType() const { return control_type_; }
    void SetControlType(YControlType type);
    YStdFont font = YStdFont::Normal;
    YFont& GetFont();
    YColor GetStyleColor(YStdColor color);
    virtual YColor GetOwnColor(YStdColor color) const;  // in place of the style's, unless its alpha is 0
    virtual YDrawState GetDrawState() const;

    void SetCaption(const YString& text, YCaptionType type = YCaptionType::Normal);
    void SetCaptionContent(const YContent& content);  // shown in place of the text
    YContent GetCaption() const;
    bool HasCaptionContent() const { return caption_content_ != nullptr; }
    const YString& GetCaptionText() const { return caption_text_; }
    YCaptionType GetCaptionType() const { return caption_type_; }
    void SetCaptionType(YCaptionType type);
    uint8_t GetCaptionButtonFlags() const { return caption_button_flags_; }
    void SetCaptionButtonFlags(uint8_t buttons);  // of YCaptionButtonFlags

    YCaptionButton& AddCaptionButton(std::unique_ptr<YCaptionButton> button);
    YCaptionButton& InsertCaptionButtonFirst(std::unique_ptr<YCaptionButton> button);
    void ClearCaptionButtons();
    std::span<const std::unique_ptr<YCaptionButton>> CaptionButtons() const { return caption_buttons_; }

    // What renderer and style keep for this control: its picture, its caption strip.
    std::unique_ptr<YObject> render_data, style_data;
    virtual void ReleaseRenderData();  // of the whole subtree, before its style changes

    // --- Sizes ---

    YPoint position;  // in the parent (see GetRect); a window's is on the screen
    YPoint offset;    // added to the position, to scroll
    YSize minimal_size;
    YSize maximal_size{std::numeric_limits<int32_t>::max(), std::numeric_limits<int32_t>::max()};
    YSize minimal_client_size;  // before the style's zoom; 0: none
    float plastic_aspect_factor = 1;

    YSize GetSize() const { return size_; }
    void SetSize(YSize size);
    void StoreSize(YSize size) { size_ = size; }  // without laying out or repainting anything
    YSize GetShownSize() const;                   // the collapsed size while it shows collapsed
    YSize GetCollapsedSize() const { return collapsed_size_; }
    YSize GetZoomedMinimalClientSize() const;
    YRect GetRect() const;                                     // in the parent
    YPoint GetWindowOrigin() const { return window_origin_; }  // its corner, in the window
    // These three are in the control's own coordinates. The layouts have taken their parts from the first two.
    const YRect& GetRectangle() const { return client_rect_; }     // inside the frame and the caption
    const YRect& GetContentRect() const { return content_rect_; }  // where children and contents lie
    const YRect& GetVisibleRect() const { return visible_rect_; }  // what its ancestors don't cut off

    bool IsShownCollapsed() const { return collapsed_ || (flags.collapse_when_off && !flags.switched_on); }
    void SetCollapsed(bool collapsed);
    virtual void OnCollapsedChanged() {}

    // For derived controls to say what their content needs. All sizes are without the frame.
    virtual void PrepareLayout() {}  // before every measuring and placing: the moment to update children
    virtual YSize GetMinimalSize() { return {}; }
    virtual YSize GetPreferredSize() { return GetMinimalSize(); }
    virtual YAdaptSizeFlags GetAdaptSizeFlags();
    virtual int32_t ComputePlasticSize(YPlastic direction, int32_t given);
    virtual void AdjustClientRectangles(YRect& /*client*/, YRect& /*content*/) {}

    int32_t ComputeOuterPlasticSize(YPlastic direction, int32_t given);  // with the frame
    YSize ComputePlasticAdaptSize(YSize at_least);
    void ApplyStyleDefaultSizes();  // size and layout border of its type; for constructors
    void ApplyStyleDefaultSizesRecursive();
    void ComputeMinimalSizes();   // of the subtree, children first
    void RecomputeAllSizes();     // the same, but the control may get smaller than it is
    void RecomputeMinimalSize();  // the same as RecomputeAllSizes, and actualises the control
    virtual YSize AdaptSize();    // grows to its content's preferred size
    void AdaptSizesRecursive();

    // --- Layouts ---

    // How a layout treats this control. A ratio is its share of the spare room; with 0 it keeps its size there and lies
    // in its cell as the placement says. The border stays free around it.
    YSize layout_ratio{100, 100};
    YSize layout_border;
    YAlignment layout_placement = YAlignment::Left;
    int32_t layout_space = 0;  // behind it, in a row or column
    YSize layout_span{1, 1};   // in a grid

    // Each layout takes its part of what the earlier ones have left; the client control gets the rest.
    template <typename Layout, typename... Arguments>
    Layout& AddLayout(Arguments&&... arguments) {
        return static_cast<Layout&>(AdoptLayout(std::make_unique<Layout>(std::forward<Arguments>(arguments)...)));
    }
    YLayout* LastLayout() const { return layouts_.empty() ? nullptr : layouts_.back().get(); }
    void DeleteLayouts();
    YControl* GetClientControl() const { return client_control_; }
    void SetClientControl(YControl* child);
    YLayout* GetPlacingLayout() const { return placing_layout_; }
    bool IsLayoutPlaced() const { return layout_placed_; }
    void SetLayoutPlaced(bool placed) { layout_placed_ = placed; }  // for a parent that places children itself
    void PlaceInCell(const YRect& cell);                            // in the parent's coordinates

    void Actualise();  // lays out and repaints the subtree; a window measures itself first where that is due
    void ActualiseWindow();
    bool IsActualised() const;                     // its window: it has been shown, and no YActualiseGuard is at work
    void MarkMinimalSizesComputed(bool computed);  // of its window: whether the next actualisation skips measuring
    virtual void RecalculateLayout();              // places the children
    void RecalculateLayoutRecursive();
    void UpdateWindowOrigin();

    // --- Painting ---

    virtual bool PaintBackground(YDrawer& drawer);  // false: no content is to be painted on it
    virtual void Paint(YDrawer&) {}
    virtual void Invalidate();  // the next tick paints it; from other threads see YControlInvalidator
    void InvalidateRect(const YRect& rect);
    void UpdateWindow();  // paints at once what is invalid
    void Repaint();       // invalidates all of the control and paints it at once

    bool MergeDirtyRectangle(const YRect& rect);  // for renderers; false when it was dirty already
    YRenderer* GetRenderer() const;               // its window's

    // --- Input ---

    // Passes a message down the tree: mouse messages to the control with the capture or under the pointer, keys to the
    // one with the focus. True when it was handled.
    bool ProcessMessage(const YSystemEvent& event);
    bool ForwardMessage(YControl& to, const YSystemEvent& event);  // a mouse message, to a control of another window
    virtual bool PreviewMessage(YControl* target_child, const YSystemEvent& event);  // before the children see it
    virtual bool OnMessage(const YSystemEvent& event);        // for this control; the base handles Tab, arrows, Escape
    virtual bool OnWindowMessage(const YSystemEvent& event);  // what no control has handled: for windows and hooks
    void AddMessageHook();
    virtual bool OnFilesDropped(const YStringList& paths);  // with flags.accepts_dropped_files; true when taken

    void SetFocus();
    bool HasFocus() const;
    bool ContainsFocus() const;
    bool CanTakeFocus() const;
    YControl* GetFocusedControl() const;  // of its window
    bool WindowHasFocus() const;
    YControl* NextFocusable();
    YControl* PreviousFocusable();
    void FocusNext();
    void FocusPrevious();

    // A press captures the mouse and its release lets go; derived controls rarely need these.
    void CaptureMouse();
    void ReleaseMouse();
    bool HasMouseCapture() const;
    bool WindowHasMouseCapture() const;
    virtual void OnCaptureLost();  // taken away by the system, or by hiding; a MouseLeave message follows
    virtual void OnMouseEnter();
    virtual void OnMouseLeave();
    struct MouseState {
        bool inside = false;
        bool left_pressed = false, right_pressed = false, middle_pressed = false;

        bool AnyPressed() const { return left_pressed || right_pressed || middle_pressed; }
    } mouse;

    // `point` is in the control's coordinates. A cursor that is put into `own` is shown in place of the style's.
    virtual YStdCursor GetCursorAt(YPoint point, YCursor*& own);
    void UpdateMouseCursor();
    YKeyFlags GetKeyState() const;
    YPoint GetMousePosition() const;  // in the window
    YPoint GetMousePositionInControl() const { return ToControl(GetMousePosition()); }
    YPoint SetMousePosition(YPoint point);  // in the control; answers where the pointer really is afterwards
    YPoint ToControl(YPoint in_window) const { return in_window - window_origin_; }
    YPoint GetScreenOrigin() const;

    bool ContainsPoint(YPoint in_window) const;
    YControl* GetChildAt(YPoint in_window) const;  // the first, though later ones paint over it; none on a size grip
    YControl& GetDeepestChildAt(YPoint in_window);
    bool IsInCaption(YPoint point);

    // --- Windows. Asked of another control, the questions are about its window. ---

    // For the constructors of windows. An application window has a place in the task bar.
    void InitializeWindow(YControl* owner, const YString& caption, bool application_window = true, YPoint place = {},
                          YSize size = {1, 1});
    void CreateWindow();  // for an editor, whose tree outlives its windows
    void DestroyOSWindow();
    bool HasOSWindow() const;
    bool IsOSWindowVisible() const;
    YWindowData& WindowData() const { return *window_->window_data_; }  // ui/gui/window_data.h

    YControl* GetOwnerWindow() const;
    void SetOwnerWindow(YControl* owner);

    void Show();
    void Hide();
    // Returns when the window is closed. Meanwhile the tick goes on and the owner takes no input; any control may be
    // gone afterwards, this window too. Without an argument the owner stays who it is.
    virtual YModalValue ShowModal(YControl* owner);
    YModalValue ShowModal() { return ShowModal(GetOwnerWindow()); }
    virtual void ShowModeless(YControl* owner);
    void ShowModeless() { ShowModeless(GetOwnerWindow()); }
    bool IsDialog() const;  // shown by one of these two, and not yet closed
    YModalValue GetModalValue() const;
    void EndModal(YModalValue value);  // the first value holds
    void RequestClose();               // as the user does it
    virtual bool OnCloseRequest();     // false refuses that
    void Close();                      // a dialog with Cancel
    void CloseNow();
    virtual void OnClosed();

    void ActivateWindow();
    bool IsInputAllowed() const { return !FindBlockingWindow(); }
    YControl* FindBlockingWindow() const;
    YControl* FindModalOwned() const;
    void ProcessWindowMessages();      // handles the messages that wait, and doesn't sleep
    void FlushMessagesOfThisWindow();  // the same, while no other window takes the mouse

    bool IsMovable() const { return flags.movable && !flags.size_only_resizing; }
    bool IsResizable() const { return flags.resizable_horizontally || flags.resizable_vertically; }
    bool IsMaximized() const;
    bool CanMinimize() const;
    void Maximize();
    void Restore();
    void ToggleMaximized();
    void Minimize();

    YRect GetWorkArea() const;              // of the monitor that holds the window's centre
    void MoveWindow(YPoint place);          // as near as the work area allows
    void KeepOnMonitor(YSize former_size);  // one that has grown: in the work area of the one that held its centre
    void SetWindowPosition(YPoint place);
    void SetWindowRect(const YRect& rect);
    virtual void SetWindowSize(YSize size);  // at least its minimal size
    void SetSizeFromHost(YSize size);        // a host may make an embedded window larger than the screen
    void AdaptToStyle();                     // after a change of the style: scales the window's size by the new zoom
    void CenterOnScreen();
    void ReadWindowPosition();
    void KeepWindowInsideScreen();
    virtual void ForwardToPlugin(YSize) {}  // an editor tells its host of its new size

    virtual YEdges GetResizeEdges(YPoint point);
    virtual void BeginResize(YPoint point, YEdges edges);
    virtual void BeginMove(YPoint point);

    // --- State files: how the user left a window ---

    virtual bool SaveState(YXMLItem& state);  // false when there was nothing to save
    virtual void LoadState(YXMLItem& state);
    virtual void ResetState() {}  // in place of LoadState where the file has nothing for the control
    // Whether the three may touch what the control edits (a value, a check, a text, a colour, a curve). Every control
    // that edits something asks this first.
    bool SavesValues() const { return window_->flags.save_values; }
    void MarkStateModified();
    bool PropagateStateModified();
    YString GetStateFilePath() const;
    void SaveStateFile();
    void LoadStateFile();

    // --- Help and manual (gui/documentation/ has what reads these) ---

    const YString& GetHelp() const { return help_; }
    void SetHelp(const YString& markup) { help_ = markup; }
    virtual bool HasHelpContent() const { return false; }  // beyond its help text
    virtual void GenerateDoc(YXMLItem& doc);
    virtual void ShowHelp(YHelpReason reason, YControl* subject);
    void OnHelpButtonClick();
    void OnHelpButtonRightClick();
    virtual void PrepareForDocumentation();
    virtual void GenerateDocCallback(YDocumentationContext&) {}
    void GetScreenshot(YBitmap& picture);  // of its window

private:
    friend class YLayout;
    friend class YWindowData;

    // A literal that is forwarded no longer becomes a YString by itself.
    template <typename Argument>
    static decltype(auto) HandOn(Argument&& argument) {
        if constexpr (std::is_same_v<std::decay_t<Argument>, const char*>) {
            return YString::Widen(argument);
        } else {
            return std::forward<Argument>(argument);
        }
    }
    YLayout& AdoptLayout(std::unique_ptr<YLayout> layout);
    void JoinWindow(YControl& window);
    void ReleaseFromStyle();
    void NotifyWithdrawn(YSystemEvent::Kind how);  // to the subtree

    enum class SizePass { Minimal, Adapt };
    YSize ComputeOuterSize(SizePass pass);
    YSize MeasureClientControl(SizePass pass, YSize at_least);
    void RefreshCollapsedSize();
    bool HasHelpToShow() const;
    void MeasureWindow();
    void LayoutClientArea();
    void ComputeVisibleRect();

    void PerformPaintDispatch();
    YRect PropagateDirtyRectangles(const YRect& from_parent);
    void PaintTree();

    bool Deliver(const YSystemEvent& event);
    bool RouteMouseMessage(const YSystemEvent& event, YControl* target);
    bool FinishMessage(const YSystemEvent& event);
    bool RaiseShortcut(const YSystemEvent& event, YShortcutScope scope);
    void UpdateStateFromMessage(const YSystemEvent& event);
    void RaiseClickEvents(const YSystemEvent& event);
    void PostIfInside(YEvent<YOnClickParams>& click, YPoint point);
    void ForgetPresses();
    void InvalidateForMouse();

    void SendMouseNotice(YSystemEvent::Kind kind);
    void TrackMouse(YPoint point);
    void SetHoverChild(YControl* child);
    void ClearCaptureChain();
    void ChooseCursor(YPoint point);
    void GiveUpMouse();
    YControl* FocusPathChild() const;
    void SetInitialFocus();
    void GiveUpFocus();
    bool AnswerHelpKey(const YSystemEvent& event);
    YSize LargestWindowSize(YSize screen) const;

    void BecomeWindow();
    void CreateSystemWindow(bool application_window, bool place_later);
    void BeginDialog(YControl* owner);
    void HideAndActivateOwner();
    void CloseForGood();
    bool CanBeSized() const;
    bool IsOnSizeGrip(YPoint in_window) const;
    bool DragTo(YPoint point);
    bool EndDrag(YPoint point);
    void ResizeTo(YPoint point, bool live);
    YRect ComputeResizeRect(YPoint point) const;
    void LoadCaptionButtons(const YXMLItem& state);
    void LoadWindowPlace(const YXMLItem& state);

    YString id_;
    YControl* parent_;
    YControl* window_;
    std::vector<YControl*> children_;           // owned: each enters in its constructor and leaves in its destructor
    std::unique_ptr<YWindowData> window_data_;  // only a root has one

    bool visible_ = true;
    bool enabled_ = true;
    bool collapsed_ = false;
    bool layout_placed_ = false;
    bool state_modified_ = false;

    YControlType control_type_ = YControlType::Control;
    YCaptionType caption_type_ = YCaptionType::None;
    uint8_t caption_button_flags_ = kYAllCaptionButtons;
    YString caption_text_;
    std::unique_ptr<YContent> caption_content_;
    std::vector<std::unique_ptr<YCaptionButton>> caption_buttons_;
    YString help_;

    YSize size_;
    YSize collapsed_size_;                        // 0: as large as ever in that direction
    std::optional<YWindowGrowth> window_growth_;  // when this control last expanded
    YPoint window_origin_;
    YRect client_rect_, content_rect_, visible_rect_;
    YRect placement_rect_;  // the content rectangle before the layouts took their parts

    std::vector<std::unique_ptr<YLayout>> layouts_;
    YLayout* placing_layout_ = nullptr;
    YWeak<YControl> client_control_;

    YRect dirty_rect_;  // what has been invalidated since the last paint
    YRect paint_rect_;  // what the paint under way covers

    YWeak<YControl> hover_child_, capture_child_;
};

// The plain container: the element "control".
using YControlContainer = YControl;

// A control that is the root of its tree, with a window of its own on the screen.
class YWindow : public YControl {
public:
    YWindow(YControl* owner, const YString& id, const YString& caption) : YControl(nullptr, id) {
        InitializeWindow(owner, caption);
    }
};

// While it lives, changes in the control's window lay out and repaint nothing. Actualise afterwards.
class YActualiseGuard {
public:
    explicit YActualiseGuard(const YControl& control);
    ~YActualiseGuard();
    YActualiseGuard(const YActualiseGuard&) = delete;
    YActualiseGuard& operator=(const YActualiseGuard&) = delete;

private:
    YWeak<YControl> window_;
    bool was_actualised_;
};

void YSetControlsEnabled(std::initializer_list<YControl*> controls, bool enabled);  // null ones are passed over
