/*
 * Checks the exchange of presets with a server, run as a local Python process whose behaviour is
 * chosen by a word on its command line. The server writes its port and then the uploads it
 * receives to a log, which is how the tests find it and see what was sent. Each test starts from a
 * library of two presets and looks at the list, the stored file or the log afterwards.
 */
#include "base/presets/preset_exchange.h"

#include "base/presets/preset_folder.h"
#include "base/streams/network/maker_server.h"
#include "support/eventually.h"
#include "support/paths.h"

using testing::ElementsAre;

class Exchange : public PresetFolder {
protected:
    void SetUp() override {
        Store(R"(<p><preset name="Mine" CurrentPresetID="Secret"/><preset name="My Preset 2"/></p>)");
    }
    void TearDown() override {
        YMakerServer::Set({});
        // Closes the server's standard input and waits until the process has ended.
        if (server_) pclose(server_);
    }

    void StartServer(const std::string& manner) {
        TearDown();
        // An old log would already end in a line break, and the wait below could take the previous
        // server's port from it.
        std::filesystem::remove(home.path / "log");
        const std::string command = "python3 " TESTS "/base/presets/data/exchange_server.py '" + manner + "' >";
        server_ = popen((command + (home.path / "log").native()).c_str(), "w");
        // Waits for the whole line, so that no half-written port number is read.
        ASSERT_TRUE(Eventually([&] { return home.Stored("log").ends_with('\n'); }));
        YMakerServer::Set({"127.0.0.1", static_cast<uint16_t>(std::stoi(home.Stored("log")))});
    }
    // What follows the first line, which holds the port.
    std::string Uploaded() const { return home.Stored("log").substr(home.Stored("log").find('\n') + 1); }

private:
    std::FILE* server_ = nullptr;
};

TEST_F(Exchange, FetchesWhatIsNewAndOffersEachOwnPresetOnce) {
    StartServer("friendly");
    library.Change([](YXMLItem&) {});
    EXPECT_TRUE(YIsPresetExchangeDue(library.Read()->root, 7));
    const auto add_meanwhile = [&](int32_t step, const YString&) {
        // Changes the library in the middle of the exchange; the result must be merged into it and
        // not replace it with an earlier state.
        if (step == 4) Add(library, "Meanwhile");
    };
    EXPECT_EQ(YPerformPresetExchange("Test", {.report = add_meanwhile}), 2);
    EXPECT_THAT(Listed(), ElementsAre("Mine", "My Preset 2", "Meanwhile", "Old", "~New"));
    EXPECT_EQ(Stored().find("script"), std::string::npos);
    EXPECT_FALSE(YIsPresetExchangeDue(library.Read()->root, 7));

    // Index 3 is "Old", one of the two just fetched. Deleted by the user, it must not come back
    // with the next exchange.
    library.Change([](YXMLItem& root) { YGetPresetByIndex(root, 3).Delete(); });
    EXPECT_EQ(YPerformPresetExchange("Test", {}), 0);
    EXPECT_EQ(YPerformPresetExchange("Test", {}), 0);
    // Three exchanges sent each of these once. "My Preset 2" is never offered, and "Meanwhile" is
    // not forgotten although it came late.
    EXPECT_EQ(Uploaded(), "Mine\nMeanwhile\n");
}

TEST_F(Exchange, IsDueAWeekAfterTheLastOne) {
    const auto is_due_after = [](int hours) {
        const std::time_t last = std::time(nullptr) - hours * 3600;
        char text[32];
        std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", std::localtime(&last));
        YXMLItem presets("p");
        // Stored as local time without a zone, hence the margin of two hours around the week.
        presets.SetAttribute("LastOnlineExchange", YString::Widen(text));
        return YIsPresetExchangeDue(presets, 7);
    };
    EXPECT_FALSE(is_due_after(7 * 24 - 2));  // in between, the clocks may change to summer time
    EXPECT_TRUE(is_due_after(7 * 24 + 2));
}

TEST_F(Exchange, NoFailureOfTheServerChangesThePresets) {
    EXPECT_THROW(YPerformPresetExchange("Test", {}), YException);  // there is none by default
    for (const char* manner : {"refusing", "failing", "redirecting", "cut", "cut plain", "endless", "bomb", "flood",
                               "packed bomb", "page"}) {
        StartServer(manner);
        EXPECT_THROW(YPerformPresetExchange("Test", {}), YException) << manner;
        EXPECT_THAT(Listed(), ElementsAre("Mine", "My Preset 2")) << manner;
        // No trace of progress may be stored, or a later exchange could skip presets that never
        // arrived.
        EXPECT_EQ(Stored().find("ExchangeIndex"), std::string::npos) << manner;
    }
    // A failed attempt counts as an exchange here, so a broken server is not asked again at once.
    EXPECT_FALSE(YIsPresetExchangeDue(library.Read()->root, 7));
}

TEST_F(Exchange, LeavesADamagedFileAlone) {
    StartServer("friendly");
    const std::string cut = R"(<p><preset name="Mine"/><pre)";
    Store(cut);
    EXPECT_THROW(YPerformPresetExchange("Test", {}), YException);
    // The file must stay as it was, byte for byte; saving what could still be read would lose the
    // rest for good.
    EXPECT_EQ(Stored(), cut);
}

TEST_F(Exchange, CanBeCancelledWhileTheServerIsSilent) {
    StartServer("silent");
    int asked = 0;
    // The fourth question is answered with yes. The limit below shows that the wait ends soon
    // after, without the server having said anything.
    EXPECT_THROW(YPerformPresetExchange("Test", {.cancelled = [&] { return ++asked > 3; }}), YException);
    EXPECT_LT(asked, 10);
}
