/*
 * Times two calls of a host, Save and EditorSize, while a second thread plays audio and changes a
 * parameter with each block. The main thread moves an atomic index through the parameters, and the
 * audio thread reads it to know which one to automate. Longest keeps the slowest call of each kind
 * with the parameter's name, and the whole is repeated with a new plugin for each overlap.
 */
#include <atomic>
#include <thread>

#include "base/streams/temporary_folder.h"
#include "bench.h"
#include "recordings/noise.h"
#include "support/desktop/x_desktop.h"
#include "support/host/host_window.h"
#include "support/paths.h"

// How long a host waits for a save and for the editor's answer while it automates a parameter with every block.

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr int kRate = 44100, kBlock = 256;

double SecondsOf(const std::function<void()>& work) {
    const auto start = Clock::now();
    work();
    return std::chrono::duration<double>(Clock::now() - start).count();
}

void AutomateInRealTime(Host& plugin, const std::atomic<int>& parameter, const std::stop_token& stop) {
    std::vector<float> left = PinkNoise(kBlock, 1), right = left;
    auto due = Clock::now();
    for (int block = 0; !stop.stop_requested(); ++block) {
        // Alternates between two values, so that the parameter really changes with every block.
        plugin.SetParameter(parameter, block % 2 == 0 ? 0.4 : 1);
        float* channels[] = {left.data(), right.data()};
        plugin.Process(channels, channels, kBlock);
        // Adding to `due` rather than to the present time keeps delays from piling up. A block
        // lasts about 5.8 ms.
        std::this_thread::sleep_until(due += std::chrono::nanoseconds(1s) * kBlock / kRate);
    }
}

// The longest of all parameters, and which one that was.
struct Longest {
    void Add(double taken, const std::string& parameter) {
        // Strictly greater, so the first of equal times keeps its name.
        if (taken > seconds) *this = {taken, parameter};
    }

    double seconds = 0;
    std::string parameter;
};

const Benchmark saves("editor: while a parameter is automated", [](const std::string& name) {
    const TemporaryFolder home;
    const EnvironmentSetting our_home("XDG_DATA_HOME", home.path);
    home.Store("Korvane/StyleSettings.cfg", "<StyleConfiguration/>");  // or the wizard would ask
    XDesktop::Get();
    for (const int overlap_power : {2, 4, 6}) {
        const auto plugin = LoadPlugin(PLUGINS "/Veltrim.so");
        const std::string project =
            "<settings><Analyzer Enabled=\"1\" OverlapPow=\"" + std::to_string(overlap_power) + "\"/></settings>";
        plugin->Load({reinterpret_cast<const uint8_t*>(project.data()), project.size()});
        plugin->Start(kRate, kBlock);
        HostWindow window(*plugin, "Benchmark");
        std::atomic<int> parameter = 0;
        // Declared after the plugin, the window and the index, so it is destroyed first: its
        // destructor requests the stop and joins before anything the thread uses goes away.
        std::jthread audio([&](const std::stop_token& stop) { AutomateInRealTime(*plugin, parameter, stop); });

        for (const auto opened = Clock::now(); Clock::now() < opened + 1s; std::this_thread::sleep_for(30ms)) {
            window.Serve();
        }
        Longest save, answer;
        for (; parameter < plugin->ParameterCount(); ++parameter) {
            const std::string its_name = plugin->ParameterName(parameter);
            if (its_name.find("trigger") != std::string::npos) continue;  // it loads presets
            // About five blocks pass, so the audio thread has taken up the new parameter before
            // the calls are timed.
            std::this_thread::sleep_for(30ms);
            save.Add(SecondsOf([&] { plugin->Save(); }), its_name);
            answer.Add(SecondsOf([&] { plugin->EditorSize(); }), its_name);
            window.Serve();
        }
        // The shift turns the powers 2, 4 and 6 into 4x, 16x and 64x.
        const std::string title = name + ", Overlap " + std::to_string(1 << overlap_power) + "x: ";
        Report(title + "a save (" + save.parameter + ")", {save.seconds, 0.2}, "the goal", "ms", 1e-3);
        Report(title + "the editor's answer (" + answer.parameter + ")", {answer.seconds, 0.2}, "the goal", "ms", 1e-3);
    }
});

}  // namespace
