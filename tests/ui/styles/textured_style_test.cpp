// What the engine can do beyond the built-in skin.

#include <cstdio>
#include <list>

#include <jpeglib.h>

#include "ui/controls/prompts/edit_text_dialog.h"
#include "ui/controls/values/tracker.h"
#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/styles/gallery.h"
#include "ui/styles/skin_test.h"

namespace {

constexpr YColor kRed = YColor::FromRGB(255, 0, 0), kGreen = YColor::FromRGB(0, 255, 0),
                 kBlue = YColor::FromRGB(0, 0, 255);

std::string GreyJpeg(uint8_t level) {
    jpeg_compress_struct file;
    jpeg_error_mgr errors;
    file.err = jpeg_std_error(&errors);
    jpeg_create_compress(&file);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&file, &bytes, &size);
    file.image_width = file.image_height = file.input_components = 1;
    file.in_color_space = JCS_GRAYSCALE;
    jpeg_set_defaults(&file);
    jpeg_start_compress(&file, TRUE);
    JSAMPROW row = &level;
    jpeg_write_scanlines(&file, &row, 1);
    jpeg_finish_compress(&file);
    jpeg_destroy_compress(&file);
    const std::string result(bytes, bytes + size);
    std::free(bytes);
    return result;
}

struct TexturedStyle : SkinTest {
    TexturedStyle() {
        skin.WithImage("red", 1, {kRed})
            .WithImage("stripes", 2, {kRed, kGreen})
            .WithImage("film", 1, {kRed, kGreen, kBlue});
        skin.WithImage("dial", 40, std::vector(40 * 40, kBlue)).WithImage("dot", 3, std::vector(9, kRed));
        skin.WithFile("photo", GreyJpeg(100));
        window.flags.auto_save_state = false;
    }

    std::list<YResources> packages;
    std::list<YXMLItem> descriptions;

    YElementSet Read(std::string_view xml, YMainColors colors = {}) {
        YResources& package = packages.emplace_back();
        package.Attach(YBuffer(skin.Bytes()));
        YXMLItem& element = descriptions.emplace_back();
        Parse(element, xml);
        return YSkinReader{package, colors, {}}.LoadElementSet(element);
    }

    static YBitmap Drawn(const YElementSet& set, YSize size, YDrawState state = {.enabled = true},
                         std::optional<double> frame = {}) {
        YBitmap picture;
        picture.SetSizeWithSystemBitmap(size);
        YDrawerToYBitmap drawer(picture);
        set.Draw(drawer, picture.Bounds(), state, frame);
        return picture;
    }

    template <typename Control>
    Control& Place(Control& control, YSize size) {
        control.flags.auto_size = false;
        control.SetSize(size);
        Open(window);
        return control;
    }

    static auto Gain(double decibels) { return std::make_unique<YValueGain>(decibels, -10, 10); }

    TestSkin skin;
    YWindow window{nullptr, "Window", "Title"};
};

TEST_F(TexturedStyle, PaintsImagesAndShapes) {
    const struct {
        const char* xml;
        YPoint at;
        uint32_t seen;
    } cases[] = {
        {R"(<set fill="Pattern"><normal><image id="stripes"/></normal></set>)", {7, 3}, 0x00FF00},
        {R"(<set fill="HPattern"><normal><image id="stripes"/></normal></set>)", {18, 3}, 0xFF0000},
        {R"(<set><normal><image id="dial" hcorner="3" vcorner="3" fill="Disabled"/></normal></set>)", {9, 9}, 0},
        {R"(<set><normal><image id="dial" minw="2" hcorner="10"/><image id="red"/></normal></set>)", {9, 9}, 0xFF0000},
        {R"(<set><normal><image id="photo"/></normal></set>)", {9, 9}, 0x646464},
        {R"(<set><normal><image id="missing"/></normal></set>)", {9, 9}, 0},
        {R"(<set normalalpha="128"><normal alpha="128"><image id="red"/></normal></set>)", {9, 9}, 0x400000},
        {R"(<set><normal><image id="photo" changecontrast="2" changebrightness="0.2"/></normal></set>)",
         {9, 9},
         0x7C7C7C},
        {R"(<set><normal><image id="red" multiplysaturation="0" changesaturation="0.9"/></normal></set>)",
         {9, 9},
         0xFFFFFF},
        {R"(<set op="Copy" color="00FF0080" gradient="0"><normal><image id="red"/></normal></set>)", {9, 9}, 0x7F8000},
        {R"(<set color="C0C0C0" gradient="100" gradienttype="Horizontal"/>)", {0, 9}, 0xC0C0C0},
        {R"(<set color="000000" gradient="64" gradienttype="Vertical inverted"/>)", {9, 0}, 0x404040},
        {R"(<set color="FFFFFF" gradient="0" cornersize="8" cornertype="Triangle"/>)", {2, 2}, 0},
        {R"(<set rectanglecolor="0000FF" rectangleborderx="3" rectangleofsx="2"/>)", {5, 9}, 0x0000FF},
    };
    for (const auto& [xml, at, seen] : cases) {
        EXPECT_TRUE(LooksLike(Drawn(Read(xml), {20, 20}).Pixel(at), seen, 6)) << xml;
    }
}

TEST_F(TexturedStyle, ImagesAndColoursFollowTheMainColoursAlike) {
    YMainColors colors;
    colors.colors[1] = YColor::FromRGB(20, 40, 60);
    skin.WithImage("grey", 1, {YColor::Grey(128)});
    for (const auto& [invert, tinted] : {std::pair{false, 0x14283Cu}, {true, 0x4182C3u}}) {
        colors.invert = invert;
        const YElement element =
            Read(R"(<set color="808080" changecolortomain1="255"><normal><image id="grey"/></normal></set>)", colors)
                .Normal();
        EXPECT_TRUE(LooksLike(element.color, tinted));
        EXPECT_EQ(element.images[0].Bitmap().Pixel({}), element.color);
    }
}

TEST_F(TexturedStyle, AStateWithoutAnElementTakesTheNearestButKeepsItsAlpha) {
    const YElementSet set =
        Read(R"(<set width="1" Clickedalpha="7" HLalpha="-2"><normal width="2"/><focused width="3"/><hl/></set>)");
    EXPECT_EQ(set.GetElement({true, true, true, true}).size.width, 3);
    EXPECT_EQ(set.GetElement({true, false, true, false}).size.width, 1);
    EXPECT_EQ(set.GetElement({false, true, true, true}).size.width, 2);
    EXPECT_EQ(set.GetAlpha({true, true, false, true}), 7);
    EXPECT_EQ(set.GetAlpha({true, false, true, false}), 254);
}

TEST_F(TexturedStyle, AFilmStripShowsTheNearestFrameForAnyValue) {
    const YElementSet film = Read(R"(<set><normal><image id="film"/></normal></set>)");
    for (const auto& [value, color] :
         {std::pair{0.24, kRed}, {0.25, kGreen}, {1.0, kBlue}, {1e300, kBlue}, {-5.0, kRed}, {double(NAN), kRed}}) {
        EXPECT_EQ(Drawn(film, {1, 1}, {.enabled = true}, value).Pixel({}).WithAlpha(255), color) << value;
    }
}

TEST_F(TexturedStyle, AKnobsPointerCirclesItsDial) {
    Use(skin.With(
        R"(<style><knob enablepointer="1" selectorratio="0.8"><image><normal><image id="dial"/></normal></image>
        <selector><normal><image id="dot"/></normal></selector></knob></style>)"));
    YKnob& knob = Place(window.Add<YKnob>("Knob", Gain(0)), {100, 60});
    for (const YPoint corner : {YPoint{30, 10}, {69, 49}}) EXPECT_TRUE(LooksLike(Seen(knob, corner), 0x0000FF));
    for (const YPoint beyond : {YPoint{30, 9}, {69, 50}}) EXPECT_FALSE(LooksLike(Seen(knob, beyond), 0x0000FF));
    for (const auto& [value, place] : {std::pair{0.0, YPoint{38, 40}}, {0.5, {49, 13}}, {1.0, {60, 40}}}) {
        knob.SetNormalizedValue(value);
        EXPECT_TRUE(LooksLike(Seen(knob, place), 0xFF0000, 60)) << value;
    }
}

TEST_F(TexturedStyle, ATrackerHasPointersAndAValueButtonWhereThereIsRoom) {
    Use(skin.With(R"(<style><tracker enablepointer="1" enablevaluebutton="1" bordersize="2" valuebordersize="1">
        <image height="4" color="0000FF" gradient="0"/><selector color="00FF00" gradient="0"/><valuebutton/>
        <pointer><normal><image id="dot"/></normal></pointer></tracker></style>)"));
    YTracker& tracker = window.Add<YTracker>("Tracker", Gain(-5));
    tracker.SetMaximumValue(Gain(5));
    Place(tracker, {170, 20});
    EXPECT_EQ(Skin().GetTrackerLabelRect(tracker), (YRect{109, 0, 169, 19}));
    EXPECT_EQ(tracker.GetContentRect(), (YRect{109, 0, 169, 19}));
    EXPECT_EQ(Skin().GetTrackerValueAt(tracker, 54), 0.5);
    for (const auto& [x, seen] :
         {std::pair{10, 0x0000FFu}, {28, 0xFF0000u}, {50, 0x00FF00u}, {78, 0xFF0000u}, {100, 0x0000FFu}}) {
        EXPECT_TRUE(LooksLike(Seen(tracker, {x, 9}), seen)) << x;
    }
    EXPECT_FALSE(LooksLike(Seen(tracker, {50, 7}), 0x00FF00));

    for (const auto& [width, has_button] : {std::pair{78, true}, {77, false}}) {
        tracker.SetSize({width, 20});
        EXPECT_EQ(!Skin().GetTrackerLabelRect(tracker).IsEmpty(), has_button);
    }
    tracker.SetSize({9, 20});
    EXPECT_EQ(Skin().GetTrackerValueAt(tracker, 7), 0);
}

TEST_F(TexturedStyle, ScrollBarsAreDarkWhereShapesAre) {
    skin.With(
        R"(<style><vscrollbar arrowsize="16"><image color="FF0000" gradient="0"/><imagedark color="0000FF" gradient="0"/>
        <locator color="00FF00" gradient="0"/></vscrollbar></style>)");
    Use(skin);
    YScrollBar& bar = Place(window.Add<YScrollBar>("Bar"), {12, 200});
    EXPECT_TRUE(LooksLike(Seen(bar, {6, 100}), 0xFF0000));
    for (const auto& [y, cursor] :
         {std::pair{10, YStdCursor::Link}, {20, YStdCursor::Move}, {100, YStdCursor::Arrow}, {190, YStdCursor::Link}}) {
        EXPECT_EQ(Skin().GetScrollBarCursor(bar, {6, y}), cursor) << y;
    }

    Use(skin, R"(InvertColors="0" MainColor0="E0E0E0")");
    EXPECT_TRUE(LooksLike(Seen(bar, {6, 100}), 0x0000FF));
    EXPECT_TRUE(LooksLike(Seen(bar, {6, 20}), 0x00FF00));
}

TEST_F(TexturedStyle, CaptionButtonsAreRealButtonsThatComeAndGo) {
    YPanel& panel = window.Add<YPanel>("Panel", true);
    window.SetClientControl(&panel);
    panel.SetCaption("A long caption for a small panel");
    panel.flags.collapsable = panel.flags.use_parent_help = true;
    bool on = false;
    int clicks = 0;
    YCaptionButton& solo =
        panel.AddCaptionButton(std::make_unique<YCaptionButton>(YString("Solo"), YStdIcon::Sound, true, &on));
    solo.gap_after = true;
    solo.OnClick.AddHandler(solo, [&] { ++clicks; });
    Open(window);

    ASSERT_EQ(Skin().GetCaptionButtonControl(solo), &Find("Button0"));
    EXPECT_EQ(Find("Collapse").GetRect().left - Find("Button0").GetRect().right - 1,
              8 + Skin().GetMetric(YStdMetric::DefLayoutSpace));
    EXPECT_GE(Find("Panel_CaptionPanel").GetRectangle().Width(),
              panel.GetFont().MeasureText(panel.GetCaptionText()).width);
    EXPECT_FALSE(Look("Panel_Close"));
    Click("Button0");
    EXPECT_TRUE(on && clicks == 1);
    on = false;
    EXPECT_FALSE(Find<YButton>("Button0").IsSwitched());

    Click("Collapse");
    EXPECT_TRUE(panel.IsShownCollapsed());
    DoubleClick(At(panel, {20, 12}));
    EXPECT_FALSE(panel.IsShownCollapsed());

    solo.OnClick.AddHandler(window, [&] { panel.ClearCaptionButtons(); });
    Click("Button0");
    EXPECT_FALSE(Look("Button0"));
    panel.SetCaptionType(YCaptionType::None);
    EXPECT_FALSE(Look("Collapse"));
    panel.ReleaseRenderData();
    EXPECT_TRUE(panel.Children().empty());

    Click("Close");
    EXPECT_FALSE(window.IsOSWindowVisible());
}

TEST_F(TexturedStyle, AValuesPromptIsNoLargerThanItsContentAfterALargerZoom) {
    const auto size_of_prompt = [this] {
        YSize size;
        Then([&] {
            size = TopWindow()->GetSize();
            Key(YKey::Return);
        });
        YString value = "1";
        YEditTextDialog::EditText("Enter new value", value, &window);
        return size;
    };
    const YSize before = size_of_prompt();
    UseScheme(1, false, 1.6);
    EXPECT_NE(size_of_prompt(), before);
    UseScheme(1);
    EXPECT_EQ(size_of_prompt(), before);
}

TEST_F(TexturedStyle, ACaptionButtonOfAFixedWidthFollowsTheZoomOfAnOpenWindow) {
    YCaptionButton& name = window.AddCaptionButton(std::make_unique<YCaptionButton>(YString("Name"), YString("Name")));
    name.auto_size = false;
    name.minimal_client_size.width = 160;
    window.minimal_client_size.width = 600;
    Open(window);
    const int border = Find("Button0").GetSize().width - 160;
    for (const double zoom : {1.2, 2.0, 0.8, 1.0}) {
        UseScheme(1, false, zoom);
        YWindows::Get().RecomputeStyleWindows();
        Tick();
        EXPECT_EQ(Find("Button0").GetSize().width, std::lround(160 * zoom) + border) << zoom;
        EXPECT_EQ(Find("Button0").GetSize().height, Find("Close").GetSize().height) << zoom;
    }
}

}  // namespace
