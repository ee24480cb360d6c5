/*
 * Checks filling and copying rectangles of four-byte pixels against images worked out by plain
 * loops. The whole buffer is compared, gaps between rows included, so a stray write shows as well
 * as a wrong pixel. The block functions are swept over processor levels, widths and start
 * addresses, while the row functions are called directly with their last flag set. Refused calls
 * are told apart by their status codes.
 */
#include "base/primitives/pixel_blocks.h"

#include "base/primitives/level_harness.h"

YSIGNAL_DECLARE_LEVELS(YSignal_Set2D_Pixel32);
YSIGNAL_DECLARE_LEVELS(YSignal_Copy2D_Pixel32);

namespace {

using Bytes = std::vector<uint8_t>;
constexpr uint8_t kPixel[] = {1, 2, 3, 4};

Bytes Noise(size_t count) {
    Bytes bytes(count);
    // The fixed seed gives the same bytes in each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (auto& byte : bytes) byte = static_cast<uint8_t>(random());
    return bytes;
}

// Rectangles of images with and without a gap between their rows, stored downwards and upwards.
TEST(PixelBlocks, SetAndCopyTouchTheRectangleAlone) {
    constexpr int kHeight = 5;
    SweepLevels(LEVELS_OF(YSignal_Set2D_Pixel32), [&](auto set, int width, int gap) {
        for (const int step : {4 * width, 4 * width + 12, -(4 * width + 5)}) {
            // With a negative step the first row lies last in memory: width 1 gives step -9, 45
            // bytes and start 36, and the rows begin at 36, 27, 18, 9 and 0.
            const int bytes = std::abs(step) * kHeight, start = step < 0 ? -step * (kHeight - 1) : 0;
            Bytes expected = Noise(bytes);
            // The image takes its content before the loop below changes the expected bytes; built
            // afterwards, it would already hold the answer.
            GuardedVector<uint8_t> image(expected, gap);
            for (int row = 0; row < kHeight; ++row) {
                for (int i = 0; i < 4 * width; ++i) expected[start + row * step + i] = kPixel[i % 4];
            }
            EXPECT_EQ(set(kPixel, image.data() + start, step, {width, kHeight}), 0);
            EXPECT_EQ(image.Get(), expected);
        }
    });
    SweepLevels(LEVELS_OF(YSignal_Copy2D_Pixel32), [&](auto copy, int width, int gap) {
        for (const int step : {4 * width, 4 * width + 12, -(4 * width + 5)}) {
            // A step divisible by 3 gets a source with 8 spare bytes per row, so source and image
            // steps vary independently: width 3 pairs 20 with 12.
            const int source_step = 4 * width + (step % 3 ? 0 : 8);
            const int bytes = std::abs(step) * kHeight, start = step < 0 ? -step * (kHeight - 1) : 0;
            const Bytes noise = Noise(source_step * kHeight);
            Bytes expected(bytes, 0);
            GuardedVector<uint8_t> source(noise), image(expected, gap);
            for (int row = 0; row < kHeight; ++row) {
                std::copy_n(&noise[row * source_step], 4 * width, &expected[start + row * step]);
            }
            EXPECT_EQ(copy(source.data(), source_step, image.data() + start, step, {width, kHeight}), 0);
            EXPECT_EQ(image.Get(), expected);
        }
    });
}

// The way of blocks larger than the caches, which the size alone doesn't bring about on every processor.
TEST(PixelBlocks, StreamedRowsHoldTheSameBytes) {
    for (int width = 1; width <= 70; ++width) {
        const Bytes noise = Noise(4 * width);
        Bytes filled(4 * width);
        for (size_t i = 0; i < filled.size(); ++i) filled[i] = kPixel[i % 4];
        for (int gap = 0; gap < 16; ++gap) {
            GuardedVector<uint8_t> source(noise), copied(4 * width, gap), row(4 * width, gap);
            YSignal_CopyRow_Pixel8(source.data(), copied.data(), 4 * width, true);
            YSignal_FillRow_Pixel32(kPixel, row.data(), 4 * width, true);
            ASSERT_EQ(copied.Get(), noise) << "width " << width << ", gap " << gap;
            ASSERT_EQ(row.Get(), filled) << "width " << width << ", gap " << gap;
        }
    }
}

TEST(PixelBlocks, RefusesNullAndEmptyBlocks) {
    uint8_t pixel[4] = {}, untouched[4] = {};
    for (const YSignal_Size2D size : {YSignal_Size2D{0, 1}, {1, 0}, {-1, 1}, {1, -1}}) {
        // A null pointer is reported ahead of a bad size: these sizes are all invalid, yet -6
        // comes back only when both pointers are given.
        EXPECT_EQ(YSignal_Set2D_Pixel32(kPixel, nullptr, 4, size), -8);
        EXPECT_EQ(YSignal_Set2D_Pixel32(nullptr, pixel, 4, size), -8);
        EXPECT_EQ(YSignal_Set2D_Pixel32(kPixel, pixel, 4, size), -6);
        EXPECT_EQ(YSignal_Copy2D_Pixel32(nullptr, 4, pixel, 4, size), -8);
        EXPECT_EQ(YSignal_Copy2D_Pixel32(kPixel, 4, nullptr, 4, size), -8);
        EXPECT_EQ(YSignal_Copy2D_Pixel32(kPixel, 4, pixel, 4, size), -6);
    }
    EXPECT_TRUE(std::ranges::equal(pixel, untouched));
}

}  // namespace
