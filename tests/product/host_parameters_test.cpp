/*
 * Checks what a host sees of the plugin's parameters: their count, names and order, their values
 * as text, and whether a saved chunk brings them back. The tests talk to plugin objects directly,
 * without an editor. The bare indices in the second test rest on the order that the first one
 * fixes.
 */
#include <gtest/gtest.h>

#include "core/text/format.h"
#include "formats/shell/create_plugin.h"
#include "product/edition.h"

// Hosts store the indices of parameters in their projects. Whoever changes this list breaks them: new parameters only
// ever go behind the last one.

namespace {

TEST(HostParameters, KeepTheirIndices) {
    const auto plugin = CreatePluginObject();
    std::vector<YString> expected = {"Dry/wet",   "Gain",      "Soft saturation", "Smoothness", "Average length",
                                     "RESERVED1", "RESERVED2", "RESERVED3",       "RESERVED4",  "RESERVED5"};
    const YString kinds[] = {"Enable", "Frequency", "Gain", "Q", "Type", "Harmonics", "Harmonics semitones"};
    for (int band = 1; band <= 10; ++band) {
        // Seven entries per band follow the ten general ones, so an index is 10 + 7 * (band - 1) +
        // the place in kinds. The gain of band 6 is 10 + 35 + 2 = 47.
        for (const YString& kind : kinds) expected.push_back(YFormat("Equalizer band {0} - {1} {2}", band, kind, band));
    }
    // Must stop the test on a mismatch: with more parameters than names, the loop would read past
    // the end of expected.
    ASSERT_EQ(plugin->GetParameterCount(), static_cast<int32_t>(expected.size()));
    for (int32_t i = 0; i < plugin->GetParameterCount(); ++i) {
        EXPECT_EQ(plugin->GetParameterName(i), expected[static_cast<size_t>(i)]) << i;
    }
}

TEST(HostParameters, ReadAndWriteTheirValuesAsText) {
    const auto plugin = CreatePluginObject();
    const struct {
        int32_t index;
        double value;
        const char* text;
    } cases[] = {
        {0, 0.5, "50.0%"},    {1, 0.75, "+12.00 dB"},  {4, 0.2, "1000 ms"},      {7, 0.4, "Right"},     {10, 1, "On"},
        {11, 0.5, "632 Hz"},  {12, 0, "-24.00 dB"},    {14, 0.5, "High-pass (12 dB/oct)"}, {15, 0.75, "50.0%"},
        {16, 11 / 47.0, "12.00"},
    };
    for (const auto& c : cases) {
        const YString text = plugin->GetParameterValueNameFrom01(c.index, c.value);
        EXPECT_EQ(text.UTF8(), c.text);
        // The text carries fewer digits than the value, so the way back gets a wide tolerance.
        EXPECT_NEAR(plugin->ParseParameterValueName(c.index, text), c.value, 0.07) << c.text;
        plugin->SetParameter(c.index, c.value, false);
        EXPECT_EQ(plugin->GetParameterValueName(c.index).UTF8(), c.text);
    }
}

TEST(HostParameters, AProjectGivesAllOfThemAndTheSoundBack) {
    const auto saved = CreatePluginObject(), loaded = CreatePluginObject();
    // 37 and 100 share no divisor, so indices below 100 get distinct values between 0.1 and 0.892,
    // and swapped parameters show up. Index 1 gets 0.396; index 3 wraps round to 0.188.
    for (int32_t i = 0; i < saved->GetParameterCount(); ++i) saved->SetParameter(i, 0.1 + 0.8 * (i * 37 % 100) / 100, false);
    std::vector<uint8_t> chunk;
    ASSERT_TRUE(saved->StoreToChunk(chunk));
    ASSERT_TRUE(loaded->LoadFromChunk(chunk.data(), chunk.size()));
    for (int32_t i = 0; i < saved->GetParameterCount(); ++i) {
        // Compares with what the saved object reports, not with the number passed in, so a
        // parameter may round its input.
        EXPECT_NEAR(loaded->GetParameter(i), saved->GetParameter(i), 1e-5) << saved->GetParameterName(i).UTF8();
    }
}

}  // namespace
