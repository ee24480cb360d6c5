/*
 * Benchmark objects with static storage put a name and a function into one shared list, and main
 * sorts that list and runs the entries whose names match its argument. An entry can time its work
 * with BestSeconds, which repeats Round and keeps the least time of one call. Report and
 * ReportRate turn a pair of such times into figures and a ratio, and both end in Print, which
 * writes to standard output while errors go to standard error.
 */
#include "bench.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <limits>
#include <vector>

namespace {

struct Entry {
    std::string name;
    std::function<void(const std::string&)> run;
};

std::vector<Entry>& Entries() {
    // Built on the first call, because constructors of static objects in other files come here in
    // an unspecified order.
    static std::vector<Entry> entries;
    return entries;
}

// One round: calls `work` until `least` seconds have gone by and gives the time of one call.
double Round(const std::function<void()>& work, double least, int& calls) {
    using Clock = std::chrono::steady_clock;
    for (;;) {
        const auto start = Clock::now();
        for (int i = 0; i < calls; ++i) work();
        const double seconds = std::chrono::duration<double>(Clock::now() - start).count();
        if (seconds >= least) return seconds / calls;
        // Grows at least twofold, or to 1.2 times the estimated need: one call of 10 us with
        // `least` at 2 ms leads to 240 calls. The floor of 1e-9 avoids a division by zero.
        calls = std::max(calls * 2, static_cast<int>(calls * 1.2 * least / std::max(seconds, 1e-9)));
    }
}

void Print(const std::string& name, double ours, const char* unit, const std::string& reference, double theirs,
           double ratio) {
    std::printf("%s\t%.4g %s\t%s\t%.4g %s\t%.2f\n", name.c_str(), ours, unit, reference.c_str(), theirs, unit, ratio);
    std::fflush(stdout);
}

}  // namespace

Benchmark::Benchmark(std::string name, std::function<void(const std::string&)> run) {
    Entries().push_back({std::move(name), std::move(run)});
}

double BestSeconds(const std::function<void()>& work, int rounds, double round_seconds) {
    double best = std::numeric_limits<double>::infinity();
    // The count found in one round carries over to the next, so only the first has to search from
    // 1.
    for (int round = 0, calls = 1; round < rounds; ++round) best = std::min(best, Round(work, round_seconds, calls));
    return best;
}

SecondsPair BestSeconds(const std::function<void()>& ours, const std::function<void()>& reference, int rounds,
                        double round_seconds) {
    SecondsPair best{std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()};
    int our_calls = 1, reference_calls = 1;
    for (int round = 0; round < rounds; ++round) {
        best.ours = std::min(best.ours, Round(ours, round_seconds, our_calls));
        best.reference = std::min(best.reference, Round(reference, round_seconds, reference_calls));
    }
    return best;
}

void Report(const std::string& name, const SecondsPair& seconds, const std::string& reference, const char* unit,
            double unit_seconds) {
    Print(name, seconds.ours / unit_seconds, unit, reference, seconds.reference / unit_seconds,
          seconds.reference / seconds.ours);
}

void ReportRate(const std::string& name, const SecondsPair& seconds, const std::string& reference, double items,
                const char* item) {
    const std::string unit = std::string("M") + item + "/s";
    Print(name, items / seconds.ours * 1e-6, unit.c_str(), reference, items / seconds.reference * 1e-6,
          seconds.reference / seconds.ours);
}

// benchmarks [WORD]: all of them, or those whose names contain WORD.
int main(int count, char** arguments) {
    const std::string wanted = count > 1 ? arguments[1] : "";
    auto& entries = Entries();
    // Registration order across files is unspecified, so sorting by name keeps the output's order
    // steady.
    std::ranges::stable_sort(entries, {}, &Entry::name);
    int failed = 0;
    for (const auto& entry : entries) {
        if (entry.name.find(wanted) == std::string::npos) continue;
        try {
            entry.run(entry.name);
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s: %s\n", entry.name.c_str(), error.what());
            ++failed;
        }
    }
    return failed != 0;
}
