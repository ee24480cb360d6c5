#pragma once

#include "ui/graphics/text/font.h"

struct FT_FaceRec_;
struct FT_LibraryRec_;

// The first face of a font file, opened with FreeType. All faces share one library object, which goes with the last of
// them. GUI thread.
class YFontFace {
public:
    struct Metrics {
        int ascent, descent, height;
    };
    struct Rendering {
        float advance_x = 0;
        int advance_y = 0;
        YPoint offset;  // from the pen, on the baseline, to the mask's top left corner
        std::shared_ptr<const YAlphaMask> mask;
    };

    // Both throw "Invalid file contents. ...".
    explicit YFontFace(const YString& path);
    explicit YFontFace(std::shared_ptr<const std::vector<uint8_t>> file);
    ~YFontFace();
    YFontFace(const YFontFace&) = delete;
    YFontFace& operator=(const YFontFace&) = delete;

    YFontDescriptor Describe() const;  // without the path; throws when the face has no family name

    void SetTransform(double widening, double slant);
    std::optional<Metrics> SetSize(double height, double width);  // see YFont::SetSize
    bool Has(char16_t code) const;
    std::vector<char16_t> Characters() const;        // that it can render
    std::optional<Rendering> Render(char16_t code);  // a box for a character that it lacks

private:
    std::shared_ptr<FT_LibraryRec_> library_;
    std::shared_ptr<const std::vector<uint8_t>> file_;  // FreeType reads from it for as long as the face lives
    FT_FaceRec_* face_ = nullptr;
};
