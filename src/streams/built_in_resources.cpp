/*
 * Draws the built-in images at run time and packs them into one resource package. Each entry of
 * the image table names a function that fills shapes and letters on a canvas and returns it as a
 * TGA file. On the first call the files are written one after the other into a single block of
 * data, while an XML index records the id, offset and size of each. Later calls return the same
 * package.
 */
#include "streams/built_in_resources.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>

namespace {

// Grey pixels with alpha; whoever shows them brings the colour.
class Canvas {
public:
    Canvas(int width, int height) : width_(width), height_(height), pixels_(width * height) {}

    // Fills a shape, given by the distance of a point from its edge: in pixels, negative inside.
    template <typename Distance>
    void Fill(float grey, Distance&& distance) {
        // The distance is taken at the pixel's centre. A centre on the edge gives half cover, half
        // a pixel inside gives full cover and half a pixel outside none, which smooths the edges.
        for (int y = 0; y < height_; ++y) {
            for (int x = 0; x < width_; ++x) Blend(x, y, grey, 0.5f - distance(x + 0.5f, y + 0.5f));
        }
    }

    void Write(float grey, std::string_view text);  // in the middle

    // Uncompressed, 32 bits a pixel. The older form has its rows from the bottom up and a footer.
    std::vector<uint8_t> ToTGA(bool with_footer = false) const;

private:
    struct Pixel {
        float grey = 0, alpha = 0;
    };

    // Lays a grey over what is there. Grey is kept unmultiplied, hence the division by the new
    // alpha: 1 at cover 0.5 over an opaque 0.2 gives 0.6, while over an empty pixel it stays 1 and
    // alpha becomes 0.5. Without any alpha the division is skipped. The point must lie on the
    // canvas.
    void Blend(int x, int y, float grey, float cover) {
        cover = std::clamp(cover, 0.0f, 1.0f);
        Pixel& pixel = pixels_[y * width_ + x];
        const float alpha = cover + pixel.alpha * (1 - cover);
        if (alpha > 0) pixel.grey = (grey * cover + pixel.grey * pixel.alpha * (1 - cover)) / alpha;
        pixel.alpha = alpha;
    }

    int width_, height_;
    std::vector<Pixel> pixels_;
};

constexpr int kGlyphWidth = 5, kGlyphHeight = 7;
// A character's place here is its row in kGlyphs, so both must grow together.
constexpr std::string_view kGlyphNames = "0123456789BMS";
// A row of five pixels each, the leftmost in the highest bit.
constexpr uint8_t kGlyphs[][kGlyphHeight] = {
    {14, 17, 19, 21, 25, 17, 14},  // 0
    {4, 12, 4, 4, 4, 4, 14},
    {14, 17, 1, 2, 4, 8, 31},
    {31, 2, 4, 2, 1, 17, 14},
    {2, 6, 10, 18, 31, 2, 2},
    {31, 16, 30, 1, 1, 17, 14},
    {6, 8, 16, 30, 17, 17, 14},
    {31, 1, 2, 4, 8, 8, 8},
    {14, 17, 17, 14, 17, 17, 14},
    {14, 17, 17, 15, 1, 2, 12},
    {30, 17, 17, 30, 17, 17, 30},  // B
    {17, 27, 21, 21, 17, 17, 17},
    {15, 16, 16, 14, 1, 1, 30},
};

// The text may hold only characters of kGlyphNames and must fit the canvas. The last glyph needs
// no gap behind it, hence the + 1: "10" on 19 pixels starts at (19 - 12 + 1) / 2 = 4 and leaves 4
// free on either side.
void Canvas::Write(float grey, std::string_view text) {
    int left = (width_ - static_cast<int>(text.size()) * (kGlyphWidth + 1) + 1) / 2;
    const int top = (height_ - kGlyphHeight) / 2;
    for (const char character : text) {
        const auto& glyph = kGlyphs[kGlyphNames.find(character)];
        for (int y = 0; y < kGlyphHeight; ++y) {
            // The bit, 0 or 1, serves as the cover, so unset pixels keep what lies below.
            for (int x = 0; x < kGlyphWidth; ++x) Blend(left + x, top + y, grey, glyph[y] >> (kGlyphWidth - 1 - x) & 1);
        }
        left += kGlyphWidth + 1;
    }
}

std::vector<uint8_t> Canvas::ToTGA(bool with_footer) const {
    const uint8_t first_row_on_top = with_footer ? 0 : 0x20;
    std::vector<uint8_t> file(18);
    file[2] = 2;  // true colour
    // Only the low byte of each size is written and the high one stays 0: a canvas may be at most
    // 255 pixels wide or high.
    file[12] = static_cast<uint8_t>(width_);
    file[14] = static_cast<uint8_t>(height_);
    file[16] = 32;
    file[17] = 8 | first_row_on_top;  // bits of alpha
    for (int row = 0; row < height_; ++row) {
        const Pixel* pixel = &pixels_[(first_row_on_top ? row : height_ - 1 - row) * width_];
        for (int x = 0; x < width_; ++x, ++pixel) {
            file.insert(file.end(), 3, static_cast<uint8_t>(std::lround(pixel->grey * 255)));
            file.push_back(static_cast<uint8_t>(std::lround(pixel->alpha * 255)));
        }
    }
    if (with_footer) {
        // The length is given because the text starts with zero bytes, at which a plain conversion
        // would stop: 8 zeros, 17 characters and the closing zero make 26.
        constexpr std::string_view kFooter("\0\0\0\0\0\0\0\0TRUEVISION-XFILE.\0", 26);
        file.insert(file.end(), kFooter.begin(), kFooter.end());
    }
    return file;
}

// Icon of a filter type: its response, from -1 to 1 over frequencies from -1 to 1.
std::vector<uint8_t> DrawResponse(float (*response)(float)) {
    constexpr int kWidth = 26, kHeight = 16;
    // Responses of 1 and -1 land at y = 2 and y = 14, which leaves room for the stroke.
    constexpr float kHalfStroke = 0.9f, kRange = kHeight / 2 - 2;
    Canvas canvas(kWidth, kHeight);
    canvas.Fill(0.85f, [&](float x, float y) {
        const auto line = [&](float at) { return kHeight / 2 - kRange * response((at - kWidth / 2) / (kWidth / 2)); };
        // Dividing the vertical distance by the length of the slope comes close to the true
        // distance from the curve, so steep parts don't look thicker than flat ones. The larger of
        // two distances intersects the shapes: here it ends the stroke 1.5 pixels from each side.
        const float slope = line(x + 0.5f) - line(x - 0.5f);
        const float from_ends = std::abs(x - kWidth / 2) - (kWidth / 2 - 1.5f);
        return std::max(std::abs(y - line(x)) / std::hypot(1.0f, slope) - kHalfStroke, from_ends);
    });
    return canvas.ToTGA();
}

float Bell(float x) { return std::exp(-12 * x * x); }
float Step(float x) { return std::tanh(5 * x); }

// The handle that moves a band. Its brightness stays when it takes the colour of its band.
std::vector<uint8_t> DrawHandle(std::string_view number) {
    constexpr int kSize = 19;
    Canvas canvas(kSize, kSize);
    const auto disc = [](float radius) {
        return [=](float x, float y) { return std::hypot(x - kSize / 2.0f, y - kSize / 2.0f) - radius; };
    };
    canvas.Fill(0.35f, disc(9));
    canvas.Fill(1, disc(7.75f));
    canvas.Write(0.1f, number);
    return canvas.ToTGA();
}

std::vector<uint8_t> DrawSwitch(std::string_view letter, bool on) {
    constexpr int kSize = 11;
    Canvas canvas(kSize, kSize);
    // A distance of -1 everywhere covers the whole square; a switch that is off is just its letter
    // on a transparent ground.
    if (on) canvas.Fill(1, [](float, float) { return -1; });
    canvas.Write(on ? 0.1f : 0.6f, letter);
    return canvas.ToTGA(true);
}

std::vector<uint8_t> DrawLogo() {
    constexpr int kSize = 32;
    Canvas canvas(kSize, kSize);
    canvas.Fill(0.2f, [](float x, float y) { return std::hypot(x - kSize / 2, y - kSize / 2) - 15.5f; });
    canvas.Fill(1, [](float x, float y) {
        // The line peaks at y = 10 in the middle and runs out towards y = 21.
        const auto line = [](float at) { return 21 - 11 * Bell((at - kSize / 2) / 12); };
        const float slope = line(x + 0.5f) - line(x - 0.5f);
        return std::max(std::abs(y - line(x)) / std::hypot(1.0f, slope) - 1.25f, std::abs(x - kSize / 2) - 11);
    });
    return canvas.ToTGA();
}

using Draw = std::vector<uint8_t> (*)();

// The lambdas capture nothing, as only such convert to the plain function pointers that Draw and
// DrawResponse take.
constexpr struct {
    YString id, element;
    Draw draw;
} kImages[] = {
    {"Eqallpass", "resourceEq", [] { return DrawResponse([](float) { return 0.0f; }); }},
    {"Eqbandpass", "resourceEq", [] { return DrawResponse([](float x) { return 1.7f * Bell(x) - 1; }); }},
    {"Eqeqpoint", "resourceEq", [] { return DrawHandle(""); }},
    {"Eqeqpoint1", "resourceEq", [] { return DrawHandle("1"); }},
    {"Eqeqpoint10", "resourceEq", [] { return DrawHandle("10"); }},
    {"Eqeqpoint2", "resourceEq", [] { return DrawHandle("2"); }},
    {"Eqeqpoint3", "resourceEq", [] { return DrawHandle("3"); }},
    {"Eqeqpoint4", "resourceEq", [] { return DrawHandle("4"); }},
    {"Eqeqpoint5", "resourceEq", [] { return DrawHandle("5"); }},
    {"Eqeqpoint6", "resourceEq", [] { return DrawHandle("6"); }},
    {"Eqeqpoint7", "resourceEq", [] { return DrawHandle("7"); }},
    {"Eqeqpoint8", "resourceEq", [] { return DrawHandle("8"); }},
    {"Eqeqpoint9", "resourceEq", [] { return DrawHandle("9"); }},
    {"Eqhighpass", "resourceEq", [] { return DrawResponse([](float x) { return 0.4f + std::min(0.0f, 3 * x + 0.6f); }); }},
    {"Eqhighshelf", "resourceEq", [] { return DrawResponse([](float x) { return 0.6f * Step(x); }); }},
    {"Eqhighslope", "resourceEq", [] { return DrawResponse([](float x) { return std::max(0.0f, x) - 0.4f; }); }},
    {"Eqlowpass", "resourceEq", [] { return DrawResponse([](float x) { return 0.4f + std::min(0.0f, 0.6f - 3 * x); }); }},
    {"Eqlowshelf", "resourceEq", [] { return DrawResponse([](float x) { return -0.6f * Step(x); }); }},
    {"Eqlowslope", "resourceEq", [] { return DrawResponse([](float x) { return std::max(0.0f, -x) - 0.4f; }); }},
    {"Eqnotch", "resourceEq", [] { return DrawResponse([](float x) { return 0.5f - 1.5f * Bell(2 * x); }); }},
    {"Eqpeak", "resourceEq", [] { return DrawResponse([](float x) { return 1.4f * Bell(1.5f * x) - 0.5f; }); }},
    {"MultiBandBypass0", "resourceMultiBand", [] { return DrawSwitch("B", false); }},
    {"MultiBandBypass1", "resourceMultiBand", [] { return DrawSwitch("B", true); }},
    {"MultiBandMute0", "resourceMultiBand", [] { return DrawSwitch("M", false); }},
    {"MultiBandMute1", "resourceMultiBand", [] { return DrawSwitch("M", true); }},
    {"MultiBandSolo0", "resourceMultiBand", [] { return DrawSwitch("S", false); }},
    {"MultiBandSolo1", "resourceMultiBand", [] { return DrawSwitch("S", true); }},
    {"Generallogo", "resourceGeneral", DrawLogo},
};

}  // namespace

const YResources& YBuiltInResources() {
    static const auto& resources = *[] {  // never destroyed: windows may still be open when the process ends
        YXMLItem index("resources");
        YXMLItem* elements = index.AddSubItem("resources");
        YMemoryStream data;
        for (const auto& image : kImages) {
            const auto file = image.draw();
            YXMLItem* element = elements->AddSubItem(image.element);
            element->SetAttribute("id", image.id);
            // Taken before the write, the size so far is where this file begins: the first image
            // takes 18 + 26 * 16 * 4 = 1682 bytes, so the second starts at 1682.
            element->SetAttributeInt64("offset", data.GetSize());
            element->SetAttributeInt64("size", static_cast<int64_t>(file.size()));
            data.Write(file.data(), static_cast<int32_t>(file.size()));
        }
        return new YResources(index, data.GetBuffer());
    }();
    return resources;
}
