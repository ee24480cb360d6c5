/*
 * Holds the plug-in to what hosts rely on in its parameters. One test compares ids, types,
 * defaults and the count with a stored list, one converts values to text and back, one sends a
 * whole project through StoreToChunk and LoadFromChunk and compares both values and sound, and the
 * last compares a new instance with its reported defaults. Parameters are addressed by index
 * throughout, with values normalized to the range from 0 to 1.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "audio/formats/shell/create_plugin.h"
#include "audio/product/edition.h"
#include "recordings/noise.h"
#include "support/paths.h"

// Hosts store the indices of parameters in their projects. Whoever changes this list breaks them: new parameters only
// ever go behind the last one.

namespace {

TEST(HostParameters, AreTheFrozenList) {
    const auto plugin = CreatePluginObject();
    std::ifstream list(TESTS "/libraries/data/host_parameters.tsv");
    int32_t i = 0;
    // The position of a row, counted by i, is the index under test. The loop ends when no further
    // first column can be read.
    for (std::string index, id, name, kind, usual; std::getline(list, index, '\t'); ++i) {
        for (std::string* field : {&id, &name, &kind}) std::getline(list, *field, '\t');
        std::getline(list, usual);
        EXPECT_EQ(plugin->GetParameterID(i).UTF8(), id);
        EXPECT_EQ(static_cast<int>(plugin->GetParameterType(i)), std::stoi(kind)) << id;
        // The editions have different scales of Q.
        if (id.find(" - Q ") == std::string::npos || !kLinearPhaseEdition) {
            EXPECT_NEAR(plugin->GetParameterDefaultValue(i), std::stod(usual), 1e-6) << id;
        }
    }
    // Here i is the number of rows, so a parameter added without a row fails, and so does a list
    // that could not be opened.
    EXPECT_EQ(plugin->GetParameterCount(), i);
}

TEST(HostParameters, ReadAndWriteTheirValuesAsText) {
    const auto plugin = CreatePluginObject();
    // Both values of parameter 11 fit 20 * 1000^value: 0.5 gives 632 Hz, and 10/11 gives 10673 Hz,
    // shown as 10.7 kHz.
    const struct {
        int32_t index;
        double value;
        const char* text;
    } cases[] = {
        {0, 0.5, "50.0%"},   {1, 0.75, "+12.00 dB"},   {4, 0.2, "1000 ms"},         {7, 0.4, "Right"},
        {10, 1, "On"},       {11, 0.5, "632 Hz"},      {12, 0, "-24.00 dB"},        {14, 0.5, "High-pass (12 dB/oct)"},
        {15, 0.75, "50.0%"}, {16, 11 / 47.0, "12.00"}, {11, 10 / 11.0, "10.7 kHz"},
    };
    for (const auto& c : cases) {
        const YString text = plugin->GetParameterValueNameFrom01(c.index, c.value);
        EXPECT_EQ(text.UTF8(), c.text);
        // The text is rounded or names a choice, so the way back only comes near the value.
        EXPECT_NEAR(plugin->ParseParameterValueName(c.index, text), c.value, 0.07) << c.text;
        YString with_comma = text;
        with_comma.ReplaceCharacter(u'.', ",");
        // A decimal comma must give exactly the same value as a point. Texts without a point, such
        // as "Right", pass through unchanged.
        EXPECT_EQ(plugin->ParseParameterValueName(c.index, with_comma), plugin->ParseParameterValueName(c.index, text));
        plugin->SetParameter(c.index, c.value, false);
        EXPECT_EQ(plugin->GetParameterValueName(c.index).UTF8(), c.text);
    }
}

TEST(HostParameters, AProjectGivesAllOfThemAndTheSoundBack) {
    const auto saved = CreatePluginObject(), loaded = CreatePluginObject();
    // A project leaves out multiparameters without targets and controllers that are off.
    const std::string target = R"(<Parameter ParameterEnabled="0"/>)", targets = target + target + target + target;
    std::string project = "<settings><MultiParameters>";
    for (const std::string name : {"MultiParameter0", "MultiParameter1", "MultiParameter2", "MultiParameter3"}) {
        project += "<" + name + ">" + targets + "</" + name + ">";
    }
    project += "</MultiParameters></settings>";
    // Loaded before the parameters are set, so that the values set below are the last ones.
    ASSERT_TRUE(saved->LoadFromChunk(reinterpret_cast<const uint8_t*>(project.data()), project.size()));
    for (int32_t i = 0; i < saved->GetParameterCount(); ++i) {
        const std::string id = saved->GetParameterID(i).UTF8();
        if (!id.starts_with("Preset trigger")) {
            // Multiplying by 37 modulo 100 spreads the values: indices 0, 1, 2 and 3 get 0.1,
            // 0.396, 0.692 and 0.188. Any 100 successive indices get different ones, so mixed-up
            // neighbours show. Enabled switches get 1, since controllers that are off would be
            // left out.
            saved->SetParameter(i, id.ends_with(" Enabled") ? 1 : 0.1 + 0.8 * (i * 37 % 100) / 100, false);
        }
    }
    std::vector<uint8_t> chunk;
    ASSERT_TRUE(saved->StoreToChunk(chunk));
    ASSERT_TRUE(loaded->LoadFromChunk(chunk.data(), chunk.size()));
    for (int32_t i = 0; i < saved->GetParameterCount(); ++i) {
        EXPECT_NEAR(loaded->GetParameter(i), saved->GetParameter(i), 1e-5) << saved->GetParameterName(i).UTF8();
    }
    const auto play = [](YAudioPlugin& plugin) {
        plugin.InitProcessing();
        // The latency is read after InitProcessing, and 4000 samples more are played so that the
        // output reaches beyond the delay.
        std::vector<float> left = PinkNoise(plugin.ReportedLatency() + 4000, 1), right = left;
        float* channels[kYMaxChannels] = {left.data(), right.data()};
        plugin.ProcessBlock(channels, channels, static_cast<int32_t>(left.size()), true);
        return left;
    };
    const std::vector<float> expected = play(*saved), heard = play(*loaded);
    const float peak = *std::ranges::max_element(expected);
    // Without this, two silent instances would count as equal. The peak also scales the tolerance:
    // 0.5 allows a difference of 0.0005.
    ASSERT_GT(peak, 1e-9);
    for (size_t i = 0; i < heard.size(); ++i) ASSERT_NEAR(heard[i], expected[i], 1e-3 * peak) << i;
}

TEST(HostParameters, ANewInstanceHasTheDefaultsThatItReports) {
    const auto plugin = CreatePluginObject();
    for (int32_t i = 0; i < plugin->GetParameterCount(); ++i) {
        EXPECT_EQ(plugin->GetParameterDefaultValue(i), plugin->GetParameter(i)) << plugin->GetParameterName(i).UTF8();
    }
}

}  // namespace
