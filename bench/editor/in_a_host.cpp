#include <malloc.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <set>
#include <thread>

#include "base/streams/temporary_folder.h"
#include "bench.h"
#include "recordings/noise.h"
#include "support/desktop/x_desktop.h"
#include "support/host/host_window.h"
#include "support/paths.h"
#include "support/screenshots.h"

// What an open editor costs a host on a real X server while noise plays, beside the parametric equalizer of a
// well-known free collection. Each visit has a process of its own, so every editor is the first of its library.

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr int kRate = 44100, kBlock = 512, kVisits = 3;
constexpr auto kIdlePeriod = 30ms;
constexpr auto kTimeToSettle = 1s, kTimeWatched = 3s, kPatience = 20s;

struct Cost {
    double opening;            // seconds from the host's first question to the first picture
    double opening_work;       // processor seconds of those, which a busy machine hardly changes
    double load, with_server;  // processor seconds a second: the host's process, and that with the X server
    double editor_load;        // of that load, what is neither the host's own thread nor its audio thread
    double memory;             // bytes that the instance and its editor keep resident
};

double SecondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

template <typename Id>
double ProcessorSeconds(Id whose, int (*find_clock)(Id, clockid_t*) = clock_getcpuclockid) {
    clockid_t clock;
    timespec time;
    if (find_clock(whose, &clock) != 0 || clock_gettime(clock, &time) != 0) {
        throw std::runtime_error("A process hides its time.");
    }
    return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

double ResidentBytes() {
    double pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return resident * getpagesize();
}

pid_t ServerOf(const X11::Connection& x) {
    ucred peer{};
    socklen_t size = sizeof peer;
    getsockopt(xcb_get_file_descriptor(x), SOL_SOCKET, SO_PEERCRED, &peer, &size);
    return peer.pid;
}

// A bare window has one colour, and a column through an editor has many.
bool ShowsAPicture(const X11::Connection& x, xcb_window_t window) {
    constexpr int16_t kColumn = 200;
    constexpr size_t kLeastColours = 8;
    const auto size = X11::Await(x, xcb_get_geometry_reply, xcb_get_geometry(x, window));
    if (!size) return false;
    const auto image = X11::Await(
        x, xcb_get_image_reply, xcb_get_image(x, XCB_IMAGE_FORMAT_Z_PIXMAP, window, kColumn, 0, 1, size->height, ~0u));
    if (!image) return false;
    const auto* pixels = reinterpret_cast<const uint32_t*>(xcb_get_image_data(image.get()));
    return std::set(pixels, pixels + size->height).size() >= kLeastColours;
}

void PlayInRealTime(Host& plugin, std::vector<float>& sound, const std::stop_token& stop) {
    std::vector<float> left(kBlock), right(kBlock);
    auto due = Clock::now();
    for (size_t done = 0; !stop.stop_requested(); done = (done + kBlock) % sound.size()) {
        float *inputs[] = {&sound[done], &sound[done]}, *outputs[] = {left.data(), right.data()};
        plugin.Process(inputs, outputs, kBlock);
        std::this_thread::sleep_until(due += std::chrono::nanoseconds(1s) * kBlock / kRate);
    }
}

// Ours shows the spectrum from the start.
void SwitchSpectrumOn(Host& theirs) { theirs.SetParameter(theirs.FindParameter("fft"), 0.5); }

[[noreturn]] void Visit(const std::string& library, std::vector<float>& sound, void (*set_up)(Host&), Cost& cost) try {
    const X11::Connection x;
    malloc_trim(0);  // what earlier benchmarks have freed would be used again unseen
    const double bare_host = ResidentBytes();
    const auto plugin = LoadPlugin(library);
    if (set_up) set_up(*plugin);
    plugin->Start(kRate, kBlock);
    std::jthread player([&](const std::stop_token& stop) { PlayInRealTime(*plugin, sound, stop); });

    const auto asked = Clock::now();
    const double worked = ProcessorSeconds(getpid());
    HostWindow window(*plugin, "Benchmark");
    for (; !ShowsAPicture(x, window.Id()); std::this_thread::sleep_for(2ms)) {
        if (Clock::now() > asked + kPatience) throw std::runtime_error("The editor shows nothing.");
        window.Serve();
    }
    cost.opening = SecondsSince(asked);
    cost.opening_work = ProcessorSeconds(getpid()) - worked;

    const auto serve = [&](Clock::duration time) {
        for (const auto end = Clock::now() + time; Clock::now() < end; std::this_thread::sleep_for(kIdlePeriod)) {
            window.Serve();
        }
    };
    const auto hosts_threads = [&] {
        return ProcessorSeconds(pthread_self(), pthread_getcpuclockid) +
               ProcessorSeconds(player.native_handle(), pthread_getcpuclockid);
    };
    serve(kTimeToSettle);
    const auto start = Clock::now();
    const double own = ProcessorSeconds(getpid()), servers = ProcessorSeconds(ServerOf(x)), hosts = hosts_threads();
    serve(kTimeWatched);
    cost.load = (ProcessorSeconds(getpid()) - own) / SecondsSince(start);
    cost.with_server = cost.load + (ProcessorSeconds(ServerOf(x)) - servers) / SecondsSince(start);
    cost.editor_load = cost.load - (hosts_threads() - hosts) / SecondsSince(start);
    cost.memory = ResidentBytes() - bare_host;
    if (const auto folder = ScreenshotFolder()) {
        XDesktop::Photograph(*folder / std::filesystem::path(library).stem() += ".png");
    }
    _exit(0);
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", library.c_str(), error.what());
    _exit(1);
}

// The least of each figure: a busy machine only adds to them.
Cost Measure(const std::string& library, std::vector<float> sound, void (*set_up)(Host&) = nullptr) {
    using Costs = std::array<Cost, kVisits>;
    const std::shared_ptr<Costs> costs(
        static_cast<Costs*>(mmap(nullptr, sizeof(Costs), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)),
        [](Costs* shared) { munmap(shared, sizeof(Costs)); });
    for (Cost& cost : *costs) {
        const pid_t visitor = fork();
        if (visitor == 0) Visit(library, sound, set_up, cost);
        int status = 1;
        if (visitor < 0 || waitpid(visitor, &status, 0) < 0 || status != 0) throw std::runtime_error("A visit failed.");
    }
    const auto least = [&](double Cost::*figure) { return std::ranges::min(*costs, {}, figure).*figure; };
    return {least(&Cost::opening),     least(&Cost::opening_work), least(&Cost::load),
            least(&Cost::with_server), least(&Cost::editor_load),  least(&Cost::memory)};
}

const Benchmark in_a_host("editor in a host", [](const std::string& name) {
    const TemporaryFolder home;
    const EnvironmentSetting our_home("XDG_DATA_HOME", home.path), their_home("HOME", home.path);
    home.Store("Korvane/StyleSettings.cfg", "<StyleConfiguration/>");  // or the wizard would ask
    XDesktop::Get();

    const std::string reference = "LSP x16";
    const std::vector<float> noise = PinkNoise(256 * kBlock, 1), silence(kBlock);
    const Cost theirs = Measure("/usr/lib/vst/lsp-plugins/para-equalizer-x16-stereo.so", noise, SwitchSpectrumOn);
    for (const std::string edition : {"Veltrim", "VeltrimLinearPhase"}) {
        const Cost ours = Measure(PLUGINS "/" + edition + ".so", noise);
        const std::string title = name + ", " + edition + ": ";
        Report(title + "until the first picture", {ours.opening, theirs.opening}, reference, "ms", 1e-3);
        Report(title + "processor time of that", {ours.opening_work, theirs.opening_work}, reference, "ms", 1e-3);
        Report(title + "share of a core", {ours.load, theirs.load}, reference, "%", 1e-2);
        Report(title + "the same with the X server", {ours.with_server, theirs.with_server}, reference, "%", 1e-2);
        Report(title + "memory", {ours.memory, theirs.memory}, reference, "MB", 1e6);
        const Cost idle = Measure(PLUGINS "/" + edition + ".so", silence);
        Report(title + "the editor's share in silence", {idle.editor_load, 0.01}, "the goal", "%", 1e-2);
    }
});

}  // namespace
