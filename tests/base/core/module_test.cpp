#include "base/core/library_link.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <thread>

#include "support/eventually.h"

namespace {

using std::chrono::milliseconds;

const std::filesystem::path kThreads = "/proc/self/task";

long ThreadCount() {
    using Entries = std::filesystem::directory_iterator;
    return std::distance(Entries(kThreads), Entries());
}

struct Listener : YEventTarget {
    ~Listener() override { StopEvents(); }
    void Hear() {
        thread = std::this_thread::get_id();
        ++count;
    }
    std::atomic<int> count = 0;
    std::atomic<std::thread::id> thread;
};

TEST(Module, LivesWithItsThreadFromTheFirstInstanceToTheLast) {
    // The first thread of a process brings the thread sanitizer's own along.
    pid_t ended = 0;
    std::thread([&ended] { ended = gettid(); }).join();
    ASSERT_TRUE(Eventually([ended] { return !std::filesystem::exists(kThreads / std::to_string(ended)); }));
    const long before = ThreadCount();
    for (int life = 0; life < 3; ++life) {
        auto first = YGetModule();
        auto second = YGetModule();
        ASSERT_TRUE(first);
        EXPECT_EQ(first, second);
        first.reset();
        EXPECT_EQ(YGetModule(), second);
        EXPECT_EQ(ThreadCount(), before + 1);
        second.reset();
        EXPECT_TRUE(Eventually([&] { return ThreadCount() == before; }));  // the system lists it a little longer
    }
}

TEST(Module, DeliversPostedEventsOnAThreadOfItsOwn) {
    const auto module = YGetModule();
    Listener listener;
    YEvent<YOnNotifyParams> event;
    event.AddHandler<&Listener::Hear>(listener);
    event.Post({});
    EXPECT_TRUE(Eventually([&] { return listener.count == 1; }));
    EXPECT_NE(listener.thread.load(), std::this_thread::get_id());
}

TEST(Module, TicksEvery25Milliseconds) {
    const auto start = std::chrono::steady_clock::now();
    const auto module = YGetModule();
    Listener listener;
    module->OnTick.AddHandler<&Listener::Hear>(listener);
    EXPECT_TRUE(Eventually([&] {  // a busy machine leaves some out
        const int before = listener.count;
        std::this_thread::sleep_for(milliseconds(250));
        return listener.count - before >= 8;
    }));
    const int ticks = listener.count;
    EXPECT_LE(ticks, (std::chrono::steady_clock::now() - start) / milliseconds(25) + 1);
}

TEST(Module, DeliversNothingWhileAWindowIsBusy) {
    const auto module = YGetModule();
    Listener listener;
    YEvent<YOnNotifyParams> event;
    event.AddHandler<&Listener::Hear>(listener);
    {
        const YLockGuard window(YWindowProcLock);
        event.Post({});
        std::this_thread::sleep_for(milliseconds(80));
        EXPECT_EQ(listener.count, 0);
    }
    EXPECT_TRUE(Eventually([&] { return listener.count == 1; }));
}

// A host that loads a project makes and drops instances on several threads.
TEST(Module, SurvivesInstancesThatComeAndGoOnManyThreads) {
    std::vector<std::thread> hosts;
    for (int i = 0; i < 4; ++i) {
        hosts.emplace_back([] {
            for (int n = 0; n < 200; ++n) EXPECT_TRUE(YGetModule());
        });
    }
    for (auto& host : hosts) host.join();
}

// In a process of its own, since the module stays.
TEST(Module, JoinsALibraryThatLoadsThisOne) {
    const auto join = [] {
        struct : YSynchronizer {
            uint32_t Lock(int32_t timeout) override {
                ++uses;
                return lock.Lock(timeout);
            }
            void Unlock() override { lock.Unlock(); }
            std::atomic<int> uses = 0;
            YLock lock;
        } static event_lock;
        YMemoryFunctions memory = YSharedMemory;
        memory.release = [](void* block) { std::free(block); };
        YModule* module = YJoinLibrary({&memory, &event_lock, "Veltrim", 7, 1});
        if (YSharedMemory.release != memory.release) return false;
        const int uses = event_lock.uses;
        YEvent<YOnNotifyParams>().Raise({});
        if (event_lock.uses == uses || module != YGetModule().get()) return false;

        if (module->CallService("YWindowsConfiguration", nullptr) != -1) return false;
        module->RegisterService("YWindowsConfiguration",
                                [](YModule&, void* value) -> int64_t { return *static_cast<int*>(value); });
        int value = 7;
        return module->CallService("YWindowsConfiguration", &value) == 7;
    };
    EXPECT_EXIT(_exit(join() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(Timer, MayStopItselfAndStartAgain) {
    std::atomic<int> runs = 0;
    YTimer* self = nullptr;
    YTimer timer([&] {
        if (++runs % 2 == 0) self->Stop();
    });
    self = &timer;
    for (const int expected : {2, 4}) {
        timer.Start(1);
        EXPECT_TRUE(Eventually([&] { return runs == expected; }));
        std::this_thread::sleep_for(milliseconds(20));
        EXPECT_EQ(runs, expected);
    }
}

}  // namespace
