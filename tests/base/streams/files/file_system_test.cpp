#include "base/streams/files/file_system.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <future>
#include <thread>

#include "base/core/threads/thread.h"
#include "base/streams/failure.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/files/file_list.h"
#include "base/streams/files/file_question.h"
#include "base/streams/files/mounts.h"
#include "base/streams/temporary_folder.h"
#include "support/dead_mount.h"
#include "support/eventually.h"

namespace fs = std::filesystem;

namespace {

std::string List(const YString& base, const YString& path, int32_t wanted = YFile::kFilesAndDirectories,
                 bool recursive = false, const YFileFilters* filters = nullptr) {
    YStringList list;
    YFile::GetFileList(list, base, path, wanted, recursive, filters);
    return list.Join(" ").UTF8();
}

}  // namespace

TEST(FileSystem, FoldersAreCreatedWithAllAboveThem) {
    const TemporaryFolder folder;
    YFile::CreatePath(folder.Name("a/b/c"));
    YFile::CreatePath(folder.Name("a/b/c"));
    EXPECT_TRUE(fs::is_directory(folder.path / "a/b/c"));

    folder.Store("file");
    EXPECT_EQ(FailureOf([&] { YFile::CreatePath(folder.Name("file/x")); }),
              "Could not create path \"" + (folder.path / "file").native() + "\". File exists");
    EXPECT_EQ(FailureOf([&] { YFile::Delete(folder.Name("a")); }),
              "Could not delete file \"" + (folder.path / "a").native() + "\". Is a directory");
    EXPECT_EQ(FailureOf([&] { YFile::RemoveDirectory(folder.Name("a")); }),
              "Could not remove directory \"" + (folder.path / "a").native() + "\". Directory not empty");
}

TEST(FileSystem, RenamingNeverReplacesAFile) {
    const TemporaryFolder folder;
    folder.Store("new", "new");
    folder.Store("old", "old");
    const std::string path = folder.path.native();
    EXPECT_EQ(FailureOf([&] { YFile::Rename(folder.Name("new"), folder.Name("old")); }),
              "Could not rename file \"" + path + "/new\" to \"" + path + "/old\". File exists");
    EXPECT_EQ(folder.Stored("old"), "old");

    YFile::Delete(folder.Name("old"));
    EXPECT_EQ(FailureOf([&] { YFile::Delete(folder.Name("old")); }),
              "Could not delete file \"" + path + "/old\". No such file or directory");
    YFile::Rename(folder.Name("new"), folder.Name("old"));
    EXPECT_EQ(folder.Stored("old"), "new");
}

TEST(FileSystem, FilesMoveToAnotherDevice) {
    struct Elsewhere {
        fs::path path = "/dev/shm/veltrim-test-" + std::to_string(getpid());
        ~Elsewhere() { fs::remove(path); }
    } const elsewhere;
    const TemporaryFolder folder;
    folder.Store("file", "contents");
    YFile::Rename(folder.Name("file"), YFromSystemPath(elsewhere.path.native()));
    EXPECT_FALSE(YFile::Exists(folder.Name("file")));
    EXPECT_EQ(fs::file_size(elsewhere.path), 8u);
}

TEST(FileSystem, AFailedCopyLeavesTheOldFile) {
    const TemporaryFolder folder;
    folder.Store("old", "old");
    EXPECT_NE(FailureOf([&] { YFile::CopyFile(folder.Name("missing"), folder.Name("old")); }), "");
    EXPECT_EQ(folder.Stored("old"), "old");
    for (const size_t size : {0, 1, 4096, 8192, 100'000}) {
        folder.Store("source", std::string(size, 'x'));
        YFile::CopyFile(folder.Name("source"), folder.Name("old"));
        EXPECT_EQ(folder.Stored("old").size(), size);
    }
}

TEST(FileSystem, ListsAreSortedAndFiltered) {
    const TemporaryFolder folder;
    for (const char* name : {"b.ttf", "A.OTF", "c.txt", ".hidden", ".a", "..x", "sub/d.ttf", "sub/deep/e"}) {
        folder.Store(name);
    }
    const YString path = folder.Name();
    EXPECT_EQ(List(path, path), "..x .a .hidden A.OTF b.ttf c.txt sub");
    EXPECT_EQ(List(path, path, YFile::kDirectories), "sub");
    EXPECT_EQ(List(path, path, YFile::kFilesAndDirectories, true),
              "..x .a .hidden A.OTF b.ttf c.txt sub sub/d.ttf sub/deep sub/deep/e");
    EXPECT_EQ(List(path, folder.Name("sub"), YFile::kFiles), "sub/d.ttf");
    EXPECT_EQ(List("", folder.Name("sub"), YFile::kFiles), (folder.path / "sub/d.ttf").native());
    EXPECT_EQ(List(path, folder.Name("c.txt"), YFile::kFiles), "c.txt");
    EXPECT_EQ(List(path, folder.Name("missing")), "");
    EXPECT_EQ(List("", ""), "/");

    YFileFilters filters;
    filters.Append(std::make_unique<YFileFilter>(YFileFilter{"Fonts", {"otf", "ttf"}}));
    EXPECT_EQ(List(path, path, YFile::kFiles, true, &filters), "A.OTF b.ttf sub/d.ttf");
    EXPECT_EQ(YFile::GetFirstExtension(filters).UTF8(), "otf");
    filters.Append(std::make_unique<YFileFilter>(YFileFilter{"All", {}}));
    EXPECT_EQ(List(path, path, YFile::kFiles, false, &filters), "..x .a .hidden A.OTF b.ttf c.txt");
}

TEST(FileSystem, DeletingAFolderSparesWhatItsLinksLeadTo) {
    const auto delete_entries = [](const YString& path) { YFile::ForEachFile(path, YFile::DeleteEntry); };
    for (const std::function<void(const YString&)>& remove : {std::function(YFile::DeleteTree), {delete_entries}}) {
        const TemporaryFolder folder;
        folder.Store("presets/a/b");
        folder.Store("precious/file");
        fs::create_directory_symlink(folder.path / "precious", folder.path / "presets/a/link");
        fs::create_symlink("nowhere", folder.path / "presets/broken");
        remove(folder.Name("presets"));
        EXPECT_FALSE(fs::exists(folder.path / "presets"));
        EXPECT_TRUE(fs::exists(folder.path / "precious/file"));
        EXPECT_NE(FailureOf([&] { remove(""); }), "");  // not the whole disk
    }
    const TemporaryFolder folder;
    folder.Store("precious/file");
    fs::create_directory_symlink("precious", folder.path / "link");
    YFile::DeleteTree(folder.Name("link/"));
    EXPECT_TRUE(fs::exists(folder.path / "precious/file"));
    EXPECT_FALSE(fs::is_symlink(folder.path / "link"));
}

// Somebody else may write to the folder, but not to everything that the user may delete.
TEST(FileSystem, DeletingAFolderIsNotLedOutOfItByALinkThatTakesItsPlace) {
    constexpr int kFiles = 5000;
    const TemporaryFolder folder;
    for (int i = 0; i < kFiles; ++i) {
        folder.Store("shared/inner/" + std::to_string(i));
        folder.Store("precious/" + std::to_string(i));
    }
    std::thread other([inner = folder.path / "shared/inner"] {
        std::error_code ignored;
        while (fs::exists(inner / "0", ignored)) std::this_thread::sleep_for(std::chrono::microseconds(50));
        fs::rename(inner, inner.native() + " aside", ignored);
        fs::create_directory_symlink("../precious", inner, ignored);
    });
    FailureOf([&] { YFile::DeleteTree(folder.Name("shared")); });
    other.join();
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.path / "precious"), {}), kFiles);
}

TEST(FileSystem, DeletingAFolderEndsWithTheThreadThatIsAskedToStop) {
    const TemporaryFolder folder;
    folder.Store("presets/a");
    std::promise<void> begun;
    YEventTarget handler;
    YThread thread;
    thread.OnRun.AddHandler(handler, [&] {
        begun.set_value();
        EXPECT_TRUE(Eventually(YThread::IsCurrentAskedToStop));
        EXPECT_NE(FailureOf([&] { YFile::DeleteTree(folder.Name("presets")); }), "");
    });
    thread.Start();
    begun.get_future().wait();
    thread.Terminate();
    EXPECT_TRUE(fs::exists(folder.path / "presets/a"));
}

TEST(FileSystem, FoldersThatContainThemselvesEnd) {
    const TemporaryFolder folder;
    folder.Store("a/b/file", "x");
    fs::create_directory_symlink("..", folder.path / "a/b/up");
    const YString path = folder.Name("a");
    EXPECT_EQ(List(path, path, YFile::kFiles, true), "b/file");

    YFile::Copy(path, folder.Name("a/copy"));
    EXPECT_EQ(folder.Stored("a/copy/b/file"), "x");
    EXPECT_FALSE(fs::exists(folder.path / "a/copy/copy"));
}

TEST(FileSystem, TheNearestIconStandsForAFolder) {
    const TemporaryFolder folder;
    folder.Store("a/.directoryicon");
    folder.Store("a/b/c/file");
    EXPECT_EQ(YFile::FindDirectoryIcon(folder.Name("a/b/c")), folder.Name("a/.directoryicon"));
    EXPECT_TRUE(YFile::FindDirectoryIcon(folder.Name("missing")).IsEmpty());
}

TEST(FileSystem, SystemFoldersFollowTheUsersSettings) {
    const TemporaryFolder home;
    home.Store(".config/user-dirs.dirs", "# comment\n"
                                         "XDG_MUSIC_DIR=\"$HOME/My \\\"Music\\\"\"\n"
                                         "XDG_DOCUMENTS_DIR=\"/data/docs/\"\n"
                                         "XDG_DESKTOP_DIR=\"$HOME\"\n");
    fs::create_directories(home.path / "second/Korvane");
    const std::string path = home.path.native();
    const EnvironmentSetting settings[] = {
        {"HOME", path},          {"XDG_DATA_HOME", "relative/is/ignored"},
        {"XDG_CONFIG_HOME", ""}, {"XDG_DATA_DIRS", path + "/first:" + path + "/second"},
        {"TMPDIR", path},
    };
    using enum YSystemFolder;
    const std::string own = "Korvane-" + std::to_string(getuid());
    const std::pair<YFile::SystemFolder, std::string> cases[] = {
        {UserData, path + "/.local/share/Korvane"},
        {CommonData, path + "/second/Korvane"},
        {UserProfile, path},
        {Documents, "/data/docs"},
        {Music, path + "/My \"Music\""},
        {Desktop, path},
        {Downloads, path + "/Downloads"},
        {Temp, path + "/" + own},
        {PrivateTemp, path + "/.local/share/Korvane/!temp"},
    };
    for (const auto& [folder, expected] : cases) EXPECT_EQ(YToSystemPath(YFile::GetSystemPath(folder)), expected);
    EXPECT_TRUE(fs::is_directory(home.path / ".local/share/Korvane/!temp"));
    EXPECT_EQ(fs::status(home.path / own).permissions(), fs::perms::owner_all);

    // a folder that somebody else could have made there
    fs::permissions(home.path / own, fs::perms::all);
    fs::remove_all(home.path / ".local");
    EXPECT_EQ(YFile::GetSystemPath(Temp), home.Name(".local/share/Korvane/!temp"));
    EXPECT_TRUE(fs::is_directory(home.path / ".local/share/Korvane/!temp"));
}

TEST(FileSystem, WhoeverHasNoHomeIsAtHomeInTheRoot) {
    if (getuid() != 0) GTEST_SKIP() << "Only root can become a user whom the machine doesn't know.";
    const auto has_folders = [] {
        for (const char* name : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME"}) unsetenv(name);
        return setuid(54321) == 0 && YFile::GetSystemPath(YSystemFolder::UserProfile) == "/" &&
               YFile::GetSystemPath(YSystemFolder::Music) == "/Music" &&
               YFile::GetSystemPath(YSystemFolder::UserData) == "/.local/share/Korvane";
    };
    EXPECT_EXIT(_exit(has_folders() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(DataPaths, AUsersFileBeginsAsTheCommonOne) {
    const TemporaryFolder home;
    home.Store("common/Korvane/Product/GPU.xml", "<defaults/>");
    const EnvironmentSetting user("XDG_DATA_HOME", home.path / "user");
    const EnvironmentSetting common("XDG_DATA_DIRS", home.path / "common");

    const YString file = YGetUserDataFile("GPU.xml", "Product");
    EXPECT_EQ(file, home.Name("user/Korvane/Product/GPU.xml"));
    EXPECT_EQ(home.Stored("user/Korvane/Product/GPU.xml"), "<defaults/>");

    home.Store("user/Korvane/Product/GPU.xml", "<changed/>");
    YGetUserDataFile("GPU.xml", "Product");
    EXPECT_EQ(home.Stored("user/Korvane/Product/GPU.xml"), "<changed/>");
    EXPECT_EQ(YGetUserDataFile("none.xml"), home.Name("user/Korvane/none.xml"));
    EXPECT_FALSE(fs::exists(home.path / "user/Korvane/none.xml"));
}

TEST(DataPaths, LookingForCommonDataHidesNothingThatIsInstalledLater) {
    const TemporaryFolder root;
    const EnvironmentSetting common("XDG_DATA_DIRS", root.path.native() + "/first:" + root.path.native() + "/second");
    YGetCommonDataPath("Data");
    root.Store("second/Korvane/Data/help.txt");
    EXPECT_EQ(YGetCommonDataPath("Data"), root.Name("second/Korvane/Data"));
}

TEST(FileList, LinksIntoADeadMountAreFoldersAndHoldUpNoOther) {
    const TemporaryFolder folder;
    folder.Store("music/song.wav");
    folder.Store("links/inner/file");
    const DeadMount nas(folder.path / "nas");
    if (!nas.Exists()) GTEST_SKIP() << "Only root may mount.";
    fs::create_directory_symlink("../nas/studio", folder.path / "links/studio");
    for (int i = 0; i < 100; ++i) {
        const std::string name = std::to_string(i);
        const fs::path targets[] = {folder.path / "nas" / name, "../nas/" + name, "studio/../" + name,
                                    "inner/../studio"};
        fs::create_symlink(targets[i % 4], folder.path / "links" / name);
    }
    fs::create_symlink("../music/song.wav", folder.path / "links/song");
    fs::create_symlink("../music", folder.path / "links/music");

    const auto list = [](const YString& path) {
        return YFileQuestion::AskSoon(
            path, [path] { return YFile::ListDirectory(path, YFile::kFilesAndDirectories | YFile::kWithoutWaiting); },
            20'000);
    };
    for (int times = 0; times < 2; ++times) {
        const auto links = list(folder.Name("links"));
        ASSERT_TRUE(links);
        EXPECT_EQ(links->size(), 104u);
        for (const auto& entry : *links) EXPECT_EQ(entry.is_directory, entry.name != "song") << entry.name.UTF8();
        EXPECT_TRUE(list(folder.Name("music")));
    }
    EXPECT_TRUE(nas.StillHangs());
}

TEST(FileList, ALinkToADiskThatSleepsHoldsUpNothing) {
    const TemporaryFolder folder;
    folder.Store("samples/kick.wav");
    const DeadMount disk(folder.path / "disk", "/dev/sdz1");
    if (!disk.Exists()) GTEST_SKIP() << "Only root may mount.";
    fs::create_symlink("../disk/loops", folder.path / "samples/loops");
    const auto found =
        YFile::ListDirectory(folder.Name("samples"), YFile::kFilesAndDirectories | YFile::kWithoutWaiting);
    EXPECT_EQ(found.size(), 2u);
    EXPECT_TRUE(disk.StillHangs());
}

TEST(FileList, PassesOverAFolderThatCannotBeRead) {
    const TemporaryFolder folder;
    folder.Store("locked/a");
    folder.Store("open/b");
    fs::permissions(folder.path, fs::perms::all);
    fs::permissions(folder.path / "locked", fs::perms::none);
    const auto list_as_user = [&] {
        constexpr uid_t kNobody = 65534;
        if (getuid() == 0 && setuid(kNobody) != 0) return false;
        return List(folder.Name(), folder.Name(), YFile::kFiles, true) == "open/b";
    };
    EXPECT_EXIT(_exit(list_as_user() ? 0 : 1), testing::ExitedWithCode(0), "");
    fs::permissions(folder.path / "locked", fs::perms::owner_all);
}
