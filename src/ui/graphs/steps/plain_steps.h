#pragma once

#include <array>
#include <cstdint>

// Steps that belong to no generator.
struct YPlainSteps {
    static constexpr int32_t kMinSteps = 2, kMaxSteps = 32;

    int32_t count = 8;
    std::array<float, kMaxSteps> values{};
};
