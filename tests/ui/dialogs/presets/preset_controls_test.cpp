#include "ui/dialogs/presets/preset_controls.h"

#include <sys/resource.h>

#include <csignal>

#include "base/streams/network/maker_server.h"
#include "base/streams/temporary_folder.h"
#include "support/dead_mount.h"
#include "support/eventually.h"
#include "support/paths.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/text/edit.h"
#include "ui/dialogs/presets/preset_folder_tree.h"
#include "ui/dialogs/presets/preset_prompts.h"
#include "ui/dialogs/skinned_test.h"
#include "ui/gui/style_settings.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Texts = std::vector<std::string>;

constexpr char kSome[] = R"(<p>
    <preset name="Default" level="0" info="Nothing at all."/><preset level="9"/><preset name="&lt;b&gt;Loud" level="1"/>
    <Directory Name="voices"><preset name="Alto" level="2"/><preset name="Bass" level="3" info="Deep."/></Directory>
    <preset name="" level="4"/>
    <Directory Name="Drums"><Directory Name="RANDOMIZER"><preset name="Hidden" level="5"/></Directory></Directory>
</p>)";

// An editor whose settings are one text. It refuses the level "refused".
class Presets : public SkinnedTest {
protected:
    Presets() {
        Store(kSome);
        editor.minimal_client_size = {500, 100};
        controls->AddAllButtons();
        Open(editor);
    }

    std::filesystem::path File() const { return YToSystemPath(YPresetLibrary("Test").GetPresetsFileName()); }
    void Store(std::string_view text) const { std::ofstream(File(), std::ios::binary) << text; }
    static Texts InFile() {
        const auto contents = YPresetLibrary("Test").Read();
        const YPresetList list = YCollectPresets(contents->root);
        Texts presets;
        for (const YXMLItem* preset : list) {
            YXMLItem settings;
            YDecompressPreset(*preset, settings);
            presets.push_back(YGetPresetID(*preset, list).UTF8() + "=" + settings.GetAttribute("level").UTF8());
        }
        return presets;
    }
    static void AddElsewhere(const YString& name) {
        YPresetLibrary("Test").Change([&](YXMLItem& root) {
            root.AddSubItem("preset")->SetAttribute("name", name);
            root.MoveSubItem(root.SubItems().Count() - 1, 0);
        });
    }

    void OpenWindow() { ClickInCaption(editor, "PresetsButton"); }
    std::string Caption() { return CaptionButton(editor, "PresetsButton").content.GetText().UTF8(); }
    YListBox& List() { return Find<YListBox>("listbox"); }
    YPresetFolderTree& Tree() { return Find<YPresetFolderTree>("tree"); }
    YPoint Row(int index) { return At(List(), List().GetItemRect(index).Center()); }
    void ClickFolder(int row) { Click(At(Tree(), Tree().GetItemRect(Tree().GetRowItem(row)).Center())); }
    Texts Rows() {
        Texts texts;
        for (const auto& row : List().AllItems()) texts.push_back(row->GetText().UTF8());
        return texts;
    }
    Texts Folders() {
        Texts texts;
        for (int i = 0; i < Tree().GetRowCount(); ++i) {
            texts.push_back(Tree().GetRowItem(i)->GetContent().GetText().UTF8());
        }
        return texts;
    }

    // What the user does in the next box.
    void ThenEnter(const YString& text, const YString& edit = "Editor", const YString& ok = "Ok") {
        Then([=, this] {
            Find<YEdit>(edit).SetText(text);
            Click(ok);
        });
    }
    void ThenAgree(const std::string& message, const std::string& caption = {}) {
        Then([=, this] {
            if (!caption.empty()) {
                EXPECT_EQ(TopWindow()->GetCaptionText().UTF8(), caption);
            }
            EXPECT_THAT(Find<YStatic>("Info").GetContent().GetText().UTF8(), HasSubstr(message));
            Click("Button0");
        });
    }
    void Import(const TemporaryFolder& disk, const YString& name) {
        Then([&, name] {
            Drop(At("fileselector"), {YToSystemPath(disk.Name() + "/" + name)});
            Click("ok");
        });
    }

    YString level = "7";
    YWindow editor{nullptr, "Owner", "Owner"};
    std::optional<YPresetControls> controls{std::in_place, editor, YString("Test"),
                                            YPresetOwner::Storing([this](const YStoreContext& preset) {
                                                if (preset.store) return preset.item->SetAttribute("level", level);
                                                if (preset.item->GetAttribute("level") == "refused") {
                                                    throw YException("No");
                                                }
                                                level = preset.item->GetAttribute("level");
                                            })};
};

TEST_F(Presets, TheStripStepsAndShowsTheName) {
    EXPECT_EQ(Caption(), "Presets");
    Screenshot("strip");
    ClickInCaption(editor, "PresetNext");
    EXPECT_EQ(Caption(), "Default");
    ClickInCaption(editor, "PresetPrevious");
    EXPECT_EQ(Caption(), "Bass");
    EXPECT_EQ(level.UTF8(), "3");
    EXPECT_TRUE(IsFullyPainted(editor));
    ClickInCaption(editor, "Random");
    EXPECT_EQ(Caption(), "Presets");

    Store(R"(<p><preset name="Only" level="8"/></p>)");
    Hold(YKeyFlag::Ctrl);
    OpenWindow();
    EXPECT_EQ(Caption(), "Only");
    EXPECT_EQ(TopWindow(), &editor);
}

TEST_F(Presets, TheWindowListsLoadsAndReopensAtTheCurrentPreset) {
    OpenWindow();
    EXPECT_THAT(Folders(), ElementsAre("Default", "Drums", "voices"));
    EXPECT_THAT(Rows(), ElementsAre("Default", "<b>Loud", "Unnamed preset"));
    EXPECT_FALSE(Find("tree_delete").IsEnabled());
    Screenshot("presets");
    DoubleClick(Row(1));
    EXPECT_EQ(level.UTF8(), "1");

    ClickFolder(1);
    EXPECT_TRUE(Find("tree_delete").IsEnabled());
    EXPECT_FALSE(Find("load").IsEnabled());
    ClickFolder(2);
    Click(Row(1));
    Key(YKey::Return);
    EXPECT_EQ(Caption(), "Bass");
    ClickFolder(0);
    Click("closebutton");

    OpenWindow();
    Tick(2);
    EXPECT_THAT(Rows(), ElementsAre("Alto", "Bass"));
    EXPECT_EQ(List().GetSelected(), 1);
    EXPECT_EQ(Find<YEdit>("info").GetText().UTF8(), "Deep.");
    Find("info").SetCollapsed(false);
    Screenshot("presets_information");
}

TEST_F(Presets, TheWindowComesBackMaximizedIfItWasClosedSo) {
    OpenWindow();
    const YRect before = TopWindow()->GetRect();
    TopWindow()->Maximize();
    const YRect maximized = TopWindow()->GetRect();
    Click("closebutton");

    OpenWindow();
    EXPECT_EQ(TopWindow()->GetRect(), maximized);
    TopWindow()->Restore();
    EXPECT_EQ(TopWindow()->GetRect(), before);
}

TEST_F(Presets, TheOpenWindowLaysItsListOutForANewSizeAsANewOneDoes) {
    OpenWindow();
    YXMLItem settings;
    YBuildStyleSettings(YWindows::Get(), settings);
    for (const YString& name : {YString("ResizeX"), YString("ResizeY")}) settings.SetAttribute(name, "1.8");
    YApplyStyleConfiguration(YWindows::Get(), settings);
    const auto column_width = [this] { return List().GetItemRect(0).Width(); };
    const int32_t followed = column_width();
    Click("closebutton");
    OpenWindow();
    EXPECT_EQ(followed, column_width());
}

TEST_F(Presets, EveryChangeKeepsWhatOthersHaveSavedMeanwhile) {
    Store(
        R"(<p><preset name="A" level="1"/><preset level="9"/><preset name="B" level="2"/><preset name="C" level="3"/></p>)");
    OpenWindow();
    AddElsewhere("X");
    Drag(Row(0), Row(1) - Row(0));
    EXPECT_THAT(InFile(), ElementsAre("X=", "~1=9", "B=2", "A=1", "C=3"));
    EXPECT_THAT(Rows(), ElementsAre("X", "B", "A", "C"));
    EXPECT_EQ(List().GetSelected(), 2);

    AddElsewhere("Y");
    Then([&] {
        Type("D");
        Key(YKey::Tab);
        Type("Dark.");
        Click("Ok");
    });
    Click("listbox_rename");
    EXPECT_EQ(Caption(), "Presets");
    EXPECT_EQ(Rows()[List().GetSelected()], "D");
    EXPECT_EQ(Find<YEdit>("info").GetText().UTF8(), "Dark.");

    Click(Row(4));
    ThenAgree("delete selected preset?", "C");
    Click("listbox_delete");
    EXPECT_EQ(List().GetSelected(), 3);

    AddElsewhere("Z");
    ThenAgree("replace selected preset?", "D");
    Click("replace");
    EXPECT_EQ(TopWindow(), &editor);

    OpenWindow();
    level = "8";
    Then([&] {
        EXPECT_EQ(Find<YEdit>("Editor").GetText().UTF8(), "Preset 6");
        Screenshot("preset_name");
        Find<YEdit>("Editor").SetText("");
        Click("Ok");
    });
    ThenEnter("New");
    Click("listbox_add");
    EXPECT_EQ(Caption(), "New");
    EXPECT_EQ(TopWindow(), &editor);
    EXPECT_THAT(InFile(), ElementsAre("Z=", "Y=", "X=", "~3=9", "B=2", "D=7", "New=8"));
}

TEST_F(Presets, AnotherFolderIsShownFromItsTop) {
    std::string presets;
    for (int i = 0; i < 200; ++i) presets += R"(<preset name="A long name for a column of its own" level="0"/>)";
    Store("<p>" + presets + R"(<Directory Name="A">)" + presets + "</Directory></p>");
    OpenWindow();
    const auto expect_top = [&] {
        EXPECT_EQ(List().GetSelected(), 0);
        EXPECT_EQ(List().GetFirstVisible(), 0);
        Key(YKey::End);
        EXPECT_EQ(List().GetSelected(), 199);
    };
    List().SetFocus();
    expect_top();
    ClickFolder(1);
    List().SetFocus();
    expect_top();
    ThenAgree("delete selected folder", "");
    Click("tree_delete");
    expect_top();
}

TEST_F(Presets, AnExportToAMountThatDiesCanBeCancelled) {
    const TemporaryFolder disk;
    const EnvironmentSetting home("HOME", disk.path);
    if (!DeadMount(disk.path / "nas").Exists()) GTEST_SKIP() << "Only root may mount.";
    std::optional<DeadMount> dying;
    const std::function<void()> cancel = [&] {
        if (Look("progress")) return Click("cancel");
        YGuiThread::Post(cancel);
    };
    OpenWindow();
    Then([&] {
        Drop(At("fileselector"), {disk.path / "nas"});
        Find<YEdit>("filename").SetText("mine");
        Click("ok");
        dying.emplace(disk.path / "nas");
        cancel();
        ThenAgree("cancel the operation?");
        ThenAgree("has been cancelled.");
    });
    Click("export");
    EXPECT_TRUE(dying->StillHangs());
}

TEST_F(Presets, FoldersAreAddedRenamedExportedImportedAndDeleted) {
    const TemporaryFolder disk;
    const EnvironmentSetting home("HOME", disk.path);
    OpenWindow();
    ClickFolder(2);
    ThenEnter("voices", "filename", "ok");
    Click("export");

    ClickFolder(0);
    ThenEnter("Copy");
    Click("tree_add");
    for (int times = 0; times < 2; ++times) {  // the second replaces the first
        Import(disk, "voices.ypresets");
        ThenAgree("replace remove all presets", "Copy");
        Click("import");
    }
    EXPECT_THAT(InFile(), testing::IsSupersetOf({"Default=0", "Copy~Alto=2", "Copy~Bass=3", "voices~Alto=2"}));

    ThenEnter("Zither");
    Click("tree_rename");
    EXPECT_THAT(Folders(), ElementsAre("Default", "Drums", "voices", "Zither"));
    EXPECT_THAT(Rows(), ElementsAre("Alto", "Bass"));

    const Texts before = InFile();
    const std::pair<std::string, std::string> others[] = {
        {"", "does not contain any elements"},
        {"<Directory><preset name='A'/>", "incomplete"},
        {"<html><body>Not Found</body></html>", "holds no presets"},
    };
    for (const auto& [contents, failure] : others) {
        disk.Store("other.ypresets", contents);
        Import(disk, "other.ypresets");
        ThenAgree(failure);
        Click("import");
    }
    EXPECT_EQ(InFile(), before);

    ThenAgree("delete selected folder", "Zither");
    Click("tree_delete");
    EXPECT_EQ(InFile().size(), before.size() - 2);
    EXPECT_EQ(Tree().GetSelected(), Tree().GetRoot());

    Import(disk, "voices.ypresets");
    ThenAgree("replace remove all presets", "All presets");
    Click("import");
    EXPECT_THAT(InFile(), ElementsAre("Alto=2", "Bass=3"));
}

TEST_F(Presets, AClosedFolderOpensForWhatIsImported) {
    const TemporaryFolder disk;
    const EnvironmentSetting home("HOME", disk.path);
    disk.Store("bank.ypresets", R"(<Directory><Directory Name="New"/></Directory>)");
    Store(R"(<p><Directory Name="Outer"><Directory Name="Inner"/></Directory></p>)");
    OpenWindow();
    ClickFolder(1);
    Tree().ToggleOpen(*Tree().GetRowItem(1));
    Import(disk, "bank.ypresets");
    ThenAgree("replace remove all presets", "Outer");
    Click("import");
    EXPECT_THAT(Folders(), ElementsAre("Default", "Outer", "New"));
}

TEST_F(Presets, ASecondEnterForTheFileDialogCostsNoPresets) {
    const TemporaryFolder disk;
    const EnvironmentSetting home("HOME", disk.path);
    disk.Store("other.ypresets", R"(<Directory><preset name="New"/></Directory>)");
    const auto import_with_two_enters = [&] {
        Then([&] {
            Drop(At("fileselector"), {YToSystemPath(disk.Name() + "/other.ypresets")});
            Key(YKey::Return);
        });
        Then([&] { Key(YKey::Return); });
        Click("import");
    };
    OpenWindow();
    const Texts before = InFile();
    import_with_two_enters();
    EXPECT_EQ(InFile(), before);

    ThenEnter("Mine");
    Click("tree_add");
    import_with_two_enters();
    EXPECT_THAT(Rows(), ElementsAre("New")) << "an empty folder has nothing to lose";
}

TEST_F(Presets, OnlyTheCurrentPresetIsFollowedWhenItIsRenamed) {
    OpenWindow();
    DoubleClick(Row(1));
    for (const auto& [row, caption] : {std::pair(0, "<b>Loud"), {1, "New"}}) {
        Click(Row(row));
        ThenEnter("New");
        Click("listbox_rename");
        EXPECT_EQ(Caption(), caption);
    }
}

TEST_F(Presets, ANewPresetGetsAFreeNumber) {
    const auto expect_proposal = [&](const char* name) {
        Then([=, this] {
            EXPECT_EQ(Find<YEdit>("Editor").GetText().UTF8(), name);
            Click("Cancel");
        });
    };
    Store(R"(<p><preset name="Preset 1"/><preset name="Preset 3"/></p>)");
    Then([&] {
        auto& menu = dynamic_cast<YMenu&>(*TopWindow());
        Click(At(menu, menu.GetItemRect(2).Center()));
    });
    expect_proposal("Preset 2");
    controls->ShowPresetsMenu();

    OpenWindow();
    expect_proposal("Preset 4");
    Click("listbox_add");
}

TEST_F(Presets, ANoLeavesThemAllAsTheyAre) {
    const TemporaryFolder disk;
    const EnvironmentSetting home("HOME", disk.path);
    disk.Store("other.ypresets", "<Directory><preset name='New'/></Directory>");
    OpenWindow();
    ClickFolder(2);
    const Texts before = InFile();
    for (const char* command : {"listbox_delete", "replace", "tree_delete", "import"}) {
        if (command == std::string("import")) Import(disk, "other.ypresets");
        Then([&] { Click("Button1"); });
        Click(YString::Widen(command));
        EXPECT_EQ(InFile(), before) << command;
    }
}

TEST_F(Presets, OpeningPacksPlainPresetsAndAClosedFolderStaysClosedThroughAChange) {
    Store(R"(<p><preset name="A"/><Directory Name="Outer"><Directory Name="Inner"/></Directory></p>)");
    OpenWindow();
    EXPECT_FALSE(YIsPlainNamedPreset(YGetPresetByIndex(YPresetLibrary("Test").Read()->root, 0)));
    Tree().ToggleOpen(*Tree().GetRowItem(1));
    ThenEnter("B");
    Click("listbox_rename");
    EXPECT_THAT(Folders(), ElementsAre("Default", "Outer"));
}

TEST_F(Presets, WhatCannotBeLoadedOrFoundIsAnError) {
    Store(
        R"(<p><preset name="Refused" level="refused"/><preset name="Broken" compressed="1">zz</preset><Directory/></p>)");
    OpenWindow();
    ThenAgree("could not be loaded");
    Click("load");
    Click(Row(1));
    ThenAgree("Invalid character");
    Click("load");
    EXPECT_EQ(Caption(), "Presets");

    Store(R"(<p><preset name="Other"/></p>)");
    ThenAgree("delete selected preset?");
    ThenAgree("Preset hasn't been found.");
    Click("listbox_delete");
    EXPECT_THAT(Rows(), ElementsAre("Other"));
}

TEST_F(Presets, AFullDiskIsAnErrorAndTheWindowShowsTheFileAsItIs) {
    OpenWindow();
    const Texts in_file = InFile(), rows = Rows();
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    const auto former_handler = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit full{100, usual.rlim_max};
    ThenEnter("New");
    Then([&] {
        setrlimit(RLIMIT_FSIZE, &usual);
        EXPECT_EQ(TopWindow()->GetCaptionText().UTF8(), "Error");
        Screenshot("full_disk");
        Click("Button0");
    });
    setrlimit(RLIMIT_FSIZE, &full);
    Click("listbox_add");
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, former_handler);
    EXPECT_EQ(InFile(), in_file);
    EXPECT_EQ(Rows(), rows);
    EXPECT_EQ(Caption(), "Presets");
}

TEST_F(Presets, ADamagedFileIsShownAndKeptBeforeTheFirstChange) {
    const std::string cut = R"(<p><preset name="A" level="1"/><preset name="B)";
    Store(cut);
    OpenWindow();
    EXPECT_THAT(Rows(), ElementsAre("A"));
    EXPECT_EQ(std::filesystem::file_size(File()), cut.size());
    ThenEnter("New");
    ThenAgree("presets.xml.damaged-1");
    Click("listbox_add");
    EXPECT_THAT(InFile(), ElementsAre("A=1", "New=7"));
}

TEST_F(Presets, TheEditorMayGoWhileAQuestionIsOpen) {
    const Texts before = InFile();
    OpenWindow();
    Then([&] { controls.reset(); });
    Click("listbox_delete");
    ClickInCaption(editor, "PresetNext");
    EXPECT_EQ(level.UTF8(), "7");
    EXPECT_EQ(InFile(), before);
}

TEST_F(Presets, TheMenuAppliesAndAddsWithoutMakingCurrent) {
    const auto choose = [&](int row) {
        Then([=, this] {
            auto& menu = dynamic_cast<YMenu&>(*TopWindow());
            Screenshot("presets_menu");
            Click(At(menu, menu.GetItemRect(row).Center()));
        });
    };
    choose(3);
    EXPECT_FALSE(controls->ShowPresetsMenu());
    EXPECT_EQ(level.UTF8(), "4");
    choose(4);
    ThenEnter("New");
    controls->ShowPresetsMenu();
    EXPECT_EQ(InFile()[4], "New=4");
    EXPECT_EQ(Caption(), "Presets");

    choose(7);
    EXPECT_TRUE(controls->ShowPresetsMenu(true));
    choose(6);
    controls->ShowPresetsMenu(true);
    EXPECT_EQ(TopWindow()->GetID().UTF8(), "Presets_Test");
}

// --- the exchange ---

TEST_F(Presets, WithoutAServerTheWindowBeginsNoExchange) {
    controls->Manager().online_exchange = true;
    OpenWindow();
    EXPECT_TRUE(YPresetLibrary("Test").Read()->root.GetAttribute("LastOnlineExchange").IsEmpty());
}

class PresetsWithServer : public Presets {
protected:
    ~PresetsWithServer() override {
        YMakerServer::Set({});
        pclose(server_);
    }
    void StartServer(const std::string& manner) {
        const std::filesystem::path script = TESTS "/base/presets/data/exchange_server.py";
        const std::string command = "python3 " + script.lexically_normal().native() + " " + manner + " >";
        server_ = popen((command + (logs_.path / "log").native()).c_str(), "w");
        ASSERT_TRUE(Eventually([&] { return logs_.Stored("log").ends_with('\n'); }));
        YMakerServer::Set({"127.0.0.1", static_cast<uint16_t>(std::stoi(logs_.Stored("log")))});
    }

private:
    TemporaryFolder logs_;
    std::FILE* server_ = nullptr;
};

TEST_F(PresetsWithServer, TheWindowRunsADueExchangeOnlyWhenThatIsWanted) {
    StartServer("friendly");
    OpenWindow();
    EXPECT_EQ(Rows().size(), 3u);
    Click("closebutton");
    controls->Manager().online_exchange = true;
    OpenWindow();
    EXPECT_THAT(Rows(), testing::Contains("Old"));
}

TEST_F(PresetsWithServer, ClosingTheEditorEndsTheWaitForASilentServer) {
    StartServer("silent");
    YGuiThread::Post(YModalRun::CancelAll);
    EXPECT_THROW(YRunPresetExchange("Test", &editor), YException);
    EXPECT_EQ(TopWindow(), &editor);
}

}  // namespace
