#include "base/core/threads/thread.h"

#include <gtest/gtest.h>
#include <signal.h>

#include <chrono>
#include <future>

#include "support/eventually.h"

namespace {

class Worker : public YThread {
public:
    explicit Worker(std::function<int32_t()> work) : work_(std::move(work)) {}
    ~Worker() override { Terminate(); }

    using YThread::StopRequested;
    std::atomic<bool> finished = false;

protected:
    int32_t Run() override { return work_(); }
    void OnWorkDone() override { finished = true; }

private:
    std::function<int32_t()> work_;
};

struct Listener : YEventTarget {
    ~Listener() override { StopEvents(); }
    void OnThread(const YOnThreadNotifyParams& params) { last = params.thread; }
    void Throw() { throw YException("no"); }
    std::atomic<YThread*> last = nullptr;
};

int32_t ResultOf(const YThread& thread) {
    Eventually([&] { return thread.Result() != YThread::kNoResult; });
    return thread.Result();
}

TEST(Thread, KeepsItsResultUntilItIsWaitedForAndStartsAgain) {
    Worker thread([] { return 5; });
    Listener listener;
    thread.OnRun.AddHandler<&Listener::OnThread>(listener);
    EXPECT_TRUE(thread.Wait());
    for (int run = 0; run < 2; ++run) {
        listener.last = nullptr;
        thread.Start();
        EXPECT_EQ(ResultOf(thread), 5);
        EXPECT_EQ(listener.last, &thread);
        EXPECT_TRUE(thread.Wait());
        EXPECT_EQ(thread.Result(), YThread::kNoResult);
    }
}

// The benchmark looks for the result once a second: it must not wait for ever.
TEST(Thread, TellsThatItsWorkFailed) {
    const std::function<int32_t()> failures[] = {[]() -> int32_t { throw YException("no"); },
                                                 []() -> int32_t { throw std::bad_alloc(); }};
    for (const auto& failure : failures) {
        Worker thread(failure);
        Listener listener;
        thread.OnFinished.AddHandler<&Listener::OnThread>(listener);
        thread.Start();
        EXPECT_EQ(ResultOf(thread), YThread::kFailed);
        thread.Wait();
        EXPECT_TRUE(thread.finished);
        EXPECT_EQ(listener.last, nullptr);
        YEventProcessor::ProcessPostedEvents();
        EXPECT_EQ(listener.last, &thread);
    }
    bool ran = false;
    Worker thread([&] {
        ran = true;
        return 0;
    });
    Listener listener;
    thread.OnRun.AddHandler<&Listener::Throw>(listener);
    thread.Start();
    EXPECT_EQ(ResultOf(thread), YThread::kFailed);
    thread.Wait();
    EXPECT_FALSE(ran);
}

TEST(Thread, EndsWithItsObjectThoughItSleeps) {
    const auto start = std::chrono::steady_clock::now();
    {
        std::unique_ptr<Worker> thread;
        std::atomic<bool> asleep = false;
        thread = std::make_unique<Worker>([&] {
            asleep = true;
            while (!thread->StopRequested(60000)) {
            }
            return 0;
        });
        thread->Start();
        while (!asleep) std::this_thread::yield();
        thread->Terminate();
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
}

TEST(Thread, DeletesItselfWhenNobodyWaits) {
    for (int i = 0; i < 100; ++i) {
        struct Lone : YThread {
            explicit Lone(std::promise<void>& gone) : gone(gone) {}
            ~Lone() override { gone.set_value(); }
            std::promise<void>& gone;
        };
        std::promise<void> gone;
        auto thread = std::make_unique<Lone>(gone);
        thread->Start();
        YThread::LetGo(std::move(thread));
        ASSERT_EQ(gone.get_future().wait_for(std::chrono::seconds(20)), std::future_status::ready);
    }
}

// A signal for the host must not land on a thread of ours.
TEST(Thread, LeavesSignalsToTheHost) {
    sigset_t blocked, mine;
    Worker thread([&] { return pthread_sigmask(SIG_SETMASK, nullptr, &blocked); });
    thread.Start();
    EXPECT_EQ(ResultOf(thread), 0);
    pthread_sigmask(SIG_SETMASK, nullptr, &mine);
    for (const int signal : {SIGINT, SIGTERM, SIGALRM, SIGCHLD}) {
        EXPECT_TRUE(sigismember(&blocked, signal));
        EXPECT_FALSE(sigismember(&mine, signal));
    }
}

TEST(Thread, PrioritiesHaveNames) {
    EXPECT_EQ(YThread::kPriorityNames.Parse("highest"), static_cast<int>(YThread::Priority::Highest));
    EXPECT_EQ(YThread::kPriorityNames.Parse("fast"), 0);
    EXPECT_TRUE(YThread::kPriorityNames.ToName(static_cast<int>(YThread::Priority::Critical)) == "Critical");
}

TEST(Thread, TakesAPriorityBeforeItStarts) {
    Worker thread([] { return sched_getscheduler(0); });
    thread.SetPriority(YThread::Priority::Idle);
    thread.Start();
    EXPECT_EQ(ResultOf(thread), SCHED_IDLE);
}

}  // namespace
