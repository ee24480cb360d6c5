/*
 * Drives the preset window as a user would and reads the results back from the list, the button's
 * text and a gain. The helpers pair an action with a wait for its effect, so that the next one
 * doesn't meet a window that is still coming or going. The first test stores two presets, renames,
 * reorders, replaces and steps through them, then loads the project into a new instance; the
 * second takes a folder out through a file and back in.
 */
#include <gmock/gmock.h>

#include "journeys/journey.h"
#include "support/paths.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/rows/tree_control.h"

// The plug-in's presets, in both editions.

namespace {

class PresetsJourney : public Journey, public testing::WithParamInterface<std::string> {
protected:
    PresetsJourney() : Journey(PLUGINS "/" + GetParam()) {
        Loop(Plain());
        Open();
    }

    // Each answers the box that the button raises, and waits until that has gone.
    void Answer(const YString& button, const std::string& text) {
        const YString box = Raise(button);
        // Selects what the box already holds, so that the typed name replaces it instead of
        // joining it.
        User("key ctrl+a");
        Type(text);
        Leave(box, "Return");
    }
    void Agree(const YString& button) {
        Click(button);
        WaitFor("the question", [&] { return Says("Are you sure"); });
        Click("Button0");
        // The next question has the same words and the same button, so it could be mistaken for
        // this one if this one were still there.
        WaitFor("the end of the question", [&] { return !Says("Are you sure"); });
    }
    void AddPreset(const std::string& name) {
        Raise("listbox_add");
        Click("Editor");
        User("key ctrl+a");
        Type(name);
        Click("Ok");
        // Adding closes the preset window too, so a test must raise it again before it touches the
        // list.
        WaitFor("the end of the window", [&] { return !HasDialog(); });
    }
    void ClickFolder(int row) {
        Click(At("tree", [row](YControl& control) {
            auto& tree = static_cast<YTreeControl&>(control);
            return tree.GetItemRect(tree.GetRowItem(row)).Center();
        }));
    }

    void AwaitName(const std::string& name) {
        WaitFor(name, [&] { return Shows("PresetsButton") == name; });
    }
    void AwaitRows(const std::vector<std::string>& names) {
        const auto has_them = [&](YListBox& list) {
            // Length and order count as well as the names, so an empty argument waits for an empty
            // list.
            return std::ranges::equal(list.AllItems(), names, {}, [](auto& row) { return row->GetText().UTF8(); });
        };
        WaitFor(testing::PrintToString(names), [&] { return Ask<YListBox>("listbox", has_them); });
    }
    void AwaitGain(double value) {
        WaitFor("the preset's gain", [&] { return std::abs(Value("Gain 6") - value) < 1e-4; });
    }
};

TEST_P(PresetsJourney, PresetsAreKeptInAFolderAndTheProjectRemembersTheName) {
    Click("PresetNext");
    AwaitName("Default");
    Raise("PresetsButton");
    Photograph("presets");
    Answer("tree_add", "Mine");
    AwaitRows({});
    Set("Gain 6", 0.75);
    AddPreset("First");
    AwaitName("First");
    Set("Gain 6", 0.25);
    Raise("PresetsButton");
    AddPreset("Second");

    Raise("PresetsButton");
    Answer("listbox_rename", "Other");
    AwaitRows({"First", "Other"});
    // Drags the second row onto the first. "First" then stands in row 1, where the double click
    // below loads it.
    Press(AtItem("listbox", 1));
    User(XDesktop::MoveTo(AtItem("listbox", 0)) + "mouseup 1");
    AwaitRows({"Other", "First"});
    Click(AtItem("listbox", 1), 1, 2);
    AwaitName("First");
    AwaitGain(0.75);
    Set("Gain 6", 0.625);
    Agree("replace");
    WaitFor("the end of the window", [&] { return !HasDialog(); });
    // Stepping away to 0.25 and back shows that "First" was overwritten: its old content would
    // bring 0.75 again.
    Click("PresetPrevious");
    AwaitName("Other");
    AwaitGain(0.25);
    Click("PresetNext");
    AwaitGain(0.625);

    const auto project = plugin->Save();
    Close();
    NewInstance();
    plugin->Load(project);
    Open();
    AwaitName("First");
    Close();
    // The editor is closed here, so the step from "First" back to "Other" has to work without it.
    Trigger("previous");
    AwaitGain(0.25);
}

TEST_P(PresetsJourney, AFolderIsExportedDeletedAndImportedElsewhere) {
    Raise("PresetsButton");
    Answer("tree_add", "Mine");
    AddPreset("Kept");
    Raise("PresetsButton");
    const YString exporting = Raise("export");
    Click("filename");
    Type("mine");
    Leave(exporting, "Return");
    WaitFor("the file", [&] { return std::filesystem::exists(home / "mine.ypresets"); });
    Agree("listbox_delete");
    AwaitRows({});
    Answer("tree_rename", "Yours");

    Raise("import");
    Click(AtItem("FileList", 0));
    Agree("ok");
    ClickFolder(1);
    AwaitRows({"Kept"});
    Photograph("presets-imported");
    Agree("tree_delete");
    EXPECT_TRUE(Soon([&] { return Ask<YTreeControl>("tree", std::mem_fn(&YTreeControl::GetRowCount)) == 1; }));
}

// A test's name may hold just letters, digits and underscores, so the library's name is cut at the
// dot: "Veltrim.vst3" becomes "Veltrim".
INSTANTIATE_TEST_SUITE_P(, PresetsJourney, testing::Values("Veltrim.vst3", "VeltrimLinearPhase.so"),
                         [](const auto& library) { return library.param.substr(0, library.param.find('.')); });

}  // namespace
