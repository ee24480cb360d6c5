#include "ui/windowing/window_system.h"

#include <algorithm>
#include <utility>

#include "base/core/boundary.h"
#include "base/core/system_path.h"
#include "ui/windowing/pixel_geometry.h"

YWindowSystem::YWindowSystem() : focus_out_delay_([this] { OnFocusOutDelayOver(); }) { YGuiThread::SetSource(this); }

YWindowSystem::~YWindowSystem() { YGuiThread::SetSource(nullptr); }

bool YWindowSystem::HasDisplay() {
    if (!display_) display_ = Connect();
    return display_ && !display_->IsBroken();
}

std::unique_ptr<YSystemWindow> YWindowSystem::CreateWindow(YWindowClient& client, const YString& caption,
                                                           bool application_window, YPoint position, YSize size,
                                                           bool place_later) {
    const YRect rect = YRect::At(place_later ? YPoint{} : position, size);
    return std::unique_ptr<YSystemWindow>(
        new YSystemWindow(*this, client, caption, application_window, rect, place_later));
}

YControl* YWindowSystem::GetActiveControl() const { return active_ ? active_->client_.WindowControl() : nullptr; }

YRect YWindowSystem::GetWorkArea(std::optional<YPoint> near) {
    if (!HasDisplay()) return YRect::Of({1920, 1080});  // a size may be asked for where nothing can be shown
    return YFromPixels(display_->WorkArea(near ? std::optional(YToPixels(*near)) : std::nullopt));
}

void YWindowSystem::DrawDragFrame(YPoint position, YSize size) {
    constexpr int kThickness = 4;
    if (!display_) return;
    for (int i = 0; i < kThickness; ++i) {
        const YRect frame = YRect::At(position, size + YSize{1, 1}).Deflated(i);
        if (!frame.IsEmpty()) display_->InvertFrame(YToPixels(frame));
    }
}

// --- loops ---

bool YWindowSystem::RunModalLoop(YSystemWindow& window, const std::function<bool()>& ended) {
    if (!window.native_ || !CanRunModal()) return ended();
    ModalLoop loop{window.self_, ended};
    const YModalRun run(window.Editor(), [&loop] { loop.cancelled = true; });
    struct Entry {
        ~Entry() { loops.pop_back(); }
        std::vector<ModalLoop*>& loops;
    };
    modal_loops_.push_back(&loop);
    const Entry entry{modal_loops_};
    event_pointer_.reset();
    YGuiThread::RunUntil([&loop] { return loop.IsOver(); });
    return !loop.window.expired() && ended();
}

void YWindowSystem::RunMessageLoop() {
    const YModalRun run(nullptr, [this] { quitting_ = true; });
    YGuiThread::RunUntil([this] { return quitting_; });
    quitting_ = false;
}

void YWindowSystem::QuitMessageLoop() { YModalRun::CancelAll(); }

int YWindowSystem::Descriptor() const { return display_ && !display_->IsBroken() ? display_->Descriptor() : -1; }

bool YWindowSystem::DispatchOne() {
    event_pointer_.reset();
    if (!display_) return false;
    if (HideOneEndedDialog()) return true;
    if (const auto press = std::exchange(waiting_press_, std::nullopt)) {
        if (YSystemWindow* window = press->window.lock().get()) DeliverPress(*window, press->event);
    } else if (const std::optional<YDisplayEvent> event = display_->NextEvent()) {
        const auto window = std::ranges::find(windows_, event->window, [](auto* w) { return w->native_.get(); });
        if (window != windows_.end()) YGuardBoundary([&] { Dispatch(**window, *event); });
    } else if (display_->IsBroken()) {
        LoseDisplay();
    } else if (std::exchange(focus_stayed_away_, false)) {
        OnFocusStayedAway();
    } else {
        return TellOneHostSize() || PaintOne();
    }
    event_pointer_.reset();
    return true;
}

void YWindowSystem::Dispatch(YSystemWindow& window, const YDisplayEvent& event) {
    using Kind = YDisplayEvent::Kind;
    if (!window.visible_ && event.kind != Kind::Destroyed) return;  // it was on its way when the window was hidden
    switch (event.kind) {
        case Kind::ButtonDown: return OnButtonDown(window, event);
        case Kind::ButtonUp: return OnButtonUp(window, event);
        case Kind::Motion: return OnMotion(window, event);
        case Kind::Wheel: DeliverMouse(window, YSystemEvent::MouseWheel, event); return;
        case Kind::PointerLeft: return ReportLeave(window);
        case Kind::KeyDown:
        case Kind::KeyUp: return OnKey(window, event);
        case Kind::FocusIn: return OnFocusIn(window);
        case Kind::FocusOut: return OnFocusOut();
        case Kind::Exposed: return window.Expose(YFromPixels(event.rect));
        case Kind::Configured:
            window.rect_ = window.GetRect();
            if (!window.IsEmbedded()) return window.client_.HandlePlaced(window.rect_);
            window.size_from_host_ = window.rect_.Size();
            return;
        case Kind::CloseRequest: return window.client_.HandleCloseRequest();
        case Kind::FilesDropped: {
            YStringList paths;
            for (const std::string& file : event.files) paths.Append(YFromSystemPath(file));
            return window.client_.HandleDroppedFiles(paths, LocateEvent(window, event));
        }
        case Kind::HostChanged:
            if (grab_) LoseFocusToOtherProgram();
            return;
        case Kind::HostResized:
            if (!window.follows_parent) return;
            window.size_from_host_ = YFromPixels(event.rect).Size();
            if (window.size_from_host_ == window.rect_.Size()) window.size_from_host_.reset();  // the host agrees
            return;
        case Kind::Destroyed: return window.LoseNative();
    }
}

// The last size is the one that holds. During a drag it may be the late answer to one of the window's own wishes, and
// another one is on its way.
bool YWindowSystem::TellOneHostSize() {
    const auto resized = std::ranges::find_if(windows_, [this](const YSystemWindow* window) {
        return window->size_from_host_ && window->on_host_resized && window != capture_;
    });
    if (resized == windows_.end()) return false;
    YSystemWindow& window = **resized;
    const YSize size = *window.size_from_host_;
    window.size_from_host_.reset();
    YGuardBoundary([&] { window.on_host_resized(size); });
    return true;
}

// In turn: where painting is slow, an editor with moving meters is dirty again as soon as it has been painted, and its
// menus and dialogs would wait for ever.
bool YWindowSystem::PaintOne() {
    if (display_->IsSendingPicture()) return false;
    YSystemWindow* next = nullptr;
    for (YSystemWindow* window : windows_) {
        const bool hidden_by_host = window->IsEmbedded() && window->IsMinimized();  // some hosts never close an editor
        if (!window->visible_ || hidden_by_host || window->painting_ || window->dirty_.IsEmpty()) continue;
        if (!next || window->last_paint_ < next->last_paint_) next = window;
    }
    if (!next) return false;
    next->last_paint_ = ++paint_count_;
    next->Paint();
    return true;
}

bool YWindowSystem::HideOneEndedDialog() {
    for (size_t i = 0; i + 1 < modal_loops_.size(); ++i) {
        ModalLoop& loop = *modal_loops_[i];
        if (loop.hidden_early || loop.window.expired() || !loop.IsOver()) continue;
        loop.hidden_early = true;
        YWindowClient& client = loop.window.lock()->client_;
        client.HandleEarlyModalEnd();
        return true;
    }
    return false;
}

// One window a turn, since their handlers may destroy the others.
void YWindowSystem::LoseDisplay() {
    YModalRun::CancelAll();
    const auto has_native = [](const YSystemWindow* window) { return window->native_ != nullptr; };
    const auto left = std::ranges::find_if(windows_, has_native);
    if (left != windows_.end()) return (*left)->LoseNative();
    gl_device_.reset();
    display_.reset();
}
