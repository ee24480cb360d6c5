#include "base/streams/files/file_question.h"

#include <gtest/gtest.h>

#include <deque>
#include <filesystem>
#include <future>

#include "base/core/threads/gui_thread.h"
#include "base/streams/files/file_system.h"
#include "base/streams/temporary_folder.h"
#include "support/dead_mount.h"
#include "support/eventually.h"
#include "support/forked_child.h"

namespace {

// Questions to a mount that answers when the test says so.
class FileQuestion : public testing::Test {
protected:
    ~FileQuestion() override {
        Revive();
        YFileQuestion::patience = patience_;
    }

    void Revive() {
        if (!revived_.exchange(true)) server_.set_value();
    }
    std::function<int()> Hanging() const {
        return [answer = answer_] { return answer.wait(), 1; };
    }
    void AskDeadMount(YFileQuestion& question, const YString& path) {
        question.Ask(path, Hanging(), [this](int) { ++answers; });
    }
    static size_t ThreadCount() { return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}); }

    std::atomic<int> answers = 0;

private:
    const int32_t patience_ = YFileQuestion::patience.exchange(100);
    std::atomic<bool> revived_ = false;
    std::promise<void> server_;
    const std::shared_future<void> answer_ = server_.get_future().share();
};

TEST_F(FileQuestion, ADeadMountHoldsUpOneThreadAndNobodyElse) {
    std::vector<YFileQuestion> dead(1000);
    YGuiThread::Call([&] { AskDeadMount(dead[0], "/nas"); });
    EXPECT_TRUE(dead[0].IsOpen());
    const size_t threads = ThreadCount();
    const auto start = std::chrono::steady_clock::now();
    YGuiThread::Call([&] {
        for (YFileQuestion& question : dead) AskDeadMount(question, "/nas/music");
    });
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
    EXPECT_LT(ThreadCount(), threads + 10);

    for (const YString& path : {YString("/"), YString("/nas2"), YString()}) {
        EXPECT_TRUE(Eventually([&] { return YFileQuestion::AskSoon(path, [] { return 1; }) == 1; })) << path.UTF8();
    }
    EXPECT_FALSE(YFileQuestion::AskSoon("/nas/music", [] { return 1; }));
    EXPECT_EQ(answers, 0);
    Revive();
    EXPECT_TRUE(Eventually([&] { return answers == 1000; }));
    EXPECT_FALSE(dead[0].IsOpen());
}

TEST_F(FileQuestion, TheProcessEndsWithoutTheAnswer) {
    const auto ask_and_exit = [this] {
        YFileQuestion::AskSoon("/nas", Hanging());
        std::exit(0);
    };
    EXPECT_EXIT(ask_and_exit(), testing::ExitedWithCode(0), "");
}

// The thread that waits for the mount has stayed in the parent.
TEST_F(FileQuestion, AForkedChildAsksAnew) {
    if (!kForksWithThreads) GTEST_SKIP();
    YFileQuestion::AskSoon("/nas", Hanging());
    EXPECT_TRUE(HoldsInForkedChild([] {
        return YFileQuestion::AskSoon(
                   "/nas", [] { return 1; }, 30000) == 1;
    }));
}

TEST_F(FileQuestion, NobodyGetsAnAnswerThatIsNoLongerWanted) {
    YFileQuestion withdrawn, replaced;
    YGuiThread::Call([&] {
        AskDeadMount(withdrawn, "/nas");
        withdrawn.Withdraw();
        AskDeadMount(*std::make_unique<YFileQuestion>(), "/nas");
        AskDeadMount(replaced, "/nas");
        AskDeadMount(replaced, "/nas");
    });
    Revive();
    EXPECT_TRUE(Eventually([&] { return answers > 0; }));
    EXPECT_EQ(YGuiThread::Ask([&] { return YGuiThread::RunPending(), answers.load(); }), 1);
}

TEST_F(FileQuestion, WhoeverWaitsForTheGuiThreadDoesNotWaitForManyAnswers) {
    YFileQuestion::patience = 2000;
    std::promise<void> begun;
    YGuiThread::Post([&] {
        begun.set_value();
        for (const char* path : {"/a", "/b", "/c", "/d", "/e", "/f"})
            YFileQuestion::AskSoon(YString::Widen(path), Hanging());
    });
    begun.get_future().wait();
    const auto start = std::chrono::steady_clock::now();
    YGuiThread::Call([] {});
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
}

TEST_F(FileQuestion, AnythingThatHangsIsAskedBesideTheOthers) {
    std::vector<YFileQuestion> dead(20);
    YGuiThread::Call([&] {
        for (size_t i = 0; i < dead.size(); ++i) {
            dead[i].AskForLater("/home/" + YString::FromInt(static_cast<int32_t>(i)), Hanging(), [](int) {});
        }
    });
    YFileQuestion alive;
    YGuiThread::Call([&] {
        alive.Ask(
            "/home/alive", [] { return 1; }, [this](int) { ++answers; });
    });
    EXPECT_TRUE(Eventually([&] { return answers == 1; }));
}

// As a dialog asks about each row, while the user scrolls. A server's mounts die together.
TEST_F(FileQuestion, ManyFoldersOfDeadMountsHoldUpNoOther) {
    for (const int mounts : {1, 10}) {
        const TemporaryFolder folder;
        std::deque<DeadMount> nas;
        for (int i = 0; i < mounts; ++i) nas.emplace_back(folder.path / std::to_string(i));
        if (!nas.front().Exists()) GTEST_SKIP() << "Only root may mount.";
        std::filesystem::create_directory(folder.path / "links");
        std::vector<YFileQuestion> dead(200);
        answers = 0;
        YGuiThread::Call([&] {
            for (int i = 0; i < std::ssize(dead); ++i) {
                const std::string name = std::to_string(i), link = "links/" + name;
                const std::string target = std::to_string(i / 2 % mounts) + "/" + name;
                std::filesystem::create_symlink("../" + target, folder.path / link);
                const YString path = folder.Name(i % 2 == 0 ? link : target);
                dead[static_cast<size_t>(i)].AskForLater(
                    path, [path] { return YFile::IsDirectory(path); }, [this](bool) { ++answers; });
            }
        });
        // One dead mount holds up no other, and /proc counts as such; ten hold up no local disk.
        const YString alive = mounts == 1 ? YString("/proc") : folder.Name("links");
        EXPECT_TRUE(Eventually([&] { return YFileQuestion::AskSoon(alive, [] { return 1; }) == 1; })) << mounts;
        EXPECT_EQ(answers, 0);
        EXPECT_TRUE(nas.front().StillHangs());
        nas.clear();
        EXPECT_TRUE(Eventually([&] { return answers == 200; }));
    }
}

}  // namespace
