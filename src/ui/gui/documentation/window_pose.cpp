/*
 * Brings a control and its descendants into a state fit for a picture, and puts them back
 * afterwards. In documentation mode the constructor records each control, prepares them and lets
 * ticks run for a while; in other modes it only checks that the control is shown. Ticks can delete
 * controls, so they are held weakly and tested before use.
 */
#include "ui/gui/documentation/window_pose.h"

#include "base/core/boundary.h"
#include "base/core/exception.h"
#include "base/core/threads/gui_thread.h"
#include "ui/gui/control/control.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"
#include "ui/windowing/system_window.h"

namespace {

constexpr int64_t kSettlingTime = 2500;  // ms

// False when the editor is being closed.
bool Settle(const YControl& control) {
    bool cancelled = YGuiThread::IsUnwinding();
    // The callback writes to the flag above, which therefore has to be declared before the run and
    // outlive it.
    const YModalRun run(control.WindowData().system_window->Editor(), [&] { cancelled = true; });
    const int64_t end = YGuiThread::Now() + kSettlingTime;
    YGuiThread::RunUntil([&] { return cancelled || YGuiThread::Now() >= end; });
    return !cancelled;
}

}  // namespace

YWindowPose::YWindowPose(YControl& control) {
    YWeak<YControl> shown(control.HasOSWindow() ? &control : nullptr);
    if (shown && YWindows::DocumentationMode) {
        // This has to come before the preparation, which changes the values that are recorded.
        Remember(control);
        window_size_ = control.Window().GetSize();
        control.PrepareForDocumentation();
        control.Window().RecomputeMinimalSize();
        control.Window().SetWindowSize(window_size_);
        if (!Settle(control)) shown = nullptr;
        // Ticks have run since the first call, so it is repeated for what they changed. The weak
        // pointer is tested first because they may have deleted the control.
        if (shown) control.PrepareForDocumentation();
    }
    if (shown && control.IsVisible()) return;
    // A constructor that throws gets no destructor call, so the former state must be put back
    // here. With nothing recorded this does nothing.
    Restore();
    YRequireAlive(nullptr);
}

void YWindowPose::Remember(YControl& control) {
    // Parents come before their children, so the first entry is the posed control itself. With
    // collapse_when_off no collapse is recorded, and Restore sets only the switch.
    former_.push_back({&control, control.IsShownCollapsed() && !control.flags.collapse_when_off,
                       control.HasEnabledFlag(), control.flags.switched_on, control.flags.auto_save_state});
    if (auto* posing = dynamic_cast<YPosingControl*>(&control)) former_.back().restore_own = posing->RememberPose();
    for (YControl* child : control.Children()) Remember(*child);
}

void YWindowPose::Restore() {
    YGuardBoundary([this] {
        if (former_.empty() || !former_.front().control) return;
        YControl& window = former_.front().control->Window();
        {
            // One change of size: a host's late answer to a size on the way would be taken for the user's wish.
            const YActualiseGuard guard(window);
            for (const Former& former : former_) {
                if (!former.control) continue;
                former.control->flags.switched_on = former.switched_on;
                former.control->flags.auto_save_state = former.auto_save_state;
                former.control->SetEnabled(former.enabled);
                // Only those that were collapsed are touched; the others stay unfolded.
                if (former.collapsed) former.control->SetCollapsed(true);
                if (former.restore_own) former.restore_own();
            }
            window.RecomputeAllSizes();
            window.StoreSize(window_size_);
        }
        // The guard's scope has ended by now, and the window is brought up to date once for all
        // the changes.
        window.Actualise();
    });
}

void YRequireAlive(const YWeak<YControl>& control) {
    if (!control) throw YException("Window has been unexpectedly closed.");
}
