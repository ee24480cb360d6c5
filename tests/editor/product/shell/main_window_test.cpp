#include "editor/product/shell/shell_test.h"

namespace {

class MainWindow : public ShellTest {
protected:
    void ChooseSetting(const YString& title) {
        ClickInCaption("settings");
        Screenshot("settings-menu", TopWindow());
        Choose(title);
    }
};

TEST_F(MainWindow, OpensAt960By640AndShrinksTo800By540InEveryMode) {
    Begin();
    EXPECT_EQ(Editor().GetSize(), (YSize{960, 640}));
    Boost("6");
    for (const YString& mode : {YString("Knobs"), YString("Sliders"), YString("Buttons")}) {
        ChooseSetting(mode);
        EXPECT_EQ(kYEditorModeNames.ToIdentifier(YWindows::EditorMode), mode);
        EXPECT_EQ(Editor().GetSize(), (YSize{960, 640}));
        HeardDb();
        Tick(2);
        Screenshot("main-" + mode.UTF8());
        plugin->EditorHost()->SetSize({800, 540});
        EXPECT_EQ(Editor().GetSize(), (YSize{800, 540})) << mode.UTF8();
        Screenshot("small-" + mode.UTF8());
        plugin->EditorHost()->SetSize({960, 640});
    }
}

TEST_F(MainWindow, ARebuildThatNeedsMoreWidthKeepsTheHeight) {
    Begin();
    plugin->EditorLayout().size = {300, 700};
    plugin->EditorHost()->RecreateEditor();
    EXPECT_EQ(Editor().GetSize(), (YSize{Editor().minimal_size.width, 700}));
}

TEST_F(MainWindow, ARandomStyleLeavesALiveAnalysisRunning) {
    Begin();
    Effect().ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target);
    ChooseSetting("Random style");
    HeardDb();
    EXPECT_TRUE(Effect().ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target));
}

}  // namespace
