/*
 * Times two uses of a library of 1,000 presets against fixed goals: opening the preset window
 * through one screen tick, and stepping to the next preset. Both build the library through the
 * same fixture, which fills it before the timing starts.
 */
#include "audio/adapter/effect_adapter.h"
#include "audio/formats/shell/create_plugin.h"
#include "base/core/text/format.h"
#include "bench.h"
#include "support/screen/screen.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/gui/windows.h"
#include "ui/styles/textured/textured_style.h"

namespace {

// A file of a thousand of the plug-in's presets in one folder, and an owner whose load costs nothing.
struct ThousandPresets {
    ThousandPresets() {
        YXMLItem preset(kYPresetElement);
        static_cast<YAudioEffectPluginToAudioPluginAdapter&>(*CreatePluginObject()).StorePreset(preset);
        // One preset's content is stored 1,000 times under different names, from "Lead vocal 0" to
        // "Lead vocal 999".
        YPresetLibrary("Bench").Change([&](YXMLItem& root) {
            for (int i = 0; i < 1000; ++i) YAddPreset(root, preset).SetAttribute("name", YFormat("Lead vocal {0}", i));
        });
    }

    Screen screen;
    const YPresetOwner owner = YPresetOwner::Storing([](const YStoreContext&) {});
};

const Benchmark window("presets: read 1,000 and paint their window", [](const std::string& name) {
    ThousandPresets presets;
    YWindows::CreateInstance({.make_style = YCreateStyle});
    YWindow editor(nullptr, "Editor", "Editor");
    editor.Show();
    // The controls are built and destroyed inside the timed part, so both count towards the result
    // along with showing the window.
    const auto open = [&] {
        YPresetControls controls(editor, "Bench", presets.owner);
        controls.ShowPresetWindow();
        presets.screen.Tick();
    };
    Report(name, {BestSeconds(open), 0.1}, "the goal", "ms", 1e-3);
});

const Benchmark next("presets: the next of 1,000", [](const std::string& name) {
    const ThousandPresets presets;
    // The manager is made once, outside the timed part, and each run steps on from where the
    // previous one left it.
    YPresetManager manager("Bench", presets.owner);
    Report(name, {BestSeconds([&] { manager.LoadNextPreset(1); }), 0.01}, "the goal", "ms", 1e-3);
});

}  // namespace
