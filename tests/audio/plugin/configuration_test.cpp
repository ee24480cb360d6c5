/*
 * Checks that plug-in settings survive missing, damaged and contested files. The fixture points
 * the environment at a temporary folder, so each test starts without settings and can place or
 * read the shared XML file by hand. Changes go through the configuration classes, which read the
 * file, alter one part and write it back, and the tests then look at the getters or at the raw
 * text. The last test follows an address from the file to the global server object.
 */
#include "audio/plugin/configuration.h"

#include <gtest/gtest.h>

#include <thread>

#include "base/streams/network/maker_server.h"
#include "base/streams/temporary_folder.h"

namespace {

class Configuration : public testing::Test {
protected:
    // This must stay the first member: the two settings below use its path in their initialisers,
    // which run in the order of declaration.
    TemporaryFolder home_;
    EnvironmentSetting user_{"XDG_DATA_HOME", home_.path};
    EnvironmentSetting common_{"XDG_DATA_DIRS", home_.path / "common"};
    const std::string shared_ = "Korvane/YPluginConfiguration.xml";
};

TEST_F(Configuration, WithoutAFileEverySettingHasItsDefault) {
    const YPluginConfiguration family;
    for (const char* text : {"", "<Configuration Surround=", "not a document"}) {
        home_.Store(shared_, text);
        EXPECT_FALSE(family.GetSurround());
        EXPECT_TRUE(family.GetConfirmationEnabled());
    }
    YXMLItem settings;
    EXPECT_FALSE(YGlobalConfiguration("Product").LoadDefaultSettings(settings));
    EXPECT_EQ(YGlobalConfiguration("Product").GetDefaultSize("Edition"), YKeptEditorSize());

    family.SetSurround(true);
    // The last text stored was no document, so a new one is begun. It holds the changed setting
    // alone; defaults are not written.
    EXPECT_EQ(home_.Stored(shared_), "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<Configuration Surround=\"1\"/>\n");
    EXPECT_TRUE(family.GetSurround());
}

TEST_F(Configuration, AChangeKeepsAllOtherSettings) {
    // The attribute is in capitals and must still be found. What the class does not know, an
    // attribute and an element, must outlast the change.
    home_.Store(shared_, R"(<Configuration SURROUND="1" Other="text"><Sub a="b"/></Configuration>)");
    const YPluginConfiguration family;
    family.SetConfirmationEnabled(false);
    EXPECT_FALSE(family.GetConfirmationEnabled());
    EXPECT_TRUE(family.GetSurround());
    YXMLItem item;
    family.Load(item);
    EXPECT_EQ(item.GetAttribute("Other").UTF8(), "text");
    EXPECT_TRUE(item.FindSubItem("Sub"));
}

// The user writes the server's address by hand, and forgets a quote.
TEST_F(Configuration, AFileThatCannotBeReadIsKept) {
    // Without the quote after example.com, the value runs on to the one behind Surround=, and the
    // rest is no longer XML.
    const std::string mistyped = "<Configuration Server=\"example.com Surround=\"1\"/>";
    home_.Store(shared_, mistyped);
    const YPluginConfiguration family;
    EXPECT_FALSE(family.GetOnlinePresetExchange());
    EXPECT_FALSE(family.GetPlatformReportConsent());
    bool tablet_mode = false;
    family.LoadTabletMode(tablet_mode);
    // Reading alone leaves the file as it was, so the user can still mend it.
    EXPECT_EQ(home_.Stored(shared_), mistyped);

    family.SetOnlinePresetExchange(true);
    EXPECT_TRUE(family.GetOnlinePresetExchange());
    // The first change sets the unreadable text aside under a new name before it writes. The
    // second finds a readable file and sets nothing aside.
    EXPECT_EQ(home_.Stored(shared_ + ".damaged-1"), mistyped);
    family.SetOnlinePresetExchange(false);
    EXPECT_EQ(home_.Stored(shared_ + ".damaged-2"), "");
}

TEST_F(Configuration, NoChangeIsLostWhenManyInstancesWrite) {
    constexpr int kChanges = 25;
    std::vector<std::thread> instances;
    for (int i = 0; i < 4; ++i) {
        // Each thread has a counter of its own in the same file and makes its own configuration
        // object for each change. Reading and writing must be one step across all of them: if two
        // read the same state, the later write would undo the other's count, and a total would
        // fall short of 25.
        instances.emplace_back([name = "Counter" + YString::FromInt(i)] {
            for (int change = 0; change < kChanges; ++change) {
                YPluginConfiguration().Change([&](YXMLItem& item) {
                    item.SetAttributeInt(name, static_cast<int32_t>(item.GetAttribute(name).ToInteger()) + 1);
                });
            }
        });
    }
    for (std::thread& instance : instances) instance.join();
    YXMLItem item;
    YPluginConfiguration().Load(item);
    for (int i = 0; i < 4; ++i) EXPECT_EQ(item.GetAttribute("Counter" + YString::FromInt(i)).ToInteger(), kChanges);
}

TEST_F(Configuration, AFailedChangeIsReported) {
    // The name is taken by a file, so the folder cannot be made and the write must throw.
    home_.Store("Korvane");  // a file where the folder should be
    EXPECT_THROW(YPluginConfiguration().SetSurround(true), YException);
}

TEST_F(Configuration, TabletModeStaysWhenTheFileDoesNotTell) {
    const YPluginConfiguration family;
    // True, because a false that came from a default would otherwise go unnoticed.
    bool tablet_mode = true;
    family.LoadTabletMode(tablet_mode);
    EXPECT_TRUE(tablet_mode);
    family.SaveTabletMode(false);
    family.LoadTabletMode(tablet_mode);
    EXPECT_FALSE(tablet_mode);
}

TEST_F(Configuration, EachEditionHasItsEditorSize) {
    const YGlobalConfiguration product("Product");
    // One keeps two sizes and Two only one, so both forms are stored and read back.
    const YKeptEditorSize one{{5000, 600}, {1400, 2500}}, two{{800, 400}};
    product.SetDefaultSize("One", one);
    product.SetDefaultSize("Two", two);
    EXPECT_EQ(product.GetDefaultSize("One"), one);
    product.ResetDefaultSize("One");
    EXPECT_EQ(product.GetDefaultSize("One"), YKeptEditorSize());
    EXPECT_EQ(product.GetDefaultSize("Two"), two);

    EXPECT_EQ(YFormatSize({{900, 600}}).UTF8(), "900,600");
    EXPECT_EQ(YParseSize("800;600"), (YKeptEditorSize{{800, 600}}));
    EXPECT_EQ(YParseSize("800"), (YKeptEditorSize{{800, 0}}));
    EXPECT_EQ(YParseSize("x"), YKeptEditorSize());
    // Either separator is read, a missing second number counts as 0, and numbers are held between
    // 0 and 32767.
    EXPECT_EQ(YParseSize("-5,99999999999"), (YKeptEditorSize{{0, 32767}}));
}

TEST_F(Configuration, DamagedDefaultSettingsAreNone) {
    const YGlobalConfiguration product("Product");
    YXMLItem settings("Settings");
    settings.SetAttribute("Gain", "0.5");
    product.SaveDefaultSettings(settings);
    YXMLItem loaded;
    ASSERT_TRUE(product.LoadDefaultSettings(loaded));
    EXPECT_EQ(loaded.GetAttribute("Gain").UTF8(), "0.5");

    product.Change([](YXMLItem& item) {
        YXMLItem* stored = item.FindSubItem("DefaultSettings");
        // Leaves at most the first 20 characters. Settings cut short must be refused as a whole,
        // not loaded in part.
        stored->SetText(stored->GetText().Mid(0, 20));
    });
    EXPECT_FALSE(product.LoadDefaultSettings(loaded));
}

TEST_F(Configuration, WhatIsMeantToTravelEncryptedIsNotSentInTheClear) {
    // The server object is global and the plain address comes first, so the later rounds also show
    // that an earlier server is dropped. Capitals and a leading blank must not hide that
    // encryption was asked for.
    for (const std::string scheme : {"http://", "https://", " HTTPS://"}) {
        home_.Store(shared_, "<Configuration Server=\"" + scheme + "127.0.0.1:8443\"/>");
        YPluginConfiguration().LoadMakerServer();
        EXPECT_EQ(YMakerServer::Get().Exists(), scheme == "http://") << scheme;
    }
}

}  // namespace
