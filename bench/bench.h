#pragma once

#include <chrono>
#include <functional>
#include <string>

// A benchmark measures our code and a reference in the same run and prints one line: name, our figure, the
// reference's name, its figure and the ratio (above 1: ours is faster), separated by tabs.
// Register one with a static object:
//   static const Benchmark bench("fft forward, order 12", [] { Compare(...); });
class Benchmark {
public:
    Benchmark(std::string name, std::function<void(const std::string& name)> run);
};

// Seconds that one call of `work` takes: the best of `rounds` rounds of at least `round_seconds` each.
double BestSeconds(const std::function<void()>& work, int rounds = 20, double round_seconds = 0.002);

// The same for two at once, their rounds interleaved so that a busy machine disturbs both alike.
struct SecondsPair {
    double ours, reference;
};
SecondsPair BestSeconds(const std::function<void()>& ours, const std::function<void()>& reference, int rounds = 20,
                        double round_seconds = 0.002);

// Prints the line of a comparison. A figure is a time in `unit`s of `unit_seconds`: ("us", 1e-6).
void Report(const std::string& name, const SecondsPair& seconds, const std::string& reference, const char* unit = "us",
            double unit_seconds = 1e-6);

// Prints the line of a rate, in millions of items a second.
void ReportRate(const std::string& name, const SecondsPair& seconds, const std::string& reference, double items,
                const char* item);

// Keeps the compiler from leaving out work whose result nobody reads.
template <typename T>
void Keep(const T& value) {
    asm volatile("" : : "g"(&value) : "memory");
}
