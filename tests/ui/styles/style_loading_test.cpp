#include <gmock/gmock.h>

#include <random>

#include "base/core/module_identity.h"
#include "base/streams/files/file_system.h"
#include "ui/styles/gallery.h"
#include "ui/styles/skin_test.h"

namespace {

struct StyleLoading : SkinTest {
    ~StyleLoading() override { YWindows::OfferStyleWizard = false; }

    static std::string Name() { return Skin().GetName().UTF8(); }
    static std::string Stored(const YString& attribute) {
        YXMLItem configuration;
        Skin().StoreConfiguration(configuration);
        return configuration.GetAttribute(attribute).UTF8();
    }
    static void Restart(const YXMLItem* own = nullptr) {
        YWindows::DestroyInstance();
        YWindows::EditorMode = YEditorMode::Buttons;
        YWindows::CreateInstance({.make_style = YCreateStyle}, own);
    }
    static void WriteSettings(bool per_product, const std::string& attributes) {
        std::ofstream(YGetStyleSettingsPath(per_product).UTF8()) << "<StyleConfiguration " << attributes << "/>";
    }
};

TEST_F(StyleLoading, AnEmptyHomeGetsTheBuiltInStyleAndNoFiles) {
    EXPECT_EQ(Name(), "Minimalistic");
    EXPECT_EQ(Skin().ListStyles().Join(",").UTF8(), "Minimalistic");
    EXPECT_EQ(YWindows::Get().settings_scope, YStyleSettingsScope::None);
    UseScheme(5);
    EXPECT_GT(Skin().Tables().main_colors.colors[0].Brightness(), 128);
    for (const auto& entry : std::filesystem::recursive_directory_iterator(DataFolder())) {
        EXPECT_TRUE(entry.is_directory()) << entry.path();
    }
}

TEST_F(StyleLoading, ChoicesSurviveARestart) {
    UseScheme(6, true, 1.4);
    const YMainColors colors = Skin().Tables().main_colors;
    YWindows::EditorMode = YEditorMode::Knobs;
    YSaveStyleSettings(YWindows::Get());
    YWindows::OfferStyleWizard = true;
    Restart();
    EXPECT_EQ(Skin().Tables().main_colors, colors);
    EXPECT_EQ(Skin().ScaleX(100), 140);
    EXPECT_EQ(Stored("ColorScheme"), "6");
    EXPECT_EQ(YWindows::EditorMode, YEditorMode::Knobs);
    EXPECT_EQ(YWindows::Get().settings_scope, YStyleSettingsScope::Product);
    EXPECT_FALSE(YWindows::OfferStyleWizard);
}

TEST_F(StyleLoading, WhatAnotherEditionHasSavedMeanwhileOutlastsAChoiceHere) {
    UseScheme(3);
    const std::string theirs = Stored("MainColor0");
    const struct {
        const char* chosen;
        std::function<void()> choose;
        std::string next_start;
    } cases[] = {
        {"nothing", [] {}, "1.4 Knobs " + theirs},
        {"size", [] { Configure(R"(ResizeX="1.2")"); }, "1.2 Knobs " + theirs},
        {"controls", [] { YWindows::EditorMode = YEditorMode::Sliders; }, "1.4 Sliders " + theirs},
        {"a colour", [] { Configure(R"(MainColor0="102030FF")"); }, "1.4 Knobs 102030FF"},
    };
    for (const auto& each : cases) {
        WriteSettings(true, "");
        Restart();
        each.choose();
        WriteSettings(true,
                      R"(Style="Minimalistic" ResizeX="1.4" EditorMode="Knobs" ColorScheme="3" SetDefaultColors="1")");
        YSaveStyleSettings(YWindows::Get());
        Restart();
        const YString mode = kYEditorModeNames.ToIdentifier(YWindows::EditorMode);
        EXPECT_EQ(Stored("ResizeX") + " " + mode.UTF8() + " " + Stored("MainColor0"), each.next_start) << each.chosen;
    }
}

TEST_F(StyleLoading, AChoiceIsSavedOnceAndAFirstStartWithoutAnyToo) {
    YWindows::OfferStyleWizard = true;
    YSaveStyleSettings(YWindows::Get());  // as after a wizard that was cancelled
    Restart();
    EXPECT_FALSE(YWindows::OfferStyleWizard);

    Configure(R"(ResizeX="1.2")");
    YSaveStyleSettings(YWindows::Get());
    WriteSettings(true, R"(ResizeX="1.4")");  // another edition
    YSaveStyleSettings(YWindows::Get());
    YXMLItem settings;
    settings.LoadFromFile(YGetStyleSettingsPath(true));
    EXPECT_EQ(settings.GetAttribute("ResizeX").UTF8(), "1.4");

    YFile::Delete(YGetStyleSettingsPath(true));  // it has reset the style
    YSaveStyleSettings(YWindows::Get());
    EXPECT_FALSE(YFile::Exists(YGetStyleSettingsPath(true)));
}

TEST_F(StyleLoading, ThePlugInsOwnConfigurationYieldsOnlyToTheProductsFile) {
    YXMLItem own;
    Parse(own, R"(<own ResizeX="2" EditorMode="Sliders"/>)");
    Restart(&own);
    EXPECT_EQ(Stored("ResizeX"), "2");
    EXPECT_EQ(YWindows::EditorMode, YEditorMode::Sliders);

    WriteSettings(false, R"(ResizeX="1.2" ResizeY="1.25")");
    Restart(&own);
    EXPECT_EQ(Stored("ResizeX") + " " + Stored("ResizeY"), "2 1.25");
    EXPECT_EQ(YWindows::Get().settings_scope, YStyleSettingsScope::Maker);

    WriteSettings(true, R"(ResizeX="1.6")");
    Restart(&own);
    EXPECT_EQ(Stored("ResizeX") + " " + Stored("ResizeY"), "1.6 1");
}

TEST_F(StyleLoading, ColoursComeFromTheSchemeOrFromTheConfiguration) {
    const std::string described = Stored("MainColor0");
    for (const char* unchanged :
         {R"(MainColor2="FF0000")", R"(Style="Minimalistic" SetDefaultColors="1" MainColor0="FF0000")",
          R"(Style="Minimalistic" SetDefaultColors="1" ColorScheme="8")", R"(SetDefaultColors="1" ColorScheme="3")"}) {
        Configure(unchanged);
        EXPECT_EQ(Stored("MainColor0"), described) << unchanged;
    }

    YXMLItem scheme("settings"), packed;
    scheme.SetAttribute("MainColor0", "123456FF");
    YMemoryStream document;
    scheme.SaveToStream(document, true);
    packed.SetBinaryValue(document, true);
    std::ofstream(YGetUserDataFile("StyleSettings_Minimalisticpresets.xml", YGetProductName()).UTF8())
        << "<presets><folder><preset/></folder><preset compressed=\"1\">" << packed.GetText().UTF8()
        << "</preset></presets>";
    UseScheme(0);
    EXPECT_EQ(Stored("MainColor0"), "123456FF");
}

TEST_F(StyleLoading, WildZoomsAreHeldInRange) {
    for (const auto& [zoom, of_100] :
         {std::pair{"0", 50}, {"-3", 50}, {"1e9", 400}, {"1.009", 100}, {"1.011", 101}, {"nan", 100}, {"inf", 100}}) {
        Configure(std::string("ResizeY=\"") + zoom + "\"");
        EXPECT_EQ(Skin().ScaleY(100), of_100) << zoom;
    }
}

TEST_F(StyleLoading, InstalledStylesAreListedAndChosen) {
    const std::string package = TestSkin().With(R"(<style labelspace="77"/>)").Bytes();
    Install("x.yrf", package);
    Configure(R"(Style="Missing")");
    EXPECT_EQ(Name(), "x");

    for (const char* file : {"b.ystyle", "A.ystyle", "Z.ystyle"}) Install(file, package);
    EXPECT_EQ(Skin().ListStyles().Join(",").UTF8(), "A,b,Minimalistic,Z");
    Configure(R"(Style="b")");
    EXPECT_EQ(Stored("Style"), "b");
    EXPECT_EQ(Skin().GetMetric(YStdMetric::LabelSpace), 77);
    Configure(R"(Style="../YTexturedStyles/b")");
    EXPECT_EQ(Name(), "A");

    const std::pair<const char*, const char*> recommendations[] = {
        {R"(<Default>b</Default><DEFAULT MaxX="1920" MaxY="1080">Z</DEFAULT>)", "Z"},
        {R"(<Default>b</Default><Default MaxX="1280">Z</Default>)", "b"},
        {R"(<Default MaxX="abc">Z</Default>)", "b"},  // as it was
        {R"(<Default>Z</Default><Default>Gone</Default>)", "A"},
    };
    for (const auto& [entries, chosen] : recommendations) {
        Install("settings.xml", std::string("<settings>") + entries + "</settings>");
        Configure(R"(Style="Missing")");
        EXPECT_EQ(Name(), chosen) << entries;
    }
}

TEST_F(StyleLoading, AStyleThatCannotBeReadLeavesTheFormerOne) {
    UseScheme(2, false, 1.2);
    const std::pair<const char*, const char*> faults[] = {
        {"<panel/>", "captionheight"},
        {"<vscrollbar/>", "arrowsize"},
        {"<controlcheckbox/>", "iconon"},
        {"<fonts/>", "normal"},
        {"<button><image><normal><image/></normal></image></button>", "(id)"},
        {R"(<button><image op="Smear"/></button>)", "Smear"},
    };
    for (const auto& [section, named] : faults) {
        try {
            Use(TestSkin().With(std::string("<style>") + section + "</style>"));
            ADD_FAILURE() << section;
        } catch (const YException& failure) {
            EXPECT_THAT(failure.Message().UTF8(), testing::HasSubstr(named));
        }
        Skin().Initialize(&YWindows::Get());
        EXPECT_EQ(Name() + Stored("ResizeX") + Stored("ColorScheme"), "Minimalistic1.22");
    }
}

TEST_F(StyleLoading, ADamagedStyleNeverCostsTheEditor) {
    const TestSkin whole;
    const std::string package = whole.Bytes();
    const auto starts_with = [&](const std::string& file) {
        Install("Minimalistic.ystyle", file);
        WriteSettings(true, R"(ResizeX="1.2")");
        Restart();
        EXPECT_EQ(Skin().ScaleX(100), 120);
        Gallery gallery;
        Open(gallery);
    };
    for (const size_t length : {size_t{0}, size_t{11}, size_t{900}, package.size() - 1}) {
        starts_with(package.substr(0, length));
    }
    starts_with(TestSkin().With("<style><window/></style>").Bytes());

    std::mt19937 random(7);
    for (int round = 0; round < 6; ++round) {
        std::string damaged = package;
        for (int i = 0; i < 40; ++i) damaged[damaged.size() - 1 - random() % 1'000'000] = char(random());
        starts_with(damaged);
    }
    for (int round = 0; round < 10; ++round) {
        TestSkin wild;
        YXMLTreeIterator elements(wild.description);
        while (YXMLItem* element = elements.Next()) {
            if (element->Attributes().IsEmpty() || element->GetName() == "resource" || random() % 4) continue;
            const YString name = element->Attributes()[int(random() % element->Attributes().Count())].name;
            constexpr YString kNumbers[] = {"0", "-1", "-2147483648", "300", "1e30"};
            element->SetAttribute(name, kNumbers[random() % std::size(kNumbers)]);
        }
        starts_with(wild.Bytes());
    }
}

TEST_F(StyleLoading, ACompiledStyleIsTakenAsItIs) {
    YResources library;
    const std::string inner = TestSkin().With(R"(<style labelspace="77"/>)").Bytes();
    EXPECT_FALSE(YLoadCompiledStyle(Skin(), library));

    YXMLItem index;
    Parse(index, "<resources><resources><resource id=\"ystyle\" offset=\"0\" size=\"" + std::to_string(inner.size()) +
                     "\"/></resources></resources>");
    library.Use(index, YBuffer(inner));
    ASSERT_TRUE(YLoadCompiledStyle(Skin(), library));
    YMemoryStream saved;
    Skin().SaveResources(saved);
    saved.Seek(0);

    YTexturedStyle other;
    EXPECT_THROW(other.SaveResources(saved), YException);
    other.LoadResources(saved);
    other.Initialize(nullptr);
    EXPECT_EQ(other.GetMetric(YStdMetric::LabelSpace), 77);
}

TEST_F(StyleLoading, AWindowIsZoomedDownUntilItFitsTheScreen) {
    const struct {
        double zoom;
        int width;
        bool fits;
        const char* zoom_after;
    } cases[] = {{2, 900, true, "2"},    {2, 1000, true, "1.8"},    {2, 1200, true, "1.4"},
                 {1.6, 1800, true, "1"}, {1.4, 1800, false, "1.4"}, {2, 2000, false, "1"}};
    for (const auto& [zoom, width, fits, zoom_after] : cases) {
        UseScheme(1, false, zoom);
        YWindow window(nullptr, "Editor", "");
        window.minimal_client_size = {width, 100};
        EXPECT_EQ(YEnsureWindowFitsTheScreen(YWindows::Get(), window, false, {10, 10}), fits) << width;
        EXPECT_EQ(Stored("ResizeX"), zoom_after) << width;
    }
    EXPECT_FALSE(std::filesystem::exists(YGetStyleSettingsPath(true).UTF8()));

    YWindows::EditorMode = YEditorMode::Knobs;
    YWindow window(nullptr, "Editor", "");
    window.minimal_client_size = {2000, 100};
    EXPECT_TRUE(
        YEnsureWindowFitsTheScreen(YWindows::Get(), window, true, {}, [&] { window.minimal_client_size.width = 900; }));
    EXPECT_EQ(YWindows::EditorMode, YEditorMode::Buttons);
    EXPECT_TRUE(std::filesystem::exists(YGetStyleSettingsPath(true).UTF8()));
}

TEST_F(StyleLoading, ReadsSizesFontsAndColoursWithTheirDefaults) {
    Use(TestSkin().With(R"(<style xspaceinycontent="10" yspaceinycontent="10" IconSizeBase="12" invertbitmaps="1">
        <defaultcontrolsizes x="30" y="31" staticx="50"/><minimalcontrolsizes x="40" y="7"/>
        <colors red="FF0000" disabledalpha="0.5" focusedalpha="0.5" clickedalpha="9"/>
        <fonts><normal id="Roboto-Regular" width="30"/><bold id="Missing" height="20"/><italic id="Roboto-Italic" height="2000" width="10"/>
          <small height="10"><face name="No such family"/><face name="Courier" height="30"/></small>
          <large1 id="Roboto-Regular"/><large2 id="Roboto-Regular"/><large3 id="Roboto-Regular" height="10" verticalspace="4"/></fonts>
      </style>)"),
        R"(ResizeX="2" ResizeY="2" MainColor2="282828")");
    const YStyleTables& tables = Skin().Tables();
    EXPECT_EQ(tables.sizes[YControlType::Static].minimal, (YSize{30, 31}));
    EXPECT_EQ(tables.sizes[YControlType::Static].standard, (YSize{100, 62}));
    EXPECT_EQ(tables.sizes[YControlType::ListBox].standard.width, 80);
    EXPECT_EQ(Skin().GetMetric(YStdMetric::XSpaceInContent), 20);
    EXPECT_EQ(Skin().GetMetric(YStdMetric::YSpaceInContent), 10);
    EXPECT_EQ(tables.icons[YStdIcon::Book].Width(), 22);
    EXPECT_EQ(tables.bitmaps[YStdBitmap::Yes].Width(), 96);
    EXPECT_GT(tables.bitmaps[YStdBitmap::Yes].Pixel({48, 24}).r, 200);

    const auto height = [&](YStdFont font) { return Skin().GetFont(font, nullptr, {}).LineHeight(); };
    EXPECT_NEAR(height(YStdFont::Normal), 14, 1);
    EXPECT_NEAR(height(YStdFont::Bold), 46, 3);
    EXPECT_NEAR(height(YStdFont::Small), 69, 3);
    EXPECT_NEAR(height(YStdFont::Large4), 70 + 4, 1);
    EXPECT_LT(height(YStdFont::Italic), 1250);

    YControl control(nullptr);
    const auto color = [&](YStdColor id, YDrawState state) { return Skin().GetColor(id, &control, state); };
    EXPECT_EQ(color(YStdColor::Text, {.enabled = true, .pressed = true}), kYWhite);
    EXPECT_EQ(color(YStdColor::Text, {.focused = true}).a, 63);
    EXPECT_EQ(Skin().GetColor(YStdColor::Text, nullptr, {}), kYWhite);
    control.flags.highlight = true;
    EXPECT_EQ(color(YStdColor::Text, {.enabled = true}), YColor::Grey(40));
    EXPECT_TRUE(LooksLike(color(YStdColor::Red, {.enabled = true}), 0x770000));
    EXPECT_EQ(Skin().AdaptColor(YColor::FromRGB(10, 20, 0), &control, {}), YColor::FromRGB(64, 128, 0));
}

}  // namespace
