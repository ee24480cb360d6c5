#include "editor/shell/contact_menu.h"

#include <chrono>

#include "audio/formats/shell/maker.h"
#include "audio/formats/shell/update_check.h"
#include "audio/plugin/configuration.h"
#include "base/core/boundary.h"
#include "base/core/exception.h"
#include "base/core/text/format.h"
#include "base/core/threads/gui_thread.h"
#include "base/streams/files/programs.h"
#include "base/streams/network/http_stream.h"
#include "base/streams/network/maker_server.h"
#include "ui/controls/menus/command_menu.h"
#include "ui/controls/prompts/background_work.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/dialogs/note_window.h"
#include "ui/gui/markup/stml.h"

namespace {

constexpr YString kProductPage = "/plugins/product.php?id=";

YString MakersPage(const YString& path) {
    const YMakerServer server = YMakerServer::Get();
    return server.Exists() ? "http://" + server.Address(path) : YString(kYMakerPage) + path;
}

void CheckForUpdates(YControl& editor, const YString& edition) {
    std::optional<YString> newer;
    bool answered = false;
    const auto ask = [&](const YReportProgress&) {
        answered = YGuardBoundary(false, [&] {
            newer = YFindNewerVersion(edition, kYVersionText);
            return true;
        });
    };
    try {
        YRunInBackground(YTranslate("Check for updates"), editor, ask);
    } catch (const YException&) {
        return;  // cancelled
    }
    if (!answered) {
        throw YException(YTranslate("Couldn't connect to Korvane server. Please check your internet connection."));
    }
    if (!newer) return YMessageDialogWindow::ShowInformation(YTranslate("No new updates have been found."), &editor);

    const YString question =
        YTranslate("There is a newer version {0} available. Would you like to proceed to the download page?");
    if (YMessageDialogWindow::AskQuestion(YFormat(question, *newer), &editor)) {
        YFile::ExecuteWWW(MakersPage(kProductPage + YHTTPStream::EncodeFormValue(edition)));
    }
}

// By which the server knows a note from this year's plug-ins.
YString CheckValue() {
    const std::chrono::year_month_day today(std::chrono::floor<std::chrono::days>(std::chrono::system_clock::now()));
    const auto year = static_cast<uint32_t>(static_cast<int>(today.year()));
    return YString::FromInt(static_cast<int32_t>(year * YPluginConfiguration().GetServerKey()));
}

// After a failure the form comes back with the note.
void ShowContactForm(YControl& editor, const YString& edition) {
    const YContent introduction(
        YTranslate("You can use this form to contact Korvane directly. You can present your notes, opinions, ideas, "
                   "bugs or just anything you want our people to know. This way we would like to improve our software "
                   "as much as possible!"),
        TextJustify | TextVCenter);
    const YString subject = (edition + " (contact form)").ToUpper();
    YNoteWindow form(&editor, "note", {}, &introduction);
    for (bool posted = false; !posted && form.ShowModal() == YModalValue::Ok;) {
        YRunCommand(editor, [&] {
            form.Send(YMakerServer::Get().Address(YNoteWindow::kPath), subject, CheckValue());
            posted = true;
            YMessageDialogWindow::ShowInformation(YTranslate("Your note has successfully been posted."), &editor);
        });
    }
}

void OpenMailSupport(YControl& editor, const YString& edition) {
    const auto tell = [owner = YWeak(&editor)] {
        if (!owner || !owner->IsOSWindowVisible()) return;
        YMessageDialogWindow::ShowInformation(
            YTranslate("Could not open your mail client. There is probably none configured in your system."), owner);
    };
    YFile::ExecuteMail(kYMakerSupport, edition, [tell] { YGuiThread::Post(tell); });
}

}  // namespace

std::unique_ptr<YControl> YMakeContactMenu(YControl& editor, const YString& edition, const YString& product) {
    YPluginConfiguration().LoadMakerServer();
    auto menu = std::make_unique<YCommandMenu>(editor, YString("ContactMenu"));
    const auto add = [&](const YString& title, YStdIcon icon, auto command, const YString& help) {
        menu->AddCommand(YTranslate(title), YTranslate(help), icon,
                         std::bind_front(command, std::ref(editor), edition));
    };
    const auto add_page = [&](const YString& title, YStdIcon icon, const YString& address, const YString& help) {
        menu->AddCommand(YTranslate(title), YTranslate(help), icon, [address] { YFile::ExecuteWWW(address); });
    };

    add("Check for updates", YStdIcon::Network, CheckForUpdates, "Checks Korvane server for potential updates.");
    menu->AddSeparator();
    add_page("Home", YStdIcon::Www, MakersPage(kProductPage + product),
             "Opens the plugin page at " + YEscapeMarkup(YHTTPStream::ParseURL(MakersPage("/")).host));
    add_page("PDF documentation", YStdIcon::Help, MakersPage("/plugins/documentationpdf.php?id=" + product),
             "Lets your browser download the PDF documentation.");
    add_page("Audio tutorials", YStdIcon::Video, MakersPage("/audiotutorials/"),
             "Opens Korvane audio processing tutorials page.");
    add("Contact support", YStdIcon::Message, ShowContactForm, "Lets you write a message to Korvane.");
    add("Mail support", YStdIcon::Mail, OpenMailSupport, "Opens " + YString(kYMakerSupport) + " in your mail client.");
    menu->AddSeparator();
    add_page("Facebook", YStdIcon::Facebook, kYMakerFacebook,
             "Opens Korvane facebook page, where you can find all news, actions...");
    add_page("Twitter", YStdIcon::Twitter, kYMakerTwitter,
             "Opens Korvane twitter page, where you can find all news, actions...");
    add_page("Youtube", YStdIcon::Youtube, kYMakerYoutube,
             "Opens Korvane youtube channel, which contains video tutorials...");
    return menu;
}
