/*
 * Feeds damaged projects to the plug-in and checks that it stays usable. ProjectText supplies an
 * intact project, Damage changes a copy of it, and the test loads the result, handles posted
 * events, then checks the parameters, the sound and the storing of the state. These checks run
 * whether the project was accepted or refused. An instance is kept for 100 projects, so each load
 * also meets what earlier ones left behind.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <random>

#include "audio/formats/shell/create_plugin.h"
#include "base/core/events/event.h"
#include "recordings/noise.h"

// Projects that were damaged, or written to do harm: the plug-in may refuse them or take what makes sense, but its host
// goes on, its sound stays finite and its parameters stay in range.

namespace {

std::string ProjectText() {
    // With everything in it that a project can hold.
    std::string text =
        "<settings upsampling=\"1\" PresetIndex=\"2\" ChannelMode=\"Left + Right\" MaxLFOBlockSize=\"32\" "
        "parametermodeEnum=\"Normal\" parameterdepth=\"1\" parametergain=\"0\" parameteraverage=\"1\" Bypass=\"0\" "
        "TargetAnalysisDefined=\"1\" SourceAnalysisDefined=\"1\" MaxAdaptionBars=\"4\"><Preset1 parameterdepth=\"1\"/>"
        "<Analyzer FFTSizePow=\"12\" OverlapPow=\"2\" TimeResolution=\"0\" AverageLength=\"0.1\"><Prefiltering>"
        "<Point x=\"2\" y=\"0\" c=\"0.5\" Type=\"Saw\" Flags=\"0\" SmoothX1=\"0.5\"/></Prefiltering></Analyzer>"
        "<TargetAnalysis>0000803F00000040</TargetAnalysis><SourceAnalysis>0000803F</SourceAnalysis><VeltrimEnvelope>"
        "<Point x=\"0.5\" y=\"1\" Flags=\"1\"/></VeltrimEnvelope><Areas><Item Row=\"1\" "
        "Color=\"FF000064\"/></Areas><graph>";
    for (int i = 0; i < 10; ++i) {
        text += "<point X=\"" + std::to_string(1.5 + 0.25 * i) + "\" Y=\"" + std::to_string(i - 5) +
                "\" q=\"2\" type=\"Peak\" Order=\"3\" Harmonics.Depth=\"0.5\" Harmonics.MaxCount=\"4\" "
                "Harmonics.Semitones=\"12\"><Harmonics Item3=\"0\"/></point>";
    }
    return text + "</graph></settings>";
}

// Numbers become others, pieces move, vanish or come twice, bytes change.
std::string Damage(std::string text, std::mt19937& random) {
    static const char* const numbers[] = {
        "-1",     "0",   "1e308", "-1e308", "nan",      "inf", "2147483647", "-2147483648", "99999999999999999999",
        "1e-320", "0.5", "",      "Normal", "Surround", "64"};
    const auto position = [&] { return random() % text.size(); };
    // One to four changes are made in a row. An erasure can leave the text empty, and position()
    // would then divide by zero, so emptiness is checked before each round.
    for (auto count = 1 + random() % 4; count > 0 && !text.empty(); --count) {
        switch (random() % 5) {
            case 0:
            case 1:
            case 2: {
                const size_t start = text.find("=\"", position());
                // Finds the next attribute value behind a random position. In x="2" the start is
                // 1, the value begins at 3 and the closing quote is at 4, so one character is
                // replaced. If no value follows, npos is handed on and the round changes nothing.
                const size_t end = start == std::string::npos ? start : text.find('"', start + 2);
                if (end != std::string::npos) {
                    text.replace(start + 2, end - start - 2, numbers[random() % std::size(numbers)]);
                }
                break;
            }
            case 3: {
                // The piece of up to 199 characters is copied first and inserted at a position of
                // its own, so it can land in the middle of a tag.
                const std::string piece = text.substr(position(), random() % 200);
                text.insert(position(), piece);
                break;
            }
            default:
                if (random() % 2) {
                    text.erase(position(), random() % 50);
                } else {
                    text[position()] = static_cast<char>(random());
                }
        }
    }
    return text;
}

TEST(HostileProjects, NeverTakeTheHostDown) {
    // A long run: HOSTILE_PROJECTS=1000000, perhaps under the sanitizers.
    const char* wanted = std::getenv("HOSTILE_PROJECTS");
    // A setting that is not a number becomes 0; the loop is then skipped and the last expectation
    // fails, because 0 is not greater than 0.
    const int count = wanted ? std::atoi(wanted) : 300;
    const std::string project = ProjectText();
    const auto noise = PinkNoise(512, 1);
    std::unique_ptr<YAudioPlugin> plugin;
    int accepted = 0;
    for (int i = 0; i < count; ++i) {
        if (i % 100 == 0) {
            plugin = CreatePluginObject();
            plugin->HostSetup().sample_rate = 44100;
            plugin->HostSetup().longest_block = 512;
            plugin->InitProcessing();
        }
        // The index is the seed, and index 0 stays undamaged. To repeat a failure at 250, mind
        // that its instance was created at 200 and has loaded the projects since then.
        std::mt19937 random(static_cast<unsigned>(i));
        const std::string text = i == 0 ? project : Damage(project, random);
        SCOPED_TRACE(i);
        accepted += plugin->LoadFromChunk(reinterpret_cast<const uint8_t*>(text.data()), text.size());
        YEventProcessor::ProcessPostedEvents();  // the analyzer takes its settings over

        for (int32_t k = 0; k < plugin->GetParameterCount(); ++k) {
            const double value = plugin->GetParameter(k);
            // Written as two comparisons that must hold, so that NaN fails as well.
            ASSERT_TRUE(value >= 0 && value <= 1) << plugin->GetParameterName(k).UTF8() << " is " << value << "\n"
                                                  << text;
        }
        // Now and then for so long that the input has passed through the latency.
        for (int32_t done = 0; done <= (i % 20 == 0 ? plugin->ReportedLatency() : 0); done += 512) {
            // ProcessBlock writes its output over the input, so each block needs a new copy of the
            // noise.
            std::vector<float> left = noise, right = noise;
            float* channels[kYMaxChannels] = {left.data(), right.data()};
            plugin->ProcessBlock(channels, channels, 512, true);
            for (const float sample : left) ASSERT_TRUE(std::isfinite(sample)) << text;
        }
        std::vector<uint8_t> chunk;
        // Storing has to work after a refused project too.
        ASSERT_TRUE(plugin->StoreToChunk(chunk));
    }
    // Refusing everything would satisfy the checks above, so more than a tenth must load: at least
    // 31 of 300.
    EXPECT_GT(accepted, count / 10);
}

}  // namespace
