#include "base/core/threads/rw_lock.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <fstream>
#include <future>
#include <string>

#include "support/eventually.h"

namespace {

// Waits for something, as the system sees it.
bool IsAsleep(pid_t thread) {
    std::string stat;
    std::getline(std::ifstream("/proc/self/task/" + std::to_string(thread) + "/stat"), stat);
    return stat.find(") S ") != std::string::npos;
}

// Takes the lock on a thread of its own and holds it until told otherwise.
class User {
public:
    User(YERWLock& lock, YSyncMode mode)
        : done_(std::async(std::launch::async, [this, &lock, mode] {
              thread_ = gettid();
              const YSyncGuard guard(&lock, mode);
              holds_ = true;
              end_.get_future().wait();
          })) {}
    ~User() { Finish(); }

    void Finish() {
        if (!done_.valid()) return;
        end_.set_value();
        done_.get();
    }
    bool HoldsSoon() {
        return Eventually([this] { return holds_.load(); });
    }
    bool StillWaits() {
        return Eventually([this] { return holds_ || (thread_ && IsAsleep(thread_)); }) && !holds_;
    }

private:
    std::atomic<pid_t> thread_ = 0;
    std::atomic<bool> holds_ = false;
    std::promise<void> end_;
    std::future<void> done_;
};

TEST(ReaderWriterLock, ReadersShareAndWaitBehindAWriter) {
    YERWLock lock;
    User first(lock, YSyncMode::Read);
    User second(lock, YSyncMode::Read);
    ASSERT_TRUE(first.HoldsSoon() && second.HoldsSoon());

    User writer(lock, YSyncMode::Write);
    ASSERT_TRUE(writer.StillWaits());
    User late(lock, YSyncMode::Read);
    EXPECT_TRUE(late.StillWaits());

    first.Finish();
    EXPECT_TRUE(writer.StillWaits());
    second.Finish();
    EXPECT_TRUE(writer.HoldsSoon());
    EXPECT_TRUE(late.StillWaits());
    writer.Finish();
    EXPECT_TRUE(late.HoldsSoon());
}

TEST(ReaderWriterLock, AHolderMayReadAgainWhileAWriterWaits) {
    YERWLock lock;
    const YSyncGuard outer(&lock, YSyncMode::Read);
    User writer(lock, YSyncMode::Write);
    ASSERT_TRUE(writer.StillWaits());
    { const YSyncGuard inner(&lock, YSyncMode::Read); }
    EXPECT_TRUE(writer.StillWaits());
    lock.Release(YSyncMode::Read);
    EXPECT_TRUE(writer.HoldsSoon());
    writer.Finish();
    lock.Acquire(YSyncMode::Read);
}

TEST(ReaderWriterLock, AReaderMayStartToWriteAndGoesOnReading) {
    YERWLock lock;
    lock.Acquire(YSyncMode::Read);
    lock.Acquire(YSyncMode::Read);
    { const YSyncGuard write(&lock, YSyncMode::Write); }
    User writer(lock, YSyncMode::Write);
    EXPECT_TRUE(writer.StillWaits());
    lock.Release(YSyncMode::Read);
    EXPECT_TRUE(writer.StillWaits());
    lock.Release(YSyncMode::Read);
    EXPECT_TRUE(writer.HoldsSoon());
}

// Both read and then want to write: neither may wait for the other's reading to end.
TEST(ReaderWriterLock, TwoReadersMayStartToWriteAtOnce) {
    YERWLock lock;
    int writes = 0;
    std::atomic<int> readers = 0;
    const auto use = [&] {
        const YSyncGuard read(&lock, YSyncMode::Read);
        for (++readers; readers < 2;) std::this_thread::yield();
        const YSyncGuard write(&lock, YSyncMode::Write);
        ++writes;
    };
    std::thread other(use);
    use();
    other.join();
    EXPECT_EQ(writes, 2);
}

}  // namespace
