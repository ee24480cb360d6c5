#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/core/threads/gui_thread.h"
#include "base/core/threads/timer.h"
#include "ui/windowing/click_counter.h"
#include "ui/windowing/second_enter.h"
#include "ui/windowing/system_window.h"

class YGlDevice;

// The layer between the controls and the display: it makes windows, and knows which one is active, which has the mouse,
// and what is a double click. It connects when it first has to, and anew after a loss. There is one at a time; it lives
// on the GUI thread and longer than its windows.
class YWindowSystem final : private YGuiThread::Source {
public:
    YWindowSystem();
    ~YWindowSystem();
    YWindowSystem(const YWindowSystem&) = delete;
    YWindowSystem& operator=(const YWindowSystem&) = delete;

    // Tests replace these.
    static inline std::function<std::unique_ptr<YDisplay>()> Connect = YDisplay::Connect;
    static inline bool LiveResizing = true;  // off: a frame shows the new size while an edge is dragged
    static bool (*MayHaveGpu)();

    struct Description {
        uint32_t kind = 0;
        YString name, notice;
    };
    static constexpr uint32_t kReportsMouseLeave = 1, kResizesLive = 2;
    static uint32_t GetCapabilities() { return kReportsMouseLeave | (LiveResizing ? kResizesLive : 0); }
    static Description GetDescription() { return {0, "X11 window-system", {}}; }
    bool HasDisplay();

    // Never null. A window that is placed later starts at 0, 0 and leaves its position to its parent.
    std::unique_ptr<YSystemWindow> CreateWindow(YWindowClient& client, const YString& caption, bool application_window,
                                                YPoint position, YSize size, bool place_later);
    YControl* GetActiveControl() const;
    YRect GetWorkArea(std::optional<YPoint> near = {});  // without a point: of the primary monitor
    void DrawDragFrame(YPoint position, YSize size);     // by inversion: the same call takes it away

    // --- input ---
    YPoint GetCursorPos();  // on the screen
    YKeyFlags GetKeyState();
    void SetInputEnabled(bool mouse, bool keyboard);  // without the keyboard, keys are dropped here
    // The clients drop mouse events themselves, as these two say.
    bool IsMouseEnabled() const { return mouse_enabled_; }
    bool IsSwallowingClicks() const;  // for 100 ms after a window was hidden
    // For a change that brings other controls under the pointer: a double click that caused it isn't meant for them.
    void DropSecondPress() { clicks_.DropSecondPress(); }

    // --- loops ---
    bool CanRunModal() { return !YGuiThread::IsUnwinding() && HasDisplay(); }  // else a dialog needn't show at all
    int32_t ProcessPendingMessages() { return YGuiThread::RunPending(); }
    void RunMessageLoop();
    void QuitMessageLoop();  // cancels the modal runs too

private:
    friend class YSystemWindow;
    using Weak = YSystemWindow::Weak;

    struct ModalLoop {
        Weak window;
        const std::function<bool()>& ended;
        bool cancelled = false;
        bool hidden_early = false;

        bool IsOver() const { return cancelled || window.expired() || ended(); }
    };
    // Where the pointer was when the event that is being handled happened.
    struct EventPointer {
        YPoint on_screen, in_window;
        const YSystemWindow* window;
        YKeyFlags key_flags;
    };
    struct WaitingPress {
        Weak window;
        YDisplayEvent event;
    };

    bool DispatchOne() override;
    int Descriptor() const override;
    void Dispatch(YSystemWindow& window, const YDisplayEvent& event);
    bool TellOneHostSize();
    bool PaintOne();
    bool HideOneEndedDialog();
    void LoseDisplay();
    bool RunModalLoop(YSystemWindow& window, const std::function<bool()>& ended);

    // window_system_surfaces.cpp
    std::shared_ptr<YWindowSurface> MakeSurface(YSystemWindow& window);
    std::shared_ptr<YWindowSurface> MakeGlSurface(const YNativeSurface& window, bool even_emulated);

    // window_system_input.cpp
    void OnButtonDown(YSystemWindow& window, const YDisplayEvent& event);
    void OnButtonUp(YSystemWindow& window, const YDisplayEvent& event);
    void OnMotion(YSystemWindow& window, const YDisplayEvent& event);
    void DeliverPress(YSystemWindow& window, const YDisplayEvent& event);
    int32_t DeliverMouse(YSystemWindow& window, YSystemEvent::Kind kind, const YDisplayEvent& event);
    void OnKey(YSystemWindow& window, const YDisplayEvent& event);
    void OfferToHost(YSystemWindow& window, const YDisplayEvent& key, bool taken, bool repeated);
    void ReportLeave(YSystemWindow& window);
    void LoseCapture();
    YPoint LocateEvent(const YSystemWindow& window, const YDisplayEvent& event);

    // window_system_focus.cpp
    void Activate(YSystemWindow& window);
    void SetActive(YSystemWindow* window);
    void OnFocusIn(YSystemWindow& window);
    void OnFocusOut();
    void OnFocusOutDelayOver();
    void OnFocusStayedAway();
    bool IsFocusOnlyFollowingThePointer();
    void RegainFocus();
    void LoseFocusToOtherProgram();
    void OnShown(YSystemWindow& window);
    void OnHidden(YSystemWindow& window);
    void UpdateGrab();

    std::unique_ptr<YDisplay> display_;
    std::shared_ptr<YGlDevice> gl_device_;  // from the first window that it draws; goes before the display
    std::vector<YSystemWindow*> windows_;   // in the order in which they were shown
    int64_t paint_count_ = 0;
    std::vector<ModalLoop*> modal_loops_;
    bool quitting_ = false;

    YSystemWindow* active_ = nullptr;
    bool active_knows_ = false;  // it has had its Focus event
    bool focus_is_elsewhere_ = true;
    int64_t focus_left_at_ = 0;
    bool focus_left_by_itself_ = false;
    std::optional<int64_t> pressed_at_;  // until the focus leaves, which may be the host's answer
    YTimer focus_out_delay_;
    bool focus_stayed_away_ = false;  // after the delay; an event that still waits may bring the focus back

    YSystemWindow* capture_ = nullptr;
    YSystemWindow* grab_ = nullptr;
    Weak left_while_captured_;
    std::optional<EventPointer> event_pointer_;
    std::optional<WaitingPress> waiting_press_;
    YClickCounter clicks_;
    YSecondEnter second_enter_;
    std::optional<int64_t> hidden_at_;
    uint32_t held_key_ = 0;               // the scan code of the one that last went down
    uint32_t forwarded_key_ = 0;          // the same, if the host has passed it on and nothing has come since
    std::vector<uint32_t> keys_of_host_;  // scan codes that went down there, and go up there
    bool mouse_enabled_ = true, keyboard_enabled_ = true;
};
