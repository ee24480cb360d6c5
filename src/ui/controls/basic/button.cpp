#include "ui/controls/basic/button.h"

#include "base/core/text/format.h"
#include "ui/gui/item_features.h"
#include "ui/gui/style.h"
#include "ui/gui/xml_attributes.h"

namespace {

constexpr int kFillRadius = 3;
constexpr uint32_t kLongestPause = 400;  // ms, between two presses that are one

struct StandardButton {
    YString text;
    YStdIcon icon;
    YModalValue modal_value;
    YString usage;
};

// By YStdButton.
// clang-format off
constinit const StandardButton kStandardButtons[] = {
    {"Ok",      YStdIcon::Ok,      YModalValue::Ok,     "accepts what you have set and closes the window."},
    {"Cancel",  YStdIcon::Cancel,  YModalValue::Cancel, "gives up what you were doing and closes the window."},
    {"Close",   YStdIcon::Cancel,  YModalValue::Cancel, "closes the window. What you have set stays."},
    {"Yes",     YStdIcon::Ok,      YModalValue::Yes,    "agrees and closes the window."},
    {"No",      YStdIcon::Cancel,  YModalValue::No,     "declines and closes the window."},
    {"Process", YStdIcon::Process, YModalValue::None,   "starts the work."},
};
// clang-format on

// Opacities of the fill behind a button without background.
constexpr uint8_t kPressedFill = 230, kHotFill = 30, kIdleFill = 10;

}  // namespace

YString YGetUsage(YStdButton kind) {
    const StandardButton& standard = kStandardButtons[static_cast<int>(kind)];
    return YTranslate("<name>" + standard.text + " button</name> " + standard.usage);
}

YButton::YButton(YControl* parent, const YString& id, YContent content)
    : YControlWithForwardGenerateDocCallback(parent, id) {
    ReplaceContent(std::move(content));
    flags.mouse_feedback = true;
    ShowBackground(true);
}

YButton::YButton(YControl* parent, const YString& id, YStdButton kind) : YButton(parent, id) {
    const StandardButton& standard = kStandardButtons[static_cast<int>(kind)];
    ReplaceContent({YTranslate(standard.text), standard.icon});
    modal_value = standard.modal_value;
    usage = YGetUsage(kind);
    minimal_client_size.height = kDialogHeight;
}

void YButton::ShowBackground(bool show) {
    SetControlType(show ? YControlType::Button : YControlType::NoBackground);
    ApplyStyleDefaultSizes();
}

void YButton::SetDefault() {
    if (std::exchange(default_, true)) return;
    font = YStdFont::Bold;
    AddMessageHook();
}

// --- switching ---

bool YButton::IsSwitched() const { return group_.IsBound() ? group_.Get() == switched_value_ : switched_.Get(); }

void YButton::SetSwitched(bool on) {
    bool changed = false;
    if (group_.IsBound()) {
        const bool leaves_none = IsSwitched() && unswitchable;
        changed = group_.Set(leaves_none ? unswitched_value_ : switched_value_);
    } else {
        changed = switched_.Set(on);
    }
    if (changed) Invalidate();
}

void YButton::SetSwitchedVariable(YVariablePointer<bool> variable) {
    switched_.Bind(variable);
    Invalidate();
}

void YButton::SetSwitchedContent(YContent content) {
    OnContentChanged(switched_content_.emplace(std::move(content)));
    Invalidate();
}

void YButton::ClearSwitchedContent() {
    switched_content_.reset();
    Invalidate();
}

void YButton::SetGroupVariable(YVariablePointer<int32_t> variable) {
    group_.Bind(variable);
    Invalidate();
}

void YButton::SetSwitchedValue(int32_t value) {
    switched_value_ = value;
    Invalidate();
}

void YButton::SetUnswitchedValue(int32_t value) {
    unswitched_value_ = value;
    Invalidate();
}

// --- input ---

void YButton::Click(YPoint position) {
    if (switchable) {
        SetSwitched(!IsSwitched());
        PostNotify();
    }
    OnButtonClick.Post({.sender = this, .x = position.x, .y = position.y});
    if (modal_value != YModalValue::None) Window().EndModal(modal_value);
}

bool YButton::OnMessage(const YSystemEvent& event) {
    if (event.EndsGestures()) {
        Release(mouse_holds_, event.position, false);
        if (event.kind != YSystemEvent::MouseLeave) Release(key_holds_, event.position, false);
    }
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown:
            if (!RepeatsLastPress(event)) Hold(mouse_holds_, event.position);
            return true;
        case YSystemEvent::LeftButtonUp:
            Release(mouse_holds_, event.position, ContainsPoint(event.position));
            return true;
        case YSystemEvent::LeftDoubleClick: return false;  // it comes again as a press
        default: return HandleEnter(event) || YControlContent::OnMessage(event);
    }
}

// An eager hand presses more than twice, and moves meanwhile.
bool YButton::RepeatsLastPress(const YSystemEvent& press) {
    const std::optional<uint32_t> last = std::exchange(pressed_at_, press.time);
    return double_click_is_one && last && press.time - *last <= kLongestPause;
}

bool YButton::OnWindowMessage(const YSystemEvent& event) {
    if (event.kind == YSystemEvent::Focus && !event.focus_gained) Release(key_holds_, event.position, false);
    return IsEnabled() && IsVisible() && HandleEnter(event);
}

bool YButton::HandleEnter(const YSystemEvent& event) {
    if (!event.IsKey(YKey::Return)) return false;
    if (event.kind == YSystemEvent::KeyDown) {
        Hold(key_holds_, event.position);
    } else {
        Release(key_holds_, event.position, true);
    }
    return true;
}

void YButton::Hold(bool& holds, YPoint position) {
    if (std::exchange(holds, true)) return;  // the keyboard's own repeat
    Invalidate();
    OnHold(position);
}

void YButton::Release(bool& holds, YPoint position, bool completes) {
    if (!std::exchange(holds, false)) return;
    Invalidate();
    OnRelease(position, completes);
}

void YButton::OnRelease(YPoint position, bool completes) {
    if (completes) Click(position);
}

// --- look ---

YContent YButton::GetContent() const {
    return switched_content_ && switched_.Get() ? *switched_content_ : YControlContent::GetContent();
}

YDrawState YButton::GetDrawState() const {
    YDrawState state = YControlContent::GetDrawState();
    state.pressed = IsSwitched() || mouse_holds_ || key_holds_;
    return state;
}

bool YButton::PaintBackground(YDrawer& drawer) {
    if (GetControlType() != YControlType::NoBackground) return YControlContent::PaintBackground(drawer);
    const YDrawState state = GetDrawState();
    const bool pressed = state.pressed && !no_press_highlight;
    const bool as_selection = pressed && highlight_color == YStdColor::Shape;  // the style's accent, as in its lists
    flags.highlight = pressed && !as_selection;
    const YRect face = YRect::Of(GetShownSize());
    if (as_selection) {
        GetStyle().PaintSelection(*this, drawer, face, {.selected = true}, false);
        return true;
    }
    YColor color = drawer.GetColor(highlight_color);
    if (flags.highlight) color.ToContrastColor();
    uint8_t opacity = idle_highlight ? kIdleFill : 0;
    if (state.hot) opacity = kHotFill;
    if (flags.highlight) opacity = kPressedFill;
    if (opacity != 0) {
        drawer.FillRoundRectangle(face, drawer.ScaleX(kFillRadius), color.Faded(opacity), YColorOp::Alphablend);
    }
    return true;
}

void YButton::GenerateDoc(YXMLItem& doc) {
    YControlContent::GenerateDoc(doc);
    if (!usage.IsEmpty()) doc.SetAttribute("control", usage);
}

// --- XML ---

void YButton::LoadFromXml(YXMLItem& element) {
    YControlContent::LoadFromXml(element);
    if (YSwitchAttribute(element, "default").value_or(false)) SetDefault();
    YReadAttribute(element, "switchable", switchable);
    YReadAttribute(element, "unswitchable", unswitchable);
    if (const auto switched = YSwitchAttribute(element, "switched")) SetSwitched(*switched);
    YReadAttribute(element, "switchedvalue", switched_value_);
    YReadAttribute(element, "unswitchedvalue", unswitched_value_);
    if (element.HasAttribute("modalvalue")) {
        modal_value = kYModalValueNames.ParseIdentifier(element.GetCachedAttribute());
    }
    if (const auto show = YSwitchAttribute(element, "showbackground")) ShowBackground(*show);
}

bool YButton::SaveState(YXMLItem& state) {
    const bool written = YControlContent::SaveState(state);
    if (!SavesValues() || !(switchable || group_.IsBound())) return written;
    state.SetAttributeInt("switched", IsSwitched());
    return true;
}

void YButton::LoadState(YXMLItem& state) {
    YControlContent::LoadState(state);
    const auto switched = YSwitchAttribute(state, "switched");
    if (!SavesValues() || !switched || *switched == IsSwitched()) return;
    const bool may_change = group_.IsBound() ? *switched : switchable;  // a group's other member switches this one off
    if (may_change) SetSwitched(*switched);
}

YButtonWithInfo::YButtonWithInfo(YControl* parent, const YString& id, const YString& title, const YString& explanation,
                                 YStdIcon icon)
    : YButton(parent, id) {
    const YString image = YFormat("<img icon={0} align=center valign=center>", kYStdIconNames.ToIdentifier(icon));
    SetContent(YContent::FromSTML(
        YFormat("<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX padding=3>{0}</td>"
                "<td valign=center autosize=1><p><b>{1}</b><p>{2}</td></tr>",
                image, title, explanation)));
    GetContentObject().Edit().alignment = YAlignment::Left;
    flags.upper_case_text = false;  // it is prose
}
