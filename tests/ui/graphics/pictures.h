#pragma once

#include <random>
#include <vector>

#include "ui/graphics/bitmap.h"

inline YBitmap NoiseBitmap(YSize size, uint32_t seed = 1) {
    std::mt19937 random(seed);
    YBitmap bitmap(size);
    for (YColor& pixel : bitmap.EditPixels()) pixel = YColor::FromARGB(static_cast<uint32_t>(random()));
    return bitmap;
}

inline std::vector<YColor> PixelsOf(const YBitmap& bitmap) { return {bitmap.Pixels().begin(), bitmap.Pixels().end()}; }

// One channel, row by row.
using Levels = std::vector<std::vector<int>>;

inline Levels LevelsOf(const YBitmap& bitmap, uint8_t YColor::*channel) {
    Levels rows(bitmap.Height());
    for (int y = 0; y < bitmap.Height(); ++y) {
        for (int x = 0; x < bitmap.Width(); ++x) rows[y].push_back(bitmap.Row(y)[x].*channel);
    }
    return rows;
}

inline YBitmap GreyBitmap(const Levels& rows) {
    YBitmap bitmap({static_cast<int>(rows[0].size()), static_cast<int>(rows.size())});
    for (int y = 0; y < bitmap.Height(); ++y) {
        for (int x = 0; x < bitmap.Width(); ++x) bitmap.EditRow(y)[x] = YColor::Grey(static_cast<uint8_t>(rows[y][x]));
    }
    return bitmap;
}
