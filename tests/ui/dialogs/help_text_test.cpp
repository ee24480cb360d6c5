#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/scrolling/viewer.h"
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

TEST_F(SkinnedTest, AScrolledTextIsSeenToItsLastLineInAWindowOfAnySize) {
    YString text;
    for (int i = 0; i < 500; ++i) text += "several words ";
    YViewerWindow window(nullptr, "Viewer", YContent::FromSTML(text));
    Open(window);
    YControl& shown = Find("static");
    for (const int width : {400, 250, 901}) {
        window.SetSize({width, 300});
        Tick();
        Wheel(At(window.viewer), -10000);
        Tick();
        const int length = shown.ComputeOuterPlasticSize(YPlastic::HeightForWidth, shown.GetSize().width);
        EXPECT_EQ(shown.GetVisibleRect().bottom, length - 1) << "in a window " << width << " pixels wide";
    }
}

}  // namespace
