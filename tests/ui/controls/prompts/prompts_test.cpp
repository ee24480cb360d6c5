#include <future>

#include "base/core/exception.h"
#include "base/core/threads/thread.h"
#include "support/eventually.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/progress_bar.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/containers/collapsable_container.h"
#include "ui/controls/prompts/background_work.h"
#include "ui/controls/prompts/edit_text_dialog.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/prompts/progress_window.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/values/selector.h"
#include "ui/controls/window_test.h"

namespace {

class Prompts : public WindowTest {
public:
    Prompts() { Open(*window); }
    YString TextOf(const YString& id) { return Find<YControlContent>(id).GetContent().GetText(); }
};

TEST_F(Prompts, AQuestionWantsItsAnswerAndEnterGivesTheDefaultOne) {
    for (const bool yes_is_default : {true, false}) {
        Then([&] {
            EXPECT_EQ(TopWindow()->GetCaptionText(), u"Question");
            Key(YKey::Escape);
        });
        Then([&] { Key(YKey::Return); });
        EXPECT_EQ(YMessageDialogWindow::AskQuestion("Sure?", window.get(), yes_is_default), yes_is_default);
    }
    Then([&] { Click("Button0"); });
    EXPECT_TRUE(YMessageDialogWindow::AskQuestion("Sure?", nullptr, false));
}

TEST_F(Prompts, ALongErrorWrapsAsPlainTextWithoutTheBusyCursor) {
    YString message;
    for (int i = 0; i < 60; ++i) message += "<b broken ";
    const YBusyCursor busy;
    Then([&] {
        EXPECT_FALSE(YWindows::Get().GetOverrideCursor());
        EXPECT_LT(TopWindow()->GetSize().width, window->GetWorkArea().Width() * 3 / 4);
        YControl& info = Find("Info");
        EXPECT_GE(info.GetVisibleRect().Height(),
                  info.ComputeOuterPlasticSize(YPlastic::HeightForWidth, info.GetSize().width));
        Key(YKey::Escape);
    });
    YMessageDialogWindow::ShowError({message, TextVCenter | TextSingleLine}, window.get());
    EXPECT_EQ(YWindows::Get().GetOverrideCursor(), YStdCursor::Wait);
}

TEST_F(Prompts, ACommandThatFailsSaysSoWhateverItThrows) {
    const struct {
        std::function<void()> command;
        YString text;
    } cases[] = {
        {[] { throw YException("No such preset."); }, "No such preset."},
        {[] { throw std::bad_alloc(); }, "Out of memory."},
        {[] { throw std::runtime_error("Disk error"); }, "Disk error"},
    };
    for (const auto& each : cases) {
        bool shown = false;
        Then([&] {
            shown = true;
            EXPECT_EQ(TextOf("Info"), each.text);
            Key(YKey::Escape);
        });
        YRunCommand(*window, each.command);
        EXPECT_TRUE(shown) << each.text.UTF8();
    }
}

TEST_F(Prompts, LongHelpScrollsInAWindowThatFitsTheScreen) {
    YString text;
    for (int i = 0; i < 300; ++i) text += "Some words on this control.<p>";
    Then([&] {
        EXPECT_LT(TopWindow()->GetSize().height, window->GetWorkArea().Height() * 3 / 4);
        EXPECT_TRUE(Find("vscrollbar").IsEnabled());
        EXPECT_LT(At("Generate").x, At("okbutton").x);
        Click("Generate");
    });
    EXPECT_TRUE(YMessageDialogWindow::ShowHelpWithBrowserButton(YContent::FromSTML(text), window.get()));
}

TEST_F(Prompts, OnlyOkReplacesTheTexts) {
    YWindows::CloseOnDeactivate = true;
    YString name = "Old", information = "Notes";
    Then([&] { Type("New"), Click("Cancel"); });
    EXPECT_FALSE(YEditTextDialog::EditText("Name", name, window.get()));
    EXPECT_EQ(name, u"Old");

    Then([&] {
        EXPECT_EQ(Find("Editor").GetCaptionText(), u"Name");
        Type("New");
        Key(YKey::Tab);
        Key(YKey::End);
        Type("!");
        ClickOtherProgram();  // to look something up
        Click("Ok");
    });
    EXPECT_TRUE(YEditTextDialog::EditNameAndInfo("Name", name, "Information", information, window.get(), "Preset"));
    EXPECT_EQ(name, u"New");
    EXPECT_EQ(information, u"Notes!");
}

TEST_F(Prompts, AreAnsweredWithTheMouseAloneByTheirKeyboard) {
    YString name = "Old";
    Then([&] {
        Click("Spacebar");
        Click("Enter");
    });
    EXPECT_TRUE(YEditTextDialog::EditText("Name", name, window.get()));
    EXPECT_EQ(name, u" ");
}

TEST_F(Prompts, GrowForTheFurtherKeysAndShrinkWithoutThem) {
    const auto unfold_and_fold = [&] {
        const YControl& prompt = *TopWindow();
        const YSize folded = prompt.GetSize();
        YButton& button = Find<YCollapsableContainer>("RightPanel").GetButton();
        Click(button);
        Tick();
        const YControl& keys = Find("SpecChar");
        EXPECT_EQ(keys.GetVisibleRect().Size(), keys.GetSize());
        EXPECT_GE(prompt.GetSize().width, folded.width + keys.GetSize().width);
        Click(button);
        EXPECT_EQ(prompt.GetSize(), folded);
        Key(YKey::Escape);
    };
    YString name, information;
    Then(unfold_and_fold);
    YEditTextDialog::EditText("Name", name, window.get());
    Then(unfold_and_fold);
    YEditTextDialog::EditNameAndInfo("Name", name, "Information", information, window.get());
}

TEST_F(Prompts, OneThatWasLeftInACornerIsWhollyOnTheScreenAfterALargerZoom) {
    const YRect screen = window->GetWorkArea();
    const auto ask = [&](const std::function<void(YControl&)>& before_leaving) {
        Then([&] {
            before_leaving(*TopWindow());
            Key(YKey::Escape);
        });
        YString name, information;
        YEditTextDialog::EditNameAndInfo("Name", name, "Information", information, window.get());
    };
    ask([&](YControl& prompt) { prompt.MoveWindow(screen.BottomRight()); });
    Style().zoom_percent = 150;
    ask([&](YControl& prompt) { EXPECT_TRUE(screen.Contains(prompt.GetRect())); });
}

TEST_F(Prompts, AModelessOneAnswersOnceAndMayBeDeletedByItsHandler) {
    std::vector<YString> answers;
    std::unique_ptr<YEditTextDialog> dialog;
    const auto handler = [&](const YString& text) {
        dialog.reset();
        answers.push_back(text);
    };
    dialog = YEditTextDialog::EditMultiLineTextModeless("Notes", "Two\nlines", *this, handler);
    Key(YKey::Escape);
    dialog =
        YEditTextDialog::EditTextModeless("Number", "1", *this, handler, window.get(), {}, YCharFilter::IntegerFilter);
    Type("4x2");
    Key(YKey::Return);
    EXPECT_EQ(answers, std::vector<YString>{"42"});
}

TEST_F(Prompts, ProgressEstimatesTheTimeAndThrowsOnceCancelled) {
    YProgressWindow progress("Analysing", window.get(), 0, 10, 0, true);
    progress.Show();
    Wait(30000);
    progress.SetProgress(5);
    progress.SetProgress(std::nan(""));
    EXPECT_EQ(TextOf("Statistics"), u"Elapsed: 0 min, 30 sec\nEstimated: 1 min, 0 sec\nRemaining: 0 min, 30 sec");
    progress.SetProgressAndText("Matching", 0, 1, 7);
    EXPECT_EQ(Find<YProgressBar>("progress").GetPosition(), 1);

    Key(YKey::Escape);
    Then([&] { Key(YKey::Return); });  // "No"
    Click("cancel");
    EXPECT_NO_THROW(progress.SetProgress(0.5));
    Then([&] { Click("Button0"); });
    Click("cancel");
    EXPECT_NO_THROW(progress.Actualise());
    EXPECT_THROW(progress.SetProgress(0.6), YException);
}

TEST_F(Prompts, AModalProgressDropsNoClickInAnotherWindow) {
    YWindow other(nullptr, "Other", "Other");
    auto& slots = other.Add<YSelector>("slots");
    for (const char* name : {"A", "B"}) slots.AddItem(YString::Widen(name));
    other.SetClientControl(&slots);
    Open(other);

    YProgressWindow progress("Listening", window.get(), 0, 10, 0, true);
    int ticks = 0;
    YTimer clock([&] {
        if (++ticks == 2) return progress.EndModal(YModalValue::Ok);
        MoveTo(At(slots, slots.GetItemRect(1).Center()));
        const YPixelPoint pointer = desktop.pointer.on_screen;
        const YPixelRect rect = Native(other).Rect();
        desktop.events.push_back({.kind = YDisplayEvent::Kind::ButtonDown,
                                  .window = &Native(other),
                                  .position = {pointer.x - rect.x, pointer.y - rect.y},
                                  .on_screen = pointer,
                                  .button = YKeyFlag::LeftButton});
        progress.SetProgress(5);
    });
    clock.Start(1000);
    progress.ShowModal();
    EXPECT_EQ(slots.GetSelection(), 1);
}

// As from a dead network mount.
TEST_F(Prompts, WhoeverCancelsALoadDoesNotWaitForItsEnd) {
    std::promise<void> mount;
    std::atomic<int> loaded = 0;
    const auto answer = mount.get_future().share();
    const auto result = std::make_shared<YString>();
    const auto load = [&loaded, answer, result](const YReportProgress&) {
        answer.wait();
        ++loaded;
        return result;
    };
    for (int i = 0; i < 3; ++i) {
        YGuiThread::Post([&] {
            EXPECT_TRUE(Look("progress"));
            Then([&] { Click("Button0"); });
            Click("cancel");
        });
        EXPECT_THROW(YLoadInBackground("Loading", *window, load), YException);
        EXPECT_FALSE(Look("progress"));
    }
    EXPECT_EQ(loaded, 0);
    mount.set_value();
    EXPECT_TRUE(Eventually([&] { return result.use_count() == 2; }));  // here and in `load`
    EXPECT_EQ(YLoadInBackground("Loading", *window, load), result);
}

TEST_F(Prompts, WhoeverCancelsAnExportWaitsForItsEnd) {
    std::atomic<bool> begun = false, ended = false;
    YGuiThread::Post([&] {
        EXPECT_TRUE(Eventually([&] { return begun.load(); }));  // else it never would
        YModalRun::CancelAll();
    });
    EXPECT_THROW(YRunInBackground("Saving", *window,
                                  [&](const YReportProgress&) {
                                      begun = true;
                                      Eventually(YThread::IsCurrentAskedToStop);
                                      std::this_thread::sleep_for(std::chrono::milliseconds(50));
                                      ended = true;
                                  }),
                 YException);
    EXPECT_TRUE(ended);
}

TEST_F(Prompts, ProgressEndsWhenTheEditorGoes) {
    YProgressWindow progress("Analysing", window.get(), 0, 1, 0, false);
    progress.Show();
    EXPECT_EQ(Look("cancel"), nullptr);
    YModalRun::CancelAll();
    window.reset();
    EXPECT_THROW(progress.SetProgress(0.5), YException);
}

}  // namespace
