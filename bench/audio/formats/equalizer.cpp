/*
 * Times equalizer plug-ins block by block and sets the figures beside a reference: another
 * equalizer, an earlier build or the same plug-in at rest. The loaders configure and start a
 * plug-in, Measure drives it with a sine and returns the mean and the heaviest block, and Print
 * puts both into the report. The automation benchmark goes another way: it calls the plug-in
 * object directly, without a host.
 */
#include <algorithm>
#include <cmath>
#include <vector>

#include "audio/formats/shell/create_plugin.h"
#include "bench.h"
#include "support/host/host.h"
#include "support/paths.h"

// Whole plug-ins in a host: ten peak bands in stereo at 44.1 kHz, in blocks of 64 samples. Beside them the parametric
// equalizer of a well-known free collection, in its own way of working without latency and without phase shift.

namespace {

constexpr int kBlock = 64;
// 32768 / 64 gives 512 blocks.
constexpr int kCycle = 32768 / kBlock;  // after so many blocks the heavy ones come again

struct BlockSeconds {
    double mean = 0, heaviest = 0;
};

// What each block of a cycle and its automation take at best, over several cycles: a busy machine disturbs it little.
BlockSeconds Measure(Host& plugin, const std::function<void(int block)>& automate = {}) {
    std::vector<float> left(kBlock), right(kBlock), out_left(kBlock), out_right(kBlock);
    float *inputs[] = {left.data(), right.data()}, *outputs[] = {out_left.data(), out_right.data()};
    // One second is far more than a block should take, so the first pass replaces every entry.
    std::vector<double> best(kCycle, 1);
    // Twelve cycles are 6144 blocks, so each place in the cycle gets twelve tries.
    for (int i = 0; i < 12 * kCycle; ++i) {
        for (int k = 0; k < kBlock; ++k) {
            // The sample number i * kBlock + k runs on across blocks, so the sine has no jump at
            // their borders. It is filled in before the clock starts and costs nothing in the
            // result.
            left[k] = right[k] = static_cast<float>(0.1 * std::sin(0.03 * (i * kBlock + k)));
        }
        const auto start = std::chrono::steady_clock::now();
        // The automation counts as part of the block. Its block number runs on through all the
        // cycles, up to 6143, and doesn't start again at 512.
        if (automate) automate(i);
        plugin.Process(inputs, outputs, kBlock);
        const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        // Blocks 5, 517 and 1029 share entry 5. Work that comes back every 512 blocks thus stays
        // visible in its entry, while a disturbance has to hit the same place twelve times to
        // remain.
        best[i % kCycle] = std::min(best[i % kCycle], seconds);
    }
    BlockSeconds result;
    for (const double seconds : best) {
        result.mean += seconds / kCycle;
        // The largest of the minima, not the largest time seen: a single slow block doesn't count.
        result.heaviest = std::max(result.heaviest, seconds);
    }
    return result;
}

// The bands' parameters start at index 10 with seven for each band, both counted from 0. Band 2,
// kind 2 is 10 + 14 + 2 = 26, the gain of the third band.
int BandParameter(int band, int kind) { return 10 + 7 * band + kind; }

std::unique_ptr<Host> OurPlugin(const char* file, const std::string& mode = "Normal",
                                const std::string& folder = PLUGINS) {
    auto plugin = LoadPlugin(folder + file);
    const std::string project = "<settings parametermodeEnum=\"" + mode + "\"/>";  // the mode is no host parameter
    // The project is loaded before the parameters are set, so the values below have the last word
    // on the bands.
    plugin->Load({reinterpret_cast<const uint8_t*>(project.data()), project.size()});
    for (int band = 0; band < 10; ++band) {
        plugin->SetParameter(BandParameter(band, 0), 1);                     // on
        plugin->SetParameter(BandParameter(band, 4), 0);                     // a peak
        // Odd bands get 0.6 and even ones 0.4, equally far from the middle of the host's range of
        // 0 to 1.
        plugin->SetParameter(BandParameter(band, 2), band % 2 ? 0.6 : 0.4);  // gain
    }
    plugin->Start(44100, kBlock);
    return plugin;
}

// Parameters are found by name here, and choices by the text the plug-in shows for them, so no
// index or numeric value of the other product is built in.
std::unique_ptr<Host> TheirPlugin(const char* mode) {
    auto plugin = LoadPlugin("/usr/lib/vst/lsp-plugins/para-equalizer-x16-stereo.so");
    const auto choose = [&](const std::string& name, const std::string& text) {
        const int index = plugin->FindParameter(name);
        // Tries the range in steps of 0.01 and stops at the first value whose text begins as
        // wanted. The parameter is left at that value, since it was set just before the text was
        // read.
        for (double value = 0; value <= 1; value += 0.01) {
            plugin->SetParameter(index, value);
            if (plugin->ParameterText(index).starts_with(text)) return;
        }
        // An unknown choice ends the benchmark, so that no figures come from a mode other than the
        // one named in the report.
        throw std::runtime_error("no " + text + " in " + name);
    };
    choose("mode", mode);
    for (int band = 0; band < 10; ++band) {
        choose("ft_" + std::to_string(band), "Bell");
        // The same two positions that OurPlugin gives its bands.
        plugin->SetParameter(plugin->FindParameter("g_" + std::to_string(band)), band % 2 ? 0.6 : 0.4);
    }
    plugin->Start(44100, kBlock);
    return plugin;
}

void Print(const std::string& name, const BlockSeconds& ours, const BlockSeconds& theirs,
           const std::string& reference) {
    const auto share = [](double seconds) {  // of the block's duration
        char text[40];
        // A block lasts 64 / 44100 s, about 1.45 ms. A time of 14.5 microseconds gives 100 *
        // 0.0000145 * 44100 / 64, shown as 1 %.
        std::snprintf(text, sizeof text, " (%.2g %% of its time)", 100 * seconds * 44100 / kBlock);
        return std::string(text);
    };
    Report(name + ", mean block" + share(ours.mean), {ours.mean, theirs.mean}, reference);
    Report(name + ", heaviest block" + share(ours.heaviest), {ours.heaviest, theirs.heaviest}, reference);
}

const Benchmark minimum_phase("equalizer, minimum phase", [](const std::string& name) {
    // The hosts are temporaries that live until the whole call to Print has ended, so the
    // references Measure gets stay valid.
    Print(name, Measure(*OurPlugin("/Veltrim.so")), Measure(*TheirPlugin("IIR")), "LSP x16 IIR");
});

// To see what a change costs, set EARLIER_PLUGINS to the folder plugins/ of a build from before it.
const Benchmark earlier("equalizer, editor closed, beside an earlier build", [](const std::string& name) {
    const char* folder = std::getenv("EARLIER_PLUGINS");
    // Without the variable there is nothing to compare with, and the benchmark reports nothing.
    if (!folder) return;
    for (const char* file : {"/Veltrim.so", "/VeltrimLinearPhase.so"}) {
        const auto now = OurPlugin(file), before = OurPlugin(file, "Normal", folder);
        SecondsPair best{1, 1};
        for (int round = 0; round < 10; ++round) {  // in turns, so that a busy machine disturbs both alike
            // The smallest mean of ten rounds counts, for each build by itself; both start from
            // one second.
            best.ours = std::min(best.ours, Measure(*now).mean);
            best.reference = std::min(best.reference, Measure(*before).mean);
        }
        Report(name + ", " + now->Name() + ", mean block", best, folder);
    }
});

// By itself, since our test host's bookkeeping would cost more than the automation.
const Benchmark automation("equalizer, Normal, automated parameters of its bands", [](const std::string& name) {
    const auto plugin = CreatePluginObject();
    plugin->HostSetup().inputs = 2;
    plugin->HostSetup().longest_block = kBlock;
    constexpr std::string_view kProject = R"(<settings parametermodeEnum="Normal"/>)";
    plugin->LoadFromChunk(reinterpret_cast<const uint8_t*>(kProject.data()), kProject.size());
    for (int band = 0; band < 10; ++band) plugin->SetParameter(BandParameter(band, 0), 1, false);
    std::vector<float> input(kBlock, 0.5f), left(kBlock), right(kBlock);
    const auto block_with = [&](int parameters) {
        // The number of parameters is copied, because block_with has returned by the time the
        // closure runs. Each closure has its own time, which has to change between calls and so
        // needs mutable.
        return [&, parameters, time = 0]() mutable {
            ++time;
            for (int i = 0; i < parameters; ++i) {  // frequencies, gains and Qs
                // i % 10 picks the band and 1 + i / 10 the kind: i = 23 is the Q of band 3. The
                // value climbs from 0.3 to 0.696 in a hundred blocks and starts again, so no block
                // repeats the value of the one before.
                plugin->SetParameter(BandParameter(i % 10, 1 + i / 10), 0.3 + time % 100 / 250.0, false);
            }
            float* inputs[kYMaxChannels] = {input.data(), input.data()};
            float* outputs[kYMaxChannels] = {left.data(), right.data()};
            plugin->ProcessBlock(inputs, outputs, kBlock, true);
        };
    };
    // Each row has the one before as its reference: one parameter against none, then thirty
    // against one.
    Report(name + ", one", BestSeconds(block_with(1), block_with(0)), "none");
    Report(name + ", thirty", BestSeconds(block_with(30), block_with(1)), "one");
});

const Benchmark multi_parameter("equalizer, a multiparameter gliding ten bands", [](const std::string& name) {
    const auto plugin = OurPlugin("/Veltrim.so");
    // Measured before the second project is loaded, so the reference is the same instance without
    // a multiparameter.
    const BlockSeconds still = Measure(*plugin);
    std::string project = R"(<settings MaxLFOBlockSize="32"><MultiParameters><MultiParameter0>)";
    // The names count bands from 1, while BandParameter counts them from 0.
    for (int band = 1; band <= 10; ++band) {
        const std::string number = std::to_string(band);
        project += R"(<Parameter ParameterName="Equalizer band )" + number + " - Gain " + number + R"("/>)";
    }
    project += "</MultiParameter0></MultiParameters></settings>";
    plugin->Load({reinterpret_cast<const uint8_t*>(project.data()), project.size()});
    const int value = plugin->FindParameter("MultiParameter 1");
    // The value changes between 0 and 1 every 64 blocks. That repeats after 128 blocks, which
    // divides the cycle of 512, so each entry of Measure sees the same stage of the movement in
    // all twelve cycles.
    Print(name, Measure(*plugin, [&](int block) { plugin->SetParameter(value, block / 64 % 2); }), still,
          "standing still");
});

const Benchmark linear_phase("equalizer, linear-phase edition", [](const std::string& name) {
    Print(name + ", Normal", Measure(*OurPlugin("/VeltrimLinearPhase.so")), Measure(*TheirPlugin("IIR")),
          "LSP x16 IIR");
    // Measured once, since both modes are set beside the same figures.
    const BlockSeconds theirs = Measure(*TheirPlugin("FFT"));
    for (const std::string mode : {"Linear-phase", "Linear-phase FFT based"}) {
        const auto plugin = OurPlugin("/VeltrimLinearPhase.so", mode);
        Print(name + ", " + mode, Measure(*plugin), theirs, "LSP x16 FFT");
        // The gain of the third band rises by 0.01 with each block and falls back to 0 after 0.99,
        // so every block brings a change.
        const auto automate = [&](int block) { plugin->SetParameter(BandParameter(2, 2), block % 100 / 100.0); };
        Print(name + ", " + mode + " with an automated band", Measure(*plugin, automate), theirs, "LSP x16 FFT");
        // These settings stay in the plug-in, so this step has to come after the two measurements
        // without harmonics. The next mode starts with a new instance.
        for (int band = 0; band < 10; ++band) {
            plugin->SetParameter(BandParameter(band, 5), 0.95);      // harmonics
            plugin->SetParameter(BandParameter(band, 6), 2 / 47.0);  // so close that all sixteen are there
        }
        Print(name + ", " + mode + " with harmonics and an automated band", Measure(*plugin, automate), theirs,
              "LSP x16 FFT");
    }
});

}  // namespace
