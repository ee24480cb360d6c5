#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>

#include "controls/menus/menu.h"
#include "journeys/journey.h"
#include "plugin/configuration.h"

// What the shell does with the world outside its process.

namespace {

// Lets callers connect, and never says a word.
class SilentServer {
public:
    SilentServer() {
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        auto* any = reinterpret_cast<sockaddr*>(&address);
        EXPECT_TRUE(bind(socket_, any, size) == 0 && listen(socket_, 4) == 0 && getsockname(socket_, any, &size) == 0);
        YPluginConfiguration().Change([&](YXMLItem& configuration) {
            configuration.SetAttribute("Server", "127.0.0.1:" + YString::FromInt(ntohs(address.sin_port)));
        });
    }
    ~SilentServer() {
        for (const int caller : callers_) close(caller);
        close(socket_);
    }

    bool TakeCall() {
        if (!HasNews(socket_, POLLIN)) return false;
        callers_.push_back(accept4(socket_, nullptr, nullptr, SOCK_CLOEXEC));
        return true;
    }
    bool HasHungUp(size_t caller) const { return HasNews(callers_.at(caller), POLLRDHUP); }

private:
    static bool HasNews(int socket, short kind) {
        pollfd question{socket, kind, 0};
        return poll(&question, 1, 0) > 0;
    }

    const int socket_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    std::vector<int> callers_;
};

using ShellJourney = Journey;

// The first caller gives up when the sockets' time is over. Whatever waited for the server would end after that.
TEST_F(ShellJourney, ASilentServerHoldsUpNeitherTheHostNorTheEndOfTheInstance) {
    constexpr size_t kReport = 0, kUpdateCheck = 1;
    SilentServer server;
    YPluginConfiguration().SetPlatformReportConsent(true);
    Open();
    ASSERT_TRUE(Soon([&] { return server.TakeCall(); }));

    Click("settingsinfo");
    Click(AtItem("ContactMenu", 0));
    ASSERT_TRUE(Soon([&] { return server.TakeCall(); }));
    EXPECT_TRUE(plugin->EditorSize());
    EXPECT_TRUE(plugin->Load(plugin->Save()));
    EXPECT_FALSE(server.HasHungUp(kUpdateCheck));

    Close();
    NewInstance();
    EXPECT_FALSE(server.HasHungUp(kReport));
    EXPECT_TRUE(Soon([&] { return server.HasHungUp(kUpdateCheck); }));
}

TEST_F(ShellJourney, CopiedSettingsComeBackFromAnotherProcess) {
    const std::string xclip = "xclip -selection clipboard -t YAudioPluginSettings ", file = home / "settings";
    Open();
    Set("Gain 6", 0.75);
    const std::string gain = Text("Gain 6");
    Click("cp_copy");
    ASSERT_TRUE(Soon([&] { return std::system((xclip + "-o >" + file + " 2>/dev/null").c_str()) == 0; }));
    Close();
    NewInstance();
    ASSERT_EQ(std::system((xclip + file + " >/dev/null 2>&1").c_str()), 0);
    Open();
    ASSERT_NE(Text("Gain 6"), gain);
    Click("cp_paste");
    EXPECT_TRUE(Soon([&] { return Text("Gain 6") == gain; }));
}

}  // namespace
