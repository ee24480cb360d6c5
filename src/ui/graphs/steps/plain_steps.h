#pragma once

#include <array>
#include <cstdint>

// Steps that belong to no generator.
struct YPlainSteps {
    static constexpr int32_t kLeastSteps = 2, kMostSteps = 32;

    int32_t count = 8;
    std::array<float, kMostSteps> values{};
};
