// The ways from a control to its help and to the manual.

#include <algorithm>

#include "base/streams/xml/xml_item.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"
#include "ui/windowing/system_window.h"

bool YControl::HasHelpToShow() const {
    if (!help_.IsEmpty() || HasHelpContent()) return true;
    if (flags.documented) return false;
    const auto button_has_help = [](const auto& button) { return button->visible && !button->GetHelp().IsEmpty(); };
    const auto child_has_help = [](const YControl* child) {
        return child->visible_ && (child->flags.documented || !child->help_.IsEmpty());
    };
    return std::ranges::any_of(caption_buttons_, button_has_help) || std::ranges::any_of(children_, child_has_help);
}

void YControl::GenerateDoc(YXMLItem& doc) {
    if (!help_.IsEmpty()) doc.SetAttribute("info", help_);
}

void YControl::ShowHelp(YHelpReason reason, YControl* subject) {
    if (!IsWindow()) return window_->ShowHelp(reason, subject);
    const auto& show_help = YWindows::Get().Services().show_help;
    if (subject && show_help) show_help(reason, *subject);
}

void YControl::OnHelpButtonClick() {
    const auto& make_manual = YWindows::Get().Services().make_manual;
    const bool all_modifiers = (GetKeyState() & YKeyFlag::Modifiers) == YKeyFlag::Modifiers;
    if (YWindows::DocumentationMode && all_modifiers && make_manual) return make_manual(*this);
    ShowHelp(YHelpReason::Button, this);
}

void YControl::OnHelpButtonRightClick() {
    const auto& save_screenshot = YWindows::Get().Services().save_screenshot;
    const bool ctrl_and_shift = (GetKeyState() & YKeyFlag::Modifiers) == (YKeyFlag::Ctrl | YKeyFlag::Shift);
    if (ctrl_and_shift && save_screenshot) save_screenshot(*this);
}

void YControl::PrepareForDocumentation() {
    flags.switched_on = true;
    flags.auto_save_state = flags.close_on_deactivate = false;
    SetCollapsed(false);
    SetEnabled(true);
    for (size_t i = 0; i < children_.size(); ++i) {
        if (children_[i]->IsVisible()) children_[i]->PrepareForDocumentation();
    }
}

void YControl::GetScreenshot(YBitmap& picture) {
    const YBusyCursor busy;
    if (HasOSWindow()) WindowData().system_window->TakeScreenShot(picture);
}
