#include <gmock/gmock.h>

#include <iomanip>
#include <sstream>

#include "base/core/exception.h"
#include "base/core/system_path.h"
#include "base/platform/file_lock.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/files/documentation.h"
#include "editor/shell/documentation_timer.h"
#include "editor/shell/services_test.h"
#include "support/paths.h"
#include "support/screen/help_check.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/prompts/edit_text_dialog.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/prompts/progress_window.h"
#include "ui/controls/rows/string_list_with_tree.h"
#include "ui/controls/scrolling/scroller.h"
#include "ui/dialogs/color/color_editor.h"
#include "ui/dialogs/files/directory_dialog.h"
#include "ui/dialogs/files/file_dialog.h"
#include "ui/dialogs/help/pdf_manual.h"
#include "ui/dialogs/note_window.h"
#include "ui/dialogs/styles/style_configuration.h"
#include "ui/dialogs/styles/style_wizard.h"
#include "ui/gui/caption_button.h"
#include "ui/gui/documentation/documentation_context.h"
#include "ui/gui/documentation/help_text.h"
#include "ui/gui/documentation/html.h"
#include "ui/gui/documentation/manual.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/markup/stml.h"

namespace {

namespace fs = std::filesystem;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

constexpr char kWindow[] = R"(
<window help="&lt;name>Fade&lt;/name> fades." caption="Fade" captiontype="normal" minclientsizex="400"><vertical>
  <control id="In" caption="In &lt;1>" collapsable="1" collapsed="1"><vertical>
    <tracker id="Time #1" help="&lt;name>Time&lt;/name> in &#181;s."><value type="timems"/></tracker>
  </vertical></control>
  <button id="Reset" text="Reset" help="&lt;name>&lt;img icon=reset> button&lt;/name> resets."/>
  <button id="Plain" text="Plain"/>
</vertical></window>)";

// A window with help, and a desktop whose programs the test supplies.
class Help : public ServicesTest {
protected:
    Help() {
        fs::create_directories(programs);
        Supply("xdg-open", "echo \"$1\" > " + (programs / "opened").string());
        setenv("PATH", (programs.string() + ":" + path_).c_str(), 1);
        Load(window, kWindow);
        Open(window);
    }
    ~Help() override { setenv("PATH", path_.c_str(), 1); }

    void Supply(const std::string& program, const std::string& script) {
        std::ofstream(programs / program) << "#!/bin/sh\n" << script << "\n";
        fs::permissions(programs / program, fs::perms::owner_all);
    }
    std::string Opened() {
        WaitUntil([&] { return Contents(programs / "opened").ends_with("\n"); });
        return Contents(programs / "opened");
    }
    std::string Output(const std::string& command) {
        EXPECT_EQ(std::system((command + " > " + (programs / "output").string()).c_str()), 0);
        return Contents(programs / "output");
    }
    std::string ShownText() {  // in the help box
        YString words;
        YStringList lines;
        Find<YControlContent>("viewer_static").GetContent().Data().markup->PlainText().Split('\n', lines);
        for (const YString& line : lines) words += line.IsEmpty() ? YString() : line + " ";
        return words.UTF8();
    }
    YControl& HelpButton() { return *window.Children().back()->Children().back(); }  // the last of the caption strip
    void ClickHelpWithAllModifiers() {
        Hold(YKeyFlag::Modifiers);
        Click(HelpButton());
        Hold(0);
    }

    const std::string path_ = std::getenv("PATH");
    const fs::path programs = DataFolder() / "bin";
    const fs::path folder = YGetUserDataPath("Documentations/Fade").UTF8();
    YWindow window{nullptr, "Korvane Fade", "Fade"};
};

TEST(HelpAsHtml, TagsAreConvertedAndIconsGiveWayToWords) {
    const std::pair<std::string, std::string> kCases[] = {
        {"<NAME>A</Name><p>b</p><l1>c</l1><b>", "<span class=\"name\">A</span><br />b<h3>c</h3><b>"},
        {"<img icon=ok> accepts", "This accepts"},
        {"<img icon=ok> Accepts <IMG ICON=x> 2", " Accepts  2"},
        {"See <img icon=ok>", "See This"},
        {"Cut <img icon=ok", "Cut This"},
    };
    for (const auto& [markup, html] : kCases) {
        YString text = YSTMLToHTML(YString::Widen(markup));
        YRemoveIconReferences(text);
        EXPECT_EQ(text.UTF8(), html);
    }
}

TEST_F(Help, EveryTopicThatTheCodeNamesIsBuiltInAndParses) {
    const fs::path sources = fs::path(PROJECT_FOLDER) / "src";
    const std::string names = Output("grep -rohE '\"(F|FM|FA|E|A|D)_[A-Za-z_]+\"' " + sources.string());
    std::istringstream lines(names + "\"Veltrim\"\n");
    int count = 0;
    for (std::string topic; lines >> std::quoted(topic); ++count) {
        const YString text = YLoadDocumentation(YString::Widen(topic));
        EXPECT_GT(text.Length(), 40) << topic;
        EXPECT_NO_THROW(YContent::FromSTML(text)) << topic;
    }
    EXPECT_GT(count, 20);
}

TEST_F(Help, AControlTellsItsMeaningWhatItHoldsAndItsUsage) {
    Find("In").SetCollapsed(false);
    EXPECT_THAT(YControlHelp(Find("Time #1")).markup.UTF8(),
                ContainsRegex("Control meaning.*<name>Time.*<p/>.*General control usage.*<li>"));
    EXPECT_THAT(YControlHelp(Find("In")).markup.UTF8(),
                testing::AllOf(ContainsRegex("<name>Time.*press F1"), Not(HasSubstr("usage"))));
    EXPECT_TRUE(YControlHelp(Find("Plain")).markup.IsEmpty());

    Find("Plain").flags.use_parent_help = true;
    const YControlHelp borrowed(Find("Plain"));
    EXPECT_EQ(borrowed.control, &window);
    EXPECT_THAT(borrowed.markup.UTF8(), ContainsRegex("fades.*resets"));
}

TEST_F(Help, WhatAllRowsOfATableSayIsThereOnce) {
    YWindow table(nullptr, "Table", "Table");
    Load(table, "<window><grid columns='2'><button id='Gain1' help='Gain.'/><button id='Solo1' help='Gain. And solo.'/>"
                "<button id='Gain2' help='Gain.'/><button id='Solo2' help='Gain. And solo.'/>"
                "<button id='Mute' help='And solo.'/></grid></window>");
    Open(table);
    Then([&] {
        EXPECT_THAT(ShownText(), testing::StartsWith("Gain. Gain. And solo. And solo. Move mouse"));
        Key(YKey::Escape);
    });
    table.ShowHelp(YHelpReason::Key, &table);
}

TEST_F(Help, OnlyTheButtonSaysThatThereIsNone) {
    MoveTo(At("Plain"));
    Key(YKey::F1);
    Then([&] {
        EXPECT_THAT(Find<YControlContent>("viewer_static").GetContent().GetText().UTF8(), HasSubstr("Sorry"));
        Key(YKey::Escape);
    });
    Find("Plain").OnHelpButtonClick();
}

TEST_F(Help, F1OverALabelExplainsItsControlAndOverATextWhatLiesAroundIt) {
    YWindow labelled(nullptr, "Labelled", "Labelled");
    Load(labelled, "<window help='Around.'><top><label id='Label' text='Time'/><button id='Time' help='Its own.'/>"
                   "<static id='Text' text='Text'/></top></window>");
    Open(labelled);
    Find("Time").linked_control = &Find("Label");
    for (const auto& [id, help] : {std::pair{"Label", "Its own."}, {"Text", "Around. Its own."}}) {
        Then([&, first_words = help] {
            EXPECT_THAT(ShownText(), testing::StartsWith(first_words));
            Key(YKey::Escape);
        });
        MoveTo(At(YString::Widen(id)));
        Key(YKey::F1);
    }
}

TEST_F(Help, F1ExplainsEveryControlOfEveryDialog) {
    const YFileFilters filters = YMakeFileFilters("Audio files", "wav;mp3");
    YString text, information;
    const std::function<void()> kDialogs[] = {
        [&] { YFileDialog("File", true, "Save", &filters, {}).Ask(&window); },
        [&] { YDirectoryDialog("Folder", "Folder", {}).ShowModal(&window); },
        [&] { YSelectColor(window, "Color", kYWhite, {}); },
        [&] { YNoteWindow(&window, "Note", {}, nullptr).ShowModal(); },
        [&] { YShowStyleConfiguration(&window); },
        [&] { YStyleWizard::Run(YWindows::Get(), &window); },
        [&] { YEditTextDialog::EditText(YString("Name"), text, &window); },
        [&] { YEditTextDialog::EditNameAndInfo(YString("Name"), text, "Information", information, &window); },
        [&] { YMessageDialogWindow::AskQuestion(YString("Really?"), &window); },
        [&] { YStringListBoxWithTreeWindow("List", "List", "All").ShowModal(&window); },
        [&] { window.OnHelpButtonClick(); },
    };
    for (const auto& run : kDialogs) {
        Then([&] {
            EXPECT_TRUE(IsExplained(*TopWindow()));
            TopWindow()->EndModal(YModalValue::Cancel);
        });
        run();
    }
    YProgressWindow progress(YString("Working"), &window, 0, 1, 0, true);
    EXPECT_TRUE(IsExplained(progress));
}

TEST_F(Help, TheBoxLeadsToThePageInTheBrowser) {
    Find("In").SetCollapsed(false);
    Find("Time #1").SetHelp(YLoadDocumentation("E_EqGraph") + "<p><p>" + YLoadDocumentation("A_Equalize"));
    Then([&] {
        Screenshot("help");
        Key(YKey::Escape);
    });
    MoveTo(At("Time #1"));
    Key(YKey::F1);

    Then([&] { Click("Generate"); });
    Click(HelpButton());
    EXPECT_EQ(Opened(), (folder / "index.htm").string() + "\n");
    const std::string page = Contents(folder / "index.htm");
    EXPECT_THAT(page, HasSubstr("<h2>In &lt;1&gt;</h2>"));
    EXPECT_THAT(page, HasSubstr("Used controls"));
    EXPECT_THAT(page, HasSubstr("This button</span> resets"));
    EXPECT_THAT(page, HasSubstr("Time%20%231.png"));
    EXPECT_TRUE(fs::exists(folder / "images/Korvane Fade_In_Time #1.png"));
}

TEST_F(Help, CaptionButtonsAreExplainedUnderTheirOwnTitles) {
    for (const auto& [id, help] : {std::pair{"Named", "<name>Undo</name> undoes."}, {"Nameless", "Redoes."}}) {
        window.AddCaptionButton(std::make_unique<YCaptionButton>(YString::Widen(id), YStdIcon::Reset))
            .SetHelp(YString::Widen(help));
    }
    Tick();
    EXPECT_THAT(YControlHelp(window).markup.UTF8(), ContainsRegex("fades.*undoes.*Redoes.*resets"));
    EXPECT_THAT(Contents(YWriteDocumentationPages(window).UTF8()), ContainsRegex("Undo</h6>.*Nameless</h6>"));
}

TEST_F(Help, WhatIsScrolledOutOfSightGetsNoPicture) {
    YWindow list(nullptr, "List", "List");
    YScroller& scroller = list.Add<YScroller>("Rows");
    scroller.minimal_client_size = {100, 100};
    list.AddLayout<YLayoutTop>().Add(scroller);
    Load(scroller.GetContainer(), "<c><vertical><button id='First' help='One.' minclientsizey='100'/>"
                                  "<button id='Second' help='Two.'/></vertical></c>");
    list.AddLayout<YLayoutTop>().Add(list.Add<YButton>("Below")).minimal_client_size.height = 100;
    Open(list);
    EXPECT_THAT(Contents(YWriteDocumentationPages(list).UTF8()),
                testing::AllOf(HasSubstr("First.png"), HasSubstr("Two."), Not(HasSubstr("Second.png"))));
}

TEST_F(Help, TheManualShowsFoldedPanelsAndSubWindowsAndLeavesAllAsItWas) {
    YWindows::DocumentationMode = patient = true;
    Find<YButton>("Reset").OnGenerateDoc.AddHandler(window, [&](const YOnItemParams<YDocumentationContext*>& run) {
        for (int twice = 0; twice < 2; ++twice) {
            YWindow sub_window(&window, "Curve", "Curve");
            sub_window.SetHelp("Bends it.");
            run.item->DocumentAsSubWindow(sub_window);
        }
    });
    ClickHelpWithAllModifiers();

    const std::string pdf = folder / "Fade_documentation.pdf";
    EXPECT_EQ(Opened(), pdf + "\n");
    const std::string text = Output("pdftotext " + pdf + " -");
    EXPECT_THAT(text, HasSubstr("in \xC2\xB5s."));
    EXPECT_NE(text.find("Bends it."), std::string::npos);
    EXPECT_EQ(text.find("Bends it."), text.rfind("Bends it."));
    EXPECT_THAT(Output("pdfimages -list " + pdf), ContainsRegex("image +" + std::to_string(window.GetSize().width)));
    EXPECT_TRUE(Find("In").IsShownCollapsed());
}

TEST_F(Help, AFailedConversionKeepsTheOldManualAndNamesThePage) {
    Supply("wkhtmltopdf", "for last; do :; done; echo half > \"$last\"; exit 1");
    std::ofstream(folder / "Fade_documentation.pdf") << "old";
    try {
        YGenerateDocumentation(window);
        ADD_FAILURE();
    } catch (const YException& failure) {
        EXPECT_THAT(failure.Message().UTF8(), HasSubstr("index.htm"));
    }
    EXPECT_EQ(Contents(folder / "Fade_documentation.pdf"), "old");
    EXPECT_FALSE(fs::exists(programs / "opened"));
}

TEST_F(Help, NoIdentifierOrLinkLeadsTheWriterOutOfItsFolder) {
    fs::create_directories(programs / "images");
    std::ofstream(programs / "images/precious") << "mine";
    fs::remove(folder);
    fs::create_directory_symlink(programs, folder);
    YWriteDocumentationPages(window);
    fs::remove_all(folder / "images");
    fs::create_directory_symlink(programs / "images", folder / "images");
    YWriteDocumentationPages(window);
    EXPECT_EQ(Contents(programs / "images/precious"), "mine");

    window.SetID("../x");
    EXPECT_THAT(YWriteDocumentationPages(window).UTF8(), HasSubstr("Documentations/.._x/"));
    window.SetID("Korvane ..");
    EXPECT_THROW(YWriteDocumentationPages(window), YException);
}

TEST_F(Help, ScreenshotsAreNumbered) {
    Hold(YKeyFlag::Ctrl | YKeyFlag::Shift);
    for (int twice = 0; twice < 2; ++twice) Click(HelpButton(), YKeyFlag::RightButton);
    YBitmap picture;
    picture.LoadPNGFile(YGetUserDataPath("SCREENSHOTS") + "/Veltrim/Veltrim1.png");
    EXPECT_EQ(picture.Size(), window.GetSize());
}

TEST_F(Help, TheTimerWaitsForTheLockPhotographsEachScreenAndRestoresTheUsersLook) {
    YWindows::DocumentationMode = YWindows::GenerateScreenshots = YWindows::GenerateDocumentation = patient = true;
    YApplyStyleAtRandom();
    const std::string file = Contents(YGetStyleSettingsPath(true).UTF8());
    const std::string look = Setting("MainColor0") + Setting("EditorMode");

    int32_t edit_mode = 0;
    std::vector<int32_t> built;
    YGenerateScreenshotsDocumentationTimer timer({.has_easy_screen = [] { return true; },
                                                  .get_edit_mode = [&] { return edit_mode; },
                                                  .set_edit_mode = [&](int32_t mode) { edit_mode = mode; },
                                                  .recreate_editor = [&] { built.push_back(edit_mode); }});
    const std::string lock_file = YToSystemPath(YGetUserDataPath() + "/!MUTEX.txt");
    auto other_instance = YSystemFileLock::Try(lock_file);
    timer.Prepare(window);
    Wait(70000);
    EXPECT_TRUE(built.empty());

    other_instance.reset();
    std::ofstream{lock_file};  // as a crash leaves it
    Wait(20000);
    EXPECT_THAT(built, testing::ElementsAre(0, 1, 1, 0));
    EXPECT_TRUE(fs::exists(YGetUserDataPath("SCREENSHOTS").UTF8() + "/Veltrim01.png"));
    EXPECT_THAT(Opened(), HasSubstr("Fade_documentation.pdf"));
    EXPECT_FALSE(fs::exists(lock_file));
    EXPECT_EQ(Setting("MainColor0") + Setting("EditorMode"), look);
    EXPECT_EQ(Contents(YGetStyleSettingsPath(true).UTF8()), file);
}

}  // namespace
