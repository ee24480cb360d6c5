#include "editor/product/file_analysis.h"

#include <future>

#include "controls/prompts/progress_window.h"
#include "core/exception.h"
#include "core/threads/thread.h"
#include "gui/windows.h"

bool YAnalyseFileWithProgress(VeltrimAudioEffectPlugin& effect, VeltrimAudioEffectPlugin::Recording recording,
                              const YString& path, YControl& parent) {
    struct Progress {
        YString task = YTranslate("Loading the file...");
        double part = 0;
    } progress;
    YLock progress_lock;
    const auto get_progress = [&] {
        const YLockGuard lock(progress_lock);
        return progress;
    };

    std::packaged_task<bool()> analysis([&] {
        return effect.AnalyseFile(recording, path, [&](const YString& task, double part) {
            if (YThread::IsCurrentAskedToStop()) throw YException("Cancelled.");  // nobody waits for the answer
            const YLockGuard lock(progress_lock);
            progress = {task, part};
        });
    });
    std::future<bool> heard = analysis.get_future();

    const YBusyCursor cursor;
    YProgressWindow window(progress.task, &parent, 0, 1, 0, true);
    window.Show();

    YEventTarget listener;
    YThread worker;
    worker.OnRun.AddHandler(listener, [&] { analysis(); });
    worker.Start();
    while (heard.wait_for(std::chrono::milliseconds(10)) != std::future_status::ready) {
        const Progress now = get_progress();
        window.SetProgressAndText(now.task, 0, 1, now.part);
    }
    return heard.get();
}
