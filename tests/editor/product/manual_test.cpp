#include <gmock/gmock.h>

#include <fstream>
#include <set>

#include "audio/formats/shell/create_plugin.h"
#include "audio/formats/shell/korvane_plugin.h"
#include "audio/plugin/audio_plugin.h"
#include "editor/hosting/editor_hosting.h"
#include "editor/shell/initialize_windows.h"
#include "editor/shell/morph_window.h"
#include "editor/shell/surround_window.h"
#include "support/screen/help_check.h"
#include "support/screen/screen_test.h"
#include "support/screenshots.h"
#include "ui/gui/documentation/manual.h"

namespace {

namespace fs = std::filesystem;

// Calls `work` with each value of an attribute.
void ForEachValue(const std::string& text, const std::string& opening, const char* ends,
                  const std::function<void(std::string)>& work) {
    for (size_t at = 0; (at = text.find(opening, at)) != std::string::npos;) {
        at += opening.size();
        work(text.substr(at, text.find_first_of(ends, at) - at));
    }
}

std::vector<YRect> PlacesIn(const YControl& control) {
    std::vector<YRect> places{YRect::At(control.GetWindowOrigin(), control.GetShownSize())};
    for (const YControl* child : control.Children()) {
        if (child->IsVisible()) std::ranges::copy(PlacesIn(*child), std::back_inserter(places));
    }
    return places;
}

// The writer of the manual opens every window of the product.
class Manual : public ScreenTest {
protected:
    Manual() : ScreenTest(YMakeWindowsServices()) {
        YWindows::DocumentationMode = patient = true;
        plugin->InitProcessing();
        EXPECT_TRUE(plugin->EditorHost()->Open(0));
        Tick(2);
    }
    ~Manual() override {
        plugin->EditorHost()->DestroyEditor();
        YWindows::DocumentationMode = false;
    }

    YControl& Editor() { return *static_cast<YEditorHosting*>(plugin->EditorHost())->Window(); }

    std::vector<uint8_t> Project() {
        std::vector<uint8_t> chunk;
        EXPECT_TRUE(plugin->StoreToChunk(chunk));
        return chunk;
    }

    std::unique_ptr<YAudioPlugin> plugin = CreatePluginObject();
};

TEST_F(Manual, ItHasEveryWindowWithItsPicturesAndF1ExplainsEveryControl) {
    const std::vector<uint8_t> project = Project();
    const std::vector<YRect> places = PlacesIn(Editor());
    std::set<std::string> inspected;
    YTimer inspector([&] {
        for (YControl* window : YWindows::Get().Windows()) {
            if (!inspected.insert(window->GetID().UTF8()).second) continue;
            EXPECT_TRUE(IsExplained(*window));
        }
    });
    inspector.Start(2000);
    const fs::path index = YWriteDocumentationPages(Editor()).UTF8();
    inspector.Stop();
    Tick(8);

    std::ifstream file(index);
    const std::string page(std::istreambuf_iterator<char>(file), {});
    for (const char* heading :
         {"Matching a recording in five steps", "<h2>Spectrum viewer", "<h2>Band settings window", "Analyzer settings",
          "Preset management window", "MIDI settings window", ">Multiparameter<", "Used controls"}) {
        EXPECT_NE(page.find(heading), std::string::npos) << heading;
    }
    ForEachValue(page, "src=\"", "\"", [&](std::string source) {
        for (size_t at = 0; (at = source.find('%', at)) != std::string::npos; ++at) {
            source.replace(at, 3, 1, static_cast<char>(std::stoi(source.substr(at + 1, 2), nullptr, 16)));
        }
        EXPECT_TRUE(fs::exists(index.parent_path() / source)) << source;
    });
    EXPECT_GE(inspected.size(), 10u);
    for (const auto& entry : fs::recursive_directory_iterator(DataFolder())) {
        EXPECT_NE(entry.path().extension(), ".winstate") << entry.path();
    }
    EXPECT_TRUE(Project() == project);
    EXPECT_TRUE(PlacesIn(Editor()) == places);

    if (const auto folder = ScreenshotFolder()) {
        fs::copy(index.parent_path(), *folder / index.parent_path().filename(),
                 fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    }
}

TEST_F(Manual, F1ExplainsTheWindowsThatItLeavesOut) {
    YSurroundSettingsWindow surround(Editor(), *plugin);
    EXPECT_TRUE(IsExplained(surround));
    Then([&] {
        EXPECT_TRUE(IsExplained(*TopWindow()));
        Key(YKey::Escape);
    });
    YMorphPresets(static_cast<YKorvaneAudioEffectPlugin&>(*plugin), Editor());
}

}  // namespace
