#include "ui/controls/prompts/background_work.h"

#include <future>

#include "base/core/exception.h"
#include "base/core/threads/thread.h"
#include "ui/controls/prompts/progress_window.h"
#include "ui/gui/windows.h"

void YRunInBackground(const YString& task, YControl& parent, const std::function<void(const YReportProgress&)>& work) {
    struct Progress {
        YString task;
        double part = 0;
    } progress{task};
    YLock progress_lock;
    const auto get_progress = [&] {
        const YLockGuard lock(progress_lock);
        return progress;
    };

    const YBusyCursor cursor;
    YProgressWindow window(task, &parent, 0, 1, 0, true);
    window.Show();

    // Showing the progress may ask the user whether to cancel, and the work must not finish before the answer. This is a
    // semaphore because the question's event loop releases the GUI thread's lock and takes it again: with a second lock,
    // the two would be taken in both orders.
    YSemaphore turn(1);
    std::packaged_task<void()> job([&] {
        work([&](const YString& now_doing, double part) {
            if (YThread::IsCurrentAskedToStop()) throw YException("Cancelled.");  // nobody waits for the answer
            if (part >= 1) {  // the work keeps its result after this, so it waits for the user's answer
                const YLockGuard own_turn(turn);
                window.CheckCancelled();
            }
            const YLockGuard lock(progress_lock);
            progress = {now_doing, part};
        });
    });
    std::future<void> outcome = job.get_future();

    YEventTarget listener;
    YThread worker;
    worker.OnRun.AddHandler(listener, [&] { job(); });
    worker.Start();
    while (outcome.wait_for(std::chrono::milliseconds(10)) != std::future_status::ready) {
        const Progress now = get_progress();
        const YLockGuard own_turn(turn);
        window.SetProgressAndText(now.task, 0, 1, now.part);
    }
    outcome.get();
}
