/*
 * Opens the adapter's editor for a probe plug-in and checks which panels exist and how they are
 * placed. Each test calls Begin once with its features and options; this creates the plug-in,
 * installs a hosting that knows how to build the editor, and opens it. After that the controls are
 * looked up by name.
 */
#include "editor/adapter/adapter_editor.h"

#include "editor/hosting/editor_hosting.h"
#include "editor/shell/initialize_windows.h"
#include "support/plugins/probe_effect.h"
#include "support/screen/screen_test.h"

namespace {

// What other products may ask of the adapter's editor.
class AdapterEditor : public ScreenTest {
protected:
    AdapterEditor() : ScreenTest(YMakeWindowsServices()) {}

    void Begin(const YPluginFeatures& features, const YEditorOptions& options) {
        plugin.emplace(ProbeEffect::Interface, YString("Probe"), YString("Probe"), features);
        plugin->InitProcessing();
        plugin->EditorLayout().right_panel_collapsed = false;
        // Captures the options by value, since the hosting keeps this function beyond the end of
        // Begin, where the reference would no longer be valid.
        const auto build = [=, this](YControl& window) {
            auto editor = std::make_unique<YAdapterEditor>(*plugin, window, options);
            editor->CreateEditor();
            return editor;
        };
        plugin->SetEditorHost(std::make_unique<YEditorHosting>(*plugin, YEditorHosting::Recipe{[] {}, build}));
        ASSERT_TRUE(plugin->EditorHost()->Open(0));
        Tick(2);
        Screenshot(testing::UnitTest::GetInstance()->current_test_info()->name());
    }

    std::optional<YAudioEffectPluginToAudioPluginAdapter> plugin;
};

TEST_F(AdapterEditor, WithoutTheStandardLayoutThereAreOnlyTheParameters) {
    Begin({.multi_parameters = 4}, {.standard_layout = false});
    EXPECT_TRUE(Look("MainPluginParameters"));
    EXPECT_FALSE(Look("RightPanel") || Look("MultiLFOContainer"));
}

TEST_F(AdapterEditor, NineMultiParametersGetAColumnOfTheirOwn) {
    // Stands for a product's own controls and fills the container that it is given.
    const auto add = [](YControl& container) { container.SetClientControl(&container.Add<YControl>("Own")); };
    Begin({.modulators = 4, .multi_parameters = 9, .arpeggiator = true},
          {.splitter = false, .add_user_controls = add, .modulation_in_left_panel = true});
    EXPECT_FALSE(Look("LeftRightSplitter") || Look("MultiLFOContainer_MultiParameters"));
    EXPECT_TRUE(Look("LeftPanel_MultiLFOContainer_LFOs"));
    EXPECT_GT(At("MultiParameters").x, At("RightPanel").x);
}

TEST_F(AdapterEditor, AllMetersStandInOrder) {
    Begin({.modulators = 1}, {.meters = {true, true, true, true, true, true, true, true, true, true, true}});
    int last = 0;
    for (const char* meter : {"In", "Side", "Out", "True", "M", "S", "Width", "LU", "LU-R", "R", "G"}) {
        const int x = At("Meters_" + YString::Widen(meter)).x;
        // The exchange returns the previous position and stores the current one, so each meter
        // must lie strictly to the right of the one before.
        EXPECT_LT(std::exchange(last, x), x) << meter;
    }
    EXPECT_TRUE(plugin->MeterFeed().Tap(YMeterFeed::kOutputTruePeak).IsLive());
    EXPECT_FALSE(plugin->MeterFeed().Tap(YMeterFeed::kInputTruePeak).IsLive());
}

}  // namespace
