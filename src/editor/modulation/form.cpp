/*
 * Provides the building blocks for windows that are laid out from top to bottom. The helpers add
 * to the parent's layouts in the order of the calls, so a row has to be begun before something can
 * be put into it.
 */
#include "editor/modulation/form.h"

#include "controls/prompts/run_command.h"
#include "editor/panels/builders.h"
#include "gui/windows.h"

namespace {

constexpr int32_t kGap = 8;

}  // namespace

YModelWindow::YModelWindow(YControl& owner, const YString& id, const YString& caption, const YString& help)
    : YWindow(&owner.Window(), id, caption) {
    flags.save_sub_control_state = flags.save_values = false;
    SetHelp(YControlText{id, caption, help}.Help());
}

bool YUsesKnobs() { return YWindows::EditorMode == YEditorMode::Knobs; }

void YAddGap(YControl& parent) { parent.AddLayout<YLayoutOccupyBorder>(0, kGap); }

YPanel& YMakePanel(YControl& parent, const YControlText& text, YCaptionType caption) {
    YPanel& panel = parent.Add<YPanel>(text.id, true);
    panel.SetCaption(YTranslate(text.label), caption);
    panel.SetHelp(text.Help());
    return panel;
}

// The gap depends on whether the parent has any layout yet, so the first panel sits flush with the
// top.
YPanel& YAddPanel(YControl& parent, const YControlText& text, YCaptionType caption) {
    if (parent.LastLayout()) YAddGap(parent);
    return parent.AddLayout<YLayoutTop>().Add(YMakePanel(parent, text, caption));
}

YButton& YAddCommandButton(YControl& parent, const YControlText& text, std::optional<YStdIcon> icon,
                           std::function<void()> command) {
    YContent content = text.label.IsEmpty() ? YContent() : YLineOfText(YTranslate(text.label));
    if (icon) content.SetImage(*icon);
    // The last layout is used unchecked: the parent needs one before this call.
    YButton& button = parent.LastLayout()->Add(parent.Add<YButton>(text.id, std::move(content)));
    button.SetHelp(text.Help());
    // The handler owns the command, so the caller's copy may go out of scope.
    button.OnButtonClick.AddHandler(button, [&button, command = std::move(command)] { YRunCommand(button, command); });
    return button;
}

void YShowName(YButton& button, const YString& name) {
    if (button.GetContent().GetText() != name) button.SetContent(YLineOfText(name));
}
