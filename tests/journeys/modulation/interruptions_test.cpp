/*
 * Interrupts the editor while a window or menu is open, once for each scene in a table. A scene is
 * a function that clicks its way through the fixture until its window is there; the one test then
 * loads a project, closes the editor or deletes the plugin under it. The outcome is judged by
 * counting the windows shown on the desktop, so nothing else may open or close one there
 * meanwhile. Each click that should open something waits for that count to grow before the next
 * one.
 */
#include "journeys/modulation/modulation_journey.h"

// What a host may do at any time, while the sound plays and the user has something open.

namespace {

// Declared ahead because a scene's function takes the fixture, while the fixture takes the scene
// as its parameter.
class Interruption;

struct Scene {
    const char* name;
    // Chooses the plugin: the probe library if true, otherwise the product.
    bool needs_modulators;
    // A plain function pointer, so the lambdas in the table must not capture anything.
    void (*open)(Interruption&);
    bool outlives_a_load = false;  // it shows nothing of the project
};
// The test's name is made from this, so names in the table must be unique and consist of letters,
// digits and underscores.
void PrintTo(const Scene& scene, std::ostream* out) { *out << scene.name; }

class Interruption : public ModulationJourney, public testing::WithParamInterface<Scene> {
public:
    // The looped tone keeps the audio running while the windows come and go.
    Interruption() : ModulationJourney(GetParam().needs_modulators ? kProbe : kProduct) { Loop(Tone(440)); }

    // Each of them opens a window or a menu.
    void Through(std::initializer_list<YString> buttons) {
        for (const YString& button : buttons) Opening([&] { Click(button); });
    }
    // Mode 0 leaves the tab as it is, and an empty list stops at the settings window itself.
    void MultiParameter(std::initializer_list<YString> buttons, int mode = 0) {
        Opening([&] { ClickName(); });
        if (mode != 0) ClickTab("Behaviour_Mode", mode);
        Through(buttons);
    }
    void TypedValue() {
        MultiParameter({});
        Opening([&] { Click(At("Normal_Value"), 1, 2); });
    }
    void ModulatorPresets() {
        Through({"LFOMenu"});
        Choose("Shows modulator presets");
        // Waits for a control instead of a higher count: the menu goes as the presets come, which
        // can leave the number of windows the same.
        WaitFor("the presets", [&] { return IsThere("Presets_YModulators"); });
    }
    void ShapeWindow(int edit_button) {
        Through({"lfo0"});
        Opening([&] { Click(AtEditButton(edit_button)); });
    }
    void AnalysedFile() {
        Through({"lfo0"});
        // Switches the page without opening a window, so it must stay out of Through, which would
        // wait in vain.
        Click("ModeHarmonics");
        Through({"ModeHarmonics_Generator", "File"});
    }
    void Detector() {
        Through({"lfo0"});
        ClickTab("LFOMode_TabSet", 1);
        Through({"Dynamics_Advanced"});
    }
    void DetectorsBand() {
        Detector();
        Click("SideChainEq_Enable");
        // Button 3 is the right one.
        Opening([&] { Click(SideChainHandle(), 3); });
    }

protected:
    std::set<xcb_window_t> ShownOnTheDesktop() {
        std::set<xcb_window_t> shown;
        // Children of the root are the top-level windows; what is embedded in the editor does not
        // count.
        for (const xcb_window_t each : desktop.Children(desktop.Connection().root)) {
            if (desktop.IsShown(each)) shown.insert(each);
        }
        return shown;
    }
    bool SoonShown(size_t windows) {
        // Equality catches a window too many as well as one too few. A menu that vanished but
        // still held the pointer would keep clicks from everything else, hence the second
        // condition.
        return Soon([&] { return ShownOnTheDesktop().size() == windows && !desktop.IsPointerGrabbed(); });
    }

private:
    void Opening(const std::function<void()>& gesture) {
        // Counted before the gesture, or a window that opens quickly would already be included.
        const size_t before = ShownOnTheDesktop().size();
        gesture();
        WaitFor("one more window", [&] { return ShownOnTheDesktop().size() > before; });
    }
};

constexpr int kBanks = 3;

// clang-format off
const Scene kScenes[] = {
    {"LearnMenu",          false, [](Interruption& user) { user.Through({"multiparam0_Menu"}); }, true},
    {"Selector",           false, [](Interruption& user) { user.MultiParameter({"ParameterList_add"}); }},
    {"Shape",              false, [](Interruption& user) { user.MultiParameter({"Normal_Shape"}); }},
    {"Information",        false, [](Interruption& user) { user.MultiParameter({"Info_Info"}); }},
    {"TypedValue",         false, [](Interruption& user) { user.TypedValue(); }},
    {"Presets",            false, [](Interruption& user) { user.MultiParameter({"PresetsButton"}); }},
    {"BankMenu",           false, [](Interruption& user) { user.MultiParameter({"Scroller_1_Process"}, kBanks); }},
    {"AutoGain",           false, [](Interruption& user) { user.MultiParameter({"Auto-gain"}, kBanks); }},
    {"AutoGainsQuestion",  false, [](Interruption& user) { user.MultiParameter({"Auto-gain", "cancel"}, kBanks); }},
    {"MIDIPresets",        false, [](Interruption& user) { user.Through({"MIDI", "PresetsButton"}); }},
    {"ModulatorsMenu",     true,  [](Interruption& user) { user.Through({"LFOMenu"}); }, true},
    {"ModulatorsPresets",  true,  [](Interruption& user) { user.ModulatorPresets(); }, true},
    {"ModulatorsSelector", true,  [](Interruption& user) { user.Through({"lfo0", "ParameterSettings_Parameter"}); }},
    {"ModulatorsShape",    true,  [](Interruption& user) { user.Through({"lfo0", "LFOParameters_Shape"}); }},
    {"RefusedPaste",       true,  [](Interruption& user) { user.Through({"lfo0", "ModulatorPaste"}); }},
    {"DetectorsBand",      true,  [](Interruption& user) { user.DetectorsBand(); }},
    {"CustomShape",        true,  [](Interruption& user) { user.ShapeWindow(0); }},
    {"StepsPresets",       true,  [](Interruption& user) { user.ShapeWindow(1), user.Through({"PresetsButton"}); }},
    {"CustomSample",       true,  [](Interruption& user) { user.Through({"lfo0", "Trackers_Advanced", "Load"}); }},
    {"AnalysedFile",       true,  [](Interruption& user) { user.AnalysedFile(); }},
    {"ArpeggiatorPresets", true,  [](Interruption& user) { user.Through({"Arp", "PresetsButton"}); }},
};
// clang-format on

TEST_P(Interruption, ALoadClosingAndDeletingLeaveNoWindow) {
    // Includes the editor's own window, therefore one less is expected once that is closed or
    // deleted.
    const size_t with_the_editor = ShownOnTheDesktop().size();
    const std::vector<uint8_t> project = plugin->Save();

    GetParam().open(*this);
    ASSERT_TRUE(plugin->Load(project));
    // These stay open through the load by design, so the user dismisses them before the count.
    if (GetParam().outlives_a_load) User("key Escape");
    ASSERT_TRUE(SoonShown(with_the_editor)) << "after the load";
    // Byte for byte: a window that is torn down must not write anything into the loaded project.
    EXPECT_EQ(plugin->Save(), project);

    GetParam().open(*this);
    Close();
    ASSERT_TRUE(SoonShown(with_the_editor - 1)) << "after closing";

    // Puts back what the scene changed, so that its clicks start from the same state again.
    ASSERT_TRUE(plugin->Load(project));
    Open();
    GetParam().open(*this);
    // Without closing first, so the deletion has to take the editor and the scene's window along.
    DeleteInstance();
    EXPECT_TRUE(SoonShown(with_the_editor - 1)) << "after deleting";
}

INSTANTIATE_TEST_SUITE_P(Modulation, Interruption, testing::ValuesIn(kScenes), testing::PrintToStringParamName());

}  // namespace
