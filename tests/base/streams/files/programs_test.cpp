#include "base/streams/files/programs.h"

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <atomic>

#include "base/streams/failure.h"
#include "base/streams/temporary_folder.h"
#include "support/eventually.h"

namespace {

// A desktop whose xdg-open writes down what it was given.
class Programs : public testing::Test {
protected:
    Programs() {
        StoreProgram("xdg-open", "#!/bin/sh\n"
                                 "cd '" +
                                     folder_.path.native() +
                                     "'\n"
                                     "printf '%s\\n' \"$@\" > part && mv part opened\n");
    }

    void StoreProgram(const std::string& name, const std::string& text) {
        folder_.Store(name, text);
        std::filesystem::permissions(folder_.path / name, std::filesystem::perms::owner_all);
    }

    std::string Opened() {
        const auto file = folder_.path / "opened";
        EXPECT_TRUE(Eventually([&file] { return std::filesystem::exists(file); }));
        std::string text = folder_.Stored("opened");
        std::filesystem::remove(file);
        return text;
    }

    TemporaryFolder folder_;
    EnvironmentSetting path_{"PATH", folder_.path.native() + ":" + std::getenv("PATH")};
};

}  // namespace

TEST_F(Programs, RunInTheirFolderWithTheirArguments) {
    StoreProgram("convert", "#!/bin/sh\npwd > result\nprintf '%s\\n' \"$@\" >> result\nexit 7\n");
    const auto here = std::filesystem::current_path();
    folder_.Store("work/in");
    EXPECT_EQ(YFile::Execute(folder_.Name("convert"), {"a b", u"\u00E9", "$HOME"}, folder_.Name("work"), true), 7);
    EXPECT_EQ(folder_.Stored("work/result"), (folder_.path / "work").native() + "\na b\n\xC3\xA9\n$HOME\n");
    EXPECT_EQ(std::filesystem::current_path(), here);
}

TEST_F(Programs, DoWithoutTheHostsOwnLibraries) {
    const EnvironmentSetting libraries("LD_LIBRARY_PATH", folder_.path);
    StoreProgram("check", "#!/bin/sh\nexit ${LD_LIBRARY_PATH:+1}\n");
    EXPECT_EQ(YFile::Execute(folder_.Name("check"), {}, {}, true), 0);
    char** const variables = std::exchange(environ, nullptr);  // as clearenv() leaves it
    EXPECT_EQ(YFile::Execute(folder_.Name("check"), {}, {}, true), 0);
    environ = variables;
}

TEST_F(Programs, LeaveNoTraceInTheHost) {
    StoreProgram("brief", "#!/bin/sh\necho $$ > number\nmv number opened\n");
    EXPECT_EQ(YFile::Execute(folder_.Name("brief"), {}, folder_.Name()), 0);
    const pid_t process = std::stoi(Opened());
    // One that nobody collects stays this process's child. The number alone may soon be another program's.
    EXPECT_TRUE(Eventually([process] {
        siginfo_t information;
        return waitid(P_PID, process, &information, WEXITED | WNOHANG | WNOWAIT) != 0;
    }));
}

TEST_F(Programs, DocumentsOpenOnTheDesktop) {
    folder_.Store("manual.txt", "not a program");
    EXPECT_EQ(YFile::Execute(folder_.Name("manual.txt")), 0);
    EXPECT_EQ(Opened(), (folder_.path / "manual.txt").native() + "\n");
    EXPECT_EQ(FailureOf([&] { YFile::Execute("/missing"); }),
              "Could not execute file \"/missing\". No such file or directory");
    EXPECT_NE(FailureOf([&] { YFile::Execute(""); }), "");

    const EnvironmentSetting no_opener("PATH", "/missing");
    EXPECT_EQ(FailureOf([&] { YFile::Execute(folder_.Name("manual.txt")); }),
              "Could not execute file \"xdg-open\". No such file or directory");
}

TEST_F(Programs, AddressesAreOpenedButNeverRun) {
    StoreProgram("harm", "#!/bin/sh\ntouch '" + (folder_.path / "harmed").native() + "'\n");
    struct {
        YString address;
        std::string opened;
    } const pages[] = {
        {"https://example.org/a?b=c&d", "https://example.org/a?b=c&d"},
        {"HTTP://example.org", "HTTP://example.org"},
        {"www.example.org", "http://www.example.org"},
        {folder_.Name("harm"), "http://" + (folder_.path / "harm").native()},
        {"--help", "http://--help"},
        {"file:///etc/passwd", "http://file:///etc/passwd"},
    };
    for (const auto& [address, opened] : pages) {
        YFile::ExecuteWWW(address);
        EXPECT_EQ(Opened(), opened + "\n");
    }
    EXPECT_FALSE(std::filesystem::exists(folder_.path / "harmed"));

    YFile::ExecuteMail("me@example.org?attach=/etc/passwd", "Bug & wish");
    EXPECT_EQ(Opened(), "mailto:me@example.org%3Fattach%3D%2Fetc%2Fpasswd?subject=Bug%20%26%20wish\n");
}

TEST_F(Programs, AMailThatCannotBeBegunIsTold) {
    std::atomic<int> failures = 0;
    const auto begin_mail = [&] { YFile::ExecuteMail("me@example.org", {}, [&] { ++failures; }); };
    StoreProgram("xdg-open", "#!/bin/sh\nexit 3\n");
    begin_mail();
    EXPECT_TRUE(Eventually([&] { return failures == 1; }));
    const EnvironmentSetting no_opener("PATH", "/missing");
    begin_mail();
    EXPECT_EQ(failures, 2);
}

TEST_F(Programs, AreFoundByTheirName) {
    StoreProgram("convert", "#!/bin/sh\nexit 7\n");
    folder_.Store("work/in");
    EXPECT_EQ(YFile::Execute("convert", {}, folder_.Name("work"), true), 7);
    EXPECT_EQ(YFile::Execute("true", {}, {}, true), 0);
}
