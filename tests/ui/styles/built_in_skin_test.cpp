#include <cmath>

#include "ui/controls/basic/color_box.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/values/selector.h"
#include "ui/gui/layout/layouts.h"
#include "ui/gui/renderer.h"
#include "ui/gui/window_data.h"
#include "ui/styles/color_schemes.h"
#include "ui/styles/gallery.h"
#include "ui/styles/skin_test.h"

namespace {

using BuiltInSkin = SkinTest;

constexpr double kZooms[] = {0.8, 1, 1.2, 1.4, 1.6, 1.8, 2, 2.5};

TEST_F(BuiltInSkin, HasEveryImageAtEveryZoom) {
    YResources package;
    package.Load(*YOpenBuiltInStyle());
    YXMLItem description;
    description.Assign(package.Index());
    YXMLTreeIterator elements(description);
    while (const YXMLItem* element = elements.Next()) {
        for (const YString& name : {YString("id"), YString("iconon"), YString("iconoff"), YString("icongrayed")}) {
            const YString id = element->GetAttribute(name);
            EXPECT_TRUE(id.IsEmpty() || package.HasResource(id)) << id.UTF8();
        }
    }

    for (const double zoom : kZooms) {
        UseScheme(1, false, zoom);
        for (size_t i = 0; i < kYStdIconNames.kCount; ++i) {
            const YAlphaMask& icon = Skin().GetIcon(YStdIcon(i), nullptr, {});
            SCOPED_TRACE(kYStdIconNames.ToIdentifier(YStdIcon(i)).UTF8());
            ASSERT_EQ(icon.Width(), int(16 * std::max(zoom, 1.0)));
            EXPECT_GT(std::ranges::max(icon.Coverage()), 200);
        }
        for (size_t i = 0; i < kYStdBitmapNames.kCount; ++i) {
            EXPECT_GT(Skin().GetBitmap(YStdBitmap(i), nullptr, {}).Width(), 32);
        }
        for (size_t i = 0; i < kYStdFontNames.kCount; ++i) {
            EXPECT_TRUE(Skin().GetFont(YStdFont(i), nullptr, {}).path.IsEmpty()) << "a font of the system's";
        }
        EXPECT_EQ(Skin().GetCursor(YStdCursor::Arrow, nullptr, {}).bitmap.Width(), int(24 * std::max(zoom, 1.0)));
    }
    for (size_t i = 0; i < kYStdCursorNames.kCount; ++i) {
        const YCursor& cursor = Skin().GetCursor(YStdCursor(i), nullptr, {});
        const auto shown = [&](YColor pixel) { return pixel.a >= cursor.minimal_alpha; };
        EXPECT_EQ(std::ranges::any_of(cursor.bitmap.Pixels(), shown), YStdCursor(i) != YStdCursor::Hollow) << i;
    }
}

TEST_F(BuiltInSkin, BeginsInItsSecondScheme) {
    const auto schemes = YLoadColorSchemes(kYDefaultStyleName);
    ASSERT_EQ(schemes.Count(), kSchemeCount);
    YMainColors second;
    second.Load(*schemes[1]);
    EXPECT_EQ(Skin().Tables().main_colors, second);
}

// A control of any type in any state, which shows nothing but its face.
class Face : public YControl {
public:
    using YControl::YControl;
    YDrawState GetDrawState() const override { return state; }
    void Paint(YDrawer& drawer) override {
        if (selected) GetStyle().PaintSelection(*this, drawer, drawer.Bounds(), {.selected = true}, true);
        text = drawer.GetColor(text_color);
    }

    YDrawState state{.enabled = true};
    bool selected = false;
    YStdColor text_color = YStdColor::Text;
    YColor text;
};

struct Faces : SkinTest {
    // On the window, or on a panel in it.
    Face& Show(YControlType type, bool on_panel) {
        window = std::make_unique<YWindow>(nullptr, YString("Window"), YString());
        window->flags.auto_save_state = false;
        YPanel& ground = window->Add<YPanel>("Ground", on_panel);
        window->SetClientControl(&ground);
        Face& face = ground.Add<Face>("Face");
        ground.SetClientControl(&face);
        face.SetControlType(type);
        face.minimal_client_size = {80, 40};
        Open(*window);
        return face;
    }

    YBitmap Look(Face& face, YDrawState state) {
        face.state = state;
        face.Invalidate();
        return Picture(face);
    }

    // Between its text and what lies under that.
    double TextContrast(Face& face, YDrawState state) {
        const YBitmap picture = Look(face, state);
        return Contrast(face.text, picture.Pixel(face.GetWindowOrigin() + face.GetContentRect().Center()));
    }

    std::unique_ptr<YWindow> window;
};

class SchemeFaces : public Faces, public testing::WithParamInterface<std::tuple<int, bool>> {
    void SetUp() override { UseScheme(std::get<0>(GetParam()), std::get<1>(GetParam())); }
};
INSTANTIATE_TEST_SUITE_P(BuiltInSkin, SchemeFaces, testing::Combine(testing::Range(0, kSchemeCount), testing::Bool()));

TEST_P(SchemeFaces, TextCanBeRead) {
    using enum YControlType;
    for (const YControlType type :
         {Static, Panel, Control, Button, CaptionButton, CheckBox, Tracker, Knob, Edit, ListBox, TabSet, Menu}) {
        for (const bool on_panel : {false, true}) {
            Face& face = Show(type, on_panel);
            for (int bits = 0; bits < (type == ListBox || type == Menu ? 16 : 8); ++bits) {
                face.selected = bits & 8;
                EXPECT_GE(TextContrast(face, {true, bool(bits & 1), bool(bits & 2), bool(bits & 4)}), 4.5)
                    << kYControlTypeNames.ToIdentifier(type).UTF8() << ", state " << bits << ", on panel " << on_panel;
            }
        }
    }
}

TEST_F(Faces, TextOnTheUsersOwnColoursCanBeRead) {
    for (const std::string color : {"2040A0FF", "A02060FF", "20A040FF", "206040FF", "606060FF"}) {
        Configure("Style=\"Minimalistic\" MainColor0=\"" + color + "\" MainColor1=\"" + color + "\"");
        for (const YControlType type : {YControlType::Button, YControlType::Panel, YControlType::Control,
                                        YControlType::Edit, YControlType::Menu}) {
            EXPECT_GE(TextContrast(Show(type, true), {.enabled = true}), 3.8)  // on some, no text stands out more
                << kYControlTypeNames.ToIdentifier(type).UTF8() << " in " << color;
        }
    }
}

TEST_P(SchemeFaces, ColouredTextCanBeRead) {
    for (const YControlType type : {YControlType::Static, YControlType::Control, YControlType::Menu}) {
        Face& face = Show(type, true);
        for (const YStdColor color : {YStdColor::Red, YStdColor::Green, YStdColor::Blue}) {
            face.text_color = color;
            EXPECT_GE(TextContrast(face, {.enabled = true}), 4.5)
                << kYControlTypeNames.ToIdentifier(type).UTF8() << ", colour " << int(color);
        }
    }
}

TEST_P(SchemeFaces, TextOnASwatchCanBeRead) {
    struct Swatch : YColorBox {
        using YColorBox::YColorBox;
        void Paint(YDrawer& drawer) override {
            YColorBox::Paint(drawer);
            text = drawer.GetColor(YStdColor::Text);
        }
        YColor text;
    };
    Face& face = Show(YControlType::Panel, true);
    Swatch& swatch = face.Add<Swatch>("Swatch", "1");
    swatch.minimal_client_size = {60, 30};
    face.SetClientControl(&swatch);
    window->Actualise();
    for (const YStdColor color : {YStdColor::Shape, YStdColor::Red, YStdColor::Green, YStdColor::Blue}) {
        for (const uint8_t opacity : {0, 40, 80, 120, 160, 200, 255}) {
            swatch.color = color;
            swatch.opacity = opacity;
            swatch.Invalidate();
            const YBitmap picture = Picture(swatch);
            const YPoint beside_text = swatch.GetWindowOrigin() + swatch.GetRectangle().TopLeft() + YPoint{2, 2};
            EXPECT_GE(Contrast(swatch.text, picture.Pixel(beside_text)), 3.4) << int(color) << " at " << int(opacity);
        }
    }
}

TEST_P(SchemeFaces, StatesCanBeToldApart) {
    const auto difference = [](const YBitmap& a, const YBitmap& b) {
        int most = 0;
        for (size_t i = 0; i < a.Pixels().size(); ++i) {
            const YColor x = a.Pixels()[i], y = b.Pixels()[i];
            most = std::max({most, std::abs(x.r - y.r), std::abs(x.g - y.g), std::abs(x.b - y.b)});
        }
        return most;
    };
    using enum YControlType;
    for (const YControlType type : {Button, CaptionButton, CheckBox, Tracker, Knob, Rotator, Edit}) {
        SCOPED_TRACE(kYControlTypeNames.ToIdentifier(type).UTF8());
        Face& face = Show(type, true);
        const YBitmap normal = Look(face, {.enabled = true});
        EXPECT_GE(difference(normal, Look(face, {.enabled = true, .hot = true})), 7);
        EXPECT_GE(difference(normal, Look(face, {.enabled = true, .focused = true})), 12);
        if (type == Button || type == CaptionButton) {
            EXPECT_GE(difference(normal, Look(face, {.enabled = true, .pressed = true})), 40);
        }
        Look(face, {});
        EXPECT_LT(face.text.a, 128);
    }
}

// With VELTRIM_PICTURES set to a folder, pictures are kept there to be looked at.
void Keep(const YBitmap& picture, const std::string& name) {
    if (const char* folder = std::getenv("VELTRIM_PICTURES")) {
        picture.SavePNGFile(YString::FromUTF8(folder + ("/" + name + ".png")));
    }
}

TEST_F(BuiltInSkin, GalleryFitsItsControlsAndRepaintsCleanly) {
    const auto show = [&](int scheme, bool inverted, double zoom) {
        const std::string name =
            std::to_string(scheme) + (inverted ? "-inverted-" : "-") + std::to_string(std::lround(zoom * 100));
        SCOPED_TRACE(name);
        UseScheme(scheme, inverted, zoom);
        Gallery gallery;
        Open(gallery);
        Click("Unchecked");
        MoveTo(At("Button"));
        EXPECT_TRUE(IsFullyPainted(gallery));
        constexpr YString kNearAnEdge[] = {"Close", "Button0", "Rows_Collapse", "ValueButton", "Knob", "ScrollBar"};
        for (const YString& id : kNearAnEdge) {
            EXPECT_EQ(Find(id).GetVisibleRect(), YRect::Of(Find(id).GetSize())) << id.UTF8();
        }
        EXPECT_EQ(Find<YListBox>("List").GetItemHeight(), Skin().ScaleY(22));
        Keep(Picture(gallery), "gallery-" + name);
    };
    for (const double zoom : {0.8, 1.4, 2.0, 2.5}) show(1, false, zoom);
    for (int scheme = 0; scheme < 2 * kSchemeCount; ++scheme) show(scheme / 2, scheme % 2, 1);
}

TEST_F(BuiltInSkin, RowsHaveRoomForTheirControlsAtEveryZoom) {
    for (const double zoom : kZooms) {
        UseScheme(1, false, zoom);
        for (const bool grid : {true, false}) {
            YWindow window(nullptr, "Window", "Title");
            auto& panel = window.AddLayout<YLayoutTop>().Add(window.Add<YPanel>("Panel", true));
            if (grid) panel.AddLayout<YLayoutGrid>(1);
            for (int row = 0; row < 4; ++row) {
                YLayout& layout = grid ? *panel.LastLayout() : panel.AddLayout<YLayoutTop>();
                layout.Add(panel.Add<YSelector>("Selector")).AddItem(YLineOfText("Item"));
            }
            Open(window);
            const YControl& last = *panel.Children().back();
            EXPECT_EQ(last.GetVisibleRect().Size(), last.GetSize()) << zoom << (grid ? " in a grid" : " in strips");
        }
    }
}

TEST_F(BuiltInSkin, AFocusedKnobHasAWholeFrame) {
    for (const double zoom : kZooms) {
        UseScheme(1, false, zoom);
        YWindow window(nullptr, "Window", "Title");
        YKnob& knob = window.Add<YKnob>("Knob", std::make_unique<YValueGain>(0.0, -10.0, 10.0));
        window.SetClientControl(&knob);
        Open(window);
        ASSERT_TRUE(knob.HasFocus());
        for (int larger = 0; larger < 4; ++larger) {
            window.SetWindowSize(window.minimal_size + YSize{larger, larger});
            const int x = knob.GetContentRect().Center().x, bottom = knob.GetSize().height - 1;
            EXPECT_EQ(Seen(knob, {x, 0}), Seen(knob, {x, bottom})) << zoom << ", " << larger;
            EXPECT_NE(Seen(knob, {x, 0}), Seen(knob, {x, bottom / 8})) << zoom << ", " << larger;
        }
    }
}

TEST_F(BuiltInSkin, BothRenderersGiveTheSamePicture) {
    const auto picture = [&](std::unique_ptr<YRenderer> renderer) {
        Gallery gallery;
        gallery.WindowData().renderer = std::move(renderer);
        Open(gallery);
        Click("On");
        MoveTo(At("Close"));
        return Picture(gallery);
    };
    const YBitmap buffered = picture(std::make_unique<YRenderer_YBitmap>());
    EXPECT_TRUE(std::ranges::equal(buffered.Pixels(), picture(std::make_unique<YRenderer_ToWindow>()).Pixels()));
}

TEST_F(BuiltInSkin, AMenusSeparatorIsALineAcrossIt) {
    Gallery gallery;
    Open(gallery);
    YMenu menu(&gallery);
    menu.AddItem("Copy", YStdIcon::ClipboardCopy, 1);
    menu.AddItem("Paste", YStdIcon::ClipboardPaste, 2).features.enabled = false;
    menu.AddSeparator();
    menu.AddSubMenu("Filter type", YStdIcon::Eq).AddItem("Peak", 4);
    Then([&] {
        const YRect row = menu.GetItemRect(2);
        const YBitmap picture = Picture(menu);
        int drawn = 0;
        for (int y = row.top; y <= row.bottom; ++y) {
            drawn += picture.Pixel({row.Center().x, y}) != picture.Pixel(row.TopLeft());
        }
        EXPECT_GT(drawn, 0);
        Keep(picture, "menu");
        Key(YKey::Escape);
    });
    menu.ShowModal(&gallery);
}

}  // namespace
