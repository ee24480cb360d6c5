#include "ui/dialogs/wizard_window.h"

#include "base/core/text/format.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/time_line.h"
#include "ui/gui/layout/layouts.h"

namespace {

YContent ButtonText(const YString& text) { return YLineOfText(YTranslate(text)); }

}  // namespace

YWizardWindow::YWizardWindow(const YString& id, const YString& caption) : YWindow(nullptr, id, caption) {
    SetCaptionButtonFlags(kYCloseButton | kYHelpButton);
}

void YWizardWindow::CreateControls() {
    YControl& pages = Add<YContainer>("Pages");
    SetClientControl(&pages);
    page_layout_ = &pages.AddLayout<YLayoutSwitch>();
    for (int32_t i = 0; i < std::ssize(titles_); ++i) {
        pages_.push_back(&page_layout_->Add(pages.Add<YContainer>(YFormat("Page{0}", i))));
    }

    YLayout& buttons = AddLayout<YLayoutBottom>();
    previous_ = &buttons.Add(Add<YButton>("Previous", ButtonText("Previous")));
    next_ = &buttons.Add(Add<YButton>("Next"));
    next_->SetDefault();
    previous_->font = next_->font = YStdFont::Large2;
    previous_->usage = YTranslate("<name>Previous button</name> goes back a page. Your choices stay.");
    next_->usage = YTranslate("<name>Next button</name> goes on a page. On the last one it finishes the wizard.");
    previous_->OnButtonClick.AddHandler<&YWizardWindow::OnPreviousClicked>(*this);
    next_->OnButtonClick.AddHandler<&YWizardWindow::OnNextClicked>(*this);

    time_line_ = &AddLayout<YLayoutBottom>().Add(Add<YTimeLine>("TimeLine"));
    time_line_->SetControlType(YControlType::NoBackground);
    time_line_->flags.use_parent_help = true;
    time_line_->flags.tab_stop = false;
    time_line_->layout_ratio.height = 0;
    time_line_->layout_border.height = 10;
    time_line_->steps = titles_;

    ShowPage(0);
}

void YWizardWindow::ShowPage(int32_t index) {
    time_line_->current_step = current_page_ = index;
    previous_->SetEnabled(index > 0);
    next_->SetContent(IsOnLastPage() ? ButtonText("Finish") : ButtonText("Next"));
    page_layout_->ShowOnly(pages_.empty() ? nullptr : pages_[index], false);
    Actualise();
}

void YWizardWindow::OnNextClicked() {
    if (!CanGoNext(current_page_)) return;
    if (IsOnLastPage()) {
        EndModal(YModalValue::Ok);
    } else {
        ShowPage(current_page_ + 1);
    }
}

void YWizardWindow::OnPreviousClicked() {
    if (CanGoPrevious(current_page_) && current_page_ > 0) ShowPage(current_page_ - 1);
}
