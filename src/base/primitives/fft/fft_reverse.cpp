#include <cstring>
#include <utility>

#include "base/primitives/fft/fft_spec.h"

// One index in four stands for all: an even index a in the lower half. When its reversal is b and half the length is
// h, then a + 1 goes to b + h, a + h to b + 1 and a + h + 1 to b + h + 1. The table lists the pairs a < b, then the
// indices that are their own reversal, the first of them 0; another 0 ends it.

namespace {

struct Point {
    float re, im;
};

void InitPairs(int32_t* table, int m) {
    int32_t* own = table + (1 << (m - 2));
    *own = 0;
    for (int i = 1; i < 1 << (m - 2); ++i) {
        const int reversed = FftReverse(i, m - 2);
        if (i < reversed) {
            *table++ = 2 * i;
            *table++ = 2 * reversed;
        } else if (i == reversed) {
            *--own = 2 * i;
        }
    }
    *table = 0;
}

void BitReversePairs(Point* x, int m, const int32_t* table) {
    const int half = 1 << (m - 1);
    for (; *table; table += 2) {
        Point *a = x + table[0], *b = x + table[1];
        std::swap(a[0], b[0]);
        std::swap(a[1], b[half]);
        std::swap(a[half], b[1]);
        std::swap(a[half + 1], b[half + 1]);
    }
    do {
        std::swap(x[*table + 1], x[*table + half]);
        ++table;
    } while (*table);
}

// The tiled form sees the points as 64 rows. Tile i is the square of columns 64 i to 64 i + 63: it is reversed in the
// work buffer and changes places with the tile that the reversal of i names.
constexpr int kSide = 64, kTileOrder = 12, kTile = 1 << kTileOrder;

void FetchTile(const Point* x, long row, Point* tile, const int32_t* table) {
    for (int i = 0; i < kSide; ++i) std::memcpy(tile + i * kSide, x + i * row, kSide * sizeof(Point));
    BitReversePairs(tile, kTileOrder, table);
}

void PutTile(Point* x, long row, const Point* tile) {
    for (int i = 0; i < kSide; ++i) std::memcpy(x + i * row, tile + i * kSide, kSide * sizeof(Point));
}

void BitReverseBlocks(Point* x, int m, const int32_t* table, Point* work) {
    const long row = 1l << (m - 6);
    for (int i = 0; i < row / kSide; ++i) {
        const int other = FftReverse(i, m - kTileOrder);
        if (other < i) continue;
        FetchTile(x + i * kSide, row, work, table);
        FetchTile(x + other * kSide, row, work + kTile, table);
        PutTile(x + other * kSide, row, work);
        PutTile(x + i * kSide, row, work + kTile);
    }
}

}  // namespace

void FftInitBitReverse(int32_t* table, int m, bool tiled) { InitPairs(table, tiled ? kTileOrder : m); }

void FftBitReverse(float* data, int m, const int32_t* table, bool tiled, float* work) {
    auto* points = reinterpret_cast<Point*>(data);
    if (tiled) {
        BitReverseBlocks(points, m, table, reinterpret_cast<Point*>(work));
    } else {
        BitReversePairs(points, m, table);
    }
}
