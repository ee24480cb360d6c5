#include "base/core/threads/gui_thread.h"

#include <gmock/gmock.h>
#include <pthread.h>

#include <atomic>
#include <random>

#include "base/core/threads/timer.h"
#include "support/eventually.h"

namespace {

// Dialogs that wait on the GUI thread, one upon the other.
struct Dialogs {
    void Open(const void* editor) {
        const int before = opened;
        YGuiThread::Post([this, editor] {
            bool cancelled = false;
            const YModalRun run(editor, [&] { cancelled = true; });
            editors.push_back(editor);
            ++opened;
            YGuiThread::RunUntil([&] { return cancelled; });
            editors.pop_back();
        });
        while (opened == before) std::this_thread::yield();
    }
    std::vector<const void*> LeftAfterClosing(const void* editor) {
        std::vector<const void*> left;
        YGuiThread::CallUnwound(editor, [&] { left = editors; });
        return left;
    }

    std::vector<const void*> editors;
    std::atomic<int> opened = 0;
};

TEST(GuiThread, ServesCallsThereAndHandsBackWhatTheyThrow) {
    EXPECT_FALSE(YGuiThread::IsCurrent());
    EXPECT_TRUE(YGuiThread::Ask([] { return YGuiThread::Ask(YGuiThread::IsCurrent); }));
    EXPECT_THROW(YGuiThread::Call([] { throw YException("No."); }), YException);
}

// Wherever a thread may run in real time.
TEST(GuiThread, DoesNotRunInRealTimeLikeTheThreadThatStartsIt) {
    std::thread([] {
        const sched_param priority{.sched_priority = 1};
        pthread_setschedparam(pthread_self(), SCHED_FIFO, &priority);
        EXPECT_EQ(YGuiThread::Ask([] { return sched_getscheduler(0); }), SCHED_OTHER);
    }).join();
}

TEST(GuiThread, ClosingAnEditorUnwindsItsRunsAndThoseAboveThem) {
    const char editors[3] = {};
    std::minstd_rand random;
    Dialogs dialogs;
    std::vector<const void*> expected;
    for (int round = 0; round < 300; ++round) {
        for (auto count = random() % 5; count > 0; --count) {
            dialogs.Open(expected.emplace_back(random() % 10 ? &editors[random() % 3] : nullptr));
        }
        const void* closed = &editors[random() % 3];
        expected.erase(std::ranges::find_if(expected, [&](const void* e) { return !e || e == closed; }),
                       expected.end());
        ASSERT_EQ(dialogs.LeftAfterClosing(closed), expected);
    }
    EXPECT_THAT(dialogs.LeftAfterClosing(nullptr), testing::IsEmpty());
}

TEST(GuiThread, WorkWaitsForAHandlerThatLoopsWithoutARun) {
    std::atomic<bool> inside = false;
    YGuiThread::Post([&] {
        inside = true;
        while (!YGuiThread::IsUnwinding()) YGuiThread::RunPending();
        YGuiThread::RunPending();
        inside = false;
    });
    ASSERT_TRUE(Eventually([&] { return inside.load(); }));
    YGuiThread::CallUnwound(&inside, [&] { EXPECT_FALSE(inside); });
}

TEST(GuiThread, TimersGoOnAndCanBeStoppedWhileADialogWaits) {
    Dialogs dialogs;
    dialogs.Open(nullptr);
    dialogs.Open(nullptr);
    std::atomic<int> runs = 0;
    YTimer timer([&] { ++runs; });
    timer.Start(1);
    EXPECT_TRUE(Eventually([&] { return runs > 2; }));
    timer.Stop();
    dialogs.LeftAfterClosing(nullptr);
}

TEST(GuiThread, ATimersWorkMayDestroyIt) {
    std::unique_ptr<YTimer> timer;
    std::atomic<size_t> length = 0;
    YGuiThread::Call([&] {
        timer = std::make_unique<YTimer>([&, text = std::string(100, 'x')] {
            timer.reset();
            length = std::string(text).size();
        });
        timer->Start(1);
    });
    EXPECT_TRUE(Eventually([&] { return length == 100; }));
}

}  // namespace
