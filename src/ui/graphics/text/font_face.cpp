#include "ui/graphics/text/font_face.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cmath>

#include "base/core/exception.h"
#include "base/core/system_path.h"
#include "base/core/text/name_index.h"
#include "ui/graphics/alpha_mask.h"

namespace {

constexpr int kSubpixels = 64;          // FreeType's lengths are in 64ths of a pixel
constexpr double kMatrixOne = 65536;    // and its factors in 65536ths
constexpr double kLargestSize = 1024;   // pixels; skins from outside choose sizes,
constexpr FT_Pos kLargestGlyph = 4096;  // and their fonts the outlines

// These tell nothing that the bold and italic flags don't.
constexpr YEnumNameIndex kPlainStyleNames("Regular", "Book", "Roman", "Bold", "Italic", "Oblique", "Bold Italic",
                                          "Bold Oblique");

std::shared_ptr<FT_LibraryRec_> SharedLibrary() {
    static std::weak_ptr<FT_LibraryRec_> known;
    std::shared_ptr<FT_LibraryRec_> shared = known.lock();
    if (!shared) {
        FT_Library library = nullptr;
        if (FT_Init_FreeType(&library) != 0) throw std::bad_alloc();
        shared = {library, FT_Done_FreeType};
        known = shared;
    }
    return shared;
}

void CheckOpened(FT_Error error) {
    if (error == 0) return;
    const YString reason = error == FT_Err_Unknown_File_Format ? YTranslate("Unknown font file format.")
                                                               : YTranslate("Invalid font file format.");
    throw YException(YTranslate("Invalid file contents. ") + reason, YErrorCategory::StreamData);
}

bool IsOfSaneSize(const FT_Outline& outline) {
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    const auto fits = [](FT_Pos place) { return std::abs(place / kSubpixels) <= kLargestGlyph; };
    return std::ranges::all_of(std::array{box.xMin, box.xMax, box.yMin, box.yMax}, fits) && fits(box.xMax - box.xMin) &&
           fits(box.yMax - box.yMin);
}

std::shared_ptr<const YAlphaMask> ToMask(const FT_Bitmap& bitmap) {
    const YSize size{static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows)};
    if (size.IsEmpty() || bitmap.pixel_mode != FT_PIXEL_MODE_GRAY) return nullptr;
    auto mask = std::make_shared<YAlphaMask>(size);
    for (int y = 0; y < size.height; ++y) std::copy_n(bitmap.buffer + y * bitmap.pitch, size.width, mask->EditRow(y));
    mask->BuildSpans();
    return mask;
}

}  // namespace

YFontFace::YFontFace(const YString& path) : library_(SharedLibrary()) {
    CheckOpened(FT_New_Face(library_.get(), YToSystemPath(path).c_str(), 0, &face_));
}

YFontFace::YFontFace(std::shared_ptr<const std::vector<uint8_t>> file)
    : library_(SharedLibrary()), file_(std::move(file)) {
    CheckOpened(FT_New_Memory_Face(library_.get(), file_->data(), std::ssize(*file_), 0, &face_));
}

YFontFace::~YFontFace() { FT_Done_Face(face_); }

YFontDescriptor YFontFace::Describe() const {
    if (!face_->family_name) throw YException(YTranslate("Invalid font family name."));
    YString family = YString::Widen(face_->family_name);
    const YString style = YString::Widen(face_->style_name ? face_->style_name : "");
    if (kPlainStyleNames.Find(style) < 0) family += YString(" ") + style;
    return {.path = {},
            .family = family,
            .bold = (face_->style_flags & FT_STYLE_FLAG_BOLD) != 0,
            .italic = (face_->style_flags & FT_STYLE_FLAG_ITALIC) != 0};
}

void YFontFace::SetTransform(double widening, double slant) {
    FT_Matrix matrix{std::lround(widening * kMatrixOne), std::lround(slant * kMatrixOne), 0, std::lround(kMatrixOne)};
    FT_Set_Transform(face_, &matrix, nullptr);
}

std::optional<YFontFace::Metrics> YFontFace::SetSize(double height, double width) {
    if (!(std::abs(height) <= kLargestSize && std::abs(width) <= kLargestSize)) return {};
    const FT_Error error =
        height >= 0 && width >= 0
            ? FT_Set_Char_Size(face_, static_cast<FT_F26Dot6>(width * kSubpixels),
                               static_cast<FT_F26Dot6>(height * kSubpixels), 0, 0)
            : FT_Set_Pixel_Sizes(face_, static_cast<FT_UInt>(std::abs(width)), static_cast<FT_UInt>(std::abs(height)));
    if (error != 0) return {};

    const FT_Size_Metrics& metrics = face_->size->metrics;
    if (metrics.height <= 0) return {};
    const auto pixels = [](FT_Pos length) {
        return static_cast<int>(std::clamp(length / kSubpixels, -kLargestGlyph, kLargestGlyph));
    };
    const int ascent = pixels(metrics.ascender), descent = -pixels(metrics.descender);
    return Metrics{ascent, descent, std::max(ascent + descent, pixels(metrics.height))};
}

bool YFontFace::Has(char16_t code) const { return FT_Get_Char_Index(face_, code) != 0; }

std::vector<char16_t> YFontFace::Characters() const {
    std::vector<char16_t> characters;
    if (!FT_IS_SCALABLE(face_)) return characters;  // Render leaves out bitmaps
    FT_UInt glyph = 0;
    for (FT_ULong code = FT_Get_First_Char(face_, &glyph); glyph != 0 && code <= 0xFFFF;
         code = FT_Get_Next_Char(face_, code, &glyph)) {
        characters.push_back(static_cast<char16_t>(code));
    }
    return characters;
}

std::optional<YFontFace::Rendering> YFontFace::Render(char16_t code) {
    if (FT_Load_Char(face_, code, FT_LOAD_FORCE_AUTOHINT | FT_LOAD_NO_BITMAP) != 0) return {};
    const FT_GlyphSlot slot = face_->glyph;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE || !IsOfSaneSize(slot->outline)) return {};
    if (std::abs(slot->advance.x / kSubpixels) > kLargestGlyph) return {};
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) return {};
    return Rendering{static_cast<float>(slot->advance.x) / kSubpixels,
                     static_cast<int>(slot->advance.y / kSubpixels),
                     {slot->bitmap_left, -slot->bitmap_top},
                     ToMask(slot->bitmap)};
}
