#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "base/core/object.h"
#include "ui/graphics/geometry.h"
#include "ui/graphics/text/font_descriptor.h"

class YAlphaMask;
class YFontFace;

// One face at one size, which renders each character once and keeps it. GUI thread.
//
//     font.SelectSystemFont("Tahoma", true, false, true);  // or LoadFrom..., then SetSyntheticStyle
//     font.SetSize(12, 12);
//     const YFont::Glyph& glyph = font.GetGlyph(u'A');
class YFont : public YFontDescriptor, public YObject {
public:
    struct Glyph {
        YPoint advance;                          // from this character's pen position to the next one's
        YPoint offset;                           // from the pen, at the top of the line, to the mask's top left corner
        std::shared_ptr<const YAlphaMask> mask;  // none for a character without pixels
    };

    YFont();
    ~YFont() override;

    // Loading throws "Invalid file contents. ..." and leaves the font without a face.
    void LoadFromFile(const YFontDescriptor& descriptor);
    void LoadFromMemory(std::shared_ptr<const std::vector<uint8_t>> file);  // which several fonts may share
    // An installed font, with the bold and italic that it lacks imitated.
    void SelectSystemFont(const YString& family_name, bool want_bold, bool want_italic, bool any_style);
    void Release();

    // Imitates what the face is not already: bold by widening it, italic by slanting it.
    void SetSyntheticStyle(bool want_bold, bool want_italic);
    // Pixels to the em; negative sizes count whole pixels only. Throws for sizes that the face can't take.
    void SetSize(double height, double width);

    int Ascent() const { return ascent_; }    // from the top of a line to its baseline
    int Descent() const { return descent_; }  // below the baseline
    int FaceHeight() const { return face_height_; }
    int LineHeight() const { return face_height_ + vertical_space; }  // from one line of a text to the next

    // From an installed font if the face lacks the character. Valid until the face, its style or its size changes.
    const Glyph& GetGlyph(char16_t code);
    void ClearGlyphs();
    YSize MeasureText(const YString& text);  // broken at its line feeds only

    // For editing a text. Control characters other than the tab have no width.
    int GetTextWidth(std::u16string_view text);
    int FitCharacters(std::u16string_view text, int width);  // how many of those before the first line feed fit
    int FitLine(std::u16string_view text, int width);        // the next wrapped line, with the character that ends it

    // The file of an installed font. Answers are remembered in "SystemFonts.cache", so the font folders are scanned only
    // for a new request, and once a process. Well-known families that Linux lacks have stand-ins. Throws when there is
    // no such family, or none in that style unless `any_style` allows another.
    static YFontDescriptor FindSystemFont(const YString& family_name, bool want_bold, bool want_italic, bool any_style);
    static const std::vector<YFontDescriptor>& SystemFonts();  // by family; scanned at the first call
    // An upright font that has the character; null when none has. The first call looks into all of them.
    static const YFontDescriptor* FindSystemFontWith(char16_t code);
    static void ReleaseSystemFontList();
    static void SetSystemFontFolders(std::optional<std::vector<YString>> folders);  // in place of the system's

    // The style's corrections. Glyphs that are rendered already don't follow the first three: call ClearGlyphs.
    float space_between_chars = 0;
    int vertical_shift = 0;  // upwards
    int vertical_space = 0;  // added to each line, half above it
    bool uppercase = false;  // shows small Latin letters as capitals

protected:
    // For fonts whose glyphs don't come from a file.
    virtual Glyph RenderGlyph(char16_t code);
    void SetMetrics(int ascent, int descent, int face_height);

private:
    void Adopt(std::unique_ptr<YFontFace> face);
    YFontFace* FaceWith(char16_t code);

    std::unique_ptr<YFontFace> face_;
    std::vector<std::unique_ptr<YFontFace>> stand_ins_;  // installed fonts for what the face lacks, at its size
    double height_ = 0, width_ = 0;
    int ascent_ = 0;
    int descent_ = 0;
    int face_height_ = 0;
    std::array<std::optional<Glyph>, 256> latin_glyphs_;
    std::map<char16_t, Glyph> other_glyphs_;
};
