/*
 * Checks how the target of a multi parameter is stored in a project and how its bank values are
 * moved. Save and Load run the same StoreSettings in both directions against a gain plugin, which
 * turns parameter names into indexes. The tests cover a full round trip, the exact text written,
 * settings that are missing, and damaged ones, which are either brought into range or refused.
 */
#include <gmock/gmock.h>

#include "audio/adapter/gain_effect.h"
#include "audio/modulation/multi/multi_parameter_target.h"
#include "base/streams/documents.h"
#include "base/streams/failure.h"

namespace {

constexpr auto kBanks = YMultiParameterMode::Banks;

class Targets : public testing::Test {
protected:
    std::string Save(YMultiParameterTarget& target, YMultiParameterMode mode, int32_t bank_count = 4) {
        YXMLItem item("Parameter");
        target.StoreSettings(YStoreContext::Saving(item), plugin_, mode, bank_count);
        return Brief(item);
    }
    void Load(YMultiParameterTarget& target, const std::string& text, YMultiParameterMode mode = kBanks) {
        // The loaded document is a temporary that lives until the end of this statement, which is
        // long enough for StoreSettings.
        target.StoreSettings(YStoreContext::Loading(*Loaded(text)), plugin_, mode, 4);
    }

    GainPlugin plugin_;
};

TEST_F(Targets, ComeBackFromTheProject) {
    YMultiParameterTarget target, loaded;
    target.ParameterName = "Gain";
    target.ParameterEnabled = false;
    target.Value = 0.125;
    target.MaxValue = 0;
    target.Range = 0.25;
    target.RangeMode = YRangeMode::DownOnly;
    target.Invert = target.UseFirstRange = target.ShapeEnabled = true;
    target.Shape.points[0].c = 0.5;
    // The curve is separate from the points and has to be built again after they change.
    target.ShapeCurve.Build(target.Shape);
    target.Banks[0] = 1;
    target.Banks[3] = 0.1f;
    target.Interpolate = false;
    const std::string text = Save(target, kBanks);

    // A wrong index, which loading must replace with the one found for the name "Gain".
    loaded.ParameterIndex = 7;
    Load(loaded, text);
    EXPECT_EQ(Save(loaded, kBanks), text);
    EXPECT_EQ(loaded.ParameterIndex, 0);
    EXPECT_EQ(loaded.MaxValue, 0);
    // Compares all banks although only four were saved; the rest are equal because both targets
    // still have their initial values there.
    EXPECT_EQ(loaded.Banks, target.Banks);
    EXPECT_EQ(loaded.ShapeCurve.GetValue(0.25), target.ShapeCurve.GetValue(0.25));
    // Makes sure the comparison above was of a bent curve, since two straight ones would agree as
    // well.
    EXPECT_NE(loaded.ShapeCurve.GetValue(0.25), 0.25);
}

TEST_F(Targets, WriteWhatOtherVersionsRead) {
    YMultiParameterTarget target;
    const std::string shape = R"(<Shape><Point Flags="13"/><Point Flags="13" x="1" y="1"/></Shape>)";
    // A new target has a MaxValue of 0.5, but a missing one is read as 1, so it has to be written
    // even when untouched.
    const std::string start = R"(<Parameter FullRange="4" MaxValue="0.5" ParameterName="">)";
    EXPECT_EQ(Save(target, YMultiParameterMode::Trigger), start + shape + "</Parameter>");
    // Each bank takes eight hex digits, so two banks give 16. In Trigger mode, above, none are
    // written.
    EXPECT_EQ(Save(target, kBanks, 2), start + "0000003F0000003F" + shape + "</Parameter>");
}

TEST_F(Targets, MissingSettingsAreThoseOfOldProjects) {
    YMultiParameterTarget target;
    // These start away from the expected results, so that loading has to reset them rather than
    // leave them as they are.
    target.ParameterEnabled = target.Interpolate = false;
    target.Value = target.Range = 0.1;
    target.Invert = target.UseFirstRange = target.ShapeEnabled = true;
    Load(target, R"(<Parameter ParameterName="Gone">0000803F0000803F0000803F0000803F</Parameter>)");
    EXPECT_EQ(target.ParameterIndex, -1);
    EXPECT_TRUE(target.ParameterEnabled);
    EXPECT_EQ(target.Value, 0.5);
    EXPECT_EQ(target.MaxValue, 1);
    EXPECT_EQ(target.Range, 1);
    EXPECT_EQ(target.RangeMode, YRangeMode::UpAndDown);
    EXPECT_FALSE(target.Invert || target.UseFirstRange);
    EXPECT_TRUE(target.ShapeEnabled);  // they had no shape, and leave it alone
    EXPECT_TRUE(target.Interpolate);
    EXPECT_EQ(target.Banks[3], 1);
    // Loading reads four banks, so the fifth keeps its initial value.
    EXPECT_EQ(target.Banks[4], 0.5f);
}

TEST_F(Targets, DamagedProjectsLeaveThemInRange) {
    YMultiParameterTarget target;
    // 1.7, -infinity, NaN, 0.25 and a fifth value that no bank takes
    Load(target, R"(<Parameter Value="-3" MaxValue="1e99" Range="x" FullRange="77">)"
                 "9A99D93F000080FF0000C07F0000803E0000C07F</Parameter>");
    EXPECT_EQ(target.Value, 0);
    EXPECT_EQ(target.MaxValue, 1);
    // A number that can't be read becomes 0, unlike a missing range, which becomes 1.
    EXPECT_EQ(target.Range, 0);
    EXPECT_LE(target.RangeMode, YRangeMode::Interval);
    // A copy, to show that a failed load changes no bank.
    const auto banks = target.Banks;
    EXPECT_THAT(std::vector(banks.begin(), banks.begin() + 5), testing::ElementsAre(1, 0, 0, 0.25f, 0.5f));

    // No digits, one bank instead of four, 31 digits instead of 32, and 32 characters with one
    // that is not a digit. Where the first bank is readable it would turn the 1 in Banks[0] into
    // 0, so a load that stored values before checking them all would show.
    for (const char* text : {"", "0000C07F", "0000C07F0000803E0000803E0000803", "0000C07Fx000803E0000803E0000803E"}) {
        const std::string item = std::string("<Parameter>") + text + "</Parameter>";
        EXPECT_NE(FailureOf([&] { Load(target, item); }), "") << text;
        EXPECT_EQ(target.Banks, banks) << text;
        // Normal mode does not use the banks, so the same text is no reason to fail.
        EXPECT_EQ(FailureOf([&] { Load(target, item, YMultiParameterMode::Normal); }), "") << text;
    }
}

TEST(MultiParameterBanks, MoveToAnotherPlace) {
    // The highest index rather than the count: Banks has one entry more, 0 to 32.
    constexpr int32_t last = YMultiParameterTarget::kMaxBanks;
    // The value is taken out and put in at its new place, and those between move up by one: 0 to 2
    // turns 0, 1, 2, 3 into 1, 2, 0, 3. Places outside the array are limited to its ends, so -5 to
    // 1000 moves the first value to the last place.
    const struct {
        int32_t from, to;
        std::vector<float> first, end;
    } cases[] = {
        {0, 2, {1, 2, 0, 3}, {31, 32}},    {3, 1, {0, 3, 1, 2}, {31, 32}},      {1, 1, {0, 1, 2, 3}, {31, 32}},
        {-5, 1000, {1, 2, 3, 4}, {32, 0}}, {1000, -5, {32, 0, 1, 2}, {30, 31}},
    };
    for (const auto& [from, to, first, end] : cases) {
        YMultiParameterTarget target;
        // Each bank holds its own index, so the result shows where every value came from.
        for (int32_t i = 0; i <= last; ++i) target.Banks[i] = static_cast<float>(i);
        target.MoveBankValue(from, to);
        EXPECT_TRUE(std::equal(first.begin(), first.end(), target.Banks.begin())) << from << " to " << to;
        EXPECT_TRUE(std::equal(end.begin(), end.end(), target.Banks.end() - 2)) << from << " to " << to;
    }
}

}  // namespace
