#pragma once

#include <optional>

#include "ui/gui/control/control.h"
#include "ui/gui/zoomed_size.h"
#include "ui/windowing/window_client.h"

class YSystemWindow;

// What only the root of a tree of controls has. It also answers the window system for that tree.
class YWindowData final : public YWindowClient {
public:
    explicit YWindowData(YControl& window);
    ~YWindowData();

    std::unique_ptr<YSystemWindow> system_window;  // null until InitializeWindow or CreateWindow
    std::unique_ptr<YRenderer> renderer;
    // Painted in place of the style's background. Such a window isn't shaped by the style, nor sized by its edges.
    const YBitmap* background_bitmap = nullptr;
    int32_t resize_border_width = 6;
    bool has_focus = false;

    void FlushInvalidation();  // hands the area to repaint over to the window system

private:
    friend class YActualiseGuard;
    friend class YControl;

    struct Drag {
        YEdges edges = kYNoEdge;  // none: the window is moved
        YPoint grip{};            // where the pointer holds it, from the window's corner or the dragged edges
        YRect frame{};            // on the screen, where resizing isn't live
    };

    YControl* WindowControl() override { return &window_; }
    YWindowTraits WindowTraits() override;
    int32_t HandleEvent(const YSystemEvent& event) override;
    void HandleMouseLeft() override;
    void HandleCaptureLost() override;
    void HandleDroppedFiles(const YStringList& paths, YPoint position) override;
    void HandlePaint(bool everything) override;
    void HandleNoGpu() override;
    void HandlePlaced(const YRect& on_screen) override;
    void HandleCloseRequest() override { window_.RequestClose(); }
    void HandleEarlyModalEnd() override { window_.Hide(); }

    bool HandleMouse(const YSystemEvent& event);
    bool DeliverWheel(YControl& under_pointer, YSystemEvent notch);
    void SetCapture(bool on);
    void DropDrag();
    void ChooseRenderer();
    std::vector<YWeak<YControl>> OwnedWindows() const;

    // Scrolling slides values under the pointer, which the next notch must not change. So the wheel stays with the
    // control that took its first notch until the pointer moves on purpose or a button is pressed.
    struct WheelTurn {
        YWeak<YControl> control;
        YPoint place;  // of the last notch: a hand drifts while it scrolls far
    };

    // A change of the style's zoom scales the window. While changes follow each other, each scales the size that the
    // window had before the first one, so that going back to the first zoom restores that size exactly. The series ends
    // as soon as the window has another size than the last change gave it.
    struct Restyling {
        YZoomedSize before;
        YSize size_after{};
        int64_t time = 0;
    };

    YControl& window_;
    YStyle* style_ = nullptr;  // null: the GUI manager's
    YWeak<YControl> owner_;
    YWeak<YControl> focused_;
    std::vector<YWeak<YControl>> message_hooks_;
    YRect invalid_;  // since the last tick
    std::optional<Drag> drag_;
    std::optional<WheelTurn> wheel_turn_;
    std::optional<Restyling> restyling_;
    YSize zoom_;            // the style's, when the window was last laid out
    YSize size_from_host_;  // may be larger than the screen
    YModalValue modal_value_ = YModalValue::None;

    bool accelerated_ = false;  // the renderer is the one for the graphics card
    bool actualised_ = false;
    bool minimal_sizes_computed_ = false;
    bool state_loaded_ = false;
    bool position_restored_ = false;
    bool shown_ = false;  // also while it is hidden with its owner
    bool dialog_ = false;
    bool in_modal_loop_ = false;
    bool captured_ = false;
    bool dying_ = false;  // the derived control is gone, so its children hear nothing more
};
