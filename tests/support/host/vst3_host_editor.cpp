/*
 * Plays the host's part around the plug-in's editor: makes the view, gives it a frame, and passes
 * on sizes, keys and time. Frame is what the view calls back, for a new size or a timer. No timer
 * runs by itself here: Idle calls those that are registered, after it has handed the controller
 * its waiting values.
 */
#include "support/host/vst3_host.h"

using namespace Vst3;

class VST3Host::Frame final : public Counted<IPlugFrame, IRunLoop> {
public:
    explicit Frame(VST3Host& host) : host_(host) {}

    // By the letter: the host compares the view's present size with the new one, and only then acts.
    tresult resizeView(IPlugView* view, ViewRect* size) override {
        const Size wanted{size->right - size->left, size->bottom - size->top};
        if (host_.EditorSize() == wanted) return kResultOk;
        if (!host_.on_size_request(wanted)) return kResultFalse;
        return view->onSize(size);
    }
    tresult registerEventHandler(IEventHandler*, int) override { return kNotImplemented; }
    tresult unregisterEventHandler(IEventHandler*) override { return kNotImplemented; }
    // Ignores the interval, as each Idle fires every timer once.
    tresult registerTimer(ITimerHandler* handler, uint64_t) override {
        host_.timers.push_back(Hold(handler));
        return kResultOk;
    }
    tresult unregisterTimer(ITimerHandler* handler) override {
        std::erase_if(host_.timers, [handler](const auto& timer) { return timer.get() == handler; });
        return kResultOk;
    }

private:
    VST3Host& host_;
};

// Makes the view on first use, so even asking for the size creates one.
IPlugView* VST3Host::View() {
    if (!view_) view_ = Adopt(controller->createView(kEditorView));
    return view_.get();
}

std::optional<Host::Size> VST3Host::EditorSize() {
    ViewRect rect;
    if (!View() || view_->getSize(&rect) != kResultOk) return {};
    return Size{rect.right - rect.left, rect.bottom - rect.top};
}

bool VST3Host::OpenEditor(uintptr_t parent) {
    // The frame has to be there before the view is attached, since a plug-in may look for the run
    // loop and register its timers during attached.
    return View() && view_->setFrame(Adopt(new Frame(*this)).get()) == kResultOk &&
           view_->attached(reinterpret_cast<void*>(parent), kPlatformTypeX11EmbedWindowID) == kResultOk;
}

void VST3Host::CloseEditor() {
    if (!view_) return;
    view_->removed();
    view_->setFrame(nullptr);
    view_.reset();
}

void VST3Host::Idle() {
    std::map<ParamID, double> values;
    {
        const std::lock_guard guard(mutex_);
        // Swaps the values out, so that the controller is called without the lock: an edit that it
        // reports in return ends in NoteForController, which takes the same mutex.
        values.swap(for_controller_);
    }
    for (const auto& [id, value] : values) controller->setParamNormalized(id, value);
    // Goes through a copy, because a timer may register or unregister others while it runs.
    for (const auto& timer : std::vector(timers)) timer->onTimer();
    StoreEdits();
}

void VST3Host::ResizeEditor(Size size) {
    ViewRect rect{0, 0, size.first, size.second};
    if (view_) view_->onSize(&rect);
}

bool VST3Host::SendKey(char16_t character, int virtual_key, bool down) {
    const auto key = static_cast<int16_t>(virtual_key);
    // Counts as handled only if the plug-in says kResultTrue; no modifier keys are passed.
    return View() && (down ? view_->onKeyDown(character, key, 0) : view_->onKeyUp(character, key, 0)) == kResultTrue;
}
