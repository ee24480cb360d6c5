/*
 * Runs the modal dialogs for naming a preset and reporting a damaged file, and drives the online
 * exchange. The exchange works on a thread that writes its step and message under a lock, while
 * the GUI thread polls them, updates the progress window and passes a cancel on through an atomic
 * flag. The result or the exception comes back through a future.
 */
#include "ui/dialogs/presets/preset_prompts.h"

#include <future>

#include "base/core/boundary.h"
#include "base/core/text/format.h"
#include "base/core/threads/thread.h"
#include "base/presets/preset_exchange.h"
#include "base/presets/preset_tree.h"
#include "ui/controls/prompts/edit_text_dialog.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/prompts/progress_window.h"
#include "ui/controls/rows/row_item.h"

namespace {

constexpr std::chrono::milliseconds kPollInterval{15};

// The exchange on its thread. The destructor cancels it and waits.
class ExchangeThread : public YThread {
public:
    struct Status {
        int32_t step = 0;
        YString message;
    };

    // Started in the body, when all members are initialised, because the thread uses them at once.
    explicit ExchangeThread(YString presets_name) : presets_name_(std::move(presets_name)) { Start(); }
    ~ExchangeThread() override {
        // The flag is set first so that the wait for the thread can end early; the thread uses
        // members that must outlive it.
        Cancel();
        Terminate();
    }

    void Cancel() { cancelled_ = true; }
    bool AwaitEnd() const { return outcome_.wait_for(kPollInterval) == std::future_status::ready; }
    int32_t TakeOutcome() { return outcome_.get(); }
    Status GetStatus() const {
        const std::lock_guard lock(status_lock_);
        return status_;
    }

private:
    int32_t Run() override {
        // The task stores an exception in the future instead of letting it leave the thread; get()
        // then throws it on the GUI thread.
        task_();
        return 0;
    }
    int32_t Exchange() {
        const auto report = [this](int32_t step, const YString& message) {
            const std::lock_guard lock(status_lock_);
            status_ = {step, message};
        };
        return YPerformPresetExchange(presets_name_, {report, [this] { return cancelled_.load(); }});
    }

    const YString presets_name_;
    std::atomic<bool> cancelled_ = false;
    mutable std::mutex status_lock_;
    Status status_;
    // Must stay above outcome_, whose future is taken from it.
    std::packaged_task<int32_t()> task_{[this] { return Exchange(); }};
    std::future<int32_t> outcome_ = task_.get_future();
};

}  // namespace

bool YAskNewPresetName(YXMLItem& preset, const YXMLItem& folder, int32_t index, YControl* parent) {
    const YWeak owner(parent);
    YString name, information;
    // With index 0 and a "Preset 1" already in the folder, the second round tries "Preset 2" and
    // proposes it if it is free.
    do {
        name = YTranslate("Preset ") + YString::FromInt(++index);
    } while (folder.FindSubItemWithAttribute(kYPresetElement, "name", name));
    do {
        if (!YEditTextDialog::EditNameAndInfo(YLineOfText(YTranslate("Enter name of the new preset")), name,
                                              YTranslate("Information"), information, owner)) {
            return false;
        }
    } while (name.IsEmpty());
    preset.SetAttribute("name", name);
    preset.SetAttribute("info", information);
    return true;
}

void YThrowPresetRefused() { throw YException(YTranslate("The preset could not be loaded.")); }

void YReportDamagedPresets(const YString& copy_path, YControl* parent) {
    if (copy_path.IsEmpty()) return;
    const YString text = YTranslate(
        "The presets file was damaged. It now holds the presets that could be read, and the damaged file has been kept "
        "as \"{0}\".");
    YMessageDialogWindow::ShowInformation(YFormat(text, copy_path), parent);
}

int32_t YRunPresetExchange(const YString& presets_name, YControl* parent) {
    YProgressWindow progress(YTranslate("Searching for internet connection for online preset exchange"), parent, 0,
                             YExchangeProgress::kSteps, 0, true);
    progress.Show();
    ExchangeThread exchange(presets_name);
    for (int32_t shown_step = 0; !exchange.AwaitEnd();) {
        // The display only goes forward; if the thread passes from step 1 to 3 within one poll, 2
        // is not shown.
        if (const ExchangeThread::Status status = exchange.GetStatus(); status.step > shown_step) {
            shown_step = status.step;
            YGuardBoundary(
                [&] { progress.SetProgressAndText(status.message, 0, YExchangeProgress::kSteps, shown_step); });
        }
        progress.FlushMessagesOfThisWindow();
        // After a cancel the loop goes on until the thread has ended.
        if (progress.IsCancelled()) exchange.Cancel();
    }
    return exchange.TakeOutcome();
}
