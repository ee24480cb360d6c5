/*
 * Runs the plugin's network commands against a small local server and checks both the requests
 * sent and the boxes shown. StartServer launches a script that logs its port and then the requests
 * it receives, and enters that port in the plugin's configuration. Web pages go to a fake xdg-open
 * that writes down the addresses it is given. Expected boxes are queued before the command that
 * raises them, and they are answered in that order.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "eventually.h"
#include "formats/shell/platform_report.h"
#include "product/shell/shell_test.h"
#include "streams/files/data_paths.h"
#include "streams/files/file_system.h"
#include "streams/network/maker_server.h"
#include "streams/temporary_folder.h"

namespace {

using testing::HasSubstr;

class MakersServer : public ShellTest {
protected:
    // Appends each address to a file instead of opening a browser. The script has to be
    // executable, or it would not be picked up from the PATH.
    MakersServer() {
        std::ofstream(programs.path / "xdg-open") << "#!/bin/sh\necho \"$1\" >>" << programs.path / "opened"
                                                  << "\n";
        std::filesystem::permissions(programs.path / "xdg-open", std::filesystem::perms::owner_all);
    }
    // Clears the server setting that is shared by the whole process, so that later tests start
    // without one.
    ~MakersServer() override {
        StopServer();
        YMakerServer::Set({});
    }

    // The answer becomes part of a shell command, so one with blanks or special characters needs
    // its own quotes, as in "'Try later'".
    void StartServer(const std::string& answer) {
        StopServer();
        // An old log would satisfy the wait below at once and hand over the port of the previous
        // server.
        std::filesystem::remove(programs.path / "log");
        const std::string command = "python3 " TEST_DATA "/maker_server.py " + answer + " >";
        server_ = popen((command + (programs.path / "log").native()).c_str(), "w");
        // The first complete line of the log is the port number. Once it is there, the address can
        // be configured.
        ASSERT_TRUE(Eventually([&] { return programs.Stored("log").ends_with('\n'); }));
        YPluginConfiguration().Change([&](YXMLItem& configuration) {
            configuration.SetAttribute("Server", "127.0.0.1:" + YString::FromInt(std::stoi(programs.Stored("log"))));
        });
    }
    void StopServer() {
        // Closing the pipe ends the script's input and waits for the script to exit. The pointer
        // is cleared first, so a second call does nothing.
        if (server_) pclose(std::exchange(server_, nullptr));
    }
    // Skips the first line, which holds the port. A log of "5000", "GET /a" gives "GET /a".
    std::string Requests() const { return programs.Stored("log").substr(programs.Stored("log").find('\n') + 1); }
    // Waits, because the script runs in a process of its own. Only the end of the last address is
    // compared, so callers may leave out its beginning.
    bool IsOpened(const std::string& address) {
        return Eventually([&] { return programs.Stored("opened").ends_with(address + "\n"); });
    }

    void ChooseInformation(const YString& title) {
        ClickInCaption("settingsinfo");
        Screenshot("information-menu", TopWindow());
        Choose(title);
    }
    void ExpectBox(const std::string& title, const YString& button) {
        // Captures title and button by value, because the function runs after ExpectBox has
        // returned.
        Then([=, this] {
            EXPECT_EQ(TopWindow()->GetCaptionText().UTF8(), title);
            Click(button);
        });
    }

    TemporaryFolder programs;
    // Must follow programs, whose path it uses. The folder goes in front so that the fake xdg-open
    // is found first, while the rest of the PATH still provides python3.
    EnvironmentSetting path{"PATH", programs.path.native() + ":" + std::getenv("PATH")};
    const std::string edition = kYProductName;

private:
    std::FILE* server_ = nullptr;
};

TEST_F(MakersServer, WithoutOneNothingIsAskedAndThePagesStillOpen) {
    Begin();
    EXPECT_FALSE(YPluginConfiguration().GetPlatformReportConsent());
    ExpectBox("Error", kOk);
    ChooseInformation("Check for updates");
    ChooseInformation("Home");
    EXPECT_TRUE(IsOpened("https://www.korvane.example/plugins/product.php?id=Veltrim"));
    ChooseInformation("PDF documentation");
    EXPECT_TRUE(IsOpened("/plugins/documentationpdf.php?id=Veltrim"));
    ChooseInformation("Mail support");
    EXPECT_TRUE(IsOpened("mailto:support@korvane.example?subject=" + edition));
    // Three pages make three entries, so the failed update check has opened nothing.
    EXPECT_EQ(std::ranges::count(programs.Stored("opened"), '\n'), 3);
}

TEST_F(MakersServer, TheUpdateCheckOffersOnlyAnotherVersion) {
    Begin();
    for (const char* answer : {"ok 8.06", "refused"}) {
        StartServer(answer);
        ExpectBox("Information", kOk);
        ChooseInformation("Check for updates");
    }
    // An answer without a version counts as an error, not as being up to date.
    StartServer("OK");
    ExpectBox("Error", kOk);
    ChooseInformation("Check for updates");

    // The inner quotes keep the shell from taking < for a redirection. The version itself then
    // contains a character that is special in markup.
    StartServer("OK '9<b'");
    ExpectBox("Question", kYes);
    ChooseInformation("Check for updates");
    EXPECT_EQ(Requests(), "GET /updatecheck.php?cmd=check&product=" + edition + " \n");
    EXPECT_TRUE(IsOpened("/plugins/product.php?id=" + edition));
}

TEST_F(MakersServer, ANoteThatWasRefusedComesBackAndCanBeSentAgain) {
    Begin();
    StartServer("'Try later'");
    // The steps are queued here and run when "Contact support" is chosen below: an empty form, a
    // refused note, then a successful one.
    Answer("okbutton");  // still empty
    ExpectBox("Error", kOk);
    Then([&] {
        EXPECT_EQ(Requests(), "");
        Click("text");
        Type("hello");
        Screenshot("contact-form", TopWindow());
        Click("okbutton");
    });
    ExpectBox("Error", kOk);
    Then([&] {
        // The form is still open, so the restarted server's address has to be loaded before the
        // second attempt.
        StartServer("");
        YPluginConfiguration().LoadMakerServer();
        Click("okbutton");
    });
    ExpectBox("Information", kOk);
    ChooseInformation("Contact support");
    // The log belongs to the second server alone, so the typed text was still in the form and was
    // sent again.
    EXPECT_THAT(Requests(), HasSubstr("POST /submitnoteprog.php email=&text=hello&subject=VELTRIM"));
}

TEST_F(MakersServer, ExchangeNowBringsThePublishedPresets) {
    Begin();
    YXMLItem published("presets"), digits;
    YXMLItem& preset = *published.AddSubItem(kYPresetElement);
    preset.SetAttribute("name", "Warm");
    preset.SetAttribute("ExchangeIndex", "0");
    // The server hands out the presets as a binary document written as text, so the list is packed
    // that way first.
    digits.SetBinaryDocument(published);
    StartServer(digits.GetText().UTF8());
    const int32_t count = plugin->Presets().GetPresetCount();
    ClickInCaption("settings");
    Choose("Settings");
    ExpectBox("Information", kOk);
    Click("onlinepresetexchangenow");
    EXPECT_THAT(Requests(), HasSubstr("POST /yonlinepresetexchange.php id=" + edition + "&cmd=receive\n"));
    EXPECT_EQ(plugin->Presets().GetPresetCount(), count + 1);
}

TEST_F(MakersServer, WhatIsMeantToTravelEncryptedIsNotSentInTheClear) {
    // The last entry adds a leading blank and capitals. It must be recognised as encrypted just
    // like the plain spelling.
    for (const char* scheme : {"http://", "https://", " HTTPS://"}) {
        YPluginConfiguration().Change([&](YXMLItem& configuration) {
            configuration.SetAttribute("Server", YString::Widen(scheme) + "127.0.0.1:8443");
        });
        YPluginConfiguration().LoadMakerServer();
        EXPECT_EQ(YMakerServer::Get().Exists(), scheme == std::string("http://")) << scheme;
    }
}

TEST_F(MakersServer, ANoIsAskedForOnceAndSendsNothing) {
    StartServer("OK");
    // One reply for two instances: the second Begin must not ask again.
    Answer(kNo, "consent");
    Begin();
    Begin();
    ExpectBox("Error", kOk);
    ChooseInformation("Check for updates");  // a report would have arrived before this
    EXPECT_THAT(Requests(), testing::Not(HasSubstr("POST")));
}

TEST_F(MakersServer, AfterAYesThePlatformIsReportedOnceAWeek) {
    StartServer("ok");
    Answer(kYes);
    Begin();
    const YString history = YGetUserDataFile("PlatformReport.xml", "Korvane Veltrim");
    // The report goes out in the background. The history file shows that it is done, so the log
    // can be read.
    ASSERT_TRUE(Eventually([&] { return YFile::Exists(history); }));
    const std::string report = Requests();
    EXPECT_THAT(report, HasSubstr("POST /submitplatformreport.php hw=0&os=0&host=MyHost25&sw=Veltrim&bit=1&"
                                  "interface=1&editormode=2&style=Minimalistic"));

    // Same platform and settings as the report just sent, so nothing more may go out within the
    // week.
    const YPlatformReport same{"Veltrim", "My Host 2.5", 1, 2, "Minimalistic"};
    same.Submit();
    EXPECT_EQ(Requests(), report);
    YXMLItem dates;
    dates.LoadFromFile(history);
    // Moves the stored date far into the past, which makes the next report due. The log must then
    // hold the same request twice.
    dates.SetAttribute("MyHost25_1_1_2_Minimalistic", "2020-01-01 10:00:00");
    dates.SaveToFile(history, false);
    same.Submit();
    EXPECT_EQ(Requests(), report + report);
}

}  // namespace
