#include "ui/dialogs/files/file_dialog.h"

#include <gmock/gmock.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <future>

#include "base/core/boundary.h"
#include "base/streams/files/mounts.h"
#include "base/streams/temporary_folder.h"
#include "support/dead_mount.h"
#include "support/eventually.h"
#include "support/screen/controls_test.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/text/edit.h"
#include "ui/dialogs/files/directory_dialog.h"
#include "ui/dialogs/files/directory_tree.h"
#include "ui/dialogs/files/file_commands.h"
#include "ui/dialogs/files/file_list_box.h"
#include "ui/dialogs/skinned_test.h"

namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr uid_t kNobody = 65534;  // nothing is shut to root

// In all threads, also those that ask the file system.
void ActAs(uid_t user) { std::ignore = seteuid(user); }

class FileDialog : public ControlsTest {
protected:
    FileDialog() { fs::create_directories(disk.path / "home/user"); }

    // The answer, relative to the disk; "cancelled" when the steps leave the dialog open.
    std::string Ask(bool save, const YString& root, std::function<void()> steps, const YString& name = "Test") {
        YFileDialog asking(name, save, "Files", &filters, root);
        dialog = &asking;
        Then([&] {
            steps();
            Tick(2);
            asking.EndModal(YModalValue::Cancel);
        });
        const auto path = asking.Ask(nullptr);
        return path ? YToSystemPath(YFile::GetRelativePath(*path, disk.Name())) : "cancelled";
    }
    void Browse(std::function<void()> steps) { Ask(false, disk.Name(), std::move(steps)); }

    YDirectoryTreeControl& Folders() { return Find<YDirectoryTreeControl>("DirectoryTree"); }
    YFileListBox& Files() { return Find<YFileListBox>("FileList"); }
    std::vector<std::string> Listed() {
        std::vector<std::string> texts;
        for (const auto& item : Files().AllItems()) texts.push_back(YToSystemPath(item->GetText()));
        return texts;
    }
    YPoint FileRow(const std::string& name) {
        return At(Files(), Files().GetItemRect(Files().FindItem(YFromSystemPath(name))).Center());
    }
    void GoTo(const YString& path) {
        Folders().SelectPath(path, true);
        Tick(2);
    }
    void Enter(const YString& edit_id, const YString& text) {
        Find<YEdit>(edit_id).SetFocus();
        Find<YEdit>(edit_id).SetText(text);
        Key(YKey::Return);
    }

    // What the user does in the next box.
    void ThenType(const YString& text) {
        Then([=, this] { Enter("Editor", text); });
    }
    void ThenAnswer(int button, const std::string& expected) {
        Then([=, this] {
            EXPECT_THAT(Find<YStatic>("Info").GetContent().GetText().UTF8(), HasSubstr(expected));
            Click(dynamic_cast<YMessageDialogWindow&>(*TopWindow()).GetButton(button));
        });
    }
    void CancelProgress() {  // once it shows
        if (Look("progress")) return Click("cancel");
        YGuiThread::Post([this] { CancelProgress(); });
    }
    static constexpr int kYes = 0, kNo = 1, kOk = 0;

    std::vector<std::string> OnDisk() const {
        std::vector<std::string> paths;
        for (const auto& entry : fs::recursive_directory_iterator(disk.path)) {
            const std::string path = entry.path().lexically_relative(disk.path);
            if (!path.starts_with("home")) paths.push_back(path);
        }
        std::ranges::sort(paths);
        return paths;
    }

    TemporaryFolder disk;
    EnvironmentSetting home{"HOME", disk.path / "home/user"};
    EnvironmentSetting config{"XDG_CONFIG_HOME", disk.path / "home/user/.config"};
    YFileFilters filters = YMakeFileFilters("Audio files", "wav;mp3");
    YFileDialog* dialog = nullptr;
};

TEST_F(FileDialog, AnotherFolderIsShownFromItsTop) {
    for (int take = 0; take < 200; ++take) disk.Store((take % 2 ? "a/" : "b/") + std::to_string(take) + ".wav");
    Browse([&] {
        GoTo("a");
        Key(YKey::End);
        ASSERT_EQ(Files().GetSelected(), 99);
        GoTo("b");
        EXPECT_EQ(Files().GetSelected(), 0);
        EXPECT_EQ(Files().GetFirstVisible(), 0);
    });
}

TEST_F(FileDialog, EveryListedFileCanBeChosenRenamedAndDeleted) {
    const std::vector<std::string> names = {
        "...And Justice.wav", ".hidden.wav", "a\\b.wav", "latin \xE9.wav", "Mix.wav", "mix.wav", "\xE9\x9F\xB3.wav"};
    for (const std::string& name : names) disk.Store(name, name);
    disk.Store("notes.txt");
    mkfifo((disk.path / "pipe.wav").c_str(), 0600);
    fs::create_symlink("nowhere", disk.path / "dead.wav");
    Browse([&] { EXPECT_EQ(Listed(), names); });

    for (const std::string& name : names) {
        EXPECT_EQ(Ask(false, disk.Name(), [&] { DoubleClick(FileRow(name)); }), name);
    }
    for (const std::string& name : names) {
        std::vector<std::string> others = OnDisk();
        std::erase(others, name);
        Browse([&] {
            Click(FileRow(name));
            Then([&] { Key(YKey::Return); });  // unchanged
            Click("FileList_rename");
            EXPECT_EQ(disk.Stored(name), name);
            ThenType(" new.mp3 ");
            Click("FileList_rename");
            EXPECT_EQ(disk.Stored("new.mp3"), name);
            ThenAnswer(kYes, "delete file \"new.mp3\"?");
            Click("FileList_delete");
        });
        EXPECT_EQ(OnDisk(), others);
    }
}

TEST_F(FileDialog, WithoutAFileThereIsNothingToRenameOrDelete) {
    disk.Store("a.wav");
    Browse([&] {
        const auto expect_enabled = [&](bool enabled) {
            EXPECT_EQ(Find("FileList_rename").IsEnabled(), enabled);
            EXPECT_EQ(Find("FileList_delete").IsEnabled(), enabled);
        };
        expect_enabled(true);
        GoTo("home");
        expect_enabled(false);
        GoTo({});
        expect_enabled(true);
        ThenAnswer(kYes, "delete file");
        Click("FileList_delete");
        expect_enabled(false);
    });
}

TEST_F(FileDialog, EnterDeletesNothing) {
    disk.Store("a.wav");
    disk.Store("music/b.wav");
    const std::vector<std::string> before = OnDisk();
    const auto refuse_by_enter = [&](const YString& button) {
        Then([&] { Key(YKey::Return); });
        Click(button);
        EXPECT_EQ(OnDisk(), before) << button.UTF8();
    };
    Browse([&] {
        Click(FileRow("a.wav"));
        refuse_by_enter("FileList_delete");
        GoTo("music");
        refuse_by_enter("DirectoryTree_delete");
    });
}

TEST_F(FileDialog, AFolderWithoutRightsShowsNothingAndTheNextOneAllAgain) {
    disk.Store("open/a.wav");
    disk.Store("shut/b.wav");
    fs::permissions(disk.path, fs::perms::all, fs::perm_options::add);
    fs::permissions(disk.path / "shut", fs::perms::none);
    Browse([&] {
        ActAs(kNobody);
        GoTo("shut");
        EXPECT_THAT(Listed(), ElementsAre());
        EXPECT_FALSE(Files().IsEnabled());
        ThenAnswer(kOk, "You have to select a file.");
        Click("ok");
        GoTo("open");
        EXPECT_THAT(Listed(), ElementsAre("a.wav"));
        EXPECT_TRUE(Files().IsEnabled());
        ActAs(getuid());
    });
    fs::permissions(disk.path / "shut", fs::perms::owner_all);
}

TEST_F(FileDialog, ARenameStaysInItsFolderAndReplacesNothing) {
    filters = YMakeFileFilters("Wave", "wav");
    disk.Store("a.WAV");
    disk.Store("b.wav");
    Browse([&] {
        EXPECT_THAT(Listed(), ElementsAre("a", "b"));
        const std::pair<const char*, const char*> refused[] = {
            {"", "cannot be used"}, {"..", "cannot be used"}, {"home/a", "cannot be used"}, {"b", "Could not rename"}};
        for (const auto& [name, message] : refused) {
            ThenType(YString::Widen(name));
            ThenAnswer(kOk, message);
            Click("FileList_rename");
        }
        ThenType("A");
        Click("FileList_rename");
    });
    EXPECT_THAT(OnDisk(), ElementsAre("A.wav", "b.wav"));
}

TEST_F(FileDialog, SavingNeedsANameAndAsksBeforeItOverwrites) {
    filters = YMakeFileFilters("Wave", "wav");
    disk.Store("take1.wav");
    disk.Store("take2.wav");
    EXPECT_EQ(Ask(true, disk.Name(),
                  [&] {
                      for (const YString& name : {YString(), YString(".."), YString("../x")}) {
                          ThenAnswer(kOk, "You have to select a file.");
                          Enter("filename", name);
                      }
                      Click(FileRow("take1.wav"));
                      EXPECT_EQ(Find<YEdit>("filename").GetText().UTF8(), "take1");
                      Key(YKey::Down);
                      EXPECT_EQ(Find<YEdit>("filename").GetText().UTF8(), "take2");
                      Key(YKey::Up);
                      Find<YEdit>("filename").SetText("take3");
                      Click(At(Files(), Files().GetVisibleRect().Center()));  // below the files
                      Key(YKey::Left);                                        // moves to no other file
                      EXPECT_EQ(Find<YEdit>("filename").GetText().UTF8(), "take3");
                      Drag(FileRow("take1.wav"), FileRow("take2.wav") - FileRow("take1.wav"));  // a click that slips
                      EXPECT_EQ(Find<YEdit>("filename").GetText().UTF8(), "take1");
                      ThenAnswer(kNo, "rewrite file");
                      Click("ok");
                      ThenAnswer(kYes, "rewrite file");
                      Click("ok");
                  }),
              "take1.wav");
    EXPECT_EQ(Ask(true, disk.Name(),
                  [&] {
                      Type("take1.wav");
                      Key(YKey::Return);
                  }),
              "take1.wav.wav");
}

TEST_F(FileDialog, OnlyTheFileThatTheQuestionNamedIsOverwritten) {
    disk.Store("take.wav");
    disk.Store("album/take.wav");
    const auto overwrite = [&] {
        Then([&] {
            Folders().SelectPath("album", true);  // as a slow folder does that was on its way
            Click(dynamic_cast<YMessageDialogWindow&>(*TopWindow()).GetButton(kYes));
        });
        Enter("filename", "take.wav");
    };
    EXPECT_EQ(Ask(true, disk.Name(), overwrite), "cancelled");
}

TEST_F(FileDialog, EachNameReopensWhereItWasLeft) {
    disk.Store("music/a.wav");
    disk.Store("music/b.wav");
    const auto choose_b = [&] {
        EXPECT_EQ(Folders().GetSelectedPath(), disk.Name("home/user"));
        Enter("path", disk.Name("music"));
        Click(FileRow("b.wav"));
        Key(YKey::Return);
    };
    EXPECT_EQ(Ask(false, {}, choose_b), "music/b.wav");
    EXPECT_EQ(Ask(false, {}, [&] { Key(YKey::Return); }), "music/b.wav");
    EXPECT_EQ(Ask(false, {}, choose_b, "Other"), "music/b.wav");

    fs::remove_all(disk.path / "music");
    ThenAnswer(kOk, "music is not accessible.");
    Ask(false, {}, [&] { EXPECT_EQ(Folders().GetSelectedPath(), disk.Name()); });
}

TEST_F(FileDialog, AFolderWhoseNameIsNotUtf8IsLeftWithoutAnError) {
    disk.Store("music/caf\xE9/a.wav");
    Ask(false, {}, [&] {
        Enter("path", disk.Name("music"));
        GoTo(YFromSystemPath(disk.path.native() + "/music/caf\xE9"));
        EXPECT_THAT(Listed(), ElementsAre("a.wav"));
    });
    Ask(false, {}, [&] {
        EXPECT_EQ(TopWindow(), dialog);
        EXPECT_EQ(Folders().GetSelectedPath(), disk.Name("music"));
    });
}

TEST_F(FileDialog, ATypedPathMayHaveDots) {
    for (const char* name : {"a/b/c", "a/d/e"}) disk.Store(name);
    const auto opens = [&](const YString& typed, const std::string& expected) {
        Enter("path", typed);
        Tick(2);
        EXPECT_EQ(TopWindow(), dialog);
        EXPECT_EQ(Folders().GetSelectedPath(), disk.Name(expected)) << typed.UTF8();
        EXPECT_EQ(Files().GetDirectory(), disk.Name(expected)) << typed.UTF8();
    };
    Ask(false, {}, [&] {
        opens(disk.Name("a/b/../d/."), "a/d");
        opens(disk.Name("./a//b/"), "a/b");
        Folders().StartAt(disk.Name("a/b"), true);
        opens("../d", "a/d");
    });
    const auto below_a_root = [&] {
        opens("./b/../d", "a/d");
        opens("d/../../a/b", "a/b");
        opens("../home", "a");
    };
    Ask(false, disk.Name("a"), below_a_root, "Rooted");
}

TEST_F(FileDialog, TheCallersRootWinsOverTheStoredOne) {
    for (const char* folder : {"old/deep", "new"}) fs::create_directories(disk.path / folder);
    Ask(false, disk.Name("old"), [&] { GoTo(disk.Name("old/deep")); });
    Ask(false, disk.Name("new"), [&] { EXPECT_EQ(TopWindow(), dialog); });
    Ask(
        false, {}, [&] { GoTo(disk.Name("old/deep")); }, "WithoutRoot");
    Ask(
        false, disk.Name("new"), [&] { EXPECT_EQ(TopWindow(), dialog); }, "WithoutRoot");
    Ask(false, disk.Name("new"), [&] {
        EXPECT_EQ(dialog->GetRootPath(), disk.Name("new"));
        EXPECT_FALSE(Look("root"));
        Enter("path", "..");
        EXPECT_EQ(Folders().GetSelectedPath(), disk.Name("new"));
    });
}

TEST_F(FileDialog, TheListFollowsTheTreeWhenAFolderIsClosedOrRenamed) {
    disk.Store("a/outer.wav");
    disk.Store("a/b/inner.wav");
    EXPECT_EQ(Ask(false, disk.Name(),
                  [&] {
                      GoTo("a/b");
                      Folders().ToggleOpen(*Folders().FindItem("a"));
                      ThenType("A");
                      Click("DirectoryTree_rename");
                      EXPECT_EQ(Files().GetSelectedFilePath(), disk.Name("A/outer.wav"));
                      Click("ok");
                  }),
              "A/outer.wav");
}

TEST_F(FileDialog, TheFilterIsChosenFromAMenuAndKept) {
    filters.Append(std::make_unique<YFileFilter>())->name = "All files";
    disk.Store("a.txt");
    disk.Store("b.wav");
    Browse([&] {
        EXPECT_EQ(Find<YButton>("filter").GetContent().GetText().UTF8(), "Audio files (mp3;wav)");
        Click("filter");
        Key(YKey::Down);
        Key(YKey::Return);
        EXPECT_EQ(dialog->GetFileName().UTF8(), "b.wav");
    });
    Browse([&] {
        Click("filter");
        Key(YKey::Return);  // the current one is marked
        EXPECT_THAT(Listed(), ElementsAre("a.txt", "b.wav"));
    });
    filters.RemoveAt(1);
    Browse([&] { EXPECT_THAT(Listed(), ElementsAre("b.wav")); });
}

TEST_F(FileDialog, ADroppedFileIsShownButNeverItsNamesake) {
    for (const char* name : {"root/a.wav", "root/z.wav", "root/sub/a.wav", "root/sub/z.wav", "z.wav"}) disk.Store(name);
    Ask(false, disk.Name("root"), [&] {
        Drop(At(Files()), {disk.path / "z.wav"});
        EXPECT_EQ(dialog->GetRelativeFilePath().UTF8(), "a.wav");
        Drop(At(Files()), {disk.path / "root/sub/z.wav", disk.path / "root/a.wav"});
        EXPECT_EQ(dialog->GetRelativeFilePath().UTF8(), "sub/z.wav");
        EXPECT_EQ(Find<YEdit>("path").GetText().UTF8(), "sub");
    });
}

TEST_F(FileDialog, FoldersAreCreatedAndDeletedWithoutFollowingLinks) {
    disk.Store("keep/file");
    Browse([&] {
        ThenType("x/../../out");
        ThenAnswer(kOk, "cannot be used");
        Click("create");
        ThenType(" a/b ");
        Click("create");
        EXPECT_EQ(Folders().GetSelectedPath(), disk.Name("a/b"));

        for (const char* name : {"a/.a", "a/..x/file", "a/b/file"}) disk.Store(name);
        fs::create_directory_symlink(disk.path / "keep", disk.path / "a/link");
        GoTo("a");
        ThenAnswer(kNo, "delete directory \"a\"");
        Click("DirectoryTree_delete");
        EXPECT_TRUE(fs::exists(disk.path / "a/b/file"));
        ThenAnswer(kYes, "delete directory \"a\"");
        Click("DirectoryTree_delete");
        EXPECT_EQ(Folders().GetSelected(), Folders().GetRoot());
    });
    EXPECT_THAT(OnDisk(), ElementsAre("keep", "keep/file"));
}

TEST_F(FileDialog, AfterADeletionThatFailsHalfwayTheListShowsWhatIsLeft) {
    std::vector<std::string> names;
    for (char letter = 'a'; letter <= 'z'; ++letter) names.push_back(letter + std::string(".wav"));
    for (const std::string& name : names) disk.Store("a/" + name);
    disk.Store("a/shut/kept.wav");
    for (const fs::path& folder : {disk.path, disk.path / "a"}) fs::permissions(folder, fs::perms::all);
    fs::permissions(disk.path / "a/shut", fs::perms::none);
    Browse([&] {
        GoTo("a");
        EXPECT_EQ(Listed(), names);
        ActAs(kNobody);
        Then([&] {
            ThenAnswer(kOk, "Could not");
            Click(dynamic_cast<YMessageDialogWindow&>(*TopWindow()).GetButton(kYes));
        });
        Click("DirectoryTree_delete");
        Tick(2);
        ActAs(getuid());
        std::erase_if(names, [&](const std::string& name) { return !fs::exists(disk.path / "a" / name); });
        EXPECT_EQ(Listed(), names);
    });
    fs::permissions(disk.path / "a/shut", fs::perms::owner_all);
}

TEST_F(FileDialog, NoButtonReachesTheHomeTheRootOrAnotherFileSystem) {
    fs::create_directories(disk.path / "root/plain");
    fs::create_directory_symlink(disk.path, disk.path / "root/loop");
    const auto removable = [&](const YString& path) {
        GoTo(path);
        EXPECT_EQ(Folders().GetSelectedRelativePath(), path);
        return Find("DirectoryTree_delete").IsEnabled() || Find("DirectoryTree_rename").IsEnabled();
    };
    Ask(false, disk.Name("root"), [&] {
        EXPECT_TRUE(removable("plain"));
        EXPECT_TRUE(removable("loop"));
        for (const char* path : {"", "loop/root", "loop/home", "loop/root/loop/home/user"}) {
            EXPECT_FALSE(removable(YString::Widen(path))) << path;
        }
    });
    Ask(
        false, {},
        [&] {
            for (const YString& path : {YString(), YString("/"), YString("/proc"), disk.Name()}) {
                EXPECT_FALSE(removable(path)) << path.UTF8();
            }
        },
        "Computer");
}

TEST(DeleteTree, EntersNoOtherFileSystem) {
    const TemporaryFolder disk;
    disk.Store("doomed/drive/mount point");
    disk.Store("elsewhere/file");
    enum Outcome { kRefused, kDeleted, kCannotMount };
    const pid_t child = fork();  // its mounts are its own
    if (child == 0) {
        if (unshare(CLONE_NEWUSER | CLONE_NEWNS) != 0 ||
            mount((disk.path / "elsewhere").c_str(), (disk.path / "doomed/drive").c_str(), "", MS_BIND, nullptr) != 0) {
            _exit(kCannotMount);
        }
        _exit(YGuardBoundary(kRefused, [&] { return YFile::DeleteTree(disk.Name("doomed")), kDeleted; }));
    }
    int status = 0;
    waitpid(child, &status, 0);
    if (WEXITSTATUS(status) == kCannotMount) GTEST_SKIP() << "This system lets no user mount.";
    EXPECT_EQ(status, kRefused);
    EXPECT_TRUE(fs::exists(disk.path / "elsewhere/file"));
}

TEST_F(FileDialog, TheStartMenuGivesTheTreeAnotherRoot) {
    disk.Store("home/user/Music/song.wav");
    const auto start_at_music = [&] {
        Click("root");
        auto& menu = dynamic_cast<YMenu&>(*TopWindow());
        Click(At(menu, menu.GetItemRect(5).Center()));
        Click("ok");
    };
    EXPECT_EQ(Ask(false, {}, start_at_music), "home/user/Music/song.wav");
    Ask(false, {}, [&] {
        EXPECT_EQ(Folders().GetRootContent().GetText(), disk.Name("home/user/Music"));
        Enter("path", disk.Name("home"));
        EXPECT_EQ(Folders().GetSelectedPath(), disk.Name("home"));
    });
}

TEST_F(FileDialog, ALargeFolderIconFitsItsRow) {
    fs::create_directory(disk.path / "band");
    YBitmap({256, 128}).SavePNGFile(disk.Name("band/.directoryicon"));
    Browse([&] {
        const auto has_icon = [&] {
            const YContent row = Folders().FindItem("band")->GetContent();
            const auto* icon = std::get_if<const YBitmap*>(&row.Data().image);
            return icon && (*icon)->Size() == YSize{16, 8};
        };
        EXPECT_TRUE(WaitUntil(has_icon));
    });
}

TEST_F(FileDialog, AFolderChoosesTheFontOfItsRow) {
    disk.Store("bold/.dirsettings", R"(<settings font="BOLD"/>)");
    disk.Store("broken/.dirsettings", "<settings font");
    fs::create_directory(disk.path / "pipes");
    for (const char* name : {"pipes/.dirsettings", "pipes/.directoryicon"}) mkfifo((disk.path / name).c_str(), 0600);
    Browse([&] {
        const auto font = [&](const YString& name) { return Folders().FindItem(name)->GetContent().Data().font; };
        EXPECT_TRUE(WaitUntil([&] { return font("bold") == YStdFont::Bold; }));
        EXPECT_EQ(font("broken"), kYFontOfControl);
        EXPECT_EQ(font("pipes"), kYFontOfControl);
    });
}

TEST_F(FileDialog, ADeadNetworkMountHoldsUpNothingElse) {
    disk.Store("home/user/live/inner/file");
    disk.Store("home/user/live/song.wav");
    const DeadMount nas(disk.path / "home/user/nas");
    if (!nas.Exists()) GTEST_SKIP() << "Only root may mount.";
    fs::create_directory_symlink("nas/studio", disk.path / "home/user/link");
    for (int i = 0; i < 10; ++i) {  // until home itself answers late
        fs::create_directory_symlink("nas", disk.path / "home/user" / std::to_string(i));
    }
    YFileQuestion::patience = 1000;

    const auto has_box = [&](const YString& folder) { return Folders().FindItem(folder)->HasChildren(); };
    const YString live = disk.Name("home/user/live");
    const auto create_and_cancel = [&](const YString& name) {
        Then([=, this] {
            CancelProgress();
            Enter("Editor", name);
        });
        ThenAnswer(kYes, "cancel the operation?");
        ThenAnswer(kOk, "has been cancelled.");
        Click("create");
    };
    for (const YString& dead : {disk.Name("home/user/nas"), disk.Name("home/user/link")}) {
        Ask(false, {}, [&] {
            EXPECT_TRUE(WaitUntil([&] { return has_box(live); }));
            EXPECT_FALSE(Folders().GetItemRect(Folders().FindItem(live)).IsEmpty());
            GoTo(dead);
            EXPECT_EQ(Folders().GetSelectedPath(), dead);
            EXPECT_FALSE(has_box(dead));
            EXPECT_FALSE(Files().IsEnabled());
            Click("ok");
            EXPECT_EQ(TopWindow(), dialog);
            create_and_cancel("New folder");
            Drop(At(Files()), {(disk.path / "home/user/nas/song.wav").native()});

            GoTo(live);
            EXPECT_TRUE(WaitUntil([&] { return Listed() == std::vector<std::string>{"song.wav"}; }));
            Click("root");
            Key(YKey::Escape);
            GoTo(disk.Name("home/user"));
            create_and_cancel("nas/New folder");
            GoTo(dead);
        });
        Ask(false, {}, [&] { EXPECT_TRUE(WaitUntil([&] { return has_box(live); })); });
    }
    EXPECT_TRUE(nas.StillHangs());
}

TEST_F(FileDialog, ManyLinksIntoADeadMountLeaveOtherFoldersAlone) {
    disk.Store("live/song.wav");
    const DeadMount nas(disk.path / "home/nas");
    if (!nas.Exists()) GTEST_SKIP() << "Only root may mount.";
    fs::create_directory(disk.path / "links");
    for (int i = 0; i < 100; ++i) {
        fs::create_symlink("../home/nas/" + std::to_string(i), disk.path / "links" / std::to_string(i));
    }
    YFileQuestion::patience = 1000;
    Browse([&] {
        GoTo("links/0");
        ASSERT_TRUE(WaitUntil([&] { return Folders().GetSelectedPath() == disk.Name("links/0"); }));
        Folders().SetFocus();
        for (int i = 0; i < 100; ++i) Key(YKey::Down);
        EXPECT_EQ(Folders().GetSelectedPath(), disk.Name("live"));
        EXPECT_TRUE(WaitUntil([&] { return Listed() == std::vector<std::string>{"song.wav"}; }));
    });
    EXPECT_TRUE(nas.StillHangs());
}

TEST_F(FileDialog, ACancelledSaveFreesTheUserAtOnceAndLeavesTheOldFile) {
    disk.Store("analysis", "old");
    YWindow window(nullptr, "Editor", "Editor");
    Open(window);
    std::promise<void> mount;
    const auto write = [answer = mount.get_future().share()](YStream& file) {
        answer.wait_for(std::chrono::minutes(1));
        file.WriteString("new");
    };
    CancelProgress();
    Then([&] {
        EXPECT_TRUE(Eventually([&] { return OnDisk().size() == 2; }));  // else it would never begin
        Click(dynamic_cast<YMessageDialogWindow&>(*TopWindow()).GetButton(kYes));
    });
    EXPECT_THROW(YSaveChosenFile(window, disk.Name("analysis"), write), YException);
    EXPECT_THAT(OnDisk(), testing::SizeIs(2));  // it is still at it
    mount.set_value();
    EXPECT_TRUE(Eventually([&] { return OnDisk() == std::vector<std::string>{"analysis"}; }));
    EXPECT_EQ(disk.Stored("analysis"), "old");

    EXPECT_NO_THROW(YSaveChosenFile(window, disk.Name("analysis"), write));
    EXPECT_EQ(disk.Stored("analysis"), "new");
}

TEST_F(FileDialog, ASaveReplacesNothingWhileTheUserIsAskedWhetherToCancel) {
    YWindow window(nullptr, "Editor", "Editor");
    Open(window);
    for (const int answer : {kYes, kNo}) {
        disk.Store("analysis", "old");
        std::promise<void> asked, written;
        CancelProgress();
        Then([&] {
            asked.set_value();
            written.get_future().wait();
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            EXPECT_EQ(disk.Stored("analysis"), "old");
            Click(dynamic_cast<YMessageDialogWindow&>(*TopWindow()).GetButton(answer));
        });
        const auto save = [&] {
            YSaveChosenFile(window, disk.Name("analysis"), [&](YStream& file) {
                asked.get_future().wait();
                file.WriteString("new");
                written.set_value();
            });
        };
        if (answer == kYes) {
            EXPECT_THROW(save(), YException);
        } else {
            EXPECT_NO_THROW(save());
        }
        EXPECT_TRUE(Eventually([&] { return OnDisk() == std::vector<std::string>{"analysis"}; }));
        EXPECT_EQ(disk.Stored("analysis"), answer == kYes ? "old" : "new");
    }
}

TEST_F(FileDialog, AFolderOnASlowDiskIsReachedAllTheSame) {
    disk.Store("home/user/live/album/takes/song.wav");
    const YString start = disk.Name("home/user/live"), folder = YFile::CombinePath(start, "album/takes");
    const auto expect_arrival = [&] {
        EXPECT_TRUE(WaitUntil([&] { return Listed() == std::vector<std::string>{"song.wav"}; }));
        EXPECT_EQ(Folders().GetSelectedPath(), folder);
        EXPECT_EQ(Folders().GetRootPath(), start);
    };
    Ask(false, {}, [&] {
        Folders().StartAt(start, true);
        YFileQuestion::patience = 0;  // from now on all answers are late
        Enter("path", folder);
        expect_arrival();
    });
    Ask(false, {}, expect_arrival);
}

TEST_F(FileDialog, WhatIsDoneBeforeTheUserConfirmsTheCancellationCounts) {
    YWindow window(nullptr, "Editor", "Editor");
    Open(window);
    std::promise<void> asked, ended;
    CancelProgress();
    Then([&] {
        asked.set_value();
        ended.get_future().wait();
        Click(dynamic_cast<YMessageDialogWindow&>(*TopWindow()).GetButton(kYes));
    });
    const auto change = [&] {
        asked.get_future().wait();
        ended.set_value_at_thread_exit();
    };
    EXPECT_NO_THROW(YChangeFiles(window, disk.Name(), change));
}

TEST_F(FileDialog, ItsOwnerMayGoWhileAQuestionIsOpen) {
    disk.Store("a.wav");
    auto editor = std::make_unique<YWindow>(nullptr, u"Editor", u"Editor");
    Open(*editor);
    YFileDialog asking("Test", false, "Files", &filters, disk.Name());
    Then([&] {
        Then([&] { editor.reset(); });
        Click("FileList_delete");
    });
    EXPECT_FALSE(asking.Ask(editor.get()));
    EXPECT_THAT(OnDisk(), ElementsAre("a.wav"));
}

TEST_F(FileDialog, ADirectoryEditHoldsThePathFromItsRoot) {
    fs::create_directories(disk.path / "projects/2024");
    YWindow window(nullptr, "Settings", "Settings");
    auto& field = window.Add<YDirectoryEdit>("Folder", disk.Name());
    field.minimal_client_size = {200, 0};
    window.SetClientControl(&field);
    Open(window);
    for (const YString& chosen : {YString("home"), YString()}) {
        field.edit.SetText("projects/2024/gone");
        Then([&] {
            auto& tree = Find<YDirectoryTreeControl>("tree");
            EXPECT_EQ(tree.GetSelectedPath(), disk.Name("projects/2024"));
            tree.SelectPath(chosen);
            Click("okbutton");
        });
        Click("select");
        EXPECT_EQ(field.edit.GetText(), chosen);
    }
}

// In the real skin, whose own font has none of these letters.
TEST_F(SkinnedTest, NamesInOtherScriptsCanBeToldApart) {
    const TemporaryFolder disk;
    const std::string alef = "\xD7\x90.wav", bet = "\xD7\x91.wav", arabic_alef = "\xD8\xA7.wav";
    for (const std::string& name : {std::string("a.wav"), alef, bet, arabic_alef}) disk.Store(name);
    YFileDialog dialog("Test", false, "Files", nullptr, disk.Name());
    Open(dialog);
    auto& list = Find<YFileListBox>("FileList");
    Screenshot("names");

    const YBitmap picture = Picture(list);
    const auto row = [&](const std::string& name) {
        const YRect rect = list.GetItemRect(list.FindItem(YFromSystemPath(name)));
        YBitmap pixels(rect.Size());
        pixels.CopyRect(pixels.Bounds(), picture, list.GetWindowOrigin() + rect.TopLeft());
        return std::vector(pixels.Pixels().begin(), pixels.Pixels().end());
    };
    EXPECT_NE(row(alef), row(bet));
    EXPECT_NE(row(alef), row(arabic_alef));
}

}  // namespace
