/*
 * Checks window functions against reference weights and pixel row operations against byte-by-byte
 * loops. Each record of reference weights is applied to random data of four element types, out of
 * place and, for one window, in place. The row tests run three operations over the same guarded
 * row, where each expected result relies on the one before.
 */
#include "base/primitives/extra/kernel_test.h"
#include "base/primitives/extra/pixel_rows.h"
#include "base/primitives/extra/window.h"

namespace {

using testing::ElementsAre;

// One record of the reference: four windows of the same length. An empty hann marks the end of the
// records.
struct Weights {
    std::vector<double> hann, bartlett, blackman, blackman_of_other_alpha;
};

template <typename T>
void ExpectWindows(const Weights& weights, double tolerance) {
    const auto count = static_cast<int32_t>(weights.hann.size());
    const auto x = RandomElements<T>(count, 1);
    // Blackman starts as a copy of x because it is computed in place, while the others read x and
    // write elsewhere.
    std::vector<T> hann(count), bartlett(count), blackman = x, other(count);
    EXPECT_EQ(YSignal_WindowHann(x.data(), hann.data(), count), 0);
    EXPECT_EQ(YSignal_WindowBartlett(x.data(), bartlett.data(), count), 0);
    EXPECT_EQ(YSignal_WindowBlackman(blackman.data(), blackman.data(), count), 0);
    EXPECT_EQ(YSignal_WindowBlackman(x.data(), other.data(), count, -0.25f), 0);
    for (int k = 0; k < count; ++k) {
        const auto error = [&](T y, long double weight) { return Distance(ToExact(y), weight * ToExact(x[k])); };
        ASSERT_LT(error(hann[k], weights.hann[k]), tolerance);
        ASSERT_LT(error(bartlett[k], weights.bartlett[k]), tolerance);
        ASSERT_LT(error(blackman[k], weights.blackman[k]), tolerance);
        ASSERT_LT(error(other[k], weights.blackman_of_other_alpha[k]), tolerance);
    }
}

TEST(ExtraWindows, AreThoseOfSciPyForEveryElementType) {
    NumPyReference reference("windows");
    const auto next = [&] { return reference.Next<double>(); };
    // Braces guarantee evaluation from left to right, so the four arrays are read in the order of
    // the fields.
    for (Weights weights; !(weights = {next(), next(), next(), next()}).hann.empty();) {
        SCOPED_TRACE(weights.hann.size());
        ExpectWindows<float>(weights, 3e-7);
        ExpectWindows<YCF32>(weights, 3e-7);
        ExpectWindows<double>(weights, 1e-10);
        ExpectWindows<YCF64>(weights, 1e-10);
    }
}

TEST(ExtraWindows, OfThreePointsOnlyTheDoubleHannMultipliesItsEnds) {
    std::vector<double> hann{-1, 2, 3}, blackman = hann;
    EXPECT_EQ(YSignal_WindowHannInPlace_F64(hann.data(), 2), -6);
    YSignal_WindowHannInPlace_F64(hann.data(), 3);
    YSignal_WindowBlackmanInPlace_F64(blackman.data(), 3);
    // The Hann window multiplies its first value by zero, so -1 becomes -0.0. Blackman stores a
    // plain +0 there. The comparison by bits is what tells them apart.
    ExpectSameBits(hann, {-0.0, 2, 0});
    ExpectSameBits(blackman, {0, 2, 0});
}

template <size_t Bytes>
void ExpectRows() {
    const auto value = RandomElements<uint8_t>(Bytes, 1);
    for (size_t pixels = 1; pixels < 50; ++pixels) {
        const auto source = RandomElements<uint8_t>(pixels * Bytes, 2),
                   before = RandomElements<uint8_t>(pixels * Bytes, 3);
        auto mask = RandomElements<uint8_t>(pixels, 4);
        // Leaves 0, 2, 0x80 or 0x82: any nonzero byte must select its pixel, not only 1 or 0xFF.
        for (uint8_t& selected : mask) selected &= 0x82;
        auto filled = before, set = before, copied = before;
        for (size_t i = 0; i < before.size(); ++i) {
            filled[i] = value[i % Bytes];
            if (mask[i / Bytes]) set[i] = filled[i], copied[i] = source[i];
        }
        GuardedVector<uint8_t> row(before, pixels % 16);
        YSignal_SetMaskedRow<Bytes>(value.data(), row.data(), pixels, mask.data());
        ASSERT_EQ(row.Get(), set);
        // The row still holds the result of the masked set. The same mask makes the copy overwrite
        // just those pixels, so the others must still equal before.
        YSignal_CopyMaskedRow<Bytes>(source.data(), row.data(), pixels, mask.data());
        ASSERT_EQ(row.Get(), copied);
        // The length is in bytes here but in pixels in the two calls above. The last argument
        // varies with the length and must not affect the outcome.
        YSignal_FillRow<Bytes>(value.data(), row.data(), pixels * Bytes, pixels % 3 == 0);
        ASSERT_EQ(row.Get(), filled);
    }
}

TEST(PixelRows, AreFilledAndMaskedForEverySizeOfPixel) {
    []<size_t... Bytes>(std::index_sequence<Bytes...>) { (ExpectRows<Bytes>(), ...); }
    (std::index_sequence<1, 2, 3, 4, 6, 8, 12, 16>{});
}

TEST(PixelRows, ChannelsMoveAlone) {
    const uint8_t source[] = {1, 2, 3, 4, 5, 6, 7, 8};
    uint8_t narrow[8] = {}, wide[8] = {}, plane[2];
    // The last argument counts channels: 8 of one byte are two pixels, 4 of two bytes are a single
    // one. The fourth channel of each pixel is left at zero.
    YSignal_CopyColorRow<4>(source, narrow, 8);
    YSignal_CopyColorRow<8>(source, wide, 4);
    EXPECT_THAT(wide, ElementsAre(1, 2, 3, 4, 5, 6, 0, 0));
    EXPECT_THAT(narrow, ElementsAre(1, 2, 3, 0, 5, 6, 7, 0));
    // Starting at source + 1 picks the second channel, {2, 6}; inserting at narrow + 3 puts these
    // into the fourth.
    YSignal_ExtractChannelRow_Pixel32(source + 1, plane, 2);
    YSignal_InsertChannelRow_Pixel32(plane, narrow + 3, 2);
    EXPECT_THAT(narrow, ElementsAre(1, 2, 3, 2, 5, 6, 7, 6));
}

}  // namespace
