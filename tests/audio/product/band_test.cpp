/*
 * Checks how bands are written to XML and read back, and how a new equalizer starts out. One Store
 * method serves both directions, depending on the context it is given, and needs the Q scale of
 * the product each time. Single bands go through it directly, and whole lists go through
 * StoreBands of a model. Values out of range are corrected while loading.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "audio/equalizer/equalizer_base.h"
#include "audio/product/edition.h"

// What projects, presets and the clipboard keep of a band.

namespace {

using YAudioFilters::FilterType;

// Loads a band from an element with a valid q and one attribute under test. When that attribute is
// "q" itself, it takes the place of the 1.
BandPoint Load(const char* attribute, YString value) {
    YXMLItem item("point");
    item.SetAttribute("q", "1");
    item.SetAttribute(YString::Widen(attribute), std::move(value));
    BandPoint band;
    band.Store(YStoreContext::Loading(item), kProductEqualizer.q_scale);
    return band;
}

TEST(Band, ComesBackFromItsElement) {
    BandPoint band{.X = 2.5,
                   .Y = -7.25,
                   .Enabled = false,
                   .q = 0.3,
                   .type = FilterType::Notch,
                   .Order = 4,
                   .R = false,
                   .HarmonicsDepth = -0.5,
                   .HarmonicsMaxCount = 3,
                   .HarmonicsSemitones = 7,
                   .HarmonicsLinear = true};
    band.HarmonicsOn[1] = band.HarmonicsOn[4] = false;
    YXMLItem item("point");
    band.Store(YStoreContext::Saving(item), kProductEqualizer.q_scale);
    EXPECT_EQ(item.GetAttribute("type"), YString("Notch"));
    // Two harmonics are switched off, and two attributes are expected: the harmonics that are on
    // are not written.
    EXPECT_EQ(item.GetRequiredSubItem("Harmonics")->Attributes().Count(), 2);

    BandPoint loaded;
    loaded.Store(YStoreContext::Loading(item), kProductEqualizer.q_scale);
    EXPECT_EQ(loaded.X, band.X);
    EXPECT_EQ(loaded.Y, band.Y);
    EXPECT_FALSE(loaded.Enabled);
    // Unlike the other numbers here, q is converted by the scale and shortened to a few digits.
    EXPECT_NEAR(loaded.q, band.q, 1e-5);
    EXPECT_EQ(loaded.type, band.type);
    EXPECT_EQ(loaded.Order, 4);
    EXPECT_FALSE(loaded.R);
    EXPECT_EQ(loaded.HarmonicsDepth, -0.5);
    EXPECT_EQ(loaded.HarmonicsMaxCount, 3);
    EXPECT_EQ(loaded.HarmonicsSemitones, 7);
    EXPECT_EQ(loaded.HarmonicsOn, band.HarmonicsOn);
    EXPECT_TRUE(loaded.HarmonicsLinear);
}

TEST(Band, WithItsDefaultsHasOnlyFourAttributes) {
    YXMLItem item("point");
    BandPoint band{.q = kProductEqualizer.q_scale.Default()};
    band.Store(YStoreContext::Saving(item), kProductEqualizer.q_scale);
    EXPECT_EQ(item.Attributes().Count(), 4);
    // 1 / sqrt(2) in six digits.
    EXPECT_EQ(item.GetAttribute("q"), YString("0.707107"));
}

TEST(Band, HostileValuesAreBroughtIntoRange) {
    const double maximum = kProductEqualizer.q_scale.maximum;
    EXPECT_NEAR(kProductEqualizer.q_scale.ToFilterQ(Load("q", "1000").q), maximum, 1e-9);  // not mirrored to the widest
    EXPECT_NEAR(kProductEqualizer.q_scale.ToFilterQ(Load("q", "-3").q), 0.05, 1e-9);
    EXPECT_EQ(Load("X", "99").X, BandPoint::kMaxX);
    EXPECT_EQ(Load("Y", "-1e300").Y, -24);
    // NaN needs its own care, because each comparison with it is false and a plain clamp lets it
    // through.
    EXPECT_TRUE(std::isfinite(Load("Y", "nan").Y));
    EXPECT_EQ(Load("Order", "2000000000").Order, 9);
    EXPECT_EQ(Load("Harmonics.MaxCount", "-5").HarmonicsMaxCount, 0);
    // With a step of 0 semitones each harmonic would lie on the band itself.
    EXPECT_EQ(Load("Harmonics.Semitones", "0").HarmonicsSemitones, 1);
    EXPECT_EQ(Load("type", "HIGHSHELF").type, FilterType::HighShelf);
    // A name that is not accepted for a band falls back to the peak; upper and lower case do not
    // matter.
    EXPECT_EQ(Load("type", "AllPass").type, FilterType::Peak);
}

// Holds bands without designing any filters.
class Model : public YEqualizerBase {
public:
    Model() : YEqualizerBase(kProductEqualizer) {}
    void Design() override {}
};

TEST(Bands, StartFlatWithOnePeakOn) {
    Model model;
    const auto& bands = model.Bands();
    for (int i = 0; i < 10; ++i) {
        EXPECT_EQ(bands[i].Enabled, i == 5);
        EXPECT_EQ(bands[i].Y, 0);
        EXPECT_NEAR(kProductEqualizer.q_scale.ToFilterQ(bands[i].q), 0.7071, 1e-4);
    }
    EXPECT_EQ(bands[0].type, FilterType::LowShelf);
    EXPECT_EQ(bands[9].type, FilterType::HighShelf);
    // X is the decimal logarithm of the frequency, so the lowest band starts at about 37.5 Hz.
    EXPECT_NEAR(std::pow(10, bands[0].X), 37.5, 0.1);
}

TEST(Bands, AShortListLeavesTheOtherBandsAlone) {
    Model model, other;
    for (auto& band : model.Bands()) band.Y = 5;
    YXMLItem list("bands");
    model.StoreBands(YStoreContext::Saving(list));
    EXPECT_EQ(list.SubItems().Count(), 10);
    while (list.SubItems().Count() > 3) list.RemoveSubItemAt(3);
    other.StoreBands(YStoreContext::Loading(list));
    // Band 2 is the last one in the shortened list. Band 3 has no element and keeps its initial 0
    // instead of the 5 that was saved.
    EXPECT_EQ(other.Bands()[2].Y, 5);
    EXPECT_EQ(other.Bands()[3].Y, 0);
}

}  // namespace
