#include "ui/controls/basic/check_box.h"

#include "base/core/exception.h"
#include "base/core/text/format.h"
#include "ui/gui/xml_attributes.h"

namespace {

constexpr int kStateCount = 3;

YCheckBoxState ToState(int32_t number) { return static_cast<YCheckBoxState>(std::clamp(number, 0, kStateCount - 1)); }

}  // namespace

YCheckBox::YCheckBox(YControl* parent, const YString& id, YContent label, Variable state)
    : YControlContent(parent, id, std::move(label)) {
    state_.Bind(state);
    default_state = GetState();
    StoreState(default_state);
    flags.mouse_feedback = true;
    layout_ratio.height = 0;
    SetControlType(YControlType::CheckBox);
    ApplyStyleDefaultSizes();
}

YCheckBox::YCheckBox(YControl* parent, const YString& id, YContent label, YCheckBoxState state)
    : YCheckBox(parent, id, std::move(label)) {
    StoreState(state);
    default_state = GetState();
}

YCheckBoxState YCheckBox::GetState() const { return ToState(state_.Get()); }

bool YCheckBox::StoreState(YCheckBoxState state) {
    const bool changed = state_.Set(static_cast<int32_t>(state));
    if (changed) Invalidate();
    return changed;
}

void YCheckBox::SetStateVariable(Variable variable) {
    state_.Bind(variable);
    Invalidate();
    if (group_) group_->Select(*this);
}

void YCheckBox::SetStateVariable(YCheckBoxState state) {
    if (StoreState(state) && group_) group_->Select(*this);
}

void YCheckBox::Toggle() {
    const auto state = static_cast<int32_t>(GetState());
    SetStateVariable(ToState(three_state ? (state + 1) % kStateCount : state == 0));
    PostNotify();
}

const YContent* YCheckBox::GetStateImage(YCheckBoxState state) const {
    const auto index = static_cast<size_t>(state);
    if (index >= state_images.size()) throw YException("Invalid checkbox state to get image to.");
    return state_images[index] ? &*state_images[index] : nullptr;
}

bool YCheckBox::OnMessage(const YSystemEvent& event) {
    if (event.kind == YSystemEvent::LeftButtonDown) {
        if (ContainsPoint(event.position)) Toggle();
        return true;
    }
    if (!event.IsKey(YKey::Return)) return YControlContent::OnMessage(event);
    if (event.kind == YSystemEvent::KeyDown) Toggle();
    return true;
}

void YCheckBox::LoadFromXml(YXMLItem& element) {
    YControlContent::LoadFromXml(element);
    YReadAttribute(element, "threestate", three_state);
    if (const auto state = YIntegerAttribute(element, "default")) default_state = ToState(*state);
    if (const auto state = YIntegerAttribute(element, "check")) SetStateVariable(ToState(*state));
    YReadAttribute(element, "radiobutton", radio_button);
}

bool YCheckBox::SaveState(YXMLItem& state) {
    const bool written = YControlContent::SaveState(state);
    if (!SavesValues()) return written;
    state.SetAttributeInt("check", static_cast<int32_t>(GetState()));
    return true;
}

void YCheckBox::LoadState(YXMLItem& state) {
    YControlContent::LoadState(state);
    const auto stored = YIntegerAttribute(state, "check");
    RestoreState(stored ? ToState(*stored) : default_state);
}

void YCheckBox::ResetState() { RestoreState(default_state); }

// A group's members are restored one by one: the one that is on switches the others off.
void YCheckBox::RestoreState(YCheckBoxState state) {
    if (!SavesValues()) return;
    if (!group_) {
        StoreState(state);
    } else if (state == YCheckBoxState::On) {
        group_->Select(*this);
    }
}

void YCheckBoxGroup::Add(YCheckBox& member) {
    members_.emplace_back(&member);
    member.group_ = this;
    if (current_) {
        member.StoreState(YCheckBoxState::Off);
    } else if (member.IsChecked()) {
        current_ = &member;
    }
}

void YCheckBoxGroup::Select(YCheckBox& member) {
    for (YCheckBox* box : members_) {
        if (box) box->StoreState(box == &member ? YCheckBoxState::On : YCheckBoxState::Off);
    }
    current_ = &member;
}

YCheckBoxWithInfo::YCheckBoxWithInfo(YControl* parent, const YString& id, const YString& title,
                                     const YString& explanation, Variable state)
    : YCheckBox(parent, id, YContent::FromSTML(YFormat("<b>{0}</b><p>{1}", title, explanation)), state) {
    GetContentObject().Edit().alignment = YAlignment::Left;
    flags.upper_case_text = false;  // it is prose
}
