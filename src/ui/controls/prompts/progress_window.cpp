#include "ui/controls/prompts/progress_window.h"

#include <cmath>

#include "base/core/exception.h"
#include "base/core/text/format.h"
#include "base/core/text/unit_texts.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/progress_bar.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/window_data.h"
#include "ui/windowing/system_window.h"

namespace {

constexpr int kMargin = 8;
constexpr int kRepaintInterval = 100;  // ms
constexpr int kClockInterval = 1000;
constexpr double kMinShareForEstimate = 1e-8;

}  // namespace

YProgressWindow::YProgressWindow(YContent info, YControl* parent, double minimum, double maximum, double value,
                                 bool cancellable, const YString& title)
    : YControl(nullptr), cancellable_(cancellable) {
    InitializeWindow(parent, title.IsEmpty() ? YTranslate("Wait please...") : title);
    SetCaptionType(YCaptionType::None);
    flags.close_on_escape = flags.close_on_deactivate = flags.auto_save_state = false;
    SetHelp(YTranslate("<name>Progress window</name> shows how far the work has come. It closes when that is done."));

    AddTitle();
    AddLayout<YLayoutOccupyBorder>(kMargin, kMargin, kMargin, kMargin);
    AddCancelButton();
    AddStatistics();
    AddBody(std::move(info), minimum, maximum);
    bar_->SetPosition(Limit(value));
    StartTiming();
    UpdateStatistics();
}

void YProgressWindow::AddTitle() {
    auto& title = Add<YStatic>("title", YLineOfText(GetCaptionText()));
    title.font = YStdFont::Large1;
    title.layout_border = {kMargin, kMargin / 2};
    AddLayout<YLayoutTop>().Add(title);
}

void YProgressWindow::AddCancelButton() {
    YButton& cancel = AddLayout<YLayoutBottom>().Add(Add<YButton>("cancel", YStdButton::Cancel));
    cancel.modal_value = YModalValue::None;
    cancel.OnButtonClick.AddHandler<&YProgressWindow::OnCancelClicked>(*this);
    cancel.SetVisible(cancellable_);
}

void YProgressWindow::AddStatistics() {
    YContainer& panel = AddLayout<YLayoutBottom>().Add(Add<YContainer>("StatisticsContainer"));
    panel.AddLayout<YLayoutLeft>().Add(panel.Add<YStatic>("image", YStdBitmap::Notice));
    YLayout& row = panel.AddLayout<YLayoutHorizontal>();
    statistics_ = &row.Add(panel.Add<YStatic>("Statistics"));
    statistics_->flags.upper_case_text = false;
    statistics_->minimal_client_size.width = 250;
    custom_statistics_ = &row.Add(panel.Add<YStatic>("CustomStatistics"));
}

void YProgressWindow::AddBody(YContent info, double minimum, double maximum) {
    YLayout& column = AddLayout<YLayoutVertical>();
    info_ = &column.Add(Add<YStaticMultiLine>("info", std::move(info)));
    info_->flags.upper_case_text = false;
    info_->layout_border = {0, 0};
    info_->minimal_client_size.height = 40;
    bar_ = &column.Add(Add<YProgressBar>("progress", minimum, maximum));
}

void YProgressWindow::Show() {
    if (!run_) run_.emplace(WindowData().system_window->Editor(), [this] { cancelled_ = true; });
    cancelled_ |= YGuiThread::IsUnwinding();
    ShowModeless();
    UpdateWindow();
    clock_.Start(kClockInterval);
}

// --- the operation's calls ---

double YProgressWindow::Limit(double value) const {
    if (std::isnan(value)) value = bar_->GetPosition();
    return std::max(bar_->GetMinimum(), std::min(value, bar_->GetMaximum()));
}

void YProgressWindow::SetProgress(double value) {
    if (Limit(value) == bar_->GetMinimum()) StartTiming();
    bar_->SetPosition(Limit(value));
    Refresh();
}

void YProgressWindow::SetProgressAndText(YContent info, double minimum, double maximum, double value) {
    info_->SetContent(std::move(info));
    bar_->SetRange(minimum, maximum, bar_->GetPosition());
    SetProgress(value);
}

void YProgressWindow::Refresh() {
    CheckCancelled();
    if (last_repaint_ && YGuiThread::Now() - *last_repaint_ < kRepaintInterval) return;
    UpdateStatistics();
    UpdateWindow();
    if (run_) FlushMessagesOfThisWindow();  // a modal loop needs no help, and this drops all clicks in other windows
    last_repaint_ = YGuiThread::Now();
}

void YProgressWindow::CheckCancelled() const {
    if (cancelled_) throw YException(YTranslate("Processing has been cancelled."));
}

void YProgressWindow::UpdateStatistics() {
    const double done = std::min(bar_->GetRelativePosition(), 1.0);
    const int64_t elapsed = (YGuiThread::Now() - start_time_) / 1000;
    YString estimated, remaining;
    if (done > kMinShareForEstimate) {
        const auto total = static_cast<int64_t>(static_cast<double>(elapsed) / done);
        estimated = YFormatDuration(total);
        remaining = YFormatDuration(total - elapsed);
    }
    statistics_->SetContent(YFormat(YTranslate("Elapsed: {0}\nEstimated: {1}\nRemaining: {2}"),
                                    YFormatDuration(elapsed), estimated, remaining));
    if (custom_statistics != custom_statistics_->GetContent().GetText()) {
        custom_statistics_->SetContent(custom_statistics);
        RecomputeMinimalSize();
    }
}

// --- the user's ---

void YProgressWindow::OnCancelClicked() {
    asking_ = true;
    cancelled_ |=
        YMessageDialogWindow::AskQuestion(YTranslate("Are you sure you want to cancel the operation?"), this, false);
    asking_ = false;
}

bool YProgressWindow::OnCloseRequest() {
    if (cancellable_) OnCancelClicked();
    return false;
}
