#include <gtest/gtest.h>

#include <atomic>
#include <future>

#include "base/core/module.h"
#include "base/core/threads/gui_thread.h"
#include "base/core/threads/thread.h"
#include "support/eventually.h"
#include "support/forked_child.h"

namespace {

struct Listener : YEventTarget {
    explicit Listener(std::function<void()> work) : work(std::move(work)) {}
    ~Listener() override { StopEvents(); }
    using YEventTarget::StopEvents;
    void Hear() { work(); }
    std::function<void()> work;
};

class Worker final : public YThread {
public:
    ~Worker() override { Terminate(); }
};

// Hosts fork whenever they like, and the child can't wait for the threads that stayed behind.
TEST(Fork, LeavesLocksHandlersAndThreadsThatWork) {
    if (!kForksWithThreads) GTEST_SKIP();
    const auto module = YGetModule();
    std::atomic<int> ticks = 0;
    Listener on_tick([&] { ++ticks; });
    module->OnTick.AddHandler<&Listener::Hear>(on_tick);

    YLock lock;
    YMutex mutex;
    std::promise<void> busy, end;
    Listener busy_target([&] {
        const YLockGuard both[] = {YLockGuard(lock), YLockGuard(mutex)};
        busy.set_value();
        end.get_future().wait();
    });
    Worker worker;
    worker.OnRun.AddHandler<&Listener::Hear>(busy_target);
    worker.Start();
    busy.get_future().wait();
    std::atomic<bool> has_run = false;
    Listener run([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        has_run = true;
    });
    Worker idle;
    idle.OnRun.AddHandler<&Listener::Hear>(run);
    std::promise<void> gui_busy, gui_end;
    YGuiThread::Post([&] {
        gui_busy.set_value();
        gui_end.get_future().wait();
    });
    gui_busy.get_future().wait();

    const auto works = [&] {
        // They get the stacks, and so the identities, of those that were left behind.
        for (int i = 0; i < 2; ++i) new std::thread([] { pause(); });
        if (lock.Lock(0) != 0 || mutex.Lock(0) != 0) return false;
        const int before = ticks;
        YGetModule();
        if (!Eventually([&] { return ticks > before; })) return false;
        busy_target.StopEvents();
        worker.Terminate();
        idle.Start();
        if (!idle.Wait() || !has_run) return false;
        return YGuiThread::Ask([] { return YGuiThread::IsCurrent(); });
    };
    EXPECT_TRUE(HoldsInForkedChild(works));
    EXPECT_TRUE(HoldsInForkedChild([&] { return works() && HoldsInForkedChild(works); }));

    EXPECT_EQ(lock.Lock(0), 1u);
    EXPECT_EQ(mutex.Lock(0), 1u);
    gui_end.set_value();
    end.set_value();
    EXPECT_TRUE(worker.Wait());
    const int before = ticks;
    EXPECT_TRUE(Eventually([&] { return ticks > before; }));
}

}  // namespace
