#include "ui/controls/values/control_value.h"

#include <cmath>

#include "ui/controls/prompts/edit_text_dialog.h"
#include "ui/controls/values/value_menu.h"
#include "ui/controls/values/xml_values.h"
#include "ui/gui/style.h"
#include "ui/gui/xml_attributes.h"

namespace {

// A sign, a point or the k of a frequency alone belongs to a number that was never typed.
bool SaysNothing(const YString& text) { return text.UTF16().find_first_not_of(u" +-.,kK") == std::u16string::npos; }

}  // namespace

YControlValue::YControlValue(YControl* parent, const YString& id, YValueHandle value)
    : YControlContent(parent, id), value_(std::move(value)) {
    ReadValues();
}

void YControlValue::SetValue(YValueHandle value) { Replace(value_, std::move(value)); }

void YControlValue::SetMaximumValue(YValueHandle maximum) { Replace(maximum_, std::move(maximum)); }

void YControlValue::Replace(YValueHandle& held, YValueHandle value) {
    popup_.Cancel();
    held = std::move(value);
    OnValueReplaced();
    Invalidate();
}

YContent YControlValue::GetExtraCaption() const { return YLineOfText(YString()); }

// --- what the user does ---

void YControlValue::Change(YLimit limit, const std::function<bool(YValue&)>& work) {
    const YWeak alive(this);  // a value may call its owner
    if (!GetValue(limit) || !work(*GetValue(limit)) || !alive) return;
    Invalidate();
    PostNotify();
}

void YControlValue::StepValue(int steps, YLimit limit) {
    Change(limit, [&](YValue& value) { return steps != 0 && value.StepBy(steps); });
}

void YControlValue::SetNormalizedValue(double position, YLimit limit) {
    Change(limit, [&](YValue& value) { return value.SetNormalized(std::clamp(position, 0.0, 1.0)); });
}

bool YControlValue::ResetValues() {
    bool changed = false;
    for (YValue* value : {GetValue(), GetMaximumValue()}) changed |= value && value->SetDefault();
    return changed;
}

void YControlValue::SetDefaultValues() {
    Change(YLimit::Lower, [this](YValue&) { return ResetValues(); });
}

bool YControlValue::HasItemList() const { return GetValue() && !GetMaximumValue() && GetValue()->GetItemCount() > 0; }

void YControlValue::StepItem(int delta) {
    if (!HasItemList()) return;
    const int64_t count = GetValue()->GetItemCount();
    ChooseItem(static_cast<int>((GetValue()->GetItemIndex() + delta % count + count) % count));
}

// Choosing the item that is chosen already notifies too: some owners use a menu as a row of commands.
void YControlValue::ChooseItem(int index) {
    Change(YLimit::Lower, [&](YValue& value) {
        value.SetItem(index);
        return true;
    });
}

bool YControlValue::CanShowValueMenu() const {
    return menu_allowed && HasItemList() && GetValue()->GetItemCount() <= kMaxMenuItems;
}

void YControlValue::ShowValueMenu() {
    if (CanShowValueMenu()) YShowValueMenu(*this, *GetValue(), popup_, [this](int index) { ChooseItem(index); });
}

void YControlValue::EditValueText(YLimit limit) {
    YValue* value = GetValue(limit);
    if (!value) return;
    const YString prompt =
        limit == YLimit::Lower ? YTranslate("Enter new value") : YTranslate("Enter new maximum value");
    const YString shown = value->GetValueText();
    auto& dialog = popup_.Open<YEditTextDialog>(this, YLineOfText(prompt), shown, YString(), value->GetCharFilter());
    dialog.OnTextEntered.AddHandler(*this, [this, limit, shown](const YOnStringParams& entered) {
        if (SaysNothing(entered.text) || entered.text == shown) return;  // the shown text is rounded
        Change(limit, [&](YValue& edited) {
            edited.SetValueText(entered.text);
            return true;
        });
    });
    if (limit == YLimit::Lower) value->AddTextEditorControls(dialog);
    dialog.ShowModeless(this);
}

bool YControlValue::OnMessage(const YSystemEvent& event) {
    popup_.Observe(event);
    return YControlContent::OnMessage(event);
}

// --- showing ---

void YControlValue::ReadValues() {
    YContent& content = GetContentObject();
    YValue *value = GetValue(), *maximum = GetMaximumValue();
    if (!value) {
        content = YLineOfText(YString());
        return;
    }
    if (maximum) {
        if (const double lower = value->GetNormalized(), upper = maximum->GetNormalized(); lower > upper) {
            value->SetNormalized(upper);
            maximum->SetNormalized(lower);
        }
        content.SetText(value->GetValueText() + " .. " + maximum->GetValueText());
    } else {
        content = value->GetContent();
    }
    content.Edit().text_flags = TextCenter | TextVCenter | TextSingleLine;
}

void YControlValue::Invalidate() {
    ReadValues();
    YControlContent::Invalidate();
}

void YControlValue::RecalculateLayout() {
    YControlContent::RecalculateLayout();
    Invalidate();
}

void YControlValue::Paint(YDrawer& drawer) {
    if (shows_value_bar && GetValue()) {
        YRect bar = GetRectangle();
        const double length = std::round(GetValue()->GetNormalized() * (bar.right - bar.left));
        bar.right = std::min(bar.right, bar.left + std::max(0, YPointF::Truncate(length)));
        if (length > 0) GetStyle().PaintSelection(*this, drawer, bar, {.selected = true}, false);
    }
    PaintValueText(drawer, GetContentPaintRect());
}

// A unit's case has a meaning: "mHz" isn't "MHz".
void YControlValue::PaintValueText(YDrawer& drawer, const YRect& rect) {
    const bool upper_case = std::exchange(flags.upper_case_text, false);
    GetContent().Paint(drawer, rect);
    flags.upper_case_text = upper_case;
}

// --- XML ---

void YControlValue::LoadFromXml(YXMLItem& element) {
    YControlContent::LoadFromXml(element);
    if (YXMLItem* value = element.FindSubItem("value")) SetValue(YCreateValueFromXml(*value));
    if (YXMLItem* maximum = element.FindSubItem("maxvalue")) SetMaximumValue(YCreateValueFromXml(*maximum));
    Invalidate();
}

bool YControlValue::SaveState(YXMLItem& state) {
    bool written = YControlContent::SaveState(state);
    if (!SavesValues()) return written;
    if (GetValue()) written = GetValue()->Store(state);
    if (GetMaximumValue()) written |= GetMaximumValue()->Store(*state.GetOrAddSubItem("MaxValue"));
    return written;
}

void YControlValue::LoadState(YXMLItem& state) {
    YControlContent::LoadState(state);
    if (!SavesValues()) return;
    const auto selected = YIntegerAttribute(state, "selected");
    if (selected) {
        if (GetValue()) GetValue()->SetItem(*selected);
    } else {
        if (GetValue()) GetValue()->Load(state);
        if (GetMaximumValue()) GetMaximumValue()->Load(*state.GetOrAddSubItem("MaxValue"));
    }
    AnnounceLoadedState();
}

void YControlValue::ResetState() {
    if (!SavesValues()) return;
    ResetValues();
    AnnounceLoadedState();
}

void YControlValue::AnnounceLoadedState() {
    Invalidate();
    OnAuxiliaryNotify.Raise({.sender = this});
}
