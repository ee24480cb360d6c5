#include "ui/controls/prompts/message_dialog.h"

#include "ui/controls/basic/button.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/scrolling/viewer.h"
#include "ui/gui/layout/stack_layouts.h"
#include "ui/gui/windows.h"

namespace {

struct Answer {
    YString text;
    YStdIcon icon;
    YModalValue value;
};

struct Box {
    YString title;
    YStdBitmap picture;
    std::span<const Answer> answers;
};

constinit const Answer kOk[] = {{"", YStdIcon::Ok, YModalValue::Ok}};
constinit const Answer kClose[] = {{"Close", YStdIcon::Close, YModalValue::Ok}};
constinit const Answer kYesOrNo[] = {{"Yes", YStdIcon::Ok, YModalValue::Yes},
                                     {"No", YStdIcon::Cancel, YModalValue::No}};

constinit const Box kInformation{"Information", YStdBitmap::Notice, kOk};
constinit const Box kError{"Error", YStdBitmap::Exclamation, kClose};
constinit const Box kQuestion{"Question", YStdBitmap::Question, kYesOrNo};

YModalValue Run(const Box& box, YContent message, YControl* parent, const YString& title, int default_answer = 0) {
    const YOverrideCursor no_busy_cursor({});
    const auto count = static_cast<int>(box.answers.size());
    YMessageDialogWindow window(parent, title.IsEmpty() ? YTranslate(box.title) : title, std::move(message),
                                box.picture, count, default_answer);
    for (int i = 0; const Answer& answer : box.answers) {
        YButton& button = window.GetButton(i++);
        button.SetContent(answer.text.IsEmpty() ? YContent(answer.icon)
                                                : YContent(YTranslate(answer.text), answer.icon));
        button.modal_value = answer.value;
    }
    window.flags.close_on_escape = count == 1;  // a question wants its answer
    return window.ShowModal();
}

YModalValue RunHelp(const YContent& text, YControl* parent, const YString& title, bool offer_browser) {
    const YOverrideCursor no_busy_cursor({});
    YViewerWindow window(parent, "help", text, title);
    window.minimal_client_size.width = 400;
    window.flags.auto_save_state = false;
    if (offer_browser) {
        YLayout& row = window.buttons.layout;
        row.Remove(window.buttons.ok);
        AddDialogButton(window, row, "Generate", YLineOfText(YTranslate("Display in web browser")), YModalValue::Yes)
            .SetHelp(
                YTranslate("<name>Display in web browser button</name> generates the documentation as HTML and "
                           "opens it in your web browser. That way it may be easier for you to read and you can "
                           "browse it offline without having the software open, on your mobile device for instance."));
        row.Add(window.buttons.ok);
    }
    return window.ShowModal();
}

}  // namespace

YMessageDialogWindow::YMessageDialogWindow(YControl* parent, const YString& title, YContent message, YContent image,
                                           int button_count, int default_button)
    : YPromptWindow(parent, {}, title) {
    flags.auto_save_state = false;
    SetCaptionButtonFlags(0);
    SetHelp(YTranslate("<name>Message box</name> tells you something, or asks before the plug-in goes on. Answer with "
                       "one of its buttons; <shortcutnop>Enter</shortcutnop> presses the bold one."));

    YStatic& picture = Add<YStatic>("Image", std::move(image));
    YContentData& text = message.Edit();
    text.alignment = YAlignment::Center;
    if (text.text_flags == (TextVCenter | TextSingleLine)) text.text_flags = TextVCenter;  // a long one wraps
    YStatic& info = Add<YStaticMultiLine>("Info", std::move(message));
    info.flags.plastic_adapt_size = true;
    info.flags.upper_case_text = false;  // it may name a file
    info.layout_border = {10, 10};
    SetClientControl(&info);

    YLayout& row = AddLayout<YLayoutBottom>();
    for (int i = 0; i < button_count; ++i) {
        YButton& button = AddDialogButton(*this, row, YString("Button") + YString::FromInt(i), {}, YModalValue::Ok);
        buttons_.push_back(&button);
        button.usage = GetHelp();
        if (i != default_button) continue;
        button.SetDefault();
        button.SetFocus();
    }
    AddLayout<YLayoutLeft>().Add(picture);
}

void YMessageDialogWindow::ShowInformation(YContent message, YControl* parent, const YString& title) {
    Run(kInformation, std::move(message), parent, title);
}

void YMessageDialogWindow::ShowError(YContent message, YControl* parent, const YString& title) {
    Run(kError, std::move(message), parent, title);
}

bool YMessageDialogWindow::AskQuestion(YContent message, YControl* parent, bool yes_is_default, const YString& title) {
    return Ask(std::move(message), parent, yes_is_default, title) == YModalValue::Yes;
}

YModalValue YMessageDialogWindow::Ask(YContent message, YControl* parent, bool yes_is_default, const YString& title) {
    return Run(kQuestion, std::move(message), parent, title, yes_is_default ? 0 : 1);
}

void YMessageDialogWindow::ShowHelp(const YContent& text, YControl* parent, const YString& title) {
    RunHelp(text, parent, title, false);
}

bool YMessageDialogWindow::ShowHelpWithBrowserButton(const YContent& text, YControl* parent, const YString& title) {
    return RunHelp(text, parent, title, true) == YModalValue::Yes;
}
