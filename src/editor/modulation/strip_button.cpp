#include "editor/modulation/strip_button.h"

#include "base/streams/files/documentation.h"
#include "editor/panels/builders.h"
#include "ui/controls/menus/command_menu.h"

void YStripButton::AddMenuButton(const Topics& topics, bool documented) {
    SetHelp(YLoadDocumentation(topics.button));
    AddLayout<YLayoutRight>();
    YButton& menu = YAddCommandButton(*this, {"Menu", {}, topics.menu}, YStdIcon::Menu, [this] { ShowLearnMenu(); });
    menu.ShowBackground(false);
    menu.minimal_client_size.width = 24;
    flags.documented_inline = documented;
    menu.OnRightClick.AddHandler<&YStripButton::ShowLearnMenu>(*this);
    OnRightClick.AddHandler<&YStripButton::ShowLearnMenu>(*this);
}

void YStripButton::ShowCaption(const YString& name) {
    YContent caption = YLineOfText(is_learning_() ? "REC" : name);
    if (is_learning_()) caption.Edit().font = YStdFont::Bold;
    if (caption.GetText() != GetContent().GetText()) SetContent(std::move(caption));
}

void YStripButton::ShowLearnMenu() {
    if (is_learning_()) return finish_learning_();
    auto& menu = menu_.Open<YCommandMenu>(*this, YString("LearnMenu"));
    const auto add = [&](const YString& text, const YString& description, bool clear) {
        menu.AddCommand(YTranslate(text), YTranslate(description), YStdIcon::Record, [this, clear] {
            OnLearn.Raise({});
            start_learning_(clear);
        });
    };
    add("Learn",
        "Attaches any parameters including ranges.<p>Click this, then move any parameters and click the button again "
        "to finish.",
        false);
    add("Clear & Learn",
        "Clears current parameters and attaches new ones.<p>Click this, then move any parameters and click the button "
        "again to finish.",
        true);
    OnMenu.Raise({.item = &menu});
    menu.ShowModeless(this);
}
