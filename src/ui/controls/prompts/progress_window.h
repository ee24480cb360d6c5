#pragma once

#include <optional>

#include "base/core/threads/gui_thread.h"
#include "base/core/threads/timer.h"
#include "ui/gui/content.h"
#include "ui/gui/control/control.h"

class YProgressBar;
class YStatic;

// Shown by a long operation that runs on the GUI thread, and kept alive by its calls:
//
//     YProgressWindow progress(YTranslate("Analysing..."), this, 0, count, 0, true);
//     progress.Show();
//     for (int i = 0; i < count; ++i) { Work(i); progress.SetProgress(i + 1); }
//
// Once the user has cancelled, or the editor is being closed, the progress calls throw a YException. Ticks run inside
// them, so any control may be gone afterwards.
class YProgressWindow : public YControl {
public:
    YProgressWindow(YContent info, YControl* parent, double minimum, double maximum, double value, bool cancellable,
                    const YString& title = {});

    YString custom_statistics;  // shown beside the times

    void Show();
    void SetProgress(double value);  // back at the minimum, the clock starts again
    void SetProgressAndText(YContent info, double minimum, double maximum, double value);
    void Refresh();
    void CheckCancelled() const;
    bool IsCancelled() const { return cancelled_; }
    bool IsAsking() const { return asking_; }  // whether to cancel

    void StartTiming() { start_time_ = YGuiThread::Now(); }
    void UpdateStatistics();

    bool OnCloseRequest() override;  // only the operation's end closes it

private:
    void AddTitle();
    void AddCancelButton();
    void AddStatistics();
    void AddBody(YContent info, double minimum, double maximum);
    double Limit(double value) const;
    void OnCancelClicked();

    YStatic* info_ = nullptr;
    YProgressBar* bar_ = nullptr;
    YStatic* statistics_ = nullptr;
    YStatic* custom_statistics_ = nullptr;
    const bool cancellable_;
    bool cancelled_ = false;
    bool asking_ = false;
    int64_t start_time_ = 0;  // ms
    std::optional<int64_t> last_repaint_;
    YTimer clock_{[this] { UpdateStatistics(); }};
    std::optional<YModalRun> run_;
};
