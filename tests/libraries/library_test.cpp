/*
 * Treats finished plug-in libraries as black boxes: most tests load them through the host classes,
 * others read their symbol tables and dependencies with command line tools. The sound tests feed
 * repeatable noise to instances with the same settings and compare the results, so one run serves
 * as the reference for another. Further tests put a library under the strain of threads, forks,
 * allocation counting and a foreign scanner. Where a check looks for something absent, a second
 * one usually makes sure that there was something to look at.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <immintrin.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <map>
#include <set>
#include <sstream>
#include <thread>

#include "base/core/system_path.h"
#include "base/streams/command.h"
#include "base/streams/memory_stream.h"
#include "base/streams/temporary_folder.h"
#include "base/streams/xml/xml_item.h"
#include "support/allocations.h"
#include "support/forked_child.h"
#include "support/host/host.h"
#include "support/paths.h"

namespace {

// The state starts at 1 in each call, so equal arguments give equal noise, and it runs on from one
// channel to the next, so that these differ. Unsigned arithmetic wraps around by definition. Read
// as signed and scaled by 2 to the power of -32, the samples lie between -0.5 and 0.5.
Audio Noise(int channels, int length) {
    uint32_t state = 1;
    Audio audio(static_cast<size_t>(channels), std::vector<float>(static_cast<size_t>(length)));
    for (auto& channel : audio) {
        for (float& sample : channel) {
            state = state * 1664525 + 1013904223;
            sample = static_cast<float>(static_cast<int32_t>(state)) * 0x1p-32f;
        }
    }
    return audio;
}

// Those of the effect, somewhere in the middle of their ranges, so that there is something to hear
void SetParameters(Host& plugin) {
    // The values cycle through 0.3, 0.4, 0.5, 0.6 and 0.7. A plug-in with fewer than 80 parameters
    // gets all of its own set.
    for (int i = 0; i < std::min(plugin.ParameterCount(), 80); ++i) plugin.SetParameter(i, (i % 5 + 3) / 10.0);
}

// The tolerance grows with the range of the expected channel: one that spans -0.5 to 0.5 may be
// off by 1e-5. A failed ASSERT leaves just this function, and the calling test goes on.
void ExpectSame(const Audio& audio, const Audio& expected) {
    ASSERT_EQ(audio.size(), expected.size());
    for (size_t channel = 0; channel < audio.size(); ++channel) {
        ASSERT_EQ(audio[channel].size(), expected[channel].size());
        const auto [low, high] = std::ranges::minmax(expected[channel]);
        ASSERT_GT(high, 1e-4f) << "Silence proves nothing.";
        for (size_t i = 0; i < audio[channel].size(); ++i) {
            ASSERT_NEAR(audio[channel][i], expected[channel][i], 1e-5 * (high - low)) << channel << ", " << i;
        }
    }
}

// The project may have got more attributes and elements, and another order of these.
void ExpectAllOf(const YXMLItem& earlier, const YXMLItem& now) {
    SCOPED_TRACE(earlier.GetName().UTF8());
    for (const auto& [name, value] : earlier.Attributes()) {
        EXPECT_EQ(now.GetAttribute(name).UTF8(), value.UTF8()) << name.UTF8();
    }
    EXPECT_EQ(now.GetText().UTF8(), earlier.GetText().UTF8());
    std::map<std::string, YXMLItemIterator> items;  // those of one name keep theirs
    for (const auto& item : earlier.SubItems()) {
        const YString& name = item->GetName();
        // The iterator is made at the first item of a name and moved on at each further one. So
        // the second earlier item of a name is compared with the second one now, whatever stands
        // between them.
        const YXMLItem* same = items.try_emplace(name.UTF8(), now, name).first->second.Next();
        ASSERT_TRUE(same) << name.UTF8() << " is lost.";
        ExpectAllOf(*item, *same);
    }
}

}  // namespace

// What every plug-in library must stand, in each of its formats: loaded by its file, known only through its host.
class Library : public testing::TestWithParam<std::string> {};

TEST_P(Library, SoundsTheSameInBlocksOfAnySize) {
    Audio expected;
    // Start announces 512, so 4097 and 100000 also try blocks that are longer than announced, and
    // 1 the shortest there is.
    for (const std::vector<int>& blocks : {std::vector{512}, {1}, {64, 1, 4097, 33}, {100000}}) {
        SCOPED_TRACE(blocks[0]);
        const auto plugin = LoadPlugin(GetParam());
        SetParameters(*plugin);
        plugin->Start(48000, 512);
        plugin->Render(Noise(2, 512));  // values glide over the block in which they change
        const Audio output = plugin->Render(Noise(2, plugin->Latency() + 20000), blocks);
        // The first run is then compared with itself, which still makes ExpectSame reject silence.
        if (expected.empty()) expected = output;
        ExpectSame(output, expected);
    }
}

TEST_P(Library, RestoresAProjectInAnotherInstance) {
    const auto first = LoadPlugin(GetParam());
    SetParameters(*first);
    const auto second = LoadPlugin(GetParam());
    ASSERT_TRUE(second->Load(first->Save()));
    for (int i = 0; i < first->ParameterCount(); ++i) {
        EXPECT_NEAR(second->GetParameter(i), first->GetParameter(i), 1e-6) << first->ParameterName(i);
    }
    first->Start(44100, 512);
    second->Start(44100, 512);
    const Audio input = Noise(2, first->Latency() + 5000);
    ExpectSame(second->Render(input), first->Render(input));
}

// Hardly any of its settings is the usual one: what is lost doesn't come back by itself.
TEST(Libraries, KeepAllOfAnEarlierVersionsProject) {
    YXMLItem earlier, now;
    ASSERT_TRUE(earlier.LoadFromFile(YFromSystemPath(TESTS "/libraries/data/earlier_project.xml")));
    YMemoryStream loaded, saved;
    // The file is plain XML, but a plug-in loads the compressed form, as a host would hand it
    // back.
    earlier.SaveToStreamCompressed(loaded);
    const auto plugin = LoadPlugin(PLUGINS "/VeltrimLinearPhase.so");
    ASSERT_TRUE(plugin->Load({reinterpret_cast<const uint8_t*>(loaded.Bytes().data()), loaded.Bytes().size()}));
    const std::vector<uint8_t> state = plugin->Save();
    saved.Attach(state.data(), static_cast<int32_t>(state.size()));
    ASSERT_TRUE(now.LoadFromStreamCompressed(saved));
    ExpectAllOf(earlier, now);
}

// There are hosts that store the values by name, and load one parameter's into another of the same name.
TEST_P(Library, NamesNoTwoParametersAlike) {
    const auto plugin = LoadPlugin(GetParam());
    std::set<std::string> names;
    for (int i = 0; i < plugin->ParameterCount(); ++i) {
        EXPECT_TRUE(names.insert(plugin->ParameterName(i)).second) << plugin->ParameterName(i);
    }
}

// Rounding, exceptions and denormals are the host's business.
TEST_P(Library, LeavesTheFloatingPointModeAlone) {
    constexpr unsigned flags = 0x3F;  // of what has happened
    const unsigned before = _mm_getcsr();
    // Runs once with the mode as found and once with flush-to-zero flipped: a library that sets
    // this bit and leaves it set would go unnoticed where it was set already. The low six bits of
    // the register are sticky exception flags that ordinary arithmetic raises, so the comparison
    // masks them.
    for (const unsigned mode : {before, before ^ _MM_FLUSH_ZERO_ON}) {
        _mm_setcsr(mode);
        {
            // The instance lives in a block of its own, so that its destruction, too, comes before
            // the mode is checked.
            const auto plugin = LoadPlugin(GetParam());
            SetParameters(*plugin);
            plugin->Start(48000, 512);
            plugin->Render(Noise(2, 20000));
            plugin->Load(plugin->Save());
        }
        EXPECT_EQ(_mm_getcsr() & ~flags, mode & ~flags);
    }
    _mm_setcsr(before);
}

TEST_P(Library, RunsWhileOthersWorkOnIt) {
    const auto plugin = LoadPlugin(GetParam());
    plugin->Start(48000, 64);
    std::atomic<bool> done = false;
    std::atomic<int> instances = 0;
    std::thread audio([&] {
        const Audio input = Noise(2, 64);
        plugin->transport.emplace().playing = true;
        while (!done) {
            // The note begins at sample 0 and ends at sample 30, both inside the block of 64.
            plugin->midi_in = {{0, {0x90, 60, 100}}, {30, {0x80, 60, 0}}};
            plugin->Render(input, {64});
        }
    });
    std::thread others([&] {
        while (!done) {
            const auto first = LoadPlugin(GetParam());
            const auto second = LoadPlugin(GetParam());
            first->Start(44100, 512);
            instances += 2;
        }
    });
    // Goes on until both are reached, 50 rounds and 20 other instances, so that on a slow machine
    // the loading still overlaps with the changes.
    for (int i = 0; i < 50 || instances < 20; ++i) {
        for (int parameter = 0; parameter < plugin->ParameterCount(); ++parameter) {
            plugin->SetParameter(parameter, i % 10 / 10.0);
            plugin->ParameterText(parameter);
        }
        // An ASSERT here would return while both threads can still be joined, and the destructor
        // of std::thread would then end the process.
        EXPECT_TRUE(plugin->Load(plugin->Save()));
    }
    done = true;
    audio.join();
    others.join();
}

// Whatever else a library exports, two of them in one host share.
TEST(Libraries, ExportTheirEntryPointsAlone) {
    const std::set<std::string> allowed = {"VSTPluginMain",
                                           "main",
                                           "GetPluginFactory",
                                           "ModuleEntry",
                                           "ModuleExit",
                                           "InitDll",
                                           "ExitDll",
                                           "YLibraryDLLInitialize",
                                           "VeltrimAudioEffectPluginInterface"};
    for (const std::string path : {PLUGINS "/Veltrim.so", PLUGINS "/VeltrimLinearPhase.so"}) {
        std::istringstream names(OutputOf("nm -D --defined-only --format=just-symbols '" + path + "'"));
        int count = 0;
        for (std::string name; names >> name; ++count) EXPECT_TRUE(allowed.contains(name)) << name;
        // If nm printed nothing, the loop above would check no name and pass.
        EXPECT_GE(count, 2) << path;
    }
}

// In a process of its own, since the first one stays global.
TEST(Libraries, CallTheirOwnFunctionsInAHostThatMakesThemGlobal) {
    const auto delays = [] {
        // RTLD_GLOBAL offers the symbols of the first library to those loaded later. Functions of
        // the same name in the second could then be bound to the first, unless the second keeps
        // its calls to itself. A latency above zero is taken as the sign that it runs its own
        // code.
        dlopen(PLUGINS "/Veltrim.so", RTLD_NOW | RTLD_GLOBAL);
        const auto plugin = LoadPlugin(PLUGINS "/VeltrimLinearPhase.so");
        plugin->Start(48000, 512);
        return plugin->Latency() > 0;
    };
    // The statement runs in a child process. There, _exit passes the result on without running
    // exit handlers or static destructors.
    EXPECT_EXIT(_exit(delays() ? 0 : 1), testing::ExitedWithCode(0), "");
}

// A host may end the process while the GUI thread paints with them.
TEST(Libraries, HaveNoStaticObjectDestroyedWhenTheProcessEnds) {
    for (const std::string path : {PLUGINS "/Veltrim.so", PLUGINS "/VeltrimLinearPhase.so"}) {
        const std::string needed = OutputOf("nm -D --undefined-only --format=just-symbols '" + path + "'");
        // Finding a symbol that must be there shows that nm has read the library. Compilers
        // register the destructors of static objects through __cxa_atexit, so a library that
        // doesn't import it has none registered that way.
        EXPECT_NE(needed.find("pthread"), std::string::npos);
        EXPECT_EQ(needed.find("__cxa_atexit"), std::string::npos);
    }
}

// Not even when the host doesn't say that it is one: the blocks come faster than they last.
TEST(Libraries, FollowAProgramChangeInAnExportWithoutAHole) {
    constexpr int kBlock = 1024;
    const auto plugin = LoadPlugin(PLUGINS "/Veltrim.so");
    plugin->Start(48000, kBlock);
    const auto level = [&] {
        const Audio output = plugin->Render(Audio(2, std::vector<float>(kBlock, 0.25f)), {kBlock});
        // With a constant input of 0.25, the last sample of a block shows the gain at the block's
        // end.
        return std::abs(output[0].back());
    };
    plugin->SetParameter(plugin->FindParameter("General parameters - Gai"), 0.75);  // cut by VST 2
    for (int block = 0; block < 100; ++block) level();
    const float loud = level();
    for (int i = 0; i < 6; ++i) {
        const bool to_default = i % 2 == 0;
        // 0xC0 is a program change on the first channel. Even rounds choose program 1, which still
        // has its default gain and gives 0.25, and odd ones go back to program 0, where the gain
        // was raised.
        plugin->midi_in = {{0, {0xC0, static_cast<uint8_t>(to_default), 0}}};
        // Two blocks, 2048 samples or about 43 ms, are granted for the change. After that, each of
        // the 50 blocks must be at the new level, so a gap of silence would fail.
        level();
        level();
        for (int block = 0; block < 50; ++block) ASSERT_NEAR(level(), to_default ? 0.25 : loud, 0.01) << block;
    }
}

// The library's own `environ` is empty in a host that loads it with RTLD_DEEPBIND.
TEST(Libraries, StartProgramsWithTheHostsEnvironment) {
    for (const std::string path : {PLUGINS "/Veltrim.so", PLUGINS "/VeltrimLinearPhase.so"}) {
        const std::string needed = OutputOf("nm -D --undefined-only --format=just-symbols '" + path + "'");
        // That it imports posix_spawn shows that the library does start programs, so the next
        // check has a subject.
        EXPECT_NE(needed.find("posix_spawn"), std::string::npos);
        EXPECT_EQ(needed.find("environ"), std::string::npos);
    }
}

TEST(Libraries, LoadWithoutOpenGLAndAfterAnUpgradeOfDebian) {
    for (const std::string path : {PLUGINS "/Veltrim.so", PLUGINS "/VeltrimLinearPhase.so"}) {
        // Lists what the loader must find before the library can be used at all. A library opened
        // later with dlopen doesn't appear here.
        const std::string needed = OutputOf("readelf -d '" + path + "' | grep NEEDED");
        EXPECT_NE(needed.find("libxcb"), std::string::npos) << needed;
        // The plain substring also catches names such as libEGL and libGLX.
        EXPECT_EQ(needed.find("GL"), std::string::npos) << needed;
        EXPECT_EQ(needed.find("libFLAC.so.12"), std::string::npos) << needed;  // Debian 12 is the last that has it
    }
}

// While parameters move, too. A host that allocates nothing itself counts for the library.
TEST(Libraries, AllocateNothingInABlock) {
    for (const std::string path : {PLUGINS "/Veltrim.so", PLUGINS "/VeltrimLinearPhase.so"}) {
        const auto plugin = LoadPlugin(path);
        SetParameters(*plugin);
        const int before_start = allocations;
        plugin->Start(48000, 512);
        // Start is bound to allocate. If the counter doesn't see that, the zero at the end would
        // mean nothing.
        ASSERT_GT(allocations, before_start) << "The library's allocations aren't counted.";
        Audio input = Noise(2, 512), output = input;
        float* inputs[] = {input[0].data(), input[1].data()};
        float* outputs[] = {output[0].data(), output[1].data()};
        // One block goes by before the counting starts, so what the first one may allocate is left
        // out.
        plugin->Process(inputs, outputs, 512);
        const int before = allocations;
        for (int i = 0; i < 300; ++i) {
            // This call is inside the counted stretch as well, so setting a parameter mustn't
            // allocate either. Over the 300 rounds the block length changes between 512 and 64.
            plugin->SetParameter(i % plugin->ParameterCount(), i % 10 / 10.0);
            plugin->Process(inputs, outputs, i % 3 == 0 ? 512 : 64);
        }
        EXPECT_EQ(allocations - before, 0) << path;
    }
}

// Python forks its workers from the process that has loaded the plug-in, whatever that is doing.
TEST_P(Library, WorksInAForkedWorkerAndGoesOnInItsParent) {
    if (!kForksWithThreads) GTEST_SKIP();
    const Audio noise = Noise(2, 40000);
    // Each call gives a new instance with the same settings and no sound played yet, so their
    // first renderings must agree.
    const auto start = [] {
        auto plugin = LoadPlugin(GetParam());
        SetParameters(*plugin);
        plugin->Start(48000, 512);
        return plugin;
    };
    const Audio expected = start()->Render(noise);
    auto idle = start(), played = start();
    std::atomic<bool> plays = true;
    std::thread audio([&] {
        while (plays) played->Render(noise);
    });
    for (int round = 0; round < 10; ++round) {
        // A fork copies only the calling thread. The child therefore gets `played` as it was in
        // the middle of a block, without the thread that was playing it, and must still be able to
        // destroy it and to start new instances.
        EXPECT_TRUE(HoldsInForkedChild([&] {
            // The child renders with its own copy of the memory. The parent's `idle` stays
            // untouched, so each round and the last line of the test find it at its beginning.
            ExpectSame(idle->Render(noise), expected);
            const auto settings = idle->Save();
            idle.reset();
            played.reset();
            const auto own = start();
            EXPECT_TRUE(own->Load(settings));
            ExpectSame(start()->Render(noise), expected);
            return !HasFailure();
        }));
    }
    // The thread uses `played` until it is joined, so this order has to stay: stop, join, then
    // destroy.
    plays = false;
    audio.join();
    played.reset();
    ExpectSame(idle->Render(noise), expected);
}

// One that has the interfaces from their makers. It lists the plug-in without a display.
TEST_P(Library, SatisfiesAForeignHost) {
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
    GTEST_SKIP() << "It can't load what the sanitizers have built.";
#endif
    std::string folder;  // named after its version
    for (const auto& entry : std::filesystem::directory_iterator("/usr/lib")) {
        if (entry.path().filename().native().starts_with("ardour")) folder = entry.path();
    }
    const std::string format = GetParam().ends_with(".vst3") ? "vst3" : "vst";
    // Without a folder found, this is a path directly under the root, where no scanner is
    // expected, and the test is skipped.
    const std::string scanner = folder + "/ardour-" + format + "-scanner";
    if (!std::filesystem::exists(scanner)) GTEST_SKIP() << "Ardour isn't here.";
    // An empty cache of its own keeps the scanner from answering out of an earlier scan, and the
    // user's cache stays as it is.
    const TemporaryFolder cache;
    const std::string text = OutputOf("env -u DISPLAY XDG_CACHE_HOME='" + cache.path.string() +
                                      "' LD_LIBRARY_PATH=" + folder + " " + scanner + " -f -v '" + GetParam() + "'");
    const auto plugin = LoadPlugin(GetParam());
    for (const std::string& fact : {"name=\"" + plugin->Name() + '"', '"' + plugin->Maker() + '"',
                                    "n_inputs=\"" + std::to_string(plugin->Inputs()) + '"',
                                    "n_outputs=\"" + std::to_string(plugin->Outputs()) + '"'}) {
        EXPECT_NE(text.find(fact), std::string::npos) << fact << " is missing in " << text;
    }
}

INSTANTIATE_TEST_SUITE_P(All, Library,
                         testing::Values(TEST_PLUGINS "/TestPlugin.so", TEST_PLUGINS "/TestPlugin.vst3",
                                         PLUGINS "/Veltrim.so", PLUGINS "/Veltrim.vst3",
                                         PLUGINS "/VeltrimLinearPhase.so", PLUGINS "/VeltrimLinearPhase.vst3"),
                         [](const auto& info) {
                             // Test names may hold only letters, digits and underscores: a path
                             // ending in Veltrim.vst3 becomes Veltrim_vst3.
                             std::string name = std::filesystem::path(info.param).filename();
                             std::ranges::replace(name, '.', '_');
                             return name;
                         });
