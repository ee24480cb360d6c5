/*
 * Checks how an editor's hosting builds, opens, closes and rebuilds its window, and which size,
 * mode and zoom it settles on. The hosting gets a build function that puts a Panel into the window
 * and returns a Content; the Content writes each step of its life to a log, which the tests
 * compare. Default sizes go through the configuration and style settings through files, so they
 * must be set before the editor is created.
 */
#include "editor/hosting/editor_hosting.h"

#include <gmock/gmock.h>

#include "audio/plugin/audio_plugin.h"
#include "audio/plugin/configuration.h"
#include "base/core/module_identity.h"
#include "base/streams/files/file_system.h"
#include "support/screen/screen_test.h"
#include "ui/gui/style_settings.h"
#include "ui/styles/textured/textured_style.h"

namespace {

using testing::ElementsAre;

constexpr uintptr_t kHostWindow = 1;

struct Plugin final : YAudioPlugin {
    Plugin() { description_.product_name = "Hosted"; }
    // Stops the events while the overrides of this class are still in place; in the base
    // destructor they would already be gone.
    ~Plugin() override { StopEvents(); }

    bool StoreToChunk(std::vector<uint8_t>&) override { return true; }
    bool LoadFromChunk(const uint8_t*, size_t) override { return true; }
    void Process(float**, float**, int32_t) override {}
};

// Wider with sliders than in the other modes.
struct Panel final : YControl {
    explicit Panel(YControl* window) : YControl(window, "Panel") {
        minimal_client_size = {YWindows::EditorMode == YEditorMode::Sliders ? 900 : 600, 300};
        window->SetClientControl(this);
    }
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptBoth; }
};

struct Content final : YEditorContent {
    Content(std::vector<std::string>& its_log, YEditorSize its_size) : log(its_log), size(its_size) {
        log.push_back("built");
    }
    ~Content() override { log.push_back("discarded"); }
    // A width of 0 means that the user has no default size, and then the content's own size is
    // used.
    YEditorSize ChooseSize(YEditorSize users_default) override { return users_default.width ? users_default : size; }
    void OnOpenChanged(bool open) override { log.push_back(open ? "opened" : "closed"); }

    std::vector<std::string>& log;
    const YEditorSize size;
};

class EditorHosting : public ScreenTest {
protected:
    EditorHosting() : ScreenTest({.make_style = YCreateStyle}) {}

    // The Panel is added before the possible exception, so a failed build leaves a window with
    // something in it for the hosting to clear away.
    std::unique_ptr<YEditorContent> Build(YControl& window) {
        window.Add<Panel>();
        if (build_fails) throw YException("No.");
        return std::make_unique<Content>(log, own_size);
    }
    YSize Size() { return hosting.Window()->GetSize(); }
    YEditorSize DefaultSize() const { return configuration.GetDefaultSize(edition).size; }

    // What the user has chosen for all products of the maker.
    static void ChooseStyle(const YString& mode, const YString& zoom) {
        YXMLItem settings("StyleConfiguration");
        settings.SetAttribute("EditorMode", mode);
        for (const YString& name : {YString("ResizeX"), YString("ResizeY")}) settings.SetAttribute(name, zoom);
        settings.SaveToFile(YGetStyleSettingsPath(false), false);
        YLoadStyle(YWindows::Get(), nullptr);
    }

    // Has to be declared before hosting: members are destroyed in reverse order, and the Content
    // still writes "discarded" to the log when the hosting goes. The plugin must outlive the
    // hosting likewise.
    std::vector<std::string> log;
    bool build_fails = false;
    YEditorSize own_size{};
    Plugin plugin;
    YEditorHosting hosting{plugin, {[] {}, [this](YControl& window) { return Build(window); }}};
    const YGlobalConfiguration configuration{YGetProductName()};
    const YString edition = plugin.Description().GetConfigurationName();
};

TEST_F(EditorHosting, StartsInTheUsersSizeButNeverBelowItsMinimum) {
    configuration.SetDefaultSize(edition, {{800, 100}});
    ASSERT_TRUE(hosting.Open(kHostWindow));
    // The width of 800 is kept, while the height of 100 is raised to the minimum. That minimum
    // exceeds the Panel's 300, as the window needs some room of its own.
    EXPECT_EQ(Size(), (YSize{800, hosting.MinimalSize()->height}));
    EXPECT_GT(Size().height, 300);

    configuration.SetDefaultSize(edition, {{5000, 100}});
    // The default size is read when an editor is created, so the present one must go before the
    // new default can show.
    hosting.DestroyEditor();
    ASSERT_TRUE(hosting.CreateEditor());
    EXPECT_EQ(Size().width, hosting.Window()->GetWorkArea().Width() - 31);
}

TEST_F(EditorHosting, IsRebuiltInTheSameWindowAndGrowsWithItsContent) {
    ASSERT_TRUE(hosting.Open(kHostWindow));
    const MemoryWindow& native = Native(*hosting.Window());
    // Turns false when the old Panel is destroyed, while the address of the native window shows
    // that the window itself has stayed.
    const YWeak<YControl> former = &Find("Panel");
    const YSize before = Size();

    YWindows::EditorMode = YEditorMode::Sliders;
    EXPECT_TRUE(hosting.RecreateEditor());
    // No "closed" appears between the two editors: a rebuild in an open window discards the old
    // content directly.
    EXPECT_THAT(log, ElementsAre("built", "opened", "discarded", "built", "opened"));
    EXPECT_FALSE(former);
    EXPECT_EQ(&Native(Find("Panel")), &native);
    // The Panel's minimal width goes from 600 to 900, and the window grows by just these 300.
    EXPECT_EQ(Size(), (before + YSize{300, 0}));
    EXPECT_EQ(native.rect.width, Size().width);
    EXPECT_TRUE(IsFullyPainted(*hosting.Window()));
}

TEST_F(EditorHosting, AClosedEditorFollowsWhatAnotherOneDoesToTheStyle) {
    ASSERT_TRUE(hosting.Open(kHostWindow));
    hosting.SetSize({700, 400});
    hosting.Close();
    YXMLItem settings;
    YBuildStyleSettings(YWindows::Get(), settings);
    for (const YString& name : {YString("ResizeX"), YString("ResizeY")}) settings.SetAttribute(name, "1.4");
    YApplyStyleConfiguration(YWindows::Get(), settings);
    YWindows::EditorMode = YEditorMode::Sliders;
    // The rebuild happens in this tick and not in the calls above. As the editor is closed, the
    // log ends with "built" and has no second "opened".
    Tick();
    EXPECT_THAT(log, ElementsAre("built", "opened", "closed", "discarded", "built"));
    // The height of 400 is scaled by 1.4 to 560. The width would be 980, which is less than the
    // new minimum of over 1260.
    EXPECT_EQ(hosting.Size()->height, 560);
    EXPECT_GT(hosting.MinimalSize()->width, 900 * 1.4);

    ASSERT_TRUE(hosting.Open(kHostWindow));
    EXPECT_TRUE(IsFullyPainted(*hosting.Window()));
}

TEST_F(EditorHosting, AFailedBuildLeavesNothingAndCanBeTriedAgain) {
    build_fails = true;
    EXPECT_FALSE(hosting.Open(kHostWindow));
    EXPECT_TRUE(YWindows::Get().Windows().empty());
    build_fails = false;
    EXPECT_TRUE(hosting.Open(kHostWindow));
}

TEST_F(EditorHosting, AnEditorThatFitsTheScreenChangesNothing) {
    ChooseStyle("Sliders", "1");
    configuration.SetDefaultSize(edition, {{1000, 500}});
    ASSERT_TRUE(hosting.CreateEditor());
    EXPECT_EQ(YWindows::EditorMode, YEditorMode::Sliders);
    EXPECT_EQ(DefaultSize(), (YEditorSize{1000, 500}));
    // The settings under the path for true are those that a forced change leaves behind, so none
    // may exist here.
    EXPECT_FALSE(YFile::Exists(YGetStyleSettingsPath(true)));
}

TEST_F(EditorHosting, OnASmallScreenItGivesUpItsModeThenItsZoomAndRemembersThat) {
    // At zoom 2 the Panel needs 1800 with sliders and still 1200 without, both wider than the
    // screen. At 1.4 without sliders it needs 840 by 420, which fits.
    desktop.monitors = {{0, 0, 1000, 700}};
    ChooseStyle("Sliders", "2");
    configuration.SetDefaultSize(edition, {{1900, 1000}});
    own_size = {980, 620};
    ASSERT_TRUE(hosting.Open(kHostWindow));
    EXPECT_EQ(Size(), (YSize{980, 620}));
    // The user's default of 1900 by 1000 is dropped as well, so ChooseSize falls back to the
    // content's own 980 by 620.
    EXPECT_EQ(DefaultSize().width, 0);

    YXMLItem saved;
    saved.LoadFromFile(YGetStyleSettingsPath(true));
    EXPECT_EQ(YReadEditorMode(saved), YEditorMode::Buttons);
    EXPECT_NEAR(saved.GetAttribute("ResizeX").ToDouble(), 1.4, 1e-6);
}

}  // namespace
