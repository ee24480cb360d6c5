/*
 * Takes a user's way through the preset window with real mouse and keyboard input, from the first
 * folder to a reopened project. Input is sent from the test's thread, while the controls are read
 * on the GUI thread by Await and Ask. Each step first waits until its target is shown, enabled and
 * accepts clicks, because the desktop and the plug-in respond with a delay. Presets and settings
 * go into a temporary home folder.
 */
#include <gmock/gmock.h>

#include "adapter/effect_adapter.h"
#include "controls/rows/list_box.h"
#include "controls/rows/tree_control.h"
#include "controls/text/edit.h"
#include "core/threads/gui_thread.h"
#include "desktop/x_desktop.h"
#include "editor/hosting/editor_hosting.h"
#include "eventually.h"
#include "formats/shell/plugin_instance.h"
#include "gui/caption_button.h"
#include "gui/style.h"
#include "gui/windows.h"
#include "screen/control_search.h"
#include "streams/temporary_folder.h"
#include "windowing/window_system.h"

namespace {

// The whole plug-in on a real desktop, worked with xdotool. The test only looks at the controls, to know where they are.
class PresetsOnTheDesktop : public testing::Test {
protected:
    using Texts = std::vector<std::string>;

    // Replaces a previous instance, which is destroyed first. A project is loaded before the
    // editor opens; without one the plug-in starts fresh.
    void OpenProject(const std::vector<uint8_t>& project = {}) {
        instance.emplace(CreatePluginObject);
        if (!project.empty()) instance->LoadFromChunk(project);
        instance->GetEditorSize();  // builds it
        // The wizard is turned off before the editor opens, so that it does not get in the way of
        // the clicks.
        YGuiThread::Call([] { YWindows::OfferStyleWizard = false; });
        ASSERT_TRUE(instance->OpenEditor(0));
    }
    // Asks on the GUI thread until the condition holds. It throws on failure, as an assertion
    // would only leave this helper and let the journey go on.
    static void Await(const std::string& what, const std::function<bool()>& condition) {
        if (!Eventually([&] { return YGuiThread::Ask(condition); })) throw std::runtime_error("In vain: " + what);
    }

    // --- on the GUI thread ---
    YControl& Editor() { return *static_cast<YEditorHosting*>(instance->Plugin().EditorHost())->Window(); }
    // The id must exist: the result of the search is dereferenced without a check.
    YCaptionButton& InCaption(const YString& id) {
        return **std::ranges::find(Editor().CaptionButtons(), id, &YCaptionButton::GetID);
    }
    static YControl* Look(const YString& path) {  // in the window that has the keyboard
        for (YControl* window : YWindows::Get().Windows()) {
            if (window->IsOSWindowVisible() && window->WindowHasFocus() && window->IsInputAllowed()) {
                return SearchControl(*window, path.UTF16());
            }
        }
        return nullptr;
    }
    static bool ClicksCount() { return !YWindows::Get().WindowSystem().IsSwallowingClicks(); }
    // Only builds the command; the mouse moves when the caller passes it to User, usually with a
    // click added.
    static std::string MoveTo(YControl& control, const YRect& part) {
        const YPoint point = control.GetScreenOrigin() + part.Center();
        return XDesktop::MoveTo({point.x, point.y});
    }

    // --- the user ---
    static std::string Aim(const YString& path, int row = -1) {
        // Filled in by the condition itself, in the same visit to the GUI thread that found the
        // control ready, so position and state belong together.
        std::string command;
        Await(path.UTF8(), [&] {
            YControl* control = Look(path);
            if (!control || !control->IsEnabled() || !ClicksCount()) return false;
            auto* tree = dynamic_cast<YTreeControl*>(control);
            // Without a row the middle of the visible part is taken. With one, the control must be
            // a tree or a list box, as whatever is not a tree is treated as a list.
            command = MoveTo(*control, row < 0 ? control->GetVisibleRect()
                                       : tree  ? tree->GetItemRect(tree->GetRowItem(row))
                                               : static_cast<YListBox*>(control)->GetItemRect(row));
            return true;
        });
        return command;
    }
    static void Click(const YString& path, int row = -1) { XDesktop::User(Aim(path, row) + "click 1"); }
    void ClickInCaption(const YString& id) {
        Await("the editor", [&] { return Editor().WindowHasFocus() && ClicksCount(); });
        // Only the position is determined on the GUI thread. The click is sent from outside, which
        // leaves that thread free to handle it.
        XDesktop::User(YGuiThread::Ask([&] {
                           YControl& button = *Editor().GetStyle().GetCaptionButtonControl(InCaption(id));
                           return MoveTo(button, button.GetVisibleRect());
                       }) +
                       "click 1");
    }
    static void Answer(const std::string& text, const YString& edit = "Editor", const YString& ok = "Ok") {
        // Ctrl+A selects the old text, so typing replaces it. The text must have arrived in the
        // field before the button is clicked.
        XDesktop::User(Aim(edit) + "click 1 key ctrl+a type --delay 0 " + text);
        Await(text, [&] { return static_cast<YEdit*>(Look(edit))->GetText().UTF8() == text; });
        Click(ok);
    }

    // --- what is seen ---
    void AwaitName(const std::string& name) {
        Await(name, [&] { return InCaption("PresetsButton").content.GetText().UTF8() == name; });
    }
    // Compares names and order. An empty list of names waits for a list without rows.
    static void AwaitRows(const Texts& names) {
        Await(testing::PrintToString(names), [&] {
            const auto* list = static_cast<YListBox*>(Look("listbox"));
            return list &&
                   std::ranges::equal(list->AllItems(), names, {}, [](auto& row) { return row->GetText().UTF8(); });
        });
    }
    static void Photograph(const std::string& name) {
        if (const char* folder = std::getenv("SCREENSHOTS")) XDesktop::Photograph(folder + ("/" + name + ".png"));
    }

    XDesktop& desktop = XDesktop::Get();
    // The folder must come before the settings that use its path, and the instance last: members
    // are destroyed in reverse, so the plug-in goes while its folder still exists.
    TemporaryFolder home;
    EnvironmentSetting user{"HOME", home.path}, data{"XDG_DATA_HOME", home.path / "data"};
    std::optional<YPluginInstance> instance;
};

TEST_F(PresetsOnTheDesktop, AUserKeepsPresetsInAFolderAndFindsTheNameAgainInTheProject) {
    OpenProject();
    ClickInCaption("PresetNext");
    AwaitName("Default");
    ClickInCaption("PresetsButton");
    // Waits for the list to be ready, so that the picture shows the finished window. The mouse
    // does not move.
    Aim("listbox");
    Photograph("desktop_presets");
    Click("tree_add");
    Answer("Mine");
    AwaitRows({});
    Click("listbox_add");
    Answer("First");
    AwaitName("First");
    ClickInCaption("PresetsButton");
    Click("listbox_add");
    Answer("Second");
    AwaitName("Second");

    ClickInCaption("PresetsButton");
    Click("listbox_rename");
    Answer("Other");
    AwaitRows({"First", "Other"});
    // Both positions are determined before the mouse moves. Dragging the second row onto the first
    // swaps the two.
    XDesktop::User(Aim("listbox", 1) + "mousedown 1 " + Aim("listbox", 0) + "mouseup 1");
    AwaitRows({"Other", "First"});
    // Exported before the deletion, so the file holds both presets in their new order and can
    // bring back the deleted one below.
    Click("export");
    Answer("mine", "filename", "ok");
    Click("listbox_delete");
    // Confirms the deletion in the box that has opened.
    Click("Button0");
    AwaitRows({"First"});
    EXPECT_THAT(home.Stored("mine.ypresets"), testing::ContainsRegex("\"Other\".*\"First\""));

    Click("import");
    Click("FileList", 0);
    Click("ok");
    Click("Button0");
    // The imported folder has to be chosen in the tree before its two presets show.
    Click("tree", 1);
    AwaitRows({"Other", "First"});
    Click("listbox", 1);
    Click("load");
    AwaitName("First");
    Click("replace");
    Click("Button0");
    // Going back from First, the second row, leads to Other.
    ClickInCaption("PresetPrevious");
    AwaitName("Other");

    std::vector<uint8_t> project;
    ASSERT_TRUE(instance->StoreToChunk(project));
    // A new instance knows the project only, and the name of the preset has to come from there.
    OpenProject(project);
    AwaitName("Other");
    ClickInCaption("PresetsButton");
    Click("tree_delete");
    Click("Button0");
    // Once the folder is deleted, the list shows the eight rows of the root. The list is looked up
    // again each time, as it may be absent while the box closes.
    Await("the root", [] { return Look("listbox") && static_cast<YListBox*>(Look("listbox"))->Count() == 8; });
}

}  // namespace
