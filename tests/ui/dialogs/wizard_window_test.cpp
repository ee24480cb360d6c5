/*
 * Clicks through a two-page wizard while it runs modally, checking its buttons, its refusals and
 * its result.
 */
#include "ui/dialogs/wizard_window.h"

#include "ui/controls/basic/button.h"
#include "ui/dialogs/skinned_test.h"

namespace {

struct TwoSteps : YWizardWindow {
    TwoSteps() : YWizardWindow("Wizard", "Wizard") {
        for (const YString& title : {YString("One"), YString("Two")}) AddPage(title);
        CreateControls();
        for (const int32_t page : {0, 1}) Page(page).minimal_client_size = {100, 100};
    }
    // Answers alike for both pages, so the test can block turning a page as well as finishing.
    bool CanGoNext(int32_t) override { return !refuses; }

    bool refuses = false;
};

TEST_F(SkinnedTest, AWizardTurnsItsPagesUnlessItRefusesAndFinishesOnTheLast) {
    TwoSteps wizard;
    const auto forward = [&] { return Find<YButton>("Next").GetContent().GetText().UTF8(); };
    // Queued first, because ShowModal returns only once the wizard is closed.
    Then([&] {
        EXPECT_FALSE(Find("Previous").IsEnabled());
        Click("Next");
        EXPECT_TRUE(Look("Page1") && !Look("Page0"));
        Click("Previous");
        EXPECT_EQ(forward(), "Next");
        // Page one stays, then turns to page two, then the refusal keeps the wizard open there.
        // Had the first refusal been ignored, the second click would already have finished.
        for (const bool refuses : {true, false, true}) {
            wizard.refuses = refuses;
            Click("Next");
        }
        EXPECT_EQ(forward(), "Finish");
        wizard.refuses = false;
        Click("Next");
    });
    EXPECT_EQ(wizard.ShowModal(), YModalValue::Ok);
}

}  // namespace
