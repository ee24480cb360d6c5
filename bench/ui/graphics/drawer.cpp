/*
 * Times the software drawer against pixman for fills, masks, blits and stretching, and against
 * cairo for curves. Each benchmark makes a Canvas, whose drawer and reference images write into
 * the same bitmap memory, and hands its own drawing to one of the two Compare overloads. These add
 * the reference drawing and report both times. All random input comes from default-seeded
 * generators, so every run gets the same data.
 */
#include <cairo.h>
#include <pixman.h>

#include <cmath>
#include <random>

#include "bench.h"
#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/drawer_to_bitmap.h"

namespace {

constexpr YSize kScreen = {1000, 600};
constexpr YColor kColor = YColor::FromRGB(40, 120, 220, 100);
// kColor as pixman wants it, with the alpha multiplied in and 16 bits a channel: 40 * 100 / 255
// gives 16, 120 gives 47 and 220 gives 86. It must be changed together with kColor.
constexpr pixman_color_t kPremultiplied = {16 << 8, 47 << 8, 86 << 8, 100 << 8};

using PixmanImage = std::unique_ptr<pixman_image_t, decltype(&pixman_image_unref)>;

PixmanImage Own(pixman_image_t* image) { return {image, pixman_image_unref}; }
// Makes an image over existing pixels without copying them, so the pixels must outlive it. The
// stride is in bytes and assumes rows without padding: 1000 pixels of 32 bits give 4000.
PixmanImage Wrap(pixman_format_code_t format, YSize size, void* pixels) {
    const int stride = size.width * PIXMAN_FORMAT_BPP(format) / 8;
    return Own(pixman_image_create_bits(format, size.width, size.height, static_cast<uint32_t*>(pixels), stride));
}

YBitmap Noise(YSize size) {
    std::mt19937 random;
    YBitmap bitmap(size);
    // The alpha is random as well, so the blending can't take a short cut for opaque or empty
    // areas.
    for (YColor& pixel : bitmap.EditPixels()) pixel = YColor::FromARGB(static_cast<uint32_t>(random()));
    return bitmap;
}

// A window's back buffer, for us and for both references.
struct Canvas {
    Canvas() {
        // The size comes first, because the pixman image wraps the rows that exist at that moment.
        // Resizing the screen later would leave it with the old pixels.
        screen.SetSizeWithSystemBitmap(kScreen);
        pixman = Wrap(PIXMAN_x8r8g8b8, kScreen, screen.EditRow(0));
    }

    // Composites the source over the whole screen as the reference. The mask is only borrowed for
    // the call; null means none.
    void Compare(const std::string& name, const std::function<void()>& ours, const PixmanImage& source,
                 pixman_image_t* mask = nullptr) {
        const auto composite = [&] {
            pixman_image_composite32(PIXMAN_OP_OVER, source.get(), mask, pixman.get(), 0, 0, 0, 0, 0, 0, kScreen.width,
                                     kScreen.height);
        };
        Report(name, BestSeconds(ours, composite), "pixman", "ms", 1e-3);
    }

    // `finish` gets the path along the curve.
    void Compare(const std::string& name, const std::function<void()>& ours,
                 const std::function<void(cairo_t*)>& finish) {
        // The surface draws straight into the screen's rows and doesn't own them, so destroying it
        // leaves the bitmap alone.
        cairo_surface_t* surface =
            cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(screen.EditRow(0)), CAIRO_FORMAT_RGB24,
                                                kScreen.width, kScreen.height, 4 * kScreen.width);
        cairo_t* cairo = cairo_create(surface);
        // Unlike pixman, cairo takes the colour without the alpha multiplied in: 40 / 255 is 0.16
        // and 100 / 255 is 0.39.
        cairo_set_source_rgba(cairo, 0.16, 0.47, 0.86, 0.39);
        cairo_set_line_width(cairo, 1);
        const auto reference = [&] {
            // The first cairo_line_to only sets the starting point, as the path is empty. `finish`
            // has to use up the path, as cairo_fill and cairo_stroke do, or each run would add to
            // the one before.
            for (const YPointF point : curve) cairo_line_to(cairo, point.x, point.y);
            finish(cairo);
        };
        Report(name, BestSeconds(ours, reference), "cairo", "ms", 1e-3);
        cairo_destroy(cairo);
        cairo_surface_destroy(surface);
    }

    static std::vector<YPointF> Spectrum() {
        std::minstd_rand random;
        std::uniform_real_distribution<double> noise(-20, 20);
        std::vector<YPointF> points;
        // One point for each pixel column. The sine and the noise together stay within 170 of the
        // middle, so y lies between 130 and 470, inside the 600 rows.
        for (double x = 0; x < kScreen.width; ++x) points.push_back({x, 300 + 150 * std::sin(x / 120) + noise(random)});
        return points;
    }

    YBitmap screen;
    YDrawerToYBitmap drawer{screen};
    // Empty until the constructor has sized the screen; a null pointer never reaches the deleter.
    // Being declared after the screen, it is released before the pixels it wraps.
    PixmanImage pixman = Own(nullptr);
    const std::vector<YPointF> curve = Spectrum();
    const YRect all = YRect::Of(kScreen);
};

const Benchmark fill("translucent fill, 1000 x 600", [](const std::string& name) {
    Canvas canvas;
    canvas.Compare(
        name, [&] { canvas.drawer.FillRectangle(canvas.all, kColor, YColorOp::Alphablend); },
        Own(pixman_image_create_solid_fill(&kPremultiplied)));
});

const Benchmark masked("colour through a mask, 1000 x 600", [](const std::string& name) {
    Canvas canvas;
    YAlphaMask mask;
    Noise(kScreen).ExtractAlpha(mask);
    canvas.Compare(
        name, [&] { canvas.drawer.AlphaMask(canvas.all, mask, {}, kColor, YColorOp::Alphablend); },
        Own(pixman_image_create_solid_fill(&kPremultiplied)), Wrap(PIXMAN_a8, kScreen, mask.EditRow(0)).get());
});

const Benchmark blit("blit with alpha, 1000 x 600", [](const std::string& name) {
    Canvas canvas;
    YBitmap image = Noise(kScreen);
    canvas.Compare(
        name, [&] { canvas.drawer.BitBlt(canvas.all, image, {}, 255, YColorOp::Alphablend); },
        Wrap(PIXMAN_a8r8g8b8, kScreen, image.EditRow(0)));
});

const Benchmark stretch("200 x 120 stretched over 1000 x 600, blended", [](const std::string& name) {
    Canvas canvas;
    YBitmap image = Noise({200, 120});
    const PixmanImage source = Wrap(PIXMAN_a8r8g8b8, image.Size(), image.EditRow(0));
    pixman_transform_t scale;
    // The transform leads from the destination back to the source, hence 0.2 and not 5: 1000 * 0.2
    // is 200 and 600 * 0.2 is 120.
    pixman_transform_init_scale(&scale, pixman_double_to_fixed(0.2), pixman_double_to_fixed(0.2));
    pixman_image_set_transform(source.get(), &scale);
    pixman_image_set_filter(source.get(), PIXMAN_FILTER_BILINEAR, nullptr, 0);
    // At the borders the bilinear filter reads beyond the source. Repeating the edge pixels keeps
    // transparent ones from being mixed in there.
    pixman_image_set_repeat(source.get(), PIXMAN_REPEAT_PAD);
    canvas.Compare(
        name, [&] { canvas.drawer.StretchBlt(canvas.all, image, image.Bounds(), 255, YColorOp::Alphablend); }, source);
});

const Benchmark area("area under a noisy curve of 1000 points", [](const std::string& name) {
    Canvas canvas;
    canvas.Compare(
        name,
        [&] { canvas.drawer.PaintHorizontalGraph(canvas.curve, canvas.all.bottom, kColor, YColorOp::Alphablend, {}); },
        [](cairo_t* cairo) {
            // The curve ends at x = 999. Two more points lead down and back along the bottom, and
            // cairo_fill closes the shape up to the first point.
            cairo_line_to(cairo, kScreen.width - 1, kScreen.height);
            cairo_line_to(cairo, 0, kScreen.height);
            cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
            cairo_fill(cairo);
        });
});

const Benchmark line("noisy curve of 1000 points as a line", [](const std::string& name) {
    Canvas canvas;
    // cairo_stroke itself serves as `finish`: it draws with the width of 1 set in Compare and
    // clears the path.
    canvas.Compare(
        name, [&] { canvas.drawer.PaintHorizontalPolyLine(canvas.curve, {kColor}, {}); }, cairo_stroke);
});

}  // namespace
