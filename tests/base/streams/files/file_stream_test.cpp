#include "base/streams/files/file_stream.h"

#include <fcntl.h>
#include <grp.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>

#include "base/core/system_path.h"
#include "base/core/text/format.h"
#include "base/streams/failure.h"
#include "base/streams/files/safe_file.h"

namespace fs = std::filesystem;

namespace {

class FileStream : public testing::Test {
protected:
    FileStream() {
        std::string pattern = (fs::temp_directory_path() / "streams-XXXXXX").native();
        folder_ = mkdtemp(pattern.data());
        path_ = folder_ / "Pr\xC3\xA9set \xFF.xml";  // system names need not be valid UTF-8
        name_ = YFromSystemPath(path_.native());
    }
    ~FileStream() override { fs::remove_all(folder_); }

    void Store(std::string_view text) { std::ofstream(path_) << text; }
    std::string Stored() {
        std::ostringstream text;
        text << std::ifstream(path_).rdbuf();
        return text.str();
    }
    int Files() { return static_cast<int>(std::distance(fs::directory_iterator(folder_), {})); }

    fs::path folder_;
    fs::path path_;
    YString name_;
};

TEST_F(FileStream, WritesAndReadsAtOnePosition) {
    YStdFileStream file(name_, YStdFileStream::kCreate);
    file.Write("0123456789", 10);
    EXPECT_TRUE(file.IsEnd());
    file.Seek(2);
    char bytes[100];
    EXPECT_EQ(file.Read(bytes, 3), 3);
    file.Write("XY", 2);
    EXPECT_EQ(file.Read(bytes, 100), 3);
    EXPECT_EQ(std::string_view(bytes, 3), "789");
    EXPECT_EQ(file.Read(bytes, 100), 0);
    file.Seek(8);
    EXPECT_EQ(file.GetSize(), 10);
    EXPECT_EQ(file.GetPosition(), 8);
    file.Truncate();
    file.Close();
    EXPECT_EQ(Stored(), "01234XY7");

    file.Open({});  // the same file again
    EXPECT_FALSE(file.IsEnd());
    file.Seek(0, YStream::kFromEnd);
    EXPECT_TRUE(file.IsEnd());
    EXPECT_EQ(FailureOf([&] { file.Seek(-1); }), "Could not perform file seek.");
}

TEST_F(FileStream, SaysWhatIsWrong) {
    YStdFileStream file;
    EXPECT_EQ(FailureOf([&] { file.GetSize(); }), "File stream is not initialized.");
    const auto missing = [](const YString& name) {
        return YFormat("File \"{0}\" could not be open. Make sure it exists.", name).UTF8();
    };
    EXPECT_EQ(FailureOf([&] { file.Open(name_); }), missing(name_));
    EXPECT_FALSE(file.IsOpen());
    const YString folder = YFromSystemPath(folder_.native());
    EXPECT_EQ(FailureOf([&] { file.Open(folder); }), missing(folder));
    EXPECT_EQ(FailureOf([&] { file.Open(folder, YStdFileStream::kCreate); }),
              YFormat("File \"{0}\" could not be created. Make sure there is no write-protected file already existing.",
                      folder)
                  .UTF8());

    file.Open("/dev/full", YStdFileStream::kCreate);
    file.Write("x", 1);
    EXPECT_EQ(FailureOf([&] { file.Close(); }), "Error writing to file \"/dev/full\". Probably disk full.");
    EXPECT_FALSE(file.IsOpen());
    EXPECT_TRUE(fs::exists("/dev/full"));
}

TEST(ConsoleStream, LeavesTheHostsOutputOpen) {
    testing::internal::CaptureStdout();
    YConsoleStream console;
    console.WriteLine("written through the console stream");
    console.Close();
    EXPECT_NE(fcntl(STDOUT_FILENO, F_GETFD), -1);
    EXPECT_EQ(std::printf("!"), 1);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "written through the console stream\n!");
}

TEST_F(FileStream, SavingReplacesTheWholeFile) {
    Store("a longer old text");
    fs::permissions(path_, fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink(path_, folder_ / "link");
    YSaveFile(YFromSystemPath((folder_ / "link").native()), [](YStream& file) { file.WriteString("new"); });
    EXPECT_EQ(Stored(), "new");
    EXPECT_EQ(fs::status(path_).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_TRUE(fs::is_symlink(folder_ / "link"));
    EXPECT_EQ(Files(), 2);
}

TEST_F(FileStream, SavingKeepsTheGroupOrGivesItsRightsToNoOther) {
    if (getuid() != 0) GTEST_SKIP() << "Only root can put a user into groups.";
    constexpr gid_t kOwn = 50001, kStudio = 50002, kOther = 50003;
    fs::permissions(folder_, fs::perms::all);
    const auto save_as_member = [&] {
        const bool is_member = setgroups(1, &kStudio) == 0 && setgid(kOwn) == 0 && setuid(50000) == 0;
        return is_member &&
               FailureOf([&] { YSaveFile(name_, [](YStream& file) { file.WriteString("new"); }); }).empty();
    };
    struct {
        gid_t group, kept_group;
        mode_t rights, kept_rights;
    } const cases[] = {{kStudio, kStudio, 0660, 0660}, {kOther, kOwn, 0660, 0600}, {kOther, kOwn, 0664, 0644}};
    for (const auto& [group, kept_group, rights, kept_rights] : cases) {
        Store("old");
        ASSERT_EQ(chown(path_.c_str(), 0, group) + chmod(path_.c_str(), rights), 0);
        EXPECT_EXIT(_exit(save_as_member() ? 0 : 1), testing::ExitedWithCode(0), "");
        struct stat status;
        ASSERT_EQ(stat(path_.c_str(), &status), 0);
        EXPECT_EQ(status.st_gid, kept_group);
        EXPECT_EQ(status.st_mode & ACCESSPERMS, kept_rights);
    }
}

TEST_F(FileStream, AUserCanStillReadWhatRootHasSaved) {
    if (getuid() != 0) GTEST_SKIP() << "Only root can give a file away.";
    constexpr uid_t kUser = 50000;
    Store("old");
    ASSERT_EQ(chown(path_.c_str(), kUser, kUser) + chmod(path_.c_str(), 0600), 0);
    YSaveFile(name_, [](YStream& file) { file.WriteString("new"); });
    struct stat status;
    ASSERT_EQ(stat(path_.c_str(), &status), 0);
    EXPECT_EQ(status.st_uid, kUser);
}

TEST_F(FileStream, AFailedSaveKeepsTheOldFile) {
    Store("old");
    EXPECT_EQ(FailureOf([&] {
                  YSaveFile(name_, [](YStream& file) {
                      file.WriteString("new");
                      throw YException("XML entity cannot have empty name.");
                  });
              }),
              "XML entity cannot have empty name.");
    EXPECT_EQ(Stored(), "old");

    // A limit on file sizes fails like a full disk.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit small{1000, limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    const std::string failure = FailureOf([&] { YSaveFile(name_, [](YStream& file) { file.WriteFiller(1001); }); });
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(failure, YFormat("Error writing to file \"{0}\". Probably disk full.", name_).UTF8());
    EXPECT_EQ(Stored(), "old");
    EXPECT_EQ(Files(), 1);

    const YString folder = YFromSystemPath((folder_ / "folder").native());
    fs::create_directory(folder_ / "folder");
    EXPECT_EQ(FailureOf([&] { YSaveFile(folder, [](YStream&) {}); }),
              YFormat("Could not replace file \"{0}\".", folder).UTF8());
    EXPECT_EQ(Files(), 2);
}

TEST_F(FileStream, SavesThatOverlapLeaveAWholeFile) {
    YSaveFile(name_, [&](YStream& first) {
        first.WriteString("fir");
        YSaveFile(name_, [](YStream& second) { second.WriteString("second"); });
        EXPECT_EQ(Stored(), "second");
        first.WriteString("st");
    });
    EXPECT_EQ(Stored(), "first");
    EXPECT_EQ(Files(), 1);
}

TEST_F(FileStream, SavingSweepsWhatACrashHasLeft) {
    Store("half");
    fs::last_write_time(path_, fs::file_time_type::clock::now() - std::chrono::hours(2));
    fs::rename(path_, path_.native() + ".tmp~123");
    YSaveFile(name_, [](YStream& file) { file.WriteString("new"); });
    EXPECT_EQ(Files(), 1);
}

}  // namespace
