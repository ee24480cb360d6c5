#pragma once

#include <gmock/gmock.h>

#include <bit>
#include <cstdio>
#include <ostream>
#include <string_view>

#include "base/primitives/extra/element.h"
#include "base/primitives/level_harness.h"
#include "support/paths.h"

constexpr float kNaN = std::numeric_limits<float>::quiet_NaN(), kInf = std::numeric_limits<float>::infinity();

template <typename T>
std::ostream& operator<<(std::ostream& stream, YComplexOf<T> x) {
    return stream << "(" << x.re << ", " << x.im << ")";
}

// What `kernel(source, destination, count)` makes of a vector, both at odd addresses before an unreadable page.
template <typename To, typename From, typename Kernel>
std::vector<To> Through(const std::vector<From>& values, Kernel kernel) {
    GuardedVector<From> source(values, 1);
    GuardedVector<To> destination(std::vector<To>(values.size()), 3);
    kernel(source.data(), destination.data(), static_cast<int32_t>(values.size()));
    return destination.Get();
}

template <typename T>
std::vector<T> EveryValue() {
    std::vector<T> values(size_t{1} << 8 * sizeof(T));
    for (size_t i = 0; i < values.size(); ++i) values[i] = static_cast<T>(i);
    return values;
}

// Integers over their whole range, or floating-point values around 1.
template <typename T>
std::vector<T> RandomElements(size_t count, unsigned seed) {
    std::mt19937 random(seed);
    std::vector<T> values(count);
    for (T& value : values) {
        value = YEachPart(value, [&]<typename Part>(Part) {
            const auto bits = static_cast<int32_t>(random());
            return std::is_integral_v<Part> ? static_cast<Part>(bits) : static_cast<Part>(bits / 1e9);
        });
    }
    return values;
}

using Exact = YComplexOf<long double>;

template <typename T>
Exact ToExact(T x) {
    if constexpr (kYIsComplex<T>) {
        return YWithParts<long double>(x);
    } else {
        return {static_cast<long double>(x), 0};
    }
}

inline double Distance(Exact a, Exact b) { return static_cast<double>(std::hypot(a.re - b.re, a.im - b.im)); }

// A sum in the order of a text such as "(ab)(dc)e": each letter is `term(letter)`, and what stands side by side is added
// from left to right.
template <typename Term>
auto SumInOrder(std::string_view order, Term term) {
    std::vector<decltype(term('a'))> open(1);
    for (const char c : order) {
        if (c == '(') {
            open.emplace_back();
            continue;
        }
        const auto value = c == ')' ? open.back() : term(c);
        if (c == ')') open.pop_back();
        open.back() += value;
    }
    return open.back();
}

// The rows of numbers that a function of data/references.py gives, one after the other.
class NumPyReference {
public:
    explicit NumPyReference(const std::string& function)
        : output_(popen(("/usr/bin/python3 " TESTS "/base/primitives/data/references.py " + function).c_str(), "r")) {}
    ~NumPyReference() { EXPECT_EQ(pclose(output_), 0); }

    // Empty at the end.
    template <typename T>
    std::vector<T> Next() {
        uint32_t count = 0;
        if (std::fread(&count, sizeof(count), 1, output_) != 1) return {};
        std::vector<double> numbers(count);
        EXPECT_EQ(std::fread(numbers.data(), sizeof(double), count, output_), count);
        return {numbers.begin(), numbers.end()};
    }

private:
    FILE* output_;
};
