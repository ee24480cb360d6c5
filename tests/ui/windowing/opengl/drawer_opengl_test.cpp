// The OpenGL drawer against the software drawer, in a real window. PICTURES=folder saves what both have drawn.

#include <gmock/gmock.h>

#include <cmath>
#include <random>

#include "support/desktop/x_desktop.h"
#include "support/eventually.h"
#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/text/font.h"
#include "ui/windowing/opengl/gl_surface.h"
#include "ui/windowing/software_surface.h"

namespace {

using enum YColorOp;

constexpr YColor kGround = YColor::FromRGB(30, 40, 56), kOrange = YColor::FromRGB(240, 150, 40, 200),
                 kBlue = YColor::FromRGB(60, 140, 230);
constexpr YColorOp kOps[] = {Alphablend, Copy, Add};
constexpr YSize kCell{64, 64};

// What the scenes draw with.
struct Props {
    Props() {
        for (int y = 0; y < image.Height(); ++y) {
            for (int x = 0; x < image.Width(); ++x) {
                image.EditRow(y)[x] = YColor::FromRGB(x * 11, y * 14, (x + y) % 2 * 200, 255 - x * 6);
                mask.EditRow(y)[x] = static_cast<uint8_t>(x * y * 255 / (22 * 17));
            }
        }
        font.SelectSystemFont("Arial", false, false, true);
        font.SetSize(13, 13);
        for (int x = 2; x < 58; ++x) {
            curve.push_back({1.0 * x, 24 + 14 * std::sin(x / 7.0)});
            lower.push_back({1.0 * x, 48 + 3 * std::cos(x / 5.0)});
        }
    }

    YBitmap image{{23, 18}};
    YAlphaMask mask{{23, 18}};
    YFont font;
    std::vector<YPointF> curve, lower;
};

enum Kind {
    Flat,
    Ramp,       // its colour and alpha are mixed before they are blended
    Stretched,  // mixed twice before, and with the plain weights unless it is blended
    Edged,      // the two drawers may differ beside its edge
};

// In levels. Each mix of the software drawer loses up to two, since its weights sum to 255 and it rounds down. Over
// black, with colour and alpha alike, the middle of a ramp from 255 to 230 gives 226 and that of an added stretch from
// 241 to 244 gives 225, where both truly are 230.6.
int ToleranceFor(Kind kind, YColorOp op) {
    if (kind == Stretched && op == Add) return 6;
    return kind == Ramp && op != Copy ? 5 : 4;
}

struct Subject {
    const char* name;
    Kind kind;
    void (*draw)(YDrawer&, Props&, YColorOp);
};

constexpr YRect kBox{3, 4, 70, 50}, kInside{4, 6, 52, 50}, kPart{2, 3, 12, 9};  // the first is cut by the clip
constexpr YPoint kDiamond[] = {{28, 4}, {54, 26}, {30, 52}, {4, 30}};
constexpr YPointF kDiamondF[] = {{28, 4}, {54, 26}, {30, 52}, {4, 30}};

// clang-format off
const Subject kSubjects[] = {
    {"fill",       Flat,      [](YDrawer& d, Props&, YColorOp op) { d.FillRectangle(kBox, kOrange, op); }},
    {"across",     Ramp,      [](YDrawer& d, Props&, YColorOp op) { d.FillRectangleGradient(kBox, kOrange, kBlue, YGradientDirection::Horizontal, op); }},
    {"down",       Ramp,      [](YDrawer& d, Props&, YColorOp op) { d.FillRectangleGradient({3, 4, 50, 9}, kOrange, kBlue, YGradientDirection::Vertical, op); }},
    {"blit",       Flat,      [](YDrawer& d, Props& p, YColorOp op) { d.BitBlt(kBox, p.image, {2, 1}, op == Copy ? 255 : 180, op); }},
    {"tiles",      Flat,      [](YDrawer& d, Props& p, YColorOp op) { d.PatBlt(kBox.Moved({-9, -9}), p.image, kPart, 255, op); }},
    {"all tiled",  Flat,      [](YDrawer& d, Props& p, YColorOp op) { d.PatBlt(kBox, p.image, p.image.Bounds(), 255, op); }},
    {"stretch",    Stretched, [](YDrawer& d, Props& p, YColorOp op) { d.StretchBlt(kBox, p.image, kPart, 255, op); }},
    {"stretch h",  Stretched, [](YDrawer& d, Props& p, YColorOp op) { d.StretchBltH(kBox, p.image, kPart, 255, op); }},
    {"stretch v",  Stretched, [](YDrawer& d, Props& p, YColorOp op) { d.StretchBltV(kBox, p.image, kPart, 255, op); }},
    {"nine patch", Stretched, [](YDrawer& d, Props& p, YColorOp op) { d.BlitNinePatch(kInside, p.image, p.image.Bounds(), {5, 5}, YBitmapFill::Stretch, YBitmapFill::Pattern, YBitmapFill::Stretch, 255, op); }},
    {"mask",       Flat,      [](YDrawer& d, Props& p, YColorOp op) { d.AlphaMask(kBox, p.mask, {1, 2}, kOrange, op); }},
    {"text",       Flat,      [](YDrawer& d, Props& p, YColorOp op) { d.AlignedTextOut(p.font, kInside, "Gain is -3 dB", TextCenter, kOrange, op); }},
    {"outline",    Flat,      [](YDrawer& d, Props&, YColorOp op) { d.Rectangle(kInside, kOrange, op); d.SetPixel({9, 9}, kBlue); }},
    {"rules",      Edged,     [](YDrawer& d, Props&, YColorOp op) { d.Line({50, 9}, {4, 9}, {kBlue, op}); d.Line({9, 14}, {9, 50}, {kBlue, op}); }},
    {"lines",      Edged,     [](YDrawer& d, Props&, YColorOp op) { d.Line({4, 9}, {50, 30}, {kBlue, op}); d.LineF({9.5, 50.2}, {20.3, 24}, {kBlue, op}); }},
    {"open line",  Edged,     [](YDrawer& d, Props&, YColorOp op) { for (YPoint p : kDiamond) d.PolyLinePoint(p, {kBlue, op}); d.PolyLineEnd(); }},
    {"open f",     Edged,     [](YDrawer& d, Props& p, YColorOp op) { for (YPointF at : p.curve) d.PolyLinePointF(at, {kBlue, op}); d.PolyLineEnd(); }},
    {"list",       Edged,     [](YDrawer& d, Props&, YColorOp op) { d.PolyLine(kDiamond, {kBlue, op}, {1, 1}); }},
    {"list f",     Edged,     [](YDrawer& d, Props& p, YColorOp op) { d.PolyLineF(p.curve, {kBlue, op, 2}, {0, 5}); }},
    {"curve",      Edged,     [](YDrawer& d, Props& p, YColorOp op) { d.PaintHorizontalPolyLine(p.curve, {kBlue, op}, {0, 5}); }},
    {"rounded",    Edged,     [](YDrawer& d, Props&, YColorOp op) { d.RoundRectangle(kInside, 9, kBlue, op); d.Circle({28, 28}, 12, kOrange, op); }},
    {"pill",       Edged,     [](YDrawer& d, Props&, YColorOp op) { d.FillRoundRectangle({4, 4, 52, 22}, 99, kOrange, op); d.FillCircle({28, 41}, 12, kBlue, op); }},
    {"triangle",   Edged,     [](YDrawer& d, Props&, YColorOp op) { d.FillTriangle({6, 6}, {52, 20}, {14, 50}, kOrange, op); }},
    {"polygon",    Edged,     [](YDrawer& d, Props&, YColorOp op) { d.FillPolygon(kDiamond, kOrange, op, {1, 1}); }},
    {"polygon f",  Edged,     [](YDrawer& d, Props&, YColorOp op) { d.FillPolygonF(kDiamondF, kOrange, op, {1, 1}); }},
    {"area",       Edged,     [](YDrawer& d, Props& p, YColorOp op) { d.PaintHorizontalGraph(p.curve, 26, kOrange, op, {0, 2}); }},
    {"band",       Edged,     [](YDrawer& d, Props& p, YColorOp op) { d.PaintHorizontalGraph(p.curve, p.lower, kOrange, op, {0, 2}); }},
};
// clang-format on

constexpr int kColumns = 14;
constexpr YSize kScene{kColumns * kCell.width, 6 * kCell.height};

YRect CellOf(int subject, int op) {
    return YRect::At({subject % kColumns * kCell.width, (subject / kColumns * 3 + op) * kCell.height}, kCell);
}

int Distance(YColor a, YColor b) { return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)}); }

// The pixel itself or one of its eight neighbours.
template <typename Condition>
bool AnyAround(const YBitmap& picture, YPoint at, Condition holds) {
    const YRect around = YRect::Around(at, 1).Intersected(picture.Bounds());
    for (int y = around.top; y <= around.bottom; ++y) {
        if (std::any_of(picture.Row(y) + around.left, picture.Row(y) + around.right + 1, holds)) return true;
    }
    return false;
}

struct Card {
    const char* name;
    bool frame_buffers, non_power_of_two_textures;
};

class OpenGL : public testing::TestWithParam<Card> {
protected:
    OpenGL() {
        window->SetRole({.menu = true});  // no window manager comes between a request and its effect
        window->Show();
        Connect();
    }

    void Connect() {
        surface.reset();
        device.reset();
        window->SetRect(YToPixels(YRect::Of(kScene)));
        device = std::make_shared<YGlDevice>(window->Surface());
        device->frame_buffers = GetParam().frame_buffers;
        device->non_power_of_two_textures = GetParam().non_power_of_two_textures;
        surface.emplace(device, window->Surface());
        surface->Resize(kScene);
    }
    void Resize(YSize size) {
        window->SetRect(YToPixels(YRect::Of(size)));
        surface->Resize(size);
    }

    YBitmap Frame(YWindowSurface& on, const std::function<void(YDrawer&)>& draw) {
        YBitmap picture;
        EXPECT_TRUE(on.BeginFrame());
        on.Drawer().SetClipRectangle(on.Drawer().Bounds());
        on.Drawer().FillRectangle(on.Drawer().Bounds(), kGround, Copy);
        draw(on.Drawer());
        on.CopyTo(picture);
        if (on.IsAccelerated()) on.Present(*window, picture.Bounds());
        on.EndFrame();
        return picture;
    }
    YBitmap Frame(const std::function<void(YDrawer&)>& draw) { return Frame(*surface, draw); }

    YBitmap Scene(YWindowSurface& on) {
        return Frame(on, [&](YDrawer& drawer) {
            for (int i = 0; i < std::ssize(kSubjects); ++i) {
                for (int op = 0; op < std::ssize(kOps); ++op) {
                    YDrawer cell(drawer, CellOf(i, op).TopLeft(), kCell);
                    cell.SetClipRectangle({1, 1, 60, 60});
                    kSubjects[i].draw(cell, props, kOps[op]);
                }
            }
        });
    }

    XDesktop& desktop = XDesktop::Get();
    std::unique_ptr<YDisplay> display = YDisplay::Connect();
    std::unique_ptr<YNativeWindow> window = display->CreateWindow({0, 0, 100, 100});
    std::shared_ptr<YGlDevice> device;
    std::optional<YGlSurface> surface;
    Props props;
};

INSTANTIATE_TEST_SUITE_P(Cards, OpenGL,
                         testing::Values(Card{"Modern", true, true}, Card{"NoFrameBuffer", false, true},
                                         Card{"PowersOfTwo", true, false}),
                         [](const auto& info) { return info.param.name; });

TEST_P(OpenGL, DrawsWhatTheSoftwareDrawerDrawsAlsoAfterAResize) {
    Scene(*surface);
    Resize({70, 50});
    Scene(*surface);
    Resize(kScene);
    YSoftwareSurface software;
    software.Resize(kScene);
    const YBitmap expected = Scene(software), drawn = Scene(*surface);
    if (const char* folder = getenv("PICTURES")) {
        expected.SavePNGFile(YString::Widen(folder) + "/software.png");
        drawn.SavePNGFile(YString::Widen(folder) + "/" + YString::Widen(GetParam().name) + ".png");
    }

    for (int i = 0; i < std::ssize(kSubjects); ++i) {
        for (int op = 0; op < std::ssize(kOps); ++op) {
            const YRect cell = CellOf(i, op);
            const Kind kind = kSubjects[i].kind;
            int worst = 0, covered = 0, missed = 0;
            for (int y = cell.top; y <= cell.bottom; ++y) {
                for (int x = cell.left; x <= cell.right; ++x) {
                    const YColor wanted = expected.Pixel({x, y});
                    if (Distance(wanted, kGround) > 60) {
                        const bool is_drawn = AnyAround(drawn, {x, y}, [](YColor near) { return near != kGround; });
                        covered += is_drawn;
                        missed += !is_drawn;
                    }
                    if (kind == Edged && AnyAround(expected, {x, y}, [&](YColor near) { return near != wanted; })) {
                        continue;
                    }
                    worst = std::max(worst, Distance(wanted, drawn.Pixel({x, y})));
                }
            }
            SCOPED_TRACE(std::string(kSubjects[i].name) + ", operation " + std::to_string(op));
            EXPECT_LE(worst, ToleranceFor(kind, kOps[op]));
            EXPECT_GT(covered, 30);
            EXPECT_EQ(missed, 0);
        }
    }
    for (const YPoint at : {YPoint{10, 10}, {10, kScene.height - 1}, {kScene.width - 40, 30}}) {
        EXPECT_TRUE(Eventually([&] { return desktop.Pixel(YToPixels(at)) == (drawn.Pixel(at).ToARGB() & 0xFFFFFF); }));
    }
}

// So where the drawers are more than four levels apart, that is the software drawer's rounding.
TEST_P(OpenGL, RampsAndStretchedImagesFollowTheTrueFormula) {
    YBitmap ends({2, 1}, kOrange);
    ends.EditRow(0)[1] = kBlue;
    for (const YColorOp op : {Alphablend, Add}) {
        const YBitmap picture = Frame([&](YDrawer& d) {
            d.FillRectangleGradient({0, 0, 67, 0}, kOrange, kBlue, YGradientDirection::Horizontal, op);
            d.StretchBlt({0, 1, 67, 1}, ends, ends.Bounds(), 255, op);
        });
        for (int x = 0; x <= 67; ++x) {
            const auto between = [&](auto channel) {
                return std::lerp(1.0 * (kOrange.*channel), 1.0 * (kBlue.*channel), x / 67.0);
            };
            const double alpha = between(&YColor::a) / 255;
            for (const auto channel : {&YColor::r, &YColor::g, &YColor::b}) {
                const double level = between(channel) * alpha + (kGround.*channel) * (op == Add ? 1 : 1 - alpha);
                for (const int y : {0, 1}) EXPECT_NEAR(picture.Pixel({x, y}).*channel, std::min(level, 255.0), 2) << x;
            }
        }
    }
}

TEST_P(OpenGL, ThreeMoreOperationsIgnoreAlphaAndTheRestBlend) {
    const YColor ground = YColor::Grey(200), color = YColor::Grey(51, 102);
    for (const auto& test : {std::pair{Modulate, 40}, {Invert, 11}, {Subtract, 160}, {None, 140}, {Lighten, 140}}) {
        const YBitmap picture = Frame([&](YDrawer& d) {
            d.FillRectangle({0, 0, 9, 9}, ground, Copy);
            d.FillRectangle({0, 0, 9, 9}, color, test.first);
        });
        EXPECT_NEAR(picture.Pixel({5, 5}).g, test.second, 1) << static_cast<int>(test.first);
    }
}

TEST_P(OpenGL, AFrameGoesOnAfterAnotherWindowHasPaintedWithinIt) {
    const auto other_window = display->CreateWindow({0, 0, 30, 20});
    YGlSurface other(device, other_window->Surface());
    other.Resize({30, 20});
    const YBitmap picture = Frame([&](YDrawer& d) {
        d.SetClipRectangle({100, 100, 109, 109});
        EXPECT_EQ(Frame(other, [](YDrawer&) {}).Pixel({29, 19}), kGround);
        d.FillRectangle(d.Bounds(), kBlue, Copy);
    });
    EXPECT_EQ(picture.Pixel({100, 100}), kBlue);
    EXPECT_EQ(std::ranges::count(picture.Pixels(), kBlue), 100);
}

TEST_P(OpenGL, AnImageIsUploadedAnewAfterAChangeAndForANewContext) {
    YBitmap image({5, 3}, kBlue);
    const auto draw = [&](YDrawer& drawer) {
        drawer.BitBlt({0, 0, 4, 2}, image, {}, 255, Copy);
        drawer.PatBlt({0, 10, 20, 20}, image, {1, 1, 3, 2}, 255, Copy);
    };
    const auto shows = [&](YColor color) {
        const YBitmap picture = Frame(draw);
        return picture.Pixel({4, 2}) == color && picture.Pixel({20, 20}) == color;
    };
    EXPECT_TRUE(shows(kBlue));
    image.Fill(kYWhite);
    EXPECT_TRUE(shows(kYWhite));
    Connect();
    EXPECT_TRUE(shows(kYWhite));

    image.Free();
    EXPECT_EQ(device->GetLitter()->textures.size(), 2u);
    EXPECT_TRUE(shows(kGround));
    EXPECT_TRUE(device->GetLitter()->textures.empty());
}

TEST_P(OpenGL, ABitmapAboveTheCardsLimitIsDrawnInParts) {
    device->max_texture_size = 16;
    const YBitmap picture = Frame([&](YDrawer& d) { d.BitBlt({0, 0, 9, 9}, props.image, {12, 5}, 255, Copy); });
    EXPECT_EQ(picture.Pixel({9, 9}), props.image.Pixel({21, 14}).WithAlpha(255));
}

TEST_P(OpenGL, AThickCurveHasItsWidthAndBreaksWhereItIsNotFinite) {
    std::vector<YPointF> level;
    for (int x = 0; x < 40; ++x) level.push_back({1.0 * x, x == 20 ? -INFINITY : 10});
    for (const auto draw : {&YDrawer::PolyLineF, &YDrawer::PaintHorizontalPolyLine}) {
        const YBitmap picture = Frame([&](YDrawer& d) { (d.*draw)(level, {kBlue, Alphablend, 3}, {}); });
        for (int y = 0; y < 20; ++y) {
            for (const int x : {10, 30}) {
                EXPECT_LE(Distance(picture.Pixel({x, y}), std::abs(y - 10) <= 1 ? kBlue : kGround), 2) << x << "," << y;
            }
            EXPECT_EQ(picture.Pixel({20, y}), kGround);
        }
    }
}

TEST_P(OpenGL, WildCoordinatesChangeNothingOutsideTheClip) {
    constexpr int kNumbers[] = {INT32_MIN, -40000, -3, 0, 12, 25, 47, 40000, INT32_MAX};
    constexpr YRect kClip{10, 10, 40, 30};
    std::mt19937 random(1);
    const auto number = [&] { return kNumbers[random() % std::size(kNumbers)]; };
    const auto point = [&] { return YPoint{number(), number()}; };
    const auto rect = [&] { return YRect{number(), number(), number(), number()}; };
    const auto place = [&] { return YPointF{random() % 8 ? 1.0 * number() : NAN, random() % 8 ? number() : -1e300}; };
    YBitmap picture = Frame([&](YDrawer& d) {
        d.SetClipRectangle(kClip);
        for (int i = 0; i < 100; ++i) {
            const YPointF places[] = {place(), place(), place(), place()};
            const YLineStyle style{kBlue, Add, number()};
            d.BitBlt(rect(), props.image, point(), 255, Add);
            d.PatBlt(rect(), props.image, rect(), 255, Add);
            d.StretchBltH(rect(), props.image, rect(), 255, Add);
            d.AlphaMask(rect(), props.mask, point(), kBlue, Add);
            d.Line(point(), point(), style);
            d.FillRectangleGradient(rect(), kBlue, kOrange, YGradientDirection::Horizontal, Add);
            d.RoundRectangle(rect(), number() % 100, kBlue, Add);
            d.FillCircle(point(), number(), kBlue, Add);
            d.FillTriangle(point(), point(), point(), kBlue, Add);
            d.FillPolygonF(places, kBlue, Add, point());
            d.PaintHorizontalPolyLine(places, style, point());
            d.PaintHorizontalGraph(places, std::span(places).first(2), kBlue, Add, point());
        }
    });
    picture.FillRect(kClip, kGround);
    EXPECT_EQ(std::ranges::count(picture.Pixels(), kGround), kScene.width * kScene.height);
}

}  // namespace
