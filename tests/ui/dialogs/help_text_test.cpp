#include "ui/controls/prompts/message_dialog.h"
#include "ui/dialogs/skinned_test.h"

namespace {

TEST_F(SkinnedTest, HelpOfAnyLengthCanBeReadToItsEnd) {
    YString text;
    for (int words = 10; words < 250; words += 10) {
        for (int i = 0; i < 10; ++i) text += "several words ";
        Then([&] {
            YControl& shown = Find("static");
            EXPECT_GE(shown.GetVisibleRect().Height(),
                      shown.ComputeOuterPlasticSize(YPlastic::HeightForWidth, shown.GetSize().width))
                << words << " words";
            Key(YKey::Escape);
        });
        YMessageDialogWindow::ShowHelp(YContent::FromSTML(text), nullptr);
    }
}

}  // namespace
