#include "ui/controls/prompts/background_work.h"

#include <atomic>
#include <future>

#include "base/core/exception.h"
#include "base/core/threads/thread.h"
#include "ui/controls/prompts/progress_window.h"
#include "ui/gui/windows.h"

namespace {

struct Progress {
    YString task;
    double part = 0;
};

// What the window and the work share. It belongs to both, since either may be gone first.
struct Shared {
    Progress Get() {
        const YLockGuard guard(lock);
        return progress;
    }
    void Set(Progress now) {
        const YLockGuard guard(lock);
        progress = std::move(now);
    }

    YLock lock;
    Progress progress;
    // Showing the progress may ask the user whether to cancel, and the work must not finish before the answer. This is
    // a semaphore because the question's event loop releases the GUI thread's lock and takes it again: with a second
    // lock, the two would be taken in both orders.
    YSemaphore turn{1};
};

class Worker final : public YThread {
public:
    explicit Worker(std::packaged_task<void()> work) : work_(std::move(work)) { ++count; }
    ~Worker() override {
        Terminate();
        --count;
    }

    static inline std::atomic<int> count = 0;

private:
    int32_t Run() override {
        work_();
        return 0;
    }

    std::packaged_task<void()> work_;
};

void Run(const YString& task, YControl& parent, const YBackgroundWork& work, bool may_abandon) {
    constexpr int kMostWorkers = 32;  // of which all may hang
    if (Worker::count >= kMostWorkers) throw YException(YTranslate("Could not create system thread."));

    const auto shared = std::make_shared<Shared>();
    shared->Set({task});
    std::packaged_task<void()> job([shared, work] {
        work([&shared](const YString& now_doing, double part) {
            // the work keeps its result after the last report, so it waits for the user's answer
            const YLockGuard own_turn(part >= 1 ? &shared->turn : nullptr);
            YThread::EndIfAskedToStop();  // nobody waits for the answer
            shared->Set({now_doing, part});
        });
    });
    std::future<void> outcome = job.get_future();

    const auto is_done_within = [&outcome](int milliseconds) {
        return outcome.wait_for(std::chrono::milliseconds(milliseconds)) == std::future_status::ready;
    };

    const YBusyCursor cursor;
    auto worker = std::make_unique<Worker>(std::move(job));
    worker->Start();
    if (is_done_within(100)) return outcome.get();  // a window would only flash up
    YProgressWindow window(task, &parent, 0, 1, 0, true);
    window.Show();
    while (!is_done_within(10)) {
        const Progress now = shared->Get();
        const YLockGuard own_turn(shared->turn);
        try {
            window.SetProgressAndText(now.task, 0, 1, now.part);
            window.CheckCancelled();
        } catch (...) {
            worker->AskToStop();
            if (may_abandon) YThread::LetGo(std::move(worker));
            throw;
        }
    }
    outcome.get();
}

}  // namespace

void YRunInBackground(const YString& task, YControl& parent, const YBackgroundWork& work) {
    Run(task, parent, work, false);
}

void YRunAbandonably(const YString& task, YControl& parent, const YBackgroundWork& work) {
    Run(task, parent, work, true);
}
