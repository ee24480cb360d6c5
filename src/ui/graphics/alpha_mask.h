#pragma once

#include <optional>

#include "ui/graphics/bitmap.h"

// A shape as one byte of coverage a pixel, 0 for none to 255 for all: a glyph, an icon, a window's outline. It is drawn
// in any colour with YDrawer::AlphaMask. A value: it can be copied and moved.
class YAlphaMask : public YBaseBitmap {
public:
    // A run of covered pixels in a row, both ends included.
    struct Span {
        int y, first, last;
        bool operator==(const Span&) const = default;
    };

    YAlphaMask() = default;
    explicit YAlphaMask(YSize size) { SetSize(size); }

    void SetSize(YSize size);  // nothing is covered
    void Free() { *this = {}; }
    void Clear();

    std::span<const uint8_t> Coverage() const { return coverage_; }
    const uint8_t* Row(int y) const { return coverage_.data() + RowStart(y); }
    // These mark the mask as modified and drop its spans and its coloured bitmap.
    std::span<uint8_t> EditCoverage() { return {EditRow(0), coverage_.size()}; }
    uint8_t* EditRow(int y);

    // Adds a smooth line, one pixel wide, to the coverage within the clip.
    void AddLine(YPointF from, YPointF to, uint8_t opacity);
    void LineTo(YPointF point, uint8_t opacity);  // from the pen, which goes along
    void AddDot(YPoint center, uint8_t opacity);  // smooth, with a radius of 2
    YPointF pen;

    // "MASK", width, height and two unused numbers of 32 bits each, little-endian, then the coverage. When they throw,
    // the mask stays as it was.
    void Load(YStream& stream);
    void LoadFromMemory(const void* bytes, int32_t count);

    // A mask with spans is drawn faster, and the pixels between them are not touched at all.
    void BuildSpans();
    const std::optional<std::vector<Span>>& Spans() const { return spans_; }  // from the top left

    // The mask as an image of that colour; valid until the mask changes or another colour is asked for.
    const YBitmap& GetColoredBitmap(YColor color) const;
    // The well-covered pixels, as the shape of a window: rectangles one row high, from the top left.
    std::vector<YRect> CreateRegion() const;
    void RotateInto(YAlphaMask& target) const;  // clockwise

private:
    void AddCoverage(YPoint point, uint8_t added, uint8_t opacity);
    std::vector<Span> FindSpans(uint8_t least_coverage) const;

    std::vector<uint8_t> coverage_;
    std::optional<std::vector<Span>> spans_;
    mutable YBitmap colored_;
    mutable YColor colored_in_;
};
