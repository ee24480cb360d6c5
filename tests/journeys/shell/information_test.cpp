/*
 * Uses the information menu against small servers on this machine, and checks which requests leave
 * the plug-in and which addresses it opens. A server writes its port into the plug-in's
 * configuration when it is made, so the newest one gets the calls; once it has ended, its port
 * stays there and connections are refused. MakersServer answers and keeps a log, while
 * SilentServer accepts and says nothing. RecordingDesktop puts its own "xdg-open" in front on the
 * path, so that addresses land in a file instead of a browser.
 */
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>

#include "audio/plugin/configuration.h"
#include "base/presets/preset_manager.h"
#include "base/streams/temporary_folder.h"
#include "journeys/shell/shell_journey.h"
#include "support/paths.h"

// The information menu, and all that goes to the maker's server.

namespace {

using testing::HasSubstr;

void NameServer(int port) {
    YPluginConfiguration().Change(
        [&](YXMLItem& configuration) { configuration.SetAttribute("Server", "127.0.0.1:" + YString::FromInt(port)); });
}

// Python's, which notes every request and gives each the same answer.
class MakersServer {
public:
    // The shell splits and unquotes `answer`: "OK 9" reaches the script as two words, "'Try
    // later'" as one and "" as none. A text with characters like "<" must therefore bring its own
    // quotes.
    explicit MakersServer(const std::string& answer)
        : input_(popen(
              ("python3 " TESTS "/journeys/data/maker_server.py " + answer + " >" + (folder_.path / "log").native())
                  .c_str(),
              "we")) {
        // The script's first line is its port. The line break at the end shows that the number is
        // complete, and stoi stops there.
        EXPECT_TRUE(Eventually([&] { return folder_.Stored("log").ends_with('\n'); }));
        NameServer(std::stoi(folder_.Stored("log")));
    }
    // Closes the script's input and then waits for its end, so the script has to stop when its
    // input does. The folder with the log outlives this, as members go after the destructor's
    // body.
    ~MakersServer() { pclose(input_); }

    std::string Requests() const {
        const std::string log = folder_.Stored("log");
        // Leaves out the first line, which holds the port and no request.
        return log.substr(log.find('\n') + 1);
    }

private:
    const TemporaryFolder folder_;
    std::FILE* const input_;
};

// Lets callers connect, and never says a word.
class SilentServer {
public:
    // Port 0 lets the system choose a free one, and getsockname then tells which it was.
    SilentServer() {
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        auto* any = reinterpret_cast<sockaddr*>(&address);
        EXPECT_TRUE(bind(socket_, any, size) == 0 && listen(socket_, 4) == 0 && getsockname(socket_, any, &size) == 0);
        NameServer(ntohs(address.sin_port));
    }
    ~SilentServer() {
        for (const int caller : callers_) close(caller);
        close(socket_);
    }

    // Takes one waiting connection, or returns false at once if there is none, so it can be asked
    // repeatedly. Callers are numbered from 0 in the order in which they are taken.
    bool TakeCall() {
        if (!HasNews(socket_, POLLIN)) return false;
        callers_.push_back(accept4(socket_, nullptr, nullptr, SOCK_CLOEXEC));
        return true;
    }
    // POLLRDHUP tells that the other side has closed its end, without reading from the connection.
    bool HasHungUp(size_t caller) const { return HasNews(callers_.at(caller), POLLRDHUP); }

private:
    static bool HasNews(int socket, short kind) {
        pollfd question{socket, kind, 0};
        // A timeout of 0 makes poll look and return without waiting.
        return poll(&question, 1, 0) > 0;
    }

    const int socket_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    std::vector<int> callers_;
};

// An "xdg-open" that notes what it is to open. It is on the path before any thread runs.
class RecordingDesktop {
protected:
    RecordingDesktop() { SetOpener("echo \"$1\" >>" + (programs_.path / "opened").native()); }

    void SetOpener(const std::string& script) const {
        programs_.Store("xdg-open", "#!/bin/sh\n" + script + "\n");
        // The path search takes only files that may be executed, which a newly written one need
        // not be.
        permissions(programs_.path / "xdg-open", std::filesystem::perms::owner_all);
    }
    std::string Opened() const { return programs_.Stored("opened"); }

private:
    // Must stay before `path_`, whose initial value is made from this folder.
    const TemporaryFolder programs_;
    const EnvironmentSetting path_{"PATH", programs_.path.native() + ":" + std::getenv("PATH")};
};

// Bases are built in the order given here, so the path is set before ShellJourney starts anything,
// and is restored after ShellJourney has gone.
class InformationJourney : protected RecordingDesktop, public ShellJourney {
protected:
    static constexpr char kConsent[] = "anonymous platform reporting", kNoServer[] = "Couldn't connect";

    void ChooseInformation(const std::string& words) { ChooseFrom("settingsinfo", words); }
    void CheckForUpdates(const std::string& outcome, const YString& button = kOk) {
        ChooseInformation("Check for updates");
        Answer(outcome, button);
    }
    // Makes the host's window itself and looks up the editor in it, so that the question can be
    // awaited while the editor is already shown.
    void OpenAndAnswerTheQuestion(const YString& button) {
        window = std::make_unique<HostWindow>(*plugin, "Host");  // the host's call doesn't wait for the answer
        editor = desktop.Children(window->Id()).at(0);
        AwaitDialog(kConsent);
        EXPECT_TRUE(desktop.IsShown(editor));
        Photograph("consent");
        Answer(kConsent, button);
    }
};

TEST_F(InformationJourney, WithoutAServerNothingIsAskedAndEachAddressIsOpenedOnce) {
    constexpr std::pair<const char*, const char*> kAddresses[] = {
        {"Home", "https://www.korvane.example/plugins/product.php?id=Veltrim"},
        {"PDF documentation", "https://www.korvane.example/plugins/documentationpdf.php?id=Veltrim"},
        {"Audio tutorials", "https://www.korvane.example/audiotutorials/"},
        {"Mail support", "mailto:support@korvane.example?subject=Veltrim"},
        {"Facebook", "https://facebook.example/korvane"},
        {"Twitter", "https://twitter.example/korvane"},
        {"Youtube", "https://youtube.example/korvane"},
    };
    Open();
    std::string expected;
    for (const auto& row : kAddresses) {
        ChooseInformation(row.first);
        // Comparing the whole list each time also finds an address that is opened twice or too
        // late.
        expected += row.second + std::string("\n");
        ASSERT_TRUE(Soon([&] { return Opened() == expected; })) << Opened();
    }
    CheckForUpdates(kNoServer);
    EXPECT_EQ(Opened(), expected);
    EXPECT_FALSE(YPluginConfiguration().GetPlatformReportConsent());
}

TEST_F(InformationJourney, ADesktopWithoutAMailProgramIsReported) {
    // A nonzero exit status is how xdg-open says that it could not open something.
    SetOpener("exit 3");
    Open();
    ChooseInformation("Mail support");
    Answer("Could not open your mail client", kOk);
}

TEST_F(InformationJourney, TheUpdateCheckOffersOnlyAnotherVersion) {
    // Neither "ok" in small letters nor a refusal offers an update. A bare "OK" names no version
    // and is treated like a failed connection.
    constexpr std::pair<const char*, const char*> kOutcomes[] = {
        {"ok 8.06", "No new updates"}, {"refused", "No new updates"}, {"OK", kNoServer}};
    Open();
    {
        // The braces end this server before the next one starts, and the same holds for each turn
        // of the loop below.
        const MakersServer server("OK 9");
        CheckForUpdates("newer version 9 available", kNo);
    }
    for (const auto& [answer, outcome] : kOutcomes) {
        const MakersServer server(answer);
        CheckForUpdates(outcome);
    }
    CheckForUpdates(kNoServer);  // the connection is refused
    EXPECT_EQ(Opened(), "");

    // The "<b" must appear in the message as it stands, not be taken for markup.
    const MakersServer server("OK '9<b'");
    CheckForUpdates("newer version 9<b available", kYes);
    EXPECT_EQ(server.Requests(), "GET /updatecheck.php?cmd=check&product=Veltrim \n");
    EXPECT_TRUE(Soon([&] { return Opened().ends_with("/plugins/product.php?id=Veltrim\n"); }));
}

TEST_F(InformationJourney, ANoteThatWasRefusedComesBackAndCanBeSentAgain) {
    Open();
    const MakersServer busy("'Try later'");
    Raise([&] { ChooseInformation("Contact support"); });
    Click("text");
    Type("hello");
    Click("okbutton");
    Answer("Try later", kOk);

    // The form returns with the text still in it, and is sent again without typing. That is why
    // the log must hold the same request twice.
    AwaitDialog("hello");
    Photograph("note");
    Click("okbutton");
    Answer("Try later", kOk);
    const std::string requests = busy.Requests(), first = requests.substr(0, requests.find('\n') + 1);
    EXPECT_THAT(first, HasSubstr("POST /submitnoteprog.php email=&text=hello&subject=VELTRIM"));
    EXPECT_EQ(requests, first + first);
    AwaitDialog("hello");
    Click("cancelbutton");
    WaitFor("the end of the form", [&] { return !HasDialog(); });

    // An empty answer counts as accepted. The first server is still running, but the configuration
    // now names this one.
    const MakersServer willing("");
    Raise([&] { ChooseInformation("Contact support"); });
    Click("text");
    Type("again");
    Click("okbutton");
    Answer("successfully been posted", kOk);
    EXPECT_THAT(willing.Requests(), HasSubstr("&text=again&"));
}

TEST_F(InformationJourney, ExchangeNowBringsThePublishedPresets) {
    YXMLItem published("presets"), digits;
    YXMLItem& preset = *published.AddSubItem(kYPresetElement);
    preset.SetAttribute("name", "Warm");
    preset.SetAttribute("ExchangeIndex", "0");
    // Turns the document into text that fits on the script's command line, so the preset must be
    // complete by now.
    digits.SetBinaryDocument(published);
    Open();
    const MakersServer server(digits.GetText().UTF8());
    Raise([&] { ChooseSetting("Settings"); });
    Click("onlinepresetexchangenow");
    Answer("1 presets have been added", kOk);
    EXPECT_EQ(server.Requests(), "POST /yonlinepresetexchange.php id=Veltrim&cmd=receive\n");
}

// In both, a report would have arrived before the update check.
TEST_F(InformationJourney, ANoIsAskedForOnceAndSendsNothing) {
    const MakersServer server("refused");
    OpenAndAnswerTheQuestion(kNo);
    NewInstance();
    Open();
    CheckForUpdates("No new updates");
    EXPECT_THAT(server.Requests(), testing::Not(HasSubstr("POST")));
}

TEST_F(InformationJourney, AfterAYesThePlatformIsReportedOnceAWeek) {
    const MakersServer server("ok 8.06");
    OpenAndAnswerTheQuestion(kYes);
    const std::filesystem::path history = DataFile("PlatformReport.xml");
    // The file is what later instances go by, so the next one must not start before it exists.
    ASSERT_TRUE(Soon([&] { return exists(history); }));
    const std::string report = server.Requests();
    EXPECT_EQ(report, "POST /submitplatformreport.php hw=0&os=0&host=Testhost&sw=Veltrim&bit=1&interface=1&"
                      "editormode=2&style=Minimalistic\n");

    NewInstance();
    Open();
    CheckForUpdates("No new updates");
    // The last POST stands at the very start of the log, so the second instance has sent no report
    // of its own.
    EXPECT_EQ(server.Requests().rfind("POST"), 0u);

    // Makes the last report look older than a week. The temporary stream is closed at the end of
    // this statement, so the file is complete before the next instance reads it.
    std::ofstream(history) << R"(<PlatformReport Testhost_1_1_2_Minimalistic="2020-01-01 10:00:00"/>)";
    NewInstance();
    Open();
    EXPECT_TRUE(Soon([&] { return server.Requests().ends_with(report); }));
}

// The first caller gives up when the sockets' time is over. Whatever waited for the server would end after that.
TEST_F(InformationJourney, ASilentServerHoldsUpNeitherTheHostNorTheEndOfTheInstance) {
    constexpr size_t kReport = 0, kUpdateCheck = 1;
    SilentServer server;
    YPluginConfiguration().SetPlatformReportConsent(true);
    Open();
    // The report's call is taken before the update check is chosen, which fixes the two callers'
    // numbers.
    ASSERT_TRUE(Soon([&] { return server.TakeCall(); }));

    ChooseInformation("Check for updates");
    ASSERT_TRUE(Soon([&] { return server.TakeCall(); }));
    // These calls come from the host while both connections still wait for an answer, and they
    // have to return all the same.
    EXPECT_TRUE(plugin->EditorSize());
    EXPECT_TRUE(plugin->Load(plugin->Save()));
    EXPECT_FALSE(server.HasHungUp(kUpdateCheck));

    Close();
    NewInstance();
    // The report called first and would give up first. If it is still connected, closing the
    // editor and replacing the instance haven't waited for its time to run out.
    EXPECT_FALSE(server.HasHungUp(kReport));
    EXPECT_TRUE(Soon([&] { return server.HasHungUp(kUpdateCheck); }));
}

}  // namespace
