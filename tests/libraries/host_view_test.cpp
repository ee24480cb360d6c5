/*
 * Plays the host for the two plug-ins named at the end, each test with a fresh VST 3 instance that
 * the fixture opens. Texts and numbers are converted by the controller, while what is heard comes
 * from SetParameter, Start and Render. Where both formats matter, a test opens further instances
 * by their file endings. One test hooks into memory allocation to read a value from a second
 * thread in the middle of a load.
 */
#include <gmock/gmock.h>

#include <future>

#include "audio/formats/vst3/text.h"
#include "base/streams/memory_stream.h"
#include "base/streams/xml/xml_item.h"
#include "recordings/noise.h"
#include "support/allocations.h"
#include "support/host/vst3_host.h"
#include "support/paths.h"

// What a host reads of the equalizer's parameters, and gives back to it.

namespace {

// The first three are indices as SetParameter takes them, the last is a count, so the loops cover
// 0 to 79.
constexpr int kSmoothness = 3, kAverageLength = 4, kGainOfBand6 = 47, kOwnParameters = 80;
constexpr Vst3::ParamID kBypass = 0x7FFF;

class HostView : public testing::TestWithParam<const char*> {
protected:
    std::string Library(const char* ending) const { return std::string(PLUGINS "/") + GetParam() + ending; }
    Vst3::ParameterInfo Info(int index) const {
        Vst3::ParameterInfo info{};
        EXPECT_EQ(vst3->controller->getParameterInfo(index, info), Vst3::kResultOk);
        return info;
    }
    // The text of a value, and the value that it reads back as.
    std::pair<std::string, double> Retyped(Vst3::ParamID id, double value) const {
        Vst3::String128 text{};
        // Normalized values lie between 0 and 1, so -1 stands out as no answer if the call leaves
        // it untouched.
        double read = -1;
        vst3->controller->getParamStringByValue(id, value, text);
        vst3->controller->getParamValueByString(id, text, read);
        return {YString(text).UTF8(), read};
    }

    // GetParam works this early because googletest sets the parameter before it constructs the
    // fixture.
    const std::unique_ptr<VST3Host> vst3 = VST3Host::FromFile(Library(".vst3"));
};

TEST_P(HostView, ResettingToTheReportedDefaultsMakesItFlat) {
    for (int i = 0; i < kOwnParameters; ++i) vst3->SetParameter(i, 0.6);
    for (int i = 0; i < kOwnParameters; ++i) vst3->SetParameter(i, Info(i).defaultNormalizedValue);
    vst3->Start(44100, 512);
    // The output lags by the latency, so the input is longer by as much, and heard[Latency() + i]
    // belongs to noise[i].
    const std::vector<float> noise = PinkNoise(vst3->Latency() + 2000, 1), heard = vst3->Render({noise, noise})[0];
    for (int i = 0; i < 2000; ++i) ASSERT_NEAR(heard[vst3->Latency() + i], noise[i], 1e-4) << i;
}

TEST_P(HostView, EveryTextReadsBackAsItself) {
    for (int i = 0; i < kOwnParameters; ++i) {
        for (const double value : {0.0, 0.3, 10 / 11.0, 1.0}) {
            const auto [text, read] = Retyped(Info(i).id, value);
            // Texts are compared, not values: a text may round 10 / 11 = 0.9090..., so the number
            // may move, but its text must stay.
            EXPECT_EQ(Retyped(Info(i).id, read).first, text) << vst3->ParameterName(i);
        }
    }
    EXPECT_EQ(Retyped(kBypass, 1), std::pair(std::string("On"), 1.0));
    EXPECT_EQ(Retyped(kBypass, 0), std::pair(std::string("Off"), 0.0));
}

TEST_P(HostView, ATypedValueKeepsItsTextInAHostThatMakesItAFloat) {
    for (int i = 0; i < vst3->ParameterCount(); ++i) {
        const Vst3::ParamID id = Info(i).id;
        for (const char16_t* text : {u"0.1", u"1", u"10", u"100", u"10000"}) {
            Vst3::String128 typed{};
            Vst3::WriteText(typed, text);
            double value = -1;
            vst3->controller->getParamValueByString(id, typed, value);
            // A float turns 0.1 into about 0.1000000015, and that must not tip the rounding of the
            // text. The reference is the text of the double, since one list of typed texts goes to
            // every parameter, whatever its range.
            EXPECT_EQ(Retyped(id, static_cast<float>(value)).first, Retyped(id, value).first) << vst3->ParameterName(i);
        }
    }
}

TEST_P(HostView, AnEmptyTextChangesNoValueThatHasAUnit) {
    for (const char* name : {"General parameters - Dry/wet", "Analyser - Average length", "MultiParameter 1",
                             "MultiParameter 1 - Range", "MultiParameter 1 - Parameter 2 Value"}) {
        const int parameter = vst3->FindParameter(name);
        vst3->SetParameter(parameter, 0.3);
        Vst3::String128 nothing{};
        double read = -1;
        vst3->controller->getParamValueByString(Info(parameter).id, nothing, read);
        EXPECT_NEAR(read, 0.3, 1e-9) << name;
    }
}

TEST_P(HostView, AValueIsReadAsItWasSetBeforeABlockBringsIt) {
    vst3->Start(44100, 512);
    for (const Vst3::ParamID id : {Info(kGainOfBand6).id, kBypass}) {
        vst3->controller->setParamNormalized(id, 1);
        EXPECT_EQ(vst3->controller->getParamNormalized(id), 1) << id;
    }
}

// In an export's long blocks, a glide from the old values would be heard.
TEST_P(HostView, WhatIsSetBeforeTheFirstBlockIsHeardFromItsStart) {
    for (const char* ending : {".so", ".vst3"}) {
        const auto play = [&](bool set_after_start) {
            const auto plugin = LoadPlugin(Library(ending));
            if (set_after_start) plugin->Start(44100, 512);
            for (int i = 0; i < kOwnParameters; ++i) plugin->SetParameter(i, 0.6);
            if (!set_after_start) plugin->Start(44100, 512);
            const int length = plugin->Latency() + 8192;
            const std::vector<float> noise = PinkNoise(length, 1);
            return plugin->Render({noise, noise}, {length})[0];
        };
        EXPECT_THAT(play(true), testing::Pointwise(testing::FloatNear(1e-5f), play(false))) << ending;
    }
}

// The load is held up wherever it takes much memory, which it also does while the sound waits.
TEST_P(HostView, ABandIsReadWhileAProjectLoads) {
    for (const char* ending : {".so", ".vst3"}) {
        const auto plugin = LoadPlugin(Library(ending));
        plugin->SetParameter(kGainOfBand6, 0.75);
        plugin->Start(44100, 512);
        const std::vector<uint8_t> project = plugin->Save();
        // This has to outlive the callback: a future from std::async waits for its task when
        // destroyed, so a local one would hang the load if the reader were waiting for that same
        // load.
        std::future<double> gain;
        int answers = 0;
        bool blocked = false;
        const std::function<void(size_t)> read = [&](size_t bytes) {
            if (bytes < 1000 || blocked) return;
            gain = std::async(std::launch::async, [&] { return plugin->GetParameter(kGainOfBand6); });
            blocked = gain.wait_for(std::chrono::seconds(20)) != std::future_status::ready;
            // Calls get only when the answer is ready, and counts only 0.75, which is the value
            // both before the load and in the project.
            answers += !blocked && gain.get() == 0.75;
        };
        on_allocation = &read;
        plugin->Load(project);
        on_allocation = nullptr;
        EXPECT_FALSE(blocked) << ending;
        // The check above would also pass if the hook never ran, so at least one right answer must
        // have come during the load.
        EXPECT_GT(answers, 0) << ending;
    }
}

TEST_P(HostView, TheAnalyzerOfAProjectHasItsParameters) {
    const auto plugin = LoadPlugin(Library(".so"));
    plugin->SetParameter(kSmoothness, 0.5);
    plugin->SetParameter(kAverageLength, 0.5);
    const std::vector<uint8_t> chunk = plugin->Save();
    YMemoryStream stream;
    stream.Attach(chunk.data(), static_cast<int32_t>(chunk.size()));
    YXMLItem project;
    ASSERT_TRUE(project.LoadFromStreamCompressed(stream));
    // The project stores plain values instead of the host's 0 to 1: 0.5 becomes 0.1 for one
    // parameter and 2.5 for the other.
    EXPECT_EQ(project.GetOrAddSubItem("Analyzer")->GetAttribute("Smoothness").UTF8(), "0.1");
    EXPECT_EQ(project.GetOrAddSubItem("Analyzer")->GetAttribute("AverageLength").UTF8(), "2.5");
}

INSTANTIATE_TEST_SUITE_P(All, HostView, testing::Values("Veltrim", "VeltrimLinearPhase"),
                         [](const auto& info) { return info.param; });

}  // namespace
