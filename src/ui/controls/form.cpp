#include "ui/controls/form.h"

#include "base/streams/files/documentation.h"
#include "ui/controls/prompts/run_command.h"

YString YControlText::Help() const {
    return help.IsEmpty() || help[0] == '<' ? YTranslate(help) : YLoadDocumentation(help);
}

void YAddGap(YControl& parent) {
    constexpr int32_t kGap = 8;
    parent.AddLayout<YLayoutOccupyBorder>(0, kGap);
}

YPanel& YMakePanel(YControl& parent, const YControlText& text, YCaptionType caption) {
    YPanel& panel = parent.Add<YPanel>(text.id, true);
    panel.SetCaption(YTranslate(text.label), caption);
    panel.SetHelp(text.Help());
    return panel;
}

YPanel& YAddPanel(YControl& parent, const YControlText& text, YCaptionType caption) {
    if (parent.LastLayout()) YAddGap(parent);
    return parent.AddLayout<YLayoutTop>().Add(YMakePanel(parent, text, caption));
}

YButton& YAddButton(YControl& parent, const YControlText& text, std::optional<YStdIcon> icon) {
    YContent content = text.label.IsEmpty() ? YContent() : YLineOfText(YTranslate(text.label));
    if (icon) content.SetImage(*icon);
    YButton& button = parent.LastLayout()->Add(parent.Add<YButton>(text.id, std::move(content)));
    button.SetHelp(text.Help());
    return button;
}

YButton& YAddCommandButton(YControl& parent, const YControlText& text, std::optional<YStdIcon> icon,
                           std::function<void()> command) {
    YButton& button = YAddButton(parent, text, icon);
    button.OnButtonClick.AddHandler(button, [&button, command = std::move(command)] { YRunCommand(button, command); });
    return button;
}
