#pragma once

#include "ui/controls/prompts/prompt_window.h"
#include "ui/gui/content.h"

class YButton;

// The modal boxes that tell the user something or ask for a yes or no:
//
//     if (YMessageDialogWindow::AskQuestion(YTranslate("Delete the band?"), this)) ...
//
// A text is shown as it is, never as mark-up. The parent may be null; an empty title is the box's usual one. When they
// return any control may be gone, the parent too.
class YMessageDialogWindow : public YPromptWindow {
public:
    static void ShowInformation(YContent message, YControl* parent, const YString& title = {});
    static void ShowError(YContent message, YControl* parent, const YString& title = {});
    static bool AskQuestion(YContent message, YControl* parent, bool yes_is_default = true, const YString& title = {});
    // Yes, No, or Cancel when nobody has answered: the user has clicked elsewhere, or the editor was closed.
    static YModalValue Ask(YContent message, YControl* parent, bool yes_is_default, const YString& title = {});

    // A longer text, which scrolls. The second answers whether the user wants it in the web browser.
    static void ShowHelp(const YContent& text, YControl* parent, const YString& title = {});
    static bool ShowHelpWithBrowserButton(const YContent& text, YControl* parent, const YString& title = {});

    // For boxes of other kinds. The buttons are empty and answer Ok until they are given something else.
    YMessageDialogWindow(YControl* parent, const YString& title, YContent message, YContent image, int button_count,
                         int default_button);
    YButton& GetButton(int index) const { return *buttons_[index]; }

private:
    using YControl::ShowHelp;

    std::vector<YButton*> buttons_;
};
