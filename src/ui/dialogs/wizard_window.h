#pragma once

#include <vector>

#include "ui/gui/content.h"
#include "ui/gui/control/control.h"

class YButton;
class YTimeLine;

// The frame of a step-by-step window: one page at a time, a time line of their titles, Previous and Next. A derived
// window adds the titles, has the controls created, and fills the pages. Finish ends its modal run with Ok.
class YWizardWindow : public YWindow {
public:
    YWizardWindow(const YString& id, const YString& caption);

protected:
    void AddPage(YContent title) { titles_.push_back(std::move(title)); }
    void CreateControls();
    YControl& Page(int32_t index) const { return *pages_[index]; }
    YTimeLine& TimeLine() const { return *time_line_; }

    // False keeps the user on that page.
    virtual bool CanGoNext(int32_t /*page*/) { return true; }
    virtual bool CanGoPrevious(int32_t /*page*/) { return true; }

private:
    bool IsOnLastPage() const { return current_page_ + 1 >= std::ssize(pages_); }
    void ShowPage(int32_t index);
    void OnNextClicked();
    void OnPreviousClicked();

    std::vector<YContent> titles_;
    std::vector<YControl*> pages_;
    YLayout* page_layout_ = nullptr;
    YTimeLine* time_line_ = nullptr;
    YButton* previous_ = nullptr;
    YButton* next_ = nullptr;
    int32_t current_page_ = 0;
};
