/*
 * Checks how a coverage mask loads from a byte image, rotates, draws lines and turns into spans,
 * regions and coloured bitmaps. Files are built in memory as a magic word, four header numbers and
 * the coverage bytes, then damaged or cut before loading. A load reports through a string that is
 * empty on success, so one helper serves both outcomes.
 */
#include "ui/graphics/alpha_mask.h"

#include <gmock/gmock.h>

#include "base/streams/failure.h"
#include "support/processor_time.h"
#include "ui/graphics/pictures.h"

namespace {

using testing::ElementsAre;

std::string MaskFile(uint32_t width, uint32_t height, const std::vector<uint8_t>& coverage) {
    const uint32_t header[] = {width, height, 0, 0};
    return "MASK" + std::string(reinterpret_cast<const char*>(header), sizeof header) +
           std::string(coverage.begin(), coverage.end());
}

std::string Load(YAlphaMask& mask, const std::string& file) {
    return FailureOf([&] { mask.LoadFromMemory(file.data(), static_cast<int32_t>(file.size())); });
}

std::vector<uint8_t> BytesOf(const YAlphaMask& mask) { return {mask.Coverage().begin(), mask.Coverage().end()}; }

TEST(AlphaMask, ABrokenFileLeavesItAsItWas) {
    YAlphaMask mask;
    const std::string file = MaskFile(2, 3, {1, 2, 3, 4, 5, 6});
    ASSERT_EQ(Load(mask, file), "");
    // Cuts at each length from 0 to 25 of the 26 bytes; the mask loaded before must survive them.
    for (size_t length = 0; length < file.size(); ++length) EXPECT_NE(Load(mask, file.substr(0, length)), "");
    for (const std::string& invalid : {"MASC" + file.substr(4), MaskFile(-1u, -1u, {}), MaskFile(30000, 30000, {})}) {
        EXPECT_EQ(Load(mask, invalid), "Alphamask stream content is invalid.");
    }
    EXPECT_EQ(mask.Size(), (YSize{2, 3}));
    EXPECT_THAT(BytesOf(mask), ElementsAre(1, 2, 3, 4, 5, 6));

    // Source and target are the same object, so the rotation must not read cells it has already
    // overwritten.
    mask.RotateInto(mask);
    EXPECT_THAT(BytesOf(mask), ElementsAre(5, 3, 1, 6, 4, 2));
}

TEST(AlphaMask, ADamagedFileGivesAWholeMaskOrAnExceptionAtOnce) {
    std::minstd_rand random;
    int loaded = 0;
    for (int run = 0; run < 2000; ++run) {
        std::string file = MaskFile(13, 11, std::vector<uint8_t>(13 * 11, 7));
        // The first 24 bytes are the 20 of magic and header plus four of coverage, so the damage
        // mostly hits the sizes.
        for (int i = 0; i <= run % 3; ++i) file[random() % 24] = static_cast<char>(random() >> 8);
        YAlphaMask mask;
        EXPECT_LT(ProcessorSeconds([&] { loaded += Load(mask, file).empty(); }), kSanitizerSlowdown);
        ASSERT_EQ(std::ssize(mask.Coverage()), mask.Width() * mask.Height());
        ASSERT_LE(std::ssize(mask.Coverage()), 13 * 11);
    }
    // Both bounds are needed: a loader that refused or accepted nearly everything would otherwise
    // pass.
    EXPECT_GT(loaded, 100);
    EXPECT_LT(loaded, 1900);
}

TEST(AlphaMask, WhatIsDerivedFollowsTheCoverage) {
    YAlphaMask mask;
    Load(mask, MaskFile(3, 2, {0, 99, 100, 255, 0, 128}));
    mask.BuildSpans();
    using Span = YAlphaMask::Span;
    EXPECT_THAT(*mask.Spans(), ElementsAre(Span{0, 1, 2}, Span{1, 0, 0}, Span{1, 2, 2}));
    // Spans take in any non-zero coverage, but the region leaves out 99 and starts at 100.
    EXPECT_THAT(mask.CreateRegion(), ElementsAre(YRect{2, 0, 2, 0}, YRect{0, 1, 0, 1}, YRect{2, 1, 2, 1}));
    EXPECT_EQ(mask.GetColoredBitmap(kYWhite).Pixel({2, 1}), kYWhite.WithAlpha(128));
    // Coverage and colour alpha multiply with rounding: 128 * 127 / 255 = 63.75, which gives 64.
    EXPECT_EQ(mask.GetColoredBitmap(kYWhite.WithAlpha(127)).Pixel({2, 1}), kYWhite.WithAlpha(64));

    mask.Clear();
    EXPECT_FALSE(mask.Spans());
    EXPECT_EQ(mask.GetColoredBitmap(kYWhite.WithAlpha(127)).Pixel({2, 1}).a, 0);
}

TEST(AlphaMask, LinesAddUpToFullCoverage) {
    YAlphaMask mask({3, 2});
    mask.AddLine({-5, 0}, {9, 0}, 100);
    // The lines cross at (2, 0), where 100 + 200 must stop at 255 instead of wrapping to 44.
    mask.AddLine({2, 1}, {2, 0}, 200);
    EXPECT_THAT(BytesOf(mask), ElementsAre(100, 100, 255, 0, 0, 200));
}

}  // namespace
