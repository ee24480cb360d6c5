#include "editor/shell/benchmark.h"

#include "audio/formats/shell/korvane_plugin.h"
#include "audio/plugin/processing/offline_runs.h"
#include "base/core/text/format.h"
#include "base/core/threads/thread.h"
#include "ui/controls/prompts/background_work.h"
#include "ui/controls/prompts/message_dialog.h"

constexpr YString kResults =
    "Audio stream length: <l1>{0.2} seconds</l1><p><p>Processing time: <l1>{1.2} seconds</l1><p><p>Single core CPU "
    "usage: <l1>{2.2}%</l1><p><p>Single core can run: <l1>{3.1} instances</l1><p><p>The presented results are "
    "performing processing in the main thread, so the results in your host may be different depending on "
    "multithreading settings. The results are also affected by your current project settings, background applications "
    "etc. The benchmark does NOT take into account multi-core capabilities of your system as these are controlled "
    "solely by the host.";

void YRunBenchmark(YKorvaneAudioEffectPlugin& plugin, YControl& editor) {
    const YString task = YTranslate("Performing benchmark");
    double seconds = 0;
    YRunInBackground(task, editor, [&, twin = std::shared_ptr(plugin.MakeTwin())](const YReportProgress& report) {
        YThread::SetCurrentThreadHighest();
        seconds = YMeasureProcessingTime(*twin, [&](double part) { report(task, part); });
    });
    const double load = seconds / kYBenchmarkSeconds;
    const YString results = YFormat(YTranslate(kResults), kYBenchmarkSeconds, seconds, 100 * load, 1 / load);
    YMessageDialogWindow::ShowInformation(YContent::FromSTML(results), &editor, YTranslate("Benchmark results"));
}
