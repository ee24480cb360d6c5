#include "ui/graphics/text/font.h"

#include <cmath>

#include "base/core/boundary.h"
#include "base/core/exception.h"
#include "ui/graphics/text/aligned_text.h"
#include "ui/graphics/text/font_face.h"

namespace {

constexpr double kBoldWidening = 1.25;
constexpr double kItalicSlant = 0.25;
constexpr float kLeastBlank = 3;  // pixels between words: with fewer, small ones run together

// Latin letters, each as far behind its capital. With a step of 2, capitals stand between them.
struct SmallLetters {
    char16_t first, last;
    int step, distance;
};
constexpr SmallLetters kSmallLetters[] = {
    {u'a', u'z', 1, 32},    {0x00E0, 0x00F6, 1, 32}, {0x00F8, 0x00FE, 1, 32}, {0x0101, 0x012F, 2, 1},
    {0x0133, 0x0137, 2, 1}, {0x013A, 0x0148, 2, 1},  {0x014B, 0x0177, 2, 1},  {0x017A, 0x017E, 2, 1},
};

char16_t Capital(char16_t code) {
    for (const SmallLetters& letters : kSmallLetters) {
        const bool is_small =
            code >= letters.first && code <= letters.last && (code - letters.first) % letters.step == 0;
        if (is_small) return code - letters.distance;
    }
    return code;
}

int AdvanceOf(YFont& font, char16_t code) { return code < u' ' && code != u'\t' ? 0 : font.GetGlyph(code).advance.x; }

}  // namespace

YFont::YFont() = default;
YFont::~YFont() = default;

void YFont::LoadFromFile(const YFontDescriptor& descriptor) {
    Release();
    Adopt(std::make_unique<YFontFace>(descriptor.path));
    path = descriptor.path;
}

void YFont::LoadFromMemory(std::shared_ptr<const std::vector<uint8_t>> file) {
    Release();
    Adopt(std::make_unique<YFontFace>(std::move(file)));
}

void YFont::Adopt(std::unique_ptr<YFontFace> face) {
    const YFontDescriptor found = face->Describe();
    family = found.family;
    bold = found.bold;
    italic = found.italic;
    face_ = std::move(face);
    SetMetrics(0, 0, 0);
}

void YFont::SelectSystemFont(const YString& family_name, bool want_bold, bool want_italic, bool any_style) {
    LoadFromFile(FindSystemFont(family_name, want_bold, want_italic, any_style));
    SetSyntheticStyle(want_bold, want_italic);
}

void YFont::Release() {
    ClearGlyphs();
    stand_ins_.clear();
    face_.reset();
}

void YFont::SetSyntheticStyle(bool want_bold, bool want_italic) {
    ClearGlyphs();
    const bool widen = want_bold && !bold, slant = want_italic && !italic;
    if (!face_ || !(widen || slant)) return;
    face_->SetTransform(widen ? kBoldWidening : 1, slant ? kItalicSlant : 0);
    bold |= widen;
    italic |= slant;
}

void YFont::SetSize(double height, double width) {
    ClearGlyphs();
    const auto metrics = face_ ? face_->SetSize(height, width) : std::nullopt;
    if (!metrics) throw YException(YTranslate("Unable to accept required font size."));
    SetMetrics(metrics->ascent, metrics->descent, metrics->height);
    height_ = height;
    width_ = width;
    stand_ins_.clear();
}

void YFont::SetMetrics(int ascent, int descent, int face_height) {
    ascent_ = ascent;
    descent_ = descent;
    face_height_ = face_height;
}

const YFont::Glyph& YFont::GetGlyph(char16_t code) {
    if (uppercase) code = Capital(code);
    if (code < latin_glyphs_.size()) {
        std::optional<Glyph>& glyph = latin_glyphs_[code];
        if (!glyph) glyph = RenderGlyph(code);
        return *glyph;
    }
    const auto known = other_glyphs_.find(code);
    return known != other_glyphs_.end() ? known->second : other_glyphs_.emplace(code, RenderGlyph(code)).first->second;
}

YFontFace* YFont::FaceWith(char16_t code) {
    if (!face_ || code < u' ' || face_->Has(code)) return face_.get();
    for (const auto& face : stand_ins_) {
        if (face->Has(code)) return face.get();
    }
    return YGuardBoundary(face_.get(), [&] {
        const YFontDescriptor* installed = FindSystemFontWith(code);
        if (!installed) return face_.get();
        auto face = std::make_unique<YFontFace>(installed->path);
        face->SetSize(height_, width_);
        return stand_ins_.emplace_back(std::move(face)).get();
    });
}

YFont::Glyph YFont::RenderGlyph(char16_t code) {
    YFontFace* const face = FaceWith(code);
    const auto rendering = face ? face->Render(code) : std::nullopt;
    if (!rendering) return {};
    const int baseline = ascent_ + vertical_space / 2 - vertical_shift;
    const float advance = code == u' ' ? std::max(rendering->advance_x, kLeastBlank) : rendering->advance_x;
    return {{YPointF::Truncate(std::ceil(advance + space_between_chars)), rendering->advance_y},
            rendering->offset + YPoint{0, baseline},
            rendering->mask};
}

void YFont::ClearGlyphs() {
    latin_glyphs_.fill(std::nullopt);
    other_glyphs_.clear();
}

YSize YFont::MeasureText(const YString& text) {
    return YAlignedText(*this, text, YAlignedText::kUnbounded, TextLeft).Size();
}

int YFont::GetTextWidth(std::u16string_view text) {
    int64_t width = 0;
    for (const char16_t code : text) width += AdvanceOf(*this, code);
    return static_cast<int>(std::min<int64_t>(width, INT32_MAX / 2));
}

int YFont::FitCharacters(std::u16string_view text, int width) {
    int count = 0;
    for (const char16_t code : text) {
        if (code == u'\n') break;
        width -= AdvanceOf(*this, code);
        if (width < 0) break;
        ++count;
    }
    return count;
}

int YFont::FitLine(std::u16string_view text, int width) {
    const int count = FitCharacters(text, width);
    if (count == std::ssize(text)) return count;
    for (int last = count; last >= 0; --last) {
        if (text[last] <= u' ') return last + 1;
    }
    return count;
}
