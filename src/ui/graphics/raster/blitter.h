#pragma once

#include <array>
#include <vector>

#include "ui/graphics/bitmap.h"
#include "ui/graphics/color_op.h"

// Draws a part of one bitmap into the clip of another. Any rectangles will do: what lies outside of the source is left
// out. Keeps its memory from one call to the next.
class YBlitter {
public:
    // What is drawn where, and how.
    struct Job {
        YBitmap& target;
        YRect destination;
        const YBitmap& source;
        uint8_t opacity;
        YColorOp op;
    };

    static void Blit(const Job& job, YPoint from);  // Copy ignores the opacity
    static void Tile(const Job& job, const YRect& cell);

    // Samples bilinearly. Along a stretched axis the first and last pixels of part and destination coincide; along the
    // other kind the part is repeated.
    void Stretch(const Job& job, const YRect& part, YBitmapFill fill);

private:
    void BlendAcross(const YColor* source_row, int next_pixel, std::vector<YColor>& blended) const;

    // For each column that is drawn: the left of its two source pixels, and their weights in both halves of a word.
    std::vector<int> columns_;
    std::vector<uint32_t> left_weights_, right_weights_;
    std::array<std::vector<YColor>, 2> blended_;  // the two source rows around a destination row, blended across
    std::vector<YColor> samples_;
};
