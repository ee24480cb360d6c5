#include "audio/formats/vst3/editor_view.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "base/core/boundary.h"

namespace Vst3 {

namespace {

constexpr uint64_t kTimerPeriod = 15;  // ms

tresult Answer(bool yes) { return yes ? kResultTrue : kResultFalse; }

}  // namespace

// An object of its own, so that the host's reference to it doesn't keep the view alive.
class YAudioPluginVST3Adapter::YEditor::Timer final : public Counted<ITimerHandler> {
public:
    explicit Timer(YEditor& view) : view(&view) {}

    void onTimer() override {
        if (view) YGuardBoundary([this] { Hold(view)->CallHost(); });
    }

    YEditor* view;
};

YAudioPluginVST3Adapter::YEditor::YEditor(YAudioPluginVST3Adapter& adapter)
    : adapter_(Hold(&adapter)), instance_(adapter.instance_) {}

YAudioPluginVST3Adapter::YEditor::~YEditor() {
    YGuardBoundary([this] { Withdraw(); });
}

// --- coming and going ---

tresult YAudioPluginVST3Adapter::YEditor::isPlatformTypeSupported(const char* type) {
    return Answer(type && std::string_view(type) == kPlatformTypeX11EmbedWindowID);
}

tresult YAudioPluginVST3Adapter::YEditor::attached(void* parent, const char* type) {
    return YGuardBoundary(kResultFalse, [&] {
        if (isPlatformTypeSupported(type) != kResultTrue) return kResultFalse;
        if (YEditor* other = adapter_->attached_view_; other && other != this) other->Withdraw();
        if (!instance_.OpenEditor(reinterpret_cast<uintptr_t>(parent))) return kResultFalse;
        adapter_->attached_view_ = this;
        StartTimer();
        return kResultOk;
    });
}

tresult YAudioPluginVST3Adapter::YEditor::removed() {
    return YGuardBoundary(kResultFalse, [&] {
        Withdraw();
        return kResultOk;
    });
}

void YAudioPluginVST3Adapter::YEditor::Withdraw() {
    StopTimer();
    frame_.reset();
    if (!IsAttached()) return;
    adapter_->attached_view_ = nullptr;
    instance_.CloseEditor();
    instance_.messages.EndGestures();
    adapter_->CallHost();
}

tresult YAudioPluginVST3Adapter::YEditor::setFrame(IPlugFrame* frame) {
    return YGuardBoundary(kResultFalse, [&] {
        frame_ = Hold(frame);
        if (IsAttached()) {
            StartTimer();
        } else {
            StopTimer();
        }
        if (frame && adapter_->plugin_->HostSetup().IsArdour()) BeginAtLeastSize();
        return kResultOk;
    });
}

// --- to the host ---

void YAudioPluginVST3Adapter::YEditor::StartTimer() {
    StopTimer();
    run_loop_ = Query<IRunLoop>(frame_.get());
    if (!run_loop_) return;
    timer_ = Adopt(new Timer(*this));
    run_loop_->registerTimer(timer_.get(), kTimerPeriod);
}

void YAudioPluginVST3Adapter::YEditor::StopTimer() {
    const auto timer = std::exchange(timer_, nullptr);
    if (!timer) return;
    timer->view = nullptr;
    std::exchange(run_loop_, nullptr)->unregisterTimer(timer.get());
}

void YAudioPluginVST3Adapter::YEditor::CallHost() {
    adapter_->CallHost();
    adapter_->TellArdourOfLatency();
    instance_.DeliverSizeRequest([this](YEditorSize size) {
        ViewRect rect{0, 0, size.width, size.height};
        const auto frame = frame_;
        asks_for_size_ = true;
        const bool granted = frame && frame->resizeView(this, &rect) == kResultOk;
        asks_for_size_ = false;
        return granted;
    });
}

// --- sizes and keys ---

// Ardour never makes its window smaller than the size that it hears first, before or right after it attaches the view.
// So that is a small one, and the timer then asks for the editor's own.
void YAudioPluginVST3Adapter::YEditor::BeginAtLeastSize() {
    constexpr YEditorSize kLeast{600, 360};  // not the editor's least one of now, which shrinks with its zoom
    const std::optional<YEditorSize> shown = instance_.GetEditorSize();
    if (!shown) return;
    host_size_ = kLeast;
    instance_.messages.RequestSize(*shown);
}

tresult YAudioPluginVST3Adapter::YEditor::getSize(ViewRect* size) {
    return YGuardBoundary(kResultFalse, [&] {
        if (!size) return kResultFalse;
        // A host that is asked for a new size compares it with this one, and does nothing when they are equal. So this
        // stays the former size from the user's drag until the host has answered.
        if (!asks_for_size_) {
            const std::optional<YEditorSize> shown = instance_.GetEditorSize();
            if (!shown) return kResultFalse;
            if (!instance_.messages.HasSizeRequest()) host_size_ = *shown;
        }
        *size = {0, 0, host_size_.width, host_size_.height};
        return kResultTrue;
    });
}

tresult YAudioPluginVST3Adapter::YEditor::onSize(ViewRect* size) {
    return YGuardBoundary(kResultFalse, [&] {
        if (!size) return kResultFalse;
        asks_for_size_ = false;
        host_size_ = {size->right - size->left, size->bottom - size->top};
        instance_.SetEditorSize(host_size_);
        return kResultTrue;
    });
}

tresult YAudioPluginVST3Adapter::YEditor::checkSizeConstraint(ViewRect* size) {
    return YGuardBoundary(kResultFalse, [&] {
        const std::optional<YEditorSize> minimum = size ? instance_.GetMinimalEditorSize() : std::nullopt;
        if (!minimum) return kResultFalse;
        size->right = std::max(size->right, size->left + minimum->width);
        size->bottom = std::max(size->bottom, size->top + minimum->height);
        // Qtractor has resized its window by now, and hands back what getSize tells it next.
        if (asks_for_size_) host_size_ = {size->right - size->left, size->bottom - size->top};
        return kResultTrue;
    });
}

tresult YAudioPluginVST3Adapter::YEditor::ProcessVST3Key(TChar key, int16_t key_code, bool down) {
    return YGuardBoundary(kResultFalse, [&] {
        const bool taken = instance_.ProcessKey(key, key_code, down);
        adapter_->CallHost();
        return Answer(taken);
    });
}

}  // namespace Vst3
