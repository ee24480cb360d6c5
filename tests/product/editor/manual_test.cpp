/*
 * Lets the documentation writer produce the whole manual and checks the pages it leaves on disk.
 * While the writer opens the windows of the product, a timer walks through those that are open and
 * parses the help of their controls. Afterwards the headings and pictures of the page are
 * verified, and the project must be what it was before.
 */
#include <gmock/gmock.h>

#include <fstream>
#include <set>

#include "editor/hosting/editor_hosting.h"
#include "editor/shell/windows_services.h"
#include "formats/shell/create_plugin.h"
#include "gui/content.h"
#include "gui/documentation/help_text.h"
#include "gui/documentation/manual.h"
#include "plugin/audio_plugin.h"
#include "screen/screen_test.h"

namespace {

namespace fs = std::filesystem;

// Calls `work` with each value of an attribute.
void ForEachValue(const std::string& text, const std::string& opening, const char* ends,
                  const std::function<void(std::string)>& work) {
    // Each value ends at the first of the characters in `ends`, so `<img icon=Save />` yields
    // Save. The search goes on from the start of the value.
    for (size_t at = 0; (at = text.find(opening, at)) != std::string::npos;) {
        at += opening.size();
        work(text.substr(at, text.find_first_of(ends, at) - at));
    }
}

// The writer of the manual opens every window of the product.
class Manual : public ScreenTest {
protected:
    Manual() : ScreenTest(YMakeWindowsServices()) {
        // The mode is set before the editor opens. It is static, so the destructor has to take it
        // back for the tests that follow.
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

    void CheckHelp(YControl& control) {
        const YString help = YControlHelp(control).markup;
        // The timer meets the same controls again and again; the set makes sure that each text is
        // parsed only once. The children are visited in either case, as new ones may have
        // appeared.
        if (checked.insert(help.UTF8()).second) {
            EXPECT_NO_THROW(YContent::FromSTML(help)) << help.UTF8();
            ForEachValue(help.UTF8(), "<img icon=", " />", [&](const std::string& icon) {
                EXPECT_GE(kYStdIconNames.Index().Find(YString::Widen(icon)), 0) << icon;
            });
        }
        for (YControl* child : control.Children()) CheckHelp(*child);
    }

    std::unique_ptr<YAudioPlugin> plugin = CreatePluginObject();
    std::set<std::string> checked;
};

TEST_F(Manual, ItHasEveryWindowWithItsPicturesAndEveryHelpParses) {
    const std::vector<uint8_t> project = Project();
    // Windows are open only while the writer is at work, so they have to be inspected from a timer
    // and not after it returns.
    YTimer inspector([&] {
        for (YControl* window : YWindows::Get().Windows()) CheckHelp(*window);
    });
    inspector.Start(2000);
    const fs::path index = YWriteDocumentationPages(Editor()).UTF8();
    inspector.Stop();
    Tick(8);

    std::ifstream file(index);
    const std::string page(std::istreambuf_iterator<char>(file), {});
    for (const char* heading :
         {"Matching a recording in five steps", "<h2>Spectrum viewer", "<h2>Band settings window", "Analyzer settings",
          "Preset management window", "MIDI settings window", ">Multiparameter<", "Used controls"})
        EXPECT_NE(page.find(heading), std::string::npos) << heading;
    ForEachValue(page, "src=\"", "\"", [&](std::string source) {
        // Turns escapes such as %20 back into single characters, as the files on disk have plain
        // names. Stepping past the result keeps a decoded percent sign from being decoded again.
        for (size_t at = 0; (at = source.find('%', at)) != std::string::npos; ++at)
            source.replace(at, 3, 1, static_cast<char>(std::stoi(source.substr(at + 1, 2), nullptr, 16)));
        EXPECT_TRUE(fs::exists(index.parent_path() / source)) << source;
    });
    // Shows that the timer really ran and saw many windows, as otherwise the checks of the help
    // would pass without having looked at much.
    EXPECT_GT(checked.size(), 100u);
    // Opening all those windows must not change the state that is saved.
    EXPECT_TRUE(Project() == project);

    if (const char* folder = std::getenv("SCREENSHOTS"))
        fs::copy(index.parent_path(), fs::path(folder) / "manual", fs::copy_options::recursive);
}

}  // namespace
