#include "ui/gui/caption_button.h"

#include "ui/gui/control/control.h"

void YCaptionButton::Click(bool switched) {
    const YWeak alive(this);
    state.Set(stateful && switched);
    StateChanged();
    if (alive) OnClick.Raise({.sender = this, .item = this});
}

YCaptionButtonEnable::YCaptionButtonEnable(YValueBinding<bool> its_state, YControl* target, Mode mode, YContent shown)
    : YCaptionButton("Enable", std::move(shown), true, its_state), target_(target), mode_(mode) {
    if (target_) Apply();
}

void YCaptionButtonEnable::Apply() {
    if (mode_ == Mode::SwitchOn) {
        target_->flags.switched_on = state.Get();
    } else {
        target_->SetEnabled(state.Get());
    }
}

void YCaptionButtonEnable::StateChanged() {
    if (!target_) return;
    const YWeak<YControl> target = target_;
    const bool was_collapsed = target->IsShownCollapsed();
    Apply();
    if (!target) return;
    if (target->IsShownCollapsed() == was_collapsed) return target->Actualise();
    target->MarkMinimalSizesComputed(false);
    target->Window().Actualise();
}
